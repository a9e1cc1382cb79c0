/*
 * Writes printer setup files into a temporary folder and loads them again, both in the present
 * form and in an older binary one. Files also travel through Base64 text, which must keep each
 * byte. Damaged or missing files must load as no choice at all.
 */
#include "printing/printer_setup_file.h"

#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "support/test_runner.h"

class TPrinterSetupFileTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

private slots:
    void AChoiceComesBackThroughBase64()
    {
        // The length 5 is given because the bytes hold a zero; without it the array would end
        // after the first byte.
        const TPrinterChoice choice = {"Büro \"A&B\" <3>", QByteArray("\x1a\0\xff\r\n", 5)};
        SavePrinterSetupFile(choice, m_folder.filePath("a.prs"));
        WriteBase64ToFile(ReadFileAsBase64(m_folder.filePath("a.prs")), m_folder.filePath("b.prs"));
        QVERIFY(LoadPrinterSetupFile(m_folder.filePath("b.prs")) == choice);

        const QString missing = m_folder.filePath("c.prs");
        QVERIFY_THROWS_EXCEPTION(NqException, WriteBase64ToFile(" ", missing));
        QVERIFY(!LoadPrinterSetupFile(missing));
        QCOMPARE(ReadFileAsBase64(missing), QString());
    }

    void TheOldFormGivesItsPrinter()
    {
        const QByteArray names = MakeDevNames("Büro");
        // A 24-byte header comes first: 20 filler bytes, then the length of the names in one byte
        // with three zeros after it.
        const QByteArray bytes =
            QByteArray(20, '\x1a') + char(names.size()) + QByteArray(3, '\0') + names + "....block";
        const QString file = m_folder.filePath("old.prs");
        WriteTextToFile(file, bytes);
        WriteBase64ToFile(ReadFileAsBase64(file), file);
        QVERIFY(LoadPrinterSetupFile(file) == TPrinterChoice({"Büro", "block"}));

        // The cuts end inside the header (22 bytes) and six bytes after it (30); the last case has
        // 0xff throughout, so its length field is unusable too.
        for (const QByteArray& damaged : {bytes.left(22), bytes.left(30), QByteArray(40, '\xff')}) {
            WriteTextToFile(file, damaged);
            QVERIFY(!LoadPrinterSetupFile(file));
        }
    }

    void StoredSettingsTellTheQueueNothingElse()
    {
        const TDevMode setup =
            MakeDevMode("P", {{"copies", "999"}, {"media-source", "a} x={"}, {"sides", "one-sided"}});
        QCOMPARE(GetDevModeOptions(setup), TPrinterOptions({{"sides", "one-sided"}}));
    }
};

ORVANE_TEST(TPrinterSetupFileTest)
#include "printer_setup_file_test.moc"
