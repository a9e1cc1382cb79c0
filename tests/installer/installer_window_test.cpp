// The installer's window, from its first page to its last.
#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/opened_installations.h"
#include "drivers/drivers.h"
#include "drivers/server_settings.h"
#include "drivers/table_password.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/special_folders.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "installer/pages/install_form.h"
#include "installer/pages/result_pages.h"
#include "installer/pages/start_form.h"
#include "installer/setup/autostart.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/install_errors.h"
#include "installer/setup/installer_keys.h"
#include "installer/setup/medium_copy.h"
#include "installer/setup/setup_tools.h"
#include "installer/setup/temporary_copy.h"
#include "installer/test_installation.h"
#include "interface/forms/component_translation.h"
#include "sql/driver_registry.h"
#include "sql/stored_login.h"
#include "support/full_disk.h"
#include "support/ordinary_rights.h"
#include "support/scripted_prompts.h"
#include "support/scripted_windows.h"
#include "support/test_runner.h"
#include "support/test_server.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QTimer>
#include <filesystem>
#include <fstream>

namespace {

// A medium, an empty home for installations and the run that connects them, all within the test's
// process. The run is made from the medium's path, so medium has to be declared before it; it is
// then also destroyed after it.
struct TTestRun
{
    TTestRun()
    {
        if (!FindDriver("ADSTABLE"))
            RegisterDrivers();
        run.OpenConfiguration({"Install"});
        run.config.Write(keys::ForAllUsers, false);  // else the machine's menu gets the shortcuts
    }

    // Not part of the constructor, since some tests first change the configuration or INSTALL.INI,
    // which the parameters are to reflect. The folder is set after reading, so that the suggested
    // one lies in the temporary home and not in the user's real one.
    void Read()
    {
        run.ReadParameters();
        CheckFolder(run.parameters, params::InstDir, home.filePath("Orvane Katalog"));
    }

    // As an administrator does. Where none is named, an installation is renewed in its own.
    void NameFolder(const QString& folder)
    {
        WriteFile(medium.folder.filePath("INSTALL.INI"), "[PATH]\r\nROOT=" + folder.toUtf8() + "\r\n");
    }

    // It tells the editions apart.
    void SetStampOfRows(const QString& stamp,
                        const QStringList& tables = {KATALOG, MAT, SPRACHE, IMAGES, DOKU, PREISE})
    {
        // All rows of the given tables get the same stamp, so no single row can make an edition
        // look newer. The values used here rise with time: 5CD68000 and 5D108000 differ by 0x3A =
        // 58 in their upper half, just as the dates that the tests expect for them, 9 January and
        // 8 March 2025, are 58 days apart.
        TArvDbs dbs(run.config);
        dbs.GetDataBase().Connect({}, false);
        for (const QString& table : tables)
            dbs.GetDataBase().CreateAbfrageSqlString("update " + table + " set t_stamp = '" + stamp + u'\'',
                                                     {});
    }

    // Changes the date of the file but not its rows, which lets a test set the two against each
    // other. The file must be open, else Qt can't set its time.
    void SetDateOfCatalogue(const QDateTime& date) const
    {
        QFile file(medium.folder.filePath("Data/KATALOG.adt"));
        QVERIFY(file.open(QFile::ReadWrite) && file.setFileTime(date, QFile::FileModificationTime));
    }

    TDemoCopy medium;
    QTemporaryDir home;
    TInstallRun run = TInstallRun(medium.folder.path());
};

// The name must be that of a button in the window; the result of the search is used without a
// check.
QPushButton& Button(const TARVInstallForm& window, const QString& name)
{
    return *window.findChild<QPushButton*>(name);
}

// Waits up to 30 seconds with a running event loop, so that a page can finish its analysis and
// enable the button meanwhile. False means that the time has run out.
bool WaitFor(const QPushButton& button)
{
    return QTest::qWaitFor([&] { return button.isVisible() && button.isEnabled(); }, 30000);
}

// With what the pages suggest.
void OpenLastPageBeforeFiles(TARVInstallForm& window)
{
    window.FirstPage();
    window.show();
    QPushButton& next = Button(window, "ProceedBtn");
    // Five clicks lead from the first page to the one that asks for the last consent. Every click
    // waits for the button, because a click on a disabled one would be lost and the count would no
    // longer fit.
    for (int page = 0; page < 5; ++page) {
        QVERIFY(WaitFor(next));
        QTest::mouseClick(&next, Qt::LeftButton);
    }
}

// The sixth click, after the analysis on the last page, begins to copy. The function doesn't wait
// for the end; callers do that with EndsWith, or act in between.
void StartCopying(TARVInstallForm& window)
{
    OpenLastPageBeforeFiles(window);
    QPushButton& next = Button(window, "ProceedBtn");
    QVERIFY(WaitFor(next));
    QTest::mouseClick(&next, Qt::LeftButton);
}

// To the last page of the wizard, with the server that the project names.
void ChooseServer(QWidget& wizard)
{
    // The same button serves for both steps and is looked up once. Between them the type that
    // begins with the server's name is chosen, while the local type may be shown but not be
    // selectable. The name of the database must be filled in without anybody having typed it.
    auto* next = wizard.findChild<QPushButton*>("btnNext");
    QTest::mouseClick(next, Qt::LeftButton);
    for (auto* type : wizard.findChildren<QRadioButton*>()) {
        if (type->text().startsWith(TMySqlSettings::typeName))
            type->click();
        QVERIFY(!type->text().startsWith("ADSTABLE") || !type->isEnabled());
    }
    QTest::mouseClick(next, Qt::LeftButton);
    QVERIFY(!wizard.findChild<QLineEdit*>("edtDatabase")->text().isEmpty());
}

// Polls the type of the current page for up to 60 seconds. A run that ends on another page isn't
// recognised as such but shows as a timeout, so callers must name the page they expect.
template <typename TPage>
bool EndsWith(const TARVInstallForm& window)
{
    return QTest::qWaitFor([&] { return qobject_cast<TPage*>(window.CurrentPage()) != nullptr; }, 60000);
}

// The first answer keeps the page, the second one installs.
void InstallDespiteWarning(TARVInstallForm& window, TScriptedPrompts& prompts)
{
    // An answer must be ready before the click, since the question appears and is answered within
    // click(). After "no" the current page must still be the very same object; after "yes" the
    // installation has to run through to its good end.
    OpenLastPageBeforeFiles(window);
    const TInstBaseForm* page = window.CurrentPage();
    QPushButton& start = Button(window, "ProceedBtn");
    QVERIFY(WaitFor(start));
    prompts.Answer(PromptNo);
    start.click();
    QCOMPARE(window.CurrentPage(), page);
    prompts.Answer(PromptYes);
    start.click();
    QVERIFY(EndsWith<TInstgoodDLg>(window));
}

}  // namespace

// Drives the real window with mouse and keyboard, or the same installation without a window
// through RunUnattended. Questions are answered in advance by scripts, whose recorded texts are
// checked afterwards.
class TInstallerWindowTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Several tests take away the right to write and expect this to have an effect.
        KeepOrdinaryRights();
        qputenv("XDG_DATA_DIRS", "/missing");  // the machine's menus may lead to a newer edition
    }

    // One long story in a single folder: the first installation, then the second window that finds
    // it, then what prevents its renewal. The later parts need the installation that the first
    // part has made.
    void LeadsFromTheFirstPageToTheLast()
    {
        TTestRun test;
        test.Read();
        test.run.parameters.SetFlag(params::CopyMode, true);  // the user had another mode first
        TARVInstallForm window(test.run);
        StartCopying(window);
        QVERIFY(EndsWith<TInstgoodDLg>(window));
        QVERIFY(SafeFileExists(test.run.parameters.InInstallFolder("Arv.nqk")));
        const TArvConfigXML log(test.run.parameters.InstallLogFile());
        QVERIFY(SafeFileExists(log.ReadString("Deinstall\\AppLink")));
        QVERIFY(!Button(window, "ProceedBtn").isVisible());

        // A new window on the same run: this time its last page has an installation to replace and
        // must name it, as the catalogue's name and the folder below it.
        TARVInstallForm again(test.run);
        OpenLastPageBeforeFiles(again);
        QVERIFY(WaitFor(Button(again, "ProceedBtn")));
        QStringList texts;
        for (const QLabel* label : again.CurrentPage()->findChildren<QLabel*>())
            texts += label->text();
        QVERIFY2(texts.contains("Pumpen und Armaturen\n" + test.run.parameters.InstallFolder()),
                 qPrintable(texts.join(u'|')));

        TScriptedPrompts prompts;
        {
            // Holds the lock that a second installer would hold. The block ends its life, as the
            // following runs would otherwise fail for the same reason.
            const TFileLock other(test.run.parameters.InInstallFolder("Install"), {});
            QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
            QVERIFY(prompts.TakeTexts().value(0).contains("gerade installiert"));
        }
        const QString folder = test.run.parameters.InstallFolder();
        // The folder can still be read and entered, so the installation is found, but nothing in
        // it may be replaced.
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner);  // as from a disc
        QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
        QVERIFY(prompts.TakeTexts().value(0).contains("dürfen Sie nicht schreiben"));
        // The rights return at once, since the comparisons below need the folder and the temporary
        // home has to be removable at the end.
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

        // Nobody wants another publisher's catalogue in its place unasked.
        const auto isOther = [&](const QString& identifier, const QString& name) {
            // Changes the medium, not the installation, and then compares the two. The name is
            // written for four languages, so that the result doesn't depend on the one in use. The
            // last call's values stay in the configuration for the steps that follow.
            test.run.config.Write(keys::CatalogIdentifier, identifier);
            for (const QString& language : QStringList{"DE", "EN", "US", "FR"})
                test.run.config.WriteString(ChildKey(keys::InstallationName, language), name);
            return FindInstalledCatalogue(test.run.parameters, test.run.config,
                                          test.run.parameters.InstallFolder())
                .isOther;
        };
        // Years, months, seasons and numbers of editions behind the name must not make another
        // catalogue of it.
        for (const QString& edition : QStringList{"2028", "(07/2028)", "Frühjahr 2028", "Mai 2028",
                                                  "Ausgabe 4", "12. Auflage", "V4", "2. Halbjahr 2028"})
            QVERIFY2(!isOther("DEMO2028", "Pumpen und Armaturen " + edition), qPrintable(edition));
        // 200 is no year, so it belongs to the name and tells two catalogues apart.
        QVERIFY(isOther("DEMO200", "Pumpen und Armaturen 200"));
        // Names that begin with a month or a season, as MAIER with MAI, are still the names of
        // makers. Cutting off such a beginning would make different publishers equal.
        for (const QString& maker : QStringList{"MAIER", "WINTER"})
            QVERIFY2(isOther(maker, "Pumpen und Armaturen"), qPrintable(maker));
        // Here month and year are a real addition: without JUL28 the identifier is DEMO.
        QVERIFY(!isOther("DEMOJUL28", "Pumpen und Armaturen"));
        // Without an identifier the name alone decides, and a year that is joined to it without a
        // blank is recognised too.
        QVERIFY(!isOther({}, "Pumpen und Armaturen"));
        QVERIFY(!isOther({}, "Pumpen und Armaturen2028"));
        QVERIFY(isOther({}, "Gamma"));
        QVERIFY(isOther("GAMMA", "Gamma"));
        // The medium is now called Gamma, from the last comparison, and a script gets a refusal
        // instead of a question.
        QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
        QVERIFY(prompts.TakeTexts().value(0).contains("anderer Katalog"));
        const TInstBaseForm* page = again.CurrentPage();
        // Leaving the page and returning makes it analyse again, now with the changed name of the
        // medium.
        again.PreviousPage();
        again.NextPage();
        QVERIFY(WaitFor(Button(again, "ProceedBtn")));
        prompts.Answer(PromptNo);
        Button(again, "ProceedBtn").click();
        QCOMPARE(again.CurrentPage(), page);
        QVERIFY(prompts.TakeTexts().value(0).contains("Trotzdem ersetzen?"));
    }

    // An open viewer keeps the catalogue in use. When the user gives up waiting, the last page
    // must say that nothing was installed.
    void NothingHasChangedWhenTheCatalogueStaysOpen()
    {
        TTestRun test;
        test.Read();
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        TArvConfig installed;
        installed.OpenProjectFile(test.run.parameters.InInstallFolder("Arv.nqk"));
        // Has to outlive the window's attempt; its connection is what the installer runs into.
        TArvDbs viewer(installed);
        viewer.Reconnect();
        TScriptedPrompts prompts;
        // Given before the copying starts, because the question comes up during it, while the test
        // only waits for the last page.
        prompts.Answer(PromptCancel);
        TARVInstallForm window(test.run);
        StartCopying(window);
        QVERIFY(EndsWith<TInstBadDLg>(window));
        QVERIFY(prompts.TakeTexts().value(0).contains("noch geöffnet"));
        const auto labels = window.CurrentPage()->findChildren<QLabel*>();
        QVERIFY(std::ranges::any_of(
            labels, [](const QLabel* label) { return label->text() == "Es wurde nichts installiert."; }));
    }

    void TellsThatOnlyTheWizardBringsACatalogueToAServer()
    {
        TTestRun test;
        test.Read();
        TScriptedPrompts prompts;
        // The files are installed, so the result is success, but the prompt has to say that the
        // catalogue isn't on a server.
        QCOMPARE(RunUnattended(test.run, 2), InstallationDone);
        QVERIFY(prompts.TakeTexts().value(0).contains("nicht auf einem Server"));
        {
            // The installed project is made to name a server, as the wizard would have left it.
            // The block closes it before the next installation looks for it.
            TArvConfig installed;
            QVERIFY(installed.OpenProjectFile(test.run.parameters.InInstallFolder("Arv.nqk")));
            installed.Write(keys::DatabaseType, "MySQLNative");
        }
        // The new folder gets a catalogue of its own beside the one that names a server, and the
        // user must learn that it is a local copy.
        test.NameFolder(test.home.filePath("Beside it"));
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        QVERIFY(prompts.TakeTexts().join(u'\n').contains("lokalen Kopie"));
    }

    void TheNextEditionGoesIntoTheFolderOfTheLast()
    {
        TTestRun test;
        test.Read();
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        // Two folders are at play: the one of the existing installation and another one that is
        // merely configured. The first wins, unless INSTALL.INI names one.
        const QString folder = test.run.parameters.InstallFolder(), configured = folder + " elsewhere";
        TScriptedPrompts prompts;
        QVERIFY(CheckFolder(test.run.parameters, params::InstDir, configured));
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        QCOMPARE(test.run.parameters.InstallFolder(), folder);
        // The text ends with the folder in which the installation was renewed, so that a script's
        // user knows where it went.
        QVERIFY(prompts.TakeTexts().value(0).endsWith(u'\n' + folder));
        QVERIFY(!QFileInfo::exists(configured));

        // Another publisher's may be in the folder that both have configured.
        QVERIFY(QDir().mkdir(configured) && QFile::copy(test.medium.ProjectFile(), configured + "/ARV.NQK"));
        {
            TArvConfig other;
            QVERIFY(other.OpenProjectFile(configured + "/ARV.NQK"));
            // The project in the configured folder now belongs to another catalogue. Its mere
            // presence there must not keep the installer from the folder of its own.
            other.Write(keys::CatalogIdentifier, "GAMMA");
        }
        CheckFolder(test.run.parameters, params::InstDir, configured);
        // True means that the folder in the parameters was changed, here from the configured one
        // back to the one that holds this catalogue.
        QVERIFY(TakeFolderOfInstallation(test.run.parameters, test.run.config));
        QCOMPARE(test.run.parameters.InstallFolder(), folder);

        // A folder in INSTALL.INI is an order, not a suggestion: the installation goes there
        // although an earlier one exists, and the text names that one.
        test.NameFolder(folder + " named");
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        QCOMPARE(test.run.parameters.InstallFolder(), folder + " named");
        QVERIFY(prompts.TakeTexts().value(0).endsWith(u'\n' + folder));  // there are two now
    }

    // Last year's disc, copied without its dates
    void AnOlderEditionReplacesNoNewerOneUnasked()
    {
        TTestRun test;
        test.Read();
        // The installed copy thus comes from a file that is a day old, whereas the change of the
        // rows below writes the medium's file anew. By the files' dates the medium would be the
        // newer one; only the stamps in the rows tell the truth.
        test.SetDateOfCatalogue(QDateTime::currentDateTime().addDays(-1));
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        test.SetStampOfRows("5CD68000");
        TScriptedPrompts prompts;
        QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
        // 9 January 2025 is the day that belongs to the stamp 5CD68000. It is formatted with the
        // same locale as in the program, so the test holds for other settings of the machine.
        const QString older = "als auf diesem Datenträger (vom " +
                              QLocale().toString(QDate(2025, 1, 9), LocalDateFormat(QLocale())) + ')';
        QVERIFY(prompts.TakeTexts().value(0).contains(older));
        // Asked directly, the question names the folder of the installation that would be
        // replaced.
        const QString beside = QuestionBeforeInstalling(test.run.parameters, test.run.config, {});
        QVERIFY2(beside.contains(test.run.parameters.InstallFolder()), qPrintable(beside));

        TARVInstallForm window(test.run);
        // In the window the same fact is no refusal but a question, which the user may answer with
        // yes.
        InstallDespiteWarning(window, prompts);
        QVERIFY(prompts.TakeTexts().value(0).contains(older));
    }

    // The two tables are tried separately, each as the only one with newer rows.
    void AnEditionMayHaveOnlyNewPricesOrTexts_data()
    {
        QTest::addColumn<QString>("table");
        QTest::newRow("prices") << PREISE;
        QTest::newRow("texts") << SPRACHE;
    }

    void AnEditionMayHaveOnlyNewPricesOrTexts()
    {
        QFETCH(const QString, table);
        TTestRun test;
        test.Read();
        test.SetStampOfRows("5CD68000");
        // All other tables keep the older stamp, so the age of the edition can't be judged by the
        // catalogue's main table alone.
        test.SetStampOfRows("5D108000", {table});
        TScriptedPrompts prompts;
        for (int time = 0; time < 2; ++time)  // the same once more is no other edition
            QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        // Forgets what the two successful runs have told, as only the text of the next one
        // matters.
        prompts.TakeTexts();
        // Now the medium is older in this one table, while its file is dated tomorrow. The
        // installation must fail all the same.
        test.SetStampOfRows("5CD68000", {table});
        test.SetDateOfCatalogue(QDateTime::currentDateTime().addDays(1));  // in a copy of the disc
        QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
        const auto day = [](const QDate& date) {
            return "(vom " + QLocale().toString(date, LocalDateFormat(QLocale())) + ')';
        };
        const QString told = prompts.TakeTexts().value(0);
        // Both days are told: 8 March for the installed rows (5D108000) and 9 January for those on
        // the medium (5CD68000).
        QVERIFY2(told.contains(day({2025, 3, 8})) && told.contains(day({2025, 1, 9})), qPrintable(told));
    }

    void OfTwoEditionsTheNewerOneIsRenewed()
    {
        TTestRun test;
        test.Read();
        TScriptedPrompts prompts;
        const QString first = test.run.parameters.InstallFolder(), second = test.home.filePath("Orvane 2027");
        // The older edition is installed first, the newer one after it into a second folder. Each
        // time the stamp is set before the run, since the installation copies the rows as they are
        // then.
        for (const auto& [folder, stamp] :
             {std::pair(first, QString("5CD68000")), std::pair(second, QString("5E438000"))}) {
            test.SetStampOfRows(stamp);
            test.NameFolder(folder);
            QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        }
        // The first run had nothing to tell, so the first text is from the second run, which names
        // the folder of the other installation.
        QVERIFY(prompts.TakeTexts().value(0).endsWith(u'\n' + first));
        // The parameters begin with the older edition's folder and must move to the newer one's.
        // The second call returns false because the folder is already the right one.
        QVERIFY(CheckFolder(test.run.parameters, params::InstDir, first));
        QVERIFY(TakeFolderOfInstallation(test.run.parameters, test.run.config));
        QCOMPARE(test.run.parameters.InstallFolder(), second);
        QVERIFY(!TakeFolderOfInstallation(test.run.parameters, test.run.config));
    }

    // Compares two installations by age and by the right to write. The right weighs more: a newer
    // one that the user can't replace stands behind an older one that he can.
    void WhatOnlyTheAdministratorMayReplaceComesLast()
    {
        TTestRun test;
        test.Read();
        TScriptedPrompts prompts;
        const QString own = test.run.parameters.InstallFolder(), common = test.home.filePath("Common");
        for (const auto& [folder, stamp] :
             {std::pair(own, QString("5CD68000")), std::pair(common, QString("5E438000"))}) {
            test.SetStampOfRows(stamp);
            test.NameFolder(folder);
            QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        }
        prompts.TakeTexts();
        // Prepared before any right is taken away. A check that fails would otherwise leave
        // folders behind that the temporary home can't delete.
        const auto letGo = qScopeGuard([&] {
            for (const QString& folder : {own, common})
                QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        });
        const auto protect = [](const QString& folder) {
            QVERIFY(QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner));
        };
        // The description has the name in its first line and the folder after it; only the folder
        // is compared.
        const auto named = [&] {
            return FindInstalledToReplace(test.run.parameters, test.run.config).description.section(u'\n', 1);
        };
        // Three states in turn: both can be written, so the newer one is found; then only the
        // older one can; then neither, and age decides again.
        QCOMPARE(named(), common);
        protect(common);
        QCOMPARE(named(), own);
        protect(own);
        QCOMPARE(named(), common);
        // With a third folder named, the last page must still tell that an existing one is left to
        // the administrator.
        test.NameFolder(test.home.filePath("Third"));
        TARVInstallForm window(test.run);
        OpenLastPageBeforeFiles(window);
        QVERIFY(WaitFor(Button(window, "ProceedBtn")));
        QVERIFY(std::ranges::any_of(window.CurrentPage()->findChildren<QLabel*>(), [](const QLabel* label) {
            return label->text().contains("nur der Administrator");
        }));
    }

    void KnowsWhereAnInstallationWasMovedByHand_data()
    {
        // The rows carry a function as data, because what happens to the moved folder differs in
        // kind and not just in a value.
        QTest::addColumn<std::function<void(const QString&)>>("afterwards");
        QTest::addColumn<bool>("isCopied");
        QTest::addColumn<bool>("isKnown");
        const auto row = [](const char* name, bool isCopied, bool isKnown,
                            const std::function<void(const QString& folder)>& afterwards) {
            QTest::newRow(name) << afterwards << isCopied << isKnown;
        };
        // Only the folder that carries on as the original is known afterwards. One that has been
        // opened as a copy isn't, even when its original is gone, and neither is one that is away
        // or can't be written.
        row("moved", false, true, [](const QString&) {});
        row("a copy of one that is gone", true, false, [](const QString&) {});
        row("on a stick that is away", false, false,
            [](const QString& folder) { QVERIFY(QFile::rename(folder, folder + " away")); });
        row("protected by somebody else", false, false, [](const QString& folder) {
            QVERIFY(QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner));
        });
    }
    void KnowsWhereAnInstallationWasMovedByHand()
    {
        QFETCH(std::function<void(const QString&)>, afterwards);
        QFETCH(bool, isCopied);
        QFETCH(bool, isKnown);
        TTestRun test;
        test.Read();
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        const QString first = test.run.parameters.InstallFolder();
        const QString place = test.home.filePath("Werkstatt");
        // Removes what earlier rows have noted about owners and folders, which would otherwise be
        // found in place of this row's.
        DeleteDirectoryTree(test.run.config.GetUserDataDir(), true);
        // Imitates the first start of a catalogue from a folder: it takes one of the possible
        // folders for updates and notes itself as the owner. The first in the list stands for the
        // common one, the last for one of its own.
        const auto open = [](const QString& folder, bool hasOwnUpdates) {
            TArvConfig catalogue;
            QVERIFY(catalogue.OpenProjectFile(folder + "/Arv.nqk"));
            const QStringList updates = ListUpdateFolders(catalogue);
            const QString own = hasOwnUpdates ? updates.constLast() : updates.constFirst();
            QVERIFY(QDir().mkpath(own));
            NoteOwnerOfUpdates(catalogue, own);
        };
        open(first, false);
        // Copying and deleting is done in two steps, so that the second folder can be opened while
        // the first one still exists. That is what makes a copy differ from a move.
        std::filesystem::copy(first.toStdString(), place.toStdString(),
                              std::filesystem::copy_options::recursive);
        // A copy gets its own folder for updates; a moved installation takes over the one that the
        // original has used.
        open(place, isCopied);
        DeleteDirectoryTree(first, true);
        afterwards(place);
        const QString found = FindNewestInstalled(test.run.parameters, test.run.config).description;
        // Comes before the comparison, which may return, so that the protected folder can be
        // deleted in any case. For the row with the stick there is nothing at this path, and the
        // result isn't checked.
        QFile::setPermissions(place, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        // An unknown installation gives an empty description, whose part after the first line is
        // empty as well.
        QCOMPARE(found.section(u'\n', 1), isKnown ? place : QString());
    }

    void AScriptLearnsThatTheDiskHasFilledUpMeanwhile()
    {
        TTestRun test;
        test.Read();
        TScriptedPrompts prompts;
        // The disk is full only after the beginning, as the limit lets 300,000 bytes through. So
        // the check before the installation passes and the failure comes while copying.
        const TFullDisk disk(300'000);
        QCOMPARE(RunUnattended(test.run, 0), NotEnoughSpace);
        QVERIFY(prompts.TakeTexts().value(0).contains("kein Platz"));
        // The rest would fill the disk to its last byte, and the uninstaller couldn't know of it.
        const QDir folder(test.run.parameters.InstallFolder());
        // Hidden entries are listed too, so that no half-written file goes unnoticed. Only the log
        // may remain.
        QCOMPARE(folder.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 QStringList("Uninstall.log"));
    }

    void ClicksDuringTheAnalysisPressNoButton()
    {
        TTestRun test;
        test.Read();
        TARVInstallForm window(test.run);
        OpenLastPageBeforeFiles(window);
        const TInstBaseForm* page = window.CurrentPage();
        // The timer fires as soon as the event loop runs, which is within the WaitFor below, while
        // the page is still busy with its analysis.
        QTimer::singleShot(0, &window, [&] {
            for (const QString& name : QStringList{"BackBtn", "CancelBtn", "ProceedBtn"})
                QTest::mouseClick(&Button(window, name), Qt::LeftButton);
        });
        QVERIFY(WaitFor(Button(window, "ProceedBtn")));
        // Still the same page and a visible window: none of the three clicks had an effect,
        // neither at once nor later.
        QCOMPARE(window.CurrentPage(), page);
        QVERIFY(window.isVisible() && Button(window, "BackBtn").isEnabled());
    }

    // Goes through the faults that a medium can have, one after the other on the same copy. Most
    // of them are repaired before the next one is made, since only the first fault is reported;
    // where one stays, the next step builds on it.
    void ADamagedNameOnTheMediumStopsItBeforeItBegins()
    {
        TTestRun test;
        test.Read();
        const std::string folder = QFile::encodeName(test.medium.folder.filePath("Doku/")).toStdString();
        std::filesystem::create_directories(folder);
        // The single byte \374 is no valid UTF-8, so the name can't be written through a QString
        // and the standard library has to make the file. In texts the byte appears as U+FFFD.
        std::ofstream(folder + "Pr\374fblatt.pdf") << "unpacked from a ZIP file of Windows";
        const QString named = test.medium.folder.filePath(QString("Doku/Pr\uFFFDfblatt.pdf"));
        TARVInstallForm window(test.run);
        OpenLastPageBeforeFiles(window);
        const auto isNamed = [&] {
            const auto labels = window.CurrentPage()->findChildren<QLabel*>();
            return std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == named; });
        };
        QVERIFY(QTest::qWaitFor(isNamed, 30000));
        QVERIFY(!Button(window, "ProceedBtn").isEnabled());

        TScriptedPrompts prompts;
        QCOMPARE(RunUnattended(test.run, 0), InstallationFailed);
        QVERIFY(prompts.TakeTexts().join(u'\n').contains(named));
        // Unattended, the fault is found before anything is written: not even the folder exists.
        QVERIFY(!QFileInfo::exists(test.run.parameters.InstallFolder()));

        // In the folder of a wastebasket the damaged name no longer counts.
        QVERIFY(QDir(test.medium.folder.path()).rename("Doku", ".Trash-1000"));  // the user copies it anew
        QVERIFY(!FindFaultOfMedium(test.run.parameters, test.run.config));
        // A database, a program and a project are cut to half and then to nothing. Their content
        // is read before and written back after, so that the next file is the only one with a
        // fault.
        for (const QString& name : QStringList{"Data/KATALOG.adt", "arv", "angebote.nqk"}) {
            QFile file(test.medium.folder.filePath(name));
            QVERIFY(file.open(QFile::ReadWrite));
            const QByteArray whole = file.readAll();
            for (const qint64 size : {whole.size() / 2, 0LL}) {
                QVERIFY(file.resize(size));
                QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file,
                         file.fileName());
            }
            QVERIFY(file.seek(0) && file.write(whole) == whole.size());
        }
        QVERIFY(QFile::remove(test.medium.folder.filePath("arv")));
        const QString catalogue = test.medium.folder.filePath("Data/KATALOG.adt");
        // Of a copy that had its full size from the start
        const auto loseSecondHalf = [](const QString& path) {
            const qint64 size = QFileInfo(path).size();
            return QFile::resize(path, size / 2) && QFile::resize(path, size);
        };
        const QString library = test.medium.folder.filePath("more.so");
        QVERIFY(QFile::copy(PROGRAMS_DIR "/locale_de.so", library) && loseSecondHalf(library));
        QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, library);
        QVERIFY(QFile::remove(library));
        // The good file is kept under another name, because its second half can't be regained
        // after this.
        QVERIFY(QFile::copy(catalogue, catalogue + ".whole") && loseSecondHalf(catalogue));
        QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, catalogue);
        QVERIFY(QFile::remove(catalogue) && QFile::rename(catalogue + ".whole", catalogue));
        const QString data = test.medium.folder.filePath("Data");
        ChangeTablePassword(data, {}, "secret");
        // The medium must name the password that its tables now have, else they couldn't be opened
        // and would seem damaged. With it there is no fault, and the losses below must be found in
        // encrypted tables too.
        test.run.config.WriteEncryptedString(keys::AdsTablePassword, "secret", 0);
        QVERIFY(!FindFaultOfMedium(test.run.parameters, test.run.config));
        QVERIFY(loseSecondHalf(catalogue));
        QVERIFY(FindFaultOfMedium(test.run.parameters, test.run.config));
        // This time the file is really shorter.
        QVERIFY(QFile::resize(data + "/KATALOG.adt", 300'000));
        QVERIFY(FindFaultOfMedium(test.run.parameters, test.run.config));
        // With this library on the medium further files are required. The program arv was deleted
        // above, so it is reported first; once it exists, svg_painter is the next.
        WriteFile(test.medium.folder.filePath("ArvApiDll.so"), "a library");
        for (const QString& program : QStringList{"/arv", "/svg_painter"}) {
            QVERIFY(FindFaultOfMedium(test.run.parameters, test.run.config).value().file.endsWith(program));
            WriteFile(test.medium.folder.path() + program, "a program");
        }
        WriteFile(test.medium.folder.filePath("pdf_reader"), "a program");
        const QString keysFile = test.medium.folder.filePath("keys.json");
        // The check stands before the writing, so three states are tried: no file, an empty one,
        // and, after the loop, one that breaks off in the middle.
        for (const char* part : {"", "{'documentKey': '00"}) {
            QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, keysFile);
            WriteFile(keysFile, part);
        }
        QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, keysFile);
        QVERIFY(QFile::remove(keysFile) && QFile::copy(PROGRAMS_DIR "/keys.json", keysFile));
        // The catalogue itself is whole or not, but a table beside it is missing and has to be
        // named.
        QVERIFY(QFile::remove(data + "/BEST_H.adt"));
        QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, data + "/BEST_H.adt");
        QVERIFY(QFile::remove(catalogue));
        // For this type the tables have other names, so the missing files are asked for as DBF.
        // They are supplied one by one, and the next one is reported each time.
        test.run.config.Write(keys::DatabaseType, "APOLLO");
        for (const QString& table : QStringList{"/KATALOG.DBF", "/BEST_H.DBF"}) {
            QCOMPARE(FindFaultOfMedium(test.run.parameters, test.run.config).value().file, data + table);
            WriteFile(data + table, "a table");
        }
        QVERIFY(FindFaultOfMedium(test.run.parameters, test.run.config));  // the viewer can't read them
        // The same medium is accepted once the installation is to go to the network.
        test.run.parameters.SetInstallParam(params::SelectMode, "NETZWERK", "2");
        QVERIFY(!FindFaultOfMedium(test.run.parameters, test.run.config));
    }

    // Separates documents that are empty on purpose from those that a full disk has emptied while
    // the medium was copied.
    void ACopyWithoutRoomForItsDocumentsIsRefused()
    {
        TTestRun test;
        test.Read();
        const auto findFault = [&] {
            const auto fault = FindFaultOfMedium(test.run.parameters, test.run.config);
            return fault ? fault->file : QString();
        };
        const QString documents = test.medium.folder.filePath("Doku/");
        // As the maker may ship them
        for (const QString& name : QStringList{"notes.txt", "blank.html", "more.txt", "planned.pdf"})
            WriteFile(documents + name, "");
        // Four empty files alone, a PDF file among them, are no reason to refuse the medium.
        QCOMPARE(findFault(), QString());
        const QString manual = documents + "en/short-manual.pdf";
        QVERIFY(QFile::rename(manual, manual + ".whole"));
        WriteFile(manual, "");
        // When a document that had content is emptied, the medium is refused, though the empty
        // files from before are still there.
        QVERIFY(findFault().endsWith(".pdf"));
        QVERIFY(QFile::remove(manual) && QFile::rename(manual + ".whole", manual));
        const QString index = documents + "Lucene/fulltext.db";
        QVERIFY(QFile::resize(index, QFileInfo(index).size() / 2));
        QCOMPARE(findFault(), index);
        // The index is tried empty and with 138 bytes of plain text. The second one is long enough
        // to have a header, so its content must give it away and not its length.
        for (const char* content :
             {"", "This is no database, but it is as long as the header of one would be."
                  "This is no database, but it is as long as the header of one would be."}) {
            WriteFile(index, content);
            QCOMPARE(findFault(), index);
        }
    }

    // Installs a whole medium and then a damaged one over it. The damaged documents must be named
    // and the whole ones from the first time must stay.
    void ADocumentThatIsCutOffReplacesNoWholeOne()
    {
        TTestRun test;
        test.Read();
        TScriptedPrompts prompts;
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        QCOMPARE(prompts.TakeTexts(), QStringList());
        const QStringList cut = {"Doku/en/short-manual.pdf", "Doku/de/coupling.png", "Updates/update_1.zip"};
        const QString emptied = "Doku/drawings/whole-pump.svg";
        QList<qint64> sizes;
        for (const QString& name : cut + QStringList{emptied}) {
            const QString file = test.medium.folder.filePath(name);
            // The sizes are noted before the cut, in the order in which they are compared below.
            sizes += QFileInfo(file).size();
            QVERIFY(QFile::resize(file, name == emptied ? 0 : sizes.last() / 2));
        }
        // A text file may well be empty, so it replaces the earlier one and isn't mentioned.
        WriteFile(test.medium.folder.filePath("Doku/en/torques.txt"), "");  // on purpose
        // Its beginning is that of a PDF file, but the end is missing. There is no earlier one to
        // keep, so it is installed as it is, and named.
        WriteFile(test.medium.folder.filePath("Doku/en/new.pdf"), "%PDF-1.7 is how it begins");
        QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        const QString told = prompts.TakeTexts().join(u'\n');
        for (const QString& name : cut + QStringList{emptied, "Doku/en/new.pdf"}) {
            const QString installed = test.run.parameters.InInstallFolder(name);
            QVERIFY2(told.contains(name), qPrintable(told));
            // The first four names take their noted sizes from the list. For new.pdf the list is
            // empty by then, and 25 is the length of the text that was written above.
            QCOMPARE(QFileInfo(installed).size(), sizes.isEmpty() ? 25 : sizes.takeFirst());
        }
        QVERIFY(!told.contains("torques"));
        QCOMPARE(QFileInfo(test.run.parameters.InInstallFolder("Doku/en/torques.txt")).size(), 0);
    }

    void MissingDocumentsAreNamed()
    {
        TTestRun test;
        {
            // The block closes the connection before the medium is searched. It stands before
            // Read, so that the run sees the medium with these rows.
            TArvDbs dbs(test.run.config);
            dbs.GetDataBase().Connect({}, false);
            int number = 0;
            // Places that the search must not report: a link, paths that lead out of the medium,
            // an empty one, one in other letters than on the disk, and a file beside the folder of
            // documents. The counter gives them the numbers X1 to X6.
            for (const char* place : {"https://example.org/a.pdf", "R:\\Manuals\\a.pdf", "..\\..\\a.pdf", "",
                                      "DE\\ANZUGSMOMENTE.TXT", "..\\angebote.nqk"})
                dbs.GetDataBase().CreateAbfrageSqlString(
                    WideFormat(
                        "insert into DOKU (D_SPRACH, D_NR, D_VER, D_FILE) values ('DE', 'X%d', '1', '%s')",
                        {++number, place}),
                    {});
        }
        test.Read();
        // Nothing is reported while the folder is complete. After the loss of "en" the list also
        // has fehlt.pdf, which this test hasn't removed.
        QCOMPARE(FindMissingDocuments(test.run.parameters, test.run.config), QStringList());
        QVERIFY(QDir(test.medium.folder.filePath("Doku/en")).removeRecursively());
        const QStringList missing = {"Doku/de/fehlt.pdf", "Doku/en/short-manual.pdf", "Doku/en/torques.txt"};
        QCOMPARE(FindMissingDocuments(test.run.parameters, test.run.config), missing);

        TScriptedPrompts prompts;
        // The files are installed in spite of the gap, but a script gets a result of its own and
        // the list at the end of the text.
        QCOMPARE(RunUnattended(test.run, 0), DocumentsMissing);
        const QString description = prompts.TakeTexts().join(u'\n');
        QVERIFY2(description.endsWith(missing.join(u'\n')), qPrintable(description));

        TARVInstallForm window(test.run);
        // In the window the same description comes twice: as the beginning of the question before
        // the installation and as a text on the last page.
        InstallDespiteWarning(window, prompts);
        QVERIFY(prompts.TakeTexts().value(0).startsWith(description));
        const auto labels = window.CurrentPage()->findChildren<QLabel*>();
        QVERIFY(
            std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == description; }));
    }

    // The language can be chosen at two places, and both must have the same effect in the end.
    void TheUserStartsInTheLanguageThatHeChooses_data()
    {
        QTest::addColumn<bool>("onStartScreen");
        QTest::newRow("on the start screen") << true;
        QTest::newRow("on the viewer's page") << false;
    }
    void TheUserStartsInTheLanguageThatHeChooses()
    {
        QFETCH(const bool, onStartScreen);
        // The choice changes the language of the whole process. Later tests compare German texts
        // and need it back, even after a failure.
        const auto restore = qScopeGuard([] { ChangeInterfaceLanguage("DE"); });
        TTestRun test;
        for (const QString& code : QStringList{"de", "en", "fr"})
            QVERIFY(QFile::copy(PROGRAMS_DIR "/locale_" + code + ".so",
                                test.medium.folder.filePath("locale_" + code + ".so")));
        // Opens the project anew for each look, with the user's file on top, so that it sees what
        // a viewer would see at its next start and not what the run holds in memory.
        const auto languages = [&test] {
            TArvConfig catalogue;
            catalogue.OpenProjectFile(test.medium.ProjectFile());
            catalogue.MountUserFile();
            return QStringList{catalogue.GetViewerLanguage(), catalogue.GetDatabaseLanguage(),
                               catalogue.GetDocumentLanguage()};
        };
        // Another row may have left the user's file, and its languages would hide the ones written
        // here.
        QFile::remove(test.run.config.Storage().FindUserFile());  // of the run before
        test.run.config.Write(keys::ViewerLanguage, "EN");
        test.run.config.Write(keys::DatabaseLanguage, "EN");
        test.run.config.Write(keys::DocumentLanguage, "EN");
        QCOMPARE(languages(), QStringList({"EN", "EN", "EN"}));  // this was his first start
        // The medium now suggests German. The user already has English as his own choice, which is
        // what the page must offer him.
        test.run.config.Write(keys::InstallViewerLanguage, "DE");
        test.Read();

        TARVInstallForm window(test.run);
        // The list is set to English and then moved by a key, as by a user. Qt reports only such a
        // step as the user's own choice; setting the index wouldn't count as one.
        const auto choose = [](const QWidget& form) {
            auto* language = form.findChild<QComboBox*>("cb_language");
            language->setCurrentIndex(language->findData("EN"));
            QTest::keyClick(language, Qt::Key_Down);
            QCOMPARE(language->currentData(), "FR");
        };
        if (onStartScreen) {
            test.run.languages.FileName.clear();
            test.run.languages.LoadPlugins();
            choose(TFormStartDlg(window, test.run));
        }
        window.FirstPage();
        window.NextPage();
        auto* language = window.CurrentPage()->findChild<QComboBox*>("cb_language");
        // What was chosen on the start screen must arrive here. Otherwise the page offers the
        // user's English, not the medium's German.
        QCOMPARE(language->currentData(), onStartScreen ? "FR" : "EN");
        if (!onStartScreen)
            choose(*window.CurrentPage());
        StartCopying(window);
        // The copying has begun but isn't finished: until it has succeeded, the user's settings
        // must be untouched, as he could still cancel.
        QCOMPARE(languages(), QStringList({"EN", "EN", "EN"}));
        QVERIFY(EndsWith<TInstgoodDLg>(window));
        // Repeats the comparison for a while, because the settings may be written only after the
        // last page has appeared. The documents stay in English.
        QTRY_COMPARE(languages(), QStringList({"FR", "FR", "EN"}));  // there are no French documents
    }

    // Another catalogue's installer has recorded another location since.
    void ACatalogueKeepsTheLocationOfItsSettings()
    {
        TTestRun test;
        test.run.config.Write(keys::UseLocalPath, true);
        test.run.config.Write(keys::InstallFolder, "Orvane\\Demo 2");
        // The recorded place belongs to the user's settings and not to this run, so it would
        // influence later tests.
        const auto forget = qScopeGuard([] { RecordPersonalDir({}); });
        RecordPersonalDir(test.home.filePath("own"));
        // Created between the two records, so the user's file lies in "own" while the latest
        // record names another folder.
        test.run.config.Storage().CreateUserFile();
        RecordPersonalDir(test.home.filePath("of the other"));
        // Two pages after the first one is the page with the location.
        const auto open = [&](TARVInstallForm& window) {
            window.FirstPage();
            for (int page = 0; page < 2; ++page)
                window.NextPage();
            return window.CurrentPage()->findChild<QLineEdit*>("ed_local");
        };
        test.Read();
        {
            TARVInstallForm window(test.run);
            const QLineEdit* location = open(window);
            QCOMPARE(location->text(), test.home.filePath("own"));
            // Settings that exist can't be put elsewhere by typing another place, so the field is
            // locked.
            QVERIFY(!location->isEnabled());
        }
        // The share with his settings is away.
        QVERIFY(QDir(test.home.filePath("own")).removeRecursively());
        // A file with the folder's name makes sure that the folder can't simply be created again.
        WriteFile(test.home.filePath("own"), {});
        TARVInstallForm window(test.run);
        const QLineEdit* location = open(window);
        QVERIFY(location->isEnabled());
        TScriptedWindows script;
        // Answers the message that comes when the page is left with a place that can't be used;
        // the message has to name this place.
        script.Press(ModalOk);
        window.NextPage();
        QVERIFY2(script.TakeTexts().join(u'\n').contains(location->text()), qPrintable(location->text()));
    }

    void AFailureIsExplained()
    {
        TTestRun test;
        test.Read();
        // The errors are then described in French first, ahead of English.
        test.run.parameters.SetInstallParam(params::InstSprache, "FR");
        // The file is in the way before the installation begins and can't be replaced, as it may
        // only be read.
        const QString target = test.run.parameters.InstallFolder() + "/Pictures/logo.bmp";
        WriteFile(target, "protected");
        QFile::setPermissions(target, QFile::ReadOwner);
        TARVInstallForm window(test.run);
        StartCopying(window);
        QVERIFY(EndsWith<TInstBadDLg>(window));
        QVERIFY(window.CurrentPage()->findChild<QLabel*>("Reason")->text().endsWith(target));
        const QStringList lines = DescribeInstallErrors(test.run.parameters);
        // Seven lines, of which the first two carry no check here. From the third on the language
        // is in front: French, then English, and then the file that caused the failure, again for
        // French.
        QCOMPARE(lines.size(), 7);
        QVERIFY(lines[2].startsWith("(FR) "));
        QVERIFY(lines[3].startsWith("(EN) "));
        QCOMPARE(lines[4], "(FR) " + target);
    }

    void EnterPressesTheButtonWithTheFocus()
    {
        TTestRun test;
        test.Read();
        TARVInstallForm window(test.run);
        OpenLastPageBeforeFiles(window);
        const TInstBaseForm* last = window.CurrentPage();
        QVERIFY(WaitFor(Button(window, "ProceedBtn")));
        // Without any action by the user the focus is on the button that continues.
        QCOMPARE(window.focusWidget(), &Button(window, "ProceedBtn"));
        Button(window, "BackBtn").setFocus();
        QTest::keyClick(window.focusWidget(), Qt::Key_Return);
        // Enter has pressed "Back": there is another page, and it isn't copying. Had the default
        // button been pressed instead, the page would be busy.
        QVERIFY(window.CurrentPage() != last && !window.CurrentPage()->IsBusy());
    }

    // What the last page says depends on whether a usable edition was there before. One without
    // its project file is none.
    void CanBeAborted_data()
    {
        QTest::addColumn<bool>("isUpdate");
        QTest::addColumn<bool>("isHalfRemoved");
        QTest::newRow("the first edition") << false << false;
        QTest::newRow("where one was half removed") << false << true;
        QTest::newRow("the next one") << true << false;
    }

    void CanBeAborted()
    {
        QFETCH(const bool, isUpdate);
        QFETCH(const bool, isHalfRemoved);
        TTestRun test;
        test.Read();
        if (isUpdate || isHalfRemoved)
            QCOMPARE(RunUnattended(test.run, 0), InstallationDone);
        // Without its project an installation can't be opened, although the other files are still
        // there.
        if (isHalfRemoved)
            QVERIFY(QFile::remove(test.run.parameters.InInstallFolder("Arv.nqk")));
        QFile film(
            test.medium.folder.filePath("film.bin"));  // the others are copied before anybody can click
        // 500 MB that take no space on the medium but time to copy, long enough for the timer to
        // act.
        QVERIFY(film.open(QFile::WriteOnly) && film.resize(500'000'000));
        TARVInstallForm window(test.run);
        TScriptedWindows script;
        // The answer to the one question whether to stop really.
        script.Press(ModalYes);
        QTimer user;
        // With an interval of 0 the function runs whenever the event loop is idle. It waits until
        // the page is busy and stops itself first, because the question opened by close() has an
        // event loop of its own, in which the timer would fire again.
        connect(&user, &QTimer::timeout, &window, [&] {
            if (window.CurrentPage()->IsBusy()) {
                user.stop();
                QTest::keyClick(window.focusWidget(), Qt::Key_Return);  // meant for the page before
                window.close();                                         // asks, as the button does
            }
        });
        user.start(0);
        StartCopying(window);
        QVERIFY(EndsWith<TInstBadDLg>(window));
        // Exactly one question: the one from closing. The Enter before it must not have pressed
        // the button for cancelling.
        QCOMPARE(script.TakeTexts().size(), 1);
        QVERIFY(DescribeInstallErrors(test.run.parameters).contains("(DE) Abbruch durch Anwender."));
        const QString explanation = window.CurrentPage()->findChild<QLabel*>("Explanation")->text();
        // Only where a complete edition was installed before may the text speak of it.
        QCOMPARE(explanation.contains("bisherige Ausgabe"), isUpdate);
        // The mark of a running installation must be gone after a cancelled one too, else the
        // folder would seem to be in use.
        QVERIFY(!IsUpdateRunning(test.run.parameters.InstallFolder()));
    }

    void MovesTheDatabaseToAServer_data()
    {
        QTest::addColumn<bool>("isConfirmed");
        QTest::newRow("the user changes his mind") << false;
        QTest::newRow("to the end") << true;
    }

    // The local tables go through the wizard to a real test server. If the user confirms, the
    // installation is then reused by five further scenarios, which would each be slow to prepare
    // anew.
    void MovesTheDatabaseToAServer()
    {
        QFETCH(const bool, isConfirmed);
        TTestServer server;
        TTestRun test;
        server.AddDatabase(test.run.config);
        const TLogin viewers = {"technician", "t"};  // who may not create tables
        server.Execute("create user technician identified by 't'");
        server.Execute("grant select, insert, update, delete on *.* to technician");
        // The project keeps the name of the database, but the database itself is dropped, so that
        // the installer has to make it.
        const QString database = TMySqlSettings::Load(test.run.config).databaseName;
        server.Execute("drop database " + database);
        // The project comes with the login for viewers, who may not create tables. The installer
        // must therefore ask for another one, and must not store that in place of this.
        WriteLoginInfo(test.run.config, TMySqlSettings::typeName, viewers);
        // Back to local tables: the medium has them as files, and only the installed project is to
        // name the server.
        test.run.config.Write(keys::DatabaseType, "ADSTABLE");
        test.run.config.Write(keys::InstallMode, "NETZWERK");
        test.Read();
        TARVInstallForm window(test.run);
        TScriptedWindows script;
        script.Answer([](QWidget& wizard) {
            ChooseServer(wizard);
            QTest::mouseClick(wizard.findChild<QPushButton*>("btnFinish"), Qt::LeftButton);
        });
        script.Press(isConfirmed ? ModalYes : ModalNo);
        TScriptedPrompts prompts;
        if (isConfirmed) {
            // The login with more rights is asked for only after the confirmation, so the other
            // row prepares none.
            prompts.AnswerLogin(TTestServer::login);
            script.Press(ModalOk);  // the database was made
        }
        StartCopying(window);

        const TInstCfgList& parameters = test.run.parameters;
        // A refusal in the wizard ends on the page for failures, but it doesn't close the window.
        QVERIFY(isConfirmed ? EndsWith<TInstgoodDLg>(window) : EndsWith<TInstBadDLg>(window));
        QVERIFY(window.isVisible());
        prompts.TakeTexts();
        TArvConfig installed;
        installed.OpenProjectFile(parameters.InInstallFolder("Arv.nqk"));
        // Confirmed, the project names the server and the local tables are gone; refused, it is
        // the reverse, and the local catalogue can be used.
        QCOMPARE(installed.GetDatabaseType(), isConfirmed ? TMySqlSettings::typeName : QString("ADSTABLE"));
        QCOMPARE(SafeFileExists(parameters.InInstallFolder("DATA/KATALOG.adt")), !isConfirmed);
        QCOMPARE(DescribeInstallErrors(parameters).filter("Abbruch durch Benutzer").size(),
                 isConfirmed ? 0 : 1);
        // Ends the row here, since the scenarios below need a catalogue on the server.
        if (!isConfirmed)
            return server.Execute("create database " + database);  // nobody has made it
        for (const QString& name : QStringList{"Arv.nqk", "angebote.nqk"}) {
            TArvConfig project;
            QVERIFY(project.OpenProjectFile(parameters.InInstallFolder(name)));
            // Both projects must log in as the technician and not with the login that has created
            // the tables.
            QCOMPARE(ReadLoginInfo(project, TMySqlSettings::typeName).value_or(TLogin()).user, viewers.user);
        }
        // The order counts, as all five work on the same installation and database. The first four
        // must leave the server's edition as it is; the last one clears the stored login and
        // replaces the edition.
        ACancelledEditionLeavesTheServerInUse(parameters.Value(params::InstDir));
        AnInstallationIsToldThatItLeavesItsServer(parameters.Value(params::InstDir));
        TheSameEditionReplacesNothing(parameters.Value(params::InstDir), CatalogueDate(test));
        AScriptBringsFilesToAnEditionThatIsOnTheServer(parameters.Value(params::InstDir),
                                                       CatalogueDate(test));
        TheUserLogsInOnce(parameters.Value(params::InstDir));
    }

    // Accepts what the wizard suggests on its pages: twice "next" and then "finish".
    static void FinishNetworkWizard(QWidget& wizard)
    {
        for (const QString& button : QStringList{"btnNext", "btnNext", "btnFinish"})
            QTest::mouseClick(wizard.findChild<QPushButton*>(button), Qt::LeftButton);
    }

    // The date of the medium's main table, which the scenarios give to their own fresh media so
    // that these pass for the same edition.
    static QDateTime CatalogueDate(const TTestRun& test)
    {
        return QFileInfo(test.medium.folder.filePath("Data/KATALOG.adt")).lastModified();
    }

    static void TheSameEditionReplacesNothing(const QString& folder, const QDateTime& date)
    {
        TTestRun test;
        // Every run has a new copy of the medium with a date of its own. Without the same date it
        // wouldn't be the same edition.
        test.SetDateOfCatalogue(date);
        test.Read();
        // Replaces the suggested folder of this run, which is empty, by the one that is already
        // connected to the server. It has to follow Read, which sets the folder itself.
        test.run.parameters.SetInstallParam(params::InstDir, folder);
        TARVInstallForm window(test.run);
        TScriptedPrompts prompts;
        TScriptedWindows script;
        // Only the wizard gets an answer. No question about replacing an edition and no login is
        // prepared.
        script.Answer(FinishNetworkWizard);  // and nothing is asked
        StartCopying(window);
        QVERIFY(EndsWith<TInstgoodDLg>(window));
        prompts.TakeTexts();
    }

    static void AScriptBringsFilesToAnEditionThatIsOnTheServer(const QString& folder, const QDateTime& date)
    {
        // First with the edition that the server has, then with a newer one. A script may add
        // files to the first, but the second would need its tables on the server, which only the
        // wizard can do.
        for (const bool isThere : {true, false}) {
            TTestRun test;
            test.SetDateOfCatalogue(date);
            if (!isThere)
                test.SetStampOfRows("7FFF8000");
            test.Read();
            test.run.parameters.SetInstallParam(params::InstDir, folder);
            // The two rounds use different names, because the file of the first one stays in the
            // folder and would hide a mistake in the second.
            const QString page = isThere ? QString("new.txt") : QString("newer.txt");
            std::ofstream(test.medium.folder.filePath(page).toStdString()) << "page";
            TScriptedPrompts prompts;
            QCOMPARE(RunUnattended(test.run, 0), isThere ? InstallationDone : InstallationFailed);
            QCOMPARE(prompts.TakeTexts().join(u' ').contains("Nur der Installationsassistent"), !isThere);
            QVERIFY(IsOnServer(folder + "/Arv.nqk"));
            // The file arrives only together with a successful run; a refused one must not leave
            // new files beside old tables.
            QCOMPARE(QFileInfo::exists(folder + u'/' + page), isThere);
            // In neither case may local tables appear next to a project that uses the server.
            QVERIFY(!QFileInfo::exists(folder + "/DATA/KATALOG.adt"));
        }
    }

    static void TheUserLogsInOnce(const QString& folder)
    {
        TArvConfig installed;
        QVERIFY(installed.OpenProjectFile(folder + "/Arv.nqk"));
        // Empties the stored login, so that the installer has to ask. One login is prepared for
        // the whole run: connecting, replacing and finishing must share it.
        WriteLoginInfo(installed, TMySqlSettings::typeName, {});
        TTestRun test;
        // Later than any other stamp used here, so that there is really an edition to replace and
        // the tables are written anew.
        test.SetStampOfRows("7FFF8000");
        test.Read();
        test.run.parameters.SetInstallParam(params::InstDir, folder);
        TARVInstallForm window(test.run);
        TScriptedPrompts prompts;
        prompts.AnswerLogin(TTestServer::login);
        prompts.Answer(PromptYes);  // to replace the earlier edition
        TScriptedWindows script;
        script.Answer(FinishNetworkWizard);
        StartCopying(window);
        QVERIFY(EndsWith<TInstgoodDLg>(window));
        prompts.TakeTexts();
    }

    static void AnInstallationIsToldThatItLeavesItsServer(const QString& folder)
    {
        TTestRun test;
        test.Read();
        test.run.parameters.SetInstallParam(params::InstDir, folder);
        TARVInstallForm window(test.run);
        OpenLastPageBeforeFiles(window);
        // Waits for the button before each click, as a page may enable it only when it is ready.
        const auto pressTwice = [&](const QString& name) {
            for (int i = 0; i < 2; ++i) {
                QVERIFY(WaitFor(Button(window, name)));
                QTest::mouseClick(&Button(window, name), Qt::LeftButton);
            }
        };
        // Two pages back is the choice of the kind of installation. The one for the network must
        // be set already, as the existing installation uses a server.
        pressTwice("BackBtn");
        QVERIFY(window.findChild<QRadioButton*>("NETZWERK")->isChecked());
        window.findChild<QRadioButton*>("VOLL")->click();
        // The same two pages forward again, now with the local kind, which makes the last page
        // analyse anew and warn.
        pressTwice("ProceedBtn");
        QVERIFY(WaitFor(Button(window, "ProceedBtn")));
        const QList<QLabel*> texts = window.CurrentPage()->findChildren<QLabel*>();
        QVERIFY(std::ranges::any_of(
            texts, [](const QLabel* label) { return label->text().contains("von einem Server"); }));
    }

    // The new edition's project knows nothing of the server, which has the earlier one.
    static void ACancelledEditionLeavesTheServerInUse(const QString& folder)
    {
        TTestRun test;
        test.run.config.Write(keys::InstallMode, "NETZWERK");
        // Makes the medium newer than what the server has, so that the question about replacing
        // comes up.
        test.SetStampOfRows("7FFF8000");
        test.Read();
        test.run.parameters.SetInstallParam(params::InstDir, folder);
        TARVInstallForm window(test.run);
        TScriptedPrompts prompts;
        prompts.Answer(PromptNo);  // to replace the earlier edition
        TScriptedWindows script;
        // The answer "no" keeps the wizard open after its last button. Its field must then show
        // the database in use, although the medium's project doesn't know it, and only the cancel
        // button ends the wizard.
        script.Answer([](QWidget& wizard) {
            FinishNetworkWizard(wizard);
            QVERIFY(wizard.findChild<QLineEdit*>("edtDatabase")->text().startsWith("katalog"));
            QTest::mouseClick(wizard.findChild<QPushButton*>("btnCancel"), Qt::LeftButton);
        });
        StartCopying(window);
        QVERIFY(EndsWith<TInstBadDLg>(window));
        prompts.TakeTexts();
        QVERIFY(window.CurrentPage()->findChild<QLabel*>("Place")->text().contains("weiter vom Server"));
        // The page must call the result usable: the files are those of the new edition or the old
        // one, but the tables on the server are whole.
        QVERIFY(window.CurrentPage()->findChild<QLabel*>("Explanation")->text().contains("kann benutzt"));
        // Not only the texts are checked: both projects are opened as a viewer would do it, and
        // must reach a filled table on the server.
        for (const QString& name : QStringList{"Arv.nqk", "angebote.nqk"}) {
            TArvConfig installed;
            installed.OpenProjectFile(test.run.parameters.InInstallFolder(name));
            TArvDbs viewer(installed);
            viewer.Reconnect();
            QCOMPARE(viewer.GetDataBaseType(), TMySqlSettings::typeName);
            QVERIFY(!viewer.IsTableEmpty(KATALOG));
        }
    }

    void ARequiredAddOnCannotBeSkipped()
    {
        TTestRun test;
        // One additional installer is announced whose program doesn't exist. It has to be written
        // before Read, like other settings of the medium.
        test.run.config.WriteAttribute(keys::ExternalInstallers, "Count", "1");
        test.run.config.Write(TConfigKey<QString>{keys::ExternalInstallers + "\\Install0\\InstallExe"},
                              "EXTINSTALLER\\missing.sh");
        test.Read();
        TARVInstallForm window(test.run);
        // The copying ends on a page for the additional installer, where the same button starts
        // it.
        StartCopying(window);
        QPushButton& start = Button(window, "ProceedBtn");
        QVERIFY(WaitFor(start));
        // Neither the button nor the window's own closing offers a way around the required
        // program.
        QVERIFY(!Button(window, "CancelBtn").isEnabled());
        QVERIFY(!window.close());
        QTest::mouseClick(&start, Qt::LeftButton);
        QVERIFY(EndsWith<TInstBadDLg>(window));
        // After the failure there is nothing left to wait for, and the window closes without
        // resistance.
        QVERIFY(window.close());
    }

    // Follows temporary copies from their making to their removal, including one that an
    // interrupted installer has left behind.
    void ASetOfDiscsInstallsFromACopy()
    {
        TTestRun test;
        test.run.config.WriteAttribute({}, "CDSATZ", "true");
        test.Read();
        QCOMPARE(test.run.parameters.List(params::InstallModi), QStringList({"VOLL", "NETZWERK"}));
        WriteFile(test.medium.folder.filePath("QBY.001"), "archive");
        QVERIFY(NeedsTemporaryCopy(test.run.config));
        const TTemporaryCopy copy = MakeTemporaryCopy(test.medium.folder.path(), test.run.config);
        // The archive is on the medium but not in the copy, which needs only what the installer
        // itself uses.
        QVERIFY(!SafeFileExists(copy.folder + "/QBY.001"));
        // Programs are started from this folder, so nobody but its owner may put files there.
        QVERIFY(!(QFile::permissions(copy.folder) & (QFile::WriteGroup | QFile::WriteOther)));
        // With the medium's own configuration the call must do nothing, as this isn't the
        // configuration of a copy. That the project in the copy can be opened below shows that it
        // is still there.
        RemoveTemporaryCopy(copy.folder, test.run.config);  // the medium itself is none
        TArvConfig config;
        QVERIFY(config.OpenProjectFile(copy.configuration));
        QVERIFY(!NeedsTemporaryCopy(config));
        // The copy remembers where the medium is, since the remaining files still come from there.
        QCOMPARE(ToNativePath(config.Read(keys::StartRootPath)), test.medium.folder.path());
        // The reverse case: the configuration is that of a copy, but the folder is the medium,
        // which must stay.
        RemoveTemporaryCopy(test.medium.folder.path(), config);
        QVERIFY(SafeFileExists(test.medium.ProjectFile()));
        // 25 hours is just beyond a day. The next copy then clears the old one away, whereas a
        // copy made moments ago could belong to an installer that is still running.
        const auto killedLongAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(25);
        std::filesystem::last_write_time(copy.folder.toStdString(), killedLongAgo);
        const TTemporaryCopy next = MakeTemporaryCopy(test.medium.folder.path(), test.run.config);
        QVERIFY(!QFileInfo::exists(copy.folder));
        const TTemporaryCopy parallel = MakeTemporaryCopy(test.medium.folder.path(), test.run.config);
        // Both exist although the second was made after the first, so making one removes no fresh
        // one. Afterwards each is removed by itself.
        for (const QString& folder : {next.folder, parallel.folder}) {
            QVERIFY(QFileInfo::exists(folder));
            RemoveTemporaryCopy(folder, config);
            QVERIFY(!QFileInfo::exists(folder));
        }
    }

    void AFolderIsTriedWithoutATrace()
    {
        const QTemporaryDir folder;
        // None of the three levels exists yet, so the attempt has to create them all, and to
        // remove them all again, as the next line checks.
        QVERIFY(CanCreateFolder(folder.filePath("a/b/c")));
        QVERIFY(QDir(folder.path()).isEmpty());
        // Neither a relative path nor an empty one is accepted: the result would depend on the
        // current folder.
        QVERIFY(!CanCreateFolder("OrvaneKat"));
        QVERIFY(!CanCreateFolder({}));
        WriteFile(folder.filePath("file"), "");
        // Below a file there can be no folder, whatever rights the user has.
        QVERIFY(!CanCreateFolder(folder.filePath("file/a")));
    }

    // The rows go from no autorun.inf at all to a command whose program has a blank in its name.
    void AutostartFindsItsProgram_data()
    {
        QTest::addColumn<QByteArray>("settings");
        QTest::addColumn<QString>("program");
        QTest::addColumn<QStringList>("arguments");
        QTest::newRow("no file") << QByteArray() << "Install" << QStringList();
        QTest::newRow("arguments") << QByteArray("open=install.exe -LANGUAGE:fr") << "Install"
                                   << QStringList{"-LANGUAGE:fr"};
        // The first blank doesn't end the program's name here. "Setup\my setup /a" gives the
        // existing file "Setup/my setup", with the backslash turned, and "/a" remains as the
        // argument.
        QTest::newRow("a blank in the name")
            << QByteArray("open=Setup\\my setup /a") << "Setup/my setup" << QStringList{"/a"};
    }

    void AutostartFindsItsProgram()
    {
        QFETCH(const QByteArray, settings);
        QFETCH(const QString, program);
        const QTemporaryDir medium;
        // Both programs exist in every row, so that the settings decide which one is found and not
        // what happens to be there.
        WriteFile(medium.filePath("Install"), "");
        WriteFile(medium.filePath("Setup/my setup"), "");
        if (!settings.isEmpty())
            WriteFile(medium.filePath("autorun.inf"), "[autorun]\r\n" + settings + "\r\n");
        // For "install.exe -LANGUAGE:fr" the program is the file Install on the medium, without
        // the ending and in its own letters, and the rest becomes the argument.
        const TProgramCall call = ReadAutostart(medium.path());
        QCOMPARE(call.program, medium.filePath(program));
        QTEST(call.arguments, "arguments");
    }
};

ORVANE_TEST(TInstallerWindowTest)
#include "installer_window_test.moc"
