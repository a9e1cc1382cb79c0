#include "updates/installed_updates.h"
#include "updates/update_manager.h"

#include "database/last_prices.h"
#include "foundation/files/file_lock.h"
#include "frame/plugin_manager.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_web_server.h"
#include "update_fixture.h"
#include "updates/connection_form.h"
#include "updates/reminder_dialog.h"
#include "updates/transfer_dialog.h"
#include "updates/update_files.h"
#include "updates/update_grid.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTabWidget>

namespace {

void UseServer(const TUpdateFixture& fixture, const TTestWebServer& server, TNqWebCopyProtocol protocol,
               const QString& address = "http://127.0.0.1:%1/")
{
    TConnectionConfig source;
    source.Protocol = protocol;
    source.FileFolder = server.folder.path();
    source.HttpUrl = address.arg(server.port);
    source.HttpUserId = source.FtpUserId = server.user;
    source.HttpPassword = source.FtpPassword = server.password;
    source.FtpServer = "127.0.0.1";
    source.FtpPort = QString::number(server.port);
    source.Save(fixture.form.GetConfig(), keys::UpdateSource, umDownload);
}

struct TManager : TFormupdateManager
{
    explicit TManager(TArvForm& owner) : TFormupdateManager(owner)
    {
        show();
        Click(*this, "btn_Checkupdates");
    }

    TNqStringGrid& Grid() { return ControlOf<TNqStringGrid>(*this, "GridUpdate"); }
    void InstallAll()
    {
        for (TNqGridItem* item : Grid().Items())
            emit Grid().CellClicked({.item = item, .column = 0}, {});
        Click(*this, "btnStartUpd");
    }
};

// Logs the user in, and notes what it is asked.
struct TPlugins : TAPIPluginManager
{
    int PluginCount() override { return 1; }
    int NotifyUpdateStep(int, int step, const QString&) override
    {
        calls += QString::number(step);
        return step == 2 ? 2 : -1;
    }
    QString GetPluginParam(int, const QString& name) override
    {
        return name == "DlgState" ? state : QString("user=anna");
    }
    bool SetPluginParam(int, const QString& name, const QString& value) override
    {
        calls += name + u'=' + value;
        return true;
    }
    bool BeforeUpdateImport(const QString& folder, QStringList& messages) override
    {
        messages += "before " + folder.section(u'/', -1);
        if (onImport)
            onImport();
        return true;
    }
    bool AfterUpdateImport(const QString& folder, QStringList& messages) override
    {
        messages += "after " + folder.section(u'/', -1);
        return true;
    }

    QString state = "Open";
    std::function<void()> onImport;
    QStringList calls;
};

}  // namespace

class TUpdateManagerTest : public QObject
{
    Q_OBJECT

private slots:
    void ChosenUpdatesAreInstalledFromAnySource_data()
    {
        QTest::addColumn<TNqWebCopyProtocol>("protocol");
        QTest::addColumn<QString>("folder");
        QTest::newRow("folder") << wpFile << "";
        QTest::newRow("medium with the folder") << wpFile << "/Updates";
        QTest::newRow("web") << wpHttp << "";
        QTest::newRow("ftp") << wpFtp << "";
    }
    void ChosenUpdatesAreInstalledFromAnySource()
    {
        QFETCH(TNqWebCopyProtocol, protocol);
        TUpdateFixture fixture;
        QFETCH(QString, folder);
        const TTestWebServer server(protocol == wpFtp ? QString("ftp") : QString("http"));
        QVERIFY(QDir().mkpath(server.folder.path() + folder));
        fixture.FillSource(server.folder.path() + folder);
        UseServer(fixture, server, protocol);
        TManager manager(fixture.form);
        QCOMPARE(manager.Grid().RowCount(), 2);
        manager.Grid().SetSortMark(3, Qt::AscendingOrder);
        manager.Grid().Sort();  // by the date, not by its text
        QCOMPARE(manager.Grid().Row(0).GetText(5), "update_9.zip");
        manager.InstallAll();
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4713");
        QCOMPARE(fixture.Installed(), "9 10");
        QVERIFY(manager.Result().hasImported);
        manager.close();
        const QDir importFolder(fixture.config.GetUserDataDir() + "/Import");
        QCOMPARE(importFolder.entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList("update.log"));
        QVERIFY(ContentOf(importFolder.filePath("update.log")).contains("Import beendet!"));
    }

    void WhatAnotherUserHasReplacedIsOfferedAgain()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        WriteInstalledUpdates(fixture.config, {{"1", "9"}, {"9", "10"}});
        NoteLastPrices(fixture.dbs, {"9"});
        TManager manager(fixture.form);
        QCOMPARE(fixture.Installed(), "1 9 9");
        QCOMPARE(GetColumnText(manager.Grid(), 0, false, true), "!!installiert\r\n!!verfügbar\r\n");
    }

    void NothingIsInstalledInTheWrongOrder()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        fixture.config.Write(keys::AllUpdatesInOrder, true);
        fixture.config.Write(keys::InstalledUpdates, {"9", "11"});
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TManager manager(fixture.form);
        Click(manager, "btnStartUpd");
        QCOMPARE(windows.TakeTexts(),
                 QStringList("!!Falsche Reihenfolge oder keine Aktualisierung gewählt!"));
        QCOMPARE(fixture.Installed(), "9 11");

        // Older programs passed over data that had the number of installed prices. They hold up nothing now.
        WriteInstalledUpdates(fixture.config, {{"10"}, {"9"}});
        Click(manager, "btn_Checkupdates");
        QVERIFY(ControlOf<TUpdateGrid>(manager, "GridUpdate").ChosenUpdates().isEmpty());
    }

    void TheMainButtonFetchesTheListFirst()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TFormupdateManager manager(fixture.form);
        manager.show();
        for (const char* name : {"btn_Checkupdates", "btnStartUpd"}) {
            auto& button = ControlOf<QPushButton>(manager, QString::fromLatin1(name));
            QVERIFY2(button.isDefault() && button.isEnabled(), name);
            Click(manager, "btn_Checkupdates");
        }
    }

    void SpaceChoosesTheSelectedRowsAndEnterTakesNoChoiceBack()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TManager manager(fixture.form);
        auto& grid = ControlOf<TUpdateGrid>(manager, "GridUpdate");
        grid.SelectRow(0);
        QTest::keyClick(&grid, Qt::Key_Right);  // from the column of the check boxes
        QTest::keyClick(&grid, Qt::Key_Space);
        QCOMPARE(grid.ChosenUpdates().size(), 1);
        QTest::keyClick(&grid, Qt::Key_Return);
        QCOMPARE(grid.ChosenUpdates().size(), 1);
        grid.selectAll();
        for (const int chosen : {2, 0}) {
            QTest::keyClick(&grid, Qt::Key_Space);
            QCOMPARE(grid.ChosenUpdates().size(), chosen);
        }
    }

    // The user may have refused it, for the sake of prices that he had loaded himself.
    void AnOlderPriceListDoesntHoldUpTheOthers()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        QByteArray list = ContentOf(folder.filePath("update.txt"));
        for (const QByteArray number : {"7", "8"})
            list += number + '\t' + fixture.config.GetCatalogIdentifier().toLatin1() + "\t\t\tp.zip\tN\tP\n";
        WriteTextToFile(folder.filePath("update.txt"), list);
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        fixture.config.Write(keys::AllUpdatesInOrder, true);
        WriteInstalledUpdates(fixture.config, {{}, {"8"}});
        TManager manager(fixture.form);
        Click(manager, "btnStartUpd");
        QCOMPARE(fixture.Installed(), "8 9 10");
    }

    void APriceListWithoutArchiveDoesntHoldUpTheOthers()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        WriteTextToFile(folder.filePath("update.txt"), ContentOf(folder.filePath("update.txt")) + "7\t" +
                                                           fixture.config.GetCatalogIdentifier().toLatin1() +
                                                           "\t\t\t\tJ\tP\n");
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TManager manager(fixture.form);
        QVERIFY(ControlOf<QPlainTextEdit>(manager).toPlainText().contains("Die Aktualisierung 7 kann nicht"));
        manager.InstallAll();
        QCOMPARE(fixture.Installed(), "9 10");
    }

    void OlderUpdatesReplaceNewerOnesOnlyIfTheUserWantsIt()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        const QByteArray list = ContentOf(folder.filePath("update.txt")) + "11\t" +
                                fixture.config.GetCatalogIdentifier().toLatin1() + "\t\t\tp.zip\tN\tP\n";
        QByteArray withdrawn = list;
        withdrawn.replace("20081201\tNeue Teile\t\tJ", "20081201\tNeue Teile\t\tN");
        WriteTextToFile(folder.filePath("update.txt"), withdrawn);
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        QVERIFY(PrepareUpdateDatabase(fixture.config, fixture.dbs));
        fixture.config.Write(keys::InstalledUpdates, {"10"});
        TManager manager(fixture.form);
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);
        manager.InstallAll();
        QCOMPARE(fixture.Installed(), "10");
        prompts.Answer(PromptYes);
        Click(manager, "btnStartUpd");
        QCOMPARE(fixture.Installed(), "9");
        WriteTextToFile(folder.filePath("update.txt"), list);  // the newer one can be had again
        TManager(fixture.form).InstallAll();
        QCOMPARE(fixture.Installed(), "9 10");
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4713");
        const QStringList texts = prompts.TakeTexts();
        QCOMPARE(texts.size(), 2);
        QVERIFY(texts[0].contains(": 9."));

        // Other kinds and catalogues don't count.
        WriteInstalledUpdates(fixture.config, {{"99"}, {"11"}});
        TArvUpdates updates;
        updates.Folder = folder.path();
        updates.LoadFromFile();
        QVERIFY(!LeaveOutOlder(fixture.dbs, updates, {updates.GetItem(0)}).isEmpty());
    }

    void UpdatesThatWereLeftOutDontUndoThoseAfterThem()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        const TChosenUpdate last = fixture.MakeUpdate("11", [](TArvDbs& rows) {
            rows.InsertRecord(KATALOG, TUpdateFixture::Position("00006", "4712"));
        });
        QVERIFY(RunPython(folder.path(),
                          "import shutil; shutil.make_archive('update_11', 'zip', '" + last.folder + "')"));
        const QByteArray list = ContentOf(folder.filePath("update.txt"));
        WriteTextToFile(folder.filePath("update.txt"),
                        list + "11\t" + fixture.config.GetCatalogIdentifier().toLatin1() + "\t\t\t\tJ\n");
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TManager manager(fixture.form);
        emit manager.Grid().CellClicked({.item = manager.Grid().Items()[1], .column = 0}, {});
        Click(manager, "btnStartUpd");
        QCOMPARE(fixture.Installed(), "10");
        manager.InstallAll();
        QCOMPARE(fixture.Installed(), "9 10 11");
        QCOMPARE(fixture.Pump(), "MOTOR 4711 4712 BEARING 4713 4712");
    }

    // All viewers of a user share the folder of downloads.
    void AnotherViewerKeepsItsDownloads()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        const QString importFolder = fixture.config.GetUserDataDir() + "/Import";
        TManager manager(fixture.form);
        {
            const TFileLock other(importFolder, std::chrono::milliseconds(0));
            TScriptedWindows windows;
            windows.Press(ModalOk);
            windows.Press(ModalOk);
            manager.InstallAll();
            Click(manager, "btn_Checkupdates");
            QCOMPARE(windows.TakeTexts().size(), 2);
            manager.close();
            QVERIFY(SafeFileExists(importFolder + "/update.txt"));
        }
        QCOMPARE(fixture.Installed(), "");
    }

    void WhatAnotherViewerHasInstalledIsNotInstalledAgain()
    {
        TUpdateFixture fixture;
        const QTemporaryDir folder;
        fixture.FillSource(folder.path());
        fixture.config.WriteString("USER\\Update\\Download\\Http\\URL", "file://" + folder.path());
        TManager manager(fixture.form);
        TManager other(fixture.form);
        other.InstallAll();
        QCOMPARE(fixture.Installed(), "9 10");
        TScriptedWindows windows;
        windows.Press(ModalOk);
        manager.InstallAll();
        QCOMPARE(windows.TakeTexts(), QStringList("!!Bitte wählen Sie eine Aktualisierung aus"));
        QVERIFY(!manager.Result().hasImported);
        Click(manager, "btn_Checkupdates");
        QVERIFY(manager.Result().hasImported);  // who is up to date is not reminded again at once
    }

    void PluginsTakePart()
    {
        TPlugins plugins;
        TUpdateFixture fixture;
        TArvSession session = fixture.form.GetSession();
        session.plugins = &plugins;
        TArvForm form(session, nullptr);
        const TTestWebServer server;
        fixture.FillSource(server.folder.path());
        UseServer(fixture, server, wpHttp);
        TManager manager(form);
        QCOMPARE(manager.Grid().RowCount(), 0);  // the user isn't logged in yet
        plugins.state = "Done";
        Click(manager, "btn_Checkupdates");
        manager.InstallAll();
        QCOMPARE(plugins.calls.join(u' '), "2 2 DlgCookies=user=anna DlgState=Done");
        const QByteArray log = ContentOf(fixture.config.GetUserDataDir() + "/Import/update.log");
        QVERIFY(log.contains("before 9\r\nbefore 10\r\n") && log.contains("after 9\r\nafter 10\r\n"));

        // Knowledge is all theirs. It takes no part in the order of the others, and has no archive.
        plugins.calls.clear();
        fixture.config.Write(keys::AllUpdatesInOrder, true);
        fixture.config.Write(keys::InstalledUpdates, {"9"});
        QByteArray list = ContentOf(server.folder.filePath("update.txt"));
        WriteTextToFile(server.folder.filePath("update.txt"),
                        list + "1\t" + fixture.config.GetCatalogIdentifier().toLatin1() + "\t\t\t\tJ\tK\n");
        Click(manager, "btn_Checkupdates");
        plugins.onImport = [&] { Click(manager, "BtnBreak"); };
        Click(manager, "btnStartUpd");
        QCOMPARE(plugins.calls.count("3"), 0);  // the user has cancelled all of it
        plugins.onImport = {};
        for (int run = 0; run < 2; ++run)  // after the first, nothing else is left to install
            Click(manager, "btnStartUpd");
        QCOMPARE(fixture.Installed(), "9 10");
        QCOMPARE(plugins.calls.count("3"), 2);

        // Alone it is synchronised at once.
        plugins.calls.clear();
        WriteTextToFile(server.folder.filePath("update.txt"),
                        "Nr\n1\t" + fixture.config.GetCatalogIdentifier().toLatin1() + "\t\t\t\tJ\tK\n");
        Click(manager, "btn_Checkupdates");
        QCOMPARE(plugins.calls.last(), "3");
    }

    void AnUnknownServerNeedsTheUsersYes()
    {
        TUpdateFixture fixture;
        const TTestWebServer server("https");
        fixture.FillSource(server.folder.path());
        UseServer(fixture, server, wpHttp, "https://127.0.0.1:%1/");
        TScriptedWindows windows;
        windows.Press(ModalNo);
        windows.Press(ModalOk);
        TManager manager(fixture.form);
        const QStringList texts = windows.TakeTexts();
        QVERIFY(texts.value(0).contains("!!Aussteller: Pumpenwerk"));
        QVERIFY(texts.value(1).startsWith("!!Fehler-Statuscode: -1 "));  // not that there are no updates
        QCOMPARE(manager.Grid().RowCount(), 0);
        windows.Press(ModalYes);
        Click(manager, "btn_Checkupdates");
        QCOMPARE(manager.Grid().RowCount(), 2);
        manager.InstallAll();  // from the same server
        QCOMPARE(windows.TakeTexts().size(), 1);
        QCOMPARE(fixture.Installed(), "9 10");
    }

    void ALoginPageIsNoEmptyList()
    {
        TUpdateFixture fixture;
        const TTestWebServer server;
        WriteTextToFile(server.folder.filePath("update.txt"), "<!DOCTYPE html>\n<title>Login</title>\n");
        UseServer(fixture, server, wpHttp);
        TScriptedWindows windows;
        windows.Press(ModalOk);
        TManager manager(fixture.form);
        QVERIFY(windows.TakeTexts().value(0).startsWith("!!Statt http://127.0.0.1"));
        QCOMPARE(manager.Grid().RowCount(), 0);
        QVERIFY(!ControlOf<QPushButton>(manager, "btnStartUpd").isEnabled());
    }

    void TheConnectionKeepsWhatTheUserTypes()
    {
        TUpdateFixture fixture;
        TConnectionConfig source;
        source.Load(fixture.config, keys::UpdateSource, umDownload);
        QCOMPARE(source.FtpUserId + source.FtpPort, "anonymous21");
        QVERIFY(source.GetWithCert());
        fixture.config.WriteString("USER\\Update\\Download\\File\\Folder", "Updates");
        {
            TFormConnectionCfg dialog(fixture.form, {.section = keys::UpdateSource});
            ControlOf<QTabWidget>(dialog, "PC_Protocol").setCurrentIndex(wpFtp);
            ControlOf<QLineEdit>(dialog, "Ed_FtpPass").setText("geheim");
            ControlOf<QCheckBox>(dialog, "cb_withCert").setChecked(false);
            Click(dialog, "Btn_Save");
        }
        source.Load(fixture.config, keys::UpdateSource, umDownload);
        QCOMPARE(source.Protocol, wpFtp);
        QCOMPARE(source.FtpPassword, "geheim");
        QVERIFY(!source.GetWithCert());
        QCOMPARE(fixture.config.ReadString("USER\\Update\\Download\\File\\Folder"), "Updates");
        QCOMPARE(source.FileFolder, fixture.config.ExpandProjectPath("Updates"));
        QVERIFY(!fixture.config.ReadString("USER\\Update\\Download\\Ftp\\Password").contains("geheim"));
        QVERIFY(!fixture.config.KeyExists("USER\\Update\\Download\\Ftp\\UserId"));  // nobody has typed it

        source.FtpServer = "mine";
        source.SaveAsCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        TConnectionConfig own;
        own.LoadWithCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        QCOMPARE(own.FtpServer, "mine");
        fixture.config.WriteString("USER\\Update\\Download\\Ftp\\Server", "that of a new catalogue");
        own.LoadWithCdOriginal(fixture.config, keys::UpdateSource, umDownload, "USER\\Own");
        QCOMPARE(own.FtpServer, "that of a new catalogue");
    }

    void ALoginMovesFromTheAddressToItsFields()
    {
        TUpdateFixture fixture;
        const auto type = [&](const QString& edit, const QString& address) {
            TFormConnectionCfg dialog(fixture.form, {.section = keys::UpdateSource});
            ControlOf<QLineEdit>(dialog, edit).setText(address);
            Click(dialog, "Btn_Save");
            return ControlOf<QLineEdit>(dialog, edit).text();
        };
        QCOMPARE(type("ed_BasisUrl", "https://jan:geheim@a.example/b@c"), "https://a.example/b@c");
        QCOMPARE(type("ed_Ftpserver", "ftp://jan@a.example:ge%2Fh:eim@b.example:21/up"),
                 "ftp://b.example:21/up");
        QCOMPARE(type("ed_Ftpserver", "other:secret@b.example"), "b.example");  // the fields have a login
        TConnectionConfig source;
        source.Load(fixture.config, keys::UpdateSource, umDownload);
        QCOMPARE(source.HttpUserId + u' ' + source.HttpPassword, "jan geheim");
        QCOMPARE(source.FtpUserId + u' ' + source.FtpPassword, "jan@a.example ge/h:eim");
    }

    void ATransferShowsAmountAndSourceAndCanBeCancelled()
    {
        TTestSession session;
        TNqInternetCopyDlg dialog(session.form);
        const auto text = [&](const QString& name) { return ControlOf<QLabel>(dialog, name).text(); };
        dialog.StartFile(umDownload);
        dialog.SetFileName("http://updates.example/pump/update_12.zip");
        dialog.ShowProgress(512, 5'000'000, 2048);
        QCOMPARE(text("LabelFileName"), "update_12.zip !!wird geladen von updates.example");
        QCOMPARE(text("SizeLabel"), "512.00 Byte !!von 5.00 MB");
        QCOMPARE(text("RateLabel"), "2.05 kB/sec");

        QTest::qWait(600);
        for (const int bytes : {600'000, 600'000})  // the second report brings nothing new
            dialog.ReportProgress(bytes, 5'000'000);
        QTRY_VERIFY(text("SizeLabel").startsWith("600.00 kB"));
        QVERIFY2(text("RateLabel").endsWith("kB/sec"), qPrintable(text("RateLabel")));

        bool isCancelled = false;
        dialog.OnCancelClick = [&] { isCancelled = true; };
        dialog.ShowNow();
        QTest::keyClick(&dialog, Qt::Key_Escape);
        QVERIFY(isCancelled);
    }

    void AnUploadShowsItsFile()
    {
        TTestSession session;
        const TTestWebServer server;
        const QTemporaryDir folder;
        WriteTextToFile(folder.filePath("order.xml"), "<order/>");
        TNqWebClient client(&session.form);
        client.ConnectionConfig.SetDirection(umUpload);
        client.ConnectionConfig.HttpUrl = QString("http://127.0.0.1:%1/in").arg(server.port);
        client.ConnectionConfig.HttpUserId = server.user;
        client.ConnectionConfig.HttpPassword = server.password;
        client.TargetFolder = folder.path();
        client.AddJob("order.xml");
        QString shown;
        client.OnProgress = [&](bool&, qint64, qint64, const QString&) {
            for (const QWidget* window : QApplication::topLevelWidgets())
                if (const auto* dialog = qobject_cast<const TNqInternetCopyDlg*>(window);
                    dialog && dialog->isModal())
                    shown = ControlOf<QLabel>(*dialog, "LabelFileName").text();
        };
        client.Execute();
        QVERIFY(!client.HasError());
        QCOMPARE(shown, QString("order.xml !!wird gesendet an 127.0.0.1:%1").arg(server.port));
        QCOMPARE(ContentOf(server.folder.filePath("uploaded order.xml")), "<order/>");
    }

    void AddressesAreTakenAsPeopleTypeThem()
    {
        TNqWebClient client;
        for (const QString& typed : QStringList{" http://a.example/b/", "a.example/b/update.txt"}) {
            client.ConnectionConfig.HttpUrl = typed;
            client.AddJob("update.txt");
            QCOMPARE(client.Items.back().URL, "http://a.example/b/update.txt");
        }
        client.Protocol = wpFtp;
        client.ConnectionConfig.FtpServer = "ftp://a.example:2121/up/ ";
        client.AddJob("update.txt");
        QCOMPARE(client.Items.back().FTPHost, "a.example");
        QCOMPARE(client.Items.back().FTPPort, 2121);
        client.Protocol = wpFile;
        client.ConnectionConfig.FileFolder = "/a/b/update.txt";
        client.AddJob("update.txt");
        QCOMPARE(client.Items.back().URL, "/a/b/update.txt");
    }

    void TheReminderOffersAResetOnlyWhereItMay()
    {
        TTestSession session;
        const auto choice = [&](bool mayReset) {
            TfrmAskForUpdatesDlg dialog(session.form, mayReset);
            ControlOf<QCheckBox>(dialog, "Cb_ResetTimeSlice").setChecked(true);
            return dialog.Choice();
        };
        QCOMPARE(choice(true), TUpdateAnswer::ResetSchedule);
        QCOMPARE(choice(false), TUpdateAnswer::UpdateNow);
    }

    void TheListBeginsAtTheFirstNewUpdate_data()
    {
        // number, data or prices, month, and that of the list that it corrects
        QTest::addColumn<QStringList>("updates");
        QTest::addColumn<QStringList>("installed");
        QTest::addColumn<int>("first");
        QTest::addColumn<QStringList>("olderThanCatalogue");
        const QStringList mixed = {"1D01", "2P02", "3D03", "4P04", "5D05", "6D06", "7D07"};
        QTest::newRow("none is installed") << mixed << QStringList() << 0 << QStringList();
        QTest::newRow("older ones were left out")
            << mixed << QStringList{"1", "3", "5"} << 5 << QStringList();
        QTest::newRow("no new one") << mixed << QStringList{"1", "3", "4", "5", "6", "7"} << 1
                                    << QStringList();
        QTest::newRow("the edition is newer")
            << mixed << QStringList() << 4 << QStringList{"1", "2", "3", "4"};
        QTest::newRow("prices are dated ahead") << QStringList{"1D01", "2P12", "3D02", "4D03", "5D04", "6P12"}
                                                << QStringList{"1", "2"} << 2 << QStringList();
        QTest::newRow("a price list for each country")
            << QStringList{"1P01", "2P01", "3P01", "4P04", "5P04", "6P04"} << QStringList("2") << 3
            << QStringList();
        QTest::newRow("a correction is dated before its list")
            << QStringList{"1P01", "2P01", "3P04", "4P0304", "5P01", "6P01"} << QStringList("3") << 3
            << QStringList();
    }
    void TheListBeginsAtTheFirstNewUpdate()
    {
        QFETCH(QStringList, updates);
        QFETCH(QStringList, installed);
        QFETCH(int, first);
        QFETCH(QStringList, olderThanCatalogue);
        const TUpdateFixture fixture;
        TArvConfig& config = fixture.form.GetConfig();
        TInstalledUpdates ofEachKind;
        QList<TArvUpdateItem> older;
        TArvUpdates list;
        for (const QString& update : updates) {
            const bool isPriceList = update[1] == u'P';
            list.Items.push_back({.Number = update.left(1),
                                  .CdId = config.GetCatalogIdentifier(),
                                  .Date = QDateTime::fromString("2027" + update.mid(2, 2), "yyyyMM"),
                                  .Available = true,
                                  .Kind = isPriceList ? TUpdateKind::Prices : TUpdateKind::Data,
                                  .dateOfCorrected = QDate::fromString("2027" + update.mid(4), "yyyyMM")});
            if (installed.contains(update.left(1)))
                ofEachKind.Of(isPriceList) += update.left(1);
            if (olderThanCatalogue.contains(update.left(1)))
                older += list.Items.back();
        }
        WriteInstalledUpdates(config, ofEachKind);
        TUpdateGrid grid;
        grid.resize(600, 110);
        grid.show();
        config.Write(keys::AllUpdatesInOrder, true);
        grid.ShowUpdates(list, config, older);
        QVERIFY(grid.IsGridItemInView(grid.Row(first)));
        QVERIFY(first == 0 || !grid.IsGridItemInView(grid.Row(first - 1)));
        QCOMPARE(grid.HasNewUpdates(), QByteArray(QTest::currentDataTag()) != "no new one");
        for (const TArvUpdateItem& update : grid.ChosenUpdates())
            QVERIFY(!older.contains(update));
    }
};

ORVANE_TEST(TUpdateManagerTest)
#include "update_manager_test.moc"
