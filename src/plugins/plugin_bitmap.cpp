/*
 * Turns the raw 32-bit pixels of a plug-in into Qt pictures. ToImage converts them and applies the
 * transparent colour for both public functions, and its empty image comes out as an empty pixmap
 * or icon.
 */
#include "plugins/plugin_bitmap.h"

#include <QImage>

// None when nothing of it could be seen
static QImage ToImage(const ArvBitmap& bitmap)
{
    if (!bitmap.pixels || bitmap.width <= 0 || bitmap.height <= 0)
        return {};
    QImage image(bitmap.width, bitmap.height, QImage::Format_ARGB32);
    if (image.isNull())  // too large
        return {};
    const qsizetype width = bitmap.width;
    // The first pixel of the last row, so index 6 in a bitmap 3 wide and 3 high. Its top byte is
    // ignored, as in the comparison; the conversion sets clear pixels to 0 and makes the others
    // opaque.
    const uint32_t noColour = bitmap.pixels[width * (bitmap.height - 1)] & 0xFFFFFF;
    const auto isClear = [noColour](uint32_t pixel) { return (pixel & 0xFFFFFF) == noColour; };
    if (std::all_of(bitmap.pixels, bitmap.pixels + width * bitmap.height, isClear))
        return {};
    for (int y = 0; y < bitmap.height; ++y)
        std::transform(bitmap.pixels + y * width, bitmap.pixels + (y + 1) * width,
                       reinterpret_cast<QRgb*>(image.scanLine(y)),
                       [isClear](uint32_t pixel) { return isClear(pixel) ? 0 : pixel | 0xFF000000; });
    return image;
}

QPixmap CopyBitmapToPicture(const ArvBitmap& bitmap) { return QPixmap::fromImage(ToImage(bitmap)); }

QIcon CopyGlyphsToIcon(const ArvBitmap& bitmap, int glyphs)
{
    const QImage strip = ToImage(bitmap);
    // A count outside 1 to 4 is pulled into that range, which also rules out a division by zero. A
    // strip 65 wide with 4 glyphs gives 16 each, and the last column is not used.
    const int count = std::clamp(glyphs, 1, 4);
    const int width = strip.width() / count;
    const auto glyph = [&](int index) {
        return QPixmap::fromImage(strip.copy(index * width, 0, width, strip.height()));
    };
    QIcon icon;
    // There is no picture, or the strip has fewer columns than glyphs.
    if (width == 0)
        return icon;
    icon.addPixmap(glyph(0));
    if (count > 1)
        icon.addPixmap(glyph(1), QIcon::Disabled);
    if (count > 3)
        icon.addPixmap(glyph(3), QIcon::Normal, QIcon::On);
    return icon;
}
