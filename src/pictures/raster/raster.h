// What is done to the pixels of a picture. A "plain" image is opaque and has one of four formats: Mono, with
// the brighter colour as 0, Indexed8, Grayscale8 or RGB32. Mono images never grow to more bits on the way.
#pragma once

#include <QImage>
#include <chrono>

// No picture takes more memory than this, whatever its file claims. 1,024 MB at first.
void SetPictureMemoryLimit(int megabytes);
qint64 PictureMemoryLimit();  // in bytes
qint64
HelperMemoryLimit();  // for a process that paints a drawing for us, besides the pixels: 512 MB at first
// A vector drawing that takes longer than this to be painted counts as damaged. 30 seconds at first.
void SetPictureTimeLimit(std::chrono::milliseconds time);
std::chrono::milliseconds PictureTimeLimit();

// Not filled; a null image when it would be above the limit or has no area. Mono is white and black.
QImage AllocateImage(qint64 width, qint64 height, QImage::Format format);

// Makes a byte of each pixel of a row that has 2 or 4 bits for one, the first in the highest.
void SpreadToBytes(uchar* row, int width, int bits);

QImage ToPlainImage(QImage image);           // what is transparent lies on white
bool IsBlackAndWhite(const QImage& image);   // plain, Mono, and without other colours
QList<QRgb> PaletteOf(const QImage& image);  // also for Grayscale8

// The functions below take plain images, and give a null image when memory does not suffice.

// The area, in pixels of the image, smoothly brought to the size, as RGB32. Around the image lies white.
QImage RenderImagePart(const QImage& image, const QRectF& area, QSize size);
QImage ScaleImage(const QImage& image, QSize size);         // plain; a reduced Mono image is grey
QImage TurnImage(const QImage& image, int tenthsOfDegree);  // plain; clockwise, on white
QImage ToBlackAndWhite(const QImage& image);                // plain; white from a brightness of 128
