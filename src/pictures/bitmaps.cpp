/*
 * Keeps small pictures by index and applies their transparent colour. Pixels of that colour are
 * cleared when ShownImage is called, so the stored image stays whole. DrawPictureToBitmap prepares
 * a picture for this by drawing it on an opaque ground.
 */
#include "pictures/bitmaps.h"

#include <QPainter>

namespace {

QColor CornerColour(const QImage& image)
{
    return image.isNull() ? QColor(Qt::white) : QColor::fromRgb(image.pixel(0, image.height() - 1));
}

}  // namespace

QColor TNqBitmap::TransparentColor() const { return transparentColor.value_or(CornerColour(image)); }

QImage TNqBitmap::ShownImage() const
{
    if (!transparent)
        return image;
    // The loop below reads the rows as 32-bit values, which needs this format.
    QImage shown = image.convertToFormat(QImage::Format_ARGB32);
    // This value is fully opaque, so pixels that are partly transparent already don't match and
    // stay.
    const QRgb hidden = TransparentColor().rgb();
    for (int y = 0; y < shown.height(); ++y) {
        QRgb* row = reinterpret_cast<QRgb*>(shown.scanLine(y));
        std::replace(row, row + shown.width(), hidden, qRgba(0, 0, 0, 0));
    }
    return shown;
}

int TNqBitmaps::Add(const TNqBitmap& bitmap)
{
    m_entries.emplace_back().StoreFromBitmap(bitmap);
    return GetCount() - 1;
}

std::optional<TNqBitmap> TNqBitmaps::GetBitmap(int index) const
{
    if (index < 0 || index >= GetCount())
        return std::nullopt;
    TNqBitmap bitmap;
    m_entries[index].LoadToBitmap(bitmap);
    return bitmap;
}

void DrawPictureToBitmap(const QImage& picture, TNqBitmap& bitmap, bool keepTransparent)
{
    QImage image(picture.size(), QImage::Format_RGB32);
    if (!image.isNull()) {
        // A pixel that cannot be seen is mostly black, and would take the black lines with it.
        const bool hasGround = keepTransparent && qAlpha(picture.pixel(0, picture.height() - 1)) == 255;
        image.fill(hasGround ? CornerColour(picture) : QColor(Qt::white));
        QPainter(&image).drawImage(image.rect(), picture);
    }
    bitmap.image = image;
    // Read after drawing, so it is the colour that the finished image really has in that corner.
    if (keepTransparent)
        bitmap.transparentColor = CornerColour(image);
}
