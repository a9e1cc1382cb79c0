// NqUninstall: removes the installation that it lies in.
#include "foundation/files/paths.h"
#include "foundation/text/translation.h"
#include "installer/pages/uninstall_window.h"
#include "interface/forms/message_dialogs.h"
#include "interface/style/application.h"

namespace {

// The language libraries are among what is removed, and only the buttons of message boxes need a text.
class TButtonTexts : public TTextSource
{
public:
    int FindTextId(const QString& keyText) const override
    {
        return int(QStringList{"&Ja", "&Nein", "OK"}.indexOf(keyText)) + 1;
    }
    QString GetText(const QString&, int id) const override
    {
        return QStringList{"&Yes", "&No", "OK"}.at(id - 1);
    }
};

}  // namespace

int main(int argc, char** argv)
{
    TNqApplication application(argc, argv);
    const TButtonTexts texts;
    SetTextSource(&texts);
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
