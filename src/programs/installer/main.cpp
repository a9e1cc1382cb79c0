// Install: puts the catalogue of its medium on this machine. A number as argument does that without asking.
#include "database/transfer/export_mark.h"
#include "drivers/drivers.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/command_line.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/process_endpoint.h"
#include "foundation/system/processes.h"
#include "foundation/system/user_name.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/text.h"
#include "installer/network/old_engine_dialogs.h"
#include "installer/pages/copy_page.h"
#include "installer/pages/install_form.h"
#include "installer/setup/temporary_copy.h"
#include "interface/forms/component_translation.h"
#include "interface/forms/window_prompts.h"
#include "interface/style/application.h"
#include "old_drivers/old_drivers.h"
#include "programs/program_folder.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QTimer>

namespace {

using namespace std::chrono_literals;

const QString listenerName = "Orvane - Install";
// From some sticks, no program can be started. The script "Install" then starts a copy of this one, and names
// the medium.
const QString mediumSwitch = "MEDIUM:";

// Starts the temporary copy of the installer, which does the work. An installation without windows waits for
// its exit code.
int RunTemporaryCopy(const TInstallRun& run, bool waits)
{
    const TTemporaryCopy copy = MakeTemporaryCopy(run.parameters.MediumFolder(), run.config);
    const QString program =
        copy.folder + u'/' + QFileInfo(QCoreApplication::applicationFilePath()).fileName();
    QStringList arguments = QCoreApplication::arguments().mid(1) + QStringList{copy.configuration};
    arguments.removeIf([](const QString& argument) { return argument.startsWith(u'-' + mediumSwitch); });
    // A program that works in a folder of the disc keeps it from being ejected.
    QDir::setCurrent(QDir::homePath());
    // The temporary copy deletes itself, unless it could not even start.
    auto removeCopy = qScopeGuard([&] { DeleteDirectoryTree(copy.folder, true); });
    if (waits)
        return StartProcessAndWait(program, arguments);
    StartProcess(program, arguments);
    removeCopy.dismiss();
    return EXIT_SUCCESS;
}

int InstallWithoutAsking(TInstallRun& run, int mode)
{
    TCopyPanel* progress = nullptr;
    const auto showProgress = [&](TInstallWork& copying) {
        if (!qobject_cast<QApplication*>(QCoreApplication::instance()))
            return;
        progress = new TCopyPanel;
        progress->setContentsMargins(24, 24, 24, 24);
        progress->setWindowTitle(run.parameters.Value(params::InstName));
        TranslateComponent(progress);
        progress->Watch(copying);
        progress->resize(640, 240);
        progress->show();
    };
    const int exitCode = RunUnattended(run, mode, showProgress);
    delete progress;
    return exitCode;
}

int InstallWithWindows(TInstallRun& run)
{
    TARVInstallForm window(run);
    TProcessListener listener(listenerName);
    QObject::connect(&listener, &TProcessListener::MessageReceived, &window, &TARVInstallForm::BringToFront);
    QObject::connect(&window, &TARVInstallForm::Ended, qApp, &QCoreApplication::quit, Qt::QueuedConnection);
    QTimer::singleShot(0, &window, &TARVInstallForm::Start);
    return QApplication::exec();
}

int RunInstaller(std::optional<int> mode)
{
    TWindowPrompts prompts;
    if (!mode)
        TUserPrompts::Install(&prompts);
    const auto forgetPrompts = qScopeGuard([] { TUserPrompts::Install(nullptr); });
    if (!IsProgramFolderReadable())
        return InstallationFailed;
    DeleteForgottenExports();
    RegisterDrivers();
    RegisterOldDrivers();
    RegisterOldEngineDialogs();
    const QString medium = CommandLineSwitchValue(mediumSwitch);
    TInstallRun run(medium.isEmpty() ? GetProgramDir() : medium, GetProgramDir());
    if (!run.OpenConfiguration(QCoreApplication::arguments())) {
        // The language libraries may be missing, too.
        TUserPrompts::Current().Tell(
            "The catalogue is missing beside this program.\n" + run.parameters.MediumFolder() +
                "/ARV.NQK\nPlease unpack or copy the whole catalogue, and start \"Install\" there.",
            TPromptKind::Error);
        return InstallationFailed;
    }
    if (NeedsTemporaryCopy(run.config))
        return RunTemporaryCopy(run, mode.has_value());
    const auto removeCopy =
        qScopeGuard([&] { RemoveTemporaryCopy(run.parameters.MediumFolder(), run.config); });
    run.ReadParameters();
    return mode ? InstallWithoutAsking(run, *mode) : InstallWithWindows(run);
}

bool HandOverToRunningInstaller(const QStringList& arguments)
{
    return !arguments.contains("-NOSINGLESTART", Qt::CaseInsensitive) &&
           SendToOldestListener(listenerName, "show", 5s) == TDelivery::Accepted;
}

// An installation without windows needs no display.
bool NeedsWindows(std::optional<int> mode)
{
    const bool hasDisplay =
        qEnvironmentVariableIsSet("DISPLAY") || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
    return !mode || (mode == unattendedWithProgress && hasDisplay);
}

}  // namespace

int main(int argc, char** argv)
{
    UseOwnHome();
    QStringList arguments;
    for (int i = 0; i < argc; ++i)
        arguments += QString::fromLocal8Bit(argv[i]);
    const std::optional<int> mode = UnattendedMode(arguments);
    std::unique_ptr<QCoreApplication> application;
    if (NeedsWindows(mode))
        application = std::make_unique<TNqApplication>(argc, argv);
    else
        application = std::make_unique<QCoreApplication>(argc, argv);
    QGuiApplication::setQuitOnLastWindowClosed(false);  // dialogs come and go before the main window shows
    if (!mode && HandOverToRunningInstaller(arguments))
        return EXIT_SUCCESS;
    try {
        return RunInstaller(mode);
    } catch (const std::exception& error) {
        if (mode)
            LogFailure(error);
        else
            HandleApplicationException(error);
        return InstallationFailed;
    }
}
