/*
 * Runs a listener's handler and logs a std::exception from it, so that this doesn't reach the
 * event's sender.
 */
#include "pictures/svg/svg_events.h"

#include "foundation/system/failure_log.h"

void TEventListener::Invoke(const TEvent& event) const
{
    try {
        if (const TSvgEventHandler handler = m_onEvent)  // a copy, since it may replace itself
            handler(event);
    } catch (const std::exception& error) {
        LogFailure("The SVG event " + event.GetType() + " failed", error);
    }
}
