// A manual of 500 pages: the time until its first page is seen, and what turning pages keeps in memory.
#include "configuration/config.h"
#include "documents/document_viewer.h"
#include "imaging/pdf_pages_view.h"
#include "measure.h"

#include <QApplication>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfView>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <QTimer>
#include <ctime>

namespace {

// Writes a manual, then opens it by turns in our viewer and in a bare QPdfView, each time until
// the first page can be seen. A page counts as seen when one pixel of the window is red, so the
// head drawn by WriteManual and the spot looked at by WaitForPage belong together. Afterwards our
// viewer goes through all pages and searches them.
constexpr int pageCount = 500;
constexpr QSize windowSize(1000, 700);

// Each page has a red head.
void WriteManual(const QString& fileName)
{
    QPdfWriter writer(fileName);
    // At 72 dots per inch one unit of the painter is one point.
    writer.setResolution(72);
    QPainter painter(&writer);
    for (int page = 0; page < pageCount; ++page) {
        // The writer starts with a page open; a call for page 0 would leave an empty one in front.
        if (page > 0)
            writer.newPage();
        painter.fillRect(0, 0, 560, 100, Qt::red);
        // The baselines run from 130 to 790, below the head that ends at 100, so no text covers
        // the red.
        for (int line = 0; line < 45; ++line)
            painter.drawText(
                20, 130 + 15 * line,
                QString("%1.%2 Die Welle von Hand drehen, und den Spalt messen.").arg(page).arg(line));
    }
}

// Grabs a single pixel, which has to lie within the red head at this window size; there is no time
// limit. The timer wakes the loop every 20 ms, since waiting for events could otherwise last for
// ever once none arrive.
void WaitForPage(QWidget& window)
{
    QTimer waker;
    waker.start(20);
    do
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    while (window.grab({500, 140, 1, 1}).toImage().pixelColor(0, 0) != Qt::red);
}

// Processor time is that of all threads, and stands still while other programs have their turn.
struct TBestTimes
{
    // Keeps the smallest of all rounds in milliseconds, each kind of time for itself, so the two
    // may come from different rounds.
    void Measure(const std::function<void()>& work)
    {
        QElapsedTimer timer;
        timer.start();
        const std::clock_t start = std::clock();
        work();
        processor = std::min(processor, double(std::clock() - start) * 1000 / CLOCKS_PER_SEC);
        clock = std::min(clock, double(timer.nsecsElapsed()) / 1e6);
    }

    // Starts at the largest value so that the first round replaces it.
    double processor = std::numeric_limits<double>::max();
    double clock = std::numeric_limits<double>::max();
};

}  // namespace

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // that platform complains of every window
    const QApplication application(argc, argv);
    const QTemporaryDir folder;
    const QString file = folder.filePath("manual.pdf");
    WriteManual(file);
    TArvConfig config;
    config.OpenProjectFile(folder.filePath("empty.nqk"));
    TArvForm owner({&config}, nullptr);

    std::unique_ptr<TArvDokuForm> viewer;
    const auto openOurs = [&] {
        viewer.reset(ChooseDocumentViewer(owner, file));
        viewer->LoadFile(file, {});
        viewer->resize(windowSize);
        viewer->DisplayDocument();
        viewer->show();
        WaitForPage(*viewer);
    };
    std::unique_ptr<QPdfView> bare;
    const auto openBare = [&] {
        bare = std::make_unique<QPdfView>(nullptr);
        // A child of the view, and so deleted along with it.
        auto* document = new QPdfDocument(bare.get());
        document->load(file);
        bare->setPageMode(QPdfView::PageMode::MultiPage);
        bare->setZoomMode(QPdfView::ZoomMode::FitToWidth);
        bare->setDocument(document);
        bare->resize(windowSize);
        bare->show();
        WaitForPage(*bare);
    };
    TBestTimes ourTimes;
    TBestTimes bareTimes;
    for (int round = 0; round < 30; ++round) {  // in turns, so that both meet the same load
        ourTimes.Measure(openOurs);
        // Closing stays outside the timed work, and the next round starts without a viewer.
        viewer.reset();
        bareTimes.Measure(openBare);
        bare->document()->close();  // later it would tell a view that is gone
        bare.reset();
    }
    PrintComparison("first of 500 pages, processor (aim 1.2)", ourTimes.processor, bareTimes.processor);
    PrintComparison("the same by the clock", ourTimes.clock, bareTimes.clock);

    // The last round closed its viewer, so the manual is opened once more.
    openOurs();
    int mostPictures = 0;
    QElapsedTimer timer;
    timer.start();
    for (int page = 1; page <= pageCount; ++page) {
        viewer->GoToTarget(QString::number(page));
        WaitForPage(*viewer);
        mostPictures = std::max(mostPictures, viewer->findChild<TPdfPagesView*>()->PicturesInMemory());
    }
    // restart gives the time so far and begins again at zero, so the search below is timed alone.
    std::printf("turning all pages: %.1f ms a page, at most %d in memory\n",
                double(timer.restart()) / pageCount, mostPictures);
    // The lines of a page are numbered 0 to 44, so only its last one, such as 17.44, has these
    // words, though in other case.
    const qsizetype hits = viewer->Search("44 die welle").size();
    std::printf("searching all pages: %lld ms for %lld hits\n", timer.elapsed(), hits);
}
