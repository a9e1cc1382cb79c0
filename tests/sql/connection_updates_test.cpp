/*
 * Checks what TArvDbs reads while a second database with an update is attached to it. Rows of the
 * update replace those of the main database with the same primary key or are added to them, and a
 * row stamped DEL in the update hides its counterpart. The tests fill m_main and m_update through
 * their own dbs, call Attach and then read through m_main. Shown turns the rows into short texts
 * to compare, and m_selects counts what the reading costs.
 */
#include "sql/connection.h"

#include "sql/many_keys.h"
#include "sql/sql_keys.h"
#include "support/select_count.h"
#include "support/test_database.h"
#include "support/test_runner.h"

// Rows are told apart by M_VER, the second field of the key, and have their origin in M_BESTNR.
class TUpdateDatabaseTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void MergesRowsInEveryReader_data();
    void MergesRowsInEveryReader();
    void ReadsOneRecord();
    void FindsNoRowByValuesThatItHasLost();
    void ReadsAheadWhatSingleReadersFind_data();
    void ReadsAheadWhatSingleReadersFind();
    void TellsOfManyKeysWhichHaveNoRows();
    void KeepsTheUsersTablesApart();
    void KeepsRowsWithoutAKey();
    void ReadsTablesThatTheUpdateLacks();
    void TakesBlobsOfTheUpdate();
    void AttachesOnlyWhatIsTakenOver();

private:
    // All rows share one M_MATNR, so the version alone decides which row of the update belongs to
    // which row of the main database. The stamp DEL marks a row as deleted.
    static void Insert(TArvDbs& dbs, const QString& version, const QString& origin, const QString& stamp = {})
    {
        dbs.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "a1"},
                                          {MAT::M_VER, version},
                                          {MAT::M_BESTNR, origin},
                                          {MAT::T_STAMP, stamp}}));
    }
    static QString Shown(const TArvRecords& rows);
    void Attach();

    // Declared before the databases, so it exists before they do and outlives them.
    TSelectCount m_selects;
    std::unique_ptr<TTestDatabase> m_main;
    std::unique_ptr<TTestDatabase> m_update;
};

void TUpdateDatabaseTest::init()
{
    // The main database is replaced first, so the old one is gone before the old update whose
    // config it was given.
    m_main = std::make_unique<TTestDatabase>();
    m_update = std::make_unique<TTestDatabase>();
    // Keeps the inserts from setting stamps of their own, since these tests pass DEL or nothing on
    // purpose.
    m_main->dbs.ImportMode = m_update->dbs.ImportMode = true;
}

void TUpdateDatabaseTest::Attach()
{
    // As long as the update counts as new, attaching is refused.
    m_main->config.Write(keys::UpdateIsNew, false);
    // A failure here returns only from this helper. The calling test runs on without an update and
    // will report further differences.
    QVERIFY(m_main->dbs.AttachUpdateDataBase(&m_update->config));
}

// A row gives its version, its origin and an exclamation mark if it comes from the update, as in
// \"Amain Bchanged!\". The order of the rows is part of the comparison.
QString TUpdateDatabaseTest::Shown(const TArvRecords& rows)
{
    QStringList texts;
    for (const TArvRecord& row : rows)
        texts += row.GetValue(MAT::M_VER) + row.GetValue(MAT::M_BESTNR) + QString(row.IsFromUpdate(), u'!');
    return texts.join(u' ');
}

void TUpdateDatabaseTest::MergesRowsInEveryReader_data()
{
    using TReader = std::function<TArvRecords(TArvDbs & dbs)>;
    QTest::addColumn<TReader>("read");
    QTest::addColumn<QString>("withoutUpdate");
    const auto add = [](const char* name, const QString& withoutUpdate, const TReader& read) {
        QTest::newRow(name) << read << withoutUpdate;
    };
    const TArvKey key = {{MAT::M_MATNR, "a1"}};
    const TArvKey patterns = {{MAT::M_MATNR, "a?"}};
    // Three readers, one of them with two rows of data, also return row D, which is stamped DEL in
    // the main database; those with the shorter text leave it out.
    const QString all = "Amain Bmain Cmain Dmain";
    const QString existing = "Amain Bmain Cmain";
    add("ReadRecords", existing, [=](TArvDbs& dbs) { return dbs.ReadRecords(MAT, key); });
    add("ReadRecordsLike", all, [=](TArvDbs& dbs) { return dbs.ReadRecordsLike(MAT, patterns); });
    add("ReadAllRecords", all, [](TArvDbs& dbs) { return dbs.ReadAllRecords(MAT); });
    add("ReadRecordsBySelect", all, [=](TArvDbs& dbs) { return dbs.ReadRecordsBySelect(MAT, key); });
    add("ReadRecordsBySelect, any case", all, [](TArvDbs& dbs) {
        // The key is written in capitals although the rows hold \"a1\"; the last argument lets it
        // match all the same.
        return dbs.ReadRecordsBySelect(MAT, {{MAT::M_MATNR, "A1"}}, true);
    });
    add("ReadRecordsLikeBySelect", existing,
        [=](TArvDbs& dbs) { return dbs.ReadRecordsLikeBySelect(MAT, patterns); });
}

void TUpdateDatabaseTest::MergesRowsInEveryReader()
{
    QFETCH(std::function<TArvRecords(TArvDbs&)>, read);
    QFETCH(QString, withoutUpdate);
    for (const QString& version : QStringList{"A", "B", "C"})
        Insert(m_main->dbs, version, "main");
    Insert(m_main->dbs, "D", "main", "DEL");
    // Inserted in the order X, C, B, so that rows have to be matched by key and not by position.
    Insert(m_update->dbs, "X", "new");
    Insert(m_update->dbs, "C", {}, "DEL");
    Insert(m_update->dbs, "B", "changed");
    QCOMPARE(Shown(read(m_main->dbs)), withoutUpdate);
    Attach();
    // A has no counterpart and stays, B is replaced, C is hidden by its DEL row and X is new. D is
    // missing for every reader now, even for those that returned it without an update.
    QCOMPARE(Shown(read(m_main->dbs)), "Amain Bchanged! Xnew!");
    // The update stays attached but is empty. The next read has to notice that and give the same
    // rows as before attaching, D included where the reader shows it.
    m_update->dbs.EmptyTable(MAT);
    QCOMPARE(Shown(read(m_main->dbs)), withoutUpdate);
}

void TUpdateDatabaseTest::ReadsOneRecord()
{
    // Tells a deleted row from one that never existed: ReadRecord returns nothing for either, but
    // RecordExists is still true for the deleted one.
    const auto read = [this](const QString& version) {
        const TArvKey key = {{MAT::M_MATNR, "a1"}, {MAT::M_VER, version}};
        const auto row = m_main->dbs.ReadRecord(MAT, key);
        if (!row)
            return m_main->dbs.RecordExists(MAT, key) ? QString("deleted") : QString("none");
        return row->GetValue(MAT::M_BESTNR) + QString(row->IsFromUpdate(), u'!');
    };
    for (const QString& version : QStringList{"A", "B", "C"})
        Insert(m_main->dbs, version, "main");
    Insert(m_update->dbs, "A", {}, "DEL");
    Insert(m_update->dbs, "B", "changed");
    Insert(m_update->dbs, "X", "new");
    Attach();
    QCOMPARE(read("A"), "deleted");
    QCOMPARE(read("B"), "changed!");
    QCOMPARE(read("C"), "main");
    QCOMPARE(read("X"), "new!");
    QCOMPARE(read("Y"), "none");
    // The deleted row is only one of those with this number.
    QCOMPARE(m_main->dbs.ReadRecord(MAT, {{MAT::M_MATNR, "a1"}})->GetValue(MAT::M_VER), "B");
    // Reading the update alone leaves out its DEL rows too, here A, both in the list and for a
    // single record.
    QCOMPARE(Shown(m_main->dbs.ReadUpdateRecords(MAT, {{MAT::M_MATNR, "a1"}})), "Bchanged! Xnew!");
    QVERIFY(!m_main->dbs.ReadUpdateRecord(MAT, {{MAT::M_VER, "A"}}));
}

void TUpdateDatabaseTest::FindsNoRowByValuesThatItHasLost()
{
    TArvDbs& dbs = m_main->dbs;
    for (const QString& version : QStringList{"A", "B", "C", "D"})
        Insert(dbs, version, "old");
    Insert(m_update->dbs, "A", {}, "DEL");
    // B had the origin \"old\" in the main database and loses it here. A search for \"old\" still
    // matches the outdated main row, which must not be returned.
    Insert(m_update->dbs, "B", "new");
    Attach();
    const TArvKey old = {{MAT::M_BESTNR, "old"}};
    // A is deleted and B has another origin now, so the first valid row is C.
    QCOMPARE(dbs.ReadRecord(MAT, old)->GetValue(MAT::M_VER), "C");
    // The update replaces D with a row of the same origin, so D is found, but as a row of the
    // update.
    Insert(m_update->dbs, "D", "old");
    // All four readers have to drop A and B in the same way, whether or not they go through a
    // select.
    for (const TArvRecords& rows : {dbs.ReadRecords(MAT, old), dbs.ReadRecordsLike(MAT, old),
                                    dbs.ReadRecordsBySelect(MAT, old), dbs.ReadRecordsLikeBySelect(MAT, old)})
        QCOMPARE(Shown(rows), "Cold Dold!");

    for (int i = 0; i < 250; ++i)
        Insert(dbs, QString::number(i), "many");
    m_selects.Take();
    QCOMPARE(dbs.ReadRecords(MAT, {{MAT::M_BESTNR, "many"}}).Count(), 250);
    // One select for the main rows, one for the update and three to look up 250 keys in portions
    // of 100, 100 and 50. Asking row by row would take hundreds.
    QCOMPARE(m_selects.Take(), 5);  // the rows, those of the update, and what it has of a hundred each
}

void TUpdateDatabaseTest::ReadsAheadWhatSingleReadersFind_data()
{
    QTest::addColumn<QString>("field");
    QTest::addColumn<QStringList>("values");
    QTest::addColumn<bool>("hasUpdate");
    QTest::addColumn<QString>("firstFound");
    // \"none\" has no row, and \"A\" comes twice, so missing and repeated keys are covered as
    // well.
    const QStringList versions = {"A", "B", "C", "D", "E", "X", "none", "A"};
    const QStringList origins = {"one", "two", "three", "none"};
    QTest::newRow("primary key") << MAT::M_VER << versions << false << "Aone of Aone";
    // The text before \"of\" is what ReadRecord finds, the one after it what ReadRecords finds.
    // With the update, both are its row A with the origin \"two\".
    QTest::newRow("primary key, update") << MAT::M_VER << versions << true << "Atwo! of Atwo!";
    QTest::newRow("another field") << MAT::M_BESTNR << origins << false << "Aone of Aone Bone Cone";
    // A has moved to \"two\" and C is deleted, which leaves only B, now from the update, for the
    // origin \"one\".
    QTest::newRow("another field, update") << MAT::M_BESTNR << origins << true << "Bone! of Bone!";
}

void TUpdateDatabaseTest::ReadsAheadWhatSingleReadersFind()
{
    QFETCH(QString, field);
    QFETCH(QStringList, values);
    QFETCH(bool, hasUpdate);
    QFETCH(QString, firstFound);
    TArvDbs& dbs = m_main->dbs;
    for (const QString& version : QStringList{"A", "B", "C"})
        Insert(dbs, version, "one");
    Insert(dbs, "D", "two", "DEL");
    Insert(dbs, "E", "two");
    Insert(m_update->dbs, "A", "two");
    // A stamp other than DEL does not delete; this row replaces B like an unstamped one.
    Insert(m_update->dbs, "B", "one", "new");
    Insert(m_update->dbs, "C", "one", "DEL");
    Insert(m_update->dbs, "X", "three");
    if (hasUpdate)
        Attach();
    std::vector<TArvKey> keys;
    for (const QString& value : values)
        keys.push_back({{MAT::M_MATNR, "a1"}, {field, value}});
    // Asks for the keys one after another with both single readers, so the same function gives the
    // expected texts first and the ones to check later.
    const auto readAll = [&] {
        QStringList found;
        for (const TArvKey& key : keys) {
            TArvRecords first;
            if (const auto row = dbs.ReadRecord(MAT, key))
                first.Add(*row);
            found += Shown(first) + " of " + Shown(dbs.ReadRecords(MAT, key));
        }
        return found;
    };
    // Read before anything is kept, so the expectation comes from the database itself.
    const QStringList expected = readAll();
    QCOMPARE(expected.first(), firstFound);
    // Has to stay in scope until the second reading is done, because the rows read ahead are kept
    // only with it.
    const TKeepRows keep(dbs);
    ReadAhead(dbs, MAT, keys);
    // Drops the selects of reading ahead, which are allowed; only those of the readers count.
    m_selects.Take();
    QCOMPARE(readAll(), expected);
    // Keys without any row need no select either, so it must also be remembered that they were not
    // found.
    QCOMPARE(m_selects.Take(), 0);
}

void TUpdateDatabaseTest::TellsOfManyKeysWhichHaveNoRows()
{
    // An empty version, one with quotes and one that fills the field are the values most easily
    // confused in a select.
    for (const QString& version : QStringList{"", "'Q'", "12345"})
        Insert(m_main->dbs, version, "main");
    Insert(m_update->dbs, "NEW", "update");
    Attach();
    // \"1234567\" is cut to \"12345\" in the field, \"Q\" lacks the quotes of the stored version,
    // and \"*\" must not act as a pattern.
    QStringList versions = {"", "'Q'", "1234567", "NEW", "Q", "*"};
    // With these, 307 keys are asked for, too many to fit into one portion of a hundred.
    for (int more = 0; more < 300; ++more)
        versions += QString::number(more);
    // The version exists only under \"a1\", so this key checks that its fields are matched
    // together. A mistake would put \"NEW\" into the list twice.
    std::vector<TArvKey> keys = {{{MAT::M_MATNR, "a2"}, {MAT::M_VER, "NEW"}}};
    for (const QString& version : versions)
        keys.push_back({{MAT::M_MATNR, "a1"}, {MAT::M_VER, version}});

    const TStoredKeys stored(m_main->dbs, MAT, keys);
    QStringList found;
    QStringList alike;  // under other values
    for (const TArvKey& key : keys)
        if (stored.MayHaveRows(key))
            (stored.HasRows(key) ? found : alike) += key[1].value;
    QCOMPARE(found, QStringList({"", "'Q'", "NEW"}));
    QCOMPARE(alike, QStringList("1234567"));
    // Nothing is known of a key that was not asked for, so the answer has to be yes. Only a no is
    // certain.
    QVERIFY(stored.MayHaveRows({{MAT::M_MATNR, "not asked"}, {MAT::M_VER, ""}}));
}

void TUpdateDatabaseTest::KeepsTheUsersTablesApart()
{
    // Rows that the update has in NOTIZ stay out of sight for single reads, for whole reads and
    // for the question whether they exist.
    m_update->dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, "1"}}));
    Attach();
    QVERIFY(!m_main->dbs.ReadRecord(NOTIZ, {{NOTIZ::N_KVARI, "1"}}));
    QCOMPARE(m_main->dbs.ReadAllRecords(NOTIZ).Count(), 0);
    QVERIFY(!m_main->dbs.RecordExists(NOTIZ, {{NOTIZ::N_KVARI, "1"}}));
}

void TUpdateDatabaseTest::KeepsRowsWithoutAKey()
{
    TArvDataBaseTable own("OWN");
    own.fields.Add({"TEXT"});
    for (TArvDbs* dbs : {&m_main->dbs, &m_update->dbs}) {
        dbs->CreateTable(own);
        dbs->InsertRecord("OWN", MakeRecord({{"TEXT", "1"}}));
        dbs->InsertRecord("OWN", MakeRecord({{"TEXT", "2"}}));
    }
    Attach();
    // Without a key no row can replace another, so both databases contribute their two rows,
    // although the texts are the same.
    QCOMPARE(m_main->dbs.ReadAllRecords("OWN").Count(), 4);
}

void TUpdateDatabaseTest::ReadsTablesThatTheUpdateLacks()
{
    TArvDataBaseTable own("OWN");
    own.fields.Add({"TEXT"});
    // Created in the main database only. The readers have to take the missing table as one without
    // changes and must not fail on it.
    m_main->dbs.CreateTable(own);
    m_main->dbs.InsertRecord("OWN", MakeRecord({{"TEXT", "1"}}));
    Attach();
    QCOMPARE(m_main->dbs.ReadAllRecords("OWN").Count(), 1);
    QVERIFY(m_main->dbs.ReadRecord("OWN", {{"TEXT", "1"}}));
    QVERIFY(!m_main->dbs.RecordExists("OWN", {{"TEXT", "2"}}));
}

void TUpdateDatabaseTest::TakesBlobsOfTheUpdate()
{
    const TArvKey key = {{POOL::P_IMAGES, "1"}};
    m_main->dbs.InsertRecord(POOL, MakeRecord(key));
    m_main->dbs.WriteBlob(POOL, key, POOL::P_DATA, "main");
    Attach();
    // The last argument asks for the update as well. It has no such row yet, so the blob of the
    // main database is used.
    QCOMPARE(m_main->dbs.ReadBlob(POOL, key, POOL::P_DATA, true), "main");
    m_update->dbs.InsertRecord(POOL, MakeRecord(key));
    // A row in the update decides even if its blob is empty; falling back to the main database
    // would show an outdated drawing.
    QVERIFY(!m_main->dbs.ReadBlob(POOL, key, POOL::P_DATA, true));  // the new drawing is empty
    m_update->dbs.WriteBlob(POOL, key, POOL::P_DATA, "update");
    QCOMPARE(m_main->dbs.ReadBlob(POOL, key, POOL::P_DATA, true), "update");
    // Without the last argument the update is ignored.
    QCOMPARE(m_main->dbs.ReadBlob(POOL, key, POOL::P_DATA), "main");
}

void TUpdateDatabaseTest::AttachesOnlyWhatIsTakenOver()
{
    // Nothing has marked the update as taken over yet, so it is refused and stays inactive.
    QVERIFY(!m_main->dbs.AttachUpdateDataBase(&m_update->config));
    QVERIFY(!m_main->dbs.IsUpdateDataBaseActive());
    Attach();
    QVERIFY(m_main->dbs.IsUpdateDataBaseActive());
    QVERIFY(!m_main->dbs.AttachUpdateDataBase(&m_update->config));  // it is open already
    // Null detaches the update. The result is false here too, so it tells only that no update was
    // attached by this call.
    QVERIFY(!m_main->dbs.AttachUpdateDataBase(nullptr));
    QVERIFY(!m_main->dbs.IsUpdateDataBaseActive());
}

ORVANE_TEST(TUpdateDatabaseTest)
#include "connection_updates_test.moc"
