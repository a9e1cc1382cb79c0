#include "interface/forms/lost_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>
#include <algorithm>
#include <cstring>

TLostKeys::TLostKeys() { QCoreApplication::instance()->installNativeEventFilter(this); }

// Nobody else sees a key for a blocked window. The display's event begins with its kind, and has its time in
// the second four bytes.
bool TLostKeys::nativeEventFilter(const QByteArray& eventType, void* message, qintptr*)
{
    constexpr quint8 keyPress = 2, kind = 0x7F;
    constexpr qsizetype mostKept = 32;
    const auto* bytes = static_cast<const quint8*>(message);
    if (eventType != "xcb_generic_event_t" || (bytes[0] & kind) != keyPress)
        return false;
    quint32 time = 0;
    std::memcpy(&time, bytes + sizeof time, sizeof time);
    m_pressed += time;
    if (m_pressed.size() > mostKept)
        m_pressed.removeFirst();
    return false;
}

// Such keys open no dialog: behind a click, they were meant for the one that it opens.
static bool IsTyping(const QKeyEvent& key)
{
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !key.text().isEmpty() && key.text().front().isPrint() && key.key() != Qt::Key_Space;
}

bool TLostKeys::Spoils(const QObject& receiver, const QEvent& event)
{
    constexpr quint32 longestPause = 2000;  // between keys that are typed as one
    const auto* key = event.type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(&event) : nullptr;
    const bool isClick =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease;
    if ((!key && !isClick) || !receiver.isWindowType())
        return false;
    const auto time = quint32(static_cast<const QInputEvent&>(event).timestamp());
    const auto isLost = [&](quint32 pressed) { return pressed > m_lastCommand && pressed < time; };
    // Menus and lists of suggestions belong to their window.
    const bool isInPopup = static_cast<const QWindow&>(receiver).type() == Qt::Popup;
    if (isClick || isInPopup)
        m_lost = 0;
    else if (m_lastWindow && m_lastWindow != &receiver)
        if (const auto lost = std::ranges::find_if(m_pressed, isLost); lost != m_pressed.end())
            m_lost = *lost;
    if (isClick || isInPopup || !IsTyping(*key))
        m_lastCommand = time;
    if (!isInPopup)
        m_lastWindow = &receiver;
    const bool isEnter = key && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter);
    if (!isEnter || m_lost == 0 || time - std::exchange(m_lost, 0) > longestPause)
        return false;
    QApplication::beep();
    return true;
}
