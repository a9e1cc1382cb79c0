#include "pictures/raster/bilevel.h"

#include "pictures/raster/raster.h"

#include <QtEndian>
#include <bit>
#include <cmath>
#include <span>
#include <vector>

namespace {

// A pixel of the result is this many steps wide and high.
constexpr int columnSteps = 256;
constexpr int rowSteps = 4096;

// TAxis: where the pixels of the image that an area touches lie in the result, along one direction.
struct TAxis
{
    TAxis(double start, double length, int imageLength, int resultLength, int steps)
        : first(int(std::clamp<double>(std::floor(start), 0, imageLength))),
          end(int(std::clamp<double>(std::ceil(start + length), first, imageLength)))
    {
        const double last = double(resultLength) * steps;
        edges.reserve(end - first + 1);
        for (int pixel = first; pixel <= end; ++pixel)
            edges.push_back(int(std::clamp((pixel - start) / length * last + 0.5, 0.0, last)));
    }

    int Edge(int pixel) const { return edges[pixel - first]; }  // the one before the pixel, in steps

    int first;
    int end;
    std::vector<int> edges;
};

// The 64 pixels from x on, which is a multiple of 8; paper outside the columns.
quint64 ReadPixels(const uchar* row, int x, const TAxis& columns)
{
    const int count = std::min(64, columns.end - x);
    uchar bytes[8] = {};
    std::copy_n(row + x / 8, (count + 7) / 8, bytes);
    const quint64 wanted = count == 0 ? 0 : ~quint64(0) << (64 - count);
    return qFromBigEndian<quint64>(bytes) & wanted & ~quint64(0) >> std::max(0, columns.first - x);
}

// Adds a row of the image to one of the result, which is kept as the changes of its ink from left to right.
// So only the places where a line begins or ends cost anything, and a drawing is mostly paper.
void AddRow(const uchar* row, const TAxis& columns, int weight, int* changes)
{
    quint64 before = 0;  // the pixel to the left of the 64, as the highest bit
    const auto add = [&](int x, quint64 pixels) {
        for (quint64 edges = pixels ^ (pixels >> 1 | before); edges != 0; edges &= edges - 1) {
            const int bit = std::countr_zero(edges);
            const unsigned place = columns.Edge(x + 63 - bit);
            const int change = pixels >> bit & 1 ? weight : -weight;
            const int inNext = change * int(place % columnSteps);
            changes[place / columnSteps] += change * columnSteps - inNext;
            changes[place / columnSteps + 1] += inNext;
        }
        before = pixels << 63;
    };
    int x = columns.first / 8 * 8;
    add(x, ReadPixels(row, x, columns));
    const int end = columns.end;
    for (x += 64; x + 64 <= end; x += 64) {
        const quint64 pixels = qFromUnaligned<quint64>(row + x / 8);
        if ((pixels | before) != 0)
            add(x, qFromBigEndian(pixels));
    }
    if (x <= end)
        add(x, ReadPixels(row, x, columns));
}

QList<QRgb> Shades(QRgb paper, QRgb ink)
{
    QList<QRgb> shades;
    for (int share = 0; share <= 255; ++share) {
        const auto mix = [&](int (*channel)(QRgb)) {
            return (channel(paper) * (255 - share) + channel(ink) * share) / 255;
        };
        shades.append(qRgb(mix(qRed), mix(qGreen), mix(qBlue)));
    }
    return shades;
}

QImage BlankLike(const QImage& image, QSize size)
{
    QImage result = AllocateImage(size.width(), size.height(), QImage::Format_Mono);
    result.setColorTable(image.colorTable());
    result.fill(0);
    return result;
}

}  // namespace

QImage ShadeBilevel(const QImage& image, const QRectF& area, QSize size)
{
    QImage result = AllocateImage(size.width(), size.height(), QImage::Format_Indexed8);
    if (result.isNull())
        return {};
    result.setColorTable(Shades(image.color(0), image.color(1)));
    const TAxis columns(area.left(), area.width(), image.width(), size.width(), columnSteps);
    const TAxis rows(area.top(), area.height(), image.height(), size.height(), rowSteps);

    std::vector<int> changes(size.width() + 2);
    int row = rows.first;
    for (int y = 0; y < size.height(); ++y) {
        std::ranges::fill(changes, 0);
        const int top = y * rowSteps;
        const int bottom = top + rowSteps;
        for (; row < rows.end; ++row) {
            const int weight = std::min(rows.Edge(row + 1), bottom) - std::max(rows.Edge(row), top);
            if (weight > 0)
                AddRow(image.constScanLine(row), columns, weight, changes.data());
            if (rows.Edge(row + 1) > bottom)
                break;  // it reaches into the next row of the result
        }
        constexpr unsigned full = columnSteps * rowSteps;
        uchar* shade = result.scanLine(y);
        unsigned ink = 0;
        for (const int change : std::span(changes).first(size.width())) {
            ink += change;
            *shade++ = uchar((ink * 255 + full / 2) / full);
        }
    }
    return result;
}

QImage TurnBilevelByQuarter(const QImage& image, bool clockwise)
{
    const int width = image.width();
    const int height = image.height();
    QImage result = BlankLike(image, {height, width});
    if (result.isNull())
        return {};
    uchar* bits = result.bits();
    const qsizetype rowBytes = result.bytesPerLine();
    for (int y = 0; y < height; ++y) {
        const uchar* row = image.constScanLine(y);
        for (int x = 0; x < width; ++x) {
            if (row[x / 8] == 0)
                x |= 7;
            else if (IsBitSet(row, x))
                SetBit(bits + (clockwise ? x : width - 1 - x) * rowBytes, clockwise ? height - 1 - y : y);
        }
    }
    return result;
}

QImage TransformBilevel(const QImage& image, const QTransform& toResult, QSize size)
{
    QImage result = BlankLike(image, size);
    const QTransform toImage = toResult.inverted();
    const QPointF step(toImage.m11(), toImage.m12());
    const QSizeF extent = image.size();
    const uchar* bits = image.constBits();
    const qsizetype rowBytes = image.bytesPerLine();
    for (int y = 0; y < result.height(); ++y) {
        uchar* row = result.scanLine(y);
        QPointF place = toImage.map(QPointF(0.5, y + 0.5));
        for (int x = 0; x < size.width(); ++x, place += step) {
            if (place.x() >= 0 && place.y() >= 0 && place.x() < extent.width() &&
                place.y() < extent.height() && IsBitSet(bits + int(place.y()) * rowBytes, int(place.x())))
                SetBit(row, x);
        }
    }
    return result;
}
