#include "pictures/svg/svg_events.h"

void TEventListener::Invoke(const TEvent& event) const
{
    try {
        if (const TSvgEventHandler handler = m_onEvent)  // a copy, since it may replace itself
            handler(event);
    } catch (const std::exception& error) {
        qWarning("The SVG event %ls failed: %s", qUtf16Printable(event.GetType()), error.what());
    }
}
