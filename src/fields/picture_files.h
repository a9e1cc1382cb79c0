// The small pictures of a catalogue: read from files and blobs, resized and joined. The content of a file
// decides its format, never its name.
#pragma once

#include "pictures/bitmaps.h"
#include "pictures/image_file_info.h"

#include <QIcon>

class TArvConfig;

// Reading; no image for what is missing or is no picture. GIF, PNG and icon files bring their transparency
// with them. JPEG files are opaque, and in all others the colour of the bottom left pixel is transparent.
TNqBitmap LoadPictureFile(const QString& fileName);
TNqBitmap LoadPictureBytes(const QByteArray& bytes);
// For a picture that has no transparency of its own: whether its bottom left colour is left out.
void SetTransparent(TNqBitmap& bitmap, bool transparent);
QPixmap ToPixmap(const TNqBitmap& bitmap);

// The next functions take the name of a file or, when there is no such file, that of a named picture.
TNqBitmap LoadFileOrNamedPicture(const QString& name);
QIcon LoadPictureIntoPicture(const QString& name, bool transparent = true);  // null for a damaged file
int MaxPictureWidth(const QStringList& names);
int MaxPictureHeight(const QStringList& names);

// Gives "ImgBaugruppeUser" and "ImgBauteilUser" the pictures that the catalogue has chosen.
void LoadDefaultIcons(const TArvConfig& config);

// Formats. What has no known signature counts as TIFF.
inline TPictureFormat GetPictureFormatOfStream(QIODevice& stream)
{
    return DetectImageFileTypeFromStream(stream);
}
bool IsGifFile(const QString& fileName);
bool IsPngFile(const QString& fileName);
bool IsJpegFile(const QString& fileName);
// "bmp", "jpg", …; empty for less than four bytes.
QString GetPictureStreamExtension(const QByteArray& bytes);
QString GetPictureFileExtension(const QString& fileName);

bool HasTransparentPixels(const QImage& image);
// Only GIF and PNG files can have transparency. For an opaque PNG file, the transparent colour is that of its
// top left pixel.
bool HasTransparency(const QString& fileName);
std::optional<QColor> GetTransparentColorOfFile(const QString& fileName);

// Scales to exactly the size; with keepInside, only the longer sides. An NqException when that fails.
void ResizePicture(TNqBitmap& bitmap, QSize size, bool keepInside);
TNqBitmap MakeThumbnail(TNqBitmap bitmap);  // of at most 16 × 16

// Joins pictures side by side; a negative gap is one of 2 pixels. The first gap is twice as wide.
TNqBitmap ComposeBitmaps(const TNqBitmaps& bitmaps, int gap, const QColor& background);
