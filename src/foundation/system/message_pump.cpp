/*
 * Runs the event loop from inside other work and records that in counters and flags, which the
 * queries at the end read. The rollback guards restore the flags even when a handler throws.
 */
#include "foundation/system/message_pump.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>

namespace {
bool isPumping = false;
bool isWaiting = false;
int callsToOthers = 0;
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
    // Cleared for the nested loop, because LetMessagesThrough would otherwise refuse every call
    // made under it when this wait itself began inside a pumped message.
    const QScopedValueRollback pumping(isPumping, false);
    loop.exec();
}

bool LetMessagesThroughUntil(const std::function<bool()>& isDone, std::chrono::milliseconds limit)
{
    const QScopedValueRollback waiting(isWaiting, true);
    const QDeadlineTimer deadline(limit);
    QTimer wakeUp;  // not every change comes with a message
    // WaitForMoreEvents sleeps until something arrives; this tick makes the loop look at isDone
    // and the deadline about every 5 ms.
    wakeUp.start(5);
    while (!isDone()) {
        if (deadline.hasExpired())
            return false;
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
    }
    return true;
}

bool IsInLongWork() { return isPumping || isWaiting; }

bool IsLettingMessagesThrough() { return IsInLongWork() || callsToOthers > 0; }

TMessagesOfOthers::TMessagesOfOthers() { ++callsToOthers; }

TMessagesOfOthers::~TMessagesOfOthers() { --callsToOthers; }

void CallAfterThisMessage(const std::function<void()>& work)
{
    // Without a running loop in this thread a queued call might never be delivered.
    if (QThread::currentThread()->loopLevel() == 0)
        return work();
    QMetaObject::invokeMethod(QCoreApplication::instance(), work, Qt::QueuedConnection);
}
