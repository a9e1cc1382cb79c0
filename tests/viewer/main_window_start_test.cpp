/*
 * Starts the viewer on small projects made for the purpose, often damaged or changed beforehand,
 * and checks whether it starts, what it tells the user and what it leaves on disk. A test sets up
 * its project through the config and the database, then hands its option or file to a viewer.
 * Where a message or dialog is expected, the answers are scripted before it can appear, as a modal
 * window would otherwise hold the test. Later tests go on with the open viewer: closing it,
 * handing links to it, changing the project in the same window or starting again with the settings
 * left behind.
 */
#include "configuration/config_keys.h"
#include "database/database_keys.h"
#include "drivers/folder_use.h"
#include "foundation/files/file_tools.h"
#include "frame/status_bar.h"
#include "interface/forms/component_translation.h"
#include "support/full_disk.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_session.h"
#include "viewer/fake_pages.h"
#include "viewer/start_screen.h"
#include "viewer/test_viewer.h"
#include "viewer/viewer_keys.h"
#include "viewer/viewer_parts.h"

#include <QLineEdit>
#include <QMenu>

namespace {

using TSpoil = std::function<void(TTestProject& project)>;

void AddStructureRow(TArvDbs& dbs, const QString& node, const QString& number, const QString& kind,
                     const QString& target)
{
    // The kind decides which field takes the target. "B" leads to a further node, so TOP with
    // target DEVICE fills S_VKNOTEN; for another kind, such as "K" with PUMP, the target goes to
    // S_KVARI.
    const QString& field = kind == "B" ? STRUKT::S_VKNOTEN : STRUKT::S_KVARI;
    dbs.InsertRecord(
        STRUKT,
        MakeRecord(
            {{STRUKT::S_KNOTEN, node}, {STRUKT::S_LFDNR, number}, {STRUKT::S_TYP, kind}, {field, target}}));
}

}  // namespace

class TMainWindowStartTest : public QObject
{
    Q_OBJECT

private slots:
    void AFailedCheckEndsTheProgramWithOneMessageAndKeepsTheNotes_data()
    {
        // The values below are wrapped in TSpoil because a test value must have exactly the type
        // of its column, and a bare lambda has a type of its own.
        QTest::addColumn<TSpoil>("spoil");
        QTest::addColumn<QString>("text");
        QTest::newRow("no project") << TSpoil([](TTestProject& p) { QFile::remove(p.File()); })
                                    << "Could not open";
        // Written without sealing the project again, so the check sum no longer fits.
        QTest::newRow("seal") << TSpoil([](TTestProject& p) { p.config.WriteString("Security\\X", "y"); })
                              << "Prüfsumme";
        QTest::newRow("driver") << TSpoil([](TTestProject& p) { p.config.Write(keys::DatabaseType, "X"); })
                                << "Treiber";
        QTest::newRow("no data") << TSpoil([](TTestProject& p) {
            QFile::remove(p.folder.filePath("Data/KATALOG.adt"));
        }) << "fehlen";
        // The local folder holds complete data, yet the start has to fail and name the share that
        // cannot be reached.
        QTest::newRow("share away") << TSpoil([](TTestProject& p) {
            p.config.Write(keys::AdsTableLocalFolder, p.folder.filePath("Data"));
            p.config.Write(keys::AdsTableDataFolder, "/srv/away/Data");
        }) << "/srv/away/Data ist nicht zu erreichen";
    }

    void AFailedCheckEndsTheProgramWithOneMessageAndKeepsTheNotes()
    {
        QFETCH(TSpoil, spoil);
        QFETCH(QString, text);
        TTestProject project;
        project.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "keep me"}}));
        // Taken while the project is still whole, as one of the cases removes its file.
        const QString option = project.Option();
        spoil(project);

        TScriptedWindows windows;
        windows.Press(ModalOk);
        QVERIFY(!TTestViewer({option}).Start());
        // Joins whatever was told, so a failed check prints the complete text.
        const QString told = windows.TakeTexts().join(u' ');
        QVERIFY2(told.contains(text), qPrintable(told));
        // The note made before the damage must still be there: a start that fails may not replace
        // or empty the user's table.
        QCOMPARE(project.dbs.GetTableRecordCount(NOTIZ), 1);
    }

    void NothingIsMadeWhereTheDataAreAway()
    {
        // Tried once with the data folder missing and once with an empty folder in its place, as a
        // mount point looks when nothing is mounted on it.
        for (const bool isMountPoint : {false, true}) {
            TTestProject project;
            project.config.Write(keys::InstallationTime, "20261201120000000");  // looks for earlier editions
            project.dbs.InsertRecord(NOTIZ, MakeRecord({{NOTIZ::N_TEXT, "keep me"}}));
            // Closes the tables before their folder is renamed.
            project.dbs.SetConnected(false);
            const QString data = project.folder.filePath("Data");
            QVERIFY(QDir().rename(data, data + ".away"));
            QVERIFY(!isMountPoint || QDir().mkdir(data));
            // Starts twice, because something made by the first attempt could pass for data in the
            // second.
            for (int start = 1; start <= 2; ++start) {
                TScriptedWindows windows;
                windows.Press(ModalOk);
                QVERIFY(!TTestViewer({project.Option()}).Start());
                QVERIFY(windows.TakeTexts().join(u' ').contains("nicht zu erreichen"));
                // isEmpty also holds for a folder that does not exist, so the second half checks
                // that the folder is there exactly when it was before.
                QVERIFY(QDir(data).isEmpty() && QFileInfo::exists(data) == isMountPoint);
            }
            // The empty folder must go first, as renaming does not replace an existing one.
            QVERIFY(!isMountPoint || QDir().rmdir(data));
            QVERIFY(QDir().rename(data + ".away", data));
            TTestViewer viewer({project.Option()});
            QVERIFY(viewer.Start());
            // With the data back, the viewer finds the old note and not a table made anew.
            QCOMPARE(viewer.objects.dbs.GetTableRecordCount(NOTIZ), 1);
        }
    }

    void ARunningInstallationIsToldBeforeTheStartScreenWaits()
    {
        TTestProject project;
        // The project must let go of its data before the installer can have the folder for itself.
        project.dbs.SetConnected(false);
        // Holds the folder until the test returns, so the wait in Start cannot end by itself; the
        // scripted cancel ends it.
        const TFolderUse installer(project.folder.filePath("Data"), TFolderUse::Exclusive);
        TTestViewer viewer({project.Option()});
        TScriptedPrompts prompts;
        prompts.CancelProgressAfter(1);
        QVERIFY(!viewer.window.Start());
        // The first text has to be the message about the installation, ahead of what the wait
        // shows.
        QCOMPARE(prompts.TakeTexts().value(0), "!!Der Katalog wird gerade installiert");
    }

    void AVariantCannotTakeThePasswordAway()
    {
        TTestProject project;
        project.config.WriteEncryptedString(keys::CataloguePassword, "Geheim", 1);
        // Seals the project with its password; the variant is added after that.
        project.Seal();
        project.config.AddVariant("Open");
        // From here on, writing goes to the variant, which sets an empty password over that of the
        // project.
        project.config.EditVariant = "Open";
        project.config.WriteEncryptedString(keys::CataloguePassword, "", 1);

        TScriptedWindows windows;
        // Closes the question for the password. That Start then fails shows that the variant did
        // not do away with the question.
        windows.Answer([](QWidget& dialog) { dialog.close(); });
        QVERIFY(!TTestViewer({project.Option(), "-CONFIG:Open"}).Start());
        // Typed with a small first letter where the stored one is a capital: case does not matter.
        windows.Type("geheim");
        QVERIFY(TTestViewer({project.Option()}).Start());
    }

    void ClosingTheStartScreenEndsTheProgram()
    {
        TTestProject project;
        TViewerObjects objects;
        TMainWindow window(objects.Session(), ReadStartOptions({"arv", project.Option()}), {});
        QSignalSpy ended(&window, &TMainWindow::Ended);
        // Returns true while the start screen is still up; how the start went is told later by
        // Ended.
        QVERIFY(window.Start());
        // Set before the wait below, whose message loop lets it fire. It finds the start screen
        // among the window's own forms and closes it as a user would.
        QTimer::singleShot(100, &window, [&] {
            for (TNqForm* form : window.OwnedForms())
                if (qobject_cast<TArvStartBild*>(form))
                    form->close();
        });
        QVERIFY(ended.wait(60'000));
        // Ended carries false for a start that was broken off, and the database must be closed by
        // then.
        QCOMPARE(ended.first().first(), false);
        QVERIFY(!objects.dbs.IsConnected());
    }

    void OnlyAnOpenViewerOfTheCatalogueTakesLinks()
    {
        TTestProject project;
        project.config.Write(keys::AboutBoxAtClosing, true);
        TTestViewer viewer({project.Option()});
        QVERIFY(viewer.Start());
        TScriptedWindows windows;
        // The name to send to is made from the project file, so viewers of different catalogues do
        // not get each other's links. The wait for an answer is limited to one second.
        const auto handOver = [&](const QString& projectFile) {
            return SendToOldestListener(HandOverNameOf(projectFile), {}, std::chrono::seconds(1));
        };
        const QString file = project.config.GetProjectFileName();
        QCOMPARE(handOver(file), TDelivery::NoAnswer);  // it is busy with this
        // Any other existing file will do here: its name has no listener, which is a different
        // result from a listener that does not answer.
        QCOMPARE(handOver(QCoreApplication::applicationFilePath()), TDelivery::NobodyListens);
        // The about box appears while the window is closing. By then the viewer must have stopped
        // listening, or a link would go to a program that is about to end.
        windows.Answer([&](QWidget& aboutBox) {
            QCOMPARE(handOver(file), TDelivery::NobodyListens);
            aboutBox.close();
        });
        viewer.window.close();
    }

    void AnOrderThatCannotBeStoredLetsTheUserStay()
    {
        TTestProject project;
        TTestViewer viewer({project.Option()}, RegisterViewerParts());
        QVERIFY(viewer.Start());
        TScriptedWindows windows;
        // Typed before the disk is full, so that closing has an unsaved order to store.
        ControlOf<QLineEdit>(viewer.window, BEST_H::B_BETREFF).insert("Pumpe 1");
        const TFullDisk fullDisk(0);
        windows.Press(ModalOk);
        // The message is confirmed, but the window must refuse to close, and the order has to stay
        // in view with its text not yet stored.
        QVERIFY(!viewer.window.close());
        QVERIFY(ControlOf<QComboBox>(viewer.window, "cbxOrders").isVisible());
    }

    void AMissingPriceFileIsNamed()
    {
        TTestProject project;
        project.config.Write(keys::WithPrices, true);
        TTestViewer viewer({project.Option(), "-PRICEFILE:/missing.txt"}, RegisterViewerParts());
        TScriptedWindows windows;
        windows.Press(ModalOk);
        // A missing price file does not stop the start; it is merely told.
        QVERIFY(viewer.Start());
        QStringList texts;
        // The message may come after Start has returned, so the texts are collected at each try
        // until there is one.
        QTRY_VERIFY(!(texts += windows.TakeTexts()).isEmpty());
        QVERIFY(texts[0].endsWith(" /missing.txt"));
    }

    // Only the user's files are installed, with the prices among them.
    void AnotherEditionInThePlaceOfTheCatalogueIsTold()
    {
        // The installed edition lies first below and then above that of the data. So the first
        // case has to speak of newer data, the second of an older edition in their place.
        const std::pair<QString, QString> cases[] = {{"1-20200101120000-x", "ist neuer als"},
                                                     {"1-20990101120000-x", "durch eine ältere Ausgabe"}};
        for (const auto& [installed, text] : cases) {
            TTestProject project;
            const QTemporaryDir share;
            // Moves the data out of the project, which then reaches them through the data folder
            // set below.
            QVERIFY(QDir().rename(project.folder.filePath("Data"), share.filePath("Data")));
            project.config.Write(keys::AdsTableDataFolder, share.filePath("Data"));
            project.config.Write(keys::CatalogueEdition, installed);
            project.config.Write(keys::WithPrices, true);
            TScriptedWindows windows;
            windows.Press(ModalOk);
            TTestViewer viewer({project.Option()});
            QVERIFY(viewer.Start());
            const QString told = windows.TakeTexts().join(u' ');
            QVERIFY2(told.contains(text), qPrintable(told));
        }
    }

    void APlainFileThatCannotBeWrittenLeavesTheSettingsToTheUsersFile()
    {
        // An administrator could write to a read-only file all the same, and the second half would
        // test nothing.
        KeepOrdinaryRights();
        TTestProject project;
        const auto languageAfterChoosing = [&](const QString& code) {
            // Passes the plain file instead of the project's option, so its settings belong in
            // that file as long as it can be written.
            TTestViewer viewer({project.File()});
            viewer.Start();
            viewer.objects.config.SetDocumentLanguage(code);
            return viewer.objects.config.GetDocumentLanguage();
        };
        QCOMPARE(languageAfterChoosing("EN"), "EN");
        // The file took the first choice itself, so no file of the user's was needed.
        QVERIFY(!SafeFileExists(project.config.Storage().GetUserConfigDir() + "/OvtUser.cfg"));
        QFile::setPermissions(project.File(), QFile::ReadOwner);
        // The file now refuses to be written, but the choice must still hold.
        QCOMPARE(languageAfterChoosing("DE"), "DE");
    }

    void TheFirstStartFromAMediumSpeaksTheLanguageOfTheInstallation()
    {
        TTestProject project;
        project.config.Write(keys::CdStart, true);
        project.config.Write(keys::InstallViewerLanguage, "FR");
        TTestViewer viewer({project.Option()});
        QVERIFY(viewer.Start());
        QCOMPARE(QLineEdit::tr("&Copy").remove(u'&'), "Copier");  // Qt's own texts too
        // Stays valid across the change of language, which has to keep the same status bar.
        const auto& status = ControlOf<TStatusBar>(viewer.window);
        viewer.window.ShowStatusText("Ajouté");
        QCOMPARE(status.PanelText(viewer.window.DefaultStatusPanel), "Ajouté");
        // A status text cannot be translated afterwards, so the French one has to vanish with the
        // change instead of staying on.
        viewer.objects.config.SetViewerLanguage("DE");
        ChangeInterfaceLanguage("DE");
        QCOMPARE(status.PanelText(viewer.window.DefaultStatusPanel), "");
    }

    void TheProjectDialogComesBackAfterAFailure()
    {
        TTestProject good, withoutDriver;
        withoutDriver.config.Write(keys::DatabaseType, "X");
        TScriptedWindows windows;
        // The answers are used up in this order: the project without a driver, the message about
        // it, and then the good project in the dialog that comes back. All this happens within a
        // single Start.
        windows.Choose(withoutDriver.File());
        windows.Press(ModalOk);
        windows.Choose(good.File());
        TTestViewer viewer({"-OPENCONFIG"});
        QVERIFY(viewer.Start());
        QCOMPARE(viewer.objects.config.GetProjectFileName(), good.File());
    }

    void AnotherProjectHasNothingOfTheFirst()
    {
        TTestProject first, second, update;
        first.config.Write(keys::AlwaysShowProjectMenu, true);
        // The first project gets what must not carry over: kiosk mode, an update, a filter and,
        // through its link, a history.
        first.config.Write(keys::Kiosk, true);
        first.config.Write(keys::WithUpdates, true);
        first.config.Write(keys::UserWantsUpdates, true);
        first.config.Write(keys::UpdateIsNew, false);
        first.HideRows(KATALOG, KATALOG::K_MATNR, {"4711"});
        // The file is copied out of its folder below, so it has to name its data by a full path.
        update.config.WriteString(keys::AdsTableDataFolder.key, ToStoredPath(update.folder.filePath("Data")));
        // Copying a file does not make the folder for it.
        QDir().mkpath(first.config.GetUserDataDir());
        QVERIFY(QFile::copy(update.File(), first.config.GetUserDataDir() + "/Arv_up.nqk"));
        // Leaves the second project with one page, so a page left over from the first would show
        // in the count.
        second.config.Write(keys::WithDocuments, false);

        TTestViewer viewer({first.Option(), "-LINK:MOTOR"}, FakePages());
        QVERIFY(viewer.Start());
        // The viewer has a database object of its own, so the filter set up in the project's must
        // be handed over.
        viewer.objects.dbs.GetFilter() = first.dbs.GetFilter();
        QVERIFY(viewer.objects.dbs.IsUpdateDataBaseActive() && viewer.objects.dbs.IsFilterActive());
        // The link from the command line is carried out after the start; without this wait there
        // might be no history to lose.
        QTRY_VERIFY(viewer.window.CanGoBack());

        TScriptedWindows windows;
        windows.Choose(second.File());
        viewer.Action("ProjektOeffnen").trigger();
        // Lets the messages run in which the project is changed, and with them whatever the first
        // one may have left waiting.
        QTest::qWait(150);
        QVERIFY(viewer.window.IsStarted() && !viewer.window.CanGoBack());
        QVERIFY(!viewer.objects.dbs.IsUpdateDataBaseActive() && !viewer.objects.dbs.IsFilterActive());
        QCOMPARE(viewer.window.UserPageCount(), 1);
        // The frame must be back, as the second project is not in kiosk mode.
        QVERIFY(viewer.window.isVisible() && !viewer.window.windowFlags().testFlag(Qt::FramelessWindowHint));
        QCOMPARE(viewer.window.findChild<QMenu*>("MenueAnsicht")->actions().size(), 3);
    }

    void ASingleDeviceOpensWithoutAQuestion()
    {
        TTestProject project;
        project.config.Write(keys::StructureRoot, "TOP");
        // The root has this one device, so the viewer goes straight into it and offers no choice
        // of machine.
        AddStructureRow(project.dbs, "TOP", "00001", "B", "DEVICE");
        // MOTOR is inserted before PUMP but has the higher number, so it belongs on page 1. The
        // row of kind X adds no page, which leaves two.
        AddStructureRow(project.dbs, "DEVICE", "00002", "K", "MOTOR");
        AddStructureRow(project.dbs, "DEVICE", "00001", "K", "PUMP");
        AddStructureRow(project.dbs, "DEVICE", "00003", "X", "");
        AddStructureRow(project.dbs, "OTHER", "00001", "D", "BOOK");

        TTestViewer viewer({project.Option()}, FakePages());
        QVERIFY(viewer.Start());
        TMainWindow& window = viewer.window;
        QCOMPARE(window.UserPageCount(), 2);
        QVERIFY(!viewer.Action("Maschinenauswahl1").isVisible());
        QVERIFY(window.RunLinkCommand("E\tMOTOR2", false));
        QCOMPARE(window.ActiveView(), window.UserPageForm(1));

        // An unknown node is refused; OTHER then replaces the pages by its own, here the documents
        // with BOOK as root. Places in the old pages no longer exist, so the history must be
        // empty.
        QVERIFY(!window.RunLinkCommand("S\tUNKNOWN", false));
        QVERIFY(window.RunLinkCommand("S\tOTHER", false));
        QCOMPARE(static_cast<TFakeDocuments*>(window.ActiveView())->root.number, "BOOK");
        QVERIFY(window.IsStarted() && !window.CanGoBack());
    }

    void AStartLeavesTheProgramsVersionInTheUsersFile()
    {
        TTestProject project;
        TTestViewer viewer({project.Option()});
        QVERIFY(viewer.Start());
        // Reads the file through a second object while the viewer is still open, so the version
        // must have been written at the start and not just kept in memory.
        const TArvConfigXMLFast userFile(viewer.objects.config.GetUserFileName());
        QCOMPARE(userFile.ReadAttribute({}, "ProgVersion"), GetFileVersion({}));
    }

    void TheUsersSettingsAreSavedAtTheEndButNotAfterAFailedStart()
    {
        TTestProject project;
        // Returns the width that a start finds, or -1 if it fails, and sets a new one. The viewer
        // is destroyed on return, which is when the settings are saved.
        const auto treeWidth = [&](int newWidth) {
            TTestViewer viewer({project.Option()});
            const int width =
                viewer.Start() ? viewer.objects.userSettings.GetInt(TArvUserSettings::PixelTree) : -1;
            viewer.objects.userSettings.SetInt(TArvUserSettings::PixelTree, newWidth);
            return width;
        };
        treeWidth(333);
        project.config.Write(keys::DatabaseType, "X");
        TScriptedWindows windows;
        windows.Press(ModalOk);
        // The failed start sets 1 but must not save it, since it never read the user's settings.
        // So the last call finds 333 and not 1.
        QCOMPARE(treeWidth(1), -1);
        project.config.Write(keys::DatabaseType, "ADSTABLE");
        QCOMPARE(treeWidth(2), 333);
    }
};

ORVANE_TEST(TMainWindowStartTest)
#include "main_window_start_test.moc"
