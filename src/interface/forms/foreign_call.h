// TForeignCall: marks a call into a plug-in, which may handle messages by itself while it waits for its
// server. TRepetitionGuard: for one that handles none.
#pragma once

#include "foundation/system/message_pump.h"

#include <QAbstractButton>
#include <QElapsedTimer>
#include <QPointF>
#include <QPointer>
#include <optional>
#include <vector>

class QEvent;
class QObject;
class QWidget;

// The window that has called goes on afterwards with the rows and pages that it had before. So while one of
// these lives, idle work, refreshes and links wait (IsLettingMessagesThrough), and so does what the user does
// in the windows that were there before: he finds it done after the call. Windows that the call opens work.
class TForeignCall
{
public:
    TForeignCall();
    ~TForeignCall();
    TForeignCall(const TForeignCall&) = delete;
    TForeignCall& operator=(const TForeignCall&) = delete;

    static void GivePlace(QWidget& place);  // where a plug-in shows its controls: they work, too
    static bool IsHoldingBack();            // false in a window that the call has opened
    // True for input that has to wait. It comes again by itself.
    static bool HoldsBack(QObject& receiver, QEvent& event);

private:
    static void SendHeldEventsIn(std::chrono::milliseconds delay);
    static void SendNextHeldEvent();

    static const TForeignCall* Innermost() { return m_calls.empty() ? nullptr : m_calls.back(); }

    static inline std::vector<const TForeignCall*> m_calls;  // may end in any order
    const TMessagesOfOthers m_messages;
    const QWidget* m_topWindow;  // may be gone: only compared
};

// What the user has called something with
struct TTrigger
{
    std::optional<QPointF> click = {};  // on the screen; the cursor may be elsewhere by now
    QPointer<QAbstractButton> button = {};
};

// Whoever sees nothing happen clicks again, perhaps where a menu was, or presses the key again. That comes
// only after the call, and is dropped then, unless the call was quick. The program doesn't end
// before the call has returned.
class TRepetitionGuard
{
public:
    TRepetitionGuard();
    ~TRepetitionGuard();
    TRepetitionGuard(const TRepetitionGuard&) = delete;
    TRepetitionGuard& operator=(const TRepetitionGuard&) = delete;

private:
    const TTrigger m_trigger;
    QElapsedTimer m_time;
};
