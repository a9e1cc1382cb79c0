/*
 * Runs the viewer end to end on copies of the demo project: inside the test through its actions
 * and dialogs, and as a process of its own. The tests cover a change of language and project,
 * tables with a password, and data on a server that goes down and comes back. Answers to dialogs
 * are queued before the step that opens them, in the order in which they will be needed. Within a
 * test each step builds on the state the previous ones left.
 */
#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "drivers/folder_use.h"
#include "drivers/refused_login.h"
#include "drivers/table_password.h"
#include "interface/grid/string_grid.h"
#include "search/search_page.h"
#include "search/search_panel.h"
#include "support/demo_copy.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_server.h"
#include "support/test_session.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_parts.h"

#include <QMenu>
#include <QProcess>
#include <QRadioButton>
#include <QSignalSpy>

// The first two tests share m_demo. The other two take copies of their own, because they put a
// password on the tables or delete the table folder.
class TDemoStartTest : public QObject
{
    Q_OBJECT

    TDemoCopy m_demo;

private slots:
    void AUserPicksADeviceALanguageAndAnotherProject()
    {
        TScriptedWindows windows;
        windows.Answer([](QWidget& selection) {
            auto& tree = ControlOf<TNqStringGrid>(selection);
            for (const Qt::Key key : {Qt::Key_Home, Qt::Key_Right, Qt::Key_Down, Qt::Key_Return})
                QTest::keyClick(&tree, key);
        });
        const QString devices = "-STARTCONFIG:" + m_demo.ProjectFile("geraete.nqk");
        {
            // The inner block ends this viewer before the last lines of the test start another on
            // the same project.
            TTestViewer viewer({devices}, RegisterViewerParts());
            QVERIFY(viewer.Start());
            TMainWindow& window = viewer.window;
            const QString germanTitle = window.windowTitle();
            const auto* page = qobject_cast<TCataloguePage*>(window.ActiveView());
            QVERIFY(page);
            QCOMPARE(page->GetRoot().number, "4101-0000");
            viewer.Action("Suche1").trigger();
            const auto& search = ControlOf<TFormStdSucheUndPdf>(window).Pane(TFormStdSucheUndPdf::Parts);
            QVERIFY(!search.panel->GetEntries().isEmpty());

            // Moves the catalogue page away from its root, so that the check after the dialog can
            // tell a kept position from a fresh start.
            QVERIFY(window.RunLinkCommand("E\t4110-0000\tA", false));
            windows.Answer([](QWidget& reset) { Click(reset, "btnOk"); });
            viewer.Action("Menu_BestAdrUpdate").trigger();
            QCOMPARE(page->GetShownAssembly().number, "4110-0000");
            QCOMPARE(static_cast<TCataloguePage*>(window.UserPageForm(1))->GetShownAssembly().number,
                     "7000-0000");

            // Closing the selection without a choice must keep the running session: the very same
            // page object stays active and visible.
            windows.Answer([](QWidget& selection) { selection.close(); });
            viewer.Action("Maschinenauswahl1").trigger();
            QVERIFY(window.ActiveView() == page && page->isVisible() && window.IsStarted());

            windows.Answer([](QWidget& dialog) {
                // The button is found by its text, and Return then confirms the dialog.
                for (auto* button :
                     ControlOf<QWidget>(dialog, "RadioGroup_Viewer").findChildren<QRadioButton*>())
                    if (button->text() == "FR")
                        button->click();
                QTest::keyClick(&dialog, Qt::Key_Return);
            });
            Click(window, "Flag");
            // Qt marks the shortcut letter in a menu title with an ampersand, so "&Fichier" has to
            // become "Fichier" before the comparison.
            QCOMPARE(ControlOf<QMenu>(window, "Menu_Datei").title().remove(u'&'), "Fichier");
            QVERIFY(window.windowTitle() != germanTitle);

            windows.Choose(m_demo.ProjectFile("ARV.NQK"));
            viewer.Action("ProjektOeffnen").trigger();
            // The view is fetched anew, since the pointer taken earlier belongs to the previous
            // project.
            QCOMPARE(static_cast<TCataloguePage*>(window.ActiveView())->GetRoot().number, "0");
            QVERIFY(!viewer.Action("Maschinenauswahl1").isVisible());
            QCOMPARE(window.focusWidget(), &ControlOf<QWidget>(*window.ActiveView(), "TreeView"));
            // A search from nullptr yields the first control in tab order, which must be the one
            // that has the focus.
            QCOMPARE(window.FindNextTabControl(nullptr, true), window.focusWidget());
            QVERIFY(window.FindNextTabControl(window.focusWidget(), true));
            QCOMPARE(CurrentLanguage(), "FR");

            // A spy records only signals sent after its construction, so it has to exist before
            // the exit action runs.
            const QSignalSpy ended(&window, &TMainWindow::Ended);
            viewer.Action("Menu_Exit").trigger();
            QCOMPARE(ended.size(), 1);
            QCOMPARE(ended.first().first(), true);
        }
        // With no session to return to, closing the selection makes Start fail.
        windows.Answer([](QWidget& selection) { selection.close(); });
        QVERIFY(!TTestViewer({devices}).Start());
    }

    void TheProgramItselfShowsItsWindowAndEnds()
    {
        const QString picture = m_demo.folder.filePath("window.png");
        QProcess viewer;
        viewer.setProcessChannelMode(QProcess::ForwardedChannels);
        viewer.start(ARV_PROGRAM, {"-STARTCONFIG:" + m_demo.ProjectFile("ARV.NQK"), "-PICTURE:" + picture});
        QVERIFY(viewer.waitForFinished(120'000));
        // The exit code means something only after a normal exit, hence this order.
        QCOMPARE(viewer.exitStatus(), QProcess::NormalExit);
        QCOMPARE(viewer.exitCode(), 0);
        // A missing or unreadable picture loads as a null image of size 0 x 0, so this also proves
        // that the file was written.
        QCOMPARE(QImage(picture).size(), QSize(1280, 800));
    }

    void ACatalogueWithAPasswordOpens()
    {
        const TDemoCopy demo;
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(demo.ProjectFile()));
        ChangeTablePassword(config.Read(keys::AdsTableDataFolder), {}, "geheim");
        const QString project = "-STARTCONFIG:" + demo.ProjectFile();
        // The project must hold the new password before the viewer starts, as the viewer gets
        // nothing but the project file.
        config.WriteEncryptedString(keys::AdsTablePassword, "geheim", 0);
        TTestViewer viewer({project}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        // Opening an assembly shows that the tables can be read, beyond the mere start.
        QVERIFY(viewer.window.RunLinkCommand("E\t4110-0000\tA", false));
        QCOMPARE(static_cast<TCataloguePage*>(viewer.window.ActiveView())->GetShownAssembly().number,
                 "4110-0000");
    }

    void TheProgramRunsOnAServer()
    {
        TTestServer server;
        TOpenDemo demo;
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(demo.ProjectFile()));
        server.AddDatabase(config);
        TArvDbs copy(config);
        copy.Reconnect();
        for (const TArvDataBaseTable& table : config.GetDataBaseDescription()->tables)
            copy.CopyTableFrom(demo.dbs, table.Name());
        // With the local tables gone, whatever the viewer shows must come from the server.
        QVERIFY(QDir(config.Read(keys::AdsTableDataFolder)).removeRecursively());
        const auto noteEditions = [&](const QString& here, const QString& onServer) {
            config.Write(keys::CatalogueEdition, here);
            copy.WriteKeyValue(keys::CatalogueEdition.key, onServer);
        };

        // Equal editions give the separate process nothing to ask about; nobody could answer it
        // there.
        noteEditions("4096-20280101000000", "4096-20280101000000");
        const QString project = "-STARTCONFIG:" + demo.ProjectFile();
        QProcess program;
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        program.start(ARV_PROGRAM, {project, "-PICTURE:" + demo.folder.filePath("window.png")});
        QVERIFY(program.waitForFinished(120'000));
        QVERIFY(program.exitStatus() == QProcess::NormalExit && program.exitCode() == 0);
        // The server's 2027 edition is newer than the 2026 one here, yet older than the 2028 one
        // of the run before, so two messages are due.
        noteEditions("4096-20260101000000", "4096-20270101000000");
        TScriptedWindows windows;
        windows.Press(ModalOk);
        windows.Press(ModalOk);
        TTestViewer viewer({project}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        QCOMPARE(windows.TakeTexts().size(), 2);  // newer than the documents here, and older than before
        const QString folder = QFileInfo(demo.ProjectFile()).path();
        QVERIFY(TFolderUse(folder, TFolderUse::Exclusive).IsRefused());  // nobody uninstalls it meanwhile
        QVERIFY(viewer.window.RunLinkCommand("E\t4110-0000\tA", false));
        QCOMPARE(static_cast<TCataloguePage*>(viewer.window.ActiveView())->GetShownAssembly().number,
                 "4110-0000");

        // The line breaks while an update is installed.
        TArvDbs& dbs = viewer.objects.dbs;
        QVERIFY(PrepareUpdateDatabase(viewer.objects.config, dbs));
        viewer.objects.config.Write(keys::UpdateIsNew, false);
        server.Kill();
        viewer.objects.config.Write(keys::InstalledUpdates, {"1"});
        // Waits with the event loop running, so that the viewer can notice the lost line.
        QTest::qWait(500);
        QVERIFY(!dbs.GetUpdateDataBase());
        server.Start();
        QTRY_VERIFY_WITH_TIMEOUT(dbs.GetUpdateDataBase(), 30'000);

        // Another site brings the next edition.
        TScriptedPrompts prompts;
        // The second connection plays the other site. The edition is noticed with the next link
        // command, which gives up the update database and prompts once.
        copy.WriteKeyValue(keys::CatalogueEdition.key, "4096-20990101000000");
        QVERIFY(viewer.window.RunLinkCommand("E\t4120-0000\tA", false));
        QTRY_VERIFY(!dbs.GetUpdateDataBase());
        QCOMPARE(prompts.TakeTexts().size(), 1);

        // The password changes while a note is written.
        server.Execute("create user technik identified by 'alt'");
        server.Execute("grant all on *.* to technik");
        dbs.LoginAs({"technik", "alt"});
        // A new password leaves open sessions alone, so the user's connections are killed too.
        // Logging in again with the old password then fails, and the queued answer supplies the
        // new one.
        server.Execute("alter user technik identified by 'neu'");
        server.Execute("kill user technik");
        prompts.AnswerLogin({"technik", "neu"});
        QVERIFY_EXCEPTION_THROWN(TArvTransaction(dbs, {NOTIZ}), TConnectionCut);
        QTRY_VERIFY(!IsLoginRefused(dbs));
        QCOMPARE(prompts.TakeTexts().size(), 1);

        // The same transaction succeeds here, so the exception below stems from the move and not
        // from the login before it.
        TArvTransaction(dbs, {NOTIZ}).Commit();
        server.AddDatabase(config);  // the installation has moved there
        QVERIFY_EXCEPTION_THROWN(TArvTransaction(dbs, {NOTIZ}), NqException);
    }
};

// A class with Q_OBJECT in a .cpp file needs its moc output included after the class.
ORVANE_TEST(TDemoStartTest)
#include "demo_start_test.moc"
