/*
 * Reads and writes TIFF through libtiff on a buffer in memory, and edits a few bytes of such files
 * directly. Reading chooses by the samples: up to 8 bits with a known meaning keep their numbers
 * and a colour table, anything else goes through libtiff's conversion to RGBA, with a path of its
 * own for deep inks. Each reader delivers rows as they are stored, and only then is the picture
 * set upright. The functions that find pages, change the first page or drop orientations work on
 * the bytes, so the pixels are not encoded again.
 */
#include "pictures/raster/tiff_codec.h"

#include "pictures/raster/raster.h"

#include <QBuffer>
#include <QScopeGuard>
#include <QtEndian>
#include <array>
#include <string_view>
#include <tiffio.h>
#include <vector>

using namespace std::literals;

namespace {

// TTiffFile: libtiff at work on bytes in memory. It prints nothing; its results tell of failures.
class TTiffFile
{
public:
    // Starts an empty file for writing.
    TTiffFile() { Open(QIODevice::ReadWrite, "w"); }
    explicit TTiffFile(const QByteArray& bytes)
    {
        // A QBuffer takes new data only while it is closed, so this comes before Open.
        m_buffer.setData(bytes);
        Open(QIODevice::ReadOnly, "r");
    }

    // Null when libtiff refused the bytes; the users of a file test this before anything else.
    operator TIFF*() const { return m_tiff.get(); }
    // Complete only after TIFFWriteDirectory.
    QByteArray Bytes() const { return m_buffer.data(); }

    // libtiff writes through an untyped pointer, so T must be the very type it keeps for the tag:
    // quint16 for most, quint32 for sizes, float for resolutions. The fallback counts when the tag
    // is absent and has no default.
    template <typename T>
    T Field(quint32 tag, T fallback = {}) const
    {
        T value = {};
        return TIFFGetFieldDefaulted(*this, tag, &value) ? value : fallback;
    }

private:
    static QBuffer& Buffer(thandle_t handle) { return *static_cast<QBuffer*>(handle); }
    static toff_t Seek(thandle_t handle, toff_t offset, int whence);
    void Open(QIODevice::OpenMode mode, const char* tiffMode);

    QBuffer m_buffer;
    // Declared after the buffer so that it is destroyed first: TIFFClose may still use the buffer.
    std::unique_ptr<TIFF, void (*)(TIFF*)> m_tiff{nullptr, TIFFClose};
};

toff_t TTiffFile::Seek(thandle_t handle, toff_t offset, int whence)
{
    QBuffer& buffer = Buffer(handle);
    // The offset is unsigned, so a step back arrives as a huge number, and the sum wraps round to
    // the right place.
    const toff_t place = offset + (whence == SEEK_CUR   ? buffer.pos()
                                   : whence == SEEK_END ? buffer.size()
                                                        : 0);
    // Only a file being written may be continued beyond its end.
    const bool isAllowed = buffer.isWritable() || place <= toff_t(buffer.size());
    return isAllowed && buffer.seek(qint64(place)) ? place : toff_t(-1);
}

void TTiffFile::Open(QIODevice::OpenMode mode, const char* tiffMode)
{
    m_buffer.open(mode);
    TIFFOpenOptions* options = TIFFOpenOptionsAlloc();
    const auto release = qScopeGuard([&] { TIFFOpenOptionsFree(options); });
    // A result other than 0 tells libtiff that the message is dealt with, so its global handlers
    // stay silent.
    const auto keepQuiet = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    TIFFOpenOptionsSetErrorHandlerExtR(options, keepQuiet, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options, keepQuiet, nullptr);
    // Keeps a size claimed in the file from leading to a huge single allocation.
    TIFFOpenOptionsSetMaxSingleMemAlloc(options, PictureMemoryLimit());

    const auto read = [](thandle_t handle, void* data, tmsize_t size) -> tmsize_t {
        return Buffer(handle).read(static_cast<char*>(data), size);
    };
    const auto write = [](thandle_t handle, void* data, tmsize_t size) -> tmsize_t {
        return Buffer(handle).write(static_cast<char*>(data), size);
    };
    // Lets libtiff read straight from the array. The buffer keeps owning it, so unmapping and
    // closing have nothing to do.
    const auto map = [](thandle_t handle, void** base, toff_t* size) {
        *base = const_cast<char*>(Buffer(handle).data().constData());  // only read
        *size = toff_t(Buffer(handle).size());
        return 1;
    };
    m_tiff.reset(TIFFClientOpenExt(
        "picture", tiffMode, &m_buffer, read, write, Seek, [](thandle_t) { return 0; },
        [](thandle_t handle) { return toff_t(Buffer(handle).size()); }, map, [](thandle_t, void*, toff_t) {},
        options));
}

// Behind the number of its colour, each dot has its opacity.
bool HasOpacities(const TTiffFile& tiff)
{
    // The two samples must alternate in one plane, as ReadIndexedWithOpacities takes them in
    // pairs.
    return tiff.Field<quint16>(TIFFTAG_SAMPLESPERPIXEL) == 2 &&
           tiff.Field<quint16>(TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_PALETTE &&
           tiff.Field<quint16>(TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG;
}

// The colours of a picture with one sample of up to 8 bits, perhaps with opacities; none for any other.
QList<QRgb> ReadColours(const TTiffFile& tiff)
{
    const int bits = tiff.Field<quint16>(TIFFTAG_BITSPERSAMPLE);
    const bool isOneSample = tiff.Field<quint16>(TIFFTAG_SAMPLESPERPIXEL) == 1 || HasOpacities(tiff);
    // Lets 1, 2, 4 and 8 bits pass; 3 leaves a remainder, and so does 16. The empty list sends
    // ReadTiff to ReadTrueColour.
    if (!isOneSample || bits == 0 || 8 % bits != 0)
        return {};
    const int count = 1 << bits;
    const int meaning = tiff.Field<quint16>(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    QList<QRgb> colours;
    quint16 *red, *green, *blue;
    if (meaning == PHOTOMETRIC_MINISWHITE || meaning == PHOTOMETRIC_MINISBLACK) {
        for (int i = 0; i < count; ++i) {
            // Spreads the steps over 0 to 255: with 4 bits, number 5 is 85 where 0 is black, and
            // 170 where 0 is white.
            const int grey = (meaning == PHOTOMETRIC_MINISBLACK ? i : count - 1 - i) * 255 / (count - 1);
            colours += qRgb(grey, grey, grey);
        }
    } else if (meaning == PHOTOMETRIC_PALETTE && TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue)) {
        // One value above 255 shows that the table uses all 16 bits, and then every entry is
        // shifted by 8.
        int shift = 0;  // some old writers fill only the low byte
        for (int i = 0; i < count; ++i)
            shift |= (red[i] | green[i] | blue[i]) > 255 ? 8 : 0;
        for (int i = 0; i < count; ++i)
            colours += qRgb(red[i] >> shift, green[i] >> shift, blue[i] >> shift);
    }
    return colours;
}

// ReadStrips and ReadTiles put the rows into the image as the file packs them.
bool ReadStrips(const TTiffFile& tiff, QImage& image)
{
    // TIFFReadScanline writes a full line of the file's size, so that must fit into a row of the
    // image.
    if (TIFFScanlineSize(tiff) > image.bytesPerLine())
        return false;
    for (int y = 0; y < image.height(); ++y) {
        if (TIFFReadScanline(tiff, image.scanLine(y), y) < 0)
            return false;
    }
    return true;
}

bool ReadTiles(const TTiffFile& tiff, QImage& image)
{
    const qint64 tileWidth = tiff.Field<quint32>(TIFFTAG_TILEWIDTH);
    const qint64 tileHeight = tiff.Field<quint32>(TIFFTAG_TILELENGTH);
    const qint64 rowBytes = TIFFTileRowSize(tiff);
    // A width divisible by 8 makes each tile begin at a whole byte even with one bit a pixel. The
    // last test makes sure that the tile holds all the rows copied from it below.
    if (rowBytes <= 0 || tileWidth % 8 != 0 || TIFFTileSize(tiff) / rowBytes < tileHeight)
        return false;
    std::vector<uchar> tile(TIFFTileSize(tiff));
    for (qint64 top = 0; top < image.height(); top += tileHeight) {
        for (qint64 left = 0; left < image.width(); left += tileWidth) {
            if (TIFFReadTile(tiff, tile.data(), quint32(left), quint32(top), 0, 0) < 0)
                return false;
            // In bytes of packed pixels: with tiles 256 wide at 4 bits, the third one begins at
            // byte 256.
            const qint64 offset = left / tileWidth * rowBytes;
            // Tiles at the edges are stored in full and cut here: of a picture 300 high in tiles
            // of 128, the last one gives 44 rows.
            for (int y = 0; y < std::min(tileHeight, image.height() - top); ++y)
                std::copy_n(&tile[y * rowBytes], std::min(rowBytes, image.bytesPerLine() - offset),
                            image.scanLine(int(top + y)) + offset);
        }
    }
    return true;
}

QImage ReadIndexed(const TTiffFile& tiff, quint32 width, quint32 height, const QList<QRgb>& colours)
{
    const int bits = tiff.Field<quint16>(TIFFTAG_BITSPERSAMPLE);
    const bool isGrey = bits == 8 && tiff.Field<quint16>(TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_MINISBLACK;
    const QImage::Format withBytes = isGrey ? QImage::Format_Grayscale8 : QImage::Format_Indexed8;
    // Pixels of 2 or 4 bits get an image with a byte for each, whose rows first hold them packed.
    QImage image = AllocateImage(width, height, bits == 1 ? QImage::Format_Mono : withBytes);
    if (image.isNull())
        return {};
    if (!isGrey)
        image.setColorTable(colours);
    image.fill(0);
    if (!(TIFFIsTiled(tiff) ? ReadTiles(tiff, image) : ReadStrips(tiff, image)))
        return {};
    // Waits until all rows are complete, since spreading one earlier would overwrite the places
    // where its further tiles go.
    for (int y = 0; bits != image.depth() && y < image.height(); ++y)
        SpreadToBytes(image.scanLine(y), image.width(), bits);
    return image;
}

QImage ReadIndexedWithOpacities(const TTiffFile& tiff, quint32 width, quint32 height,
                                const QList<QRgb>& colours)
{
    // Number and opacity are both samples of the same size, so the file is read as a picture of
    // double width. The test keeps that width from overflowing.
    const QImage samples = width <= INT_MAX / 2 ? ReadIndexed(tiff, 2 * width, height, colours) : QImage();
    QImage image = AllocateImage(width, height, QImage::Format_ARGB32);
    if (samples.isNull() || image.isNull())
        return {};
    for (int y = 0; y < image.height(); ++y) {
        auto* dots = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            // The highest sample means opaque: with 4 bits, 10 becomes 170.
            const int opacity = samples.pixelIndex(2 * x + 1, y) * 255 / int(colours.size() - 1);
            dots[x] = (colours[samples.pixelIndex(2 * x, y)] & RGB_MASK) | QRgb(opacity) << 24;
        }
    }
    return image;
}

// Four inks of 16 bits, which libtiff doesn't turn into colours.
QImage ReadDeepInks(const TTiffFile& tiff, quint32 width, quint32 height)
{
    constexpr int inkCount = 4;
    const bool hasDeepInks = tiff.Field<quint16>(TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_SEPARATED &&
                             tiff.Field<quint16>(TIFFTAG_BITSPERSAMPLE) == 16 &&
                             tiff.Field<quint16>(TIFFTAG_SAMPLESPERPIXEL) == inkCount &&
                             tiff.Field<quint16>(TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG;
    QImage image =
        hasDeepInks && !TIFFIsTiled(tiff) ? AllocateImage(width, height, QImage::Format_RGB32) : QImage();
    std::vector<quint16> row(size_t(image.width()) * inkCount);
    // The row must match the file's line exactly, as libtiff fills it without knowing its length.
    // This also turns away files of another kind, for which the row is empty.
    if (TIFFScanlineSize(tiff) != qint64(row.size() * sizeof(quint16)))
        return {};
    for (int y = 0; y < image.height(); ++y) {
        if (TIFFReadScanline(tiff, row.data(), y) < 0)
            return {};
        auto* dots = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const quint16* inks = &row[size_t(x) * inkCount];
            // 65,535 / 257 is 255. Each ink takes away light, and black dims what is left: an ink
            // of 32,896 without black leaves 127.
            const auto light = [&](int ink) { return (255 - inks[ink] / 257) * (255 - inks[3] / 257) / 255; };
            dots[x] = qRgb(light(0), light(1), light(2));
        }
    }
    return image;
}

QImage ReadTrueColour(const TTiffFile& tiff, quint32 width, quint32 height)
{
    TIFFRGBAImage reader = {};
    char reason[1024];
    if (!TIFFRGBAImageBegin(&reader, tiff, true, reason))
        return ReadDeepInks(tiff, width, height);
    const auto end = qScopeGuard([&] { TIFFRGBAImageEnd(&reader); });
    reader.req_orientation = reader.orientation;  // as stored: libtiff would mirror, but not turn
    QImage image = AllocateImage(width, height,
                                 reader.alpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    image.fill(Qt::white);
    if (image.isNull() || !TIFFRGBAImageGet(&reader, reinterpret_cast<quint32*>(image.bits()), width, height))
        return {};
    // libtiff puts red into the lowest byte, where QRgb has blue.
    return std::move(image).rgbSwapped();
}

// Tiles far larger than the picture would cost time and memory that its size does not show.
bool HasSoundTiles(const TTiffFile& tiff)
{
    // ReadTiles allocates a whole tile, so this is asked before anything is read. Twice the limit
    // for all tiles together leaves room for what hangs over the edges.
    return !TIFFIsTiled(tiff) || (TIFFTileSize(tiff) <= PictureMemoryLimit() &&
                                  TIFFTileSize(tiff) * TIFFNumberOfTiles(tiff) <= 2 * PictureMemoryLimit());
}

QSize ReadResolution(const TTiffFile& tiff)
{
    const int unit = tiff.Field<quint16>(TIFFTAG_RESOLUTIONUNIT);
    // 100 dots per centimetre are 254 per inch. A unit without a length gives 0.
    const double unitsPerInch = unit == RESUNIT_INCH ? 1 : unit == RESUNIT_CENTIMETER ? 2.54 : 0;
    return {DpiToDotsPerMetre(tiff.Field<float>(TIFFTAG_XRESOLUTION) * unitsPerInch),
            DpiToDotsPerMetre(tiff.Field<float>(TIFFTAG_YRESOLUTION) * unitsPerInch)};
}

// In the byte order of the file; 0 beyond its ends.
quint16 NumberAt(const QByteArray& tiff, qsizetype place)
{
    // Also answers the -1 of FindOrientation with 0, so its result can be passed on unchecked.
    if (place < 0 || place + 2 > tiff.size())
        return 0;
    const char* number = tiff.constData() + place;
    return tiff.startsWith("MM") ? qFromBigEndian<quint16>(number) : qFromLittleEndian<quint16>(number);
}

// The place of its value; -1 when the page names none. A page begins with the number of its entries. Each is
// a tag, its type, a count, and at its end the value.
qsizetype FindOrientation(const QByteArray& tiff, quint64 page)
{
    // The third and fourth byte hold a '+' in the large kind of TIFF, whose places and counts have
    // 8 bytes.
    const bool isLarge = tiff.mid(2, 2).contains('+');
    const int valueSize = isLarge ? 8 : 4;
    const int entrySize = isLarge ? 20 : 12;
    // Only two bytes of the count are read. In a large file with the high byte first, the low ones
    // are the last two of eight.
    const int count = NumberAt(tiff, qsizetype(page) + (isLarge && tiff.startsWith("MM") ? 6 : 0));
    // With a page at 8 in an ordinary file, the first entry is at 10 and its value at 18. A number
    // shorter than the value's field stands at its beginning in either byte order.
    qsizetype entry = qsizetype(page) + (isLarge ? 8 : 2);
    for (int i = 0; i < count && entry + entrySize <= tiff.size(); ++i, entry += entrySize)
        if (NumberAt(tiff, entry) == TIFFTAG_ORIENTATION)
            return entry + entrySize - valueSize;
    return -1;
}

void WriteColours(const TTiffFile& tiff, const QImage& image)
{
    const bool isTrueColour = image.depth() > 8;
    // Comes before the colour map, because libtiff takes the length of the map from it: 2 or 256
    // entries. The arrays below have 256, so a shorter palette is filled up with black.
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, std::min(image.depth(), 8));
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, isTrueColour ? 3 : 1);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    if (image.colorCount() == 0) {
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, isTrueColour ? PHOTOMETRIC_RGB : PHOTOMETRIC_MINISBLACK);
    } else if (IsBlackAndWhite(image)) {
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    } else {
        std::array<quint16, 256> red = {}, green = {}, blue = {};
        for (int i = 0; i < image.colorCount(); ++i) {
            // Widens 8 bits to 16 by repeating them: 80 becomes 8080.
            const QRgba64 colour = QRgba64::fromArgb32(image.color(i));
            red[i] = colour.red();
            green[i] = colour.green();
            blue[i] = colour.blue();
        }
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_PALETTE);
        TIFFSetField(tiff, TIFFTAG_COLORMAP, red.data(), green.data(), blue.data());
    }
}

void WriteResolution(const TTiffFile& tiff, QSize dotsPerMetre)
{
    if (dotsPerMetre.isNull())
        return;
    TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    // A float field is passed among variable arguments and must therefore arrive as a double.
    TIFFSetField(tiff, TIFFTAG_XRESOLUTION, double(DotsPerMetreToDpi(dotsPerMetre.width())));
    TIFFSetField(tiff, TIFFTAG_YRESOLUTION, double(DotsPerMetreToDpi(dotsPerMetre.height())));
}

}  // namespace

// Expects the pixels as stored. An orientation of 0 or 1 changes nothing.
void SetUpright(TRasterPicture& picture, int orientation)
{
    if (orientation >= ORIENTATION_LEFTTOP) {  // the file's rows are columns
        // A quarter turn and a mirroring together swap x and y. After that, 5 to 8 mean the same
        // as 1 to 4: 6 is left as 2 and needs only a mirroring from left to right. The resolutions
        // swap with the sides.
        picture.image = TurnImage(ToPlainImage(std::move(picture.image)), 900).mirrored(true, false);
        picture.dotsPerMetre.transpose();
        orientation -= 4;
    }
    // 2 mirrors left and right, 4 top and bottom, 3 both.
    if (orientation > ORIENTATION_TOPLEFT)
        picture.image.mirror(orientation != ORIENTATION_BOTLEFT, orientation != ORIENTATION_TOPRIGHT);
}

bool IsTiff(const QByteArray& bytes)
{
    const std::string_view start(bytes.data(), std::min<qsizetype>(bytes.size(), 4));
    // The suffix keeps the zero bytes in the comparison, which a plain C string would end at.
    return start == "II*\0"sv || start == "MM\0*"sv || start == "II+\0"sv || start == "MM\0+"sv;
}

TRasterPicture ReadTiff(const QByteArray& bytes)
{
    const TTiffFile tiff(bytes);
    if (!tiff || !HasSoundTiles(tiff))
        return {};
    const quint32 width = tiff.Field<quint32>(TIFFTAG_IMAGEWIDTH);
    const quint32 height = tiff.Field<quint32>(TIFFTAG_IMAGELENGTH);
    const QList<QRgb> colours = ReadColours(tiff);
    // Opacities are asked about only when there are colours, as HasOpacities doesn't look at the
    // bits.
    TRasterPicture picture = {colours.isEmpty()    ? ReadTrueColour(tiff, width, height)
                              : HasOpacities(tiff) ? ReadIndexedWithOpacities(tiff, width, height, colours)
                                                   : ReadIndexed(tiff, width, height, colours),
                              ReadResolution(tiff)};
    if (!picture.image.isNull())
        SetUpright(picture, tiff.Field<quint16>(TIFFTAG_ORIENTATION));
    return picture;
}

QList<quint64> FindTiffPages(const QByteArray& bytes)
{
    constexpr int mostPages = 10'000;
    QList<quint64> pages;
    const TTiffFile tiff(bytes);
    if (!tiff)
        return pages;
    // Opening has already read the first page, so it is looked at before going on to the next.
    do {
        // Reduced copies of another page, such as previews, are left out.
        if (!(tiff.Field<quint32>(TIFFTAG_SUBFILETYPE) & FILETYPE_REDUCEDIMAGE))
            pages += TIFFCurrentDirOffset(tiff);
    } while (pages.size() < mostPages && TIFFReadDirectory(tiff));
    return pages;
}

// Overwrites the place of the first page in the file's head, so that ReadTiff finds this page
// first: 4 bytes at 4, or 8 bytes at 8 in a large file. The bytes must have a complete head, and
// the page should come from FindTiffPages. The caller's array stays as it was.
QByteArray StartTiffWith(QByteArray bytes, quint64 page)
{
    const bool isBigEndian = bytes.startsWith("MM");
    const bool isLarge = bytes.mid(2, 2).contains('+');
    if (isLarge)
        isBigEndian ? qToBigEndian(page, bytes.data() + 8) : qToLittleEndian(page, bytes.data() + 8);
    else
        isBigEndian ? qToBigEndian(quint32(page), bytes.data() + 4)
                    : qToLittleEndian(quint32(page), bytes.data() + 4);
    return bytes;
}

QByteArray WithoutTiffOrientation(QByteArray bytes)
{
    // Changes one byte, the low one: with the high byte first, 00 06 becomes 00 01. A page that
    // names no orientation gives 0 and is left alone.
    for (const quint64 page : FindTiffPages(bytes))
        if (const qsizetype place = FindOrientation(bytes, page);
            NumberAt(bytes, place) > ORIENTATION_TOPLEFT)
            bytes[place + (bytes.startsWith("MM") ? 1 : 0)] = ORIENTATION_TOPLEFT;
    return bytes;
}

// Exif data is built like a small TIFF, and its first page is taken to begin at byte 8. The result
// is 0 when that page names no orientation, which SetUpright treats like upright.
int ReadExifOrientation(const QByteArray& exif)
{
    constexpr quint64 usualPlace = 8;
    return IsTiff(exif) ? NumberAt(exif, FindOrientation(exif, usualPlace)) : ORIENTATION_TOPLEFT;
}

QByteArray WriteTiff(const TRasterPicture& picture, TExportFormat format)
{
    const QImage& image = picture.image;
    const TTiffFile tiff;
    if (!tiff || image.isNull())
        return {};
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, image.width());
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, image.height());
    // Must come before the strips are set, as their default height depends on the bytes in a row.
    WriteColours(tiff, image);
    WriteResolution(tiff, picture.dotsPerMetre);
    // Group 4 codes black and white only, so it needs a Mono image.
    const bool isGroup4 = format == TExportFormat::TiffGroup4;
    const int otherwise = format == TExportFormat::TiffPackBits ? COMPRESSION_PACKBITS : COMPRESSION_NONE;
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, isGroup4 ? COMPRESSION_CCITTFAX4 : otherwise);
    // Group 4 lives on the row before, which a new strip does not have.
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP,
                 isGroup4 ? quint32(image.height()) : TIFFDefaultStripSize(tiff, 0));

    for (int y = 0; y < image.height(); ++y) {
        // libtiff may change the bytes it is given, so it gets a copy of the row. RGB888 has red,
        // green and blue in the order in which the file wants them.
        QImage row = image.copy(0, y, image.width(), 1);
        if (row.depth() > 8)
            row.convertTo(QImage::Format_RGB888);
        if (TIFFWriteScanline(tiff, row.bits(), y) < 0)
            return {};
    }
    // Writes what is left of the last strip and the page itself; before this the bytes are not yet
    // a readable file.
    return TIFFWriteDirectory(tiff) ? tiff.Bytes() : QByteArray();
}
