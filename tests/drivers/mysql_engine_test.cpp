// What is special about a database on a server, tried on a real MariaDB.
#include "database/transfer/table_conversion.h"
#include "database/transfer/table_xml.h"
#include "drivers/drivers.h"
#include "drivers/mysql_engine.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "old_drivers/odbc_settings.h"
#include "old_drivers/old_drivers.h"
#include "sql/sql_history.h"
#include "support/child_process.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <QRandomGenerator>
#include <csignal>
#include <netinet/in.h>
#include <sys/socket.h>

namespace {

// A connection with shortcuts for the tests. It connects on construction, so several of them on
// one configuration act as viewers that work at the same time.
struct TViewer : TArvDbs
{
    explicit TViewer(TArvConfig& config) : TArvDbs(config) { Reconnect(); }

    void AddNote(const QString& title)
    {
        // The title also serves as N_KVARI, so notes with different titles don't collide, and a
        // test can address a note by the title it gave.
        InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, title}, {NOTIZ::N_TITEL, title}}));
    }
    QStringList Ask(const QString& sql)  // the first column
    {
        QStringList values;
        for (TArvDbsQuery rows = OpenSqlQuery(sql); !rows.Eof(); rows.Next())
            values += rows.ReadQueryFieldByIndex(0);
        return values;
    }
    QStringList Notes()
    {
        QStringList titles;
        // AddNote leaves N_KVER empty, so asking for an empty N_KVER finds its notes.
        for (TArvDbsQuery rows = OpenQuery(NOTIZ, {{NOTIZ::N_KVER, {}}}); !rows.Eof(); rows.Next())
            titles += rows.ReadQueryField(NOTIZ::N_TITEL);
        return titles;
    }
    void Create(const QString& table, QStringList* warnings = nullptr)
    {
        // On a table that exists already, this puts a new and empty one in its place.
        CreateTable(*GetConfig().GetDataBaseDescription()->FindTable(table), warnings);
    }
};

// Stands between a viewer and the server. The Python function pass_on(source, target, isAnswer) does the
// work.
class TRelay
{
public:
    // The script in passOn is inserted at %1 and may use the modules imported above it. For each
    // connection it runs twice in parallel, once for either direction, with isAnswer true for what
    // comes from the server.
    TRelay(int serverPort, const QString& passOn)
    {
        const QString script = R"(
import queue, socket, sys, threading, time
%1
listener = socket.create_server(("127.0.0.1", 0))
print(listener.getsockname()[1], flush=True)
while True:
    client = listener.accept()[0]
    server = socket.create_connection(("127.0.0.1", sys.argv[1]))
    threading.Thread(target=pass_on, args=(client, server, False), daemon=True).start()
    threading.Thread(target=pass_on, args=(server, client, True), daemon=True).start()
)";
        m_process.start("/usr/bin/python3", {"-c", script.arg(passOn), QString::number(serverPort)});
        // Port 0 lets the system choose a free port, which the script prints once it is listening.
        // Waiting for that line means that a viewer can connect as soon as the constructor
        // returns; without it the port stays 0.
        m_process.waitForReadyRead();
        m_port = m_process.readLine().trimmed().toInt();
    }
    ~TRelay()
    {
        // The script accepts connections in an endless loop and doesn't end by itself.
        m_process.kill();
        m_process.waitForFinished();
    }
    int Port() const { return m_port; }

private:
    QProcess m_process;
    int m_port = 0;
};

}  // namespace

// One server is started for the whole class, since that is slow, while init gives a test its own
// database, configuration and viewer. Further viewers, child processes and relays join in where a
// test needs others that write, read, stall or die. Many tests act on the server directly through
// m_server, so that m_viewer doesn't know about it.
class TMySqlEngineTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    // The viewer was made from the configuration, so it has to go before the next init replaces
    // that.
    void cleanup() { m_viewer.reset(); }
    void cleanupTestCase() { m_server.reset(); }
    void CreatesTheWholeDatabaseAsDescribed();
    void MakesAMissingDatabaseForItsFirstTables();
    void LogsInWithoutTellingThePassword_data();
    void LogsInWithoutTellingThePassword();
    void ReadsTheColumnsOfAllTablesTogether();
    void CommitsInBetween();
    void KeepsTheOldTableUntilTheNewOneIsFull();
    void ConvertsATableWhileOthersWrite();
    void ExportsLongBlobsInParts();
    void NumbersRowsOfViewersThatWriteTogether();
    void ReturnsAwkwardValues_data();
    void ReturnsAwkwardValues();
    void GoesOnAfterALostConnection();
    void WaitsForABusyServerOnly_data();
    void WaitsForABusyServerOnly();
    void GoesOnWhenAFirewallHasForgottenTheConnection();
    void WaitsForAPhotoBehindARelay();
    void ReadsAgainWhatHasBrokenOff();
    void LetsNoViewerHoldUpTheOthers();
    void KeepsWhatWasWrittenWhenTheServerIsKilled();
    void UsesTablesOfEightBits();
    void ExplainsItsErrors_data();
    void ExplainsItsErrors();
    void MovesAnOldCatalogueToLocalTables();

private:
    void Configure(const std::function<void(TMySqlSettings&)>& change);
    void CutConnection();

    // Declared in the order in which they depend on each other, so that destruction ends the
    // viewer first and the server last.
    std::optional<TTestServer> m_server;
    std::optional<QTemporaryDir> m_folder;
    std::optional<TArvConfig> m_config;
    std::optional<TViewer> m_viewer;
};

void TMySqlEngineTest::initTestCase()
{
    // The drivers must be registered before the first viewer looks for the one that its
    // configuration names.
    RegisterDrivers();
    RegisterOldDrivers();
    m_server.emplace();
}

void TMySqlEngineTest::init()
{
    m_config.emplace();
    m_folder.emplace();
    QVERIFY(m_config->OpenProjectFile(m_folder->filePath("Arv.nqk")));
    m_config->SetDataVersion(41);
    // The viewer connects in its constructor, so its database must exist and be entered in the
    // configuration by then.
    m_server->AddDatabase(*m_config);
    m_viewer.emplace(*m_config).Create(NOTIZ);
}

// Changes the saved settings and connects m_viewer anew, because a connection is opened with the
// settings of that moment. Viewers that a test has made itself keep their old connection.
void TMySqlEngineTest::Configure(const std::function<void(TMySqlSettings&)>& change)
{
    TMySqlSettings settings = TMySqlSettings::Load(*m_config);
    change(settings);
    settings.Save(*m_config);
    m_viewer->Reconnect();
}

void TMySqlEngineTest::CutConnection()
{
    // The viewer is asked for the number of its connection, then the server ends it from outside.
    // The viewer notices nothing until it sends its next statement, and that is the case the tests
    // are after.
    m_server->Execute("kill connection " + m_viewer->Ask("select connection_id()").front());
}

void TMySqlEngineTest::CreatesTheWholeDatabaseAsDescribed()
{
    m_config->WriteAttributeInt("DATABASE\\TABLES", "DefaultLenTextLang", 400);
    // An index over 5000 characters of up to four bytes each could need 20,000 bytes, while InnoDB
    // allows 3072 for a key. The table has to be made nevertheless, without a warning, and be
    // recognised as matching its description.
    m_config->WriteInteger("DATABASE\\TABLES\\MAT\\Felder\\M_ROMAN\\Size", 5000);
    m_config->WriteStringList("DATABASE\\TABLES\\MAT\\UserIndexe\\Index0\\Fields", {"M_ROMAN"});
    Configure([](TMySqlSettings& settings) { settings.supportTransactions = true; });
    QStringList warnings;
    QVERIFY(m_viewer->CreateDataBase(41, {}, &warnings));
    QCOMPARE(warnings, QStringList());
    m_viewer->Reconnect();

    // A table that seemed to differ would be converted at every start.
    const auto description = m_config->GetDataBaseDescription();
    for (const TArvDataBaseTable& table : description->tables) {
        QVERIFY2(TableMatchesDescription(*m_viewer, table.Name()), qPrintable(table.Name()));
        const QList<QStringList> indexes = m_viewer->ListIndexFields(table.Name());
        for (int i = 0; i < table.IndexCount(); ++i)
            QVERIFY2(indexes.contains(table.GetIndex(i).fields), qPrintable(table.Name()));
    }
    // Equal numbers show that no auxiliary table is left over.
    QCOMPARE(m_viewer->Ask("show tables").size(), description->tables.Count());

    TArvRecord order;
    // Fills each field to its full length, with a letter at the end that takes two bytes in UTF-8.
    // For a length of 10 that is 10 characters but 11 bytes, so a column measured in bytes would
    // be too short.
    for (const TArvDataBaseField& field : description->FindTable(BEST_H)->fields)
        order.SetValue(field.Name(), QString(field.Length() - 1, u'x') + u'ä');
    m_viewer->InsertRecord(BEST_H, order);

    QCOMPARE(m_viewer->GetDataBase().GetMaxBlobSize(), 128 * 1024 * 1024 - 100'000);
    QCOMPARE(m_viewer->GetDataBase().ListVersionInfo().mid(1),
             QStringList({"have_innodb=YES", "all tables are Unicode= " + TranslateText("!!Ja")}));
}

void TMySqlEngineTest::MakesAMissingDatabaseForItsFirstTables()
{
    TScriptedPrompts prompts;
    // This user exists but has no rights yet, which matters further down.
    m_server->Execute("create or replace user gast identified by 'g'");
    m_viewer->SetConnected(false);
    TMySqlSettings settings = TMySqlSettings::Load(*m_config);
    // The blank and the backquotes make the name unusable unless it is quoted and its backquotes
    // are doubled.
    settings.databaseName = "neu `1`";
    settings.Save(*m_config);

    // Answers are queued before the call that shows the dialog, since the call doesn't return
    // until the dialog is done.
    prompts.AnswerLogin(TTestServer::login);
    m_viewer->Reconnect();  // who only reads leaves the server alone
    QVERIFY(prompts.TakeTexts().join(u' ').contains("gibt es auf dem Server nicht"));
    m_viewer->SetLogin(TTestServer::login);
    // With TOpenFor::Looking a missing database is reported through IsMissing, and no dialog
    // appears.
    m_viewer->Open(TOpenFor::Looking);
    QVERIFY(m_viewer->GetDataBase().IsMissing() && !m_viewer->IsConnected());
    QCOMPARE(prompts.TakeTexts(), QStringList());
    m_viewer->SetLogin({"gast", "g"});  // whom the server doesn't tell whether it is missing
    prompts.AnswerLogin({});
    m_viewer->Open(TOpenFor::Looking);
    QVERIFY(!m_viewer->GetDataBase().IsMissing());
    QVERIFY(prompts.TakeTexts().join(u' ').contains("keine Rechte"));
    // Now the user can see that the database is missing but can't create it. Opening for filling
    // must say so and go on with the login given in the dialog.
    m_server->Execute("grant select on *.* to gast");
    prompts.AnswerLogin(TTestServer::login);
    // Here the database is made, which the openings before this one left undone.
    m_viewer->Open(TOpenFor::Filling);
    QVERIFY(prompts.TakeTexts().join(u' ').contains("nicht angelegt"));
    QVERIFY(m_viewer->CreateDataBase(41));
    m_viewer->Reconnect();
    // Finding the name in this list proves two things: the quoting has kept it intact, and the new
    // database has utf8mb4 as its default.
    QCOMPARE(m_viewer->Ask("select schema_name from information_schema.schemata where schema_name = "
                           "database() and default_character_set_name = 'utf8mb4'"),
             QStringList(settings.databaseName));
}

void TMySqlEngineTest::LogsInWithoutTellingThePassword_data()
{
    QTest::addColumn<QString>("type");
    // The text by which the login dialog has to name its target: the host for Qt's driver, the
    // data source for ODBC.
    QTest::addColumn<QString>("asked");
    QTest::newRow("Qt's driver") << TMySqlSettings::typeName << "localhost";
    QTest::newRow("ODBC") << TOdbcSettings::mySql << "katalog";
}

void TMySqlEngineTest::LogsInWithoutTellingThePassword()
{
    QFETCH(QString, type);
    QFETCH(QString, asked);
    if (type == TOdbcSettings::mySql)
        m_server->AddDataSource(*m_config);
    // The message handler is a plain function pointer, so the lambda can't capture anything; a
    // static list is within its reach all the same.
    static QStringList log;
    const auto oldHandler = qInstallMessageHandler(
        [](QtMsgType, const QMessageLogContext&, const QString& text) { log += text; });
    // A failing check leaves the function early, and the old handler must come back then too.
    const auto restoreHandler = qScopeGuard([&] { qInstallMessageHandler(oldHandler); });
    TScriptedPrompts prompts;
    // A semicolon separates the entries of an ODBC connection string, so this password also tries
    // out the quoting.
    const TLogin wrong = {TTestServer::login.user, "Zw;drei"};

    // A stored login that is refused leads to the dialog, which tells why.
    WriteLoginInfo(*m_config, type, wrong);
    // The stored login fails and brings up the first dialog, whose answer is wrong again; the
    // second dialog gets the right login. That makes two texts, and both must name the server's
    // reason.
    prompts.AnswerLogin(wrong);
    prompts.AnswerLogin(TTestServer::login);
    m_viewer->Reconnect();
    QVERIFY(m_viewer->IsConnected());
    QStringList texts = prompts.TakeTexts();
    QCOMPARE(texts.size(), 2);
    QVERIFY(texts[0].contains(asked) && texts[0].contains("Access denied"));
    QVERIFY2(texts[1].contains("fehlgeschlagen") && texts[1].contains("Access denied"), qPrintable(texts[1]));

    WriteLoginInfo(*m_config, type, wrong);
    // An empty answer stands for a user who gives up, so the viewer stays unconnected.
    prompts.AnswerLogin({});
    m_viewer->Reconnect();
    QVERIFY(!m_viewer->IsConnected());
    m_viewer->LoginAs(wrong);
    QVERIFY(!m_viewer->IsConnected());

    // Gathers whatever could have shown the password: the dialogs, the messages to Qt's log and
    // the recorded SQL.
    texts << prompts.TakeTexts() << log << GetLastSqlHistory();
    QCOMPARE(texts.filter("Zw;"), QStringList());
}

void TMySqlEngineTest::ReadsTheColumnsOfAllTablesTogether()
{
    m_viewer->Create(MAT);
    m_viewer->Create(PREISE);
    TViewer other(*m_config);
    // The first question about a table makes the viewer read the columns of the whole database.
    // Counting starts after it, so the questions that follow must be answered from memory, even
    // for tables not asked about before.
    QVERIFY(other.TableExists(NOTIZ));
    const int before = CountSqlQuestions();
    QVERIFY(other.FieldExists(PREISE, PREISE::P_PREIS));
    QVERIFY(other.TableExists(NOTIZ) && other.TableExists(PREISE));
    QCOMPARE(CountSqlQuestions(), before);

    // Plug-ins drop tables by SQL of their own, and another viewer may make them anew.
    other.OpenSqlQuery("drop table preise");
    QVERIFY(!other.TableExists(PREISE));
    // The other viewer has just learnt that the table is missing. It isn't told of the new one, so
    // a "no" has to be checked again on the server.
    m_viewer->Create(PREISE);
    QVERIFY(other.TableExists(PREISE));

    // A writer must know what others have made of the table since.
    m_server->Execute("alter table " + TMySqlSettings::Load(*m_config).databaseName +
                      ".mat add m_colour varchar(10) not null default ''");
    // The column was added after this viewer had read the columns. Without reading them again
    // before it writes, it would not know where to put "red".
    other.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "1"}, {"M_COLOUR", "red"}}));
    QCOMPARE(other.Ask("select m_colour from mat"), QStringList("red"));
}

void TMySqlEngineTest::CommitsInBetween()
{
    Configure([](TMySqlSettings& settings) { settings.maxTransactionRows = 2; });
    {
        const TArvTransaction transaction(*m_viewer);
        for (const QString& title : QStringList{"1", "2", "3", "4", "5", "6", "7"})
            m_viewer->AddNote(title);
    }
    QCOMPARE(m_viewer->Notes(), QStringList({"1", "2", "3", "4", "5"}));
}

void TMySqlEngineTest::KeepsTheOldTableUntilTheNewOneIsFull()
{
    // With a commit after so few rows, the import can't rely on one big transaction to hide the
    // half-filled table.
    Configure([](TMySqlSettings& settings) { settings.maxTransactionRows = 1; });
    const QTemporaryDir files;
    for (const QString& title : QStringList{"1", "2", "3", "4"})
        m_viewer->AddNote(title);
    ExportTableToXml(*m_viewer, NOTIZ, files.path(), {});
    m_viewer->EmptyTable(NOTIZ);
    // The files now hold the notes 1 to 4 and the table holds "alt", so the content tells which of
    // the two tables is in place.
    m_viewer->AddNote("alt");

    // Imports the four notes and calls atLastRow when the progress reaches the fourth; its result
    // decides whether the import goes on. Calls with a smaller row or total are let through. A
    // false cancels the import when the new table is nearly full, the worst moment for the old
    // one.
    const auto importUntilLastRow = [&](TViewer& viewer, const std::function<bool()>& atLastRow) {
        const auto progress = [&](int row, int total, const QString&) {
            return row < 4 || total < 4 || atLastRow();
        };
        return ImportTableFromXml(viewer, NOTIZ, files.path(), {.progress = progress});
    };
    QVERIFY(!importUntilLastRow(*m_viewer, [] { return false; }));
    QCOMPARE(m_viewer->Notes(), QStringList("alt"));
    // The cancelled import must also have removed the table that it was filling.
    QCOMPARE(m_viewer->Ask("show tables"), QStringList("notiz"));

    TArvDataBaseTable broken = *m_config->GetDataBaseDescription()->FindTable(NOTIZ);
    broken.userIndexes.push_back({{"NO_SUCH_FIELD"}});
    QVERIFY_THROWS_EXCEPTION(NqException, m_viewer->CreateTable(broken));

    // A process killed at the last row can't tidy up. The old table must be untouched, but a
    // half-filled one may remain; the next complete import has to cope with it, and the last check
    // of this test expects it to be gone.
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        TViewer killed(*m_config);
        importUntilLastRow(killed, [] { return raise(SIGKILL) == 0; });
    })));
    QCOMPARE(m_viewer->Notes(), QStringList("alt"));

    TViewer other(*m_config);
    // Seen from another connection, the change happens at once: during the last row there is still
    // "alt", after the import there are the four new notes.
    QVERIFY(importUntilLastRow(*m_viewer, [&] { return other.Notes() == QStringList("alt"); }));
    QCOMPARE(other.Notes(), QStringList({"1", "2", "3", "4"}));
    QCOMPARE(m_viewer->Ask("show tables"), QStringList("notiz"));
}

void TMySqlEngineTest::ConvertsATableWhileOthersWrite()
{
    constexpr int count = 60;
    const pid_t writer = StartProcess([&] {
        TViewer other(*m_config);
        for (int i = 0; i < count; ++i)
            other.AddNote(QString::number(i));
    });
    for (int round = 0; round < 3; ++round) {
        // Waits for more than 0, 20 and 40 notes in the three rounds, so that a conversion begins
        // while the writer is still busy.
        QTRY_VERIFY_WITH_TIMEOUT(m_viewer->Notes().size() > round * count / 3, 60'000);
        // Makes the table differ from its description, which is what ConvertTable puts right. The
        // titles are numbers below 60 and fit into five characters.
        m_viewer->OpenSqlQuery("alter table notiz modify n_titel varchar(5) not null default ''");
        QVERIFY(!TableMatchesDescription(*m_viewer, NOTIZ));
        QVERIFY(ConvertTable(*m_viewer, NOTIZ, false));
        QVERIFY(TableMatchesDescription(*m_viewer, NOTIZ));
    }
    QVERIFY(WaitForSuccess(writer));
    // Every note must be there: one that was written to the old table after its rows had been
    // copied would be missing here.
    QCOMPARE(m_viewer->Notes().size(), count);

    // A reader that knows a column which is gone
    TViewer(*m_config).OpenSqlQuery("alter table notiz drop column t_stamp");
    QCOMPARE(m_viewer->Notes().size(), count);
}

void TMySqlEngineTest::ExportsLongBlobsInParts()
{
    const TArvKey key = {{NOTIZ::N_KVARI, "photo"}};
    // Two lengths and two letters, so that a file mixed from both versions can't pass for either.
    const QByteArray before(600'000, 'a'), after(700'000, 'b');
    m_viewer->AddNote("photo");
    m_viewer->WriteBlob(NOTIZ, key, NOTIZ::N_ATTACH, before);
    // Belongs to the caller and is kept between exports. It maps what identifies a blob to the
    // file that it was written to, so that a later export can reuse the file.
    QHash<QByteArray, QString> files;
    QString told;
    // Calls with a total of 1 report on the single note or on the parts of its blob. betweenParts
    // is asked while such a step isn't finished yet, and a false cancels the export; the text of
    // the last such call is kept in told.
    const auto exportNotes = [&](const std::function<bool()>& betweenParts) {
        const auto progress = [&](int current, int total, const QString& text) {
            told = total == 1 ? text : told;
            return total != 1 || current == 1 || betweenParts();
        };
        return ExportTableToXml(*m_viewer, NOTIZ, m_folder->path(),
                                {.progress = progress, .blobFiles = &files});
    };
    QVERIFY(!exportNotes([] { return false; }));
    // A blob that came in part must not be remembered as exported.
    QVERIFY(files.isEmpty());
    QVERIFY2(told.endsWith("(0 / 1 MB)"), qPrintable(told));

    // The photo is replaced while its parts are being fetched. The file must hold the new one
    // completely, not the beginning of one and the end of the other.
    QVERIFY(exportNotes([&] {
        TViewer(*m_config).WriteBlob(NOTIZ, key, NOTIZ::N_ATTACH, after);
        return true;
    }));
    QCOMPARE(files.size(), 1);
    QFile file(*files.begin());
    QVERIFY(file.open(QFile::ReadOnly) && file.readAll() == after);

    // Since betweenParts would cancel here, success shows that no part was fetched from the
    // server.
    QVERIFY(exportNotes([] { return false; }));  // it is known, and doesn't come again
    QVERIFY2(!told.contains("MB"), qPrintable(told));
    QFile copy(*files.begin());
    // The second file has a name of its own but the same content, so it was made from the first
    // one.
    QVERIFY(copy.fileName() != file.fileName() && copy.open(QFile::ReadOnly) && copy.readAll() == after);
}

void TMySqlEngineTest::NumbersRowsOfViewersThatWriteTogether()
{
    const auto addNotes = [this] {
        // Both processes run this, and a connection can't be shared between them; so a viewer is
        // opened inside.
        TViewer viewer(*m_config);
        for (int i = 0; i < 25; ++i) {
            // Naming the table keeps others from writing to it until the commit. Otherwise both
            // could count 7 notes, for instance, and both would try to add a note "7".
            TArvTransaction transaction(viewer, {NOTIZ});
            viewer.AddNote(QString::number(viewer.GetTableRecordCount(NOTIZ)));  // a second of its name fails
            transaction.Commit();
        }
    };
    const pid_t other = StartProcess(addNotes);
    addNotes();
    QVERIFY(WaitForSuccess(other));
    // Twice 25 notes, numbered from 0 to 49 without a gap or a collision.
    QCOMPARE(m_viewer->Notes().size(), 50);
}

void TMySqlEngineTest::ReturnsAwkwardValues_data()
{
    QTest::addColumn<bool>("isOdbc");
    QTest::addColumn<QString>("mode");
    QTest::newRow("as the viewer sets it") << false << "";
    QTest::newRow("backslashes escape nothing") << false << "NO_BACKSLASH_ESCAPES";
    QTest::newRow("ODBC") << true << "";
}

void TMySqlEngineTest::ReturnsAwkwardValues()
{
    QFETCH(bool, isOdbc);
    QFETCH(QString, mode);
    if (isOdbc)
        m_server->AddDataSource(*m_config);
    m_viewer->Reconnect();
    // Applies to this connection alone, so it has to come after the Reconnect. In this mode a
    // backslash is an ordinary character, and escaping it would double it in the result.
    if (!mode.isEmpty())
        m_viewer->OpenSqlQuery("set sql_mode = '" + mode + "'");
    // Pieces that mean something in SQL, in patterns, in placeholders or in ODBC's escape
    // sequences, and letters of one to four bytes. Joined at random they also give sequences that
    // nobody would think of, such as a backslash before a quote.
    const QStringList pieces = {"\\",   "'", "\"", QString(u'\0'),
                                "%",    "_", "\n", "\r",
                                "\x1a", "`", ";",  "--",
                                ":v1",  "?", "ä",  "Ø",
                                "Ж",    "😀", " ",  "x",
                                "0",    "{", "}",  "/*"};
    // The fixed seed gives the same values in each run, so a failure can be repeated.
    QRandomGenerator random(1);
    constexpr int columns = 50;
    QStringList names;
    // With fifty names, ":v1" is also the beginning of ":v10" to ":v19", so a replacement has to
    // look at the whole name.
    for (int i = 0; i < columns; ++i)
        names += ":v" + QString::number(i);
    for (int round = 0; round < 1000; ++round) {
        TArvKey values;
        for (const QString& name : std::as_const(names)) {
            QString value;
            // Takes 0 to 8 pieces, so empty values occur too.
            for (int length = random.bounded(9); length > 0; --length)
                value += pieces[random.bounded(int(pieces.size()))];
            // The value is listed without the colon that its placeholder has in the SQL.
            values.push_back({name.mid(1), value});
        }
        const TArvDbsQuery row = m_viewer->OpenSqlQuery("select " + names.join(u','), values);
        for (int i = 0; i < columns; ++i)
            QCOMPARE(row.ReadQueryFieldByIndex(i), values[size_t(i)].value);
    }
}

void TMySqlEngineTest::GoesOnAfterALostConnection()
{
    // Outside a transaction a lost connection goes unnoticed: the statement is sent again on a new
    // one, first for a write and then for a read.
    CutConnection();
    m_viewer->AddNote("1");
    CutConnection();
    QCOMPARE(m_viewer->Notes(), QStringList("1"));
    CutConnection();

    // Half a transaction never reaches the table, even if the caller goes on after the error.
    TArvTransaction transaction(*m_viewer);
    m_viewer->AddNote("2");
    // The new connection knows nothing of note 2. Repeating the insert of note 3 there would store
    // half of the transaction, so this and everything up to the Commit has to fail.
    CutConnection();
    QVERIFY(ErrorOf([&] { m_viewer->AddNote("3"); }).contains("unterbrochen"));
    QVERIFY(ErrorOf([&] { m_viewer->AddNote("4"); }).contains("unterbrochen"));
    QVERIFY(ErrorOf([&] { transaction.Commit(); }).contains("unterbrochen"));

    TArvTransaction next(*m_viewer);
    m_viewer->AddNote("5");
    CutConnection();
    // When the connection breaks at the commit, the viewer can't know whether the server has
    // carried it out. Hence an exception of its own, different from that of a failed statement.
    QVERIFY_THROWS_EXCEPTION(TUnansweredCommit, next.Commit());
    QCOMPARE(m_viewer->Notes(), QStringList("1"));

    // The connection that makes the tables has nothing to do while their rows are written.
    TArvTransaction creating(*m_viewer);
    m_viewer->Create(POOL);
    // Ends the other connections of this user but spares the one that asks and writes the rows.
    for (const QString& id : m_viewer->Ask("select id from information_schema.processlist where id <> "
                                           "connection_id() and user = '" +
                                           TTestServer::login.user + "'"))
        m_server->Execute("kill connection " + id);
    // A second table has to be created after the connection for it is gone, without harm to the
    // transaction.
    m_viewer->Create(MAT);
    creating.Commit();
    QCOMPARE(m_viewer->Ask("show tables"), QStringList({"mat", "notiz", "pool"}));
}

void TMySqlEngineTest::WaitsForABusyServerOnly_data()
{
    QTest::addColumn<int>("maxConnections");
    // A limit of 0 leaves the number open, so a second connection can ask the server whether the
    // first one is still being worked on.
    QTest::newRow("that tells what it does") << 0;
    // With a single connection allowed there is nobody to ask, and the wait has to work without
    // that.
    QTest::newRow("that takes no second connection") << 1;
}

void TMySqlEngineTest::WaitsForABusyServerOnly()
{
    QFETCH(int, maxConnections);
    m_server->Execute("create or replace user gast identified by 'g' with max_user_connections " +
                      QString::number(maxConnections));
    TSqlConnection connection("QMYSQL");
    // The timeout of one second is far below the three seconds that the statements take, so plain
    // waiting for an answer would give up on them.
    connection.SetServer({.host = "127.0.0.1",
                          .port = m_server->Port(),
                          .login = {"gast", "g"},
                          .options = "MYSQL_OPT_CONNECT_TIMEOUT=1;MYSQL_OPT_READ_TIMEOUT=1"});
    connection.Open({});
    // Within a transaction the statement can't be repeated on a new connection; the wait has to
    // succeed on this one.
    connection.StartTransaction();
    connection.Execute("do sleep(3)");
    QCOMPARE(connection.ReadRows("select sleep(3), :a", {{":a", "1"}}).at(0).at(1), "1");
    connection.Rollback();

    m_server->Pause();
    // Wakes the server even if a check fails, because the following tests use it too.
    const auto goOn = qScopeGuard([&] { m_server->GoOn(); });
    const auto ask = [&] { return ErrorOf([&] { connection.ReadRows("select 1"); }); };
    const QString error = ask();
    QVERIFY2(error.contains("unterbrochen"), qPrintable(error));
    // Now it is known to be silent, and nobody waits until it answers.
    QElapsedTimer clock;
    clock.start();
    for (int i = 0; i < 100; ++i)
        QVERIFY(ask().contains("unterbrochen"));
    // If each of the 100 attempts waited for its timeout of one second, they would take at least
    // 100 seconds.
    QVERIFY(clock.elapsed() < 30'000);
    m_server->GoOn();
    // The connection has to recover by itself once the server answers; an empty text means that
    // there was no error.
    QTRY_COMPARE_WITH_TIMEOUT(ask(), QString(), 60'000);
}

// What is sent then gets no answer, but a new connection works.
void TMySqlEngineTest::GoesOnWhenAFirewallHasForgottenTheConnection()
{
    // Qt doesn't tell which socket a connection uses. So the descriptors of this process are tried
    // one by one, and those whose other end is the server's port are kept.
    const auto sockets = [this] {
        QList<int> found;
        for (int file = 3; file < 1000; ++file) {
            sockaddr_in address = {};
            socklen_t size = sizeof address;
            if (getpeername(file, reinterpret_cast<sockaddr*>(&address), &size) == 0 &&
                address.sin_family == AF_INET && ntohs(address.sin_port) == m_server->Port())
                found += file;
        }
        return found;
    };
    const QList<int> before = sockets();
    TSqlConnection connection("QMYSQL");
    connection.SetServer({.host = "127.0.0.1",
                          .port = m_server->Port(),
                          .login = TTestServer::login,
                          .options = "MYSQL_OPT_READ_TIMEOUT=1"});
    connection.Open({});
    QList<int> opened = sockets();
    // What wasn't there before belongs to the new connection. m_viewer has a socket to the same
    // server, which must stay as it is.
    opened.removeIf([&](int socket) { return before.contains(socket); });
    QCOMPARE(opened.size(), 1);
    std::array<int, 2> silent = {};
    socketpair(AF_UNIX, SOCK_STREAM, 0, silent.data());
    // The duplicate keeps the real connection open, so the server sees no end of it.
    const int server = dup(opened[0]);  // which doesn't notice
    // Puts one end of a socket pair in the place of the connection's socket. Sending to it
    // succeeds, but nobody reads or answers at the other end, so the client sees neither an error
    // nor a reply.
    dup2(silent[0], opened[0]);
    QCOMPARE(connection.ReadRows("select 1").at(0).at(0), "1");
    // The descriptor in opened[0] belongs to the connection and is left to it; these three were
    // made here.
    for (const int file : {silent[0], silent[1], server})
        close(file);
}

// A tunnel takes all at once, and passes on 250 kB in a second.
void TMySqlEngineTest::WaitsForAPhotoBehindARelay()
{
    // Pieces are queued as fast as they arrive and sent on at 4 microseconds per byte, so a full
    // piece of 4096 bytes takes about 16 ms. The sender is done long before the server has
    // everything.
    const TRelay relay(m_server->Port(), R"(
def pass_on(source, target, isAnswer):
    pieces = queue.SimpleQueue()
    def send():
        while piece := pieces.get():
            target.sendall(piece)
            time.sleep(0 if isAnswer else len(piece) * 4e-6)
    threading.Thread(target=send, daemon=True).start()
    while piece := source.recv(4096):
        pieces.put(piece)
)");
    TSqlConnection connection("QMYSQL");
    connection.SetServer({.host = "127.0.0.1",
                          .port = relay.Port(),
                          .login = TTestServer::login,
                          .options = "MYSQL_OPT_READ_TIMEOUT=1"});
    connection.Open({});
    connection.StartTransaction();  // which nobody could repeat
    // At 250 kB in a second this takes about 6 seconds, six times the read timeout, and during
    // that time the server can't answer yet.
    const QString photo(1'500'000, u'x');
    QCOMPARE(connection.ReadRows("select length('" + photo + "')").at(0).at(0), "1500000");
}

// The line drops behind the first 200 kB that the server sends on a connection, as often as it is told.
void TMySqlEngineTest::ReadsAgainWhatHasBrokenOff()
{
    // The list drops is shared by the connections of one relay and loses an entry with each break,
    // so %1 says how many answers are cut. Both sockets are shut down, so that the client notices
    // at once.
    const QString script = R"(
drops = [1] * %1
def pass_on(source, target, isAnswer):
    sent = 0
    while piece := source.recv(4096):
        target.sendall(piece)
        sent += len(piece)
        if isAnswer and drops and sent > 200_000:
            drops.pop()
            break
    for end in (source, target):
        end.shutdown(socket.SHUT_RDWR)
)";
    // The photo and the 300 rows of 1000 characters further down are both longer than 200 kB, so
    // the line drops in the middle of either.
    const QByteArray photo(500'000, 'x');
    const TArvKey note = {{NOTIZ::N_KVARI, "1"}};
    m_viewer->AddNote("1");
    QVERIFY(m_viewer->WriteBlob(NOTIZ, note, NOTIZ::N_ATTACH, photo));
    for (int i = 0; i < 300; ++i)
        m_viewer->InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, "2"},
                                                  {NOTIZ::N_LFDNR, QString::number(i)},
                                                  {NOTIZ::N_TEXT, QString(1000, u'x')}}));
    const auto readPhoto = [&] { return m_viewer->ReadBlob(NOTIZ, note, NOTIZ::N_ATTACH); };
    // Starts a relay that cuts so many answers and leads m_viewer through it. The caller has to
    // keep the relay, since the connection ends with it; assigning the next one is fine, because
    // the viewer has changed over before the old relay is destroyed.
    const auto breakOff = [&](int times) {
        auto relay = std::make_unique<TRelay>(m_server->Port(), script.arg(times));
        Configure([&](TMySqlSettings& settings) { settings.port = relay->Port(); });
        return relay;
    };

    auto relay = breakOff(1);
    // One break is made good by reading again, and what had arrived before it must not appear
    // twice.
    QCOMPARE(readPhoto(), photo);
    relay = breakOff(1);
    QCOMPARE(m_viewer->ReadRecords(NOTIZ, {{NOTIZ::N_KVARI, "2"}}).Count(), 300);
    // The repeated reading is cut as well, and after that the error is passed on.
    relay = breakOff(2);  // what can't be had must not pass for a note without a photo
    QVERIFY_THROWS_EXCEPTION(TConnectionCut, readPhoto());
}

void TMySqlEngineTest::LetsNoViewerHoldUpTheOthers()
{
    // The server itself ends a transaction that has been idle for 60 seconds. The message checked
    // below promises the user this minute.
    QCOMPARE(m_viewer->Ask("select @@idle_transaction_timeout"), QStringList("60"));
    TViewer stalled(*m_config);
    // Stands for a viewer that has taken a table and then hangs.
    const TArvTransaction transaction(stalled, {NOTIZ});
    // Without this, AddNote would wait for the table instead of reporting at once that it is
    // taken.
    m_viewer->GetDataBase().SetWaitsForOthers(false);
    QElapsedTimer clock;
    clock.start();
    QVERIFY(ErrorOf([&] { m_viewer->AddNote("1"); }).endsWith("in einer Minute vorüber."));
    QVERIFY(clock.elapsed() < 5000);

    // One that can't have both tables keeps neither.
    QVERIFY_THROWS_EXCEPTION(NqException, TArvTransaction(*m_viewer, {MAT, NOTIZ}));
    // MAT was free when the failed attempt asked for both. If that had kept it, the stalled viewer
    // could not get it now.
    const TArvTransaction other(stalled, {MAT});
}

void TMySqlEngineTest::KeepsWhatWasWrittenWhenTheServerIsKilled()
{
    m_viewer->AddNote("1");
    // The transaction includes a new NOTIZ between two notes. When the server dies before the
    // commit, neither the notes nor the exchange of the table may remain.
    TArvTransaction transaction(*m_viewer);
    m_viewer->AddNote("2");
    m_viewer->Create(NOTIZ);
    m_viewer->AddNote("3");
    m_server->Kill();
    QVERIFY_THROWS_EXCEPTION(NqException, transaction.Commit());
    // A table that can't be reached must not pass for a missing one, which would be made anew.
    QVERIFY(ErrorOf([&] { m_viewer->TableExists(NOTIZ); }).contains("unterbrochen"));
    QVERIFY_THROWS_EXCEPTION(TConnectionCut, m_viewer->TableExists(NOTIZ));
    QVERIFY_THROWS_EXCEPTION(NqException, m_viewer->AddNote("4"));

    m_server->Start();
    // The viewer isn't told of the restart and has to find its way back by itself.
    m_viewer->AddNote("5");
    // Note 1 was written before the transaction. Its presence shows that the old table is still
    // the one in use.
    QCOMPARE(m_viewer->Notes(), QStringList({"1", "5"}));
}

void TMySqlEngineTest::UsesTablesOfEightBits()
{
    // A table of the old kind, as it is found in older databases: it stores bytes and knows
    // nothing of UTF-8.
    m_viewer->OpenSqlQuery("alter table notiz convert to character set latin1 collate latin1_bin");
    m_viewer->Reconnect();
    for (const QString& title : QStringList{"Öl", "Ål", "Ж"})
        m_viewer->AddNote(title);
    // The bytes are those of UTF-8 although the columns are latin1: "Ö" is C3 96, "Å" is C3 85 and
    // "Ж" is D0 96. So letters outside latin1 can be kept too.
    QCOMPARE(m_viewer->Ask("select hex(n_titel) from notiz order by 1"),
             QStringList({"C3856C", "C3966C", "D096"}));

    // The server can't tell the case of these letters, so it finds too much.
    const TArvRecords found = m_viewer->ReadRecordsBySelect(NOTIZ, {{NOTIZ::N_TITEL, "öL"}}, true);
    QCOMPARE(found.Count(), 1);
    QCOMPARE(found.GetRecord(0).GetValue(NOTIZ::N_TITEL), "Öl");
    TSqlSelect first;
    first.mainTable = NOTIZ;
    first.where.AddFunctionCondition("upper", {NOTIZ, NOTIZ::N_TITEL}, "like", "öL*");
    // The limit must count the rows that remain after sifting. If the server applied it, its
    // single row might be one that is then thrown out.
    first.maxRows = 1;
    QCOMPARE(m_viewer->OpenSelect(first).ReadQueryField(NOTIZ::N_TITEL), "Öl");

    // Were a new table of another kind, the texts in it would be misread once the last old one is gone.
    QStringList warnings;
    // The new table therefore stays one of eight bits, and a warning tells so.
    m_viewer->Create(NOTIZ, &warnings);
    QVERIFY(warnings.join(u' ').contains("UTF"));
    const int length = m_viewer->GetFieldInfo(NOTIZ, NOTIZ::N_TITEL)->length;
    m_viewer->AddNote(QString(length, u'Ж'));
    m_viewer->Reconnect();
    // The column holds as many bytes as its length says, and "Ж" takes two. So half of the letters
    // fit, and the text is cut between two letters, not inside one.
    QCOMPARE(m_viewer->Notes(), QStringList(QString(length / 2, u'Ж')));
}

void TMySqlEngineTest::ExplainsItsErrors_data()
{
    QTest::addColumn<QString>("sql");
    QTest::addColumn<QString>("explanation");
    QTest::newRow("emoji") << "update notiz set n_titel = 'Pumpe 😀 läuft'"
                           << "kann das Zeichen 😀 nicht speichern";
    // An ordinary error, which is shown without an explanation of the viewer's own.
    QTest::newRow("no number") << "update notiz set t_number = 'x'"
                               << "";
    // The server is made to report this error number, since the real situation is hard to bring
    // about.
    QTest::newRow("missing row") << "signal sqlstate 'HY000' set mysql_errno = 1032, message_text = 'gone'"
                                 << "Datensatz";
}

void TMySqlEngineTest::ExplainsItsErrors()
{
    QFETCH(QString, sql);
    QFETCH(QString, explanation);
    // The updates need a row to work on; in an empty table they would change nothing and succeed.
    m_viewer->AddNote("1");
    // Characters of utf8mb3 have at most three bytes, and the emoji needs four. The numeric column
    // serves the case of a text that isn't a number.
    m_viewer->OpenSqlQuery("alter table notiz convert to character set utf8mb3 collate utf8mb3_bin, "
                           "add t_number int not null default 0");
    const QString error = ErrorOf([&] { m_viewer->OpenSqlQuery(sql); });
    QVERIFY2(error.contains(explanation), qPrintable(error));
    // With an explanation, the original message follows in brackets on a new line. Without one
    // there must be no such addition.
    QCOMPARE(error.contains("\r\n("), !explanation.isEmpty());
}

void TMySqlEngineTest::MovesAnOldCatalogueToLocalTables()
{
    // From here on the viewer uses the ODBC data source, as an old installation does, but it takes
    // the Reconnect to change over.
    m_server->AddDataSource(*m_config);
    m_viewer->Reconnect();
    QVERIFY(m_viewer->CreateDataBase(41, {}, nullptr));
    m_viewer->Reconnect();
    const TArvKey drawing = {{POOL::P_IMAGES, "Z1"}, {POOL::P_VER, "A"}};
    m_viewer->AddNote("Öl");
    // Longer than the driver gives at once
    QCOMPARE(m_viewer->Ask("select repeat('ØÜÛ', 1000)"), QStringList(QString("ØÜÛ").repeated(1000)));
    // A blob of zero bytes would come back empty if it were treated as text that ends at the first
    // zero on its way.
    m_viewer->InsertRecordWithBlob(POOL, MakeRecord(drawing), POOL::P_DATA, QByteArray(100'000, '\0'));

    const QTemporaryDir files;
    TTestDatabase local;
    for (const QString& table : {NOTIZ, POOL}) {
        // The files are the only link between the two databases, so each table is exported
        // completely before the local one reads it.
        QVERIFY(ExportTableToXml(*m_viewer, table, files.path(), {}));
        QVERIFY(ImportTableFromXml(local.dbs, table, files.path(), {}));
    }
    QCOMPARE(local.dbs.OpenTable(NOTIZ).ReadQueryField(NOTIZ::N_TITEL), "Öl");
    QCOMPARE(local.dbs.ReadBlob(POOL, drawing, POOL::P_DATA), QByteArray(100'000, '\0'));
}

ORVANE_TEST(TMySqlEngineTest)
#include "mysql_engine_test.moc"
