#include "interface/forms/second_press.h"

#include "interface/forms/late_input.h"
#include "interface/forms/typed_entries.h"
#include "interface/style/enter_key.h"

#include <QApplication>
#include <QKeyEvent>
#include <QStackedWidget>
#include <QWindow>

static constexpr int timeBetweenKeys = 300;  // who knows the next question by heart presses Enter soon

static bool IsPageOfStack(const QObject& receiver)
{
    return receiver.isWidgetType() && qobject_cast<const QStackedWidget*>(receiver.parent());
}

// Other keys make steps or write text: there, each press counts.
static bool EndsSomething(int key) { return IsEnter(key) || key == Qt::Key_Space || key == Qt::Key_Escape; }

bool TSecondPress::IsSecond(const QObject& receiver, const QEvent& event)
{
    switch (event.type()) {
    case QEvent::FocusIn:
        if (&receiver == QGuiApplication::focusWindow())
            m_sinceView.start();
        return false;
    case QEvent::Show:
        if (IsPageOfStack(receiver))
            m_unseenPage = &receiver;
        m_hasNewWindow |= receiver.isWindowType();
        return false;
    case QEvent::Hide:
        if (&receiver == m_unseenPage)  // as in the window of work that was soon done
            m_unseenPage = nullptr;
        return false;
    case QEvent::Paint:
        if (m_unseenPage)
            QMetaObject::invokeMethod(
                qApp, [this] { SeePage(); }, Qt::QueuedConnection);
        return false;
    case QEvent::ShortcutOverride:
    case QEvent::KeyPress: {
        const QKeyEvent* key = FindPress(receiver, event);
        return key && IsRepeated(static_cast<const QWindow&>(receiver), *key);
    }
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (!receiver.isWindowType())
            return event.type() == QEvent::MouseButtonDblClick && FindCommand(receiver);
        return IsRepeated(static_cast<const QWindow&>(receiver), static_cast<const QMouseEvent&>(event));
    default:
        return false;
    }
}

// On a slow machine or line, a page takes seconds to fill and to paint. This is called behind all of that.
void TSecondPress::SeePage()
{
    m_unseenPage = nullptr;
    m_sinceView.start();
}

bool TSecondPress::IsViewNewerThan(int time) const
{
    return m_unseenPage || (m_sinceView.isValid() && !m_sinceView.hasExpired(time));
}

// The first press may have moved the focus to another button. Entries are typed without looking, also their
// Enters.
bool TSecondPress::IsRepeated(const QWindow& window, const QKeyEvent& key)
{
    const bool isSame = std::exchange(m_lastKey, key.key()) == key.key();
    const bool isQuick = isSame && key.timestamp() - m_timeOfKey < timeBetweenKeys;
    if (!isQuick)
        m_timeOfKey = key.timestamp();
    const QWidget* focused = QApplication::focusWidget();
    const bool isForBefore =
        isSame && (IsViewNewerThan(timeBetweenKeys) || (isQuick && focused && FindCommand(*focused)));
    const bool leavesKnownWindow = key.key() == Qt::Key_Escape && !m_hasNewWindow;
    if (!isForBefore || !EndsSomething(key.key()) || leavesKnownWindow || window.type() == Qt::Popup ||
        TTypedEntries::IsEntry(QApplication::activeModalWidget()) || TTypedEntries::IsEntry(focused)) {
        m_hasNewWindow = false;
        return false;
    }
    QApplication::beep();
    return true;
}

// A window that was closed may leave one without the focus.
bool TSecondPress::IsRepeated(const QWindow& window, const QMouseEvent& click)
{
    const QPointF way = click.globalPosition() - m_lastClick;
    const bool isSamePlace = way.manhattanLength() < QApplication::startDragDistance();
    if (isSamePlace && m_clicked && m_clicked != &window && window.type() != Qt::Popup &&
        (IsViewNewerThan(QApplication::doubleClickInterval()) || QGuiApplication::focusWindow() != &window))
        return true;
    m_clicked = &window;
    m_lastClick = click.globalPosition();
    return false;
}
