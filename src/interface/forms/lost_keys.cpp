#include "interface/forms/lost_keys.h"

#include "interface/forms/form.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <cstring>

namespace {

constexpr const char* entryMark = "takesKeysAhead";
constexpr quint8 sentByProgram = 0x80;
constexpr quint32 longestPause = 2000;  // between keys that are typed as one

bool hasLostEntry = false;

bool IsEntry(const QWidget* window) { return window && window->property(entryMark).toBool(); }

bool MayTurn(const xcb_key_press_event_t& key)
{
    constexpr quint8 enter = 36, keypadEnter = 104;  // on every keyboard
    return IsEntry(QApplication::focusWidget()) ||
           (IsEntry(QApplication::activeModalWidget()) && (key.detail == enter || key.detail == keypadEnter));
}

bool IsQuestionOverEntry()
{
    const QList<TNqForm*>& forms = TNqForm::OpenModalForms();
    return !forms.isEmpty() && !IsEntry(forms.last()) && std::ranges::any_of(forms, IsEntry);
}

bool HasField(const QWidget* focused) { return focused && focused->testAttribute(Qt::WA_InputMethodEnabled); }

// Such keys open no dialog: behind a click, they were meant for the one that it opens.
bool IsTyping(const QKeyEvent& key)
{
    const bool isCommand = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !key.text().isEmpty() && key.text().front().isPrint() && key.key() != Qt::Key_Space;
}

// The focused button, if it opens an entry. Digits press no button, so behind one that has edited or deleted
// a line, they can only be the next number: then it is the button beside it.
QPushButton* FindEntryButton(bool isForNumber)
{
    auto* focused = qobject_cast<QPushButton*>(QApplication::focusWidget());
    if (!focused || IsEntry(focused) || !isForNumber || !focused->parentWidget())
        return IsEntry(focused) ? focused : nullptr;
    for (QPushButton* button :
         focused->parentWidget()->findChildren<QPushButton*>(Qt::FindDirectChildrenOnly))
        if (IsEntry(button) && button->isVisible() && button->isEnabled())
            return button;
    return nullptr;
}

bool IsEnter(const QKeyEvent& key) { return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter; }

}  // namespace

TLostKeys::TLostKeys() { QCoreApplication::instance()->installNativeEventFilter(this); }

void TLostKeys::LetTypeAhead(QWidget& entry) { entry.setProperty(entryMark, true); }

bool TLostKeys::TakeLostEntry() { return std::exchange(hasLostEntry, false); }

// Nobody else sees a key for a window that is blocked or gone.
bool TLostKeys::nativeEventFilter(const QByteArray& eventType, void* message, qintptr*)
{
    if (eventType != "xcb_generic_event_t")
        return false;
    xcb_key_press_event_t key;  // a release has the same fields
    std::memcpy(&key, message, sizeof key);
    const quint8 kind = key.response_type & ~sentByProgram;
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
        return false;
    const bool isBack = (key.response_type & sentByProgram) && m_onTheWay > 0;
    m_onTheWay -= isBack;
    if (m_isTurning || (m_onTheWay > 0 && !isBack) || !m_waiting.isEmpty() || IsTypedAhead(key)) {
        m_waiting += key;
        m_lastWaiting.start();
        SendOn();
        return true;
    }
    if (kind == XCB_KEY_RELEASE)
        return false;
    NotePressed(key.time);
    // Qt reads all that has come before it handles the first of it.
    if (MayTurn(key)) {
        m_isTurning = true;
        QTimer::singleShot(0, qApp, [this] {
            m_isTurning = false;
            SendOn();
        });
    }
    return false;
}

void TLostKeys::NotePressed(quint32 time)
{
    constexpr qsizetype mostKept = 32;
    m_pressed += time;
    if (m_pressed.size() > mostKept)
        m_pressed.removeFirst();
}

bool TLostKeys::IsTypedAhead(const xcb_key_press_event_t& key)
{
    const QWidget* window = QWidget::find(key.event);
    const QWidget* dialog = QApplication::activeModalWidget();
    const bool isOpen = window && window->isVisible();
    if (IsEntry(window))
        m_entry = key.event;
    if (!dialog)
        return m_entry != 0 && key.event == m_entry && !isOpen;
    return IsEntry(dialog) && window != dialog && !(isOpen && window->windowType() == Qt::Popup);
}

// Qt takes keys only for the window that has the focus. So the display brings them once more.
void TLostKeys::SendOn()
{
    constexpr int patience = 30'000;  // a server may be slow, but the user may also have gone elsewhere
    if (m_waiting.isEmpty() || m_isTurning)
        return;
    const QWidget* dialog = QApplication::activeModalWidget();
    const QWindow* focused = QGuiApplication::focusWindow();
    const auto* display = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!display || (dialog && !IsEntry(dialog)) || m_lastWaiting.hasExpired(patience)) {
        for (const xcb_key_press_event_t& key : std::exchange(m_waiting, {}))
            if ((key.response_type & ~sentByProgram) == XCB_KEY_PRESS)
                NotePressed(key.time);
        return;
    }
    if (!focused || !focused->isVisible() || (dialog && focused != dialog->windowHandle()))
        return;
    for (xcb_key_press_event_t& key : m_waiting) {
        key.event = xcb_window_t(focused->winId());
        xcb_send_event(display->connection(), false, key.event, XCB_EVENT_MASK_NO_EVENT,
                       reinterpret_cast<const char*>(&key));
    }
    m_onTheWay += int(m_waiting.size());
    m_waiting.clear();
    xcb_flush(display->connection());
}

// A question may have taken the Enter that was to press the button.
bool TLostKeys::BeginsEntry(const QKeyEvent& key)
{
    QPushButton* button = IsTyping(key) ? FindEntryButton(key.text().front().isDigit()) : nullptr;
    if (!button)
        return false;
    m_lastCommand = quint32(key.timestamp());
    const auto type = [text = key.text(), code = key.key()] {
        const QWidget* entry = QApplication::activeModalWidget();
        QKeyEvent press(QEvent::KeyPress, code, Qt::NoModifier, text);
        if (QWidget* field = IsEntry(entry) ? entry->focusWidget() : nullptr)
            QCoreApplication::sendEvent(field, &press);
    };
    QMetaObject::invokeMethod(button, type, Qt::QueuedConnection);
    button->click();
    return true;
}

// Text on a button, or on a question that has come up behind an entry: the user looks elsewhere, and the Tabs
// and the Enter that follow would press whatever they meet. An arrow, Esc or a click tells that he looks.
bool TLostKeys::IsTypedBlindly(const QKeyEvent& key)
{
    const bool isOverEntry = IsQuestionOverEntry();
    const quint32 timeToLookUp = isOverEntry ? 5000 : longestPause;
    const auto time = quint32(key.timestamp());
    const bool isText = IsTyping(key);
    const QWidget* focused = QApplication::focusWidget();
    if (isText && !HasField(focused) && (isOverEntry || qobject_cast<const QPushButton*>(focused)))
        m_typedInVain = time;
    else if (isText || (key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down) ||
             key.key() == Qt::Key_Escape || time - m_typedInVain > timeToLookUp)
        m_typedInVain = 0;
    return m_typedInVain != 0;
}

bool TLostKeys::Spoils(const QObject& receiver, const QEvent& event)
{
    const auto* key = event.type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(&event) : nullptr;
    const bool isClick =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonRelease;
    if (event.type() == QEvent::FocusIn)
        SendOn();
    if ((!key && !isClick) || !receiver.isWindowType())
        return false;
    const auto time = quint32(static_cast<const QInputEvent&>(event).timestamp());
    const auto isLost = [&](quint32 pressed) { return pressed > m_lastCommand && pressed < time; };
    // Menus and lists of suggestions belong to their window.
    const bool isInPopup = static_cast<const QWindow&>(receiver).type() == Qt::Popup;
    if (isClick || isInPopup)
        m_lost = m_typedInVain = 0;
    else if (m_lastWindow && m_lastWindow != &receiver)
        if (const auto lost = std::ranges::find_if(m_pressed, isLost); lost != m_pressed.end())
            m_lost = *lost;
    if (isClick || isInPopup || !IsTyping(*key))
        m_lastCommand = time;
    if (!isInPopup)
        m_lastWindow = &receiver;
    if (key && !isInPopup && BeginsEntry(*key))
        return true;
    const bool isBehindLost =
        key && IsEnter(*key) && m_lost != 0 && time - std::exchange(m_lost, 0) <= longestPause;
    if (!isBehindLost && (!key || isInPopup || !IsTypedBlindly(*key)))
        return false;
    hasLostEntry = hasLostEntry || (IsEnter(*key) && IsQuestionOverEntry());
    QApplication::beep();
    return true;
}
