/*
 * Converts picture files for the catalogue. The public functions hand a conversion to Convert,
 * which reads the source, runs the conversion on bytes in memory and writes the result last;
 * ConvertPictureFile keeps the same order for a target that is named in full. Empty bytes mean
 * failure and pass through the steps unchanged, so a step needs no error code of its own. ToWeb
 * chooses the format by content, ToTransparentWeb then changes the background, and Resized writes
 * the format it was given.
 */
#include "fields/picture_import.h"

#include "fields/gif_transparency.h"
#include "fields/picture_files.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "pictures/picture_codecs.h"
#include "pictures/raster/raster.h"

#include <QBuffer>

namespace {

// All steps work in memory, and only the last one writes. No bytes: a step has failed.
struct TPictureFile
{
    QByteArray bytes;
    QString extension;  // with its dot
};

TPictureFile Read(const QString& fileName)
{
    // A name without an extension gets no lone dot.
    const QString extension = ExtractExtNoDot(fileName);
    return {TSourceFile(fileName).readAll(), extension.isEmpty() ? QString() : QString(u'.' + extension)};
}

// The name of the file that the conversion of the source was written to, or none.
QString Convert(const QString& source, const TPictureTarget& target,
                const std::function<TPictureFile(const TPictureFile&)>& conversion)
{
    try {
        // The source is read and converted completely before the target is touched, so a failure
        // up to here leaves an older file alone.
        const TPictureFile converted = conversion(Read(source));
        const QString folder = ExcludeTrailingSlash(ToNativePath(target.folder));
        const QString fileName = ToNativePath(folder + u'/' + target.baseName + converted.extension);
        // The base name may hold separators or "..", so the finished path is tested, not its
        // parts.
        if (converted.bytes.isEmpty() || !IsInside(folder, fileName))
            return {};
        WriteTextToFile(fileName, converted.bytes);
        return fileName;
    } catch (const NqException& error) {
        LogFailure(error);
        return {};
    }
}

QByteArray OpaqueBytes(const QImage& image, TExportFormat format)
{
    return image.isNull() ? QByteArray() : WritePicture({ToPlainImage(image)}, format);
}

QByteArray PngBytes(const QImage& image)
{
    QBuffer buffer;
    // The image writer opens the buffer itself. A null image can't be saved and gives no bytes.
    return image.save(&buffer, "png") ? buffer.data() : QByteArray();
}

// A GIF file has one transparent colour and nothing between that and opaque.
QByteArray GifBytes(const QImage& image)
{
    if (!HasTransparentPixels(image))
        return OpaqueBytes(image, TExportFormat::Gif);
    // First to a format with full alpha, then to a palette; the threshold makes each pixel either
    // opaque or fully transparent without a dither pattern.
    QImage indexed = image.convertToFormat(QImage::Format_ARGB32)
                         .convertToFormat(QImage::Format_Indexed8, Qt::ThresholdAlphaDither);
    std::optional<quint8> hidden;
    for (int i = 0; i < indexed.colorCount(); ++i) {
        // The index has to be taken before setColor makes the entry opaque. Only the first fully
        // transparent entry is remembered; when there is none, the file gets no transparent
        // colour.
        if (qAlpha(indexed.color(i)) == 0 && !hidden)
            hidden = quint8(i);
        indexed.setColor(i, qAlpha(indexed.color(i)) == 0 ? qRgb(255, 255, 255)
                                                          : QColor(indexed.color(i)).rgb());
    }
    return SetGifTransparency(WritePicture({indexed}, TExportFormat::Gif), [=](quint8) { return hidden; });
}

// The background is the colour of the corner pixel.
QByteArray PngWithBackground(const QImage& image, QPoint corner, bool transparent)
{
    if (!transparent || image.isNull())
        return OpaqueBytes(image, TExportFormat::Png);
    // A picture that has transparency keeps just that; its corner pixel may well belong to the
    // motif.
    if (HasTransparentPixels(image))
        return PngBytes(image);
    if (image.colorCount() > 0) {
        QImage indexed = image;
        QList<QRgb> colors = image.colorTable();
        // Clears only the alpha of the entry, 0xFFC0C0C0 to 0x00C0C0C0, so the picture keeps its
        // palette. The colour disappears wherever it occurs, not only around the motif.
        std::ranges::replace(colors, image.pixel(corner), image.pixel(corner) & RGB_MASK);
        indexed.setColorTable(colors);
        return PngBytes(indexed);
    }
    TNqBitmap bitmap;
    bitmap.image = image;
    bitmap.transparent = true;
    bitmap.transparentColor = image.pixelColor(corner);
    return PngBytes(bitmap.ShownImage());
}

QPoint BottomLeft(const QImage& image) { return image.rect().bottomLeft(); }

// A scan is reduced while it has one bit a pixel: with transparency it would take 32 times the memory.
QImage ReducedScan(const QImage& image, QSize largest)
{
    // A default QSize is invalid and means no limit. One side that is too long is enough: 5000 ×
    // 800 within 1300 × 1000 becomes 1300 × 800.
    const bool isLarge = largest.isValid() && image.size().boundedTo(largest) != image.size();
    return image.depth() == 1 && isLarge ? ScaleImage(ToPlainImage(image), image.size().boundedTo(largest))
                                         : image;
}

TPictureFile ToWeb(const TPictureFile& file, bool transparent, QSize largestScan = {})
{
    QBuffer stream;
    stream.setData(file.bytes);
    stream.open(QIODevice::ReadOnly);
    const TImageFileInfo info = ReadImageFileInfoFromStream(stream);
    const QImage image = ReadPicture(file.bytes).image;
    // TIFF files with LZW compression are refused even though their image could be read.
    if (image.isNull() || (info.format == TPictureFormat::Tiff && info.compression == TTiffCompression::Lzw))
        return {};
    // The bytes and the extension of the source go on unchanged, and the transparent option has no
    // effect on these two formats.
    if (info.format == TPictureFormat::Gif || info.format == TPictureFormat::Png)
        return file;
    if (info.format != TPictureFormat::Jpeg) {
        const QImage reduced = ReducedScan(image, largestScan);
        // The corner is that of the reduced picture; the corner of the full scan would lie outside
        // it.
        return {PngWithBackground(reduced, BottomLeft(reduced), transparent), ".png"};
    }
    if (info.jpegKind == TJpegKind::Jfif || info.jpegKind == TJpegKind::Adobe)
        return file;
    // JPEG files of any other kind are decoded to plain RGB and written anew.
    return {OpaqueBytes(image.convertToFormat(QImage::Format_RGB32), TExportFormat::Jpeg), ".jpg"};
}

TPictureFile ToTransparentWeb(const TPictureFile& file, bool transparent)
{
    const TPictureFile web = ToWeb(file, transparent);
    // ToWeb decides whether the picture is acceptable at all; after that the format of the source
    // counts, not that of the result. A BMP source is therefore done here, as ToWeb has already
    // treated its background.
    const TPictureFormat format = web.bytes.isEmpty() ? TPictureFormat::None : FindPictureFormat(file.bytes);
    if (format == TPictureFormat::Gif) {
        const auto choose = [=](quint8 first) { return transparent ? std::optional(first) : std::nullopt; };
        return {SetGifTransparency(file.bytes, choose), ".gif"};
    }
    if (format != TPictureFormat::Png)
        return web;
    const QImage image = ReadPicture(file.bytes).image;
    // Palette pictures take the top left pixel as background, the others the bottom left.
    return {PngWithBackground(image, image.colorCount() > 0 ? QPoint() : BottomLeft(image), transparent),
            ".png"};
}

// The same bytes when the picture keeps its size.
QByteArray Resized(const QByteArray& bytes, QSize size, bool keepInside)
{
    TNqBitmap bitmap;
    bitmap.image = ReadPicture(bytes).image;
    const QSize oldSize = bitmap.image.size();
    ResizePicture(bitmap, size, keepInside);
    // Returning the old bytes avoids encoding again, which would cost a JPEG picture quality. A
    // picture that couldn't be read has the same empty size before and after, and ends here as no
    // bytes.
    if (bitmap.image.size() == oldSize)
        return bitmap.HasImage() ? bytes : QByteArray();
    switch (FindPictureFormat(bytes)) {
    case TPictureFormat::Gif:
        return GifBytes(bitmap.image);
    case TPictureFormat::Bmp:
        return OpaqueBytes(bitmap.image, TExportFormat::Bmp);
    case TPictureFormat::Jpeg:
        return OpaqueBytes(bitmap.image, TExportFormat::Jpeg);
    case TPictureFormat::Pcx:
        return OpaqueBytes(bitmap.image, TExportFormat::Pcx);
    case TPictureFormat::Tiff:
        return OpaqueBytes(bitmap.image, TExportFormat::Tiff);
    // Besides PNG this takes the formats without a case of their own, such as icons, so their
    // bytes become PNG.
    default:
        return PngBytes(bitmap.image);
    }
}

}  // namespace

QString IconToBmpFile(const QString& iconFile, const TPictureTarget& target, bool transparent)
{
    return Convert(iconFile, target, [=](const TPictureFile& file) {
        TNqBitmap bitmap;
        DrawPictureToBitmap(ReadPicture(file.bytes).image, bitmap, transparent);
        return TPictureFile{OpaqueBytes(bitmap.image, TExportFormat::Bmp), ".BMP"};
    });
}

QString ConvertToWebPicture(const QString& source, const TPictureTarget& target, bool transparent)
{
    return Convert(source, target, [=](const TPictureFile& file) { return ToWeb(file, transparent); });
}

QString MakeWebPictureTransparent(const QString& source, const TPictureTarget& target, bool transparent)
{
    return Convert(source, target,
                   [=](const TPictureFile& file) { return ToTransparentWeb(file, transparent); });
}

bool ConvertPictureFile(const QString& source, const QString& target, QSize size, bool keepInside)
{
    try {
        const QByteArray bytes = Read(source).bytes;
        const QByteArray resized = Resized(bytes, size, keepInside);
        // True is also returned when nothing was written because the picture fits, so the caller
        // can't take it as proof that the target exists. Without keepInside, a picture of the
        // right size is still copied.
        if (!resized.isEmpty() && !(keepInside && resized == bytes))
            WriteTextToFile(target, resized);
        return !resized.isEmpty();
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

QString ImportPicture(const QString& source, const TPictureTarget& target, const TImportOptions& options,
                      QStringList* messages)
{
    const auto fail = [&](const QString& message) {
        if (messages)
            *messages += WideFormat(TranslateText(message), {source});
        return QString();
    };
    if (!SafeFileExists(source))
        return fail("!!Kann Datei %s nicht finden");

    // When both options are set, preShrink wins.
    const QSize largest = options.preShrink  ? QSize(16, 16)
                          : options.iconSize ? QSize(64, 64)
                                             : QSize(1300, 1000);
    const QString fileName = Convert(source, target, [&](const TPictureFile& file) {
        const TPictureFile web = ToWeb(file, options.transparent, largest);
        // If ToWeb failed, its empty bytes stay empty in Resized, and Convert writes nothing. A
        // scan that ToWeb has reduced already fits and keeps its bytes.
        return TPictureFile{Resized(web.bytes, largest, true), web.extension};
    });
    return fileName.isEmpty() ? fail("!!Grafik (%s) konnte nicht importiert werden.") : fileName;
}
