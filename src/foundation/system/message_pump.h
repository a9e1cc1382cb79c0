// Letting messages through in long work.
#pragma once

#include <QEventLoop>
#include <chrono>
#include <functional>

// Handles the waiting messages, so that windows repaint and "Cancel" can be pressed. A call from within one
// of those messages does nothing and gives false: work never starts twice.
bool LetMessagesThrough(QEventLoop::ProcessEventsFlags flags = QEventLoop::AllEvents);

// Handles messages until the loop is told to quit or the program is closed. Long work that the user starts
// meanwhile lets messages through as at any other time.
void LetMessagesThroughUntilQuit(QEventLoop& loop);

// Waits for what arrives by a message; the user's input waits too. False when the time ran out first.
bool LetMessagesThroughUntil(const std::function<bool()>& isDone, std::chrono::milliseconds limit);

// True while messages are let through: timers, idle work and link commands wait until it is over.
bool IsLettingMessagesThrough();
bool IsInLongWork();  // the same, but only where the program itself lets them through

// Marks a call that may let messages through by itself, as those into plug-ins do.
class TMessagesOfOthers
{
public:
    TMessagesOfOthers();
    ~TMessagesOfOthers();
    TMessagesOfOthers(const TMessagesOfOthers&) = delete;
    TMessagesOfOthers& operator=(const TMessagesOfOthers&) = delete;
};

// Puts off work that opens a message box: a window that is just being painted would not survive that. A
// program that handles no messages does the work at once.
void CallAfterThisMessage(const std::function<void()>& work);
