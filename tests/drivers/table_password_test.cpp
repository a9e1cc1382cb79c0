/*
 * Puts the password-protected SQLite file KATALOG.adt through kills, temporary files, write
 * protection, parallel processes and changes of the password. Before each test, init makes a new
 * folder, configuration and engine and stores 2000 parts; the tests share that engine and close or
 * replace it as they go. Whether something is hidden is judged from outside, by searching the raw
 * bytes for words that are known to be stored. Tests that start child processes or compare the
 * file byte by byte close the engine first.
 */
#include "drivers/table_password.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "sql/sql_history.h"
#include "support/child_process.h"
#include "support/full_disk.h"
#include "support/ordinary_rights.h"
#include "support/test_runner.h"

#include <sqlite3.h>

class TTablePasswordTest : public QObject
{
    Q_OBJECT

private slots:
    // OpensOnADisc takes write permissions away, and Unix does not apply these to root.
    void initTestCase() { KeepOrdinaryRights(); }
    void init();
    // Qt Test calls this after each test, also a failed one. The engine is closed while its folder
    // still exists; the next init replaces the folder.
    void cleanup() { m_engine.reset(); }
    void HidesAndSparesTheJournalOfAKilledProcess();
    void HidesTemporaryFiles();
    void OpensOnADisc();
    void LetsProcessesMakeAndFillItTogether();
    void ChangesThePassword();
    void KeepsTheOldFileWhenAChangeFails();

private:
    void Open(const QString& password);
    QString ErrorOfOpening(const QString& password);
    void AddParts(int first, int count);
    QByteArray BytesOf(const QString& name) const { return TSourceFile(m_data + u'/' + name).readAll(); }

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_data;
    std::unique_ptr<TArvConfig> m_config;
    std::unique_ptr<TArvDbsDataBase> m_engine;
};

namespace {

constexpr int partCount = 2000;
const QString mismatch = "!!Passwort in Konfigurationsdatei passt nicht zu Datenbankpasswort";

// Each part number begins with "Laufrad", and m_matnr is a column name from the schema, so leaked
// rows and a leaked schema are both found. ChangesThePassword shows that the search works, as a
// file without a password is readable.
bool IsReadable(const QByteArray& bytes) { return bytes.contains("Laufrad") || bytes.contains("m_matnr"); }

}  // namespace

void TTablePasswordTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_data = m_folder->filePath("Daten ä ?#%41&=");  // all that means something in an address
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
    m_config->Write(keys::AdsTableDataFolder, m_data);
    m_config->Write(keys::AdsTableLocalFolder, m_folder->filePath("Benutzer"));
    Open("geheim");
    for (const QString& table : {MAT, POOL, NOTIZ})
        m_engine->CreateTable(*m_config->GetDataBaseDescription()->FindTable(table), nullptr);
    AddParts(0, partCount);
}

// Can be called while an engine is open: the assignment destroys the old one before Connect runs,
// so the two are never connected at the same time.
void TTablePasswordTest::Open(const QString& password)
{
    m_config->WriteEncryptedString(keys::AdsTablePassword, password, 0);
    m_engine = std::make_unique<TArvDbsDataBaseADSTable>(*m_config);
    m_engine->Connect({}, false);
}

// Gives the error text when opening fails, "still open" when it fails but the engine claims to be
// connected, and an empty string when it succeeds. After a failure m_engine holds an unconnected
// engine, and Open must be called again before it is used.
QString TTablePasswordTest::ErrorOfOpening(const QString& password)
{
    try {
        Open(password);
    } catch (const NqException& error) {
        return m_engine->IsConnected() ? QString("still open") : error.Text();
    }
    return {};
}

// Numbers run from first to first + count - 1, so init stores "Laufrad 0" to "Laufrad 1999". One
// transaction holds them all, which spares SQLite a commit for each row.
void TTablePasswordTest::AddParts(int first, int count)
{
    m_engine->StartTransaction();
    for (int i = first; i < first + count; ++i) {
        TArvRecord part;
        part.SetValue(MAT::M_MATNR, "Laufrad " + QString::number(i));
        m_engine->InsertRecord(MAT, part);
    }
    m_engine->Commit();
}

void TTablePasswordTest::HidesAndSparesTheJournalOfAKilledProcess()
{
    // A SQLite connection must not be carried into a forked process, and the bytes to compare with
    // must come from a file at rest.
    m_engine.reset();
    const QByteArray before = BytesOf("KATALOG.adt");
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        Open("geheim");
        m_engine->CreateAbfrageSqlString("pragma kat.cache_size = 5", {});  // the file changes at once
        m_engine->StartTransaction();
        // Meets 1271 of the 2000 parts: 271 numbers below 1000 contain a 1, and all 1000 from
        // there on. That is far more than five cached pages hold, so SQLite writes changed pages
        // to the file before any commit.
        m_engine->DeleteRecordsLike(MAT, {{MAT::M_MATNR, "*1*"}});
        // SIGKILL can't be caught: no destructor runs and nothing is rolled back, so the
        // half-changed file and its journal stay behind.
        raise(SIGKILL);
    })));
    QVERIFY(BytesOf("KATALOG.adt") != before);
    QVERIFY(BytesOf("KATALOG.adt-journal").size() > 50'000);
    QVERIFY(!IsReadable(BytesOf("KATALOG.adt") + BytesOf("KATALOG.adt-journal")));

    // The wrong passwords come first, because a failed attempt must leave the journal alone. Only
    // with it can the right password roll the file back to the bytes it had before.
    QCOMPARE(ErrorOfOpening("Geheim"), mismatch);
    QCOMPARE(ErrorOfOpening(""), mismatch);
    Open("geheim");
    QVERIFY(!GetLastSqlHistory().contains("geheim"));
    QCOMPARE(m_engine->GetTableRecordCount(MAT), partCount);
    QVERIFY(BytesOf("KATALOG.adt") == before);
}

void TTablePasswordTest::HidesTemporaryFiles()
{
    // They have no name, and are gone with the statement: this looks at whatever SQLite writes.
    static qint64 written = 0;
    static bool wasReadable = false;
    // SQLite takes a plain function pointer, so this lambda can't capture anything and its results
    // are static. It passes on what pwrite returns, so SQLite notices no difference.
    const auto write = +[](int file, const void* data, size_t size, off_t offset) {
        written += qint64(size);
        wasReadable |= IsReadable(QByteArray(static_cast<const char*>(data), qsizetype(size)));
        return pwrite(file, data, size, offset);
    };
    sqlite3_vfs* disk = sqlite3_vfs_find(nullptr);
    // Which of the two calls SQLite uses depends on how it was built.
    for (const char* name : {"pwrite", "pwrite64"})
        disk->xSetSystemCall(disk, name, reinterpret_cast<sqlite3_syscall_ptr>(write));
    // A null name gives the VFS all its own system calls back; otherwise later tests would still
    // write through the lambda.
    const auto restore = qScopeGuard([&] { disk->xSetSystemCall(disk, nullptr, nullptr); });

    // 500 zero bytes give 500 times "00" in hex, and each pair becomes the part number. With 9 to
    // 12 characters per number, the 2000 rows hold about 11.4 million bytes, too much for SQLite
    // to sort in its cache.
    TArvDbsQuery sorted = m_engine->CreateAbfrageSqlString(
        "select distinct m_matnr, replace(hex(zeroblob(500)), '00', m_matnr) from mat order by 2 desc", {});
    QVERIFY(written > 10'000'000);
    QVERIFY(!wasReadable);
    QCOMPARE(sorted.GetQueryRecordCount(), partCount);
    for (; !sorted.Eof(); sorted.Next())
        QCOMPARE(sorted.ReadQueryFieldByIndex(1), sorted.ReadQueryFieldByIndex(0).repeated(500));
}

void TTablePasswordTest::OpensOnADisc()
{
    QVERIFY(QFile::setPermissions(m_data + "/KATALOG.adt", QFile::ReadOwner));
    QVERIFY(QFile::setPermissions(m_data, QFile::ReadOwner | QFile::ExeOwner));
    // The folder must be writable again before its files can be deleted. The file itself may stay
    // read-only.
    const auto restore = qScopeGuard(
        [&] { QFile::setPermissions(m_data, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner); });
    Open("geheim");
    QCOMPARE(m_engine->GetTableRecordCount(MAT), partCount);
    // NOTIZ still takes a record although KATALOG.adt and its folder are write-protected, so this
    // table must be stored elsewhere.
    m_engine->InsertRecord(NOTIZ, {});
    QCOMPARE(m_engine->GetTableRecordCount(NOTIZ), 1);
}

void TTablePasswordTest::LetsProcessesMakeAndFillItTogether()
{
    m_engine.reset();
    QVERIFY(QFile::remove(m_data + "/KATALOG.adt"));
    const auto fill = [this](int first) {
        return StartProcess([=, this] {
            m_engine = std::make_unique<TArvDbsDataBaseADSTable>(*m_config);
            m_engine->Connect({}, false);
            m_engine->StartTransaction();
            // Writing begins before the check, so that looking for the table and making it are one
            // step. Otherwise two processes could both miss it and both try to create it.
            m_engine->BeginWriting(MAT);
            if (!m_engine->TableExists(MAT))
                m_engine->CreateTable(*m_config->GetDataBaseDescription()->FindTable(MAT), nullptr);
            m_engine->Commit();
            for (int i = 0; i < 5; ++i)
                AddParts(first + 10 * i, 10);
        });
    };
    // The braced list is complete before the loop starts, so all three processes run before the
    // first is waited for. Their numbers don't overlap: 3 processes with 5 batches of 10 parts
    // make 150.
    for (const pid_t process : {fill(0), fill(100), fill(200)})
        QVERIFY(WaitForSuccess(process));
    Open("geheim");
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 150);
}

void TTablePasswordTest::ChangesThePassword()
{
    const TArvKey drawing = {{POOL::P_IMAGES, ""}};
    const QByteArray picture = QByteArray("Laufrad").repeated(50'000);
    m_engine->InsertRecord(POOL, {});
    m_engine->WriteBlob(POOL, drawing, POOL::P_DATA, picture);
    const QList<QStringList> indexes = m_engine->ListIndexFields(MAT);

    QString old = "geheim";
    for (const QString& password : QStringList{"anders", "", "wieder"}) {
        // ChangeTablePassword throws while the file is open.
        m_engine->Disconnect();
        QStringList tables;
        const auto note = [&](const QString& table) { tables += table; };
        ChangeTablePassword(m_data, old, password, note);
        ChangeTablePassword(m_data, old, password, note);  // as after a crash before the setting was saved
        // Both calls note into the same list, so MAT and POOL standing there once means that the
        // second call found nothing left to do.
        QCOMPARE(tables, QStringList({MAT, POOL}));
        QCOMPARE(QDir(m_data).entryList(QDir::Files), QStringList("KATALOG.adt"));
        QCOMPARE(IsReadable(BytesOf("KATALOG.adt")), password.isEmpty());
        // The previous password must no longer open the file. The exchange also makes the new one
        // the old one of the next round.
        QCOMPARE(ErrorOfOpening(std::exchange(old, password)), mismatch);
        Open(password);
        QCOMPARE(m_engine->GetTableRecordCount(MAT), partCount);
        QCOMPARE(m_engine->ListIndexFields(MAT), indexes);
        QVERIFY(m_engine->ReadBlob(POOL, drawing, POOL::P_DATA) == picture);
    }
}

void TTablePasswordTest::KeepsTheOldFileWhenAChangeFails()
{
    QVERIFY_THROWS_EXCEPTION(NqException, ChangeTablePassword(m_data, "geheim", "neu"));  // it is open
    m_engine.reset();
    const QByteArray before = BytesOf("KATALOG.adt");
    QVERIFY_THROWS_EXCEPTION(NqException, ChangeTablePassword(m_data, "falsch", "neu"));
    {
        const TFullDisk full(50'000);
        QVERIFY_THROWS_EXCEPTION(NqException, ChangeTablePassword(m_data, "geheim", "neu"));
    }
    QCOMPARE(QDir(m_data).entryList(QDir::Files), QStringList("KATALOG.adt"));
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        // Tables are reported in the order MAT, POOL, so the kill comes when the change is already
        // under way.
        ChangeTablePassword(m_data, "geheim", "halb", [](const QString& table) {
            if (table == POOL)
                raise(SIGKILL);
        });
    })));
    QVERIFY(BytesOf("KATALOG.adt") == before);

    // Must succeed in spite of whatever the killed process left in the folder.
    ChangeTablePassword(m_data, "geheim", "neu");
    Open("neu");
    QCOMPARE(m_engine->GetTableRecordCount(MAT), partCount);
}

ORVANE_TEST(TTablePasswordTest)
#include "table_password_test.moc"
