// GIF files, by giflib: Qt does not write them, and reads each pixel into 32 bits, also those of a scan.
// ReadPicture and WritePicture of picture_codecs.h call these.
#pragma once

#include <QImage>

// The first picture: Mono with two colours, else Indexed8. Null when it is damaged or cut off.
QImage ReadGif(const QByteArray& bytes);
QByteArray WriteGif(const QImage& image);  // more than 256 colours are dithered
