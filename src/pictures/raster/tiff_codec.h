// TIFF files, through libtiff. ReadPicture and WritePicture of picture_codecs.h call these.
#pragma once

#include "pictures/picture_codecs.h"

bool IsTiff(const QByteArray& bytes);
TRasterPicture ReadTiff(const QByteArray& bytes);                           // the first page, upright
QByteArray WriteTiff(const TRasterPicture& picture, TExportFormat format);  // group 4 needs a Mono image
