#include "foundation/message_pump.h"

#include <QCoreApplication>
#include <QScopedValueRollback>

namespace {
bool isPumping = false;
}

void LetMessagesThrough(QEventLoop::ProcessEventsFlags flags)
{
    if (isPumping)
        return;
    const QScopedValueRollback guard(isPumping, true);
    QCoreApplication::processEvents(flags);
}

void LetMessagesThroughUntilQuit(QEventLoop& loop)
{
    const QScopedValueRollback guard(isPumping, true);
    loop.exec();
}

bool IsLettingMessagesThrough() { return isPumping; }
