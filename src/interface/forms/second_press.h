// TSecondPress: who presses Enter or clicks twice means one thing. When the first one has opened or closed a
// window, turned a page or moved the focus, the second would answer what nobody has read yet. Esc leaves one
// window after the other, and only answers none that has just opened.
#pragma once

#include <QElapsedTimer>
#include <QPointF>

class QEvent;
class QKeyEvent;
class QMouseEvent;
class QObject;
class QWindow;

class TSecondPress
{
public:
    // Sees all events. True for a second press that was meant for what was there before.
    bool IsSecond(const QObject& receiver, const QEvent& event);

private:
    bool IsRepeated(const QWindow& window, const QKeyEvent& key);
    bool IsRepeated(const QWindow& window, const QMouseEvent& click);
    void SeePage();
    bool IsViewNewerThan(int time) const;

    QElapsedTimer m_sinceView;              // since the window got the focus, or a page of it was painted
    const QObject* m_unseenPage = nullptr;  // shown, and not painted yet; only compared
    bool m_hasNewWindow = false;            // one was opened since the last key
    int m_lastKey = 0;
    quint64 m_timeOfKey = 0;             // the display's
    const QWindow* m_clicked = nullptr;  // may be gone: only compared
    QPointF m_lastClick;                 // on the screen
};
