/*
 * Does the work on pixels that the codecs and their callers share: allocation under a limit,
 * conversion to plain images, scaling, turning and reduction to black and white. New pixels come
 * from AllocateImage in most places, so that a refused size shows as a null image, which the steps
 * after it pass on. Mono images take paths of their own through the functions of bilevel.h, while
 * others are painted as RGB32 and brought back to greys if they had no colours. The two limits are
 * atomic and can be changed while other threads read them.
 */
#include "pictures/raster/raster.h"

#include "pictures/raster/bilevel.h"

#include <QPainter>
#include <atomic>
#include <cmath>

namespace {

std::atomic<qint64> memoryLimit = qint64(1024) << 20;
std::atomic<std::chrono::milliseconds> timeLimit{std::chrono::seconds(30)};

// An RGB32 image has no table and counts as coloured, without a look at its pixels.
bool HasGreysOnly(const QImage& image)
{
    return image.format() == QImage::Format_Grayscale8 || (image.colorCount() > 0 && image.allGray());
}

QImage WhiteImage(QSize size)
{
    QImage image = AllocateImage(size.width(), size.height(), QImage::Format_RGB32);
    image.fill(Qt::white);
    return image;
}

// Black with an opacity of 128 becomes 0 + 127, a middle grey. A weighted channel is at most the
// opacity, so the sum stays within 255.
QRgb OnWhite(QRgb colour)
{
    const QRgb weighted = qPremultiply(colour);
    const int white = 255 - qAlpha(colour);
    return qRgb(qRed(weighted) + white, qGreen(weighted) + white, qBlue(weighted) + white);
}

// The pixels of a piece as RGB32; those of an RGB32 image are not copied.
QImage TrueColourPiece(const QImage& image, const QRect& piece)
{
    if (image.format() != QImage::Format_RGB32)
        return image.copy(piece).convertToFormat(QImage::Format_RGB32);
    // This image borrows the pixels, so it must not outlive the one it came from, and the piece
    // must lie inside that one.
    return QImage(image.constScanLine(piece.top()) + piece.left() * sizeof(QRgb), piece.width(),
                  piece.height(), image.bytesPerLine(), image.format());
}

// In bands, so that a large picture of 8 bits is never there with 32 as a whole.
void PaintReduced(QPainter& painter, const QImage& image, const QRect& source, const QRect& target)
{
    constexpr qint64 bandPixels = 4 << 20;
    // About 16 MB for each band: 10,000 by 10,000 pixels make 23 bands. There are never more bands
    // than target rows, so none is empty.
    const qint64 bandCount =
        std::clamp<qint64>(qint64(source.width()) * source.height() / bandPixels, 1, target.height());
    const auto sourceRow = [&](qint64 row) { return int(row * source.height() / target.height()); };
    for (qint64 band = 0; band < bandCount; ++band) {
        // Both ends are computed from the band's number, so neighbours meet without a gap: 10 rows
        // in 3 bands are 0 to 3, 3 to 6 and 6 to 10.
        const int first = int(band * target.height() / bandCount);
        const int end = int((band + 1) * target.height() / bandCount);
        // If only the width is reduced, a band can lie within a single source row, and still needs
        // that row.
        const QRect piece(source.left(), source.top() + sourceRow(first), source.width(),
                          std::max(1, sourceRow(end) - sourceRow(first)));
        painter.drawImage(
            target.left(), target.top() + first,
            TrueColourPiece(image, piece)
                .scaled(target.width(), end - first, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    }
}

}  // namespace

void SetPictureMemoryLimit(int megabytes) { memoryLimit = qint64(megabytes) << 20; }

qint64 PictureMemoryLimit() { return memoryLimit; }

qint64 HelperMemoryLimit()
{
    constexpr qint64 forItsLibraries = 128 << 20;
    // With a limit of 100 MB the helper still gets 128.
    return std::max(PictureMemoryLimit() / 2, forItsLibraries);
}

void SetPictureTimeLimit(std::chrono::milliseconds time) { timeLimit = time; }

std::chrono::milliseconds PictureTimeLimit() { return timeLimit; }

QImage AllocateImage(qint64 width, qint64 height, QImage::Format format)
{
    constexpr qint64 longestSide = 1 << 17;
    if (width < 1 || height < 1 || width > longestSide || height > longestSide)
        return {};
    // Rows are padded to 32 bits, so 100 Mono pixels take 16 bytes. The check comes before the
    // image asks for its memory.
    const qint64 rowBytes = (width * QImage::toPixelFormat(format).bitsPerPixel() + 31) / 32 * 4;
    if (rowBytes * height > PictureMemoryLimit())
        return {};
    QImage image(int(width), int(height), format);
    if (format == QImage::Format_Mono)
        image.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
    return image;
}

void SpreadToBytes(uchar* row, int width, int bits)
{
    // Goes from right to left, because the packed pixels lie at the front of the same row and
    // would be overwritten before they are read. With 2 bits, the byte E4 becomes 3, 2, 1, 0. The
    // row must have room for width bytes.
    for (int x = width - 1; x >= 0; --x)
        row[x] = uchar(row[x * bits / 8] << x * bits % 8) >> (8 - bits);
}

QImage ToPlainImage(QImage image)
{
    if (image.isNull())
        return {};
    // Otherwise a painter would draw the image at another size than its pixels.
    image.setDevicePixelRatio(1);
    if (image.depth() == 1 || image.format() == QImage::Format_Indexed8) {
        if (image.depth() == 1)
            image.convertTo(QImage::Format_Mono);
        // A damaged file has pixels beyond its palette.
        QList<QRgb> colours = image.colorTable();
        colours.resize(1 << image.depth(), qRgb(0, 0, 0));
        std::ranges::transform(colours, colours.begin(), OnWhite);
        // Colours and bits change together, so the picture looks the same and the brighter colour
        // is 0.
        if (image.depth() == 1 && qGray(colours[1]) > qGray(colours[0])) {
            std::swap(colours[0], colours[1]);
            image.invertPixels();
        }
        // Setting a table copies pixels that are shared with another image, so an unchanged one is
        // left alone.
        if (colours != image.colorTable())
            image.setColorTable(colours);
        return image;
    }
    if (image.format() == QImage::Format_Grayscale8 || image.format() == QImage::Format_Grayscale16)
        return std::move(image).convertToFormat(QImage::Format_Grayscale8);
    if (image.hasAlphaChannel()) {
        // OnWhite weights the colours itself and so needs them without the opacity multiplied in.
        image.convertTo(QImage::Format_ARGB32);
        for (int y = 0; y < image.height(); ++y) {
            QRgb* row = reinterpret_cast<QRgb*>(image.scanLine(y));
            std::transform(row, row + image.width(), row, OnWhite);
        }
    }
    return std::move(image).convertToFormat(QImage::Format_RGB32);
}

bool IsBlackAndWhite(const QImage& image)
{
    return image.depth() == 1 && image.colorTable() == QList{qRgb(255, 255, 255), qRgb(0, 0, 0)};
}

QList<QRgb> PaletteOf(const QImage& image)
{
    QList<QRgb> palette = image.colorTable();
    for (int grey = 0; image.format() == QImage::Format_Grayscale8 && grey < 256; ++grey)
        palette += qRgb(grey, grey, grey);
    return palette;
}

QImage RenderImagePart(const QImage& image, const QRectF& area, QSize size)
{
    if (image.isNull() || area.isEmpty())
        return {};
    if (image.depth() == 1)
        return ShadeBilevel(image, area, size).convertToFormat(QImage::Format_RGB32);

    QImage result = WhiteImage(size);
    // Takes a pixel more all round, so that the edges of an enlarged part blend as they do in the whole.
    const QRect source = (area.adjusted(-1, -1, 1, 1) & QRectF(image.rect())).toAlignedRect();
    if (result.isNull() || source.isEmpty())
        return result;
    // Moves the corner of the area to 0, 0 first and scales then: an area of 100 by 50 at 10, 20
    // brought to 200 by 100 doubles the distances from that corner.
    const QTransform toResult =
        QTransform::fromScale(size.width() / area.width(), size.height() / area.height())
            .translate(-area.left(), -area.top());
    const QRectF target = toResult.mapRect(QRectF(source));
    QPainter painter(&result);
    // The painter blends only neighbouring pixels and would skip others when it reduces, so one
    // reduced side is enough to take the other way.
    if (toResult.m11() < 1 || toResult.m22() < 1) {
        // The corners are rounded, not the size, and a very thin part still gets one pixel.
        const QPoint corner = target.topLeft().toPoint();
        const QPoint extent = target.bottomRight().toPoint() - corner;
        PaintReduced(painter, image, source, {corner, QSize(extent.x(), extent.y()).expandedTo({1, 1})});
    } else {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(target, TrueColourPiece(image, source));
    }
    painter.end();
    return result;
}

QImage ScaleImage(const QImage& image, QSize size)
{
    if (size.width() >= image.width() && size.height() >= image.height()) {
        // scaled() allocates by itself, past AllocateImage, so the limit is checked here. It
        // repeats pixels without blending, which needs no new colours.
        if (qint64(size.width()) * size.height() / 8 * image.depth() > PictureMemoryLimit())
            return {};
        return ToPlainImage(image.scaled(size));
    }
    QImage reduced = image.depth() == 1 ? ShadeBilevel(image, image.rect(), size)
                                        : RenderImagePart(image, image.rect(), size);
    return HasGreysOnly(image) ? std::move(reduced).convertToFormat(QImage::Format_Grayscale8) : reduced;
}

QImage TurnImage(const QImage& image, int tenthsOfDegree)
{
    // Brings any angle into 0 to 3599: -900 becomes 2700.
    const int angle = (tenthsOfDegree % 3600 + 3600) % 3600;
    if (angle == 0)
        return image;
    if (angle == 1800)
        return image.mirrored(true, true);
    const QTransform turn = QTransform().rotate(angle / 10.0);
    // Quarter turns only move pixels, so nothing is blended and no corner has to be filled.
    if (angle % 900 == 0)
        return image.depth() == 1 ? TurnBilevelByQuarter(image, angle == 900) : image.transformed(turn);

    // trueMatrix also shifts the turned picture so that it begins at 0, 0.
    const QTransform toResult = QImage::trueMatrix(turn, image.width(), image.height());
    const QSize size = toResult.mapRect(QRectF(image.rect())).toAlignedRect().size();
    if (image.depth() == 1)
        return TransformBilevel(image, toResult, size);
    QImage result = WhiteImage(size);
    if (result.isNull())
        return {};
    QPainter painter(&result);
    painter.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::Antialiasing);
    painter.setTransform(toResult);
    painter.drawImage(0, 0, image);
    painter.end();
    return HasGreysOnly(image) ? std::move(result).convertToFormat(QImage::Format_Grayscale8) : result;
}

QImage ToBlackAndWhite(const QImage& image)
{
    if (IsBlackAndWhite(image))
        return image;
    QImage result = AllocateImage(image.width(), image.height(), QImage::Format_Mono);
    // Colour 0 is white here, so the loop has to set only the dark dots: a brightness of 127
    // becomes ink, 128 stays white.
    result.fill(0);
    for (int y = 0; y < result.height(); ++y) {
        // Only one row at a time has 32 bits.
        const QImage row = TrueColourPiece(image, {0, y, image.width(), 1});
        const QRgb* pixels = reinterpret_cast<const QRgb*>(row.constBits());
        uchar* bits = result.scanLine(y);
        for (int x = 0; x < row.width(); ++x) {
            if (qGray(pixels[x]) < 128)
                SetBit(bits, x);
        }
    }
    return result;
}
