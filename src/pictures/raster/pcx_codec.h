// PCX files. ReadPicture and WritePicture of picture_codecs.h call these.
#pragma once

#include "pictures/picture_codecs.h"

bool IsPcx(const QByteArray& bytes);
TRasterPicture ReadPcx(const QByteArray& bytes);
QByteArray WritePcx(const TRasterPicture& picture);
