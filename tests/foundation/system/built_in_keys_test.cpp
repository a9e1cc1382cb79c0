/*
 * Checks that the built-in keys are read from keys.json beside the program, and that an error
 * names the file at fault. SetBuiltInKeysFile() changes the path for the whole process, so the
 * second test has to set it back.
 */
#include "foundation/system/built_in_keys.h"

#include "foundation/system/errors.h"
#include "support/test_runner.h"

class TBuiltInKeysTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsFileBesideProgram();
    void NamesFileThatIsMissingOrDamaged();
};

void TBuiltInKeysTest::ReadsFileBesideProgram()
{
    const TBuiltInKeys keys = GetBuiltInKeys();
    QCOMPARE(keys.document.key.size(), 16);
    QCOMPARE(keys.valueSalt, "tq871mf4zx/+509kjÜÄbnr78");
    QCOMPARE(keys.valuePassPhrase.size(), 83);
    QCOMPARE(keys.value.vector.toHex(), "93a7c05e1bf4d862");
    QCOMPARE(keys.checksumText.size(), 24);
}

void TBuiltInKeysTest::NamesFileThatIsMissingOrDamaged()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("keys.json");
    // Runs even if a check below fails and returns early; an empty path stands for the usual file.
    const auto restore = qScopeGuard([] { SetBuiltInKeysFile({}); });
    // Gives an empty text if nothing is thrown, which then fails the search for the path.
    const auto errorText = [&] {
        SetBuiltInKeysFile(path);
        try {
            GetBuiltInKeys();
        } catch (const NqException& error) {
            return error.Text();
        }
        return QString();
    };
    QVERIFY(errorText().contains(path));

    QFile file(QCoreApplication::applicationDirPath() + "/keys.json");
    QVERIFY(file.open(QIODevice::ReadOnly));
    const QByteArray sound = file.readAll();
    // One copy is cut off after 500 bytes, the other loses a digit of a hex value, which leaves an
    // odd number of them.
    for (const QByteArray& damaged : {sound.left(500), QByteArray(sound).replace("93a7", "93a")}) {
        QFile copy(path);
        QVERIFY(copy.open(QIODevice::WriteOnly));
        copy.write(damaged);
        copy.close();
        QVERIFY(errorText().contains(path));
    }
}

ORVANE_TEST(TBuiltInKeysTest)
#include "built_in_keys_test.moc"
