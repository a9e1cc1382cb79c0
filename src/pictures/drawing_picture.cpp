/*
 * Holds one picture with its resolution and formats, and loads, changes and exports it. File and
 * stream loading both end in LoadFromBytes, which also picks an export format close to that of the
 * source. The operations that change pixels hand their result to Replace, which keeps the old
 * image if the new one is null. Exporting goes through ExportToBytes, which uses m_exportFormat,
 * so SetExportFormat must come before it.
 */
#include "pictures/drawing_picture.h"

#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"
#include "pictures/raster/raster.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QPainter>
#include <cmath>

namespace {

int DpiOrUsual(int dotsPerMetre) { return dotsPerMetre > 0 ? DotsPerMetreToDpi(dotsPerMetre) : 96; }

TExportFormat CompressedTiffFor(const QImage& image)
{
    // Group 4 compression exists for images of one bit per pixel, so deeper ones get PackBits.
    return image.depth() == 1 ? TExportFormat::TiffGroup4 : TExportFormat::TiffPackBits;
}

TExportFormat ExportFormatLike(TPictureFormat format, const QByteArray& bytes, const QImage& image)
{
    switch (format) {
    case TPictureFormat::Bmp:
        return TExportFormat::Bmp;
    case TPictureFormat::Gif:
        return TExportFormat::Gif;
    case TPictureFormat::Pcx:
        return TExportFormat::Pcx;
    case TPictureFormat::Jpeg:
        return TExportFormat::Jpeg;
    // For TIFF the format alone doesn't settle it: the bytes are read again below for their
    // compression.
    case TPictureFormat::Tiff:
        break;
    default:
        return TExportFormat::Png;
    }
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    switch (ReadImageFileInfoFromStream(buffer).compression) {
    case TTiffCompression::Uncompressed:
        return TExportFormat::Tiff;
    case TTiffCompression::PackBits:
        return TExportFormat::TiffPackBits;
    default:
        return CompressedTiffFor(image);
    }
}

}  // namespace

bool TDrawingPicture::LoadFromFile(const QString& fileName)
{
    // Clear runs inside LoadFromBytes, before the name is stored again.
    const QString name = fileName;  // it may be our own
    try {
        if (!LoadFromBytes(TSourceFile(name).readAll()))
            return false;
    } catch (const NqException&) {
        Clear();
        return false;
    }
    // LoadFromBytes has set a made-up stream name, so the real one must follow it.
    m_fileName = name;
    return true;
}

bool TDrawingPicture::LoadFromStream(QIODevice& stream)
{
    if (!stream.isSequential())
        stream.seek(0);
    return LoadFromBytes(stream.readAll());
}

bool TDrawingPicture::LoadFromBytes(const QByteArray& bytes)
{
    // Clearing first means that bytes that can't be read leave an empty picture, not the previous
    // one.
    Clear();
    TRasterPicture picture = ReadPicture(bytes);
    if (!Replace(ToPlainImage(std::move(picture.image))))
        return false;
    m_picture.dotsPerMetre = picture.dotsPerMetre;
    m_format = FindPictureFormat(bytes);
    // Image() must be the new image by now, since its depth may decide the TIFF compression.
    m_exportFormat = ExportFormatLike(m_format, bytes, Image());
    m_fileName = "FileStream" + PictureFormatExtension(m_format);
    return true;
}

// The resolution goes back to its default with the new image, while the formats and the file name
// stay.
void TDrawingPicture::SetImage(const QImage& image) { m_picture = {ToPlainImage(image)}; }

// A 32-bit image is reported as 24, and an empty one, whose depth is 0, as 1.
int TDrawingPicture::GetBitsPerPixel() const { return std::clamp(Image().depth(), 1, 24); }

int TDrawingPicture::GetDpiX() const { return DpiOrUsual(m_picture.dotsPerMetre.width()); }

int TDrawingPicture::GetDpiY() const { return DpiOrUsual(m_picture.dotsPerMetre.height()); }

void TDrawingPicture::SetDpiX(int dpi)
{
    if (!IsEmpty())
        m_picture.dotsPerMetre.setWidth(DpiToDotsPerMetre(dpi));
}

void TDrawingPicture::SetDpiY(int dpi)
{
    if (!IsEmpty())
        m_picture.dotsPerMetre.setHeight(DpiToDotsPerMetre(dpi));
}

void TDrawingPicture::EnsureDpi()
{
    // This reads the stored value, because GetDpiX would give 96 for a missing one and hide that
    // it is missing. The horizontal value decides for both directions.
    const int dpi = DotsPerMetreToDpi(m_picture.dotsPerMetre.width());
    if (dpi <= 0 || dpi > 2000) {
        SetDpiX(300);
        SetDpiY(300);
    }
}

QImage TDrawingPicture::RenderPart(const QRectF& area, QSize size) const
{
    return RenderImagePart(Image(), area, size);
}

void TDrawingPicture::DrawTo(QPainter& painter, int x, int y) const { painter.drawImage(x, y, Image()); }

void TDrawingPicture::ResizeImage(int width, int height)
{
    const QSize size(width, height);
    // The resolution stays, so twice the pixels also mean twice the size on paper.
    if (!IsEmpty() && !size.isEmpty() && size != Size())
        Replace(ToPlainImage(ScaleImage(Image(), size)));
}

void TDrawingPicture::ConvertColorDepth(int value)
{
    // Multiplied as 64 bits: 30000 x 20000 pixels of 4 bytes are 2,400,000,000 bytes, more than an
    // int holds.
    const bool fits = qint64(GetImageWidth()) * GetImageHeight() * 4 <= PictureMemoryLimit();
    if ((value == 24 || value == 3) && fits)
        Replace(Image().convertToFormat(QImage::Format_RGB32));
}

void TDrawingPicture::ReduceToBits(int bits)
{
    if (bits == 1)
        Replace(ToBlackAndWhite(Image()));
}

void TDrawingPicture::CropToRect(const QRect& rect)
{
    // QRect counts right() as inside, so a rectangle of a single column or row is refused too.
    // That leaves at least one pixel when the last ones are cut off below.
    if (rect.left() >= rect.right() || rect.top() >= rect.bottom() || !Image().rect().contains(rect))
        return;
    const QRect piece = rect.adjusted(0, 0, -1, -1);
    // The resolution falls with the pixels, so that the piece covers about the area of the whole.
    // From 1000 x 800 at 300 dpi, a rectangle of 500 x 400 gives a piece of 499 x 399 and 149 dpi.
    // It is worked out before Replace changes the image's size.
    const int dpi = int(std::min(qint64(GetDpiX()) * piece.width() / GetImageWidth(),
                                 qint64(GetDpiX()) * piece.height() / GetImageHeight()));
    if (Replace(Image().copy(piece))) {
        SetDpiX(std::max(10, dpi));
        SetDpiY(std::max(10, dpi));
    }
}

void TDrawingPicture::Rotate(double degrees)
{
    if (IsEmpty() || !std::isfinite(degrees))
        return;
    // remainder brings the angle to between -180 and 180 degrees: 270 becomes -90, or -900 tenths.
    // The test for a quarter turn thus needs just the one value.
    const int tenths = RoundToNearest(std::remainder(degrees, 360) * 10);
    // A quarter turn swaps width and height, so the two resolutions must change places with them.
    if (Replace(TurnImage(Image(), tenths)) && std::abs(tenths) == 900)
        m_picture.dotsPerMetre.transpose();
}

void TDrawingPicture::SetExportFormat(TExportFormat format)
{
    switch (format) {
    case TExportFormat::Bmp:
    case TExportFormat::Jpeg:
    case TExportFormat::Pcx:
    case TExportFormat::Gif:
        m_format = TPictureFormat::None;
        break;
    case TExportFormat::Png:
        m_format = TPictureFormat::Png;
        break;
    case TExportFormat::Tiff:
    case TExportFormat::TiffPackBits:
    case TExportFormat::TiffGroup4:
        m_format = TPictureFormat::Tiff;
        break;
    default:
        // An unknown format leaves both fields as they were.
        return;
    }
    m_exportFormat = format;
}

QByteArray TDrawingPicture::ExportToBytes() const
{
    if (IsEmpty())
        return {};
    // An empty picture gives empty bytes without an error, but a picture that the format can't
    // take throws.
    QByteArray bytes = WritePicture(m_picture, m_exportFormat);
    if (bytes.isEmpty())
        throw NqException(TranslateText("!!Das Bild kann in diesem Format nicht gespeichert werden"));
    return bytes;
}

bool TDrawingPicture::ExportToFile(const QString& fileName) const
{
    if (IsEmpty())
        return false;
    // The bytes are made before the target is opened, so a failed conversion throws without
    // touching the file.
    const QByteArray bytes = ExportToBytes();
    TTargetFile file(fileName);
    file.Write(bytes);
    file.Commit();
    return true;
}

bool TDrawingPicture::SaveAsImage(const QString& fileName)
{
    if (IsEmpty())
        return false;
    // This changes the picture's own export format and perhaps its resolution, so later exports
    // are affected too.
    SetExportFormat(CompressedTiffFor(Image()));
    EnsureDpi();
    return ExportToFile(fileName);
}

bool TDrawingPicture::Replace(const QImage& image)
{
    // The resolution is not touched here; callers that need another one set it after success.
    if (!image.isNull())
        m_picture.image = image;
    return !image.isNull();
}

bool CopyDIBToClipboard(const TDrawingPicture& picture)
{
    if (!picture.IsEmpty())
        QGuiApplication::clipboard()->setImage(picture.Image());
    return !picture.IsEmpty();
}
