// Sites that share a catalogue on a real MariaDB.
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/transfer/export_mark.h"
#include "database/transfer/user_computers.h"
#include "drivers/local_engine.h"
#include "drivers/server_settings.h"
#include "foundation/files/file_tools.h"
#include "installer/network/database_transfer.h"
#include "installer/network/server_move.h"
#include "installer/setup/install_log.h"
#include "installer/setup/setup_tools.h"
#include "installer/test_installation.h"
#include "support/child_process.h"
#include "support/scripted_prompts.h"
#include "support/test_database.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <csignal>
#include <thread>

// Runs several sites against one real server, where a site is an installation folder or a project
// file that names the same database. Qt Test calls the slots in the order of their declaration,
// and they build on one another: initTestCase leaves the first site on the server, and the later
// slots go on with m_mariaDb, m_installation and m_server as they find them. A slot that is moved,
// or that leaves another edition or folder behind, changes what the following ones start from.
class TSharedServerTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void ASiteThatHadLeftComesBack();
    void TheSameDiscRepairsTheCatalogue();
    void AFurtherSiteChangesNothing();
    void AWarningTellsWhatWillBeReplaced();
    void AnEditionThatCameMeanwhileStays();
    void NewNumbersOfOrderListsAreNoted();
    void ASiteFollowsLaterToAServerMadeFromADump();
    void SitesTryAnotherServerOneByOne();
    void WhatIsMissingInABackupOfTheServerStays();
    void ALostServerGetsTheNotesOfAllSitesAgain();

private:
    // Works out the path anew at each call, so after a change of params::InstDir it names the
    // project of the other site.
    QString Project() const { return m_installation.InstalledFile("Arv.nqk"); }

    TTestServer m_mariaDb;
    TTestInstallation m_installation;
    TArvConfig m_server;  // of another site
};

// Moves the first site to the server in a child process that is killed on the way, and still
// expects both of its projects to be on the server afterwards.
void TSharedServerTest::initTestCase()
{
    QVERIFY(m_installation.InstallAll());
    AddOwnData(Project(), "Lagerspiel prüfen");
    for (const QString& text : QStringList{"changed", "deleted"})
        AddNote(Project(), text);
    TArvConfig database;
    database.OpenProjectFile(m_installation.home.filePath("database.nqk"));
    m_mariaDb.AddDatabase(database);
    const QString serverProject = m_installation.InstalledFile("Arv_Net.nqk");
    // At "arrived" the rows have been imported but MoveTo has not returned yet. The detached
    // thread then spins until Arv_Net.nqk is gone and kills the process at once, so the kill falls
    // into the last steps of the move. WaitForSuccess has to fail, or the child came to its end
    // without being killed.
    QVERIFY(!WaitForSuccess(StartProcess([&] {
        m_installation.MoveTo(database, [&](const QString& moment) {
            if (moment == "arrived")
                std::thread([&] {
                    while (SafeFileExists(serverProject)) {
                    }
                    std::raise(SIGKILL);
                }).detach();
        });
    })));
    DeleteForgottenExports();  // as the next start of a program does
    for (const QString& project : QStringList{"Arv.nqk", "angebote.nqk"})
        QVERIFY2(IsOnServer(m_installation.InstalledFile(project)), qPrintable(project));
    // This copy lies beside the installation folder, so m_server goes on naming the database of
    // the server when the installed project is set back to local tables.
    const QString copy = m_installation.home.filePath("other site.nqk");
    QVERIFY(QFile::copy(Project(), copy));
    QVERIFY(m_server.OpenProjectFile(copy));
}

// A site goes back to local tables, works there while the server is changed too, and then moves to
// the same server again. The changes of both sides have to survive, and the table dropped here has
// to be replaced.
void TSharedServerTest::ASiteThatHadLeftComesBack()
{
    TScriptedPrompts prompts;
    const QString copy = m_server.GetProjectFileName();
    const QStringList notes = AllData(copy)[NOTIZ];
    QVERIFY(m_installation.InstallAll());
    m_installation.parameters.SetInstallParam(params::SelectMode, "NETZWERK", "2");
    QVERIFY(m_installation.InstallAll());
    {
        // Opening the server project and returning is not enough in this state: the project has to
        // stay local until the full move further down has run.
        TServerMove move(m_installation.parameters);
        QVERIFY(move.OpenServerProject());
        QVERIFY(!IsOnServer(Project()));  // the wizard is open, and may be for another server
        move.ReturnToServer();
    }
    QVERIFY(!IsOnServer(Project()));
    TArvConfig config;
    QVERIFY(config.OpenProjectFile(Project()));
    TArvDbs local(config), viewer(m_server);
    local.Reconnect();
    local.UpdateRecord(NOTIZ, {{NOTIZ::N_KVARI, "changed"}}, MakeRecord({{NOTIZ::N_TEXT, "changed here"}}));
    local.SetConnected(false);
    viewer.Reconnect();
    {
        // The guard reads HOME before the next line changes it, and puts it back at the end of the
        // block, also when the QVERIFY fails and returns.
        const auto backHome = qScopeGuard([home = qgetenv("HOME")] { qputenv("HOME", home); });
        qputenv("HOME", "/home/other");
        QVERIFY(!StampOfLeaving(viewer).isEmpty());  // the user's other computers know it
    }
    viewer.DeleteRecords(NOTIZ, {{NOTIZ::N_KVARI, "deleted"}});
    m_mariaDb.Execute("drop table " + TMySqlSettings::Load(m_server).databaseName + ".links");

    QVERIFY(m_installation.InstallAll());
    prompts.Answer(PromptYes);  // to replace the rows on the server
    QVERIFY(m_installation.MoveTo(m_server));
    const QStringList after = AllData(copy)[NOTIZ];
    // The note deleted on the server stays deleted although the returning site still had it, and
    // the changed one takes the place of its former state instead of being added. With 3 notes
    // before, 2 would be left.
    QCOMPARE(after.size(), notes.size() - 1);
    QCOMPARE(after.filter("changed here").size(), 1);
    QVERIFY(after.filter("deleted").isEmpty());
    prompts.TakeTexts();
}

// Damages the catalogue on the server in three ways, one after the other, and installs the same
// edition over it. The price of 68.44 in all rows and the noted update stand for work done on the
// server since the first move, so a repair that brought back the prices of the medium would fail
// the comparison.
void TSharedServerTest::TheSameDiscRepairsTheCatalogue()
{
    const QString copy = m_server.GetProjectFileName();
    const QString database = TMySqlSettings::Load(m_server).databaseName;
    m_mariaDb.Execute("update " + database + ".preise set p_preis = '68.44'");
    TArvDbs viewer(m_server);
    viewer.Reconnect();
    viewer.WriteKeyValue(keys::LastPriceUpdate, "2");
    const std::map<QString, QStringList> before = AllData(copy);
    for (const QString& damage :
         QStringList{"drop table %1.links", "delete from %1.katalog", "delete from %1.mat limit 1"}) {
        m_mariaDb.Execute(damage.arg(database));
        TScriptedPrompts prompts;
        QVERIFY(m_installation.InstallAll());
        prompts.Answer(PromptYes);  // to replace the rows on the server
        QVERIFY(m_installation.MoveTo(m_server));
        prompts.TakeTexts();
        QVERIFY2(AllData(copy) == before, qPrintable(damage));
        // AllData leaves out the key-value table, so this value needs a check of its own.
        QCOMPARE(viewer.ReadKeyValue(keys::LastPriceUpdate), "2");
    }
}

// A new site that brings the same edition joins a server on which others have worked. Nothing
// there may change, neither the rows nor the installation time.
void TSharedServerTest::AFurtherSiteChangesNothing()
{
    TArvDbs viewer(m_server);
    viewer.Reconnect();
    viewer.WriteKeyValue("Update\\Prices", "2");
    const TArvKey price = {{PREISE::P_MATNR, "4110-0030"}};
    // Makes sure that there are rows to delete, or their absence at the end would prove nothing.
    QVERIFY(viewer.ReadRecords(PREISE, price).Count() > 0);
    viewer.DeleteRecords(PREISE, price);
    viewer.InsertRecord(MAT, MakeRecord({{MAT::M_MATNR, "by an update"}}));
    const QString database = TMySqlSettings::Load(m_server).databaseName;
    m_mariaDb.Execute("update " + database + ".notiz set n_titel = 'changed by others'");
    for (const QString& table : QStringList{"best_h", "bestell"})
        m_mariaDb.Execute("delete from " + database + u'.' + table);
    const std::map<QString, QStringList> before = AllData(m_server.GetProjectFileName());
    const QString time = GetInstallationTime(viewer);

    TInstCfgList& parameters = m_installation.parameters;
    const QString folder = parameters.InstallFolder();
    parameters.SetInstallParam(params::InstDir, m_installation.home.filePath("Further site"));
    QFile catalogue(m_installation.MediumFile("Data/" + catalogueFileName));  // in a copy of the disc
    QVERIFY(catalogue.open(QFile::ReadWrite));
    // QFile sets a time only while the file is open. The edition is still the same, so a file time
    // nine days ahead must not lead to a replacement.
    QVERIFY(catalogue.setFileTime(QDateTime::currentDateTime().addDays(9), QFile::FileModificationTime));
    catalogue.close();
    parameters.SetInstallParam(params::FormerProject, {});
    // Runs when the slot ends, also after a failed QVERIFY, so that the next slots work with the
    // first folder again.
    const auto backToFirst = qScopeGuard([&] { parameters.SetInstallParam(params::InstDir, folder); });
    QVERIFY(m_installation.InstallAll());
    QVERIFY(m_installation.MoveTo(m_server));
    QVERIFY(IsOnServer(Project()));
    // Project() is that of the further site here and reads from the server. Equal data means that
    // the deleted prices did not return, the added material is still there and the emptied order
    // tables are still empty.
    QVERIFY(AllData(Project()) == before);
    QCOMPARE(viewer.ReadKeyValue("Update\\Prices"), "2");
    QCOMPARE(GetInstallationTime(viewer), time);
}

// Changes the edition and the identifier of the disc step by step and checks which question each
// state leads to. MayReplaceCatalogue is given just the server, so the values written to disc
// reach it by way of the config on which server was made.
void TSharedServerTest::AWarningTellsWhatWillBeReplaced()
{
    TArvConfig disc;
    QVERIFY(disc.OpenProjectFile(m_server.GetProjectFileName()));
    TArvDbs server(disc);
    server.Reconnect();
    TScriptedPrompts prompts;
    QString agreed;
    // Answers the question with No and gives its text. If the catalogue may be replaced without a
    // question, the result is an empty string, which fails the checks below.
    const auto warning = [&] {
        prompts.Answer(PromptNo);
        return MayReplaceCatalogue(server, agreed) ? QString() : prompts.TakeTexts().join(u' ');
    };
    QVERIFY(HoldsThisEdition(server));
    disc.Write(keys::CatalogueEdition, disc.Read(keys::CatalogueEdition).chopped(3) + "fff");  // other prices
    QVERIFY(warning().contains("bereits ein Katalog"));
    // The server's own edition lies between this value and the one starting with 1-2000 below:
    // here the disc is the later one, there the server is, and the text changes accordingly.
    disc.Write(keys::CatalogueEdition, "1-20990101000000");
    QVERIFY(warning().contains("bereits ein Katalog"));
    disc.Write(keys::CatalogueEdition, "1-20000101000000");
    QVERIFY(warning().contains("neuere Ausgabe"));
    disc.Write(keys::CatalogIdentifier, "DEMO28");  // some have their year in it
    QVERIFY(warning().contains("neuere Ausgabe"));
    // DEMO28 still counted as the same catalogue, so the question was about the edition. GEAR
    // counts as a different one, and the text has to name the one on the server.
    disc.Write(keys::CatalogIdentifier, "GEAR");
    const QString other = warning();
    QVERIFY2(other.contains("anderer Katalog") && other.contains("DEMO"), qPrintable(other));
}

// The user has agreed to replace an older one.
void TSharedServerTest::AnEditionThatCameMeanwhileStays()
{
    TArvDbs otherSite(m_server);
    otherSite.Reconnect();
    const QString key = keys::CatalogueEdition.key, newer = "1-20990101000000";
    const QString edition = otherSite.ReadKeyValue(key);
    // Makes the server look older than the medium, so that the first question is about replacing
    // an older catalogue.
    otherSite.WriteKeyValue(key, "1-20000101000000");
    TScriptedPrompts prompts;
    QVERIFY(m_installation.InstallAll());
    prompts.Answer(PromptYes);
    prompts.Answer(PromptNo);
    // The first moment comes when half of the tables are being exported, thus after the Yes. That
    // answer doesn't hold for the newer edition written then: the move has to ask again, and the
    // No ends it.
    QVERIFY(!m_installation.MoveTo(m_server, [&](const QString&) { otherSite.WriteKeyValue(key, newer); }));
    QCOMPARE(prompts.TakeTexts().filter("neuere Ausgabe").size(), 1);
    const TArvConfigXML log(m_installation.parameters.InstallLogFile());
    QCOMPARE(ReadInstallLogList(log, logErrorTexts).last(), newerEditionStays);
    QCOMPARE(otherSite.ReadKeyValue(key), newer);
    // The slots after this one need the real edition on the server.
    otherSite.WriteKeyValue(key, edition);
}

// Two sites have given the same number to different order lists of one user. The move must give
// the arriving list a new number and note the change in the project.
void TSharedServerTest::NewNumbersOfOrderListsAreNoted()
{
    const TArvKey list = {{BEST_H::B_USER, "at both sites"}, {BEST_H::B_SATZID, "00001"}};
    TArvDbs otherSite(m_server);
    otherSite.Reconnect();
    otherSite.InsertRecord(BEST_H, MakeRecord(list));
    TInstCfgList& parameters = m_installation.parameters;
    const QString folder = parameters.InstallFolder();
    const auto backToFirst = qScopeGuard([&] { parameters.SetInstallParam(params::InstDir, folder); });
    parameters.SetInstallParam(params::InstDir, m_installation.home.filePath("Site with a list"));
    parameters.SetInstallParam(params::FormerProject, {});
    TScriptedPrompts prompts;
    QVERIFY(m_installation.InstallAll());
    {
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(Project()));
        TArvDbs local(config);
        local.Reconnect();
        TArvRecord row = MakeRecord(list);
        row.SetValue(BEST_H::B_BETREFF, "here");
        local.InsertRecord(BEST_H, row);
    }
    QVERIFY(m_installation.MoveTo(m_server));
    TArvConfig moved;
    QVERIFY(moved.OpenProjectFile(Project()));
    // The parts are the user, the number at this site and the number on the server, with tabs
    // between them. 00001 was taken by the other site, so the list became 00002.
    QCOMPARE(moved.Read(keys::MovedOrderLists), QStringList("at both sites\t00001\t00002"));
    prompts.TakeTexts();
}

// The new server is filled from a copy of the old one, and the site is moved there after more work
// on the old one. What was written in between has to come along.
void TSharedServerTest::ASiteFollowsLaterToAServerMadeFromADump()
{
    const QString copy = m_installation.home.filePath("dump.nqk");
    QVERIFY(QFile::copy(m_server.GetProjectFileName(), copy));
    TArvConfig dump;
    QVERIFY(dump.OpenProjectFile(copy));
    m_mariaDb.AddDatabase(dump);
    const QString from = TMySqlSettings::Load(m_server).databaseName + u'.';
    const QString to = TMySqlSettings::Load(dump).databaseName + u'.';
    for (const TArvDataBaseTable& table : dump.GetDataBaseDescription()->tables) {
        const QString name = table.Name().toLower();
        // The first statement takes over the columns with their indexes, the second one the rows.
        m_mariaDb.Execute("create table " + to + name + " like " + from + name);
        m_mariaDb.Execute("insert into " + to + name + " select * from " + from + name);
    }
    // Reaches the old server alone, as the dump has been made already.
    AddNote(Project(), "after the dump");
    const QStringList notes = AllData(Project())[NOTIZ];
    TScriptedPrompts prompts;
    QVERIFY(m_installation.InstallAll());
    QVERIFY(m_installation.MoveTo(dump));
    prompts.TakeTexts();
    QCOMPARE(AllData(copy)[NOTIZ], notes);
}

// Two sites go over to another server one after the other, and one of them goes back, while both
// servers are being worked on. Changes have to travel with the sites, but neither server may get
// back what was deleted on it.
void TSharedServerTest::SitesTryAnotherServerOneByOne()
{
    const auto copyOfProject = [&](const QString& name) {
        const QString copy = m_installation.home.filePath(name);
        QFile::copy(Project(), copy);
        return copy;
    };
    TArvConfig former, other;
    // Both copies name the database that the first site uses now. AddDatabase then gives one of
    // its own to other, while former stays with that of the site.
    QVERIFY(former.OpenProjectFile(copyOfProject("former.nqk")));
    QVERIFY(other.OpenProjectFile(copyOfProject("other.nqk")));
    m_mariaDb.AddDatabase(other);
    TArvDbs atFormer(former), atOther(other);
    atFormer.Reconnect();
    atFormer.EmptyTables({NOTIZ});
    const QStringList names = {"changed there", "deleted there", "changed here", "deleted here"};
    for (const QString& name : names)
        AddNote(Project(), name);
    atFormer.EmptyTables({BEST_H});
    atFormer.InsertRecord(BEST_H, MakeRecord({{BEST_H::B_USER, "me"}, {BEST_H::B_SATZID, "00001"}}));
    atFormer.InsertRecord(BESTELL, MakeRecord({{BESTELL::B_USER, "me"}, {BESTELL::B_SATZID, "00001"}}));
    const auto work = [](TArvDbs& dbs, const QString& place) {
        dbs.UpdateRecord(NOTIZ, {{NOTIZ::N_KVARI, "changed " + place}},
                         MakeRecord({{NOTIZ::N_TITEL, "new"}}));
        dbs.DeleteRecords(NOTIZ, {{NOTIZ::N_KVARI, "deleted " + place}});
    };
    const auto notes = [](TArvDbs& dbs) {
        QStringList found;
        for (const TArvRecord& note : dbs.ReadAllRecords(NOTIZ))
            found += note.GetValue(NOTIZ::N_KVARI) + ": " + note.GetValue(NOTIZ::N_TITEL);
        found.sort();
        return found.join(", ");
    };
    TScriptedPrompts prompts;
    TInstCfgList& parameters = m_installation.parameters;
    const QString site = parameters.InstallFolder(),
                  furtherSite = m_installation.home.filePath("Another site");
    const auto move = [&](const QString& folder, const TArvConfig& server) {
        parameters.SetInstallParam(params::InstDir, folder);
        parameters.SetInstallParam(params::FormerProject, {});
        return m_installation.InstallAll() && m_installation.MoveTo(server);
    };
    // The further site joins the former server, and the first site carries the data to the other
    // one. From here on the two servers hold the same notes and can drift apart; atOther connects
    // only now, when its tables exist.
    QVERIFY(move(furtherSite, former));
    QVERIFY(move(site, other));
    atOther.Reconnect();
    work(atFormer, "here");
    work(atOther, "there");
    atOther.UpdateRecord(BEST_H, {{BEST_H::B_USER, "me"}}, MakeRecord({{BEST_H::B_BETREFF, "sent"}}));
    QVERIFY(move(furtherSite, other));
    // The further site brings "changed here" with its new title. "deleted here" was deleted on the
    // former server and stays on this one with its old title, and "deleted there", deleted on this
    // server, is not brought back.
    QCOMPARE(notes(atOther), "changed here: new, changed there: new, deleted here: deleted here");
    QCOMPARE(atOther.GetTableRecordCount(BEST_H), 1);
    QVERIFY(move(site, former));
    // The same the other way round: "changed there" arrives, "deleted there" is still present on
    // the former server, and "deleted here" stays deleted. The order list is updated to "sent" and
    // not doubled.
    QCOMPARE(notes(atFormer), "changed here: new, changed there: new, deleted there: deleted there");
    QCOMPARE(atFormer.GetTableRecordCount(BEST_H), 1);
    QCOMPARE(atFormer.ReadAllRecords(BEST_H).GetRecord(0).GetValue(BEST_H::B_BETREFF), "sent");
    prompts.TakeTexts();
}

// Puts the server back to a state before the site joined it, in three ways: from a backup,
// emptied, and with rows but no key values. The note "on the road" shows whether the site still
// supplies its own rows.
void TSharedServerTest::WhatIsMissingInABackupOfTheServerStays()
{
    TScriptedPrompts prompts;
    TInstCfgList& parameters = m_installation.parameters;
    parameters.SetInstallParam(params::InstDir, m_installation.home.filePath("Site on the road"));
    parameters.SetInstallParam(params::FormerProject, {});
    QVERIFY(m_installation.InstallAll());
    AddNote(Project(), "on the road");
    const QString database = TMySqlSettings::Load(m_server).databaseName + u'.';
    const QStringList tables = {"keyvalue", "notiz", "best_h", "bestell"};
    // A table created from a select gets the rows but not the indexes. So restore exchanges the
    // rows of the real tables and leaves the tables themselves in place.
    for (const QString& table : tables)
        m_mariaDb.Execute("create table " + database + "night_" + table + " select * from " + database +
                          table);
    const auto restore = [&] {
        for (const QString& table : tables) {
            m_mariaDb.Execute("delete from " + database + table);
            m_mariaDb.Execute("insert into " + database + table + " select * from " + database + "night_" +
                              table);
        }
    };
    const auto notes = [&] { return AllData(Project())[NOTIZ].filter("on the road").size(); };
    QVERIFY(m_installation.MoveTo(m_server));
    QCOMPARE(notes(), 1);

    // The backup was taken before the move and doesn't have the note. Installing again has to
    // bring it back without a question, and the move must not double it.
    restore();
    QCOMPARE(notes(), 0);
    QVERIFY(m_installation.InstallAll());
    QCOMPARE(notes(), 1);
    QVERIFY(m_installation.MoveTo(m_server));
    QCOMPARE(notes(), 1);
    QVERIFY(!QFileInfo::exists(m_installation.InstalledFile("Backup")));

    for (const QString& table : tables)  // without a backup
        m_mariaDb.Execute("delete from " + database + table);
    prompts.Answer(PromptYes);  // to go on with the notes of this computer
    QVERIFY(m_installation.InstallAll());
    QCOMPARE(notes(), 1);
    prompts.Answer(PromptYes);  // to replace the catalogue on the server
    QVERIFY(m_installation.MoveTo(m_server));
    QCOMPARE(notes(), 1);

    restore();
    // Rows without key values count as a different database, unlike the wholly emptied tables
    // above. The site must not mix its notes into it, and puts its tables into one BEST_H_ folder
    // under Backup instead.
    m_mariaDb.Execute("delete from " + database + "keyvalue");  // another one has taken its place
    QVERIFY(m_installation.InstallAll());
    QCOMPARE(notes(), 0);
    QCOMPARE(ListFolder(m_installation.InstalledFile("Backup"), "BEST_H_*", QDir::Dirs).size(), 1);
    prompts.TakeTexts();
}

// The database is dropped and created anew after two sites have used it. The second site fills it
// again, the first one follows, and the notes of both have to be there.
void TSharedServerTest::ALostServerGetsTheNotesOfAllSitesAgain()
{
    TScriptedPrompts prompts;
    TInstCfgList& parameters = m_installation.parameters;
    const QStringList sites = {"Site of a colleague", "Site that makes it anew"};
    const auto goTo = [&](const QString& site) {
        parameters.SetInstallParam(params::InstDir, m_installation.home.filePath(site));
        parameters.SetInstallParam(params::FormerProject, {});
    };
    const auto makeAnew = [this, database = TMySqlSettings::Load(m_server).databaseName] {
        m_mariaDb.Execute("drop database " + database);
        m_mariaDb.Execute("create database " + database);
    };
    // Clears away what the slot before left in the database, so that the sites start with an empty
    // one.
    makeAnew();
    for (const QString& site : sites) {
        goTo(site);
        QVERIFY(m_installation.InstallAll());
        AddNote(Project(), site);
        QVERIFY(m_installation.MoveTo(m_server));
    }
    makeAnew();

    // The installation is still that of the second site here, the last one in the loop.
    prompts.Answer(PromptYes);  // to go on with the notes of this computer
    QVERIFY(m_installation.InstallAll());
    QVERIFY(m_installation.MoveTo(m_server));
    goTo(sites[0]);
    QVERIFY(m_installation.InstallAll());
    QVERIFY(m_installation.MoveTo(m_server));
    // Both note texts begin with "Site ", so two rows are expected: one brought by each site.
    QCOMPARE(AllData(Project())[NOTIZ].filter("Site ").size(), sites.size());
    QVERIFY(!QFileInfo::exists(m_installation.InstalledFile("Backup")));
    prompts.TakeTexts();
}

ORVANE_TEST(TSharedServerTest)
#include "shared_server_test.moc"
