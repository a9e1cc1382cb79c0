// Pictures that plug-ins hand over. One pixel's colour stands for no colour: the lower left one's.
#pragma once

#include "plugins/api/arv_plugin.h"

#include <QIcon>
#include <QPixmap>

QPixmap CopyBitmapToPicture(const ArvBitmap& bitmap);
// Of several glyphs side by side: normal, disabled, pressed (which icons don't know), checked
QIcon CopyGlyphsToIcon(const ArvBitmap& bitmap, int glyphs);
