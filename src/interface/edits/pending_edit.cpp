/*
 * Filters the events of the whole application while a control lives, and calls its finish function
 * ahead of commands from elsewhere; the watcher is the control's child and is deleted with it.
 */
#include "interface/edits/pending_edit.h"

#include <QApplication>
#include <QScrollBar>

namespace {

class TCommandWatch : public QObject
{
public:
    TCommandWatch(QWidget& control, const std::function<bool()>& finish)
        : QObject(&control),
          m_control(&control),
          m_finish(finish)
    {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (!IsCommand(receiver, event->type()) || m_finish())
            return false;
        // An ignored close event keeps the window open; the others are accepted, so that they go
        // on to no parent.
        event->setAccepted(event->type() != QEvent::Close);
        return true;
    }

private:
    bool IsCommand(const QObject* receiver, QEvent::Type type) const
    {
        if (type != QEvent::Shortcut && type != QEvent::MouseButtonPress && type != QEvent::Close)
            return false;
        if (!m_control->isVisible() || HasOpenedWindow(*m_control))
            return false;
        // A shortcut owned by a child of the control is part of the editing.
        if (type == QEvent::Shortcut)
            return !m_control->isAncestorOf(qobject_cast<QWidget*>(receiver->parent()));
        const auto* widget = qobject_cast<const QWidget*>(receiver);
        if (type == QEvent::Close)
            return widget && widget->isAncestorOf(m_control);
        // Clicks beside the control in its parent are left to the list, and scrolling does not end
        // the edit.
        return widget && !m_control->parentWidget()->isAncestorOf(widget) &&
               !qobject_cast<const QScrollBar*>(widget);
    }

    QWidget* m_control;
    std::function<bool()> m_finish;
};

}  // namespace

void FinishBeforeCommands(QWidget& control, const std::function<bool()>& finish)
{
    new TCommandWatch(control, finish);
}

bool HasOpenedWindow(const QWidget& control)
{
    const QWidget* dialog = QApplication::activeModalWidget();
    return QApplication::activePopupWidget() || (dialog && dialog != control.window());
}
