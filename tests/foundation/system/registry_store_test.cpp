/*
 * Checks the registry store, which keeps each root in an ini file below XDG_CONFIG_HOME. Some
 * tests go through the read and write functions alone, while others put a file or folder in place
 * behind the store's back to see whether it notices changes and failures. Tests share one
 * registry, so they use different keys or roots. One test starts its own program twice to have two
 * processes write at the same time.
 */
#include "foundation/system/registry_store.h"

#include "support/test_runner.h"

#include <QProcess>
#include <sys/resource.h>

class TRegistryStoreTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsAnyText_data();
    void KeepsAnyText();
    void KnowsNoLetterCase();
    void HasKeysWithoutValues();
    void LosesNothingThatTwoProcessesWrite();
    void WritesNotOverWhatItCannotRead();
    void SeesChangesWithoutNewFileTime();
    void ReadsAgainAfterFailure();
};

static constexpr TRegistryRoot user = TRegistryRoot::CurrentUser;

void TRegistryStoreTest::KeepsAnyText_data()
{
    QTest::addColumn<QString>("text");
    QTest::newRow("empty") << "";
    QTest::newRow("lines") << "eins\r\nzwei\n\n";
    QTest::newRow("marks") << "[a]=\"b\"=c]%0A\\";
    QTest::newRow("blanks") << " \t a ";
    QTest::newRow("scripts") << "Größe Ελλ Жук 零件 قطعة 🔧";
}

void TRegistryStoreTest::KeepsAnyText()
{
    QFETCH(const QString, text);
    // The text serves as key, value name and value at once. The added x keeps the key from being
    // empty in the first row and from ending in blanks or line breaks in others. In the row that
    // ends in a backslash it becomes a key of its own one level down.
    const QString path = "Texte\\" + text + 'x';
    QVERIFY(WriteRegistryValue(user, path, text, text));
    // The largest 32-bit number, 2^32 - 1, would come back as -1 if it passed through a signed
    // type.
    QVERIFY(WriteRegistryValue(user, path, "Zahl", 4'294'967'295u));
    QCOMPARE(ReadRegistryValue(user, path, text), TRegistryValue(text));
    QCOMPARE(ReadRegistryValue(user, path, "Zahl"), TRegistryValue(4'294'967'295u));
}

void TRegistryStoreTest::KnowsNoLetterCase()
{
    QVERIFY(WriteRegistryValue(user, "\\Software\\Öl", "Name", QString("a")));
    // Writes to the same value as the line above: a leading backslash does not count, and Ö equals
    // ö although neither is ASCII.
    QVERIFY(WriteRegistryValue(user, "SOFTWARE\\öl", "NAME", QString("b")));
    QCOMPARE(ReadRegistryValue(user, "Software\\Öl", "name"), TRegistryValue(QString("b")));
    QVERIFY(!ReadRegistryValue(TRegistryRoot::Users, "Software\\Öl", "name"));

    QVERIFY(RemoveRegistryValue(user, "software\\öl", "name"));
    QVERIFY(!ReadRegistryValue(user, "Software\\Öl", "Name"));
}

void TRegistryStoreTest::HasKeysWithoutValues()
{
    QVERIFY(!RegistryKeyExistsWide(user, "Leer"));
    QVERIFY(CreateRegistryKey(user, "Leer\\Unten!"));
    QVERIFY(RegistryKeyExistsWide(user, "\\LEER\\unten!"));
    // Creating Leer\Unten! made the parent as well.
    QVERIFY(RegistryKeyExistsWide(user, "leer"));
    // A key's name must match as a whole, and the beginning of one is not enough.
    QVERIFY(!RegistryKeyExistsWide(user, "Leer\\Unten"));
    QVERIFY(!ReadRegistryValue(user, "Leer\\Unten!", ""));

    QVERIFY(WriteRegistryValue(user, "Leer\\Unten!", "", QString("Vorgabe")));
    QVERIFY(WriteRegistryValue(user, "Leer\\Unten!", "Name", QString("a")));
    // Creating a key that exists must leave its values alone.
    QVERIFY(CreateRegistryKey(user, "Leer\\Unten!"));
    QCOMPARE(ReadRegistryValue(user, "Leer\\Unten!", ""), TRegistryValue(QString("Vorgabe")));
}

// Runs itself in two more processes, which share a registry and write a name each.
void TRegistryStoreTest::LosesNothingThatTwoProcessesWrite()
{
    const quint32 count = 100;
    const QString writer = qEnvironmentVariable("REGISTRY_WRITER");
    // Only the two child processes have REGISTRY_WRITER set. They do the writing and leave before
    // the part that would start further processes.
    if (!writer.isEmpty()) {
        qputenv("XDG_CONFIG_HOME", qgetenv("SHARED_REGISTRY"));
        for (quint32 i = 1; i <= count; ++i) {
            QVERIFY(WriteRegistryValue(user, "Beide", writer, i));
            // Each process reads back its own number at once, while the other keeps changing the
            // same key.
            QCOMPARE(ReadRegistryValue(user, "Beide", writer), TRegistryValue(i));
        }
        return;
    }

    QProcess first;
    QProcess second;
    // Both are started before either is waited for, so that their writes overlap.
    for (QProcess* process : {&first, &second}) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("SHARED_REGISTRY", qEnvironmentVariable("XDG_CONFIG_HOME"));
        environment.insert("REGISTRY_WRITER", process == &first ? "A" : "B");
        process->setProcessEnvironment(environment);
        process->setProcessChannelMode(QProcess::ForwardedChannels);
        process->start(QCoreApplication::applicationFilePath(),
                       {"registry_store", "LosesNothingThatTwoProcessesWrite"});
    }
    for (QProcess* process : {&first, &second}) {
        QVERIFY(process->waitForFinished(60'000));
        QCOMPARE(process->exitCode(), 0);
    }
    // Each writer ends at 100. A process that wrote back an outdated copy of the file could have
    // lost the other's name or set it back to a lower number.
    QCOMPARE(ReadRegistryValue(user, "Beide", "A"), TRegistryValue(count));
    QCOMPARE(ReadRegistryValue(user, "Beide", "B"), TRegistryValue(count));
}

void TRegistryStoreTest::WritesNotOverWhatItCannotRead()
{
    const QString file = qEnvironmentVariable("XDG_CONFIG_HOME") + "/orvane/registry/dyn_data.ini";
    // A folder with the file's name can't be read as a file. The write must fail and leave the
    // folder where it is.
    QVERIFY(QDir().mkpath(file));
    QVERIFY(!WriteRegistryValue(TRegistryRoot::DynData, "a", "b", QString("c")));
    QVERIFY(QFileInfo(file).isDir());
}

static void WriteUsersFile(const QByteArray& value, const QDateTime& changed)
{
    QFile file(qEnvironmentVariable("XDG_CONFIG_HOME") + "/orvane/registry/users.ini");
    QVERIFY(QDir().mkpath(QFileInfo(file).path()));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("[a]\nb=" + value + '\n');
    // The data must reach the file before its time is set, as writing it later, on closing, would
    // set a new time.
    file.flush();
    QVERIFY(file.setFileTime(changed, QFileDevice::FileModificationTime));
}

void TRegistryStoreTest::SeesChangesWithoutNewFileTime()
{
    const QDateTime changed = QDateTime::currentDateTime().addSecs(-1);  // as coarse clocks give it
    // Both rounds write one digit and set the same time, so neither the size nor the time of the
    // file shows the change from 1 to 2.
    for (const quint32 value : {1, 2}) {
        WriteUsersFile(QByteArray::number(value), changed);
        QCOMPARE(ReadRegistryValue(TRegistryRoot::Users, "a", "b"), TRegistryValue(value));
    }
}

void TRegistryStoreTest::ReadsAgainAfterFailure()
{
    WriteUsersFile("3", QDateTime::currentDateTime().addDays(-1));
    rlimit limit = {};
    getrlimit(RLIMIT_NOFILE, &limit);
    // With a soft limit of 0 no further file can be opened, while those already open stay usable.
    // The hard limit is kept so that the soft one can be raised again.
    const rlimit none = {0, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);  // as in a program with too many open files
    // The result doesn't matter. The failed attempt must not be remembered as the file's content,
    // since the file stays unchanged and the next read has to find 3.
    ReadRegistryValue(TRegistryRoot::Users, "a", "b");
    setrlimit(RLIMIT_NOFILE, &limit);
    QCOMPARE(ReadRegistryValue(TRegistryRoot::Users, "a", "b"), TRegistryValue(3u));
}

ORVANE_TEST(TRegistryStoreTest)
#include "registry_store_test.moc"
