/*
 * Turns files, blobs and named pictures into TNqBitmap, and answers questions about their format
 * and transparency. Files are read to bytes first, so files and blobs share one decoding path, and
 * a file that can't be read ends as a bitmap without an image instead of an exception. A bitmap's
 * transparency lives either in the alpha channel of its image or in its transparent flag.
 * SetTransparent keeps the two apart, and ResizePicture turns the flag into alpha. Nothing is
 * cached here: a question about a file reads that file again.
 */
#include "fields/picture_files.h"

#include "configuration/config.h"
#include "fields/fields_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "interface/style/named_pictures.h"
#include "pictures/picture_codecs.h"
#include "pictures/raster/raster.h"

#include <QBuffer>
#include <QPainter>

namespace {

// Nothing for a file that is missing or cannot be read.
QByteArray BytesOfFile(const QString& fileName)
{
    // A missing file is an ordinary case and returns before the log; only a file that exists but
    // fails to read leaves an entry there.
    if (!SafeFileExists(fileName))
        return {};
    try {
        return TSourceFile(fileName).readAll();
    } catch (const NqException& error) {
        LogFailure(error);
        return {};
    }
}

TPictureFormat FormatOfFile(const QString& fileName) { return FindPictureFormat(BytesOfFile(fileName)); }

QSize LargestSize(const QStringList& names)
{
    // Width and height are maximised separately, so the result may be the size of none of the
    // pictures: 16 × 40 and 30 × 20 give 30 × 40. A name without a picture adds nothing.
    QSizeF size(0, 0);
    for (const QString& name : names)
        size = size.expandedTo(LoadFileOrNamedPicture(name).image.deviceIndependentSize());
    return size.toSize();
}

QIcon LoadDefaultIcon(const TArvConfig& config, const QString& key, const QString& fallback)
{
    const QString name =
        config.ReadAttributeBool(key, "IsStandard", true) ? config.ReadString(key) : config.ReadPath(key);
    // Checked here because LoadPictureIntoPicture takes a name that is no file for a named
    // picture. An unknown name and a damaged file both end as a null icon, and so with the
    // fallback.
    const bool exists = SafeFileExists(name) || NamedPictureExists(name);
    const QIcon icon =
        exists ? LoadPictureIntoPicture(name, config.ReadAttributeBool(key, "IsTransparent", true)) : QIcon();
    return icon.isNull() ? GetNamedPicture(fallback) : icon;
}

// The first pixel that is less than opaque.
std::optional<QRgb> FindTransparentPixel(const QImage& image)
{
    if (!image.hasAlphaChannel())
        return std::nullopt;
    // Row by row from the top. An alpha of 254 already counts, so a soft edge is enough to make a
    // picture transparent.
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (qAlpha(image.pixel(x, y)) < 255)
                return image.pixel(x, y);
        }
    }
    return std::nullopt;
}

}  // namespace

TNqBitmap LoadPictureFile(const QString& fileName) { return LoadPictureBytes(BytesOfFile(fileName)); }

TNqBitmap LoadPictureBytes(const QByteArray& bytes)
{
    TNqBitmap bitmap;
    bitmap.image = ReadPicture(bytes).image;
    if (!bitmap.HasImage())
        return bitmap;
    const TPictureFormat format = FindPictureFormat(bytes);
    bitmap.bmpSource = format == TPictureFormat::Bmp;
    // Formats that carry their own transparency, and JPEG, never get the flag here. For the others
    // SetTransparent still has the last word, since the image may have transparent pixels already.
    SetTransparent(bitmap, format != TPictureFormat::Gif && format != TPictureFormat::Png &&
                               format != TPictureFormat::Jpeg && format != TPictureFormat::Icon);
    return bitmap;
}

void SetTransparent(TNqBitmap& bitmap, bool transparent)
{
    // Real transparent pixels win: with the flag as well, a colour would be left out of a picture
    // that already has its transparency.
    bitmap.transparent = transparent && !HasTransparentPixels(bitmap.image);
}

QPixmap ToPixmap(const TNqBitmap& bitmap) { return QPixmap::fromImage(bitmap.ShownImage()); }

TNqBitmap LoadFileOrNamedPicture(const QString& name)
{
    TNqBitmap bitmap;
    // A file hides a named picture of the same name.
    if (SafeFileExists(name))
        bitmap = LoadPictureFile(name);
    else if (NamedPictureExists(name))
        bitmap.image = GetNamedGraphic(name).toImage();
    return bitmap;
}

QIcon LoadPictureIntoPicture(const QString& name, bool transparent)
{
    if (!SafeFileExists(name))
        return GetNamedPicture(name);
    TNqBitmap bitmap = LoadPictureFile(name);
    // This replaces the choice that LoadPictureFile made by format, so with transparent set even a
    // JPEG or an opaque PNG file loses its background colour.
    SetTransparent(bitmap, transparent);
    return bitmap.HasImage() ? QIcon(ToPixmap(bitmap)) : QIcon();
}

int MaxPictureWidth(const QStringList& names) { return LargestSize(names).width(); }

int MaxPictureHeight(const QStringList& names) { return LargestSize(names).height(); }

void LoadDefaultIcons(const TArvConfig& config)
{
    SetUserAssemblyPicture(LoadDefaultIcon(config, keys::DefaultAssemblyIcon, "ImgBaugruppe"));
    SetUserPartPicture(LoadDefaultIcon(config, keys::DefaultPartIcon, "ImgBauteil"));
}

bool IsGifFile(const QString& fileName) { return FormatOfFile(fileName) == TPictureFormat::Gif; }

bool IsPngFile(const QString& fileName) { return FormatOfFile(fileName) == TPictureFormat::Png; }

bool IsJpegFile(const QString& fileName) { return FormatOfFile(fileName) == TPictureFormat::Jpeg; }

QString GetPictureStreamExtension(const QByteArray& bytes)
{
    if (bytes.size() < 4)
        return {};
    QBuffer stream;
    // QBuffer ignores setData once it is open, so the data has to come first.
    stream.setData(bytes);
    stream.open(QIODevice::ReadOnly);
    const TPictureFormat format = GetPictureFormatOfStream(stream);
    // PictureFormatExtension gives a leading dot, which mid(1) takes off; icons are named here
    // instead.
    return format == TPictureFormat::Icon ? QString("ico") : PictureFormatExtension(format).mid(1);
}

QString GetPictureFileExtension(const QString& fileName)
{
    return GetPictureStreamExtension(BytesOfFile(fileName));
}

bool HasTransparentPixels(const QImage& image) { return FindTransparentPixel(image).has_value(); }

bool HasTransparency(const QString& fileName)
{
    return (IsGifFile(fileName) || IsPngFile(fileName)) &&
           HasTransparentPixels(LoadPictureFile(fileName).image);
}

std::optional<QColor> GetTransparentColorOfFile(const QString& fileName)
{
    const bool isPng = IsPngFile(fileName);
    const QImage image = isPng || IsGifFile(fileName) ? LoadPictureFile(fileName).image : QImage();
    // QColor drops the alpha of the pixel, so the colour comes back opaque. A GIF file without a
    // transparent pixel gives none; only PNG falls back to a corner.
    if (const std::optional<QRgb> pixel = FindTransparentPixel(image))
        return QColor(*pixel);
    return isPng && !image.isNull() ? std::optional(QColor(image.pixel(0, 0))) : std::nullopt;
}

// The transparent colour goes before the pixels are mixed, or it would stay as a fringe.
void ResizePicture(TNqBitmap& bitmap, QSize size, bool keepInside)
{
    // The sides are limited separately, so the proportions may change: 64 × 8 kept inside 16 × 16
    // becomes 16 × 8. An empty target size leaves the picture as it is.
    const QSize newSize = keepInside ? size.boundedTo(bitmap.image.size()) : size;
    if (!bitmap.HasImage() || newSize.isEmpty() || newSize == bitmap.image.size())
        return;
    const QImage shown = bitmap.ShownImage();
    const QImage resized = shown.hasAlphaChannel()
                               ? shown.scaled(newSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                               : ScaleImage(ToPlainImage(shown), newSize);
    if (resized.isNull())
        throw NqException("Fehler beim Laden des Bildes");
    bitmap.image = resized;
    // A colour that was left out is now in the alpha channel; with the flag still set, it would be
    // looked for again among the mixed pixels.
    bitmap.transparent = false;
}

TNqBitmap MakeThumbnail(TNqBitmap bitmap)
{
    // A picture that already fits comes back untouched, with its transparent flag as it was.
    ResizePicture(bitmap, {16, 16}, true);
    return bitmap;
}

TNqBitmap ComposeBitmaps(const TNqBitmaps& bitmaps, int gap, const QColor& background)
{
    const int space = gap < 0 ? 2 : gap;
    std::vector<std::pair<int, QImage>> places;
    QSize size(0, 0);
    for (int i = 0; i < bitmaps.GetCount(); ++i) {
        const QImage image = bitmaps.GetBitmap(i)->ShownImage();
        // The width so far already ends with a gap, and another is added here for all but the
        // first. Three pictures 16 wide with a gap of 2 begin at 0, 20 and 38, and the total of 54
        // is just where the last one ends. A single picture keeps one gap of background at its
        // right.
        places.emplace_back(i == 0 ? 0 : size.width() + space, image);
        size = {size.width() + image.width() + space, std::max(size.height(), image.height())};
    }
    TNqBitmap composed;
    // Without pictures the width is 0, and with only imageless ones the height is; a painter could
    // not begin on such an image.
    if (size.isEmpty())
        return composed;
    composed.image = QImage(size, QImage::Format_ARGB32_Premultiplied);
    composed.image.fill(background);
    QPainter painter(&composed.image);
    for (const auto& [left, image] : places)
        painter.drawImage(left, 0, image);
    painter.end();
    return composed;
}
