// TIFF files, through libtiff. ReadPicture and WritePicture of picture_codecs.h call these.
#pragma once

#include "pictures/picture_codecs.h"

bool IsTiff(const QByteArray& bytes);
TRasterPicture ReadTiff(const QByteArray& bytes);                           // the first page, upright
QByteArray WriteTiff(const TRasterPicture& picture, TExportFormat format);  // group 4 needs a Mono image

// Scanners put many pages into one file. These are their places, without those of reduced copies.
QList<quint64> FindTiffPages(const QByteArray& bytes);
// The same file, but none of its pages says that it has to be turned.
QByteArray WithoutTiffOrientation(QByteArray bytes);
// What the data of a camera say, which are laid out like a TIFF file. 0 when they say nothing.
int ReadExifOrientation(const QByteArray& exif);
void SetUpright(TRasterPicture& picture, int orientation);  // as stored in TIFF: 1 is upright
QByteArray StartTiffWith(QByteArray bytes, quint64 page);   // the same file, but that page is the first
