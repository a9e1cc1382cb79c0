// TNqSvg: what the user does becomes events of the drawing, and the view follows its root.
#include "imaging/svg_view.h"

#include <QApplication>
#include <QMouseEvent>

// Must be called while m_drawing still holds the root in question. Removal works only with the
// same type, listener and phase as adding did, so both go through this one list.
void TNqSvg::Listen(bool on)
{
    if (!m_drawing.root)
        return;
    for (const QString& type : QStringList{"click", "mousedown", "mouseup", "mouseover", "mousemove",
                                           "mouseout", "SVGZoom", "SVGScroll"}) {
        if (on)
            m_drawing.root->AddEventListener(type, m_listener, false);
        else
            m_drawing.root->RemoveEventListener(type, m_listener, false);
    }
}

// Where the corner of the fitted view has gone, in pixels.
QPointF TNqSvg::Translation() const
{
    // The margin is in document units; dividing by unitsPerPixel gives its size at the current
    // scale. In a view of 1000 by 500, a drawing of 100 by 100 has 50 drawing pixels beside it. At
    // zoom 200 the scale is 10, so that is 500, and a drawing placed at x = 0 gives -500. At zoom
    // 100 the result is zero.
    const TFitMetrics metrics = GetFitMetrics();
    return Viewport().Placed().topLeft() - metrics.margin / metrics.unitsPerPixel;
}

void TNqSvg::ViewportChanged()
{
    if (std::optional<TSvgSvgElement> root = m_drawing.root) {
        // Setting the root's values can send SVGZoom and SVGScroll back to OnSvgDomEvent. The flag
        // keeps that from moving the view again while only one of the two is written.
        const QScopedValueRollback reporting(m_isReporting, true);
        const QPointF translation = Translation();
        root->SetCurrentScale(Viewport().Zoom() / 100);
        root->SetCurrentTranslate(translation);
    }
    TFlatView::ViewportChanged();
}

void TNqSvg::OnSvgDomEvent(const TUIEvent& event)
{
    const bool isZoom = event.GetType() == "SVGZoom";
    if (!m_isReporting) {
        // How far the root wants the drawing moved from where it is. To move it 30 pixels right,
        // the point now 30 left of the middle is centred.
        const QPointF distance = m_drawing.root->GetCurrentTranslate() - Translation();
        // Scale 1 is zoom 100. The clamp keeps the product within int.
        if (isZoom)
            SetZoom(int(std::lround(std::clamp(m_drawing.root->GetCurrentScale(), 0.0, 1000.0) * 100)));
        else
            CenterOn(Viewport().ToImage(Viewport().View().center() - distance));
    }
    if (isZoom)
        emit SvgZoom(event);
    else
        emit SvgScroll(event);
}

bool TNqSvg::event(QEvent* event)
{
    if (event->type() == QEvent::Leave)
        SetElementUnderMouse({}, nullptr);
    else if (event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove)
        SendMouseEvents(*static_cast<QMouseEvent*>(event));
    return TFlatView::event(event);
}

void TNqSvg::SendMouseEvents(const QMouseEvent& event)
{
    if (!m_drawing.root)
        return;
    TSvgElement target = *m_drawing.root;
    const QPointF point = Viewport().ToImage(event.position());
    const TText* top = nullptr;
    // Of A, B and a placed C under the mouse, B wins: it follows A, and C can't replace an
    // unplaced text. Among placed ones the last wins.
    for (const TText& text : Texts())  // the last lies on top, but a placed frame or note hides no callout
        if (text.toViewport.mapRect(text.bounds).contains(point) && (!top || top->isPlaced || !text.isPlaced))
            top = &text;
    // A copy, since a handler may load another drawing, which clears the list that top points
    // into.
    if (top)
        target = top->element;
    SetElementUnderMouse(target, &event);

    // Once the mouse has gone this far it is a drag, and coming back doesn't make it a click
    // again.
    if (m_pressedAt && (event.pos() - *m_pressedAt).manhattanLength() >= QApplication::startDragDistance())
        m_pressedAt.reset();
    if (event.type() == QEvent::MouseMove) {
        Send("mousemove", target, &event);
    } else if (event.type() == QEvent::MouseButtonRelease) {
        Send("mouseup", target, &event);
        if (std::exchange(m_pressedAt, std::nullopt))
            Send("click", target, &event, 1);
    } else {
        const bool isDouble = event.type() == QEvent::MouseButtonDblClick;
        // A double click sends its click at once and forgets the press, so the release after it
        // adds only a "mouseup".
        m_pressedAt = isDouble ? std::nullopt : std::optional(event.pos());
        Send("mousedown", target, &event);
        if (isDouble)
            Send("click", target, &event, 2);
    }
}

void TNqSvg::SetElementUnderMouse(const TSvgElement::TFound& element, const QMouseEvent* cause)
{
    // Stored before anything is sent, so that handlers already meet the new state.
    const TSvgElement::TFound before = std::exchange(m_elementUnderMouse, element);
    if (before && element && before->IsSame(*element))
        return;
    if (before)
        Send("mouseout", *before, cause);
    if (element)
        Send("mouseover", *element, cause);
}

void TNqSvg::Send(const QString& type, const TSvgElement& target, const QMouseEvent* cause, int clicks)
{
    TMouseEvent event(type, target);
    event.detail = clicks;
    if (cause) {
        event.modifiers = cause->modifiers();
        event.button = cause->button();
        event.position = cause->pos();
    }
    // Dispatched at the root, where the listener sits; the text that was hit travels along as the
    // target.
    if (m_drawing.root)
        m_drawing.root->DispatchEvent(event);
}

void TNqSvg::HandleSvgMouseEvent(const TMouseEvent& event)
{
    const QString& type = event.GetType();
    if (type == "click" && event.GetDetail() == 1)
        emit SvgClick(event);
    else if (type == "click")
        emit SvgDblClick(event);
    else if (type == "mouseover")
        emit SvgMouseOver(event);
    else if (type == "mouseout")
        emit SvgMouseOut(event);
    else if (type == "mousedown")
        emit SvgMouseDown(event);
    else if (type == "mouseup")
        emit SvgMouseUp(event);
    else
        emit SvgMouseMove(event);
}
