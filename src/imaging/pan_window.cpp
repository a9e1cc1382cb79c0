#include "imaging/pan_window.h"

#include <QMouseEvent>
#include <QPainter>

TfrmGearPanWindow::TfrmGearPanWindow(QWidget* parent) : QWidget(parent) { setCursor(Qt::OpenHandCursor); }

void TfrmGearPanWindow::SetImage(const QImage& image, const QRectF& bounds)
{
    if (image.cacheKey() == m_image.cacheKey() && bounds == m_viewport.Bounds())
        return;
    m_image = image;
    m_reduced = {};
    m_viewport.SetDrawing(bounds);
    update();
}

void TfrmGearPanWindow::SetVisibleRect(const QRectF& rect)
{
    m_visibleRect = rect;
    update();
}

void TfrmGearPanWindow::resizeEvent(QResizeEvent*) { m_viewport.Resize(size()); }

void TfrmGearPanWindow::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), palette().base());
    if (m_image.isNull())
        return;
    const QRect placed = m_viewport.Placed().toRect();
    const QSize pixels = placed.size() * devicePixelRatio();
    if (m_reduced.size() != pixels)
        m_reduced = m_image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    painter.drawImage(placed, m_reduced);

    const QRectF marked = m_viewport.ToView(m_visibleRect);
    if (marked.isEmpty())
        return;
    QColor tint = palette().link().color();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(tint, 2));
    tint.setAlphaF(0.12F);
    painter.setBrush(tint);
    painter.drawRoundedRect(marked.adjusted(1, 1, -1, -1), 2, 2);
}

void TfrmGearPanWindow::mousePressEvent(QMouseEvent* event)
{
    // Taken by its inside, the marked part doesn't jump.
    const QPointF point = m_viewport.ToImage(event->position());
    m_grip = m_visibleRect.contains(point) ? m_visibleRect.center() - point : QPointF();
    mouseMoveEvent(event);
}

void TfrmGearPanWindow::mouseMoveEvent(QMouseEvent* event)
{
    if (event->buttons() & Qt::LeftButton)
        emit PositionChosen(m_viewport.ToImage(event->position()) + m_grip);
}
