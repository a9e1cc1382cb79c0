// The events of an SVG drawing, and who listens to them at its root.
#pragma once

#include "pictures/svg/svg_elements.h"

#include <functional>

struct TEvent
{
    TEvent(const QString& eventType, const TSvgElement& eventTarget) : type(eventType), target(eventTarget) {}
    virtual ~TEvent() = default;

    const QString& GetType() const { return type; }
    const TSvgElement& GetTarget() const { return target; }

    QString type;
    TSvgElement target;
};

// "SVGZoom" and "SVGScroll"
struct TUIEvent : TEvent
{
    using TEvent::TEvent;

    int GetDetail() const { return detail; }

    int detail = 0;  // of a click: 1, or 2 for a double one
};

// "click", "mousedown", "mouseup", "mouseover", "mousemove" and "mouseout"
struct TMouseEvent : TUIEvent
{
    using TUIEvent::TUIEvent;

    bool GetShiftKey() const { return modifiers & Qt::ShiftModifier; }
    bool GetAltKey() const { return modifiers & Qt::AltModifier; }
    bool GetCtrlKey() const { return modifiers & Qt::ControlModifier; }
    int GetShiftState() const { return 1 * GetShiftKey() + 2 * GetAltKey() + 4 * GetCtrlKey(); }
    int GetButton() const { return button == Qt::MiddleButton ? 1 : button == Qt::RightButton ? 2 : 0; }
    int GetMouseButton() const { return button == Qt::RightButton ? 1 : button == Qt::MiddleButton ? 2 : 0; }
    int GetClientX() const { return position.x(); }
    int GetClientY() const { return position.y(); }

    Qt::KeyboardModifiers modifiers;
    Qt::MouseButton button = Qt::NoButton;
    QPoint position;  // in the view
};

// The root keeps a listener alive while it listens there.
class TEventListener
{
public:
    using TSvgEventHandler = std::function<void(const TEvent& event)>;

    void SetOnEvent(TSvgEventHandler handler) { m_onEvent = std::move(handler); }
    void Invoke(const TEvent& event) const;  // what the handler throws is logged

private:
    TSvgEventHandler m_onEvent;
};
