/*
 * Converts between PCX bytes and images. Reading copies the header, lets its depth, planes and
 * version choose the image format and colours, and then unpacks one row of all planes at a time
 * and merges it into a scan line. Writing goes the other way: it fills a header, splits each row
 * into planes, packs each plane by itself and puts a palette of 256 colours at the end for images
 * of 8 bits. The header struct is the file's layout byte for byte, so both directions copy it as a
 * whole.
 */
#include "pictures/raster/pcx_codec.h"

#include "pictures/raster/bilevel.h"
#include "pictures/raster/raster.h"

#include <QtEndian>
#include <cstring>
#include <span>
#include <vector>

namespace {

// The defaults are what WritePcx leaves as it is. Order and size of the fields are those of the
// file.
struct THeader
{
    quint8 signature = 10;
    quint8 version = 5;
    quint8 isPacked = 1;
    quint8 bits = 0;  // of a pixel in one plane
    // The last column and row are included: a width of 640 is left 0 and right 639.
    quint16_le left{}, top{}, right{}, bottom{};
    quint16_le dpiX{}, dpiY{};
    quint8 colours[16 * 3] = {};
    quint8 reserved = 0;
    quint8 planes = 0;  // a row holds them one after the other
    // May be more than the width needs; the rest is padding.
    quint16_le planeBytes{};
    quint16_le paletteKind{1};
    quint8 filler[58] = {};
};
static_assert(sizeof(THeader) == 128);

// 256 colours stand at the end of the file, behind a mark.
constexpr char paletteMark = 12;
constexpr int paletteBytes = 256 * 3;
// A byte with these bits tells in its other bits how often the next one is repeated.
constexpr uchar runMark = 0xC0;
// Also serves as the mask for the six bits of the count.
constexpr int longestRun = 63;

// TUnpacker: the rows of a file. Some writers let a run go on into the next row.
class TUnpacker
{
public:
    TUnpacker(QByteArrayView bytes, bool isPacked) : m_rest(bytes), m_isPacked(isPacked) {}

    // Keeps the unfinished run in m_count and m_value for the next call, so one unpacker must
    // serve all rows in order. False when the bytes end before the row is full.
    bool Read(std::span<uchar> row)
    {
        for (uchar& byte : row) {
            // A loop, because a run may have the length 0: its two bytes are then skipped and give
            // no pixel.
            while (m_count == 0) {
                // A run needs a second byte; a mark that is the very last byte counts as a plain
                // value.
                const bool isRun = m_isPacked && m_rest.size() > 1 && uchar(m_rest[0]) >= runMark;
                if (m_rest.isEmpty())
                    return false;
                m_count = isRun ? m_rest[0] & longestRun : 1;
                // isRun is used as an index, 0 or 1: C5 07 gives five times 07, while 07 alone
                // gives it once.
                m_value = uchar(m_rest[isRun]);
                m_rest = m_rest.sliced(1 + isRun);
            }
            byte = m_value;
            --m_count;
        }
        return true;
    }

private:
    QByteArrayView m_rest;
    bool m_isPacked;
    int m_count = 0;
    uchar m_value = 0;
};

// Five bytes 07 become C5 07 and a single 07 stays as it is. A single C8 must become C1 C8, or it
// would be read as a run of 8.
void Pack(std::span<const uchar> plane, QByteArray& bytes)
{
    while (!plane.empty()) {
        size_t count = 1;
        while (count < plane.size() && count < longestRun && plane[count] == plane[0])
            ++count;
        if (count > 1 || plane[0] >= runMark)
            bytes += char(runMark | count);
        bytes += char(plane[0]);
        plane = plane.subspan(count);
    }
}

QList<QRgb> ToColours(const uchar* triples, int count)
{
    QList<QRgb> colours;
    for (; colours.size() < count; triples += 3)
        colours += qRgb(triples[0], triples[1], triples[2]);
    return colours;
}

// Three bytes for each colour must have room; those behind the last colour are not touched.
void PutColours(const QList<QRgb>& colours, uchar* triples)
{
    for (const QRgb colour : colours) {
        *triples++ = uchar(qRed(colour));
        *triples++ = uchar(qGreen(colour));
        *triples++ = uchar(qBlue(colour));
    }
}

// What a file without a palette of its own means by 16 colours.
QList<QRgb> ScreenColours()
{
    QList<QRgb> colours;
    for (int i = 0; i < 16; ++i) {
        // Bits 4, 2 and 1 stand for red, green and blue, and 8 brightens all three: 12 gives FF 55
        // 55. Number 6 gets half the green, AA 55 00, which is brown and not a dark yellow.
        const auto level = [&](int bit) { return (i & bit ? 0xAA : 0) + (i & 8 ? 0x55 : 0); };
        colours += qRgb(level(4), i == 6 ? 0x55 : level(2), level(1));
    }
    return colours;
}

// An image for the pixels, with its colours; null for a layout that does not exist.
QImage MakeImage(const THeader& header, const QByteArray& bytes)
{
    // A right edge before the left one gives a width below 1, which AllocateImage answers with a
    // null image.
    const auto allocate = [&](QImage::Format format, const QList<QRgb>& colours = {}) {
        QImage image = AllocateImage(header.right - header.left + 1, header.bottom - header.top + 1, format);
        image.setColorTable(colours);
        return image;
    };
    const int depth = header.bits * header.planes;
    const QList<QRgb> colours = ToColours(header.colours, 16);
    const bool hasColours = header.version != 0 && header.version != 3;
    if (depth == 1) {
        // Two colours of equal brightness, such as a palette left at zero, would hide the drawing;
        // then 0 is black and 1 white.
        const bool isUsable = hasColours && qGray(colours[0]) != qGray(colours[1]);
        return allocate(QImage::Format_Mono,
                        isUsable ? colours.first(2) : QList{qRgb(0, 0, 0), qRgb(255, 255, 255)});
    }
    // Takes two to four planes of one bit, or one plane of 2 or 4 bits. At most 4 bits a pixel
    // means that 16 colours suffice.
    if (depth >= 2 && depth <= 4 && (header.bits == 1 || (header.planes == 1 && depth != 3)))
        return allocate(QImage::Format_Indexed8, hasColours ? colours : ScreenColours());
    if (header.bits == 8 && header.planes == 1) {
        // Counted from the end: in a file of 1,000 bytes the mark is at 231. It must lie behind
        // the header, and without it the pixels are greys.
        const qsizetype mark = bytes.size() - paletteBytes - 1;
        if (mark < qsizetype(sizeof header) || bytes[mark] != paletteMark)
            return allocate(QImage::Format_Grayscale8);
        return allocate(QImage::Format_Indexed8,
                        ToColours(reinterpret_cast<const uchar*>(bytes.data()) + mark + 1, 256));
    }
    return header.bits == 8 && (header.planes == 3 || header.planes == 4) ? allocate(QImage::Format_RGB32)
                                                                          : QImage();
}

void PlanesToRow(const THeader& header, const uchar* planes, int width, uchar* row)
{
    const int step = header.planeBytes;
    if (header.planes == 1) {
        // The packed pixels go to the front of the row and are then spread in place.
        std::copy_n(planes, (width * header.bits + 7) / 8, row);
        if (header.bits == 2 || header.bits == 4)
            SpreadToBytes(row, width, header.bits);
    } else if (header.bits == 8) {
        // A fourth plane is read but left out of the colour.
        for (int x = 0; x < width; ++x)
            reinterpret_cast<QRgb*>(row)[x] = qRgb(planes[x], planes[step + x], planes[2 * step + x]);
    } else {
        for (int x = 0; x < width; ++x) {
            row[x] = 0;
            // The first plane gives the lowest bit: 1, 0, 1, 0 makes colour 5.
            for (int plane = 0; plane < header.planes; ++plane)
                row[x] |= uchar(IsBitSet(planes + plane * step, x) << plane);
        }
    }
}

void RowToPlane(const QImage& image, int y, int planeNumber, uchar* plane)
{
    const uchar* row = image.constScanLine(y);
    if (image.depth() == 1) {  // readers that ignore the palette take 1 for white
        std::transform(row, row + (image.width() + 7) / 8, plane, [](uchar bits) { return uchar(~bits); });
    } else if (image.depth() == 8) {
        std::copy_n(row, image.width(), plane);
    } else {
        const QRgb* pixels = reinterpret_cast<const QRgb*>(row);
        std::transform(pixels, pixels + image.width(), plane,
                       [&](QRgb pixel) { return uchar(pixel >> (16 - 8 * planeNumber)); });
    }
}

}  // namespace

bool IsPcx(const QByteArray& bytes)
{
    return bytes.size() > qsizetype(sizeof(THeader)) && bytes[0] == 10 && uchar(bytes[1]) <= 5 &&
           uchar(bytes[2]) <= 1;
}

TRasterPicture ReadPcx(const QByteArray& bytes)
{
    if (!IsPcx(bytes))
        return {};
    THeader header;
    std::memcpy(static_cast<void*>(&header), bytes.data(), sizeof header);
    QImage image = MakeImage(header, bytes);
    // Keeps PlanesToRow within its planes: 100 pixels of one bit need 13 bytes, as 12 hold only
    // 96.
    if (image.isNull() || header.planeBytes * 8 < image.width() * header.bits)
        return {};
    TUnpacker unpacker(QByteArrayView(bytes).sliced(sizeof header), header.isPacked);
    std::vector<uchar> planes(header.planes * header.planeBytes);
    for (int y = 0; y < image.height(); ++y) {
        if (!unpacker.Read(planes))
            return {};
        PlanesToRow(header, planes.data(), image.width(), image.scanLine(y));
    }
    return {image, {DpiToDotsPerMetre(header.dpiX), DpiToDotsPerMetre(header.dpiY)}};
}

QByteArray WritePcx(const TRasterPicture& picture)
{
    const QImage& image = picture.image;
    // A width of 0xFFFF would round up to 65,536 bytes a plane, one more than the header's field
    // can hold.
    if (image.isNull() || image.width() > 0xFFFE || image.height() > 0xFFFF)
        return {};
    THeader header;
    header.bits = image.depth() == 1 ? 1 : 8;
    header.planes = image.depth() > 8 ? 3 : 1;
    header.right = quint16(image.width() - 1);
    header.bottom = quint16(image.height() - 1);
    header.dpiX = quint16(DotsPerMetreToDpi(picture.dotsPerMetre.width()));
    header.dpiY = quint16(DotsPerMetreToDpi(picture.dotsPerMetre.height()));
    // 100 pixels of one bit take 14 bytes.
    header.planeBytes = quint16((image.width() * header.bits + 15) / 16 * 2);  // must be even
    // RowToPlane inverts the bits, so the two colours must change places as well.
    if (image.depth() == 1)
        PutColours({image.color(1), image.color(0)}, header.colours);

    QByteArray bytes(reinterpret_cast<const char*>(&header), sizeof header);
    std::vector<uchar> plane(header.planeBytes);
    for (int y = 0; y < image.height(); ++y) {
        for (int planeNumber = 0; planeNumber < header.planes; ++planeNumber) {
            RowToPlane(image, y, planeNumber, plane.data());
            Pack(plane, bytes);
        }
    }
    if (image.depth() == 8) {
        uchar palette[paletteBytes] = {};
        PutColours(PaletteOf(image), palette);
        bytes.append(paletteMark).append(QByteArrayView(palette, paletteBytes));
    }
    return bytes;
}
