// TDrawingPicture: a raster or vector drawing as pixels, and what can be done to it without a window.
#pragma once

#include "pictures/picture_codecs.h"

class QPainter;

// A value: copies share their pixels until one is changed, so a copy is what another thread is given. Without
// a picture the operations do nothing, and one for which memory does not suffice leaves the picture as it is.
class TDrawingPicture
{
public:
    TDrawingPicture() = default;
    explicit TDrawingPicture(const QImage& image) { SetImage(image); }

    // False, and no picture afterwards, for what is missing or cannot be read. Nothing is thrown. What is
    // transparent in the file lies on white.
    bool LoadFromFile(const QString& fileName);
    bool LoadFromStream(QIODevice& stream);  // from its start
    bool LoadFromBytes(const QByteArray& bytes);
    void SetImage(const QImage& image);  // without a resolution; a null image leaves no picture
    void Clear() { *this = {}; }

    bool IsEmpty() const { return Image().isNull(); }
    const QImage& Image() const { return m_picture.image; }  // a plain one, as raster.h describes it
    QSize Size() const { return Image().size(); }
    int GetImageWidth() const { return Image().width(); }
    int GetImageHeight() const { return Image().height(); }
    int GetBitsPerPixel() const;  // 1, 8 or 24; 1 without a picture
    // "FileStream" with the extension of its format for a picture from a stream; empty without a picture.
    const QString& GetFileName() const { return m_fileName; }
    // What was found in the file, Tiff without one; after SetExportFormat Png, Tiff or None.
    TPictureFormat Format() const { return m_format; }
    QString GetFormatName() const { return PictureFormatName(m_format); }

    int GetDpiX() const;  // 96 when the picture names none
    int GetDpiY() const;
    void SetDpiX(int dpi);
    void SetDpiY(int dpi);
    void EnsureDpi();  // 300 in place of none, or of more than 2,000

    // The area, in pixels of the drawing, smoothly brought to the size, as RGB32. Around the drawing lies
    // paper.
    QImage RenderPart(const QRectF& area, QSize size) const;
    void DrawTo(QPainter& painter, int x, int y) const;  // unscaled

    void ResizeImage(int width, int height);  // a black-and-white picture turns grey when it shrinks
    void ConvertColorDepth(int value);        // 24 and 3 mean true colour; other values do nothing
    void ReduceToBits(int bits);              // 1 makes it black and white; other values do nothing
    // Keeps what lies from left() and top() up to, but without, right() and bottom(); both corners must be
    // pixels of the picture. The resolution drops, so that the piece prints as large as the whole did.
    void CropToRect(const QRect& rect);
    void Rotate(double degrees);  // clockwise, on white

    // Pictures are exported in the format of the loaded file until another is set, and as PNG when that
    // format can only be read.
    void SetExportFormat(TExportFormat format);  // an unknown code changes nothing
    // Exporting gives nothing, or false, without a picture. When it fails it throws, and an old file stays.
    QByteArray ExportToBytes() const;
    bool ExportToFile(const QString& fileName) const;
    bool SaveAsImage(const QString& fileName);  // as a compressed TIFF, after EnsureDpi

private:
    bool Replace(const QImage& image);

    TRasterPicture m_picture;
    QString m_fileName;
    TPictureFormat m_format = TPictureFormat::Tiff;
    TExportFormat m_exportFormat = TExportFormat::Tiff;
};

bool CopyDIBToClipboard(const TDrawingPicture& picture);  // false without a picture
