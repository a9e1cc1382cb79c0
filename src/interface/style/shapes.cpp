/*
 * Paints the simple shapes of controls with a QPainter: round boxes, chevrons, check boxes and the
 * frame of the focus. Three of the functions paint with the caller's painter and hold it in a
 * TSavedPainter, so its pen, brush and transformation are as before on return. The focus frame
 * opens a painter of its own on the surface, and the check box is a round box with a mark on top.
 */
#include "interface/style/shapes.h"

#include "interface/style/looks.h"

#include <QStyleOption>

void PaintRoundBox(QPainter& painter, const QRect& place, const QColor& ground, const QColor& border,
                   int borderWidth)
{
    const TSavedPainter saved(painter);
    // A pen is centred on its path, so the path moves in by half the border: 0.5 for a width of 1.
    const double inset = border.isValid() ? borderWidth / 2.0 : 0;
    const double radius = Scaled(Measure::Corner) - inset / 2;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(border.isValid() ? QPen(border, borderWidth) : QPen(Qt::NoPen));
    painter.setBrush(ground.isValid() ? QBrush(ground) : QBrush());
    painter.drawRoundedRect(QRectF(place).adjusted(inset, inset, -inset, -inset), radius, radius);
}

void PaintFocusOfArea(const QWidget& area, QWidget& surface)
{
    if (!area.hasFocus())
        return;
    QStyleOption option;
    option.initFrom(&surface);
    // Qt lets a painter open on a widget only while that widget handles its paint event, so call
    // this from there.
    QPainter painter(&surface);
    area.style()->drawPrimitive(QStyle::PE_FrameFocusRect, &option, &painter, &area);
}

void PaintChevron(QPainter& painter, const QRect& place, Qt::ArrowType direction, const QColor& color,
                  int size)
{
    const TSavedPainter saved(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(place).center());
    // The line below points down. Positive angles turn clockwise, so 90 makes it point left.
    painter.rotate(direction == Qt::UpArrow      ? 180
                   : direction == Qt::LeftArrow  ? 90
                   : direction == Qt::RightArrow ? 270
                                                 : 0);
    painter.setPen(QPen(color, 1.4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const double half = Scaled(size) / 2.0;
    painter.drawPolyline(QPolygonF({{-half, -half / 2}, {0, half / 2}, {half, -half / 2}}));
}

void PaintCheckBox(QPainter& painter, const QRect& place, const QPalette& palette, Qt::CheckState state)
{
    if (state == Qt::Unchecked) {
        PaintRoundBox(painter, place, palette.base().color(), palette.dark().color());
        return;
    }
    PaintRoundBox(painter, place, palette.highlight().color());
    const TSavedPainter saved(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(place.topLeft());
    // The marks are drawn on a grid of 18 × 18: a place of 27 × 27 stretches them, and their pen,
    // by 1.5.
    painter.scale(place.width() / 18.0, place.height() / 18.0);
    painter.setPen(QPen(palette.highlightedText(), 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(state == Qt::Checked ? QPolygonF({{4.5, 9.5}, {7.5, 12.5}, {13.5, 5.5}})
                                              : QPolygonF({QPointF(5, 9), QPointF(13, 9)}));
}
