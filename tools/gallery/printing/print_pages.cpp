// The preview with a simple table, and the dialogs of printing.
#include "gallery.h"
#include "printing/preview_form.h"
#include "printing/printer_dialogs.h"
#include "printing/simple_printer.h"

namespace {

QWidget* MakeTablePreviewPage()
{
    const QStringList names = {
        "Sechskantschraube M8 × 30", "Radialwellendichtring", "Zahnradpumpe, vollständig",
        "Lagerdeckel mit Buchse und Sicherungsring; nur zusammen mit der Antriebswelle tauschen"};
    TCustom2DStringArray table;
    // Row 1 gives "40.1037.07", the second name, quantity 2 and "13,50". The double remainder
    // keeps the index between 0 and 3, and the long name comes up once in seven rows, at 3, 10, 17
    // and so on, so that wrapped and single lines mix.
    for (int row = 1; row <= 110; ++row) {
        table.AddRow({QString::number(row), QString("40.%1.07").arg(1000 + 37 * row), names[row % 7 % 4],
                      QString::number(1 + row % 6), QString("%1,50").arg(row * 13 % 400)});
    }
    // Static, so the printer outlives this call and the preview made from it. Opening the page
    // again sets the same values on the same object.
    static TNqSimplePrinter printer;
    printer.Title = "Bestellung 2024-117";
    printer.FooterText = "Hydraulikaggregat HA 40";
    printer.Head = {{{"Besteller", "Werkstatt Nord\nAm Hafen 3\n24103 Kiel"},
                     {"Lieferanschrift", "Baustelle Schleuse\nTor 2\n25541 Brunsbüttel"}}};
    const QStringList captions = {"Pos.", "Teilenummer", "Benennung", "Menge", "Preis €"};
    printer.SetColumnCount(int(captions.size()));
    for (int i = 0; i < captions.size(); ++i)
        printer.SetColumnCaption(i, captions[i]);
    // Position, quantity and price are numbers, so heading and cells line up at the end.
    for (const int i : {0, 3, 4}) {
        printer.SetHeaderAlignment(i, TMixedStringAlign::End);
        printer.SetCellAlignment(i, TMixedStringAlign::End);
    }
    // The widths depend on the table's contents and are measured before the table is laid out.
    printer.MeasureColumnWidths(table);

    auto* preview = new TFormNqArvPreview(printer.Title);
    printer.LayOutTable(table).ConnectDevice(preview->Device());
    return preview;
}

QWidget* MakePrinterDialogsPage()
{
    return MakePageOfForms({new TPrintForm({.request = {.lastPage = 3}}, TPrintDialogKind::Document, 3),
                            new TPrintForm({}, TPrintDialogKind::List, 1), new TFormNqPrinterSetupFileDlg});
}

const TGalleryPage tablePreviewPage("print-preview", MakeTablePreviewPage);
const TGalleryPage printerDialogsPage("printer-dialogs", MakePrinterDialogsPage);

}  // namespace
