#include "foundation/message_pump.h"

#include <QCoreApplication>
#include <QScopedValueRollback>

namespace {
bool isPumping = false;
}

void LetMessagesThrough()
{
    if (isPumping)
        return;
    const QScopedValueRollback guard(isPumping, true);
    QCoreApplication::processEvents();
}

bool IsLettingMessagesThrough() { return isPumping; }
