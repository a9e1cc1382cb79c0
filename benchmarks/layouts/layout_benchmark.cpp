// A layout that prints 1,000 pages of table rows, written as PDF, beside a bare QPdfWriter that paints the
// same texts at the same places. Aims: within 2 times, in steady memory.
#include "fields/vis_object.h"
#include "layouts/test_manual.h"
#include "measure.h"
#include "printing/bare_pdf.h"
#include "support/test_catalogue.h"

#include <QApplication>

namespace {

// Lays out a manual with a table of 37,000 rows and writes it as PDF, then has a bare writer paint
// the texts of that same document. Layout and writing are timed apart and compared with the bare
// writer both without and with the layout. The layout must come first, as both writers read its
// pages.
constexpr int rowCount = 37'000;

QString ValueOf(const QString& name, int row)
{
    // Row 20 gives "40.100140.07", "Sechskantschraube M7 × 30, verzinkt", quantity 3 and position
    // 21. A name not listed comes back as its own value.
    if (name == u"MAT.M_BESTNR")
        return QString("40.%1.07").arg(100'000 + 7 * row);
    if (name == u"MAT.M_TEXTNR")
        return QString("Sechskantschraube M%1 × %2, verzinkt").arg(4 + row % 17).arg(10 + row % 191);
    if (name == u"KATALOG.K_MENGE")
        return QString::number(1 + row % 9);
    return name == u"KATALOG.K_POS" ? QString::number(row + 1) : name;
}

}  // namespace

int main(int argc, char** argv)
{
    // Must be set before the application is constructed, which picks the platform then; no display
    // is needed.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    TTestCatalogue catalogue;
    TVisObject vis;
    vis.Setup(catalogue.config, catalogue.dbs);

    TTestPrintRun run({&catalogue.config, &catalogue.dbs, &vis});
    run.data.rowCount = rowCount;
    // The row is read at each call, so the values follow the row that the run has reached.
    run.data.valueOf = [&](const QString& name) { return ValueOf(name, run.data.row); };
    BuildManual(run, {{"Position", {.Name = "KATALOG.K_POS"}, 200, true},
                      {"Bestellnummer", {.Name = "MAT.M_BESTNR"}, 350},
                      {"Benennung", {.Name = "MAT.M_TEXTNR"}},
                      {"Menge", {.Name = "KATALOG.K_MENGE"}, 200, true}});

    // Peaks never fall, so each difference shows how far a step went beyond all earlier ones. The
    // last reading is taken before the bare writer runs and leaves its memory out.
    const long atStart = PeakMegabytes();
    const double layingOut = MeasureLong([&] {
        run.document.OpenDocument();
        run.root.Print();
    });
    const long withDocument = PeakMegabytes();
    const double writing = MeasureLong([&] { run.document.WritePdf(catalogue.folder.filePath("ours.pdf")); });
    std::printf("%d pages laid out in %.0f ms, written in %.0f ms\n", run.document.GetPageCount(), layingOut,
                writing);
    std::printf("memory: %ld MB for the document after two runs, %ld MB more for writing it\n",
                withDocument - atStart, PeakMegabytes() - withDocument);
    const double bare = MeasureLong([&] { WriteBare(run.document, catalogue.folder.filePath("bare.pdf")); });
    PrintComparison("PDF of the document", writing, bare);
    PrintComparison("layout run and PDF", layingOut + writing, bare);
}
