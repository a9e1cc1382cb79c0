// The background and the frame of an object of a layout.
#pragma once

#include "printing/print_geometry.h"

#include <QColor>

class TNqVPEngine;

// Onto the current page. What it draws with is left as DrawFrameLine leaves it.
void DrawPrintFrame(const TPrintFrame& frame, const QRectF& rect, TNqVPEngine& document,
                    const QColor& background, bool isTransparent);
