/*
 * Turns a scale in pixels per unit into ruler marks and paints them along one edge of a page.
 * SetPage stores where the page lies and works out the marks, so that painting, which also follows
 * a moved mouse, needs only to draw them. Marks count from the corner of the page, the mouse
 * marker from the corner of the ruler.
 */
#include "printing/page_ruler.h"

#include "interface/style/looks.h"

#include <QPainter>

namespace {

constexpr int thickness = 28;

}  // namespace

QList<TRulerMark> ListRulerMarks(double pixelsPerUnit, int extent)
{
    // n counts tenths of a unit. At 28.3 pixels to the centimetre the step is 1 and each
    // millimetre has a mark; at 9.4 it is 4, and numbers stand at 0, 2, 4. At 2 pixels or fewer
    // the step is 0, which ends the loop before it begins.
    const int unit = int(pixelsPerUnit);
    const int step = unit > 25 ? 1 : unit > 10 ? 2 : unit > 5 ? 4 : unit > 2 ? 10 : 0;
    QList<TRulerMark> marks;
    for (int n = 0; step > 0 && int(n * pixelsPerUnit / 10) <= extent; n += step) {
        // Numbers of three digits need more room.
        const bool isMain = n % (n < 1000 ? 10 : 40) == 0;
        // Taken from n each time, so that the rounding does not add up along the ruler.
        marks.append({int(n * pixelsPerUnit / 10), isMain ? 12 : n % 5 == 0 ? 8 : 5});
        if (isMain && step < 10)
            marks.last().number = n / 10;
    }
    return marks;
}

TPageRuler::TPageRuler(Qt::Orientation orientation) : m_isTop(orientation == Qt::Horizontal)
{
    m_isTop ? setFixedHeight(Scaled(thickness)) : setFixedWidth(Scaled(thickness));
}

void TPageRuler::SetPage(int start, int extent, double pixelsPerUnit)
{
    m_start = start;
    m_extent = extent;
    m_marks = ListRulerMarks(pixelsPerUnit, extent);
    update();
}

void TPageRuler::SetMarker(int position)
{
    if (std::exchange(m_marker, position) != position)
        update();
}

// Strokes grow from the edge that touches the page outwards, for both directions of the ruler.
QLine TPageRuler::Stroke(int position, int length) const
{
    return m_isTop ? QLine(position, height() - length, position, height() - 1)
                   : QLine(width() - length, position, width() - 1, position);
}

void TPageRuler::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(m_isTop ? QRect(m_start, 0, m_extent, height()) : QRect(0, m_start, width(), m_extent),
                     palette().base());
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawLine(m_isTop ? rect().bottomLeft() : rect().topRight(), rect().bottomRight());

    QFont font = FontOf(TTextKind::Small);
    font.setPixelSize(Scaled(10));
    painter.setFont(font);
    for (const TRulerMark& mark : std::as_const(m_marks)) {
        const int position = m_start + mark.position;
        painter.setPen(palette().color(QPalette::Dark));
        painter.drawLine(Stroke(position, Scaled(mark.length)));
        // The number is optional rather than 0 for none, since the mark at the corner is labelled
        // 0.
        if (!mark.number)
            continue;
        painter.setPen(palette().color(QPalette::PlaceholderText));
        const int room = Scaled(thickness - 9);
        if (m_isTop)
            painter.drawText(position + 2, 0, 2 * room, room, Qt::AlignBottom, QString::number(*mark.number));
        else
            painter.drawText(0, position, room, room, Qt::AlignRight, QString::number(*mark.number));
    }
    if (m_marker >= 0) {
        painter.setPen(palette().color(QPalette::Link));
        painter.drawLine(Stroke(m_marker, Scaled(thickness)));
    }
}
