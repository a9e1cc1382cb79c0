// GIF files, which Qt reads but does not write. WritePicture of picture_codecs.h calls this.
#pragma once

#include <QImage>

QByteArray WriteGif(const QImage& image);  // more than 256 colours are dithered
