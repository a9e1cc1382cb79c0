// An A0 scan at 400 dpi: opening it beside libtiff alone, and reducing it beside reading its bits once.
#include "measure.h"
#include "pictures/drawing_picture.h"
#include "pictures/raster/bilevel.h"
#include "pictures/raster/raster.h"

#include <QCoreApplication>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QtEndian>
#include <bit>
#include <cmath>
#include <tiffio.h>

namespace {

// Circles and straight lines of a pen of a quarter of a millimetre, and the dust of a scanner.
QImage DrawScan()
{
    // A0 is 1189 × 841 mm: 1189 / 25.4 × 400 makes 18,724 pixels and 841 / 25.4 × 400 makes
    // 13,244. At one bit each that is about 31 MB.
    QImage scan = AllocateImage(18'724, 13'244, QImage::Format_Mono);
    scan.fill(0);
    const auto dot = [&](QPoint place, int side) {
        // Cut to the image, because SetBit gets no bounds to check. A dot wholly outside leaves an
        // empty rectangle, and the loops do not run.
        const QRect pen = QRect(place, QSize(side, side)) & scan.rect();
        for (int y = pen.top(); y <= pen.bottom(); ++y) {
            for (int x = pen.left(); x <= pen.right(); ++x)
                SetBit(scan.scanLine(y), x);
        }
    };
    // The fixed seed draws the same scan in each run of the program.
    QRandomGenerator random(1);
    const auto anywhere = [&] { return QPoint(random.bounded(scan.width()), random.bounded(scan.height())); };
    for (int shape = 0; shape < 1500; ++shape) {
        const QPoint start = anywhere();
        const double radius = 20 + random.bounded(300);
        const QPointF direction(std::cos(shape), std::sin(shape));
        // One step is one pixel along the circle, and 6.3 is just above 2π, so the circle closes:
        // radius 20 takes 126 steps for a length of 125.7. The line gets the same number of steps.
        for (int step = 0; step < 6.3 * radius; ++step) {
            dot(start + (radius * QPointF(std::cos(step / radius), std::sin(step / radius))).toPoint(), 4);
            dot(start + (step * direction).toPoint(), 4);
        }
    }
    for (int speck = 0; speck < 20'000; ++speck)
        dot(anywhere(), 2);
    return scan;
}

qint64 DecodeBare(const QString& fileName)
{
    TIFF* tiff = TIFFOpen(QFile::encodeName(fileName).constData(), "r");
    const std::unique_ptr<char[]> bits(new char[TIFFStripSize(tiff)]);
    // -1 asks for the whole strip; the result is the number of bytes decoded, or -1 on failure.
    const qint64 size = TIFFReadEncodedStrip(tiff, 0, bits.get(), -1);
    TIFFClose(tiff);
    return size;
}

qint64 CountInk(const QImage& scan)
{
    qint64 ink = 0;
    // Rounded down to whole words of eight bytes, so that the last read stays inside the image: 20
    // bytes would be read as 16.
    const uchar* end = scan.constBits() + scan.sizeInBytes() / 8 * 8;
    for (const uchar* word = scan.constBits(); word < end; word += 8)
        ink += std::popcount(qFromUnaligned<quint64>(word));
    return ink;
}

}  // namespace

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    const QString fileName = folder.filePath("scan.tif");
    TDrawingPicture picture(DrawScan());
    picture.SaveAsImage(fileName);

    // Collects a result from most of the work, so that the compiler cannot drop it as unused; the
    // exit code depends on it.
    qint64 sum = 0;
    Compare(
        "open a group-4 A0 scan at 400 dpi", [&] { sum += picture.LoadFromFile(fileName); },
        [&] { sum += DecodeBare(fileName); });
    const QRect whole = picture.Image().rect();
    // Reading each bit once is the yardstick for the three operations below.
    const auto readBits = [&] { sum += CountInk(picture.Image()); };
    Compare(
        "reduce it to 1,920 pixels",
        [&] {
            // 1920 × 1358 keeps the proportions of the scan, about 1.414 to 1.
            sum += picture.RenderPart(whole, {1920, 1358}).width();
        },
        readBits);
    Compare(
        "a quarter of it at 1,920 pixels",
        [&] {
            // Half the width and half the height, so a quarter of the area, and wholly inside the
            // scan: it ends at 13,362 and 9,622.
            sum += picture.RenderPart({4000, 3000, 9362, 6622}, {1920, 1358}).width();
        },
        readBits);
    // A copy is turned, so that each run starts from the same picture; making the copy is timed
    // too.
    Compare(
        "turn it by a quarter", [&] { TDrawingPicture(picture).Rotate(90); }, readBits);
    std::printf("file %lld KB, in memory %lld MB, ink %.1f %%\n", QFile(fileName).size() >> 10,
                picture.Image().sizeInBytes() >> 20,
                100.0 * CountInk(picture.Image()) / whole.width() / whole.height());
    return sum > 0 ? 0 : 1;
}
