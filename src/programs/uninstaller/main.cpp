// NqUninstall: removes the installation that it lies in.
#include "drivers/drivers.h"
#include "foundation/files/paths.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "installer/pages/uninstall_window.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/window_prompts.h"
#include "interface/style/application.h"

#include <QScopeGuard>

namespace {

// The language libraries are among what is removed, and only message boxes need a text.
class TMessageTexts : public TTextSource
{
public:
    // The id is the index of the translation, one behind the German text: "&Nein" at 2 gives 3,
    // which is "&No". A text that isn't in the list gives -1 + 1 = 0, which no listed text gets.
    int FindTextId(const QString& keyText) const override { return int(m_texts.indexOf(keyText)) + 1; }
    // Takes the id as an index and ignores the text, so it suits only ids that FindTextId() gave
    // for a German text.
    QString GetText(const QString&, int id) const override { return m_texts.at(id); }

private:
    // Each followed by its translation
    QStringList m_texts = {"&Ja",
                           "&Yes",
                           "&Nein",
                           "&No",
                           "OK",
                           "OK",
                           "&Wiederholen",
                           "&Retry",
                           "Abbrechen",
                           "Cancel",
                           "Der installierte Katalog ist noch geöffnet. Bitte beenden Sie den Viewer.",
                           "The installed catalogue is still open. Please close the viewer.",
                           "Andere Benutzer dieses Computers, die ihn geöffnet haben: %s",
                           "Other users of this computer who have it open: %s"};
};

}  // namespace

// Everything that can stop the removal comes before Start(): a missing log, missing rights, and
// the user's answer. The first two end with a failure code, while a user who declines gets
// success.
int main(int argc, char** argv)
{
    UseOwnHome();
    TNqApplication application(argc, argv);
    const TOwnerOfHome owner(GetProgramDir());  // whose menu has the entry
    const TMessageTexts texts;
    // The source is handed over by address, so the texts are declared before the prompts and the
    // window, and outlive both.
    SetTextSource(&texts);
    TWindowPrompts prompts;
    TUserPrompts::Install(&prompts);
    // Declared after the prompts and so run before their destructor: no pointer to a destroyed
    // object stays installed.
    const auto forgetPrompts = qScopeGuard([] { TUserPrompts::Install(nullptr); });
    QApplication::setApplicationDisplayName("Deinstallation");
    QApplication::setQuitOnLastWindowClosed(false);  // the question comes before the window
    RegisterDrivers();                               // they tell whether the catalogue is on a server
    TUninstallation uninstallation(GetProgramDir());
    if (!uninstallation.HasLog()) {
        const QString advice =
            uninstallation.IsCopy()
                ? "\n\nThis folder may be a copy of an installation. Then you can delete it, unless you have "
                  "written notes, orders or quotes here.\n" +
                      GetProgramDir()
                : QString();
        ShowMessageDialog("No uninstall information found!" + advice, TPromptKind::Confirmation, PromptOk);
        return EXIT_FAILURE;
    }
    if (!uninstallation.HasRights()) {
        ShowMessageDialog(
            "The administrator's rights are needed to remove this program. Nothing has been changed.",
            TPromptKind::Warning, PromptOk);
        return EXIT_FAILURE;
    }
    TUninstallWindow window(uninstallation);
    if (!window.AskToRemove())
        return EXIT_SUCCESS;
    // The question is answered, so from here closing the last window may end exec() and with it
    // the program.
    QApplication::setQuitOnLastWindowClosed(true);
    window.show();
    window.Start();
    return QApplication::exec();
}
