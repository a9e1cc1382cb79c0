// TForeignCall: marks a call into a plug-in, which may handle messages by itself while it waits for its
// server.
#pragma once

#include "foundation/system/message_pump.h"

#include <QAbstractButton>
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
    // What the user has just called something with
    struct TTrigger
    {
        std::optional<QPointF> click = {};  // on the screen; the cursor may be elsewhere by now
        QPointer<QAbstractButton> button = {};
    };
    static TTrigger LastTrigger();
    // After a call that handled no messages. Whoever saw nothing happen has clicked again, perhaps where a
    // menu was, or pressed the key again, and that comes only now.
    static void DropRepetitionsOf(const TTrigger& trigger);
    // True for input that has to wait. It comes again by itself.
    static bool HoldsBack(QObject& receiver, QEvent& event);

private:
    static void SendHeldEventsIn(std::chrono::milliseconds delay);
    static void SendNextHeldEvent();

    static const TForeignCall* Innermost() { return m_calls.empty() ? nullptr : m_calls.back(); }

    static inline std::vector<const TForeignCall*> m_calls;  // may end in any order
    static inline std::optional<QPointF> m_lastClick;        // none after a key
    const TMessagesOfOthers m_messages;
    const QWidget* m_topWindow;  // may be gone: only compared
};
