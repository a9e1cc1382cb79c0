// The readers of vector drawings, which ReadPicture of picture_codecs.h calls. Each makes one picture on
// white, or throws an NqException.
#pragma once

#include "pictures/picture_codecs.h"

// Stored hotspots count the pixels of these pictures, so the two numbers must never change.
constexpr int vectorLongSide = 4000;
constexpr double dxfMargin = 0.02;  // of the long side of what is drawn, all around

// The picture shows the box of the placeable header, else the first window.
bool IsWmf(const QByteArray& bytes);
TRasterPicture ReadWmf(const QByteArray& bytes);

// The picture shows the frame of the header. Where a file has every shape as an EMF record and again as an
// EMF+ record, the former are painted.
bool IsEmf(const QByteArray& bytes);
TRasterPicture ReadEmf(const QByteArray& bytes);

// The text or the binary form. The picture shows all that is drawn, seen from above, with a margin.
bool IsDxf(const QByteArray& bytes);
TRasterPicture ReadDxf(const QByteArray& bytes);

// The picture shows the bounding box. It needs Ghostscript.
bool IsEps(const QByteArray& bytes);
TRasterPicture ReadEps(const QByteArray& bytes);
