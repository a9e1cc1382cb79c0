/*
 * Looks up widgets by class name and title, lets messages through for code that waits, and reports
 * the mouse over a viewer to its host. TMouseForwarder sits on the viewer as an event filter:
 * eventFilter picks out the mouse events, ForwardMouseMessageToHandlers turns them into signals,
 * and its result decides whether the viewer still gets the event. The release of the right button
 * ends in OpenMenu.
 */
#include "interface/forms/windows.h"

#include "foundation/system/message_pump.h"
#include "foundation/text/patterns.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QMenu>
#include <QMouseEvent>

namespace {

// A class without Q_OBJECT reports the name of its nearest base class that has it.
QString ClassOf(const QWidget* window) { return QString::fromLatin1(window->metaObject()->className()); }

}  // namespace

QWidget* FindChildWindow(const QWidget* parent, const QWidget* childAfter, const QString& className,
                         const QString& title)
{
    const QWidgetList windows =
        parent ? parent->findChildren<QWidget*>(Qt::FindDirectChildrenOnly) : QApplication::topLevelWidgets();
    const auto fits = [&](const QWidget* window) {
        return (className.isEmpty() || ClassOf(window) == className) &&
               (title.isEmpty() || window->windowTitle() == title);
    };
    // indexOf gives -1 for null or a window that is not in the list, so the search then starts at
    // index 0. Behind a window at index 2 it starts at 3; passing in the last find each time walks
    // through all that fit.
    const auto found = std::find_if(windows.begin() + windows.indexOf(childAfter) + 1, windows.end(), fits);
    return found == windows.end() ? nullptr : *found;
}

QWidget* FindWindowByClassDeep(const QWidget* parent, const QString& className)
{
    // Searches all levels below the parent but not the parent itself, which must not be null.
    for (QWidget* window : parent->findChildren<QWidget*>())
        if (ClassOf(window) == className)
            return window;
    return nullptr;
}

QList<QWidget*> FindThreadWindowsByClass(const QString& pattern)
{
    QList<QWidget*> found;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (MatchesWildcard(ClassOf(window), pattern, Qt::CaseInsensitive, false))
            found += window;
    return found;
}

bool PumpWindowMessages(const QWidget* window)
{
    if (window)
        LetMessagesThrough(QEventLoop::ExcludeUserInputEvents);
    return window;
}

TMouseForwarder::TMouseForwarder(QWidget& host, QWidget& viewer, QMenu* popupMenu)
    : QObject(&viewer),
      m_host(host),
      m_popupMenu(popupMenu)
{
    // As a child of the viewer, the filter is destroyed with it. The host is held by reference and
    // has to exist for as long as events arrive.
    viewer.installEventFilter(this);
}

bool TMouseForwarder::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
        return ForwardMouseMessageToHandlers(*static_cast<QMouseEvent*>(event));
    case QEvent::ContextMenu:  // comes with the press of the right button; the menu opens at its release
        // A menu asked for with the keyboard has another reason and still reaches the viewer.
        return static_cast<QContextMenuEvent*>(event)->reason() == QContextMenuEvent::Mouse;
    default:
        return false;
    }
}

bool TMouseForwarder::ForwardMouseMessageToHandlers(const QMouseEvent& event)
{
    // A move carries no button here, even while one is held, so both are false for it and the
    // viewer gets every move.
    const bool isLeft = event.button() == Qt::LeftButton;
    const bool isRight = event.button() == Qt::RightButton;
    if (event.type() == QEvent::MouseMove)
        emit MouseMove(event);
    if (event.type() == QEvent::MouseButtonPress)
        if (isRight || (isLeft && !event.modifiers().testFlag(Qt::AltModifier)))
            emit MouseDown(event);
    // Qt sends this in place of the second press. A left double click thus gives MouseDown,
    // MouseUp, Click, DoubleClick, MouseUp, Click.
    if (event.type() == QEvent::MouseButtonDblClick && isLeft)
        emit DoubleClick();
    if (event.type() == QEvent::MouseButtonRelease && (isLeft || isRight)) {
        emit MouseUp(event);
        if (isLeft)
            emit Click();
        else
            OpenMenu(event.globalPosition().toPoint());
    }
    return isRight;
}

void TMouseForwarder::OpenMenu(const QPoint& position)
{
    if (m_popupMenu) {
        m_popupMenu->popup(position);
        return;
    }
    // Qt passes a context menu event that the host ignores on to its parents. sendEvent returns
    // after it was handled, so the event may live on the stack.
    QContextMenuEvent request(QContextMenuEvent::Mouse, m_host.mapFromGlobal(position), position);
    QCoreApplication::sendEvent(&m_host, &request);
}
