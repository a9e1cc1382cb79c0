// A table of 1,000 pages as PDF, beside a bare QPdfWriter that paints the same texts at the same places.
// Aims: within 2 times, in steady memory, and a preview that opens at once.
#include "measure.h"
#include "printing/preview_form.h"
#include "printing/simple_printer.h"

#include <QApplication>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <ctime>
#include <sys/resource.h>

namespace {

constexpr int rowCount = 53'000;
constexpr double dotsPerTenth = 300.0 / TenthsPerInch;

long PeakMegabytes()
{
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

// The processor's time, best of two: a run takes seconds, in which other work never rests.
double MeasureLong(const std::function<void()>& work)
{
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 2; ++run) {
        const std::clock_t start = std::clock();
        work();
        best = std::min(best, double(std::clock() - start) * 1000 / CLOCKS_PER_SEC);
    }
    return best;
}

void WriteBare(const TNqVPEngine& document, const QString& fileName)
{
    QPdfWriter writer(fileName);
    writer.setResolution(300);
    writer.setPageMargins({});
    QPainter painter(&writer);
    painter.setFont(QFont(document.GetFontName(), 8));
    for (int page = 1; page <= document.GetPageCount(); ++page) {
        if (page > 1)
            writer.newPage();
        for (const TVPEObject& object : document.GetPageObjects(page)) {
            if (const auto* text = std::get_if<TVPEWideStringTextObject>(&object))
                painter.drawText(QPointF(text->rect.bottomLeft()) * dotsPerTenth, text->text);
        }
    }
}

}  // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const QTemporaryDir folder;

    TCustom2DStringArray table;
    for (int row = 0; row < rowCount; ++row) {
        table.AddRow({QString::number(row + 1), QString("40.%1.07").arg(100'000 + 7 * row),
                      QString("Sechskantschraube M%1 × %2, verzinkt").arg(4 + row % 17).arg(10 + row % 191),
                      QString::number(1 + row % 9), QString("%1,%2").arg(row % 997).arg(10 + row % 89)});
    }
    TNqSimplePrinter printer;
    printer.Title = "Teileliste";
    printer.SetColumnCount(table.ColCount());
    for (int i = 0; i < table.ColCount(); ++i) {
        printer.SetColumnWidth(i, i == 2 ? 3 : 1);
        printer.SetColumnCaption(i, "Spalte");
        printer.SetCellAlignment(i, i > 2 ? TMixedStringAlign::End : TMixedStringAlign::Start);
    }
    QElapsedTimer timer;
    timer.start();
    const TNqVPEngine& document = printer.LayOutTable(table);
    std::printf("%d pages made in %lld ms\n", document.GetPageCount(), timer.elapsed());

    const long before = PeakMegabytes();
    const double ours = MeasureLong([&] { document.WritePdf(folder.filePath("ours.pdf")); });
    std::printf("memory: %ld MB with the document, %ld MB more for writing it\n", before,
                PeakMegabytes() - before);
    PrintComparison("PDF, ours with the frames of its cells", ours,
                    MeasureLong([&] { WriteBare(document, folder.filePath("bare.pdf")); }));

    std::printf("preview open and painted in %.1f ms\n", Measure([&] {
                    TFormNqArvPreview preview(printer.Title);
                    document.ConnectDevice(preview.Device());
                    preview.resize(1400, 900);
                    preview.show();
                    preview.grab();
                }));
}
