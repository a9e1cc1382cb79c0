#include "pictures/picture_codecs.h"

#include "foundation/system/errors.h"
#include "pictures/raster/gif_codec.h"
#include "pictures/raster/pcx_codec.h"
#include "pictures/raster/raster.h"
#include "pictures/raster/tiff_codec.h"
#include "pictures/vector/vector_readers.h"

#include <QBuffer>
#include <QImageReader>
#include <QMutex>
#include <QtEndian>
#include <string_view>

using namespace std::literals;

namespace {

constexpr double metresPerInch = 0.0254;

bool StartsWith(const QByteArray& bytes, std::string_view signature)
{
    return bytes.startsWith(QByteArrayView(signature));
}

QImage ReadWithQt(const QByteArray& bytes, const char* format)
{
    {
        static QMutex mutex;
        const QMutexLocker lock(&mutex);
        if (const int megabytes = int(PictureMemoryLimit() >> 20);
            megabytes != QImageReader::allocationLimit())
            QImageReader::setAllocationLimit(megabytes);
    }
    QBuffer buffer;
    buffer.setData(bytes);
    QImageReader reader(&buffer, format);
    reader.setAutoDetectImageFormat(false);
    reader.setAutoTransform(true);
    // Qt's limit counts 32 bits a pixel, and would refuse a large scan; but it fills an image that is there.
    // Only its PNG reader tells the depth reliably.
    QImage image;
    if (format == "png"sv && reader.size().isValid())
        image = AllocateImage(reader.size().width(), reader.size().height(), reader.imageFormat());
    return reader.read(&image) ? image : QImage();
}

// Qt gives a picture without a resolution that of the screen.
TRasterPicture WithResolution(const QImage& image, bool isNamed)
{
    return {image, isNamed ? QSize(image.dotsPerMeterX(), image.dotsPerMeterY()) : QSize(0, 0)};
}

TRasterPicture ReadBmp(const QByteArray& bytes)
{
    const auto number = [&](int offset) {
        return offset + 4 <= bytes.size() ? std::max(0, qFromLittleEndian<qint32>(bytes.data() + offset)) : 0;
    };
    const bool hasLongHeader = number(14) >= 40;
    const QImage image = ReadWithQt(bytes, "bmp");
    // When a file is cut off, Qt leaves the missing rows as it found the memory.
    const bool isPacked = hasLongHeader && (number(30) == 1 || number(30) == 2);
    const qint64 rowBits = qint64(image.width()) * (number(hasLongHeader ? 26 : 22) >> 16);
    if (!isPacked && number(10) + (rowBits + 31) / 32 * 4 * image.height() > bytes.size())
        return {};
    return {image, hasLongHeader ? QSize(number(38), number(42)) : QSize(0, 0)};
}

// The chunk with the data of the camera: length, name, data and check sum. Empty when there is none.
QByteArray ExifChunkOf(const QByteArray& png)
{
    constexpr qsizetype frame = 12;
    for (qsizetype at = 8; at + frame <= png.size();) {
        const qsizetype size = frame + qFromBigEndian<quint32>(png.data() + at);
        if (png.mid(at + 4, 4) == "eXIf")
            return png.mid(at, size);
        at += size;
    }
    return {};
}

TRasterPicture ReadPng(const QByteArray& bytes)
{
    const QByteArray head = bytes.left(bytes.indexOf("IDAT"));
    const qsizetype chunk = head.indexOf("pHYs");
    const bool countsMetres = chunk >= 0 && head.mid(chunk + 12, 1) == "\1";
    TRasterPicture picture = WithResolution(ReadWithQt(bytes, "png"), countsMetres);
    if (!picture.image.isNull())  // Qt looks only how a JPEG was held
        SetUpright(picture, ReadExifOrientation(ExifChunkOf(bytes).mid(8)));
    return picture;
}

TRasterPicture ReadJpeg(const QByteArray& bytes)
{
    const bool hasUnit = bytes.size() > 13 && bytes.mid(6, 4) == "JFIF" && (bytes[13] == 1 || bytes[13] == 2);
    return WithResolution(ReadWithQt(bytes, "jpeg"), hasUnit);
}

// TReader: a format that can be read. A new one needs a row below, and samples in tests/pictures.
struct TReader
{
    TPictureFormat format;
    bool (*recognises)(const QByteArray& bytes);
    TRasterPicture (*read)(const QByteArray& bytes);
};

// The first that recognises the bytes reads them, so formats with weak signatures come last.
constexpr TReader readers[] = {
    {TPictureFormat::Tiff, IsTiff, ReadTiff},
    {TPictureFormat::Png, [](const QByteArray& bytes) { return StartsWith(bytes, "\x89PNG"); }, ReadPng},
    {TPictureFormat::Jpeg, [](const QByteArray& bytes) { return StartsWith(bytes, "\xFF\xD8\xFF"); },
     ReadJpeg},
    {TPictureFormat::Gif, [](const QByteArray& bytes) { return StartsWith(bytes, "GIF8"); },
     [](const QByteArray& bytes) { return TRasterPicture{ReadGif(bytes)}; }},
    {TPictureFormat::Bmp, [](const QByteArray& bytes) { return StartsWith(bytes, "BM"); }, ReadBmp},
    {TPictureFormat::Icon, [](const QByteArray& bytes) { return StartsWith(bytes, "\0\0\1\0"sv); },
     [](const QByteArray& bytes) { return TRasterPicture{ReadWithQt(bytes, "ico")}; }},
    {TPictureFormat::Emf, IsEmf, ReadEmf},
    {TPictureFormat::Wmf, IsWmf, ReadWmf},
    {TPictureFormat::Eps, IsEps, ReadEps},
    {TPictureFormat::Dxf, IsDxf, ReadDxf},
    {TPictureFormat::Pcx, IsPcx, ReadPcx},
};

const TReader* FindReader(const QByteArray& bytes)
{
    const auto found = std::ranges::find_if(readers, [&](const TReader& r) { return r.recognises(bytes); });
    return found != std::end(readers) ? found : nullptr;
}

QByteArray WriteWithQt(const TRasterPicture& picture, const char* format, int quality = -1)
{
    // A second image on the same pixels, since naming the resolution would copy them.
    const QImage& source = picture.image;
    QImage image(const_cast<uchar*>(source.constBits()), source.width(), source.height(),
                 source.bytesPerLine(), source.format());
    image.setColorTable(source.colorTable());
    const auto orUsual = [](int dots) { return dots > 0 ? dots : DpiToDotsPerMetre(96); };
    image.setDotsPerMeterX(orUsual(picture.dotsPerMetre.width()));
    image.setDotsPerMeterY(orUsual(picture.dotsPerMetre.height()));
    QBuffer buffer;
    return image.save(&buffer, format, quality) ? buffer.data() : QByteArray();
}

// Two colours are ink and paper already, however pale the one or dark the other.
QImage AsInkOnPaper(QImage image)
{
    if (image.depth() == 1 && !IsBlackAndWhite(image))
        image.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
    return ToBlackAndWhite(image);
}

}  // namespace

int DpiToDotsPerMetre(double dpi) { return dpi > 0 && dpi < 1e6 ? int(dpi / metresPerInch + 0.5) : 0; }

int DotsPerMetreToDpi(int dotsPerMetre) { return int(dotsPerMetre * metresPerInch + 0.5); }

TPictureFormat FindPictureFormat(const QByteArray& bytes)
{
    const TReader* reader = FindReader(bytes);
    return reader ? reader->format : TPictureFormat::None;
}

// The camera's data tell how it was held.
static QByteArray WithoutExif(const QByteArray& jpeg)
{
    // Segments of a marker and a length, up to that of the pixels
    for (qsizetype at = 2; at + 10 < jpeg.size() && jpeg[at] == '\xFF' && jpeg[at + 1] != '\xDA';) {
        const int length = 2 + qFromBigEndian<quint16>(jpeg.data() + at + 2);
        if (jpeg[at + 1] == '\xE1' && jpeg.mid(at + 4, 4) == "Exif")
            return jpeg.left(at) + jpeg.mid(at + length);
        at += length;
    }
    return jpeg;
}

QByteArray WithoutTurning(const QByteArray& picture)
{
    const TPictureFormat format = FindPictureFormat(picture);
    const QByteArray exif = format == TPictureFormat::Png ? ExifChunkOf(picture) : QByteArray();
    return !exif.isEmpty()                  ? QByteArray(picture).replace(exif, QByteArray())
           : format == TPictureFormat::Jpeg ? WithoutExif(picture)
           : format == TPictureFormat::Tiff ? WithoutTiffOrientation(picture)
                                            : picture;
}

int FindTurnOfSideways(const QByteArray& picture)
{
    constexpr int liesOnLeftSide = 6, liesOnRightSide = 8;
    const TPictureFormat format = FindPictureFormat(picture);
    const QByteArray exif = format == TPictureFormat::Png    ? ExifChunkOf(picture).mid(8)
                            : format == TPictureFormat::Jpeg ? picture.mid(picture.indexOf("Exif") + 6)
                                                             : picture;
    const int orientation = ReadExifOrientation(exif);
    return orientation == liesOnLeftSide ? 90 : orientation == liesOnRightSide ? 270 : 0;
}

QByteArray StoredUpright(const QByteArray& jpeg)
{
    QBuffer buffer;
    buffer.setData(jpeg);
    if (QImageReader(&buffer, "jpeg").transformation() == QImageIOHandler::TransformationNone)
        return jpeg;
    const TRasterPicture picture = ReadPicture(jpeg);
    return picture.image.isNull() ? jpeg : WritePicture(picture, TExportFormat::Jpeg);
}

TRasterPicture ReadPicture(const QByteArray& bytes)
{
    const TReader* reader = FindReader(bytes);
    try {
        return reader ? reader->read(bytes) : TRasterPicture();
    } catch (const NqException&) {
        return {};
    }
}

QByteArray WritePicture(const TRasterPicture& picture, TExportFormat format)
{
    constexpr int jpegQuality = 90;  // thin lines blur below it
    switch (format) {
    case TExportFormat::Bmp:
        return WriteWithQt(picture, "bmp");
    case TExportFormat::Jpeg:
        return WriteWithQt(picture, "jpeg", jpegQuality);
    case TExportFormat::Png:
        return WriteWithQt(picture, "png");
    case TExportFormat::Pcx:
        return WritePcx(picture);
    case TExportFormat::Gif:
        return WriteGif(picture.image);
    case TExportFormat::Tiff:
    case TExportFormat::TiffPackBits:
        return WriteTiff(picture, format);
    case TExportFormat::TiffGroup4:
        return WriteTiff({AsInkOnPaper(picture.image), picture.dotsPerMetre}, format);
    }
    return {};
}
