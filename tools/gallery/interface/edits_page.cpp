// The edits for texts in several languages and of several lines, for numbers and for files.
#include "gallery.h"

#include "interface/edits/file_edits.h"
#include "interface/edits/float_spin_edit.h"
#include "interface/edits/memo_edit.h"
#include "interface/edits/multi_language_edit.h"

#include <QFormLayout>
#include <QGroupBox>

namespace {

// Builds three pages of edits with sample values: language, number and memo edits, file edits, and
// the form for a text of several lines. MakeLanguageEdit turns a list of texts into a
// TArvMultiSprache and assigns it to a new edit, so MakeTextPage only has to name the editor type
// and the texts. The first two pages lay out their edits as labelled rows, while the third embeds
// a whole form.
TNqSprachEdit* MakeLanguageEdit(TNqSprachEditorType type, const QStringList& texts)
{
    TArvMultiSprache value;
    // The position in texts decides the language: two texts fill DE and EN and leave FR unset. A
    // fourth text would index past the end of the language list.
    for (int i = 0; i < texts.size(); ++i)
        value.SetText(QStringList{"DE", "EN", "FR"}[i], texts[i]);
    auto* edit = new TNqSprachEdit(type);
    edit->AssignValue(value);
    return edit;
}

QWidget* MakeTextPage()
{
    auto* number = new TNqFloatSpinEdit;
    number->setRange(0, 10000);
    number->setValue(12.8);
    auto* memo = new TNqMemoEdit;
    memo->SetText("Anlieferung nur vormittags.\r\nBitte vorher anrufen.");
    // The empty third text sets FR explicitly to an empty string, whereas a shorter list would not
    // set it at all.
    auto* warning = MakeLanguageEdit(TNqSprachEditorType::EditCtrl,
                                     {"Vor dem Einbau die Dichtlippe fetten.\r\nDen Ring gerade einpressen.",
                                      "Grease the sealing lip before fitting.", ""});
    // Switched on after the value is assigned; the German text has a line break, so it needs more
    // than one line.
    warning->SetMultiLine(true);
    auto* locked =
        MakeLanguageEdit(TNqSprachEditorType::MemoCtrl, {"Hydraulikzylinder", "Hydraulic cylinder"});
    // Locked only after MakeLanguageEdit has filled it, so the edit shows both texts but takes no
    // input.
    locked->SetReadOnly(true);

    auto* page = new QWidget;
    // The layout is installed on page, and addRow makes each edit a child of page, so deleting the
    // page deletes them too.
    auto* fields = new QFormLayout(page);
    fields->addRow("!!Bezeichnung",
                   MakeLanguageEdit(TNqSprachEditorType::EditCtrl,
                                    {"Radialwellendichtring 45 × 62 × 8", "Rotary shaft seal 45 × 62 × 8",
                                     "Joint à lèvre 45 × 62 × 8"}));
    fields->addRow("!!Beschreibung",
                   MakeLanguageEdit(TNqSprachEditorType::MemoCtrl, {"Nitrilkautschuk\r\nmit Staublippe",
                                                                    "Nitrile rubber\r\nwith dust lip"}));
    fields->addRow("!!Zeichnung", MakeLanguageEdit(TNqSprachEditorType::FileEditCtrl,
                                                   {"/media/kataloge/Mustra/Laufrad_de.svg",
                                                    "/media/kataloge/Mustra/Laufrad_en.svg"}));
    fields->addRow("!!Basis-Verzeichnis",
                   MakeLanguageEdit(TNqSprachEditorType::DirEditCtrl, {"/media/kataloge/Mustra"}));
    fields->addRow("!!Baugruppe", locked);
    fields->addRow("!!Kommentar", warning);
    fields->addRow("!!Bemerkung", memo);
    fields->addRow("!!Preis", number);
    return page;
}

QWidget* MakeFilePage()
{
    auto* log = new TNqFileNameEdit(TFileEditKind::Save);
    log->setText("/home/meier/Log/ImportPrice.log");
    auto* files = new TNqMultiFileEdit;
    // The second entry is a pattern with an asterisk, so the list shows a plain file name beside a
    // wildcard.
    files->SetFiles({"/home/meier/Preise/Preisliste 2027.xls", "/home/meier/Preise/Aktion_*.csv"});

    auto* page = new QWidget;
    auto* fields = new QFormLayout(page);
    fields->addRow("!!Import-Datei:", files);
    fields->addRow("!!Logdatei", log);
    fields->addRow("!!Basis-Verzeichnis", new TNqFileNameEdit(TFileEditKind::Folder));
    return page;
}

QWidget* MakeMultilinePage()
{
    auto* page = new QWidget;
    auto* form = new TDlgMultilineEditForm("Nitrilkautschuk\r\nmit Staublippe", false);
    // The page gets no layout here; the form is handed the page and places itself in it.
    form->EmbedInto(page);
    return page;
}

const TGalleryPage textPage("text-edits", MakeTextPage);
const TGalleryPage filePage("file-edits", MakeFilePage);
const TGalleryPage multilinePage("multiline-text", MakeMultilinePage);

}  // namespace
