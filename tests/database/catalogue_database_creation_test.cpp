/*
 * Runs Qt Test cases that create, replace and empty tables of a test catalogue. Each case builds
 * its own TTestDatabase, calls CreateDataBase, CreateTables or EmptyTables on its dbs member and
 * then reads tables or the data version back. Some cases make one engine operation fail through
 * the spy, to see what the database holds afterwards. The spy outlives a single case, so its
 * setting has to be cleared between them.
 */
#include "database/catalogue_database.h"

#include "database/database_keys.h"
#include "foundation/system/errors.h"
#include "support/ordinary_rights.h"
#include "support/test_database.h"
#include "support/test_runner.h"

class TTableCreationTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls init before each test function and each data row, so a failure asked for by
    // one cannot spill into the next.
    void init() { m_spy.failing.clear(); }
    void CreatesTheTablesOfItsVersion();
    void KeepsOldTablesWhenCreationFails();
    void CreatesInsideTransactions();
    void CreatesTheCatalogueInTheUpdate();
    void EmptiesTablesWithTheirTexts_data();
    void EmptiesTablesWithTheirTexts();
    void EmptiesTheUsersTablesOfADisc();

private:
    TEngineSpy m_spy;
};

void TTableCreationTest::CreatesTheTablesOfItsVersion()
{
    TTestDatabase database(24);
    QVERIFY(!database.dbs.TableExists(KEYVALUE));
    QStringList warnings;
    QVERIFY(database.dbs.CreateDataBase(41, {}, &warnings));
    // CreateDataBase leaves the database disconnected, which is why the case connects again before
    // it reads the key values.
    QVERIFY(!database.dbs.IsConnected());
    QCOMPARE(database.config.GetDataVersion(), 41);
    QCOMPARE(warnings, QStringList());
    database.dbs.SetConnected(true);
    // The version is stored as text with a point before its last digit: 41 becomes "4.1".
    QCOMPARE(database.dbs.ReadKeyValue("DATABASE\\Version"), "4.1");
    QCOMPARE(database.dbs.ReadKeyValue("PersistStringType"), "pstWideString");

    // KEYVALUE is emptied first so that a single row written by CreateTables for the two other
    // tables would show.
    database.dbs.EmptyTable(KEYVALUE);
    QVERIFY(database.dbs.CreateTables(*database.config.GetDataBaseDescription(), {NOTIZ, PREISE}));
    QVERIFY(database.dbs.IsTableEmpty(KEYVALUE));  // it belongs to the catalogue, which may be on a disc
}

void TTableCreationTest::KeepsOldTablesWhenCreationFails()
{
    TTestDatabase database(36);
    database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "1"}}));
    // The creation breaks at one table. The exception must leave version 36 in the configuration
    // and the old MAT row in place.
    m_spy.failing = "CreateTable SPRACHE";
    QVERIFY_THROWS_EXCEPTION(NqException, database.dbs.CreateDataBase(41));
    QCOMPARE(database.config.GetDataVersion(), 36);
    database.dbs.SetConnected(true);
    QVERIFY(database.dbs.RecordExists(MAT, {{MAT::M_MATNR, "1"}}));
    QVERIFY(database.dbs.TableExists(SPRACHE));
}

void TTableCreationTest::CreatesInsideTransactions()
{
    TTestDatabase database;
    int events = 0;
    // OnConnect counts connections; zero at the end shows that CreateTables did not reconnect
    // while the transaction was open.
    database.dbs.OnConnect = [&] { ++events; };
    database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "1"}}));
    {
        // Nothing commits this transaction, so leaving the block rolls it back: MAT is empty
        // inside and has its row again outside. The count of 1 shows that CreateTables neither
        // closed the outer transaction nor left one of its own open.
        TArvTransaction transaction(database.dbs);
        QVERIFY(database.dbs.CreateTables(*database.config.GetDataBaseDescription(), {MAT}));
        QVERIFY(database.dbs.IsTableEmpty(MAT));
        QCOMPARE(database.dbs.GetTransactionCount(), 1);
    }
    QVERIFY(!database.dbs.IsTableEmpty(MAT));
    QCOMPARE(events, 0);
}

void TTableCreationTest::CreatesTheCatalogueInTheUpdate()
{
    TTestDatabase database;
    TTestDatabase update;
    // One row in each table on both sides lets emptiness tell later which database was worked on:
    // MAT is created anew in the update, NOTIZ in the main database.
    for (TArvDbs* dbs : {&database.dbs, &update.dbs})
        for (const QString& table : {MAT, NOTIZ})
            dbs->InsertRecord(table, {});
    database.config.Write(keys::UpdateIsNew, false);
    QVERIFY(database.dbs.AttachUpdateDataBase(&update.config));
    QVERIFY(database.dbs.CreateTables(*database.config.GetDataBaseDescription(), {MAT, NOTIZ}));
    // Detached first, so that the checks on database.dbs concern its own tables.
    database.dbs.AttachUpdateDataBase(nullptr);
    QVERIFY(!database.dbs.IsTableEmpty(MAT));
    QVERIFY(database.dbs.IsTableEmpty(NOTIZ));
    QVERIFY(update.dbs.IsTableEmpty(MAT));
    QVERIFY(!update.dbs.IsTableEmpty(NOTIZ));
}

void TTableCreationTest::EmptiesTablesWithTheirTexts_data()
{
    QTest::addColumn<bool>("createOnDelete");
    QTest::addColumn<QString>("failing");
    QTest::newRow("new tables") << true << "";
    // With CreateOnDelete off the tables must not be created anew; the spy would make that fail
    // for MAT.
    QTest::newRow("rows") << false << "CreateTable MAT";
    // The failure comes at the second table of the list, and MAT and its texts must still end up
    // empty.
    QTest::newRow("rows after a failure") << true << "CreateTable NOTIZ";
}

void TTableCreationTest::EmptiesTablesWithTheirTexts()
{
    QFETCH(bool, createOnDelete);
    QFETCH(QString, failing);
    TTestDatabase database;
    database.config.Write(keys::CreateOnDelete, createOnDelete);
    TArvMultiSprache texts;
    texts.SetText("DE", "Schraube");
    database.dbs.WriteTexts("MAT.M_TEXTNR", "1", texts);
    // The row refers to text number 1, so emptying MAT has to take that text out of SPRACHE too.
    database.dbs.InsertRecord(MAT, MakeRecord({{MAT::M_TEXTNR, "1"}}));
    m_spy.failing = failing;
    database.dbs.EmptyTables({MAT, NOTIZ});
    QVERIFY(database.dbs.IsTableEmpty(MAT));
    QVERIFY(database.dbs.IsTableEmpty(SPRACHE));
}

void TTableCreationTest::EmptiesTheUsersTablesOfADisc()
{
    // A read-only flag does not hold back a privileged process, and the case would then prove
    // nothing.
    KeepOrdinaryRights();
    TTestDatabase database;
    database.dbs.InsertRecord(PREISE, {});
    // Closed before the file becomes read-only, so that the database is opened anew under the
    // changed permission.
    database.dbs.SetConnected(false);
    QFile catalogue(database.folder.filePath("Data/KATALOG.adt"));
    QVERIFY(catalogue.setPermissions(QFile::ReadOwner));
    database.dbs.SetConnected(true);
    database.dbs.EmptyTables({PREISE});
    QVERIFY(database.dbs.IsTableEmpty(PREISE));
}

// The class with Q_OBJECT stands in a .cpp file, so the .moc file has to be included here for its
// meta-object code to be linked.
ORVANE_TEST(TTableCreationTest)
#include "catalogue_database_creation_test.moc"
