// The message box, the input dialog, the login and the progress dialog, each as the form that it is.
#include "gallery.h"

#include "interface/message_dialogs.h"
#include "interface/progress.h"
#include "interface/window_prompts.h"

#include <QGroupBox>
#include <QVBoxLayout>

namespace {

// Puts message boxes, input dialogs and progress dialogs on gallery pages without running them as
// dialogs. MakePage embeds each form in a group box that bears the form's caption, and stacks the
// boxes from the top. The page functions create the forms with sample texts and differing sets of
// buttons, and the macros at the end register them.
QWidget* MakePage(const QList<TNqForm*>& forms)
{
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    for (TNqForm* form : forms) {
        auto* window = new QGroupBox(form->GetCaption());
        form->EmbedInto(window);
        layout->addWidget(window, 0, Qt::AlignLeft);
    }
    // The stretch takes up the spare height, so the boxes keep their own height at the top.
    layout->addStretch();
    return page;
}

QWidget* MakeMessagePage()
{
    // The last prompt value of each form is one of those offered before it. Where Yes and No are
    // both offered it is No, so the default does not delete or overwrite.
    return MakePage({
        new TMessageForm("!!Möchten Sie ein endgültiges Angebot oder eine Bestellung löschen?",
                         TPromptKind::Warning, PromptYes | PromptNo, PromptNo),
        new TMessageForm("!!Export abgeschlossen!", TPromptKind::Information, PromptOk, PromptOk),
        new TMessageForm("!!Datei vorhanden", TPromptKind::Confirmation,
                         PromptYes | PromptNo | PromptCancel | PromptNoToAll | PromptYesToAll, PromptNo),
        new TMessageForm("!!Datenbankanmeldung fehlgeschlagen", TPromptKind::Error, PromptNo | PromptOk,
                         PromptOk, "!!Details..."),
    });
}

QWidget* MakeInputPage()
{
    return MakePage({
        new TInputForm("!!Konfiguration",
                       "!!Geben Sie den Namen der neuen Konfiguration ein:", "Werkstatt Nord", false),
        new TLoginForm("!!Datenbankanmeldung", {"meier", {}}, {}),
    });
}

QWidget* MakeProgressPage()
{
    auto* download = new TNqFortDLG;
    download->Start("!!Katalog wird geladen...");
    download->SetMessage(
        "/media/service/kataloge/Hydraulikbagger R 936/Zeichnungen/Ausleger/4711-0815_Blatt_03.svg");
    download->SetImage(QIcon::fromTheme("folder-download").pixmap(48));
    // The maximum is set before the position, so that 107 is measured against 230 and the bar
    // stands a little under half.
    download->SetProgressMax(230);
    download->SetProgressPosition(107);
    auto* search = new TNqFortDLG;
    search->Start("!!Suche");
    search->SetMessage("Sechskantschraube");
    auto* quiet = new TNqFortDLG;
    // This one shows the dialog at its barest, with neither a way to cancel nor a bar.
    quiet->Start("!!Laden...", {.canBeCancelled = false, .hasBar = false});
    return MakePage({download, search, quiet});
}

}  // namespace

ORVANE_GALLERY_PAGE("!!Meldungen", MakeMessagePage)
ORVANE_GALLERY_PAGE("!!Geben Sie den Wert ein", MakeInputPage)
ORVANE_GALLERY_PAGE("!!Fortschritt aktuell", MakeProgressPage)
