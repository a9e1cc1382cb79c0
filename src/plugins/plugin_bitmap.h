// Pictures that plug-ins hand over. All pixels with the colour of the lower left one are transparent.
#pragma once

#include "plugins/api/arv_plugin.h"

#include <QIcon>
#include <QPixmap>

QPixmap CopyBitmapToPicture(const ArvBitmap& bitmap);
// The bitmap has several glyphs side by side: normal, disabled, pressed (which icons don't know), checked
QIcon CopyGlyphsToIcon(const ArvBitmap& bitmap, int glyphs);
