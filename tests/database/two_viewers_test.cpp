// Several connections to one catalogue.
#include "database/database_keys.h"
#include "foundation/system/errors.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QElapsedTimer>

// Each test has two connections to the same catalogue: the one of the test database, and m_other,
// opened with the same configuration.
class TTwoViewersTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    // Closes the second connection before init replaces the database whose configuration it was
    // opened with. At destruction the order of the members does the same, as m_other is declared
    // last.
    void cleanup() { m_other.reset(); }
    void WaitsForTheOtherWriter_data();
    void WaitsForTheOtherWriter();
    void SavesNotesDuringAnImport();
    void NoticesChangedTables();
    void SharesItsEngineWithItselfAsUpdate();
    void CopiesATable();

private:
    std::unique_ptr<TTestDatabase> m_database;
    std::unique_ptr<TArvDbs> m_other;
};

constexpr int patience = 200;  // milliseconds
static const TArvKey part = {{MAT::M_MATNR, "4711"}};
static const TArvKey note = {{NOTIZ::N_KVARI, "A"}};

void TTwoViewersTest::init()
{
    m_database = std::make_unique<TTestDatabase>();
    // Only this connection gets the short waiting time; it is the one that has to wait in these
    // tests.
    m_database->dbs.OpenSqlQuery("pragma busy_timeout = " + QString::number(patience));
    m_other = std::make_unique<TArvDbs>(m_database->config);
    m_other->SetConnected(true);
}

void TTwoViewersTest::WaitsForTheOtherWriter_data()
{
    using TWrite = std::function<void(TArvDbs & dbs)>;
    QTest::addColumn<TWrite>("write");
    const auto add = [](const char* name, const TWrite& write) { QTest::newRow(name) << write; };
    TArvMultiSprache texts;
    texts.SetText("DE", "Schraube");
    add("insert", [](TArvDbs& dbs) { dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "new"}})); });
    add("update", [](TArvDbs& dbs) { dbs.UpdateRecord(MAT, part, MakeRecord({{MAT::M_BESTNR, "1"}})); });
    // Captures by value, because the function runs after texts has gone out of scope.
    add("texts", [=](TArvDbs& dbs) { dbs.WriteTexts("MAT.M_TEXTNR", "1", texts); });
    add("field", [=](TArvDbs& dbs) { dbs.WriteMultiLanguageField(MAT, part, MAT::M_TEXTNR, texts); });
    add("delete", [](TArvDbs& dbs) { dbs.DeleteRecordsWithTexts(MAT, part); });
    add("create", [](TArvDbs& dbs) { dbs.CreateTables(*dbs.GetConfig().GetDataBaseDescription(), {MAT}); });
}

// Who has read in a transaction is not allowed to wait, and fails at once.
void TTwoViewersTest::WaitsForTheOtherWriter()
{
    QFETCH(std::function<void(TArvDbs&)>, write);
    TArvDbs& dbs = m_database->dbs;
    // The row exists beforehand, so that updating, writing the field and deleting have something
    // to work on.
    m_other->InsertRecord(MAT, MakeRecord(part));
    TArvTransaction theirs(*m_other, {MAT});
    // Beginning a transaction must succeed while the other one holds its lock; only the write has
    // to wait.
    TArvTransaction ours(dbs);
    QElapsedTimer timer;
    timer.start();
    QVERIFY_THROWS_EXCEPTION(NqException, write(dbs));
    // Failing earlier would mean that the write did not wait. Half the time leaves room for an
    // inexact clock.
    QVERIFY(timer.elapsed() >= patience / 2);
    theirs.Commit();
    // The same write now succeeds within the same transaction, so the failed attempt must not have
    // spoiled it.
    write(dbs);
    ours.Commit();
}

void TTwoViewersTest::SavesNotesDuringAnImport()
{
    TArvDbs& dbs = m_database->dbs;
    m_other->OpenSqlQuery("pragma kat.cache_size = 1");  // soon it keeps readers out, too
    TArvTransaction import(*m_other);
    m_other->InsertRecord(POOL, MakeRecord({{POOL::P_IMAGES, "Z"}}));
    // A megabyte doesn't fit into a cache of one page, so SQLite has to write to the file before
    // the commit and locks out readers.
    m_other->WriteBlob(POOL, {{POOL::P_IMAGES, "Z"}}, POOL::P_DATA, QByteArray(1'000'000, 'x'));
    QVERIFY_THROWS_EXCEPTION(NqException, dbs.ReadRecord(MAT, part));

    for (const QString& number : QStringList{"1", "2"}) {
        // Naming NOTIZ limits the transaction to what the import does not lock. It reads before it
        // writes, as a user's save would.
        TArvTransaction transaction(dbs, {NOTIZ});
        QVERIFY(!dbs.RecordExists(NOTIZ, {{NOTIZ::N_LFDNR, number}}));
        dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_LFDNR, number}}));
        transaction.Commit();
    }
    QCOMPARE(dbs.ReadAllRecords(NOTIZ).Count(), 2);
}

void TTwoViewersTest::NoticesChangedTables()
{
    TArvDbs& dbs = m_database->dbs;
    // Creates OWN anew through the other connection with a different second field, so a field list
    // remembered by dbs would be out of date.
    const auto giveField = [this](const QString& field) {
        TArvDataBaseTable table("OWN");
        table.fields.Add({"ID"});
        table.fields.Add({field});
        m_other->CreateTable(table);
        m_other->InsertRecord("OWN", MakeRecord({{"ID", "theirs"}, {field, "x"}}));
    };
    // Asked before the table exists, so that a remembered "no" would be noticed too.
    QVERIFY(!dbs.FieldExists("OWN", "ID"));
    giveField("A");
    QCOMPARE(dbs.ReadRecord("OWN", {{"ID", "theirs"}})->GetValue("A"), "x");
    giveField("B");
    QCOMPARE(dbs.ReadRecord("OWN", {{"ID", "theirs"}})->GetValue("B"), "x");
    m_other->OpenSqlQuery("alter table own add c varchar(5)");
    QVERIFY(dbs.ReadRecordsBySelect("OWN", {{"ID", "theirs"}}).GetRecord(0).HasField("C"));
    m_other->OpenSqlQuery("alter table own add d varchar(5)");
    // With an outdated field list the value of D would be lost without an error.
    dbs.InsertRecord("OWN", MakeRecord({{"ID", "ours"}, {"D", "kept"}}));
    QCOMPARE(m_other->ReadRecord("OWN", {{"ID", "ours"}})->GetValue("D"), "kept");
}

void TTwoViewersTest::SharesItsEngineWithItselfAsUpdate()
{
    TArvDbs& dbs = m_database->dbs;
    m_database->config.Write(keys::UpdateIsNew, false);
    // Attaches the catalogue to itself as its update, using the same configuration.
    QVERIFY(dbs.AttachUpdateDataBase(&m_database->config));
    dbs.Reconnect();
    TArvTransaction transaction(dbs);
    dbs.InsertRecord(MAT, MakeRecord(part));
    // The row is not committed yet, so it can be found only if both sides use one connection to
    // the engine.
    QVERIFY(dbs.ReadUpdateRecord(MAT, part));
    dbs.EmptyTables({MAT});
    transaction.Commit();
    QVERIFY(!m_other->RecordExists(MAT, part));

    dbs.GetUpdateDataBase()->SetConnected(false);
    // Disconnecting the update must not close the connection it shares.
    QVERIFY(dbs.IsConnected() && !dbs.IsUpdateDataBaseActive());
}

void TTwoViewersTest::CopiesATable()
{
    TArvDbs& dbs = m_database->dbs;
    TTestDatabase source(31);
    source.dbs.ImportMode = true;
    source.dbs.InsertRecord(NOTIZ, MakeRecord({note[0], {NOTIZ::T_STAMP, "1"}}));
    source.dbs.WriteBlob(NOTIZ, note, NOTIZ::N_ATTACH, "photo");
    dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, "old"}}));
    dbs.InsertRecord(PREISE, MakeRecord({{PREISE::P_MATNR, "stays"}}));

    // The first source is another database built for version 31. The second is the same catalogue,
    // so the table is copied onto itself and must not be emptied before it is read.
    for (TArvDbs* from : {&source.dbs, m_other.get()}) {
        dbs.CopyTableFrom(*from, NOTIZ);
        // One note and one price: "old" has been replaced, and the other table is untouched.
        QCOMPARE(dbs.GetTableRecordCount(NOTIZ) + dbs.GetTableRecordCount(PREISE), 2);
        QCOMPARE(dbs.ReadRecord(NOTIZ, note)->GetValue(NOTIZ::T_STAMP), "1");
        QCOMPARE(dbs.ReadBlob(NOTIZ, note, NOTIZ::N_ATTACH), "photo");
    }
}

ORVANE_TEST(TTwoViewersTest)
#include "two_viewers_test.moc"
