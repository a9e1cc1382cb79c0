// NqUninstall: removes the installation that it lies in.
#include "foundation/files/paths.h"
#include "installer/pages/uninstall_window.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/application.h"

int main(int argc, char** argv)
{
    TNqApplication application(argc, argv);
    QApplication::setApplicationDisplayName("Deinstallation");
    QApplication::setQuitOnLastWindowClosed(false);  // the question comes before the window
    TUninstallation uninstallation(GetProgramDir());
    if (!uninstallation.HasLog()) {
        ShowMessageDialog("No uninstall information found!", TPromptKind::Confirmation, PromptOk);
        return EXIT_FAILURE;
    }
    TUninstallWindow window(uninstallation);
    if (!window.AskToRemove())
        return EXIT_SUCCESS;
    QApplication::setQuitOnLastWindowClosed(true);
    window.show();
    window.Start();
    return QApplication::exec();
}
