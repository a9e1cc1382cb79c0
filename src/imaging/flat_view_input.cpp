// TFlatView: mouse, wheel, touchpad and keys.
#include "imaging/flat_view.h"

#include <QApplication>
#include <QMouseEvent>
#include <QRubberBand>

void TFlatView::ZoomBy(double factor, const QPointF& inView)
{
    // The product is held between 100, where the drawing fits the view, and GetMaxZoom. Zooming
    // out by 1.25 from 110 would give 88 and so ends at 100.
    m_viewport.ZoomAt(std::clamp<double>(m_viewport.Zoom() * factor, 100, GetMaxZoom()), inView);
    ViewportChanged();
}

// The distance is that of the drawing, not of the view: a positive x pushes the drawing to the
// right. The Left key therefore passes a positive step and the Right key a negative one.
void TFlatView::MoveBy(const QPointF& distance)
{
    m_viewport.MoveTo(m_viewport.Placed().topLeft() + distance);
    ViewportChanged();
}

void TFlatView::wheelEvent(QWheelEvent* event)
{
    // A notch is 120 units, and touchpads send fractions of it. The power below keeps those in
    // proportion: 60 units are half a notch and zoom by 1.118, and two such halves make up 1.25.
    const QPointF notches = QPointF(event->angleDelta()) / QWheelEvent::DefaultDeltasPerStep;
    if (std::abs(notches.x()) > std::abs(notches.y()))
        MoveBy({notches.x() * width() / 10, 0});
    else
        ZoomBy(std::pow(zoomStep, notches.y()), event->position());
}

bool TFlatView::event(QEvent* event)
{
    if (event->type() == QEvent::NativeGesture) {
        const auto* gesture = static_cast<QNativeGestureEvent*>(event);
        if (gesture->gestureType() == Qt::ZoomNativeGesture) {
            ZoomBy(1 + gesture->value(), gesture->position());
            return true;
        }
    }
    return TNqImageView::event(event);
}

void TFlatView::keyPressEvent(QKeyEvent* event)
{
    if (event->modifiers() & Qt::AltModifier)
        return event->ignore();
    const double step = std::min(width(), height()) / 10.0;
    switch (event->key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal:
        return ZoomBy(zoomStep, m_viewport.View().center());
    case Qt::Key_Minus:
        ZoomBy(1 / zoomStep, m_viewport.View().center());
        return event->ignore();  // it may belong to a scanned number, which the window collects
    case Qt::Key_0:
        SetZoom(100);
        return event->ignore();
    case Qt::Key_Left:
        return MoveBy({step, 0});
    case Qt::Key_Right:
        return MoveBy({-step, 0});
    case Qt::Key_Up:
        return MoveBy({0, step});
    case Qt::Key_Down:
        return MoveBy({0, -step});
    case Qt::Key_Escape:
        return m_drag ? EndDrag() : event->ignore();
    default:
        event->ignore();
    }
}

void TFlatView::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton && event->button() != Qt::MiddleButton)
        return event->ignore();
    EndDrag();
    const bool spans = event->button() == Qt::LeftButton && options.mouseTool == TMouseTool::ZoomRectangle;
    m_drag = TDrag{
        .button = event->button(), .start = event->pos(), .last = event->pos(), .spansRectangle = spans};
}

void TFlatView::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_drag)
        return;
    if (!(event->buttons() & m_drag->button))  // the release went to a menu or a dialog
        return EndDrag();
    // Once set, this holds for the rest of the drag, so coming back to the start doesn't turn it
    // into a click again.
    if ((event->pos() - m_drag->start).manhattanLength() >= QApplication::startDragDistance())
        m_drag->hasMoved = true;
    if (!m_drag->hasMoved)
        return;
    // Until the drag counts as moved, last stays at the start. The first step therefore covers the
    // whole way since the press, and the drawing doesn't lag behind the mouse.
    const QPoint last = std::exchange(m_drag->last, event->pos());
    if (!m_drag->spansRectangle)
        return MoveBy(event->pos() - last);
    m_rubberBand->setGeometry(QRect::span(m_drag->start, event->pos()) & rect());
    m_rubberBand->show();
}

void TFlatView::mouseReleaseEvent(QMouseEvent* event)
{
    if (!m_drag || event->button() != m_drag->button)
        return event->ignore();
    // EndDrag clears m_drag, so the rest decides by this copy. The rubber band keeps its geometry
    // when it is hidden, and it can still be read below.
    const TDrag drag = *m_drag;
    EndDrag();
    if (drag.hasMoved && drag.spansRectangle)
        TFlatView::ZoomToRect(m_rubberBand->geometry());  // fills the view, whatever the kind of drawing
    else if (!drag.hasMoved && drag.button == Qt::LeftButton)
        ReportClick(LinkAt(drag.start), false);
}

void TFlatView::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return mousePressEvent(event);
    // Qt sends a double click in place of the second press. No drag is left after this, so the
    // release that follows is ignored and reports no further click.
    EndDrag();
    ReportClick(LinkAt(event->position()), true);
}

void TFlatView::EndDrag()
{
    m_drag.reset();
    m_rubberBand->hide();
    UpdateLinkHint();
}
