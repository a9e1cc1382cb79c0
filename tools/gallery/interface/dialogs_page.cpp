// The message box, the input dialog, the login and the progress dialog, each as the form that it is.
#include "gallery.h"

#include "interface/forms/message_dialogs.h"
#include "interface/forms/progress.h"
#include "interface/forms/window_prompts.h"
#include "interface/style/named_pictures.h"

namespace {

// Builds three pages of forms filled with sample texts: messages, inputs and progress. Each
// function creates its forms with new and hands them to MakePageOfForms in one list, and the
// constants at the end register the functions under the names of the pages. The progress forms are
// started and filled before they are handed over.
QWidget* MakeMessagePage()
{
    // In each TMessageForm the fourth argument is one of the buttons that the third joins with a
    // bar. The error form also pairs PromptNo with a text of its own, !!Details...
    return MakePageOfForms({
        new TMessageForm("!!Möchten Sie ein endgültiges Angebot oder eine Bestellung löschen?",
                         TPromptKind::Warning, PromptYes | PromptNo, PromptNo),
        new TMessageForm("Der Export ist abgeschlossen. Die Datei liegt im Ordner Dokumente.",
                         TPromptKind::Information, PromptOk, PromptOk),
        new TMessageForm("!!Datei vorhanden", TPromptKind::Confirmation,
                         PromptYes | PromptNo | PromptCancel | PromptNoToAll | PromptYesToAll, PromptNo),
        new TMessageForm("!!Datenbankanmeldung fehlgeschlagen", TPromptKind::Error, PromptNo | PromptOk,
                         PromptOk, {{PromptNo, "!!Details..."}}),
        new TFXmlError("!!Fehlerinformation aus Konfigurationsdatei",
                       "Opening and ending tag mismatch. (212:14)\r\n/media/service/kataloge/K80/Arv.nqk"),
    });
}

QWidget* MakeInputPage()
{
    // The login takes its heading and details as one string: the first line is the heading, each
    // further line a label, a tab and a value.
    return MakePageOfForms({
        new TInputForm("!!Konfiguration",
                       "!!Geben Sie den Namen der neuen Konfiguration ein:", "Werkstatt Nord", false),
        new TArvLoginDialog(QString("!!Datenbankanmeldung") + "\n!!Datenbanktyp\tMySQL\nServer\twerkstatt-02",
                            {"meier", {}}, {}),
    });
}

QWidget* MakeProgressPage()
{
    auto* download = new TNqFortDLG;
    download->Start("!!Katalog wird geladen...");
    download->SetMessage(
        "/media/service/kataloge/Kreiselpumpe Mustra K 80-250/Zeichnungen/Laufrad/4711-0815_Blatt_03.svg");
    download->SetImage(GetNamedGraphic("ImgTransferIncoming", {40, 40}));
    // Maximum and position together put the bar at 107 of 230, a little under half.
    download->SetProgressMax(230);
    download->SetProgressPosition(107);
    auto* search = new TNqFortDLG;
    search->Start("!!Suche");
    search->SetMessage("Sechskantschraube");
    auto* quiet = new TNqFortDLG;
    // The bare variant, without a cancel button and without a bar; the two forms above keep the
    // defaults of Start.
    quiet->Start("!!Laden...", {.canBeCancelled = false, .hasBar = false});
    return MakePageOfForms({download, search, quiet});
}

const TGalleryPage messagePage("messages", MakeMessagePage);
const TGalleryPage inputPage("input", MakeInputPage);
const TGalleryPage progressPage("progress", MakeProgressPage);

}  // namespace
