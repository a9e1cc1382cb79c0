// The windows of the installer and of the uninstaller. The programs' own folder stands for the medium.
#include "demo.h"

#include "foundation/text/translation.h"
#include "installer/pages/copy_page.h"
#include "installer/pages/error_details_window.h"
#include "installer/pages/install_form.h"
#include "installer/pages/parameter_window.h"
#include "installer/pages/start_form.h"
#include "installer/pages/uninstall_window.h"
#include "installer/setup/installer_keys.h"

namespace {

// An installation that is set up far enough for its windows to open, with a folder below the
// demo's as its target. It is a base class of its own so that all this is done before the
// installer's form is constructed.
struct TDemoRun
{
    explicit TDemoRun(TDemo& demo)
    {
        // Remembered before the run reads its configuration and given back to it below, so that
        // the installer opens in the language the gallery had.
        const QString language = CurrentLanguage();
        run.OpenConfiguration({{}, demo.ProjectFile()});
        run.ReadParameters();
        const QString folder = demo.folder.filePath("installed");
        QDir().mkpath(folder);
        run.parameters.SetInstallParam(params::InstDir, folder);
        run.ChangeLanguage(language);
        // The last pages have installed it: its menu entries must not land in the menu of this machine.
        run.parameters.SetFlag(params::AllUsers, false);
        // Menu entries of a user go below this folder on Linux desktops. The variable holds for
        // the whole process, so it stays set after this page.
        qputenv("XDG_DATA_HOME", QFile::encodeName(demo.folder.filePath("menu")));
        SetTextSource(&demo.texts);  // the run has put its own there
    }

    TInstallRun run = TInstallRun(GetProgramDir());
    // Read before the installer's form exists, so that TDemoInstaller can make the gallery's
    // window the main form again.
    TNqForm* galleryForm = TNqForm::MainForm();
};

// The order of the bases matters: TDemoRun is constructed first and destroyed last, so the run
// that TARVInstallForm gets is ready when the form starts and still there when it ends.
class TDemoInstaller : public TDemoRun, public TARVInstallForm
{
public:
    explicit TDemoInstaller(TDemo& demo) : TDemoRun(demo), TARVInstallForm(run) { SetMainForm(galleryForm); }
};

using TGoThere = std::function<void(TDemoInstaller& installer)>;

// Enters a page under the name with the prefix, so "welcome" becomes installer-welcome. A showing
// makes an installer of its own and lets goThere lead it to the wanted page, so the steps and
// flags of one page don't reach the next.
TGalleryPage PageOfInstaller(const QString& name, const TGoThere& goThere)
{
    return {"installer-" + name, [goThere](TDemo& demo) {
                auto* installer = new TDemoInstaller(demo);
                goThere(*installer);
                return MakePageOfForms({installer});
            }};
}

// Counts the steps after the first page: 0 stays on the welcome page, and 3 goes on three times
// and ends at "mode".
TGoThere GoOn(int steps)
{
    return [steps](TDemoInstaller& installer) {
        installer.FirstPage();
        for (int i = 0; i < steps; ++i)
            installer.NextPage();
    };
}

// Enters one external setup, as the count 1 and the entry Install0 say; the numbering starts at 0.
// The list is loaded from the configuration, so both must be written before.
void AddSetup(TDemoInstaller& installer)
{
    TArvConfig& config = installer.run.config;
    config.WriteAttribute(keys::ExternalInstallers, "Count", "1");
    config.WriteString(keys::ExternalInstallers + "\\Install0\\InstallExe", "setup.sh");
    installer.run.installers.LoadFromConfig(config);
}

// The array is there for the constructors of its elements, which enter the pages at the start of
// the program.
const std::array installerPages = {
    PageOfInstaller("welcome", GoOn(0)),
    PageOfInstaller("language", GoOn(1)),
    PageOfInstaller("folder", GoOn(2)),
    PageOfInstaller("mode", GoOn(3)),
    PageOfInstaller("options", GoOn(4)),
    PageOfInstaller("disk-check", GoOn(5)),
    PageOfInstaller("add-on",
                    [](TDemoInstaller& installer) {
                        installer.run.parameters.SetFlag(params::InstallSvg, true);
                        installer.AppendAfterCopyPages();
                    }),
    PageOfInstaller("external",
                    [](TDemoInstaller& installer) {
                        AddSetup(installer);
                        installer.AppendAfterCopyPages();
                    }),
    PageOfInstaller("finished", [](TDemoInstaller& installer) { installer.AppendAfterCopyPages(); }),
    PageOfInstaller("failed", [](TDemoInstaller& installer) { installer.AppendFailurePages(); }),
};

// Windows that open over the installer's.
QWidget* MakePageOfDialogs(TDemo& demo, const std::function<QList<TNqForm*>(TDemoInstaller& owner)>& make)
{
    auto* installer = new TDemoInstaller(demo);
    QWidget* page = MakePageOfForms(make(*installer));
    // The installer becomes a child of the page, so it lives as long as the dialogs that refer to
    // it and goes with the page.
    installer->setParent(page);
    // Hidden explicitly, as a child would otherwise appear together with its parent when the page
    // is shown.
    installer->hide();
    return page;
}

const TGalleryPage startPage("installer-start", [](TDemo& demo) {
    return MakePageOfDialogs(demo, [](TDemoInstaller& installer) -> QList<TNqForm*> {
        return {new TFormStartDlg(installer, installer.run)};
    });
});

// As the maker of a catalogue may want it.
const TGalleryPage designedStartPage("installer-start-designed", [](TDemo& demo) {
    return MakePageOfDialogs(demo, [](TDemoInstaller& installer) -> QList<TNqForm*> {
        QPixmap picture(640, 420);
        picture.fill(0xdfe9ef);
        // The picture goes into the install folder, which TDemoRun has already created; save would
        // fail without it.
        const QString fileName = installer.run.parameters.InInstallFolder("start.png");
        picture.save(fileName);
        TArvConfig& config = installer.run.config;
        config.Write(keys::HasStartDesign, true);
        config.Write(keys::StartDesignPicture, fileName);
        config.Write(keys::StartDesignLink, "https://pumps.example");
        config.WriteString("Custom\\PrgNameInst", "Pumpenwerk Tal");
        config.WriteAttribute("Custom\\PrgNameInst", "NameTransp", "1");
        config.WriteString("Custom\\InstallText", "Werkstraße 1, 00932 Tal");
        // Both buttons get the same height and differ in their left edge: 40 for the exit and 460
        // for the start. The values are written as text, like the other attributes here.
        for (const auto& [button, left] : {std::pair("BtnExit", "40"), std::pair("BtnStartInst", "460")}) {
            const QString key = QString("Custom\\") + QString::fromLatin1(button);
            config.WriteAttribute(key, "Top", "360");
            config.WriteAttribute(key, "Left", QString::fromLatin1(left));
        }
        return {new TFormStartDlg(installer, installer.run)};
    });
});

const TGalleryPage copyPage("installer-copying", [](TDemo& demo) {
    return MakePageOfDialogs(demo, [](TDemoInstaller& installer) -> QList<TNqForm*> {
        return {new TCopyFileDLg(installer, installer)};
    });
});

const TGalleryPage detailsPage("installer-details", [](TDemo& demo) {
    return MakePageOfDialogs(demo, [](TDemoInstaller& installer) -> QList<TNqForm*> {
        TInstCfgList& parameters = installer.run.parameters;
        TInstallFailures failures;
        failures.Add("(DE) /opt/Pumpen/DATA/KATALOG.adt",
                     "!!Datei wird evt. von einem anderen Programm benutzt.");
        TArvConfigXML log(parameters.InstallLogFile());
        // Written before the windows are made, because they are given the parameters, which name
        // the log file, and not the list of failures.
        failures.Write(log);
        return {new TFinst_ErrorDetails(installer, parameters), new TForm_InstDebug(installer, parameters)};
    });
});

struct TDemoUninstallation
{
    explicit TDemoUninstallation(const QString& folder) : uninstallation(folder) {}

    TUninstallation uninstallation;
};

// The same order of bases as in TDemoInstaller: the window takes a reference to the
// uninstallation, which must therefore be constructed before it and destroyed after it.
struct TDemoUninstaller : TDemoUninstallation, TUninstallWindow
{
    explicit TDemoUninstaller(const QString& folder)
        : TDemoUninstallation(folder),
          TUninstallWindow(uninstallation)
    {}
};

const TGalleryPage uninstallerPage("uninstaller", [](TDemo& demo) {
    const QString folder = demo.folder.filePath("uninstalled");
    TArvConfigXML log(folder + "/Uninstall.log");
    // Puts a menu entry in the log before the uninstaller is made for the same folder, so that the
    // log isn't empty when it is read.
    WriteInstallLogValue(log, "Deinstall\\AppLink", "/usr/share/applications/Pumpen.desktop");
    return MakePageOfForms({new TDemoUninstaller(folder)});
});

}  // namespace
