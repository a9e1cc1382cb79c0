// An A0 scan at 400 dpi and an SVG of 2 MB in the drawing view: opening them beside the bare decoders, a step
// of the wheel beside a widget that paints a plain picture.
#include "foundation/files/file_tools.h"
#include "imaging/image_viewer.h"
#include "imaging/raster_view.h"
#include "interface/style/application.h"

#include "measure.h"

#include <QPainter>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QWheelEvent>
#include <tiffio.h>

#undef signals  // a name in GLib's headers
#include <librsvg/rsvg.h>

namespace {

// Generates a large scan and a large SVG, then times opening them in the viewer beside libtiff and
// librsvg, and wheel steps beside the repaint of a widget that draws one ready picture. That
// repaint is measured once in main and handed on as bareTime. All measurements share one viewer,
// so its file, zoom and links carry over from one to the next and the order of the calls matters.
constexpr QSize sheetSize(18724, 13244);
constexpr QSize windowSize(1920, 1080);

void WriteScan(const QString& fileName)
{
    // A0 is 1189 by 841 mm, and 1189 / 25.4 * 400 gives 18,724 pixels. At one bit per pixel the
    // sheet takes about 31 MB, at 32 bits it would take 992 MB.
    QImage image(sheetSize, QImage::Format_Mono);
    image.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
    // Fills with index 0 of the colour table, which is white.
    image.fill(0);
    QPainter painter(&image);
    painter.setPen(QPen(Qt::black, 6));
    QRandomGenerator random(1);
    for (int shape = 0; shape < 1500; ++shape) {
        const QPoint at(random.bounded(sheetSize.width()), random.bounded(sheetSize.height()));
        painter.drawEllipse(at, random.bounded(500), random.bounded(500));
    }
    // The painter has to let go of the image before it is handed on for saving.
    painter.end();
    TDrawingPicture(image).SaveAsImage(fileName);
}

void DecodeBare(const QString& fileName)
{
    TIFF* tiff = TIFFOpen(qPrintable(fileName), "r");
    // Each strip gets a slot of full strip size, though the last may hold fewer rows. The buffer
    // stays uninitialized, so clearing it doesn't add to the time.
    QByteArray bits(TIFFStripSize(tiff) * TIFFNumberOfStrips(tiff), Qt::Uninitialized);
    for (uint32_t strip = 0; strip < TIFFNumberOfStrips(tiff); ++strip)
        TIFFReadEncodedStrip(tiff, strip, bits.data() + strip * TIFFStripSize(tiff), -1);
    TIFFClose(tiff);
}

QByteArray MakeSvg()
{
    QRandomGenerator random(1);
    const auto number = [&](int low, int high) {
        // The factor 1.0 selects the overload for doubles, so number(-30, 30) gives fractions from
        // -30 up to 30. The blank at the end separates the values in the path.
        return QByteArray::number(low + random.bounded(1.0 * (high - low)), 'f', 1) + ' ';
    };
    QByteArray svg = "<svg xmlns='http://www.w3.org/2000/svg' width='4000' height='2800' font-size='30'>";
    while (svg.size() < 2'000'000) {
        svg += "<path fill='none' stroke='#222' d='M" + number(0, 4000) + number(0, 2800) + 'c';
        // A relative curve takes six numbers, so 36 values make six curves for each path.
        for (int value = 0; value < 36; ++value)
            svg += number(-30, 30);
        svg += "'/>\n";
    }
    // The texts 0 to 99 match the keys of the links that MeasureSvg adds without a rectangle.
    for (int key = 0; key < 100; ++key)
        svg += "<text x='" + number(0, 3900) + "' y='" + number(50, 2800) + "'>" + QByteArray::number(key) +
               "</text>";
    return svg + "</svg>";
}

class TPlainView : public QWidget
{
public:
    TPlainView()
    {
        // Qt then doesn't clear the background before painting, so the repaint costs little more
        // than drawing the picture.
        setAttribute(Qt::WA_OpaquePaintEvent);
        m_image.fill(Qt::white);
        resize(windowSize);
    }

protected:
    void paintEvent(QPaintEvent*) override { QPainter(this).drawImage(0, 0, m_image); }

private:
    QImage m_image = QImage(windowSize, QImage::Format_RGB32);
};

// The cast takes for granted that the current gear is a TFlatView, so a flat drawing has to be
// loaded before this is called.
TFlatView& ViewOf(TNqImgViewer& viewer) { return static_cast<TFlatView&>(*viewer.Gear()); }

void WaitUntilSharp(TFlatView& view)
{
    view.repaint();
    // Sleeps until an event arrives and then asks again, so the step that makes the view sharp has
    // to reach it through the event loop.
    while (!view.IsSharp())
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// Of several steps in one direction, the best time until the first frame and until the sharp one.
void MeasureWheel(const char* name, TFlatView& view, int notch, double bareTime)
{
    double first = std::numeric_limits<double>::max();
    double sharp = first;
    for (int step = 0; step < 8; ++step) {
        // Each step starts from a sharp picture, so work left from the step before doesn't count
        // towards this one.
        WaitUntilSharp(view);
        const QPointF at(800, 500);
        // Qt counts the wheel in eighths of a degree, and 120 is one usual notch. The sign of
        // notch gives the direction.
        QWheelEvent event(at, at, {}, {0, 120 * notch}, {}, {}, Qt::NoScrollPhase, false);
        QElapsedTimer timer;
        timer.start();
        QApplication::sendEvent(&view, &event);
        view.repaint();
        first = std::min(first, double(timer.nsecsElapsed()) / 1e6);
        WaitUntilSharp(view);
        // The timer runs on from the wheel event, so this time includes the first frame.
        sharp = std::min(sharp, double(timer.nsecsElapsed()) / 1e6);
    }
    std::printf("%-44s %9.2f ms  bare %9.2f ms  factor %5.2f  sharp after %.0f ms\n", name, first, bareTime,
                first / bareTime, sharp);
}

void MeasureSvg(TNqImgViewer& viewer, const QString& fileName, double bareTime)
{
    WriteTextToFile(fileName, MakeSvg());
    viewer.SetZoom(100);
    const auto open = [&] {
        viewer.LoadFromFile(fileName);
        for (int key = 0; key < 100; ++key)
            viewer.AddLink({.key = QString::number(key), .linkStyle = lsFull});
    };
    Compare("2 MB SVG: open, with 100 hotspots", open,
            [&] { g_object_unref(rsvg_handle_new_from_file(qPrintable(fileName), nullptr)); });
    viewer.SetZoom(150);
    MeasureWheel("2 MB SVG, 100 hotspots: wheel in", ViewOf(viewer), 1, bareTime);
    MeasureWheel("2 MB SVG, 100 hotspots: wheel out", ViewOf(viewer), -1, bareTime);
    // The same file stays open, so the next two lines differ from the two above by the hotspots
    // alone.
    viewer.ClearLinks();
    MeasureWheel("2 MB SVG: wheel in", ViewOf(viewer), 1, bareTime);
    MeasureWheel("2 MB SVG: wheel out", ViewOf(viewer), -1, bareTime);
}

}  // namespace

int main(int argc, char** argv)
{
    const TNqApplication application(argc, argv);  // with the style that paints our scroll bars
    const QTemporaryDir folder;
    const QString scan = folder.filePath("a0.tif");
    WriteScan(scan);

    TNqImgViewer viewer;
    viewer.resize(windowSize);
    viewer.show();
    TPlainView plain;
    plain.show();
    QApplication::processEvents();

    Compare(
        "A0 scan: open", [&] { viewer.LoadFromFile(scan); }, [&] { DecodeBare(scan); });
    // Loading can return before the view is sharp; this run also waits for that.
    Compare(
        "A0 scan: open and show it sharp",
        [&] {
            viewer.LoadFromFile(scan);
            WaitUntilSharp(ViewOf(viewer));
        },
        [&] { DecodeBare(scan); });

    viewer.SetZoom(150);
    // repaint paints at once, where update would just queue an event and leave nothing to time.
    const double bareTime = Measure([&] { plain.repaint(); });
    MeasureWheel("A0 scan: wheel in", ViewOf(viewer), 1, bareTime);
    MeasureWheel("A0 scan: wheel out", ViewOf(viewer), -1, bareTime);
    for (int number = 0; number < 100; ++number) {
        // Ten columns and ten rows: number 37 lies at x = 1000 + 7 * 1700 = 12,900 and y = 800 + 3
        // * 1200 = 4,400. The last one ends at 16,420 and 11,720, still on the sheet.
        const QRect callout(1000 + number % 10 * 1700, 800 + number / 10 * 1200, 120, 120);
        viewer.AddLink({.rect = callout, .key = QString::number(number), .linkStyle = lsFull});
    }
    MeasureWheel("A0 scan, 100 hotspots: wheel in", ViewOf(viewer), 1, bareTime);
    MeasureWheel("A0 scan, 100 hotspots: wheel out", ViewOf(viewer), -1, bareTime);
    MeasureSvg(viewer, folder.filePath("large.svg"), bareTime);
}
