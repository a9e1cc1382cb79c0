#include "interface/forms/lost_keys.h"

#include "interface/style/enter_key.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QWindow>
#include <algorithm>
#include <cstring>

// A question may follow when the typing has ended.
static bool ChoosesByText(const QWidget* focused)
{
    return qobject_cast<const QComboBox*>(focused) && !HasField(focused);
}

static bool EndsClick(const void* message)
{
    constexpr quint16 buttonRelease = 5;  // of the display's input extension
    const auto& event = *static_cast<const xcb_ge_generic_event_t*>(message);
    return event.response_type == XCB_BUTTON_RELEASE ||
           (event.response_type == XCB_GE_GENERIC && event.event_type == buttonRelease);
}

TLostKeys::TLostKeys() { QCoreApplication::instance()->installNativeEventFilter(this); }

bool TLostKeys::nativeEventFilter(const QByteArray& eventType, void* message, qintptr*)
{
    if (eventType != "xcb_generic_event_t")
        return false;
    if (EndsClick(message))
        m_ahead.WaitForClick();
    xcb_key_press_event_t key;  // a release has the same fields
    std::memcpy(&key, message, sizeof key);
    const quint8 kind = KindOf(key);
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    if (m_ahead.Holds(key))
        return true;
    constexpr qsizetype mostKept = 32;
    if (kind == XCB_KEY_PRESS)
        m_pressed += key.time;
    if (m_pressed.size() > mostKept)
        m_pressed.removeFirst();
    return false;
}

bool TLostKeys::Spoils(const QObject& receiver, const QEvent& event)
{
    const QKeyEvent* key = FindPress(receiver, event);
    const bool isClick =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease;
    if (event.type() == QEvent::FocusIn)
        m_ahead.SendOn();
    if (event.type() == QEvent::Shortcut && !m_pressed.isEmpty())
        m_lastCommand = m_pressed.last();  // no window gets that key, and it isn't lost
    if ((!key && !isClick) || !receiver.isWindowType())
        return false;
    const auto time = quint32(static_cast<const QInputEvent&>(event).timestamp());
    const auto isLost = [&](quint32 pressed) { return pressed > m_lastCommand && pressed < time; };
    // Menus and lists of suggestions belong to their window.
    const bool isInPopup = static_cast<const QWindow&>(receiver).type() == Qt::Popup;
    if (isClick || isInPopup) {
        m_lost = 0;
        m_blindTyping.End();
    } else if (m_lastWindow && m_lastWindow != &receiver)
        if (const auto lost = std::ranges::find_if(m_pressed, isLost); lost != m_pressed.end())
            m_lost = *lost;
    // Text opens no dialog: behind a click, it was meant for the one that it opens.
    if (isClick || isInPopup || !IsTyping(*key) || ChoosesByText(QApplication::focusWidget()))
        m_lastCommand = time;
    if (!isInPopup)
        m_lastWindow = &receiver;
    if (!key || isInPopup)
        return false;
    if (QWidget* opener = TKeysAhead::FindOpenerFor(*key)) {
        m_lastCommand = time;
        TKeysAhead::BeginEntry(*opener, *key);
        return true;
    }
    constexpr quint32 longestPause = 2000;  // between keys that are typed as one
    const bool isTooEarly = m_ahead.IsTooEarly(*key);
    if (isTooEarly)
        m_lost = time;
    const bool isBehindLost =
        IsEnter(key->key()) && m_lost != 0 && time - std::exchange(m_lost, 0) <= longestPause;
    if (!m_blindTyping.Includes(*key) && !isTooEarly && !isBehindLost)
        return false;
    QApplication::beep();
    return true;
}
