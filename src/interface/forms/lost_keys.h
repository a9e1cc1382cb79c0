// TLostKeys: what the user types while a dialog opens goes to the window before it, and is lost. An Enter
// that follows would confirm the dialog without it: a quantity of 1 in place of 12.
#pragma once

#include "interface/forms/blind_typing.h"
#include "interface/forms/keys_ahead.h"

#include <QAbstractNativeEventFilter>

class QEvent;
class QObject;

class TLostKeys : public QAbstractNativeEventFilter
{
public:
    TLostKeys();

    // Nobody else sees a key for a window that is blocked or gone.
    bool nativeEventFilter(const QByteArray& eventType, void* message, qintptr* result) override;
    // Sees all that windows get. True for keys that the window must not get: the first Enter behind a lost
    // key, so that the dialog stays open and the user looks, all that is typed blindly, and what begins an
    // entry.
    bool Takes(const QObject& receiver, const QEvent& event);

private:
    void TakeBackDropped();

    QList<xcb_key_press_event_t> m_pressed;  // the last ones, whether a window got them or not
    quint32 m_lastCommand = 0;              // the time of the last click or key that may have opened a window
    quint32 m_lastHandled = 0;              // the time of the last click or key that a window got
    const QObject* m_lastWindow = nullptr;  // may be gone: only compared
    quint32 m_lost = 0;                     // the time of a lost key; 0 without one
    TKeysAhead m_ahead;
    TBlindTyping m_blindTyping;
};
