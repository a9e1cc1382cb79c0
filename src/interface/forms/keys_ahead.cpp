#include "interface/forms/keys_ahead.h"

#include "interface/forms/typed_entries.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>

namespace {

constexpr quint8 sentByProgram = 0x80;
constexpr quint32 patience = 30'000;  // a server may be slow, but the user may also have gone elsewhere
constexpr quint8 escape = 9;          // its place on every keyboard

xcb_connection_t* FindDisplay()  // nullptr where there is none
{
    const auto* display = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return display ? display->connection() : nullptr;
}

bool MayTurn(const xcb_key_press_event_t& key)
{
    // On every keyboard: four rows of keys with text, and the keypad
    constexpr std::array<std::pair<quint8, quint8>, 5> text = {
        {{10, 21}, {24, 35}, {38, 49}, {51, 61}, {79, 91}}};
    constexpr quint8 enter = 36, keypadEnter = 104;
    const bool isText = std::ranges::any_of(text, [&](const std::pair<quint8, quint8>& keys) {
        return key.detail >= keys.first && key.detail <= keys.second;
    });
    const bool isEnd = key.detail == enter || key.detail == keypadEnter || key.detail == escape;
    QWidget* focused = QApplication::focusWidget();
    return TTypedEntries::IsEntry(focused) || (isText && TTypedEntries::FindOpener(focused)) ||
           (isEnd && TTypedEntries::IsEntry(QApplication::activeModalWidget()));
}

bool IsOpen(xcb_window_t id)
{
    const QWidget* window = QWidget::find(id);
    return window && window->isVisible();
}

}  // namespace

quint8 KindOf(const xcb_key_press_event_t& event) { return event.response_type & ~sentByProgram; }

void TKeysAhead::LeaveWindow(const QWidget& dialog)
{
    xcb_connection_t* display = FindDisplay();
    const QWindow* window = dialog.windowHandle();
    const QWindow* next = window ? window->transientParent() : nullptr;
    if (!display || !next)
        return;
    // The user may have gone to another program since.
    const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> now(
        xcb_get_input_focus_reply(display, xcb_get_input_focus(display), nullptr), &std::free);
    if (now && now->focus == xcb_window_t(window->winId()))
        xcb_set_input_focus(display, XCB_INPUT_FOCUS_PARENT, xcb_window_t(next->winId()), XCB_CURRENT_TIME);
}

bool TKeysAhead::Holds(const xcb_key_press_event_t& key)
{
    constexpr int longestWay = 2000;
    const bool isSent = key.response_type & sentByProgram;
    if (!isSent && m_onTheWay > 0 && m_lastSent.hasExpired(longestWay))
        m_onTheWay = 0;  // somebody else has taken them: the display would have brought them before this one
    const bool isBack = isSent && m_onTheWay > 0;
    m_onTheWay -= isBack;
    const bool isBehindOther = isBack ? m_waitingAgain > 0 : m_onTheWay > 0 || !m_waiting.isEmpty();
    if (m_isTurning || isBehindOther || IsForNext(key)) {
        m_waiting.insert(isBack ? m_waitingAgain++ : m_waiting.size(), key);
        m_lastWaiting.start();
        SendOn();
        return true;
    }
    if (KindOf(key) == XCB_KEY_PRESS && MayTurn(key))
        WaitForTurn();
    SendOn();  // what has come since this key was sent
    return false;
}

void TKeysAhead::TakeBack(const QList<xcb_key_press_event_t>& dropped)
{
    if (dropped.isEmpty())
        return;
    m_waiting = dropped + m_waiting;
    m_waitingAgain += int(dropped.size());
    m_lastWaiting.start();
}

// Qt reads all that has come before it handles the first of it.
void TKeysAhead::WaitForTurn()
{
    m_isTurning = true;
    QTimer::singleShot(0, qApp, [this] {
        m_isTurning = false;
        SendOn();
    });
}

bool TKeysAhead::IsForNext(const xcb_key_press_event_t& key)
{
    const QWidget* window = QWidget::find(key.event);
    const QWidget* dialog = QApplication::activeModalWidget();
    if (TTypedEntries::IsEntry(window))
        m_entry = key.event;
    if (!dialog)
        return m_entry != 0 && key.event == m_entry && !IsOpen(key.event);
    return (TTypedEntries::IsEntry(dialog) || TTypedEntries::IsQuestionOverEntry()) && window != dialog &&
           !(IsOpen(key.event) && window->windowType() == Qt::Popup);
}

// Esc leaves the window in which it was pressed. Who presses it while an entry is being stored would leave
// the next one, with all that he has typed for that.
void TKeysAhead::DropEscForClosedWindow()
{
    const auto findPress = [this] { return std::ranges::find(m_waiting, XCB_KEY_PRESS, KindOf); };
    for (auto key = findPress(); key != m_waiting.end() && key->detail == escape && !IsOpen(key->event);
         key = findPress())
        m_waiting.erase(key);
}

// Qt takes keys only for the window that has the focus. So the display brings them once more.
void TKeysAhead::SendOn()
{
    if (m_isTurning || m_onTheWay > 0)
        return;
    m_waitingAgain = 0;
    DropEscForClosedWindow();
    if (m_lastWaiting.hasExpired(patience))
        m_waiting.clear();
    const QWidget* dialog = QApplication::activeModalWidget();
    const QWindow* focused = QGuiApplication::focusWindow();
    xcb_connection_t* display = FindDisplay();
    if (m_waiting.isEmpty() || !display || !focused || !focused->isVisible() ||
        (dialog && focused != dialog->windowHandle()))
        return;
    for (xcb_key_press_event_t& key : m_waiting) {
        key.event = xcb_window_t(focused->winId());
        xcb_send_event(display, false, key.event, XCB_EVENT_MASK_NO_EVENT,
                       reinterpret_cast<const char*>(&key));
    }
    m_onTheWay = int(m_waiting.size());
    m_lastSent.start();
    m_newestSent = m_waiting.last().time;
    m_waiting.clear();
    xcb_flush(display);
}

bool TKeysAhead::IsTooEarly(const QKeyEvent& key) const
{
    const QWidget* dialog = QApplication::activeModalWidget();
    return dialog && !TTypedEntries::IsEntry(dialog) && m_newestSent - quint32(key.timestamp()) <= patience;
}
