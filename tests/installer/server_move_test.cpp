// An installed catalogue moves to a real MariaDB, and stays where it is when that fails.
#include "installer/network/server_move.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "installer/setup/install_log.h"
#include "installer/setup/setup_tools.h"
#include "installer/test_installation.h"
#include "sql/block_reader.h"
#include "sql/stored_login.h"
#include "support/child_process.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <csignal>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

class TServerMoveTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void LeavesTheCatalogueWhenItFails_data();
    void LeavesTheCatalogueWhenItFails();
    void AKillLeavesAnEarlierExport();
    void MovesEveryRow();  // these five come last
    void SurvivesAKill();
    void ViewersWriteWhileANewEditionComes();
    void AFailedMoveLosesNoNotes();
    void NotesOutliveTheNameOfTheirServer();

private:
    void ChooseServer(TServerMove& move);
    bool Export(TServerMove& move) const;
    bool Import(TServerMove& move, const std::function<void()>& atRow = {}) const;
    void BringNewEdition() const;
    QString Project() const { return m_installation->InstalledFile("Arv.nqk"); }

    std::optional<TTestServer> m_server;
    std::optional<TTestInstallation> m_installation;
    std::map<QString, QStringList> m_before;
};

void TServerMoveTest::initTestCase()
{
    m_server.emplace();
    m_installation.emplace();
    m_installation->parameters.SetInstallParam(params::SelectMode, "NETZWERK", "2");
    QVERIFY(m_installation->InstallAll());
    AddOwnData(Project(), "Lagerspiel prüfen");
    m_before = AllData(Project());
    QVERIFY(m_before[KATALOG].size() > 100 && m_before[NOTIZ].size() > 1);
}

void TServerMoveTest::ChooseServer(TServerMove& move)
{
    m_server->AddDatabase(move.config);
    move.dbs.LoginAs(TTestServer::login);
}

bool TServerMoveTest::Export(TServerMove& move) const
{
    return move.Export([&](const QString& folder) {
        TDatabaseExport work(move.dbs);
        return work.Run(folder) ? std::optional(work.RowCounts()) : std::nullopt;
    });
}

bool TServerMoveTest::Import(TServerMove& move, const std::function<void()>& atRow) const
{
    return move.Import([&](const QString& folder, int dataVersion, const QStringList&) {
        TDatabaseImport work(move.dbs);
        connect(&work, &TDatabaseTransfer::RowProgress, &work, [&](int position, int total) {
            if (atRow && total > 0 && position == total)
                atRow();
        });
        return work.Run(folder, dataVersion);
    });
}

void TServerMoveTest::BringNewEdition() const
{
    QFile catalogue(m_installation->MediumFile("Data/" + catalogueFileName));
    QVERIFY(catalogue.open(QFile::ReadWrite));
    const QDateTime date = catalogue.fileTime(QFile::FileModificationTime);
    char number = 0;  // that SQLite leaves to its users
    QVERIFY(catalogue.seek(60) && catalogue.getChar(&number) && catalogue.seek(60) &&
            catalogue.putChar(char(number + 1)));
    QVERIFY(catalogue.flush() && catalogue.setFileTime(date.addDays(1), QFile::FileModificationTime));
}

void TServerMoveTest::LeavesTheCatalogueWhenItFails_data()
{
    QTest::addColumn<QString>("failure");
    QTest::addColumn<QString>("noted");
    const QString stopped = "!!Fehler oder Abbruch durch Benutzer";
    QTest::newRow("the user gives up") << "cancel" << stopped;
    QTest::newRow("no export folder") << "folder"
                                      << "!!Verzeichnis konnte nicht angelegt werden";
    QTest::newRow("the export is aborted") << "export" << stopped;
    QTest::newRow("somebody writes a note") << "note"
                                            << "!!Datei wird evt. von einem anderen Programm benutzt.";
    QTest::newRow("a viewer is open") << "viewer"
                                      << "!!Datei wird evt. von einem anderen Programm benutzt.";
    QTest::newRow("the import is aborted") << "import" << stopped;
    QTest::newRow("a row is missing") << "row"
                                      << "!!Es sind nicht alle Datensätze angekommen.";
    QTest::newRow("the server dies") << "server" << stopped;
}

void TServerMoveTest::LeavesTheCatalogueWhenItFails()
{
    QFETCH(QString, failure);
    QFETCH(QString, noted);
    TScriptedPrompts prompts;
    TInstCfgList& parameters = m_installation->parameters;
    parameters.SetFlag(params::InstError, false);
    {
        TServerMove move(parameters);
        QVERIFY(move.OpenServerProject());
        ChooseServer(move);
        std::optional<TFolderUse> openCatalogue;
        if (failure == "cancel") {
            move.Fail({}, noted);
        } else if (failure == "folder") {
            move.ExportFolder = Project() + "/DBExport";
            QVERIFY(!Export(move));
        } else if (failure == "export") {
            QVERIFY(!move.Export([](const QString&) { return std::nullopt; }));
        } else {
            QVERIFY(Export(move));
            if (failure == "note") {
                QTest::qWait(20);  // a file's time is not exact
                AddNote(Project(), "meanwhile");
                m_before = AllData(Project());
            } else if (failure == "viewer") {
                openCatalogue.emplace(m_installation->InstalledFile("DATA"), TFolderUse::Shared);
                prompts.Answer(PromptCancel);
            }
            const auto atRow = [&] {
                if (failure == "server")
                    m_server->Kill();
            };
            if (failure == "row" || failure == "import")
                QVERIFY(!move.Import([&](const QString& folder, int dataVersion, const QStringList&) {
                    TDatabaseImport work(move.dbs);
                    if (failure == "import")
                        connect(&work, &TDatabaseTransfer::TableStarted, &work, [&](int number) {
                            if (number == 5)
                                work.RequestAbort();
                        });
                    const bool isDone = work.Run(folder, dataVersion);
                    move.dbs.SetConnected(true);
                    if (isDone)
                        move.dbs.DeleteRecords(MAT, {{MAT::M_MATNR, "4110-0030"}});
                    else
                        [&] { QVERIFY(move.dbs.IsTableEmpty(KATALOG)); }();
                    return isDone;
                }));
            else
                QVERIFY(!Import(move, atRow));
        }
    }
    QVERIFY(parameters.IsOn(params::InstError));
    QCOMPARE(ReadInstallLogList(TArvConfigXML(parameters.InstallLogFile()), logErrorTexts).last(), noted);
    QVERIFY(ListFolder(m_installation->parameters.InstallFolder(), "Arv_Net.*").isEmpty());
    QVERIFY(AllData(Project()) == m_before);
    if (failure == "server" || failure == "viewer")
        QVERIFY(!prompts.TakeTexts().isEmpty());
    if (failure == "server")
        m_server->Start();
}

void TServerMoveTest::AKillLeavesAnEarlierExport()
{
    struct TDeadlyQuestion : TScriptedPrompts
    {
        TPromptButton Ask(const QString&, TPromptKind, TPromptButtons, TPromptButton button) override
        {
            std::raise(SIGKILL);
            return button;
        }
    };
    const QString earlier = m_installation->InstalledFile("Export/KATALOG.XML");
    WriteFile(earlier, "all rows");
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        TDeadlyQuestion question;
        TServerMove move(m_installation->parameters);
        move.ExportFolder = QFileInfo(earlier).path();
        Export(move);
    })));
    DeleteForgottenExports();  // as the next start of a program does
    QVERIFY(SafeFileExists(earlier));
    QFile::remove(earlier);
}

void TServerMoveTest::MovesEveryRow()
{
    TArvConfig installed;
    QVERIFY(installed.OpenProjectFile(Project()));
    NoteInstallation(installed, m_installation->InstalledFile("DATA"), QDateTime::currentDateTime());
    // Of a table that the catalogue lacks, texts are left. The server doesn't get them.
    const auto ownDescription = installed.GetDataBaseDescription();
    TArvDataBaseDescription description = *ownDescription;
    description.AddTable(TArvDataBaseTable("GONE"));
    description.AddField("GONE", {"G_TEXT", 24, TDataType::Text, 0, TLengthClass::KeyText, true});
    installed.WriteDataBaseDescription(description);
    std::optional<TServerMove> move(std::in_place, m_installation->parameters);
    QVERIFY(move->OpenServerProject());
    {
        TArvDbs local(installed);
        local.Reconnect();
        local.InsertRecord(SPRACHE, MakeRecord({{SPRACHE::S_FELD, "GONE.G_TEXT"},
                                                {SPRACHE::S_TEXTNR, "1"},
                                                {SPRACHE::S_SPRACH, "DE"},
                                                {SPRACHE::S_BENENN, "left"}}));
    }
    ChooseServer(*move);
    QVERIFY(Export(*move));
    TScriptedPrompts prompts;
    prompts.Answer(PromptYes);  // without the table, too
    const QString folder = move->ExportFolder;
    QCOMPARE(QFileInfo(folder + "/NOTIZ1.XML").permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
    WriteFile(folder + "/mine.xml", "stays");
    QVERIFY(Import(*move));
    QCOMPARE(prompts.TakeTexts().size(), 1);
    move->config.WriteDataBaseDescription(*ownDescription);
    move.reset();

    QCOMPARE(ListFolder(folder, {}), QStringList("mine.xml"));
    QVERIFY(ListFolder(m_installation->parameters.InstallFolder(), "Arv_Net.*").isEmpty());
    QVERIFY(!SafeFileExists(m_installation->InstalledFile("DATA/" + catalogueFileName)));
    QVERIFY(SafeFileExists(m_installation->InstalledFile("LOCAL/" + userTablesFileName)));
    for (const QString& project : {Project(), m_installation->InstalledFile("angebote.nqk")}) {
        const std::map<QString, QStringList> after = AllData(project);
        for (const auto& [table, rows] : m_before)
            QVERIFY2(after.at(table) == rows, qPrintable(project + ": " + table));
    }

    const QString copy = m_installation->home.filePath("elsewhere.nqk");
    QVERIFY(QFile::copy(Project(), copy));
    TArvConfig elsewhere;
    QVERIFY(elsewhere.OpenProjectFile(copy));
    elsewhere.Write(keys::CatalogueEdition, "earlier");
    elsewhere.Write(keys::InstallationTime, "before");
    TArvDbs viewer(elsewhere);
    viewer.Reconnect();
    QCOMPARE(GetCatalogueEdition(viewer), GetCatalogueEdition(installed));
    QCOMPARE(GetInstallationTime(viewer), GetInstallationTime(installed));
}

void TServerMoveTest::SurvivesAKill()
{
    TArvConfig server;
    server.OpenProjectFile(m_installation->home.filePath("server.nqk"));
    m_server->AddDatabase(server);
    {
        TScriptedPrompts prompts;
        QVERIFY(m_installation->InstallAll());  // the notes come back from the server
        prompts.TakeTexts();
    }
    QVERIFY(AllData(Project()) == m_before);

    const QString serverProject = m_installation->InstalledFile("Arv_Net.nqk");
    for (const QString& moment : QStringList{"export", "import", "replaced"}) {
        if (moment != "export") {
            TScriptedPrompts prompts;
            QVERIFY(m_installation->InstallAll());
            prompts.TakeTexts();
        }
        const pid_t process = StartProcess([&] {
            TScriptedPrompts prompts;
            prompts.Answer(PromptYes);  // to replace the files of the last export
            prompts.Answer(PromptYes);  // and the rows on the server
            prompts.Answer(PromptYes);
            m_installation->MoveTo(server, [&](const QString& reached) {
                if (reached == moment)
                    kill(getpid(), SIGKILL);
                if (reached == "arrived")
                    std::thread([&] {
                        while (SafeFileExists(serverProject)) {
                        }
                        kill(getpid(), SIGKILL);
                    }).detach();
            });
        });
        int status = 0;
        waitpid(process, &status, 0);
        QVERIFY2(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL, qPrintable(moment));
        QVERIFY2(AllData(Project()) == m_before, qPrintable(moment));
        for (const QString& project : {Project(), m_installation->InstalledFile("angebote.nqk")})
            QVERIFY2(IsOnServer(project), qPrintable(moment));  // where the others write their notes
        const QString folder = m_installation->InstalledFile("DBExport");
        QVERIFY(ListFolder(folder, {}).size() > 1);
        DeleteForgottenExports();  // as the next start of a program does
        QCOMPARE(ListFolder(folder, {}), QStringList("mine.xml"));
    }
    QVERIFY(!SafeFileExists(serverProject));
    QVERIFY(SafeFileExists(m_installation->InstalledFile("DATA/" + catalogueFileName)));

    TScriptedPrompts prompts;
    QVERIFY(m_installation->InstallAll());
    QVERIFY(AllData(Project()) == m_before);
    prompts.Answer(PromptYes);
    prompts.Answer(PromptYes);
    QVERIFY(m_installation->MoveTo(server));
    prompts.TakeTexts();
    QVERIFY(AllData(Project()) == m_before);
    QVERIFY(!SafeFileExists(m_installation->InstalledFile("DATA/" + catalogueFileName)));
}

// The earlier edition is on the server, and a viewer that has it open knows nothing of the new one.
void TServerMoveTest::ViewersWriteWhileANewEditionComes()
{
    TArvConfig server;
    server.OpenProjectFile(m_installation->home.filePath("server.nqk"));
    TScriptedPrompts prompts;
    BringNewEdition();
    QVERIFY(m_installation->InstallAll());
    TArvConfig viewerConfig;
    QVERIFY(viewerConfig.OpenProjectFile(m_installation->parameters.Value(params::FormerProject)));
    TArvDbs viewer(viewerConfig);
    viewer.Reconnect();
    const auto write = [&](const QString& text) {
        viewer.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_KVARI, text}, {NOTIZ::N_TITEL, text}}));
    };
    write("before the wizard");
    QVERIFY(m_installation->InstallAll());  // it was cancelled there, and is started again
    prompts.Answer(PromptYes);              // to replace the rows on the server
    TMySqlSettings settings = TMySqlSettings::Load(server);
    settings.host = "127.0.0.1";  // the same one by another name
    settings.Save(server);
    WriteLoginInfo(viewerConfig, TMySqlSettings::typeName,
                   TLogin{TTestServer::login.user, "an old password"});
    prompts.AnswerLogin(TTestServer::login);
    QVERIFY(m_installation->MoveTo(server, [&](const QString& moment) {
        QVERIFY(!viewer.IsTableEmpty(KATALOG));
        write(moment);
    }));
    const QString notes = AllData(Project())[NOTIZ].join(u'\n');
    for (const QString& text : QStringList{"Lagerspiel", "before the wizard", "export", "import", "arrived"})
        QVERIFY2(notes.contains(text), qPrintable(text));

    QVERIFY(m_installation->InstallAll());
    write("for another database");
    m_server->AddDatabase(server);
    const QString exportFolder = m_installation->InstalledFile("DBExport");
    QVERIFY(QFile::remove(exportFolder + "/mine.xml"));
    QVERIFY(m_installation->MoveTo(server));
    QVERIFY(!QFileInfo::exists(exportFolder));
    prompts.TakeTexts();
    QVERIFY(AllData(Project())[NOTIZ].join(u'\n').contains("for another database"));
}

// The local copy was in use meanwhile, and so was the server.
void TServerMoveTest::AFailedMoveLosesNoNotes()
{
    TArvConfig server;
    server.OpenProjectFile(m_installation->home.filePath("server.nqk"));
    TScriptedPrompts prompts;
    BringNewEdition();
    QVERIFY(m_installation->InstallAll());
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        prompts.Answer(PromptYes);  // to replace the rows on the server
        m_installation->MoveTo(server, [](const QString& moment) {
            if (moment == "import")
                std::raise(SIGKILL);
        });
    })));
    DeleteForgottenExports();
    QVERIFY(IsOnServer(Project()));
    QVERIFY(AllData(Project())[KATALOG] == m_before[KATALOG]);

    QVERIFY(m_installation->InstallAll());  // it doesn't get as far as the wizard
    AddNote(Project(), "in the local copy");
    AddNote(m_installation->parameters.Value(params::FormerProject), "on the server");
    QVERIFY(m_installation->InstallAll());
    QVERIFY(TServerMove(m_installation->parameters).OpenServerProject());  // the wizard is cancelled
    QVERIFY(IsOnServer(Project()));
    QVERIFY(AllData(Project())[NOTIZ].join(u'\n').contains("in the local copy"));
    QVERIFY(m_installation->InstallAll());
    prompts.Answer(PromptYes);
    QVERIFY(m_installation->MoveTo(server));
    prompts.TakeTexts();
    const QString notes = AllData(Project())[NOTIZ].join(u'\n');
    for (const QString& text : QStringList{"Lagerspiel", "in the local copy", "on the server"})
        QVERIFY2(notes.contains(text), qPrintable(text));
}

// So the notes there can't be copied before the installation.
void TServerMoveTest::NotesOutliveTheNameOfTheirServer()
{
    const QString copy = m_installation->home.filePath("copy.nqk");
    QVERIFY(QFile::copy(Project(), copy));
    TArvConfig server, installed;
    QVERIFY(server.OpenProjectFile(copy));
    const QStringList before = AllData(Project())[NOTIZ];
    QVERIFY(installed.OpenProjectFile(Project()));
    TMySqlSettings settings = TMySqlSettings::Load(installed);
    settings.port = 1;
    settings.Save(installed);

    TScriptedPrompts prompts;
    prompts.Answer(PromptYes);  // to install nevertheless
    BringNewEdition();
    QVERIFY(m_installation->InstallAll());
    QVERIFY(AllData(Project())[NOTIZ].join(u'\n').contains("Lagerspiel"));  // from before the move
    AddNote(Project(), "written locally");
    // as catalogues of earlier data versions have it
    m_server->Execute("alter table " + settings.databaseName + ".notiz drop primary key, drop column n_dver");
    prompts.Answer(PromptYes);
    QVERIFY(m_installation->MoveTo(server));
    prompts.TakeTexts();
    const QStringList after = AllData(Project())[NOTIZ];
    for (const QString& note : before)
        QVERIFY2(after.contains(note), qPrintable(note));
    QVERIFY(after.join(u'\n').contains("written locally"));
}

ORVANE_TEST(TServerMoveTest)
#include "server_move_test.moc"
