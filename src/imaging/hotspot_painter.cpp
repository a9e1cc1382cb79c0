/*
 * Paints the hotspots of a drawing and works out where each can be hit and how much room it takes.
 * Everything starts from the hotspot's box in the view: it is widened into a tint with a minimum
 * size in pixels, and the shapes, the rings and the target follow from that. Painting first blends
 * the tint, line or outline into the paper, then lays the rings for selection and mouse over it.
 * Small tints are kept as pixmaps and reused.
 */
#include "imaging/hotspot_painter.h"

#include <QPainter>
#include <QPainterPath>
#include <QPixmapCache>

namespace {

// In pixels. On a large sheet seen whole, the numbers are specks; their tints must still be found.
constexpr double smallestTint = 10;
constexpr double smallestMark = 20;
constexpr double smallestTarget = 32;
constexpr double ringWidth = 3;
constexpr double haloWidth = 4;
constexpr double largestStamp = 160;

QRectF Grown(const QRectF& rect, double x, double y) { return rect.adjusted(-x, -y, x, y); }

// Grows evenly to both sides, so the middle stays where it is, and never shrinks: 4 x 12 with a
// side of 10 becomes 10 x 12.
QRectF AtLeast(const QRectF& rect, double side)
{
    return Grown(rect, std::max(0.0, side - rect.width()) / 2, std::max(0.0, side - rect.height()) / 2);
}

// The box becomes 1.4 times as wide and high, 100 x 50 turning into 140 x 70. That is close to the
// root of 2, at which the ellipse would run through the corners of the box.
QRectF EllipseBox(const QRectF& box) { return Grown(box, box.width() / 5, box.height() / 5); }

// The stronger a tint is on white, the brighter it glows on a dark ground.
QColor Darkened(const QColor& tint)
{
    // Tints up to a lightness of about 0.75 all get 0.26, and paler ones get less: 0.9 gives 0.17.
    // Hue and saturation stay.
    const float lightness = std::min(0.26F, 0.71F - 0.6F * tint.lightnessF());
    return QColor::fromHslF(tint.hslHueF(), tint.hslSaturationF(), lightness);
}

// Filling a curve is slow, and a drawing has many callouts of the same few sizes.
void StampTint(QPainter& painter, const QPainterPath& shape, const QColor& color, TLinkStyle style)
{
    const QRectF box = shape.boundingRect();
    const double density = painter.deviceTransform().m11();
    if (std::max(box.width(), box.height()) * density > largestStamp)
        return painter.fillPath(shape, color);
    const QSize size = (box.size() * density).toSize();
    // The position is left out of the key, so equal callouts share a stamp wherever they lie. The
    // style is in it because an ellipse and a bar can have the same size.
    const QString key = QString::asprintf("hotspot %d %d %d %x %g", size.width(), size.height(), style,
                                          color.rgba(), density);
    QPixmap stamp;
    if (!QPixmapCache::find(key, &stamp)) {
        stamp = QPixmap(size);
        stamp.fill(Qt::transparent);
        QPainter stampPainter(&stamp);
        stampPainter.setRenderHint(QPainter::Antialiasing);
        // The size was rounded to whole pixels. Scaling by the rounded size makes the shape fill
        // the pixmap exactly: a width of 20.4 is drawn at 20.
        stampPainter.scale(size.width() / box.width(), size.height() / box.height());
        stampPainter.fillPath(shape.translated(-box.topLeft()), color);
        stampPainter.end();
        stamp.setDevicePixelRatio(density);
        QPixmapCache::insert(key, stamp);
    }
    // The corner is moved to a whole device pixel, so that the stamp isn't blurred between two: at
    // density 2, 10.3 becomes 20.6, then 21, and is drawn at 10.5.
    painter.drawPixmap(QPointF((box.topLeft() * density).toPoint()) / density, stamp);
}

}  // namespace

THotspotPainter::THotspotPainter(const TGearOptions& options, const QSizeF& drawingSize)
    : m_options(options),
      m_largestCallout(std::max(drawingSize.width(), drawingSize.height()) / 16)
{}

// A circle around a short number, a bar with round ends around a long one.
QRectF THotspotPainter::TintBox(const QRectF& box, double smallest) const
{
    // A box of 20 x 15 counts as short: 1.2 times its diagonal of 25 gives a square of 30, which
    // Shape rounds into a circle. One of 40 x 10 gets 3.75 at the sides and 2.5 above and below,
    // so 47.5 x 15. The largest callout caps the padding, or big areas would spread far over their
    // surroundings.
    const double longSide = std::max(box.width(), box.height());
    if (longSide <= m_largestCallout && box.width() < 1.7 * box.height())
        return AtLeast(box,
                       std::max({smallest, 1.7 * box.height(), 1.2 * std::hypot(box.width(), box.height())}));
    const double padding = std::min({box.width(), box.height(), m_largestCallout}) / 4;
    return AtLeast(Grown(box, 1.5 * padding, padding), smallest);
}

QRectF THotspotPainter::Extent(const QRectF& box) const
{
    // Room for the ring and the halo, and one pixel more for smoothed edges. Joining the tint with
    // the ellipse makes the result hold for either style, and for a hotspot that is selected or
    // not.
    const double around = ringWidth + haloWidth + 1;
    return Grown(TintBox(box, smallestMark) | AtLeast(EllipseBox(box), smallestMark), around, around);
}

QRectF THotspotPainter::Target(const QRectF& box) const { return TintBox(box, smallestTarget); }

QPainterPath THotspotPainter::Shape(const QRectF& box, TLinkStyle style, double smallest,
                                    double grownBy) const
{
    QPainterPath shape;
    if (style == lsEllipse || style == lsEllipseFull) {
        shape.addEllipse(Grown(AtLeast(EllipseBox(box), smallest), grownBy, grownBy));
    } else if (style == lsRect) {
        shape.addRoundedRect(Grown(box, grownBy, grownBy), grownBy, grownBy);
    } else {
        const QRectF tint = TintBox(box, smallest);
        const double shortSide = std::min(tint.width(), tint.height());
        const bool isCallout = std::min(box.width(), box.height()) <= m_largestCallout;
        // Half the short side gives a callout fully round ends. A larger area gets a fixed radius
        // instead, or it would turn into a huge oval. Adding grownBy keeps a ring parallel to the
        // shape it surrounds.
        const double radius = (isCallout ? shortSide : m_largestCallout) / 2 + grownBy;
        shape.addRoundedRect(Grown(tint, grownBy, grownBy), radius, radius);
    }
    return shape;
}

void THotspotPainter::Paint(QPainter& painter, const TGearLink& link, const QRectF& box, bool isUnderMouse,
                            const QColor& accent, bool onDarkPaper) const
{
    const QColor color = link.selected ? link.selectedColor.value_or(m_options.colorLinkMarkiert)
                                       : link.linkColor.value_or(m_options.colorLink);
    const TLinkStyle style = link.selected ? link.selectedStyle.value_or(m_options.linkStyleMarkiert)
                                           : link.linkStyle.value_or(m_options.linkStyle);
    // A selected hotspot whose style is lsNone gets no selection ring, but it still gets the thin
    // one under the mouse.
    const bool isMarked = link.selected && style != lsNone;
    const double smallest = isMarked || isUnderMouse ? smallestMark : smallestTint;

    painter.setRenderHint(QPainter::Antialiasing);
    // Multiplying can only darken, so black lines stay readable through a tint on white paper.
    // Screening can only lighten, which does the same for light lines on dark paper.
    painter.setCompositionMode(onDarkPaper ? QPainter::CompositionMode_Screen
                                           : QPainter::CompositionMode_Multiply);
    if (style == lsFull || style == lsEllipseFull) {
        const QColor tint = onDarkPaper ? Darkened(color) : color;
        if (isMarked || isUnderMouse)  // it must meet its ring exactly
            painter.fillPath(Shape(box, style, smallest, 0), tint);
        else
            StampTint(painter, Shape(box, style, smallest, 0), tint, style);
    } else if (style == lsLine) {
        painter.fillRect(QRectF(box.left(), box.bottom() - 1, box.width(), 1), color);
    } else if (style != lsNone) {
        painter.strokePath(Shape(box, style, smallest, 0), QPen(color, 1));
    }

    // The rings must show the accent colour itself, so the blending with the paper ends here.
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    const auto surround = [&](double distance, double width, const QColor& with) {
        // A pen paints half its width on either side of its path, hence the added half. The ring
        // then covers 0 to 3 pixels outside the shape and the halo 3 to 7, without a gap or an
        // overlap.
        painter.strokePath(Shape(box, style, smallest, distance + width / 2), QPen(with, width));
    };
    if (isMarked) {
        QColor halo = accent;
        halo.setAlphaF(0.22F);
        surround(ringWidth, haloWidth, halo);
        surround(0, ringWidth, accent);
    } else if (isUnderMouse) {
        surround(0, ringWidth / 2, accent);
    }
}
