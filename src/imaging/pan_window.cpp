/*
 * Paints a reduced copy of the whole drawing with a tinted frame over the visible part, and turns
 * left-button presses and drags into positions for the main view. Painting and mouse handling
 * convert through the same viewport. A drag only emits PositionChosen; the marked rectangle
 * changes through SetVisibleRect alone.
 */
#include "imaging/pan_window.h"

#include <QMouseEvent>
#include <QPainter>

TfrmGearPanWindow::TfrmGearPanWindow(QWidget* parent) : QWidget(parent) { setCursor(Qt::OpenHandCursor); }

void TfrmGearPanWindow::SetImage(const QImage& image, const QRectF& bounds)
{
    if (image.cacheKey() == m_image.cacheKey() && bounds == m_viewport.Bounds())
        return;
    m_image = image;
    // paintEvent compares only sizes, so a reduced copy of the old image would pass for the new
    // one.
    m_reduced = {};
    m_viewport.SetDrawing(bounds);
    update();
}

void TfrmGearPanWindow::SetVisibleRect(const QRectF& rect)
{
    m_visibleRect = rect;
    update();
}

// At the largest zoom the part is a speck, and that is when it is looked for.
QRectF TfrmGearPanWindow::Marked() const
{
    constexpr QSizeF smallest(12, 12);
    const QRectF exact = m_viewport.ToView(m_visibleRect);
    QRectF marked({}, exact.size().expandedTo(smallest));
    marked.moveCenter(exact.center());
    return marked;
}

void TfrmGearPanWindow::resizeEvent(QResizeEvent*) { m_viewport.Resize(size()); }

void TfrmGearPanWindow::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), palette().base());
    if (m_image.isNull())
        return;
    const QRect placed = m_viewport.Placed().toRect();
    // Scaled to device pixels to stay sharp: at a ratio of 2, an area of 200 x 100 gets an image
    // of 400 x 200.
    const QSize pixels = placed.size() * devicePixelRatio();
    if (m_reduced.size() != pixels)
        m_reduced = m_image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    painter.drawImage(placed, m_reduced);

    if (m_visibleRect.isEmpty())
        return;
    QColor tint = palette().link().color();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(tint, 2));
    tint.setAlphaF(0.12F);
    painter.setBrush(tint);
    painter.drawRoundedRect(Marked().adjusted(1, 1, -1, -1), 2, 2);
}

void TfrmGearPanWindow::mousePressEvent(QMouseEvent* event)
{
    // Taken by its inside, the marked part doesn't jump.
    const QPointF point = m_viewport.ToImage(event->position());
    // With the middle at 50 and a press at 45 the grip is 5, so a drag to 60 asks for 65. Outside
    // the mark it is zero, and the middle goes to the pointer.
    m_grip = Marked().contains(event->position()) ? m_visibleRect.center() - point : QPointF();
    mouseMoveEvent(event);
}

void TfrmGearPanWindow::mouseMoveEvent(QMouseEvent* event)
{
    if (event->buttons() & Qt::LeftButton)
        emit PositionChosen(m_viewport.ToImage(event->position()) + m_grip);
}
