// Pictures from and to the bytes of their files. The content decides the format, never a name.
#pragma once

#include "pictures/image_file_info.h"

#include <QImage>

// The numbers are the codes that callers and layouts know.
enum class TExportFormat
{
    Bmp = 2,
    Jpeg = 21,
    Pcx = 31,
    Gif = 32,
    Png = 33,
    Tiff = 40,  // not compressed
    TiffPackBits = 0x10028,
    TiffGroup4 = 0x40028  // makes the picture black and white
};

// TRasterPicture: pixels and how large they are. An image's own resolution cannot be "unknown".
struct TRasterPicture
{
    QImage image;                 // null when the bytes could not be read
    QSize dotsPerMetre = {0, 0};  // 0 where the file names none
};

int DpiToDotsPerMetre(double dpi);  // 0 for what is no resolution
int DotsPerMetreToDpi(int dotsPerMetre);

// What the bytes look like; None when no reader knows them.
TPictureFormat FindPictureFormat(const QByteArray& bytes);
// The first picture of the file, with its transparency, and upright as the camera was held. Any thread may
// call it.
TRasterPicture ReadPicture(const QByteArray& bytes);
// A photo or a scan that is read as its pixels are stored, not upright. Other files stay as they are.
QByteArray WithoutTurning(const QByteArray& picture);
// Of one that is stored on its side: the degrees clockwise, 90 or 270, that turn it upright. Else 0.
int FindTurnOfSideways(const QByteArray& picture);
// The same photo for a program that doesn't look how the camera was held.
QByteArray StoredUpright(const QByteArray& jpeg);
// Encodes a plain image (raster.h). Empty when the format cannot hold the image.
QByteArray WritePicture(const TRasterPicture& picture, TExportFormat format);
