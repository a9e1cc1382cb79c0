// Pictures of 3-D drawings for the print, which cannot place a model. A drawing that cannot be shown gives no
// file; a file that cannot be written is an NqException.
#pragma once

#include <QSize>
#include <QString>

void RenderXvlToPng(const QString& drawingFile, const QString& pngFile, QSize size);  // a square of its width
void RenderJtToPng(const QString& drawingFile, const QString& pngFile,
                   QSize& size);  // cuts both sides to 2000
