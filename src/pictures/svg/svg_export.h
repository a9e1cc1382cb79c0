// SVG drawings as pixels: for the print, for files and for the clipboard.
#pragma once

#include "pictures/picture_codecs.h"
#include "pictures/svg/svg_picture.h"

// All of these fit the drawing, on white, into the size, and leave the size that it took.

QImage RenderToBitmap(const TSvgPicture& picture, QSize& size);  // an NqException when it can't be painted
// An NqException when it fails; an old file then stays.
void SaveSvgAsPicture(const TSvgPicture& picture, const QString& fileName, TExportFormat format, QSize& size);

// Fast leaves edges unsmoothed. The result is the pixels for a unit of the view box. A drawing that can't be
// read gives 1 and no file.
double ExportSvgToPngFile(const QString& svgFile, const QString& pngFile, QSize& size,
                          bool fast);  // to 2,000
double ExportSvgToBitmapFile(const QString& svgFile, const QString& bmpFile, QSize& size, bool fast);
// In any size. Above 2,000 pixels a converter that lies beside the program is asked first.
void ConvertSvgToPng(const QString& svgFile, const QString& pngFile, QSize& size, bool fast);

// False when the folder holds no converter, or that fails.
bool ConvertSvgWithJava(const QString& svgFile, const QString& pngFile, int longSide,
                        const QString& programFolder);

constexpr int largestSvgExport = 2000;
