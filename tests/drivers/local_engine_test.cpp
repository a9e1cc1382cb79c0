/*
 * Runs the local engine on real files in a temporary folder and checks what a user gets when those
 * files are read-only, missing, foreign, full, replaced or damaged. Before a test, init makes a
 * new folder and configuration, opens the engine through Open and creates the tables MAT and
 * NOTIZ. The tests then work on that engine, partly behind its back by changing its files, and
 * call Open again where they need a fresh connection. MAT is kept in the data folder and NOTIZ in
 * the user's local folder, which is why many tests write to both.
 */
#include "drivers/local_engine.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/sql_errors.h"
#include "foundation/system/errors.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TLocalEngineTest : public QObject
{
    Q_OBJECT

private slots:
    // File permissions don't stop root, so the test with the write-protected catalogue would prove
    // nothing with root's rights.
    void initTestCase() { KeepOrdinaryRights(); }
    void init();
    // The engine has to go before init replaces the folder with its files and the configuration it
    // was made from.
    void cleanup() { m_engine.reset(); }
    void KeepsTheUsersTablesBesideACatalogueOnADisc();
    void MakesNoFilesForWhoOnlyReads();
    void TellsWhatItCannotOpen();
    void TheUserNeedNotWaitForAnInstallation();
    void DescribesTables();
    void KeepsTheOldTableWhenTheNewOneFails();
    void LeavesRowsInWhichOnlyTheStampIsNew();
    void TakesBackACommitThatOthersPrevent();
    void SurvivesAFullDisk();
    void TellsThatItsFileWasReplaced();
    void GoesOnWhenItsMediumIsBack();
    void ChecksRowsAgainstASelect();

private:
    void Open();
    const TArvDataBaseTable& Description(const QString& table) const;

    // Members are destroyed in reverse order, so the engine ends before the configuration and the
    // folder.
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<TArvConfig> m_config;
    std::unique_ptr<TArvDbsDataBase> m_engine;
};

static TArvRecord Row(const QString& name, const QString& value)
{
    TArvRecord record;
    record.SetValue(name, value);
    return record;
}

void TLocalEngineTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
    m_config->Write(keys::AdsTableLocalFolder, m_folder->filePath("Benutzer"));
    Open();
    for (const QString& table : {MAT, NOTIZ})
        m_engine->CreateTable(Description(table), nullptr);
}

// The new engine is stored before it connects. If Connect throws, m_engine therefore holds an
// engine that isn't connected, and the earlier one is already closed; TellsWhatItCannotOpen relies
// on both.
void TLocalEngineTest::Open()
{
    m_engine = std::make_unique<TArvDbsDataBaseADSTable>(*m_config);
    m_engine->Connect({}, false);
}

const TArvDataBaseTable& TLocalEngineTest::Description(const QString& table) const
{
    return *m_config->GetDataBaseDescription()->FindTable(table);
}

void TLocalEngineTest::KeepsTheUsersTablesBesideACatalogueOnADisc()
{
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    // The engine is closed so that the file is complete on disk before it is renamed and
    // write-protected.
    m_engine.reset();
    const QString data = m_folder->filePath("Data");
    QVERIFY(QFile::setPermissions(data + "/KATALOG.adt", QFile::ReadOwner));
    QVERIFY(QFile::rename(data + "/KATALOG.adt", data + "/katalog.ADT"));  // as some discs spell it
    // Without write permission on the folder, no journal or lock file can be made beside the
    // catalogue either.
    QVERIFY(QFile::setPermissions(data, QFile::ReadOwner | QFile::ExeOwner));

    Open();
    // The transaction has to work although one of the two places can't be written: the note goes
    // to the local folder, while the catalogue is merely read.
    m_engine->StartTransaction();
    m_engine->InsertRecord(NOTIZ, Row(NOTIZ::N_TITEL, "Notiz"));
    m_engine->Commit();
    QCOMPARE(m_engine->GetTableRecordCount(NOTIZ), 1);
    QCOMPARE(m_engine->OpenTable(MAT, {}, 0).ReadQueryField(MAT::M_MATNR), "4711");
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4712")));
    // QTemporaryDir can't remove the file from a folder without write permission, so it is given
    // back at the end.
    QVERIFY(QFile::setPermissions(data, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
}

void TLocalEngineTest::MakesNoFilesForWhoOnlyReads()
{
    // The local folder lies inside the missing data folder, so one check for the outer folder
    // covers both.
    const QString folder = m_folder->filePath("fehlt");
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Neu.nqk")));
    m_config->Write(keys::AdsTableDataFolder, folder);
    m_config->Write(keys::AdsTableLocalFolder, folder + "/Benutzer");
    for (const QString& password : QStringList{"", "geheim"}) {
        m_config->WriteEncryptedString(keys::AdsTablePassword, password, 0);
        Open();
        QVERIFY(!m_engine->TableExists(MAT) && !m_engine->TableExists(NOTIZ));
        QVERIFY(!m_engine->ReadChangeMark(MAT).isEmpty());
        QVERIFY_THROWS_EXCEPTION(NqException, m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "1")));
        // This comes last in the round, so that it also covers the refused insert: neither
        // opening, looking nor a failed write may leave a folder behind.
        QVERIFY(!QFileInfo::exists(folder));
    }
    // Creating a table is what brings the missing folder into being, here within a transaction.
    m_engine->StartTransaction();
    m_engine->CreateTable(Description(MAT), nullptr);
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "1"));
    m_engine->Commit();
    // A second engine counts the row, so it must have reached the file.
    Open();
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 1);
}

void TLocalEngineTest::TellsWhatItCannotOpen()
{
    // Tells three outcomes apart: an empty text if Open succeeds, "still open" if it throws but
    // leaves a connection, and otherwise the text of the error. The checks look for the file's
    // name, so the first two make them fail.
    const auto errorOf = [this] {
        try {
            Open();
        } catch (const NqException& error) {
            return m_engine->IsConnected() ? QString("still open") : error.Text();
        }
        return QString();
    };
    QFile file(m_folder->filePath("Data/KATALOG.adt"));
    // WriteOnly truncates the catalogue that init made, so nothing of the SQLite file is left
    // below the foreign text.
    QVERIFY(file.open(QFile::WriteOnly));
    file.write("Advantage Table, of another make");
    file.close();
    QVERIFY(errorOf().contains(file.fileName()));
    // With a password set, the foreign file must still be reported by its name.
    m_config->WriteEncryptedString(keys::AdsTablePassword, "geheim", 0);
    QVERIFY(errorOf().contains(file.fileName()));

    // After the failed Open the engine object still exists, and using it has to end in an error
    // with a text rather than in a crash.
    try {
        m_engine->OpenTable(MAT, {}, 0);
        QFAIL("It is not open");
    } catch (const NqException& error) {
        QVERIFY(!error.Text().isEmpty());  // Qt has none
    }
}

void TLocalEngineTest::TheUserNeedNotWaitForAnInstallation()
{
    // The test's own engine is closed first, so that the exclusive use stands for an installer
    // that has the folder to itself.
    m_engine.reset();
    std::optional<TFolderUse> installer(std::in_place, m_folder->filePath("Data"), TFolderUse::Exclusive);
    TScriptedPrompts prompts;
    // The cancelling has to be arranged beforehand, because Open returns after the wait is over.
    // Giving up is no error: Open doesn't throw, and the engine stays unconnected.
    prompts.CancelProgressAfter(2);
    Open();
    QVERIFY(!m_engine->IsConnected());
    QCOMPARE(prompts.TakeTexts().value(0), "!!Der Katalog wird gerade installiert");
    installer.reset();
    Open();
    QVERIFY(m_engine->IsConnected());
}

void TLocalEngineTest::DescribesTables()
{
    // The name is given in lower case on purpose; fields are found whatever their case.
    const auto flag = m_engine->GetFieldInfo(MAT, "m_bestflag");
    QCOMPARE(flag->kind, TDataType::Boolean);
    QCOMPARE(flag->length, 1);
    QCOMPARE(m_engine->GetFieldInfo(MAT, MAT::M_MATNR)->length,
             Description(MAT).FindField(MAT::M_MATNR)->Length());
    QCOMPARE(m_engine->GetFieldInfo(NOTIZ, NOTIZ::N_ATTACH)->kind, TDataType::Binary);
    // A field of another table must not be found, even though both tables belong to the same
    // engine.
    QVERIFY(!m_engine->GetFieldInfo(MAT, NOTIZ::N_ATTACH));

    QList<QStringList> expected;
    for (int i = 0; i < Description(MAT).IndexCount(); ++i)
        expected += Description(MAT).GetIndex(i).fields;
    // Comparing whole lists also checks the order of the indexes and of the fields within them.
    QCOMPARE(m_engine->ListIndexFields(MAT), expected);
}

void TLocalEngineTest::KeepsTheOldTableWhenTheNewOneFails()
{
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    TArvDataBaseTable table = Description(MAT);
    // An index on a field that doesn't exist makes the creation fail late, when the table itself
    // is already described. The row "4711" has to survive, so the old table may not be given up
    // before the new one is complete.
    table.userIndexes.push_back({{"NO_SUCH_FIELD"}});
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->CreateTable(table, nullptr));
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 1);
}

void TLocalEngineTest::LeavesRowsInWhichOnlyTheStampIsNew()
{
    const TArvKey key = {{MAT::M_MATNR, "4711"}};
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    // A change of the stamp alone is not written, so it stays empty. Together with M_BESTNR the
    // same stamp "1" is written, since the row now really differs.
    TArvRecord change = Row(MAT::T_STAMP, "1");
    m_engine->UpdateRecord(MAT, key, change);
    QCOMPARE(m_engine->OpenQuery(MAT, key, {}).ReadQueryField(MAT::T_STAMP), "");
    change.SetValue(MAT::M_BESTNR, "B");
    m_engine->UpdateRecord(MAT, key, change);
    QCOMPARE(m_engine->OpenQuery(MAT, key, {}).ReadQueryField(MAT::T_STAMP), "1");

    // The exception to the rule: going from "1" to "DEL" and from "DEL" to "2" changes nothing but
    // the stamp, yet both must be stored, or a deletion and its reversal would be lost.
    for (const QString& stamp : QStringList{"DEL", "2"}) {  // it is deleted, and comes back
        m_engine->UpdateRecord(MAT, key, Row(MAT::T_STAMP, stamp));
        QCOMPARE(m_engine->OpenQuery(MAT, key, {}).ReadQueryField(MAT::T_STAMP), stamp);
    }
}

void TLocalEngineTest::TakesBackACommitThatOthersPrevent()
{
    // A second engine on the same files plays the other user. Its open read transaction keeps
    // SQLite from completing a write to the catalogue.
    TArvDbsDataBaseADSTable other(*m_config);
    other.Connect({}, false);
    other.StartTransaction();
    QCOMPARE(other.GetTableRecordCount(MAT), 0);  // from now on it reads

    // The short timeout lets the expected failures come at once instead of after the usual wait.
    m_engine->CreateAbfrageSqlString("pragma busy_timeout = 10", {});  // milliseconds
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->CreateTable(Description(MAT), nullptr));
    m_engine->StartTransaction();
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    try {
        m_engine->Commit();
        QFAIL("The other one reads");
    } catch (const NqException& error) {
        QVERIFY(error.Text().startsWith(othersWrite));
    }
    // The reader has to finish before the second attempt, or that would fail like the first.
    other.Commit();

    // The failed Commit must have taken "4711" back and ended the transaction. Otherwise
    // StartTransaction would meet an open one, or the other engine would count two rows at the end
    // instead of one.
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 0);
    m_engine->StartTransaction();
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4712"));
    m_engine->Commit();
    QCOMPARE(other.GetTableRecordCount(MAT), 1);
}

void TLocalEngineTest::SurvivesAFullDisk()
{
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    // Limits the catalogue to 12 pages, so that SQLite reports a full disk. The rows of fill need
    // about 10,000 × 500 bytes = 5 MB, far more than 12 pages hold even at SQLite's largest page
    // size of 64 KiB.
    m_engine->CreateAbfrageSqlString("pragma kat.max_page_count = 12", {});
    const auto fill = [this] {
        for (int i = 0; i < 10'000; ++i)
            m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, QString::number(i).leftJustified(500, u'.')));
    };
    m_engine->StartTransaction();
    m_engine->DeleteRecords(MAT, {{MAT::M_MATNR, "4711"}});
    QVERIFY_THROWS_EXCEPTION(NqException, fill());
    // NOTIZ lies in another file that still has room. The insert is refused all the same, because
    // the transaction has already lost a part and may not be completed by halves.
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->InsertRecord(NOTIZ, Row(NOTIZ::N_TITEL, "half of it")));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->Commit());
    // Both files are back where they were: the deleted "4711" is there again, and no note was
    // added.
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 1);
    QCOMPARE(m_engine->GetTableRecordCount(NOTIZ), 0);

    const auto createAll = [this] {
        for (const TArvDataBaseTable& table : m_config->GetDataBaseDescription()->tables)
            m_engine->CreateTable(table, nullptr);
    };
    // Creating tables also runs into the limit. This time the caller gives up with Rollback
    // instead of a failing Commit, and the old MAT must come back.
    m_engine->StartTransaction();
    QVERIFY_THROWS_EXCEPTION(NqException, createAll());
    m_engine->Rollback();
    QCOMPARE(m_engine->OpenTable(MAT, {}, 0).ReadQueryField(MAT::M_MATNR), "4711");
}

void TLocalEngineTest::TellsThatItsFileWasReplaced()
{
    const QString file = m_folder->filePath("Benutzer/BEST_H.adt");
    // The new file has the same name and content but is a different one. The engine's open handle
    // still leads to the removed file, where a new row would vanish with the last handle; so it
    // must refuse with a message.
    QVERIFY(QFile::copy(file, file + ".backup") && QFile::remove(file) &&
            QFile::rename(file + ".backup", file));
    QVERIFY(ErrorOf([&] { m_engine->InsertRecord(NOTIZ, Row(NOTIZ::N_TITEL, "lost")); }).contains("ersetzt"));
}

void TLocalEngineTest::GoesOnWhenItsMediumIsBack()
{
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    const QString place = m_folder->filePath("Data/KATALOG.adt");
    const QString medium = m_folder->filePath("medium.adt");
    QVERIFY(QFile::copy(place, medium));
    // What can't be read any more looks like this to SQLite.
    QFile lost(place);
    QVERIFY(lost.open(QFile::ReadWrite) && lost.seek(24));
    // The file keeps its size and its first 24 bytes. SQLite's change counter starts at that
    // offset, so overwriting it also makes an open connection distrust the pages it has cached.
    lost.write(QByteArray(lost.size() - 24, '\xFF'));
    lost.close();
    QVERIFY(ErrorOf([&] { m_engine->GetTableRecordCount(MAT); }).contains("beschädigt"));

    // From here on the file is gone, as when a medium is taken out.
    QVERIFY(lost.remove());
    // Asking twice shows that the first failure doesn't leave the engine in a state that takes the
    // table for empty or missing.
    for (int i = 0; i < 2; ++i)
        QVERIFY_THROWS_EXCEPTION(TConnectionCut, m_engine->GetTableRecordCount(MAT));
    QVERIFY_THROWS_EXCEPTION(TConnectionCut, m_engine->StartTransaction());
    // SQLite creates a missing file when it may. An empty catalogue in this place would hide the
    // real one when it returns.
    QVERIFY(!lost.exists());

    // No Open follows: the same engine has to find the file again by itself, and writing must work
    // as well as reading.
    QVERIFY(QFile::rename(medium, place));
    QCOMPARE(m_engine->GetTableRecordCount(MAT), 1);
    m_engine->InsertRecord(NOTIZ, Row(NOTIZ::N_TITEL, "Notiz"));
    QCOMPARE(m_engine->GetTableRecordCount(NOTIZ), 1);
}

void TLocalEngineTest::ChecksRowsAgainstASelect()
{
    m_engine->InsertRecord(MAT, Row(MAT::M_MATNR, "4711"));
    TSqlSelect select;
    select.mainTable = MAT;
    select.selectList.AddFields(MAT, {MAT::M_BESTNR, MAT::M_MATNR});
    // The row is read before the conditions are added, so the check has to be made on its values
    // and not by the database.
    const TArvDbsQuery row = m_engine->CreateAbfrageSql(select);
    select.where.AddValueCondition({MAT, MAT::M_MATNR}, "like", "47*");
    QVERIFY(RecordMatchesSelect(row, select));
    // M_BESTNR is empty in this row. The first condition still holds, but the conditions are
    // joined by "and", so the row no longer matches.
    select.where.AddValueCondition({MAT, MAT::M_BESTNR}, "=", "4711");
    QVERIFY(!RecordMatchesSelect(row, select));

    // Both tables have a stamp.
    m_engine->InsertRecord(MAT, Row(MAT::T_STAMP, "1"));
    TSqlSelect joined;
    joined.mainTable = MAT;
    // NOTIZ is empty, so the left join gives the row of MAT with nothing from NOTIZ. A check that
    // took the stamp of the wrong table would find no "1" there.
    joined.joins = {{TSqlJoinType::Left, NOTIZ, {}, {}}};
    joined.joins[0].on.AddFieldCondition({NOTIZ, NOTIZ::N_TITEL}, "=", {MAT, MAT::M_MATNR});
    joined.where.AddValueCondition({MAT, MAT::T_STAMP}, "=", "1");
    QVERIFY(RecordMatchesSelect(m_engine->CreateAbfrageSql(joined), joined));
}

ORVANE_TEST(TLocalEngineTest)
#include "local_engine_test.moc"
