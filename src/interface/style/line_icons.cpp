/*
 * Judges from its pixels whether a small picture is a drawing in dark lines, and repaints such a
 * drawing in another colour.
 */
#include "interface/style/line_icons.h"

#include <QPainter>

bool IsLineIcon(const QPixmap& picture)
{
    if (!picture.hasAlphaChannel() || picture.deviceIndependentSize().height() > 32)
        return false;
    const QImage image = picture.toImage();
    bool hasGround = false;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const QColor pixel = image.pixelColor(x, y);
            hasGround |= pixel.alpha() == 0;
            // Faint pixels do not count. A grey of value 170 still passes, but a strong colour
            // only up to 120.
            if (pixel.alpha() > 64 && pixel.value() > (pixel.saturation() < 64 ? 170 : 120))
                return false;
        }
    }
    return hasGround;
}

QPixmap TintLineIcon(QPixmap picture, const QColor& color)
{
    QPainter painter(&picture);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(picture.rect(), color);
    painter.end();
    return picture;
}
