#include "interface/forms/lost_keys.h"

#include "interface/forms/typed_entries.h"
#include "interface/style/enter_key.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QWindow>
#include <algorithm>
#include <cstring>
#include <iterator>

// A question may follow when the typing has ended.
static bool ChoosesByText(const QWidget* focused)
{
    return qobject_cast<const QComboBox*>(focused) && !HasField(focused);
}

TLostKeys::TLostKeys() { QCoreApplication::instance()->installNativeEventFilter(this); }

bool TLostKeys::nativeEventFilter(const QByteArray& eventType, void* message, qintptr*)
{
    if (eventType != "xcb_generic_event_t")
        return false;
    xcb_key_press_event_t key;  // a release has the same fields
    std::memcpy(&key, message, sizeof key);
    const quint8 kind = KindOf(key);
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    if (m_ahead.Holds(key))
        return true;
    constexpr qsizetype mostKept = 32;
    if (kind == XCB_KEY_PRESS)
        m_pressed += key;
    if (m_pressed.size() > mostKept)
        m_pressed.removeFirst();
    return false;
}

// A busy program reads clicks and keys at once. By the time that a click opens an entry, the keys behind it
// are on their way to the window below, which gets no more.
void TLostKeys::TakeBackDropped()
{
    QList<xcb_key_press_event_t> dropped;
    std::ranges::copy_if(m_pressed, std::back_inserter(dropped), [this](const xcb_key_press_event_t& key) {
        return key.time > std::max(m_lastCommand, m_lastHandled);
    });
    m_ahead.TakeBack(dropped);
    m_pressed.clear();
}

bool TLostKeys::Takes(const QObject& receiver, const QEvent& event)
{
    const QKeyEvent* key = FindPress(receiver, event);
    const bool isClick =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease;
    if (event.type() == QEvent::Show && TTypedEntries::IsEntryWindow(receiver))
        TakeBackDropped();
    if (event.type() == QEvent::FocusIn)
        m_ahead.SendOn();
    if (event.type() == QEvent::Shortcut && !m_pressed.isEmpty())
        m_lastCommand = m_pressed.last().time;  // no window gets that key, and it isn't lost
    if ((!key && !isClick) || !receiver.isWindowType())
        return false;
    const auto time = quint32(static_cast<const QInputEvent&>(event).timestamp());
    m_lastHandled = time;
    const auto isLost = [&](const xcb_key_press_event_t& pressed) {
        return pressed.time > m_lastCommand && pressed.time < time;
    };
    // Menus and lists of suggestions belong to their window.
    const bool isInPopup = static_cast<const QWindow&>(receiver).type() == Qt::Popup;
    if (isClick || isInPopup) {
        m_lost = 0;
        m_blindTyping.End();
    } else if (m_lastWindow && m_lastWindow != &receiver)
        if (const auto lost = std::ranges::find_if(m_pressed, isLost); lost != m_pressed.end())
            m_lost = lost->time;
    // Text opens no dialog: behind a click, it was meant for the one that it opens.
    if (isClick || isInPopup || !IsTyping(*key) || ChoosesByText(QApplication::focusWidget()))
        m_lastCommand = time;
    if (!isInPopup)
        m_lastWindow = &receiver;
    if (!key || isInPopup)
        return false;
    QWidget* opener =
        IsTyping(*key) ? TTypedEntries::FindOpener(QApplication::focusWidget(), key->text()) : nullptr;
    const bool isNext = opener && opener->isWindow();
    if (opener && !(isNext && m_blindTyping.GoesOn(*key))) {
        m_lastCommand = time;
        if (isNext)
            m_blindTyping.Includes(*key);  // and what follows, unless the entry before can be stored
        if (TTypedEntries::Begin(*opener, *key) && isNext)
            m_blindTyping.End();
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
