// A table of 1,000 pages as PDF, beside a bare QPdfWriter that paints the same texts at the same places.
// Aims: within 2 times, in steady memory, and a preview that opens at once.
#include "measure.h"
#include "printing/bare_pdf.h"
#include "printing/preview_form.h"
#include "printing/simple_printer.h"

#include <QApplication>
#include <QTemporaryDir>

namespace {

// Lays out a table of 53,000 rows, writes the document as PDF beside a bare writer that paints its
// texts, and times opening a preview of it. The one laid-out document serves all three, so the
// layout comes first; it is timed once and stays out of the comparison.
constexpr int rowCount = 53'000;

}  // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const QTemporaryDir folder;

    TCustom2DStringArray table;
    for (int row = 0; row < rowCount; ++row) {
        // Row 100 becomes "101", "40.100700.07", "Sechskantschraube M19 × 110, verzinkt", "2" and
        // "100,21".
        table.AddRow({QString::number(row + 1), QString("40.%1.07").arg(100'000 + 7 * row),
                      QString("Sechskantschraube M%1 × %2, verzinkt").arg(4 + row % 17).arg(10 + row % 191),
                      QString::number(1 + row % 9), QString("%1,%2").arg(row % 997).arg(10 + row % 89)});
    }
    TNqSimplePrinter printer;
    printer.Title = "Teileliste";
    printer.SetColumnCount(table.ColCount());
    for (int i = 0; i < table.ColCount(); ++i) {
        // The long description in column 2 gets three times the width of the others; the two
        // columns of numbers after it are aligned to the end.
        printer.SetColumnWidth(i, i == 2 ? 3 : 1);
        printer.SetColumnCaption(i, "Spalte");
        printer.SetCellAlignment(i, i > 2 ? TMixedStringAlign::End : TMixedStringAlign::Start);
    }
    QElapsedTimer timer;
    timer.start();
    const TNqVPEngine& document = printer.LayOutTable(table);
    std::printf("%d pages made in %lld ms\n", document.GetPageCount(), timer.elapsed());

    // The peak so far includes table and document. What writing adds is printed before the bare
    // writer runs, so its memory does not count.
    const long before = PeakMegabytes();
    const double ours = MeasureLong([&] { document.WritePdf(folder.filePath("ours.pdf")); });
    std::printf("memory: %ld MB with the document, %ld MB more for writing it\n", before,
                PeakMegabytes() - before);
    PrintComparison("PDF, ours with the frames of its cells", ours,
                    MeasureLong([&] { WriteBare(document, folder.filePath("bare.pdf")); }));

    // Each run makes a new preview and destroys it again. grab() paints the window at once,
    // without waiting for the event loop, so the time includes the first picture.
    std::printf("preview open and painted in %.1f ms\n", Measure([&] {
                    TFormNqArvPreview preview(printer.Title);
                    document.ConnectDevice(preview.Device());
                    preview.resize(1400, 900);
                    preview.show();
                    preview.grab();
                }));
}
