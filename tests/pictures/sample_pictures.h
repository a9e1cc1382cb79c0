// Small pictures and files for the tests of this folder.
#pragma once

#include "pictures/drawing_picture.h"

// 83 x 37 pixels, so that no row ends with a byte or a word; no two turns or mirrorings of it are alike.
QImage SampleImage(QImage::Format format);
bool HaveSamePixels(const QImage& a, const QImage& b);
QByteArray Exported(const QImage& image, TExportFormat format);

// A phone's JPEG: 64 x 32 pixels, the left half blue and the right one red, with the note that the left is
// up.
QByteArray PhotoOnItsSide();

// The numbers are libtiff's.
struct TTiffLayout
{
    int compression = 1;
    const char* mode = "wl";  // "wb" is big-endian
    int tileSide = 0;         // strips without one
    int orientation = 1;
};

// Written by libtiff alone, at 100 dots a centimetre, from a Mono, Grayscale8 or RGB32 sample.
QByteArray MakeTiff(const QImage& image, const TTiffLayout& layout);
// One row of four pixels: red, green, blue and black, by a palette or, without one, as 4, 2, 1 and 0.
QByteArray MakePcx(int bits, int planes, bool hasPalette = true);
QByteArray SampleSvg();  // 200 x 100, with most of what drawings use
