// What every database engine has to do. A new one needs a row in initTestCase_data.
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "drivers/drivers.h"
#include "foundation/system/errors.h"
#include "old_drivers/old_drivers.h"
#include "old_drivers/old_drivers_keys.h"
#include "sql/driver_registry.h"
#include "sql/sql_history.h"
#include "support/child_process.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

// Runs the same tests against each engine and so defines what the program may expect of a
// database. The global rows name a driver and a table password. Before each test, init makes a
// fresh folder and configuration, connects and creates empty tables; cleanup drops the connection
// before the next init replaces what it was built on. The database server is started when an
// engine first needs it and is kept until the end. Tests that need a second user open another
// connection, and those that an engine can't pass are skipped or cut short by HasSql and
// HasTransactions.
class TEngineContractTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase_data();
    void init();
    void cleanup();
    void cleanupTestCase() { m_server.reset(); }
    void ReturnsWhatWasInserted();
    void InsertsManyRows();
    void MergesRows();
    void FindsRows_data();
    void FindsRows();
    void ReadsWholeTablesInTheOrderOfTheKey();
    void KeepsBlobs();
    void SelectsAcrossTables();
    void FollowsTablesThatChange();
    void TakesBackTransactions();
    void LetsOthersWork();
    void MarksWhatOthersWrite();
    void RefusesWhatWouldMeanEveryRow();
    void KeepsTransactionsWholeWhenKilled();

private:
    // What engines of earlier catalogues lack: they skip the tests of it.
    static bool HasSql() { return EngineName() != "APOLLO"; }
    // Over ODBC the server counts as an engine without transactions, though the native driver for
    // it has them.
    static bool HasTransactions() { return EngineName() != "APOLLO" && EngineName() != "MySQL"; }
    // The engine comes from the current global row, so this can be asked only while a test or its
    // init is running.
    static QString EngineName()
    {
        QFETCH_GLOBAL(QString, engine);
        return engine;
    }
    // Each call opens a connection of its own to the same data, so a test can play two users.
    std::unique_ptr<TArvDbsDataBase> Connect() const;
    void CreateTables(const QStringList& names);
    // The query is taken by value because it is read to its end. A caller that holds one has to
    // move it in and can't use it afterwards.
    QStringList Positions(TArvDbsQuery query) const;  // "K_VARI/K_LFDNR" of each row

    // Members are destroyed from the last to the first. The engine therefore goes before its
    // configuration, the folder with its files and the server.
    std::optional<TTestServer> m_server;
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<TArvConfig> m_config;
    std::unique_ptr<TArvDbsDataBase> m_engine;
};

namespace {

TArvRecord Row(const TArvKey& values)
{
    TArvRecord record;
    for (const TArvKeyField& field : values)
        record.SetValue(field.name, field.value);
    return record;
}

// The number is padded to five digits, 7 to 00007, so that the order of the texts is also that of
// the numbers.
TArvRecord Position(const QString& assembly, int number)
{
    return Row(
        {{KATALOG::K_VARI, assembly}, {KATALOG::K_LFDNR, QString::number(number).rightJustified(5, u'0')}});
}

}  // namespace

void TEngineContractTest::initTestCase_data()
{
    // The drivers have to be registered before Connect looks one up by name. This function runs
    // once, ahead of all tests.
    RegisterDrivers();
    RegisterOldDrivers();
    QTest::addColumn<QString>("engine");
    QTest::addColumn<QString>("tablePassword");
    QTest::newRow("local") << "ADSTABLE"
                           << "";
    // The same driver as in the row before; only the password makes the difference, so enciphered
    // tables have to pass each test too.
    QTest::newRow("enciphered") << "ADSTABLE"
                                << "geheim";
    QTest::newRow("MariaDB") << "MySQLNative"
                             << "";
    QTest::newRow("MariaDB over ODBC") << "MySQL"
                                       << "";
    QTest::newRow("dBASE files") << "APOLLO"
                                 << "";
}

void TEngineContractTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_config = std::make_unique<TArvConfig>();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
    QFETCH_GLOBAL(QString, tablePassword);
    // The settings are all written before Connect, which creates the engine from this
    // configuration.
    m_config->WriteEncryptedString(keys::AdsTablePassword, tablePassword, 0);
    QFETCH_GLOBAL(QString, engine);
    if (engine == "MySQLNative")
        (m_server ? *m_server : m_server.emplace()).AddDatabase(*m_config);
    if (engine == "MySQL")
        (m_server ? *m_server : m_server.emplace()).AddDataSource(*m_config);
    m_config->Write(keys::ApolloDataFolder, m_folder->filePath("Data"));
    m_config->Write(keys::ApolloHexConvert, true);  // for all characters
    m_engine = Connect();
    CreateTables({KATALOG, MAT, POOL, NOTIZ});
}

// The connection has to end here, because init deletes the old folder and configuration before it
// makes a new engine.
void TEngineContractTest::cleanup() { m_engine.reset(); }

std::unique_ptr<TArvDbsDataBase> TEngineContractTest::Connect() const
{
    QFETCH_GLOBAL(QString, engine);
    // The name must be that of a registered driver, as the result is used without a check.
    auto connected = FindDriver(engine)->create(*m_config);
    connected->Connect(TTestServer::login, false);
    return connected;
}

// The tables are made from the built-in descriptions. One that exists is replaced by an empty one,
// on which the tests of transactions rely.
void TEngineContractTest::CreateTables(const QStringList& names)
{
    for (const QString& name : names)
        m_engine->CreateTable(*m_config->GetDataBaseDescription()->FindTable(name), nullptr);
}

QStringList TEngineContractTest::Positions(TArvDbsQuery query) const
{
    QStringList positions;
    for (; !query.Eof(); query.Next())
        positions += query.ReadQueryField(KATALOG::K_VARI) + "/" + query.ReadQueryField(KATALOG::K_LFDNR);
    return positions;
}

void TEngineContractTest::ReturnsWhatWasInserted()
{
    // The texts hold what SQL, patterns or parameters could take for their own: quotes, wildcards,
    // a backslash, a semicolon and the name of a parameter. A_B and a_b differ only in case, the
    // empty text and the blank only in length, and the emoji lies beyond the 16-bit characters.
    QStringList texts = {"A_B", "A%B",  "A*B",     "A?B",      "A[B",   "A'B", "''",
                         "'A'", "A\\B", "A;B",     "a_b",      "ÄÖß",   "😀",   "",
                         " ",   " A ",  ":Param0", "A\r\nB\t", "Ø 112", "ÙÛ",  "øÜÛ"};
    if (EngineName() == "APOLLO")
        texts.removeIf([](const QString& text) { return text.endsWith(u' '); });
    // All rows are inserted before the first is looked up. A text that also matched another one,
    // as A_B would match A%B by pattern, would then give more than one row.
    for (const QString& text : texts) {
        // A field that the table doesn't have is passed over and must not make the insert fail.
        const TArvRecord row = Row({{KATALOG::K_VARI, text}, {KATALOG::K_POS, text}, {"NO_SUCH_FIELD", "x"}});
        m_engine->InsertRecord(KATALOG, row);
    }
    for (const QString& text : texts) {
        // The version was never set, and a search for an empty one has to find the row
        // nevertheless. It mustn't matter whether a missing value is stored as null or as empty
        // text.
        TArvDbsQuery query =
            m_engine->OpenQuery(KATALOG, {{KATALOG::K_VARI, text}, {KATALOG::K_VER, {}}}, {});
        QCOMPARE(query.GetQueryRecordCount(), 1);
        const TArvRecord record = query.ReadQueryRecord();
        QCOMPARE(record.GetValue(KATALOG::K_VARI), text);
        QCOMPARE(record.GetValue(KATALOG::K_POS), text);
        QCOMPARE(record.GetValue(KATALOG::K_MENGE), "");

        m_engine->UpdateRecord(KATALOG, {{KATALOG::K_VARI, text}}, Row({{KATALOG::K_MENGE, text}}));
        // K_MENGE belongs to no index, so an engine without SQL is asked for the empty version
        // instead.
        const TArvKey both = {{KATALOG::K_VARI, text},
                              {HasSql() ? KATALOG::K_MENGE : KATALOG::K_VER, HasSql() ? text : QString()}};
        QCOMPARE(m_engine->OpenQuery(KATALOG, both, {}).GetQueryRecordCount(), 1);
        m_engine->DeleteRecords(KATALOG, both);
    }
    // Each round deleted its own row and left the others to be found, so nothing may remain now.
    QVERIFY(m_engine->OpenTable(KATALOG, {}, 0).Eof());
}

void TEngineContractTest::InsertsManyRows()
{
    m_engine->StartTransaction();
    TArvRecords rows;
    for (const QString& text : QStringList{"ä", "", "'", "\\"})
        rows.Add(Row({{KATALOG::K_VARI, "A"}, {KATALOG::K_LFDNR, text}, {KATALOG::K_POS, text}}));
    m_engine->InsertRecords(KATALOG, rows);
    // Both fields got the same text, so each row proves by itself that quotes, backslash and
    // umlaut arrived in the right place.
    for (TArvDbsQuery query = m_engine->OpenTable(KATALOG, {}, 0); !query.Eof(); query.Next())
        QCOMPARE(query.ReadQueryField(KATALOG::K_POS), query.ReadQueryField(KATALOG::K_LFDNR));

    if (!HasSql())
        return m_engine->Commit();  // these tables take a row twice
    // The error names the row that is there, and those before it are stored.
    rows.Clear();
    // The third row repeats the first. Rows 1 and 2 are stored by then, the second 1 is refused
    // and 3 is no longer reached.
    for (const int number : {1, 2, 1, 3})
        rows.Add(Position("B", number));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->InsertRecords(KATALOG, rows));
    // The history holds the values of the refused row alone and not those of the whole batch, so B
    // appears once.
    QCOMPARE(GetLastSqlHistory().count("= B\r\n"), 1);
    QVERIFY(GetLastSqlHistory().contains("= 00001"));
    m_engine->Commit();
    // Four rows from the start and two of the batch. The failed insert must not have spoiled the
    // transaction around it.
    QCOMPARE(m_engine->GetTableRecordCount(KATALOG), 6);
}

// Rows that stay equal keep their stamps, and fields that the records lack keep their values.
void TEngineContractTest::MergesRows()
{
    const QStringList key = {MAT::M_MATNR, MAT::M_VER};
    // Makes rows that share a stamp, each from a number and its text. The version and M_TEXTNR are
    // left out, which leaves the merge to deal with fields that the records lack.
    const auto records = [](const QString& stamp, const std::vector<std::pair<QString, QString>>& values) {
        TArvRecords rows;
        for (const auto& [number, text] : values)
            rows.Add(Row({{MAT::T_STAMP, stamp}, {MAT::M_MATNR, number}, {MAT::M_BESTNR, text}}));
        return rows;
    };
    const TArvRecords first = records("1", {{"equal", "x"}, {"case", "x"}, {"blank", "x"}, {"twice", "x"}});
    // The result tells whether the engine can merge at all. After false, a caller has to write the
    // rows in another way.
    QCOMPARE(m_engine->MergeRecords(MAT, key, first), HasSql());
    if (!HasSql())
        return;
    // M_MATNR alone is not the whole key, so it could stand for several rows and the merge is
    // declined.
    QVERIFY(!m_engine->MergeRecords(MAT, {MAT::M_MATNR}, first));  // several rows may have it
    QVERIFY(m_engine->MergeRecords(MAT, key, records("DEL", {{"deleted", "x"}})));
    // The empty version matches all rows so far. The kg put into them must outlive the next merge,
    // since its records don't name that field.
    m_engine->UpdateRecord(MAT, {{MAT::M_VER, {}}}, Row({{MAT::M_TEXTNR, "kg"}}));
    // A change of case or a blank at the end counts as a change. Of two records with the same key
    // the last one wins, here z. The deleted row has the same text as before but still gets the
    // new stamp, or it would stay deleted.
    QVERIFY(m_engine->MergeRecords(MAT, key,
                                   records("2", {{"equal", "x"},
                                                 {"case", "X"},
                                                 {"blank", "x "},
                                                 {"twice", "y"},
                                                 {"twice", "z"},
                                                 {"deleted", "x"},
                                                 {"new", "'"}})));
    QStringList rows;
    for (TArvDbsQuery query = m_engine->OpenTable(MAT, {}, 0); !query.Eof(); query.Next())
        rows += QStringList({query.ReadQueryField(MAT::M_MATNR), query.ReadQueryField(MAT::T_STAMP),
                             query.ReadQueryField(MAT::M_BESTNR), query.ReadQueryField(MAT::M_TEXTNR)})
                    .join(u'/');
    // Only the equal row keeps stamp 1, and the new one has no kg because it wasn't there when
    // that was written.
    QCOMPARE(rows, QStringList({"blank/2/x /kg", "case/2/X/kg", "deleted/2/x/kg", "equal/1/x/kg", "new/2/'/",
                                "twice/2/z/kg"}));
}

void TEngineContractTest::FindsRows_data()
{
    using TOpen = std::function<TArvDbsQuery(TArvDbsDataBase&)>;
    // The column holds a function, because init connects anew for each row and a query can be
    // opened only on the engine of that moment.
    QTest::addColumn<TOpen>("open");
    QTest::addColumn<QStringList>("expected");

    const auto like = [](const QString& assembly, const QString& number) -> TOpen {
        // The texts are captured by value, as the function runs long after this one has returned.
        return [=](TArvDbsDataBase& engine) {
            return engine.OpenQueryLike(KATALOG, {{KATALOG::K_VARI, assembly}, {KATALOG::K_LFDNR, number}});
        };
    };
    QTest::newRow("pattern") << like("M8*", "*")
                             << QStringList{"M8/00001", "M8/00002", "M8_1/00001", "M8x1/00001"};
    // The question mark stands for exactly one character, so M8 itself, which is shorter, doesn't
    // match.
    QTest::newRow("one character") << like("M8?1", "*") << QStringList{"M8_1/00001", "M8x1/00001"};
    QTest::newRow("no pattern") << like("M8_1", "0000?") << QStringList{"M8_1/00001"};
    // An underscore would stand for any character in SQL. Taken as itself, it finds M8_1 but not
    // M8x1.
    QTest::newRow("wildcards of SQL are characters") << like("M8_*", "*") << QStringList{"M8_1/00001"};
    QTest::newRow("brackets are characters") << like("[a-z]*", "*") << QStringList{"[a-z]/00001"};
    QTest::newRow("case counts") << like("m8*", "*") << QStringList();

    // Both ends belong to the range, an empty key leaves its side open, and 0 rows means no limit.
    const auto range = [](const TArvKey& lower, const TArvKey& upper, int maxRows) -> TOpen {
        return [=](TArvDbsDataBase& engine) {
            return engine.OpenRangeQuery(KATALOG, lower, upper, {}, maxRows);
        };
    };
    const auto key = [](const QString& assembly, const QString& number) -> TArvKey {
        return {{KATALOG::K_VARI, assembly}, {KATALOG::K_VER, {}}, {KATALOG::K_LFDNR, number}};
    };
    // The keys are compared as a whole and not field by field: M8_1/00001 is within the range
    // although its number is below that of the lower end.
    QTest::newRow("range") << range(key("M8", "00002"), key("M8_1", "00001"), 0)
                           << QStringList{"M8/00002", "M8_1/00001"};
    QTest::newRow("range in one assembly")
        << range(key("M8", "00001"), key("M8", "00001"), 0) << QStringList{"M8/00001"};
    // M8_1/00001 comes just before the lower end and is left out. The bracket follows the capital
    // letters, so [a-z] is last.
    QTest::newRow("from") << range(key("M8_1", "00002"), {}, 0) << QStringList{"M8x1/00001", "[a-z]/00001"};
    QTest::newRow("from, first rows")
        << range(key("M8", "00002"), {}, 2) << QStringList{"M8/00002", "M8_1/00001"};
    // An upper end that names only the first field takes in all rows that begin with it.
    QTest::newRow("up to a part of the key")
        << range({}, {{KATALOG::K_VARI, "M8"}}, 0) << QStringList{"M8/00001", "M8/00002"};

    // The rows get falling values of K_POS as FindsRows inserts them, from 9 for M8/00002 to 5 for
    // [a-z]. Sorted by that field they come out in reverse.
    QTest::newRow("by another order") << TOpen([](TArvDbsDataBase& engine) {
        return engine.OpenQuery(KATALOG, {{KATALOG::K_LFDNR, "00001"}}, {KATALOG::K_POS});
    }) << QStringList{"[a-z]/00001", "M8x1/00001", "M8_1/00001", "M8/00001"};
}

void TEngineContractTest::FindsRows()
{
    if (!HasSql() && QTest::currentDataTag() == QByteArrayView("by another order"))
        QSKIP("no index for it");
    QFETCH(std::function<TArvDbsQuery(TArvDbsDataBase&)>, open);
    // The rows are inserted out of the order of the key, so a result in the right order can't stem
    // from the order of insertion.
    const QList<std::pair<QString, int>> rows = {
        {"M8", 2}, {"M8", 1}, {"M8_1", 1}, {"M8x1", 1}, {"[a-z]", 1}};
    int place = 9;
    for (const auto& [assembly, number] : rows) {
        TArvRecord row = Position(assembly, number);
        row.SetInt64(KATALOG::K_POS, place--);
        m_engine->InsertRecord(KATALOG, row);
    }
    QStringList found = Positions(open(*m_engine));
    if (!HasSql())
        found.sort();  // without a wanted order, that of whichever index serves
    QTEST(found, "expected");
}

void TEngineContractTest::ReadsWholeTablesInTheOrderOfTheKey()
{
    // The rows are written from the highest number down and spread over three assemblies, so
    // neither the order of insertion nor the number alone gives the expected result.
    constexpr int count = 4000;  // more than one block
    m_engine->StartTransaction();
    for (int i = count; i > 0; --i)
        m_engine->InsertRecord(KATALOG, Position("A" + QString::number(i % 3), i));
    m_engine->Commit();

    QStringList expected;
    for (const int assembly : {0, 1, 2})
        for (int i = 1; i <= count; ++i)
            if (i % 3 == assembly)
                expected +=
                    "A" + QString::number(assembly) + "/" + QString::number(i).rightJustified(5, u'0');
    QCOMPARE(Positions(m_engine->OpenTable(KATALOG, {}, 0)), expected);

    // The row with which a block ends goes away before the next one is read.
    TArvDbsQuery query = m_engine->OpenTable(KATALOG, {}, 0);
    // A0 holds the multiples of 3, which makes 03000 its thousandth row and also that of the
    // table. The open query has already read it and must go on behind it, without skipping a row
    // or starting over.
    m_engine->DeleteRecords(KATALOG,
                            {{KATALOG::K_VARI, "A0"}, {KATALOG::K_VER, {}}, {KATALOG::K_LFDNR, "03000"}});
    QCOMPARE(Positions(std::move(query)), expected);
    QCOMPARE(Positions(m_engine->OpenTable(KATALOG, {}, 2)), expected.mid(0, 2));
    QVERIFY(m_engine->OpenTable(MAT, {}, 0).Eof());
}

void TEngineContractTest::KeepsBlobs()
{
    const TArvKey key = {{POOL::P_IMAGES, "Z1"}, {POOL::P_VER, "A"}};
    m_engine->InsertRecord(POOL, Row(key));
    // Nearly all of it is zero bytes, at which a text would end. Every 997th byte holds the low
    // byte of its own place, so parts that were lost or exchanged show up.
    QByteArray drawing(50'000'000, u'\0');
    for (qsizetype i = 0; i < drawing.size(); i += 997)
        drawing[i] = char(i);
    m_engine->WriteBlob(POOL, key, POOL::P_DATA, drawing);
    QCOMPARE(m_engine->ReadBlob(POOL, key, POOL::P_DATA), drawing);
    // The start comes with the full size, so a caller can judge a blob by three bytes without
    // loading all of it.
    const QHash<QString, TBlobStart> starts = {{"A", {drawing.left(3), drawing.size()}}};
    QCOMPARE(m_engine->ReadBlobStarts(POOL, key, POOL::P_VER, POOL::P_DATA, 3), starts);

    // Rows don't carry it, and writing one back doesn't lose it.
    TArvRecord row = m_engine->OpenQuery(POOL, key, {}).ReadQueryRecord();
    QCOMPARE(row.GetField(POOL::P_DATA).value, "");
    row.SetValue(POOL::P_IMGTYPE, "7");
    m_engine->UpdateRecord(POOL, key, row);
    QCOMPARE(m_engine->OpenTable(POOL, {}, 0).ReadQueryField(POOL::P_IMGTYPE), "7");
    QVERIFY(m_engine->ReadBlob(POOL, key, POOL::P_DATA) == drawing);

    // Writing nothing removes the blob: it is then absent rather than empty, just as for a row
    // that doesn't exist.
    m_engine->WriteBlob(POOL, key, POOL::P_DATA, {});
    QVERIFY(!m_engine->ReadBlob(POOL, key, POOL::P_DATA));
    QVERIFY(!m_engine->ReadBlob(POOL, {{POOL::P_IMAGES, "Z2"}}, POOL::P_DATA));

    m_engine->InsertRecordWithBlob(POOL, Row({{POOL::P_IMAGES, "Z1"}, {POOL::P_VER, "B"}}), POOL::P_DATA,
                                   "x");
    const QHash<QString, QByteArray> blobs = {{"B", "x"}};  // the other row has none
    QCOMPARE(m_engine->ReadBlobs(POOL, {{POOL::P_IMAGES, "Z1"}}, POOL::P_VER, POOL::P_DATA), blobs);
    if (!HasSql())
        return;

    // Here the blob comes as a field of the row, with one character for each byte. A row without
    // one gives an empty text, which leaves just its version.
    const auto blobsOfRows = [&] {
        QStringList found;
        for (TArvDbsQuery rows = m_engine->OpenQueryWithBlobs(POOL, {{POOL::P_IMAGES, "Z1"}}); !rows.Eof();
             rows.Next())
            found += rows.ReadQueryField(POOL::P_VER) + rows.ReadQueryField(POOL::P_DATA);
        return found;
    };
    QCOMPARE(blobsOfRows(), QStringList({"A", "Bx"}));
    // The length is given because the bytes begin with a zero, which would otherwise end them at
    // once.
    const QString bytes = QString::fromLatin1(QByteArray("\0\xff\\'", 4));
    const TArvRecord changed = Row({{POOL::P_VER, "B"}, {POOL::P_DATA, bytes}});
    m_engine->UpdateRecordWithBlobs(POOL, {{POOL::P_IMAGES, "Z1"}, {POOL::P_VER, "B"}}, changed);
    QCOMPARE(blobsOfRows(), QStringList({"A", "B" + bytes}));
    TArvRecords replaced;
    for (const QString& version : QStringList{"B", "C"})
        replaced.Add(Row({{POOL::P_IMAGES, "Z1"}, {POOL::P_VER, version}, {POOL::P_DATA, version + bytes}}));
    // B is replaced, C is added and A, which the records don't name, stays. The data begins with
    // the version, so that letter is seen twice.
    m_engine->ReplaceRecordsWithBlobs(POOL, replaced);
    QCOMPARE(blobsOfRows(), QStringList({"A", "BB" + bytes, "CC" + bytes}));
}

void TEngineContractTest::SelectsAcrossTables()
{
    if (!HasSql())
        QSKIP("no SQL");
    int number = 0;
    // Two of the parts begin with an umlaut, one a capital and one small, which the conditions
    // below have to tell apart or treat alike.
    for (const QString& part : QStringList{"Dichtung", "Ölfilter", "ölwanne"}) {
        TArvRecord row = Position("A", ++number);
        row.SetValue(KATALOG::K_MATNR, part);
        m_engine->InsertRecord(KATALOG, row);
        m_engine->InsertRecord(MAT, Row({{MAT::M_MATNR, part}, {MAT::M_BESTNR, part}}));
    }
    m_engine->InsertRecord(NOTIZ, Row({{NOTIZ::N_KVARI, "A"}, {NOTIZ::N_TITEL, "Notiz"}}));

    TSqlSelect select;
    select.mainTable = KATALOG;
    // The table gets another name for this query, and conditions have to use that name.
    TSqlJoin parts = {TSqlJoinType::Inner, MAT, "TEIL", {}};
    parts.on.AddFieldCondition({"TEIL", MAT::M_MATNR}, "=", {KATALOG, KATALOG::K_MATNR});
    // A left join keeps positions that have no note, while the inner join above needs a part for
    // each.
    TSqlJoin notes = {TSqlJoinType::Left, NOTIZ, {}, {}};  // the user's own, in another file
    notes.on.AddFieldCondition({NOTIZ, NOTIZ::N_KVARI}, "=", {KATALOG, KATALOG::K_VARI});
    select.joins = {parts, notes};
    QCOMPARE(Positions(m_engine->CreateAbfrageSql(select)), QStringList({"A/00001", "A/00002", "A/00003"}));

    // Letter case is no matter with "upper", not even that of an umlaut.
    select.where.AddFunctionCondition("upper", {"TEIL", MAT::M_BESTNR}, "like", "öL*");
    TArvDbsQuery query = m_engine->CreateAbfrageSql(select);
    QCOMPARE(query.ReadQueryField(NOTIZ::N_TITEL), "Notiz");
    // The pattern has the case of both letters reversed and still finds Ölfilter and ölwanne.
    QCOMPARE(Positions(std::move(query)), QStringList({"A/00002", "A/00003"}));

    select.maxRows = 1;
    QCOMPARE(Positions(m_engine->CreateAbfrageSql(select)), QStringList("A/00002"));

    TSqlFieldUpdate update = {MAT, MAT::M_STATUS, "'", {}};
    // Without the function the case counts, so only Ölfilter is changed and not ölwanne. The value
    // written is a lone quote, which has to arrive as it is.
    update.where.AddValueCondition({MAT, MAT::M_MATNR}, "like", "Ö*");
    m_engine->UpdateSql(update);
    QCOMPARE(m_engine->OpenQuery(MAT, {{MAT::M_STATUS, "'"}}, {}).GetQueryRecordCount(), 1);
}

void TEngineContractTest::FollowsTablesThatChange()
{
    if (!HasSql())
        QSKIP("no SQL");
    // The second connection has seen the table in its earlier form and must not go on using the
    // columns it remembers.
    const auto other = Connect();
    const auto countColumns = [](TArvDbsDataBase& engine) {
        return engine.CreateAbfrageSqlString("select * from mat1", {}).Columns().size();
    };
    TArvDataBaseTable table("MAT1");  // MAT has an index 1
    table.fields.Add({"A"});
    // Two rounds, with 1 and then 51 fields. Creating the table again under the same name replaces
    // the smaller one.
    for (int count = 1; count < 100; count += 50) {
        m_engine->CreateTable(table, nullptr);
        m_engine->InsertRecord("MAT1", Row({{"A", "1"}}));
        QCOMPARE(countColumns(*m_engine), count);
        QCOMPARE(countColumns(*other), count);
        for (int i = 0; i < 50; ++i)
            table.fields.Add({"B" + QString::number(count + i)});
    }
}

void TEngineContractTest::TakesBackTransactions()
{
    if (!HasTransactions())
        QSKIP("no transactions");
    m_engine->InsertRecord(KATALOG, Position("A", 1));
    m_engine->InsertRecord(NOTIZ, Row({{NOTIZ::N_TITEL, "Notiz"}}));

    m_engine->StartTransaction();
    // Creating the tables anew within the transaction empties two and adds a third. Rollback has
    // to undo this as well, and not only the changes of rows.
    CreateTables({KATALOG, NOTIZ, ICONS});
    m_engine->InsertRecord(ICONS, Row({{ICONS::I_ICON, "neu"}}));
    QCOMPARE(m_engine->GetTableRecordCount(KATALOG), 0);
    m_engine->Rollback();

    QCOMPARE(Positions(m_engine->OpenTable(KATALOG, {}, 0)), QStringList("A/00001"));
    QCOMPARE(m_engine->OpenTable(NOTIZ, {}, 0).ReadQueryField(NOTIZ::N_TITEL), "Notiz");
    QVERIFY(!m_engine->TableExists(ICONS));
    // What the engine remembers about the fields has to go too, or it would describe a table that
    // no longer exists.
    QVERIFY(!m_engine->GetFieldInfo(ICONS, ICONS::I_ICON));
}

void TEngineContractTest::LetsOthersWork()
{
    if (!HasTransactions())
        QSKIP("no transactions");
    m_engine->StartTransaction();
    for (int i = 0; i < 1500; ++i)
        m_engine->InsertRecord(KATALOG, Position("A", i));
    m_engine->Commit();

    const auto other = Connect();
    // Both queries stay open with rows still unread while each side writes. Neither may lock the
    // other out, and both count the two new rows.
    TArvDbsQuery ours = m_engine->OpenTable(KATALOG, {}, 0);
    TArvDbsQuery theirs = other->OpenTable(KATALOG, {}, 0);
    m_engine->InsertRecord(KATALOG, Position("B", 1));
    other->InsertRecord(KATALOG, Position("B", 2));
    QCOMPARE(ours.GetQueryRecordCount(), 1502);
    QCOMPARE(theirs.GetQueryRecordCount(), 1502);

    m_engine->InsertRecord(POOL, Row({{POOL::P_IMAGES, "Z1"}}));
    m_engine->StartTransaction();
    CreateTables({KATALOG});
    m_engine->WriteBlob(POOL, {{POOL::P_IMAGES, "Z1"}}, POOL::P_DATA, QByteArray(10'000'000, 'x'));
    // The other side still sees the 1502 rows and doesn't have to wait, though the table has been
    // replaced and a big blob written. Only the commit shows it the empty table.
    QCOMPARE(other->GetTableRecordCount(KATALOG), 1502);
    m_engine->Commit();
    QCOMPARE(other->GetTableRecordCount(KATALOG), 0);
    QVERIFY(other->IsSameDataBase(*m_engine));
}

void TEngineContractTest::MarksWhatOthersWrite()
{
    const auto other = Connect();
    QString mark = m_engine->ReadChangeMark(KATALOG);
    // Compares the mark with that of the call before and keeps the new one, so a second call
    // without a change in between gives false.
    const auto hasChanged = [&] {
        const QString before = std::exchange(mark, m_engine->ReadChangeMark(KATALOG));
        return mark != before;
    };
    other->InsertRecord(KATALOG, Position("A", 1));
    QVERIFY(hasChanged());
    QVERIFY(!hasChanged());
    other->UpdateRecord(KATALOG, {{KATALOG::K_VARI, "A"}},
                        Row({{KATALOG::K_POS, "7"}, {KATALOG::T_STAMP, "60000000"}}));
    QVERIFY(hasChanged());
    // A clock that runs ahead hides nobody else's changes.
    other->InsertRecord(KATALOG, Row({{KATALOG::K_VARI, "B"}, {KATALOG::T_STAMP, "7FFFFFFF"}}));
    QVERIFY(hasChanged());
    // This stamp is lower than the one B now has. A mark that were only the highest stamp would
    // stay the same and miss the change.
    other->UpdateRecord(KATALOG, {{KATALOG::K_VARI, "A"}},
                        Row({{KATALOG::K_POS, "8"}, {KATALOG::T_STAMP, "60000001"}}));
    QVERIFY(hasChanged());
    other->DeleteRecords(KATALOG, {{KATALOG::K_VARI, "A"}});
    QVERIFY(hasChanged());
}

void TEngineContractTest::RefusesWhatWouldMeanEveryRow()
{
    m_engine->InsertRecord(KATALOG, Position("A", 1));
    // An empty key sets no condition and would hit the whole table, so it is an error instead.
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->DeleteRecords(KATALOG, {}));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->DeleteRecordsLike(KATALOG, {}));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->UpdateRecord(KATALOG, {}, Position("B", 1)));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->WriteBlob(POOL, {}, POOL::P_DATA, "x"));
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->OpenTable("KEINE", {}, 0));
    // The name of the field is a piece of SQL that would be true for each row. Names are not
    // values and can't be passed as such, so one that the table doesn't know has to be refused.
    QVERIFY_THROWS_EXCEPTION(NqException,
                             m_engine->DeleteRecords(KATALOG, {{"K_VARI = K_VARI or K_VARI", "A"}}));

    if (!HasSql())
        return;  // nor unique keys
    QVERIFY_THROWS_EXCEPTION(NqException, m_engine->InsertRecord(KATALOG, Position("A", 1)));  // is there
    QVERIFY(GetLastSqlHistory().startsWith("insert into "));
    QVERIFY(GetLastSqlHistory().contains("= 00001"));
    // The one row is still there and unchanged, so none of the refused calls did a part of its
    // work first.
    QCOMPARE(Positions(m_engine->OpenTable(KATALOG, {}, 0)), QStringList("A/00001"));
}

// Again and again a process writes rows of both files and a big blob, and is killed somewhere.
void TEngineContractTest::KeepsTransactionsWholeWhenKilled()
{
    if (!HasTransactions())
        QSKIP("no transactions");
    constexpr int rows = 5;
    const TArvKey drawing = {{POOL::P_IMAGES, "Z1"}};
    m_engine->InsertRecord(POOL, Row(drawing));
    // The new process must not inherit an open connection, so this one is closed before the first
    // is started.
    m_engine.reset();

    int last = 0;
    // The delays in microseconds grow from 0 over 300, 750 and 1425 to about 116000, which makes
    // 14 rounds. They lie close together at first and farther apart later.
    for (int delay = 0; delay < 150'000; delay += 300 + delay / 2) {
        // It counts from where the second commit begins, so a busy machine needs no more rounds than another.
        int start[2];
        QCOMPARE(pipe(start), 0);
        const pid_t writer = StartProcess([&] {
            const auto engine = Connect();
            for (int number = last + 1;; ++number) {
                engine->StartTransaction();
                for (int i = 0; i < rows; ++i) {
                    engine->InsertRecord(KATALOG, Position(QString::number(number), i));
                    engine->InsertRecord(NOTIZ, Row({{NOTIZ::N_KVARI, QString::number(number)},
                                                     {NOTIZ::N_LFDNR, QString::number(i)}}));
                }
                const bool isSecond = number == last + 2;
                // The second transaction writes three million bytes, so that its commit lasts long
                // enough to be hit.
                const int size = isSecond ? 3'000'000 : 10;  // so that it takes its time
                // The number stands at the end behind dots, so 7 becomes nine dots and a 7 in the
                // short form. It can be read back whatever the size.
                const QByteArray data = QByteArray::number(number).rightJustified(size, '.');
                engine->WriteBlob(POOL, drawing, POOL::P_DATA, data);
                // Closing the end of the pipe is the signal, given right before the commit.
                if (isSecond)
                    close(start[1]);
                engine->Commit();
            }
        });
        // The parent has to close its own copy, or the read below would never come to an end. It
        // returns 0 once the writer has closed the other one.
        close(start[1]);
        char nothing;
        QCOMPARE(read(start[0], &nothing, 1), 0);
        close(start[0]);
        QThread::usleep(ulong(delay));
        kill(writer, SIGKILL);
        // Waits until the process is really gone, so that it no longer holds files or locks when
        // the next connection opens.
        waitpid(writer, nullptr, 0);

        const auto engine = Connect();
        engine->StartTransaction();
        engine->BeginWriting(KATALOG);  // a server may still be busy with the last commit
        const int written = engine->GetTableRecordCount(KATALOG);
        // Each transaction wrote five rows to either table. A remainder, or different counts,
        // would mean that a part of one was kept.
        QCOMPARE(written % rows, 0);
        QCOMPARE(engine->GetTableRecordCount(NOTIZ), written);
        // With last at 3, transaction 4 was committed before the signal, so at least 20 rows must
        // be there. Whether the fifth made it depends on the moment of the kill.
        QVERIFY(written / rows > last);  // the first commit was reported
        last = written / rows;
        const QByteArray data = engine->ReadBlob(POOL, drawing, POOL::P_DATA).value_or("0");
        // The blob must come from the same transaction as the newest rows. An older or newer
        // number would show that rows and blob were not stored together.
        QCOMPARE(data.mid(data.lastIndexOf('.') + 1).toInt(), last);
    }
}

ORVANE_TEST(TEngineContractTest)
#include "engine_contract_test.moc"
