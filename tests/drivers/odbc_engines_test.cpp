// SQL Server and Oracle can't be installed for the tests. Their statements are compared as texts, and the way
// through ODBC is tried on a SQLite file. Who has a server sets ARV_TEST_MSSQL or ARV_TEST_ORACLE to a
// connection text; the table PROBE is then made there, for Oracle under the owner ARV_TEST_ORACLE_OWNER.
#include "drivers/odbc.h"
#include "drivers/odbc_driver.h"
#include "drivers/oracle_engine.h"
#include "drivers/scripted_odbc.h"
#include "drivers/server_lists.h"
#include "drivers/sql_server_engine.h"
#include "foundation/system/errors.h"
#include "old_drivers/odbc_engines.h"
#include "old_drivers/old_drivers.h"
#include "sql/driver_registry.h"
#include "support/test_database.h"
#include "support/test_runner.h"

#include <QNetworkDatagram>
#include <QSqlIndex>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUdpSocket>
#include <future>

namespace {

// The password holds the signs that part a connection text: a semicolon, a second UID= and a
// closing brace. Written without quotes it would end after "a" and name another user.
const TLogin login = {"sa", "a;UID=b}c"};

// Both texts form the key, since the unique index becomes "primary key(nr,ver)" in the create
// statements below. The second index becomes probe1. BILD and DATEN have the length 0, for their
// types need none.
TArvDataBaseTable ProbeTable()
{
    TArvDataBaseTable table("PROBE");
    table.fields.Add({"NR", 20});
    table.fields.Add({"VER", 5});
    table.fields.Add({"BILD", 0, TDataType::Pictures});
    table.fields.Add({"DATEN", 0, TDataType::Binary});
    table.builtInIndexes = {{.fields = {"NR", "VER"}, .isUnique = true}, {.fields = {"VER"}}};
    return table;
}

// No order is given here. Tests that need one add it, and SpeaksToSqlServer shows that the engine
// otherwise sorts by the key as soon as rows are limited.
TSqlSelect FirstNumbers(int maxRows)
{
    TSqlSelect select;
    select.mainTable = "PROBE";
    select.selectList.AddField("PROBE", "NR");
    select.maxRows = maxRows;
    return select;
}

// SQL Server's engine, with what SQLite does not understand said in its words
class TEngineOnSqlite : public TArvDbsDatabaseADOMSSQL
{
public:
    TEngineOnSqlite(TArvConfig& config, const QString& file) : TArvDbsDatabaseADOMSSQL(config)
    {
        // A connection text that is set beforehand is taken instead of one built from the
        // settings, so the engine needs no server name.
        ConnectionText = "DRIVER=libsqlite3odbc.so;Database=" + file;
        // SQLite knows no @@trancount, which SQL Server's engine asks for after an error to learn
        // whether its transaction is still there.
        Connection().HasLostTransaction = {};
    }

protected:
    // SQLite has no number of its own for a missing table and reports its general error 1. Without
    // this entry TableExists would throw where it has to return false.
    TSqlServer DescribeServer() const override { return {.missingTableErrors = {1}}; }
    void LoadSettings() override
    {
        TArvDbsDatabaseADOMSSQL::LoadSettings();
        // Comes after the settings of the base class, so that this dialect is the one that stays.
        // SQLite wants "limit 2" at the end of a select, where SQL Server has "select top 2" at
        // its beginning.
        SetDialect({.rowLimit = TSqlRowLimit::Limit});
    }
    void ExamineServer() override {}
    // SQLite has no sp_getapplock. Tests with this engine use a file of their own, so there is
    // nobody to lock out.
    void LockTable(const QString&) override {}
    QString UnlockStatement(const QStringList&) const override { return {}; }
    // SQLite would refuse Latin1_General_BIN2 as unknown. Nothing is lost without it, because
    // SQLite compares texts byte by byte unless told otherwise.
    QString CollateClause() const override { return {}; }
    QString HashOf(const QString& column) const override { return column; }
    QString DropStatement(const QString& name) const override { return "drop table if exists " + name; }
    QStringList CreateStatements(const TArvDataBaseTable& table, const QString& name) const override
    {
        // The replacement works on the whole clause, so no field of a table used here may have
        // "image" or "ntext" in its name. Only the table is made, without the second index of
        // ProbeTable.
        return {"create table " + name +
                ColumnsClause(table).replace("image", "blob").replace("ntext", "text")};
    }
    void ReplaceTables(const std::vector<TReplacement>& replacements) override
    {
        for (const TReplacement& replacement : replacements) {
            // The old table has to go first, as its name must be free for the renaming. SQLite
            // lets a rollback undo both steps, and KeepsRowsOverOdbc relies on that.
            Connection().Execute(DropStatement(replacement.name));
            Connection().Execute("alter table " + replacement.newName + " rename to " + replacement.name);
        }
    }
};

}  // namespace

// The tests reach the engines in three ways. Most let TScriptedOdbc give the answers and compare
// the statements it has noted; some send real statements to a SQLite file; others play the server
// on a local socket, with the real driver or search on the other side. Qt calls init and cleanup
// around each test and each of its data rows, so no test may build on what another has left
// behind.
class TOdbcEnginesTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { RegisterOdbcDriver(); }
    void init();
    void cleanup();
    void KeepsRowsOverOdbc_data();
    void KeepsRowsOverOdbc();
    void QuotesTheConnectionText();
    void TellsThatNoServerAnswers();
    void TellsABusyServerFromASilentOne_data();
    void TellsABusyServerFromASilentOne();
    void EndsTheTransactionThatItGivesUp();
    void TellsWhatItCannotRead();
    void SpeaksToSqlServer();
    void ReplacesATableOfSqlServer();
    void LetsReadersOfSqlServerGoOn();
    void AsksSqlServerAboutItself();
    void SpeaksToOracle();
    void ReplacesATableOfOracle();
    void MarksTablesOfOracleBeforeACommitInBetween();
    void ListsServersAndServices();
    void WritesScriptsForOldCatalogues_data();
    void WritesScriptsForOldCatalogues();
    void StoresTextsAsOldCataloguesDo();
    void ReplacesChangedRowsOfOldCatalogues();

private:
    void WriteFile(const QString& name, const QByteArray& text);
    void Script(TScriptedOdbc& odbc, TArvDbsDataBase& engine, const QString& table);

    // Declared before the configuration, and thus destroyed after it: the project file is still
    // there while the configuration goes.
    std::optional<QTemporaryDir> m_folder;
    std::optional<TArvConfig> m_config;
};

void TOdbcEnginesTest::init()
{
    // The old configuration is replaced before the old folder, for the same reason as in the order
    // of the members. Replacing the folder deletes the files of the test before.
    m_config.emplace();
    m_folder.emplace();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
}

void TOdbcEnginesTest::cleanup()
{
    // The variables hold paths in a folder that the next init deletes. If they stayed, later tests
    // that load a real driver through unixODBC would look for it in vain.
    qunsetenv("ODBCSYSINI");
    qunsetenv("ODBCINI");
    qunsetenv("TNS_ADMIN");
}

void TOdbcEnginesTest::WriteFile(const QString& name, const QByteArray& text)
{
    QFile file(m_folder->filePath(name));
    // A failure here ends just this function. The test that called it is marked as failed but runs
    // on.
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(text);
}

// Connected, to a server on which the table has the texts NR and VER, which are its key, and T_STAMP.
void TOdbcEnginesTest::Script(TScriptedOdbc& odbc, TArvDbsDataBase& engine, const QString& table)
{
    // A select without rows tells the engine the names of the columns. The table has to be written
    // as the engine writes it, with its owner and in its case, because answers are found by the
    // beginning of the statement.
    odbc.Answer("select * from " + table + " WHERE 1=2", {"nr", "ver", "t_stamp"}, {});
    odbc.Answer("select 1", {"1"}, {{"1"}});
    odbc.Answer("set nocount on; declare @result", {"result"}, {{"0"}});  // of SQL Server's lock
    odbc.keyFields = {"nr", "ver"};
    engine.Connect(login, false);
    // The engine remembers the columns. Asked for now, they don't turn up among the statements
    // that a test compares.
    engine.GetColumns("PROBE");
    // Taking the statements also empties the list, so a test begins with its own first statement.
    odbc.TakeStatements();
}

void TOdbcEnginesTest::KeepsRowsOverOdbc_data()
{
    // The variable is the name of an environment variable that holds the connection text. An empty
    // name stands for the SQLite file.
    QTest::addColumn<QString>("variable");
    QTest::addColumn<TNqPersistStringType>("storage");
    QTest::newRow("SQLite, Unicode") << "" << TNqPersistStringType::pstWideString;
    QTest::newRow("SQLite, UTF-8") << "" << TNqPersistStringType::pstUTF8String;
    QTest::newRow("SQL Server") << "ARV_TEST_MSSQL" << TNqPersistStringType::pstWideString;
    QTest::newRow("Oracle") << "ARV_TEST_ORACLE" << TNqPersistStringType::pstUTF8String;
}

void TOdbcEnginesTest::KeepsRowsOverOdbc()
{
    QFETCH(QString, variable);
    QFETCH(TNqPersistStringType, storage);
    TAdoSettings{.persistStringType = storage}.Save(*m_config, TSqlServerSettings::typeName);
    // The long texts below have up to 9,000 characters and more, such as "A_B" 3,000 times. They
    // need a CLOB, because without this setting the engine makes BILD a varchar of 4,000
    // characters.
    TOracleSettings{.tableSpace = qEnvironmentVariable("ARV_TEST_ORACLE_OWNER"), .useCLob = true}.Save(
        *m_config);
    std::unique_ptr<TArvDbsDataBaseADO> engine;
    if (variable.isEmpty()) {
        engine = std::make_unique<TEngineOnSqlite>(*m_config, m_folder->filePath("probe.db"));
    } else {
        if (variable.endsWith("ORACLE"))
            engine = std::make_unique<TArvDbsDatabaseSQLOracleNative>(*m_config);
        else
            engine = std::make_unique<TArvDbsDatabaseADOMSSQL>(*m_config);
        engine->ConnectionText = qEnvironmentVariable(qPrintable(variable));
        if (engine->ConnectionText.isEmpty())
            QSKIP("No server is named.");
    }
    engine->Connect({}, false);
    QVERIFY(!engine->TableExists("KEINE"));
    engine->CreateTable(ProbeTable(), nullptr);
    QCOMPARE(engine->GetFieldInfo("PROBE", "NR")->length, 20);
    // Key positions count from 1, so VER, the second field of the unique index, has 2.
    QCOMPARE(engine->GetFieldInfo("PROBE", "VER")->keyPosition, 2);
    // The database keeps only the type of the column. That BILD was declared as Pictures can't be
    // read back from it.
    QCOMPARE(engine->GetFieldInfo("PROBE", "BILD")->kind, TDataType::LongText);
    QCOMPARE(engine->GetFieldInfo("PROBE", "DATEN")->kind, TDataType::Binary);

    // Wildcards of SQL, quotes, the escape sign, the end of a statement, letters outside Latin-1,
    // one outside the basic plane, an empty text and one that looks like a parameter. Each must
    // come back as it went in.
    const QStringList texts = {"A_B", "A%B", "A'B", "A\\B", "A;B", "ÄÖß", "Ж柄", "😀", "", ":Param0"};
    for (const QString& text : texts) {
        const TArvKey key = {{"NR", text}, {"VER", {}}};
        engine->InsertRecord("PROBE", MakeRecord(key));
        engine->UpdateRecord("PROBE", key, MakeRecord({{"BILD", text.repeated(3000)}}));
        const TArvRecord row = engine->OpenQuery("PROBE", key, {}).ReadQueryRecord();
        QCOMPARE(row.GetValue("NR"), text);
        QCOMPARE(row.GetValue("BILD"), text.repeated(3000));
    }
    // The question mark stands for exactly one character. It finds A_B, A%B, A'B, A\B and A;B,
    // which makes 5; a "_" or "%" that is stored counts as a plain character.
    QCOMPARE(engine->OpenQueryLike("PROBE", {{"NR", "A?B"}}).GetQueryRecordCount(), 5);
    const TArvKey key = {{"NR", "A;B"}, {"VER", {}}};
    // The range includes its first key, so the first of at most two rows is A;B itself.
    QCOMPARE(engine->OpenRangeQuery("PROBE", key, {}, {}, 2).ReadQueryField("NR"), "A;B");

    // The length 2 is needed, since the text would otherwise end at its zero byte. Repeated, it
    // gives 1,000,000 bytes, whose zeros and 0xFF show whether a driver cuts the data or treats it
    // as text.
    const QByteArray data = QByteArray("\0\xff", 2).repeated(500'000);
    engine->WriteBlob("PROBE", key, "DATEN", data);
    QVERIFY(engine->ReadBlob("PROBE", key, "DATEN") == data);
    // Empty data and no data are the same to the reader: an empty blob comes back as nothing.
    engine->WriteBlob("PROBE", key, "DATEN", {});
    QVERIFY(!engine->ReadBlob("PROBE", key, "DATEN"));

    engine->StartTransaction();
    engine->DeleteRecords("PROBE", key);
    // Making a table that exists replaces it by an empty one. The count must be 0 within the
    // transaction, while the rollback still has to bring back the old table with all 10 rows,
    // among them the one deleted before. The limit 0 in the last call means no limit.
    engine->CreateTable(ProbeTable(), nullptr);
    QCOMPARE(engine->GetTableRecordCount("PROBE"), 0);
    engine->Rollback();
    QCOMPARE(engine->OpenTable("PROBE", {}, 0).GetQueryRecordCount(), texts.size());
}

void TOdbcEnginesTest::QuotesTheConnectionText()
{
    // ODBCSYSINI leads unixODBC to this folder, so the drivers listed here are the ones the
    // engines can choose from. The expected texts show that they take the name of the section.
    WriteFile("odbcinst.ini", "[FreeTDS]\nDriver=a.so\n[Oracle 21 ODBC driver]\nDriver=b.so\n");
    qputenv("ODBCSYSINI", m_folder->path().toUtf8());
    // The engines aren't handed this object. As long as it lives it stands in for the ODBC
    // connection, so it must be made before an engine connects.
    TScriptedOdbc odbc;
    TSqlServerSettings settings;
    settings.dataSource = "lager\\teile";
    settings.initialCatalog = "a;b";
    settings.Save(*m_config);
    TArvDbsDatabaseADOMSSQL(*m_config).Connect(login, false);
    QVERIFY(odbc.connectionText.startsWith("DRIVER={FreeTDS};SERVER={lager\\teile};DATABASE={a;b};"));
    // Within braces a closing brace is doubled, so a;UID=b}c becomes {a;UID=b}}c}. The driver
    // reads it as one password, and its UID= doesn't replace the user.
    QVERIFY(odbc.connectionText.endsWith(";UID={sa};PWD={a;UID=b}}c};"));

    settings.useNTSecurity = true;
    settings.networkLibrary.clear();
    settings.Save(*m_config);
    QCOMPARE(TSqlServerSettings::Load(*m_config).networkLibrary, "");  // not the default
    QVERIFY(TArvDbsDatabaseADOMSSQL(*m_config).Connect(login, true));  // nobody is asked
    // With Windows' own login the name and the password are left out, although the caller has
    // passed both.
    QVERIFY(odbc.connectionText.endsWith(";Trusted_Connection=yes;") && !odbc.connectionText.contains("UID"));

    TOracleSettings{.alias = "TEILE"}.Save(*m_config);
    TArvDbsDatabaseSQLOracleNative(*m_config).Connect(login, false);
    QCOMPARE(odbc.connectionText, "DRIVER={Oracle 21 ODBC driver};DBQ=TEILE;UID={sa};PWD={a;UID=b}}c};");

    TArvDbsDatabaseSQLOracleNative typed(*m_config);
    typed.ConnectionText = "DSN=teile";
    typed.Connect(login, false);
    // A text typed by the user is kept as it is and gets just the login added, without a driver or
    // a name from the settings.
    QCOMPARE(odbc.connectionText, "DSN=teile;UID={sa};PWD={a;UID=b}}c};");

    TOdbcSettings{.typeName = "MSQL", .alias = "a;b"}.Save(*m_config);
    TArvDbsDatabaseSQLMSQL(*m_config).Connect(login, false);
    QCOMPARE(odbc.connectionText, "DSN={a;b};UID={sa};PWD={a;UID=b}}c};");

    odbc.Answer("SELECT name FROM sysdatabases", {"name"}, {{"master"}, {"teile"}});
    QCOMPARE(LoadAvailableDatabases("lager", login), QStringList({"master", "teile"}));
    // The list is asked for before a database has been chosen, so the connection goes to master,
    // which each SQL Server has.
    QVERIFY(odbc.connectionText.contains("DATABASE={master};"));
}

// The real driver gets the text, and reaches the port that it names.
void TOdbcEnginesTest::TellsThatNoServerAnswers()
{
    QTcpServer listener;
    QVERIFY(listener.listen(QHostAddress::LocalHost));
    const QString server = "127.0.0.1," + QString::number(listener.serverPort());
    // The call blocks until the driver gives up, so it runs in a thread of its own while this one
    // plays the server. The future waits for that thread when it is destroyed; it is declared
    // after what the thread refers to, so even a test that fails early leaves no thread with
    // dangling references.
    auto failure = std::async(std::launch::async, [&] {
        try {
            return LoadAvailableDatabases(server, login).join(u',');
        } catch (const NqException& error) {
            return error.Text();
        }
    });
    QVERIFY(listener.waitForNewConnection(60'000));
    // The connection is cut without a word, and closing the listener makes a further attempt fail
    // at once instead of hanging.
    listener.nextPendingConnection()->abort();
    listener.close();
    const QString text = failure.get();
    // The message is to name the driver that failed but must not show the password, of which
    // "UID=b" is a part.
    QVERIFY2(text.contains("FreeTDS") && !text.contains("UID=b"), qPrintable(text));
}

void TOdbcEnginesTest::TellsABusyServerFromASilentOne_data()
{
    QTest::addColumn<bool>("isBusy");
    QTest::newRow("busy") << true;
    QTest::newRow("silent") << false;
}

// The server lets clients in, and leaves the first statement without an answer.
void TOdbcEnginesTest::TellsABusyServerFromASilentOne()
{
    QFETCH(bool, isBusy);
    QTcpServer listener;
    QVERIFY(listener.listen(QHostAddress::LocalHost));
    int statementCount = 0;
    // Chooses the answer by the type of the packet, which is its first byte. The answers are
    // written in hexadecimal digits, whose blanks fromHex skips; an empty one sends nothing.
    const auto answer = [&](char packetType) -> QByteArray {
        constexpr char preLogin = 0x12;
        constexpr char logIn = 0x10;
        constexpr char cancel = 0x06;
        switch (packetType) {
        case preLogin:  // its version, and no encryption
            return "0401002b00000100 00001a0006 0100200001 0200210001 0300220000 0400220001 ff 0f0007d00000 "
                   "02 00 00";
        case logIn:
            return "0401002a00000100 ad1200 01 74000004 04 4600610068007200 0f0007d0 fd 0000 0000 "
                   "0000000000000000";
        // When the time for a statement is up, the driver asks the server to cancel it. A busy
        // server confirms that, and the connection can be used on; a silent one leaves this
        // without an answer too.
        case cancel:
            return isBusy ? "0401001500000100 fd 2000 0000 0000000000000000" : "";
        default:
            // Closing the listener keeps the present connection open but refuses new ones, so the
            // silent server can't be reached by connecting again.
            if (!isBusy)
                listener.close();
            // The first statement gets no answer in either case. A second one is answered, which
            // tells the program that the server is alive and merely busy.
            return ++statementCount > 1 ? "0401001500000100 fd 0000 0000 0000000000000000" : "";
        }
    };
    connect(&listener, &QTcpServer::newConnection, [&] {
        QTcpSocket* client = listener.nextPendingConnection();
        connect(client, &QTcpSocket::readyRead, [&answer, client] {
            const QByteArray packet = client->readAll();
            client->write(QByteArray::fromHex(answer(packet[0])));
        });
    });
    const QString server = "DRIVER=FreeTDS;SERVER=127.0.0.1;TDS_Version=7.4;UID=a;PWD=b;PORT=" +
                           QString::number(listener.serverPort());
    auto failure = std::async(std::launch::async, [&] {
        // Qt allows a database connection to be used only in the thread that has made it, so it is
        // made here and not outside.
        TSqlConnection connection("QODBC");
        // Keeps the wait for the unanswered statement short.
        connection.SetServer({.options = "Timeout=1"});
        connection.Open(server);
        return ErrorOf([&] { connection.Execute("delete from probe"); });
    });
    // The slots of the listener run in the event loop of this thread. The macro keeps that loop
    // going between its looks at the future; a plain get() would block it, and the driver would
    // wait for answers that nobody sends.
    QTRY_VERIFY_WITH_TIMEOUT(failure.wait_for(std::chrono::seconds(0)) == std::future_status::ready, 60'000);
    QCOMPARE(failure.get().contains("unterbrochen"), !isBusy);
    // Two for the busy server: the delete, and the one that found it alive. With the silent one
    // the program must stop after the delete.
    QCOMPARE(statementCount, isBusy ? 2 : 1);
}

// Nobody else could write where it has, as long as the program runs.
void TOdbcEnginesTest::EndsTheTransactionThatItGivesUp()
{
    // The short Timeout lets the second connection fail soon when the file is locked, instead of
    // waiting long for it.
    const QString text = "DRIVER=libsqlite3odbc.so;Timeout=100;Database=" + m_folder->filePath("probe.db");
    const auto run = [](const TOdbcDriver& connection, const QString& sql) {
        return QSqlQuery(connection.createResult()).exec(sql);
    };
    TOdbcDriver silent;
    TOdbcDriver other;
    QVERIFY(silent.open(text, {}, {}, {}, -1, {}) && other.open(text, {}, {}, {}, -1, {}));
    QVERIFY(run(silent, "create table probe (nr)"));
    QVERIFY(silent.beginTransaction() && run(silent, "insert into probe values (1)"));
    // Proves that the open transaction really holds the lock. Without this check the last insert
    // would prove nothing.
    QVERIFY(!run(other, "insert into probe values (2)"));
    silent.GiveUp();
    // An empty index would otherwise read as a table without a key, so the error has to be there
    // with it.
    QVERIFY(silent.primaryIndex("probe").isEmpty() && silent.lastError().isValid());  // not "no key"
    // Closing must end the transaction even after GiveUp. The insert that failed before then
    // succeeds.
    silent.close();
    QVERIFY(run(other, "insert into probe values (2)"));
}

void TOdbcEnginesTest::TellsWhatItCannotRead()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseADOMSSQL engine(*m_config);
    Script(odbc, engine, "probe");
    odbc.Answer("select", {"nr", "ver", "t_stamp"}, {{"1", "A", ""}});
    // Answer puts its entry at the front, where it wins over older ones that fit the same
    // statement. Here a row comes first and then an error, so what has been read is not the whole
    // result and must not be returned as if it were.
    odbc.answers.front().errorCode = "1";
    const TArvKey key = {{"NR", "1"}};
    QVERIFY_THROWS_EXCEPTION(NqException, engine.OpenQuery("PROBE", key, {}));
    QVERIFY_THROWS_EXCEPTION(NqException, engine.ReadBlob("PROBE", key, "NR"));
}

void TOdbcEnginesTest::SpeaksToSqlServer()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseADOMSSQL engine(*m_config);
    Script(odbc, engine, "probe");
    // The start is a key of two fields. The second condition drops the rows with NR 1 whose VER
    // lies before A, while those with NR 2 stay whatever their VER. That is why the value 1 is
    // bound twice.
    engine.OpenRangeQuery("PROBE", {{"NR", "1"}, {"VER", "A"}}, {}, {}, 50);
    // Signs that SQL Server would read as a pattern are put in brackets, then * becomes % and ?
    // becomes _. So [_%*? turns into [[][_][%]%_.
    engine.OpenQueryLike("PROBE", {{"NR", "[_%*?"}});
    TSqlSelect select = FirstNumbers(3);
    select.where.AddFunctionCondition("upper", {"PROBE", "NR"}, "like", "m_*");
    // Quotes make the star a plain character: 'a*_' loses its quotes and keeps the star, while the
    // "_" is still put in brackets. The condition before has no quotes, and there the star becomes
    // %.
    select.where.AddValueCondition({"PROBE", "VER"}, "like", "'a*_'");
    engine.CreateAbfrageSql(select);
    QCOMPARE(odbc.TakeStatements(),
             QStringList({
                 "select top 50 nr,ver,t_stamp from probe where (nr >= ?) and (not (nr = ? and ver < ?)) "
                 "order by nr,ver <- 1|1|A",
                 "select nr,ver,t_stamp from probe where (nr like ?) order by nr,ver <- [[][_][%]%_",
                 "select top 3 probe.nr from probe where (upper(probe.nr) like upper(?) ) and (probe.ver "
                 "like ? ) order by probe.nr asc,probe.ver asc <- m[_]%|a*[_]",
             }));

    // On a database that ignores the case of letters, a key is still that of one row.
    odbc.Answer("select top 1 c.collation_name", {"name"}, {{"SQL_Latin1_General_CP1_CI_AS"}});
    // The engine learns the collation when it connects, so it has to connect again to see the new
    // answer.
    engine.Disconnect();
    engine.Connect(login, false);
    engine.DeleteRecords("PROBE", {{"NR", "P10a"}});
    // The plain comparison can use the index but would also find "p10A". The second, binary one
    // leaves just the row that is meant.
    QVERIFY(odbc.TakeStatements().contains(
        "delete from probe where (nr = ?) and (nr = ? collate Latin1_General_BIN2) <- P10a|P10a"));

    // A deadlock ends the transaction, and what follows must not be written without it.
    odbc.answers += {.beginning = "delete", .errorCode = "1205"};
    odbc.Answer("select count(*) where @@trancount = 0", {"count"}, {{"1"}});
    engine.StartTransaction();
    QVERIFY_THROWS_EXCEPTION(NqException, engine.EmptyTable("PROBE"));
    QVERIFY_THROWS_EXCEPTION(NqException, engine.InsertRecord("PROBE", {}));
    QVERIFY_THROWS_EXCEPTION(NqException, engine.Commit());

    // A table that may not be read is not a missing one.
    odbc.answers.prepend({.beginning = "select * from other", .errorCode = "229"});
    QVERIFY_THROWS_EXCEPTION(NqException, engine.TableExists("OTHER"));
    // One error can carry several numbers. It is enough that 208, the missing table, is among
    // them.
    odbc.answers.prepend({.beginning = "select * from other", .errorCode = "208;8180"});
    QVERIFY(!engine.TableExists("OTHER"));
}

void TOdbcEnginesTest::ReplacesATableOfSqlServer()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseADOMSSQL engine(*m_config);
    Script(odbc, engine, "probe");
    TArvDataBaseTable table = ProbeTable();
    // 4,000 characters are the most that nvarchar(n) takes. LANG just fits, while ROMAN with 4,001
    // becomes ntext.
    table.fields.Add({"LANG", 4000});
    table.fields.Add({"KURZ", 75});
    table.fields.Add({"ROMAN", 4001});
    QStringList warnings;
    engine.CreateTable(table, &warnings);
    // A row of SQL Server holds 8,060 bytes, and nvarchar takes two for each character. The
    // lengths add up to 20 + 5 + 4000 + 75 + 4001 = 8101, thus 16202 bytes.
    QVERIFY(warnings.value(0).contains("8060") && warnings.value(0).contains("16202"));
    QStringList statements = odbc.TakeStatements();
    statements.removeIf([](const QString& sql) { return sql.startsWith("select top 1 c.collation_name"); });
    // The lock belongs to the session and not to the transaction, so it outlasts the commit.
    // applock_mode is asked first because a lock taken twice would have to be released twice. A
    // negative result means that it was not granted within the 10,000 milliseconds.
    const QString lock = "set nocount on; declare @result int = 0; if applock_mode('public', 'arv.probe', "
                         "'Session') = 'NoLock' exec @result = sp_getapplock 'arv.probe', 'Exclusive', "
                         "'Session', 10000; select @result";
    // The new table is built under another name, so readers are held up only from the drop to the
    // commit. Leftovers of an earlier attempt are dropped before and after. The drop may wait
    // longer for readers, 60 seconds, and the usual limit is then set again. The lock is released
    // last, when the change can be seen by others.
    QCOMPARE(
        statements,
        QStringList({
            "BEGIN",
            lock,
            "select * from probe WHERE 1=2",
            "drop table dbo.probe$new",
            "drop table dbo.probe$old",
            "create table dbo.probe$new (nr nvarchar(20) collate Latin1_General_BIN2 not null DEFAULT "
            "(''), ver nvarchar(5) collate Latin1_General_BIN2 not null DEFAULT (''), bild ntext collate "
            "Latin1_General_BIN2, daten image, lang nvarchar(4000) collate Latin1_General_BIN2 not null "
            "DEFAULT (''), kurz nvarchar(75) collate Latin1_General_BIN2 not null DEFAULT (''), roman "
            "ntext collate Latin1_General_BIN2, primary key(nr,ver))",
            "create index probe1 on probe$new (ver)",
            "set lock_timeout 60000",
            "drop table dbo.probe",
            "exec sp_rename 'dbo.probe$new', 'probe'",
            "set lock_timeout 10000",
            "COMMIT",
            "drop table dbo.probe$new",
            "drop table dbo.probe$old",
            "exec sp_releaseapplock 'arv.probe', 'Session'",
        }));

    // The lock is now refused with -1, which wins over the 0 from Script. The user must learn that
    // somebody else is at work there.
    odbc.Answer("set nocount on; declare @result", {"result"}, {{"-1"}});
    QVERIFY(ErrorOf([&] { engine.EmptyTable("PROBE"); }).contains("anderer Benutzer"));
}

void TOdbcEnginesTest::LetsReadersOfSqlServerGoOn()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseADOMSSQL engine(*m_config);
    // Has to stand before Script, which connects. With the option off, readers in SQL Server wait
    // for writers, and the user is warned of it.
    odbc.Answer("select is_read_committed_snapshot_on", {"is_on"}, {{"0"}});
    Script(odbc, engine, "probe");
    QStringList warnings;
    engine.CreateTable(ProbeTable(), &warnings);
    engine.CreateTable(ProbeTable(), &warnings);
    // Two tables have been made, but the warning comes once.
    QCOMPARE(warnings.size(), 1);
    QVERIFY(warnings[0].contains("READ_COMMITTED_SNAPSHOT"));

    // Who has waited for a lock in vain doesn't wait for it again.
    odbc.TakeStatements();
    odbc.answers.prepend({.beginning = "select nr,ver,t_stamp", .errorCode = "1222"});
    QVERIFY(ErrorOf([&] { engine.OpenQuery("PROBE", {{"NR", "1"}}, {}); }).contains("anderer Benutzer"));
    // 1222 means that the time for a lock has run out. A second attempt would just double the
    // wait.
    QCOMPARE(odbc.TakeStatements().filter("select nr,ver,t_stamp").size(), 1);
}

void TOdbcEnginesTest::AsksSqlServerAboutItself()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseADOMSSQL engine(*m_config);
    Script(odbc, engine, "probe");
    // The server gives the fields of an index as one text with commas. The engine parts it and
    // returns the names in capitals, as the descriptions of the tables have them.
    odbc.Answer("exec sp_helpindex 'probe'", {"index_name", "index_keys"}, {{"pk", "nr, ver"}, {"i", "ver"}});
    odbc.Answer("select @@VERSION", {"version"}, {{"2019"}});
    odbc.Answer("exec sp_helpdb ?", {"name", "db_size"}, {{"teile", "8 MB"}});
    odbc.Answer("exec sp_helpreplicationdboption ?", {"transpublish", "mergepublish"}, {{"0", "1"}});
    QCOMPARE(engine.ListIndexFields("PROBE"), QList<QStringList>({{"NR", "VER"}, {"VER"}}));
    QCOMPARE(engine.ListVersionInfo(), QStringList({"VERSION=2019", "DB-Size=8 MB"}));
    // Either kind of publishing is enough: transpublish is 0 here, and mergepublish alone makes it
    // true.
    QVERIFY(engine.GetReplicationInfo().publishes && !engine.GetReplicationInfo().subscribes);
}

void TOdbcEnginesTest::SpeaksToOracle()
{
    TOracleSettings{.specialUpdateMode = true}.Save(*m_config);
    TScriptedOdbc odbc;
    TArvDbsDatabaseSQLOracleNative engine(*m_config);
    Script(odbc, engine, "SYSTEM.probe");
    // Oracle takes an empty text for null, so the engine stores a blank instead and has to turn it
    // back into an empty text when it reads.
    odbc.Answer("select nr,ver,t_stamp", {"NR", "VER", "T_STAMP"}, {{"Ö", " ", "1"}});
    odbc.Answer("select system.probe.nr", {"NR"}, {{"1"}, {"2"}, {"3"}});

    // The limit stands outside the sorted select. Within it, rownum would pick any row before the
    // sorting.
    engine.OpenRangeQuery("PROBE", {}, {}, {}, 1);
    // Oracle gets an escape sign instead of brackets. In _\* the first two are escaped and the
    // star becomes %, which gives \_\\%.
    QCOMPARE(engine.OpenQueryLike("PROBE", {{"NR", "_\\*"}}).ReadQueryField("VER"), "");
    TSqlSelect select = FirstNumbers(2);
    select.where.AddValueCondition({"PROBE", "NR"}, "like", "1*");
    select.orderBy.AddField("PROBE", "VER");
    // The statement carries no limit, and the server answers with three rows. The engine itself
    // has to stop after the second.
    QCOMPARE(engine.CreateAbfrageSql(select).GetQueryRecordCount(), 2);
    QCOMPARE(odbc.TakeStatements(),
             QStringList({
                 "select * from (select nr,ver,t_stamp from SYSTEM.probe order by nr,ver) where rownum <= 1",
                 "select nr,ver,t_stamp from SYSTEM.probe where (nr like ? escape '\\') order by nr,ver <- "
                 "\\_\\\\%",
                 "select system.probe.nr from SYSTEM.probe where (SYSTEM.probe.nr like ? escape '\\' ) order "
                 "by system.probe.ver asc <- 1%",
             }));

    // The database has numbered the rows before it sorts them.
    select.orderBy = {};
    QCOMPARE(engine.CreateAbfrageSql(select).GetQueryRecordCount(), 2);
    QVERIFY(!odbc.TakeStatements().front().contains("rownum"));

    const TArvKey key = {{"NR", "Ö"}, {"VER", {}}};
    engine.UpdateRecord("PROBE", key, MakeRecord({{"NR", "Ö"}, {"T_STAMP", "2"}}));
    // A new T_STAMP alone is no change, so nothing is written. The filter would also catch a
    // rewritten row, because its savepoint is called arv_update.
    QCOMPARE(odbc.TakeStatements().filter("update"), QStringList());
    engine.UpdateRecord("PROBE", key, MakeRecord({{"NR", "Ü"}}));
    // The update is done as a delete and an insert. The row is read again under the lock, since it
    // supplies what the caller hasn't given: T_STAMP stays 1, and the blank stands for the empty
    // VER. The savepoint lets both steps be undone together.
    QCOMPARE(
        odbc.TakeStatements().mid(1),
        QStringList({"BEGIN", "lock table SYSTEM.probe in exclusive mode wait 10",
                     "select * from SYSTEM.probe WHERE 1=2",
                     "select column_name, char_length from all_tab_columns where char_length > 0 and owner = "
                     "'SYSTEM' and table_name = 'PROBE'",
                     "select nr,ver,t_stamp from SYSTEM.probe where (nr = ?) and (ver = ?) order by "
                     "nr,ver <- Ö| ",
                     "savepoint arv_update", "delete from SYSTEM.probe where (nr = ?) and (ver = ?) <- Ö| ",
                     "insert into SYSTEM.probe (nr,ver,t_stamp) values (?,?,?) <- Ü| |1", "COMMIT"}));

    // The rows of the two indexes are mixed on purpose: they must be gathered by the name of the
    // index, and not just while the name stays the same.
    odbc.Answer("select * from ALL_IND_COLUMNS", {"INDEX_NAME", "COLUMN_NAME"},
                {{"PK", "NR"}, {"I", "VER"}, {"PK", "VER"}});
    QCOMPARE(engine.ListIndexFields("PROBE"), QList<QStringList>({{"NR", "VER"}, {"VER"}}));
    QVERIFY(odbc.TakeStatements().front().endsWith("<- SYSTEM|PROBE"));
    QCOMPARE(engine.AdjustDisplayText(" M8  "), " M8");

    // The owner's name is written into the statement itself and can't be bound like a value.
    // Whatever is not a plain name is therefore refused.
    TOracleSettings{.tableSpace = "a; drop user b"}.Save(*m_config);
    QVERIFY_THROWS_EXCEPTION(NqException,
                             TArvDbsDatabaseSQLOracleNative(*m_config).GetCreateTableScript(ProbeTable()));
}

void TOdbcEnginesTest::ReplacesATableOfOracle()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseSQLOracleNative engine(*m_config);
    // Works without a connection. The owner is SYSTEM as long as the settings name none, and BILD
    // is a varchar because useCLob is not set here.
    QCOMPARE(
        engine.GetCreateTableScript(ProbeTable()).join(u'\n'),
        "\ndrop table SYSTEM.probe;\n\n"
        "\ncreate table SYSTEM.probe (nr varchar(20 char) DEFAULT ' ' not null, ver varchar(5 char) DEFAULT "
        "' ' not null, bild varchar(4000 char) DEFAULT ' ' not null, daten BLOB, primary key(nr,ver));\n\n"
        "\ncreate index SYSTEM.probe1 on SYSTEM.probe (ver);\n\n"
        "\ngrant all on SYSTEM.probe to TELLMAR_ARV_USER_WRITE;\n\n"
        "\ngrant select on SYSTEM.probe to TELLMAR_ARV_USER_READONLY;\n");

    odbc.Answer("select column_name, char_length", {"COLUMN_NAME", "CHAR_LENGTH"},
                {{"NR", "20"}, {"VER", "4000"}});
    Script(odbc, engine, "SYSTEM.probe");
    QCOMPARE(engine.GetFieldInfo("PROBE", "NR")->length, 20);
    // The length of NR counts characters: 20 Cyrillic letters fill 20 places, although they take
    // 40 bytes in UTF-8.
    QCOMPARE(engine.GetStoredLength(*engine.GetFieldInfo("PROBE", "NR"), QString(20, u'Ж')), 20);
    // The server takes 4,000 bytes.
    QCOMPARE(engine.GetStoredLength(*engine.GetFieldInfo("PROBE", "VER"), QString(3990, u'a') + "ööööö"),
             4000);

    // With a commit after each row, others may write to the old table while the new one is filled.
    odbc.Answer("select count(*) || ' ' || sum(ora_hash(t_stamp)) from SYSTEM.probe", {"MARK"}, {{"7 99"}});
    engine.StartTransaction();
    engine.CreateTable(ProbeTable(), nullptr);
    engine.CreateTable(ProbeTable(), nullptr);
    // The mark is a count of the rows with a sum over their stamps. It is taken once, before the
    // first replacement; a later mark would already include what others have written since.
    QCOMPARE(odbc.TakeStatements().filter("sum(ora_hash").size(), 1);
    engine.Commit();
    const QString block = odbc.TakeStatements().filter("declare").value(0);
    // Oracle commits with every change of a table, so the swap waits for Commit and brings its own
    // way back. The old table is made read only before its mark is compared with 7 99; nobody can
    // write between the check and the renaming. If a step fails, the names are put back in reverse
    // order and the error is raised again. The old table is dropped only after the swap has
    // succeeded, and a failure from then on is ignored.
    QCOMPARE(
        block.mid(block.indexOf("begin begin")),
        "begin begin execute immediate 'alter session set ddl_lock_timeout = 10'; exception when others then "
        "null; end; "
        "begin execute immediate 'alter table SYSTEM.probe read only'; "
        "if mark_of('SYSTEM.probe') <> '7 99' then raise_application_error(-20001, 'probe'); end if; "
        "execute immediate 'alter table SYSTEM.probe rename to probe$old'; "
        "execute immediate 'alter table SYSTEM.probe$new$ rename to probe'; "
        "exception when others then "
        "begin execute immediate 'alter table SYSTEM.probe rename to probe$new$'; exception when others "
        "then null; "
        "end; "
        "begin execute immediate 'alter table SYSTEM.probe$old rename to probe'; exception when others "
        "then null; "
        "end; "
        "begin execute immediate 'alter table SYSTEM.probe read write'; exception when others then "
        "null; end; "
        "raise; end; "
        "begin execute immediate 'drop table SYSTEM.probe$old'; exception when others then null; end; "
        "begin execute immediate 'alter index SYSTEM.probe$new$1 rename to probe1'; exception when "
        "others then null; "
        "end; end;");
}

void TOdbcEnginesTest::MarksTablesOfOracleBeforeACommitInBetween()
{
    // With a limit of one row, the second insert can't be reached without a commit after the
    // first.
    TOracleSettings{.maxTransactionRows = 1}.Save(*m_config);
    TScriptedOdbc odbc;
    TArvDbsDatabaseSQLOracleNative engine(*m_config);
    Script(odbc, engine, "SYSTEM.probe");
    odbc.Answer("select * from SYSTEM.other WHERE 1=2", {"nr"}, {});
    odbc.Answer("select count(*) || ' ' || sum(ora_hash(t_stamp)) from SYSTEM.probe", {"MARK"}, {{"7 99"}});
    engine.StartTransaction();
    // Names the tables to be written before the first row is, so that PROBE can be marked although
    // its turn comes after OTHER.
    engine.BeginWritingAll({"OTHER", "PROBE"});
    for (const QString& number : QStringList{"1", "2"})
        engine.InsertRecord("OTHER", MakeRecord({{"NR", number}}));
    engine.CreateTable(ProbeTable(), nullptr);
    const QStringList statements = odbc.TakeStatements();
    const QStringList marks = statements.filter("sum(ora_hash");
    QCOMPARE(marks.size(), 1);
    // After the first commit others may write to PROBE. A mark taken later, when the table is
    // made, would not show their changes.
    QVERIFY(statements.indexOf(marks[0]) < statements.indexOf("COMMIT"));
    engine.Rollback();
}

void TOdbcEnginesTest::ListsServersAndServices()
{
    QUdpSocket browser;
    QVERIFY(browser.bind(QHostAddress::LocalHost));
    // Asks this socket instead of the whole network, and runs in its own thread because it waits
    // for answers while this one gives them.
    auto servers = std::async(std::launch::async, LoadAvailableServers,
                              TServerSearch{QHostAddress::LocalHost, browser.localPort(), 3000});
    QVERIFY(browser.waitForReadyRead(60'000));
    const QNetworkDatagram question = browser.receiveDatagram();
    for (const char* answer :
         {"\5..ServerName;WERK;InstanceName;MSSQLSERVER;tcp;1433;;"
          "ServerName;WERK;InstanceName;TEILE;tcp;1500;;",
          "\5..ServerName;lager;InstanceName;MSSQLSERVER;;ServerName;werk;InstanceName;teile;;", "?"})
        browser.writeDatagram(question.makeReply(answer));
    // The standard instance MSSQLSERVER is named by its server alone. Instances that differ only
    // in case are listed once, and the last answer, which is none, is passed over. The capitals
    // are there because either spelling may be the one that is kept.
    QCOMPARE(servers.get().join(u' ').toUpper(), "LAGER WERK WERK\\TEILE");

    // Not every name before a "=" is a service: the comment, IFILE and the words within
    // parentheses must be left out. Two names that share one entry are both listed, and the last
    // entry has neither blanks nor a line end.
    WriteFile("tnsnames.ora", "# ALT = (\nTEILE, teile.werk =\n (DESCRIPTION = (ADDRESS = (HOST = a)))\n"
                              "IFILE = /etc/mehr.ora\nLAGER=(DESCRIPTION=(ADDRESS=(HOST=b)))");
    qputenv("TNS_ADMIN", m_folder->path().toUtf8());
    QCOMPARE(ListNetServiceNames(), QStringList({"LAGER", "TEILE", "teile.werk"}));

    WriteFile("odbc.ini", "[ODBC Data Sources]\nteile=\n[teile]\nDriver=a.so\n[Lager]\n");
    WriteFile("user.ini", "[teile]\n[Werk]\n");
    qputenv("ODBCSYSINI", m_folder->path().toUtf8());
    qputenv("ODBCINI", m_folder->filePath("user.ini").toUtf8());
    // Sources of the system and of the user are put together, and "teile", which is in both files,
    // comes once. The section that merely lists the sources is none itself. The order ignores
    // case, or Werk would stand before teile.
    QCOMPARE(LoadAliases(), QStringList({"Lager", "teile", "Werk"}));
}

void TOdbcEnginesTest::WritesScriptsForOldCatalogues_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<QString>("table");
    // Each line has to be somewhere in the script, exactly as it is written here with its blanks
    // and commas. Their order is not checked.
    QTest::addColumn<QStringList>("lines");
    QTest::newRow("SQL Server") << "MSQL" << KATALOG
                                << QStringList{"drop table dbo.katalog;", "create table dbo.katalog (",
                                               "k_vari varchar(24) not null DEFAULT ('') "};
    QTest::newRow("Oracle") << "Oracle" << KATALOG
                            << QStringList{"drop table ARV.KATALOG;", "create table ARV.KATALOG (",
                                           "K_VARI varchar(24 char) DEFAULT ' ' not null ",
                                           "grant all on ARV.KATALOG to TELLMAR_ARV_USER_WRITE;",
                                           "grant select on ARV.KATALOG to TELLMAR_ARV_USER_READONLY;"};
    QTest::newRow("Oracle, a long text")
        << "Oracle" << LINKS << QStringList{",L_EXTINFO varchar(4000 char) "};
    // This table gets all rights for the readers too, whereas KATALOG gives them just the select.
    QTest::newRow("Oracle, the user's own")
        << "Oracle" << NOTIZ << QStringList{"grant all on ARV.NOTIZ to TELLMAR_ARV_USER_READONLY;"};
    QTest::newRow("MySQL") << "MySQL" << KATALOG
                           << QStringList{"drop table katalog;", "create table katalog (",
                                          "K_VARI varchar(24) not null "};
}

void TOdbcEnginesTest::WritesScriptsForOldCatalogues()
{
    QFETCH(QString, type);
    QFETCH(QString, table);
    QFETCH(QStringList, lines);
    RegisterOldDrivers();
    TOdbcSettings{.typeName = type, .tableSpace = "ARV"}.Save(*m_config);
    const auto engine = FindDriver(type)->create(*m_config);
    // The script comes from the description of the table in the configuration and needs no
    // connection. The cast to a reference throws if the driver found is not an engine of a server.
    const QStringList script = dynamic_cast<TServerEngine&>(*engine).GetCreateTableScript(
        *m_config->GetDataBaseDescription()->FindTable(table));
    for (const QString& line : lines)
        QVERIFY2(script.contains(line), qPrintable(line + "\n\n" + script.join(u'\n')));
}

void TOdbcEnginesTest::StoresTextsAsOldCataloguesDo()
{
    TScriptedOdbc odbc;
    TArvDbsDatabaseSQLMSQL engine(*m_config);
    Script(odbc, engine, "probe");
    // Old catalogues hold the bytes of UTF-8 as if each were a letter: "Ö" has two bytes and is
    // stored as "Ã–". Reading must put them together again, and a search must send its text in the
    // same form.
    odbc.Answer("select nr,ver,t_stamp", {"nr", "ver", "t_stamp"}, {{"Ã–l", "", ""}});
    QCOMPARE(engine.OpenQueryLike("PROBE", {{"NR", "Ö[1]*"}}).ReadQueryField("NR"), "Öl");
    QVERIFY(odbc.TakeStatements().front().endsWith("<- Ã–[[]1]%"));
}

void TOdbcEnginesTest::ReplacesChangedRowsOfOldCatalogues()
{
    TOdbcSettings{.typeName = "Oracle", .maxTransactionRows = 1}.Save(*m_config);
    TScriptedOdbc odbc;
    TArvDbsDatabaseSQLOracle engine(*m_config);
    Script(odbc, engine, "SYSTEM.PROBE");
    const auto answerRows = [&](const QList<QStringList>& rows) {
        odbc.Answer("select nr,ver,t_stamp", {"NR", "VER", "T_STAMP"}, rows);
    };
    const auto update = [&](const TArvKey& changes) {
        engine.UpdateRecord("PROBE", {{"NR", "1"}}, MakeRecord(changes));
        return odbc.TakeStatements();
    };
    answerRows({{"1", "A", "7"}});
    // VER has its old value and T_STAMP alone doesn't count, so the select that reads the row is
    // the only statement.
    QCOMPARE(update({{"VER", "A"}, {"T_STAMP", "8"}}).size(), 1);

    answerRows({{"1", "A", "7"}, {"1", "B", "7"}});
    // The key names just NR and fits two rows. One delete removes both, so both must have been
    // read before, and each is inserted again with its own VER and the new stamp.
    const QStringList steps = {"savepoint arv_update", "delete from SYSTEM.PROBE where (nr = ?) <- 1",
                               "insert into SYSTEM.PROBE (nr,ver,t_stamp) values (?,?,?) <- 1|A|8",
                               "insert into SYSTEM.PROBE (nr,ver,t_stamp) values (?,?,?) <- 1|B|8", "COMMIT"};
    QCOMPARE(update({{"T_STAMP", "8"}}).mid(6), steps);

    // The caller may go on after an error, and commit.
    odbc.answers.prepend({.beginning = "insert", .errorCode = "1"});
    engine.StartTransaction();
    QVERIFY_THROWS_EXCEPTION(NqException, update({{"T_STAMP", "8"}}));
    // The delete has gone through when the insert fails. Going back to the savepoint restores the
    // row and leaves the caller's transaction open; otherwise a later commit would make the loss
    // final.
    QCOMPARE(odbc.TakeStatements().last(), "rollback to savepoint arv_update");
}

ORVANE_TEST(TOdbcEnginesTest)
#include "odbc_engines_test.moc"
