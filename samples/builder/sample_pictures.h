// The samples have their pictures as SVG only; all other formats are made from those.
#pragma once

#include "builder/samples.h"
#include "pictures/svg/svg_picture.h"

QByteArray ReadDrawing(const TSamples& samples, const QString& name);
TSvgPicture LoadSvg(const QByteArray& bytes);  // NqException when it is damaged
QImage Render(const TSvgPicture& picture, double scale, const QColor& ground = Qt::white);
QByteArray EncodePicture(const QImage& image, const QString& extension);  // "tif" is black and white
// "wear.gif" is pictures/wear.svg as a GIF file. Only PNG files have a transparent ground.
QByteArray MakePicture(const TSamples& samples, const QString& fileName);
