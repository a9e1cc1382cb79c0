/*
 * Handles waiting events on demand, and keeps two flags that prevent nesting and tell others about
 * it.
 */
#include "foundation/message_pump.h"

#include <QCoreApplication>
#include <QScopedValueRollback>

namespace {
bool isPumping = false;
bool isWaiting = false;
}  // namespace

bool LetMessagesThrough(QEventLoop::ProcessEventsFlags flags)
{
    if (isPumping)
        return false;
    const QScopedValueRollback guard(isPumping, true);
    QCoreApplication::processEvents(flags);
    return true;
}

void LetMessagesThroughUntilQuit(QEventLoop& loop)
{
    const QScopedValueRollback waiting(isWaiting, true);
    // Cleared for the inner loop, or LetMessagesThrough would do nothing there when an outer call
    // is still pumping.
    const QScopedValueRollback pumping(isPumping, false);
    loop.exec();
}

bool IsLettingMessagesThrough() { return isPumping || isWaiting; }
