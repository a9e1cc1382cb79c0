// The windows of embedded viewers: finding them, keeping them alive, and using the mouse over them.
#pragma once

#include <QList>
#include <QObject>

class QMenu;
class QMouseEvent;
class QPoint;
class QWidget;

// The first window in the parent behind the given one. An empty class name or title fits every window;
// without a parent the top-level windows are searched.
QWidget* FindChildWindow(const QWidget* parent, const QWidget* childAfter, const QString& className,
                         const QString& title = {});
// The first window of the class, also in the windows within the parent.
QWidget* FindWindowByClassDeep(const QWidget* parent, const QString& className);
// The top-level windows whose class name begins like the pattern, with "*" and "?".
QList<QWidget*> FindThreadWindowsByClass(const QString& pattern);

// For whoever waits for an embedded viewer: messages get through, but no key and no click that could start
// other work. False without a window.
bool PumpWindowMessages(const QWidget* window);
inline void PumpEmbeddedViewerWindows(const QWidget* window) { PumpWindowMessages(window); }

// TMouseForwarder: tells the host of a viewer what the mouse does over the viewer; positions are the
// viewer's. It lives as long as the viewer, which no longer gets the right button. The viewer to give is the
// widget under the mouse: of a scroll area, its viewport.
class TMouseForwarder : public QObject
{
    Q_OBJECT

public:
    // Without a menu the right button opens the one of the host, or of the nearest window around it.
    TMouseForwarder(QWidget& host, QWidget& viewer, QMenu* popupMenu = nullptr);

signals:
    void MouseMove(const QMouseEvent& event);
    void MouseDown(const QMouseEvent& event);
    void MouseUp(const QMouseEvent& event);
    void Click();
    void DoubleClick();

protected:
    bool eventFilter(QObject* viewer, QEvent* event) override;

private:
    bool ForwardMouseMessageToHandlers(const QMouseEvent& event);  // true: the viewer does not get it
    void OpenMenu(const QPoint& position);

    QWidget& m_host;
    QMenu* const m_popupMenu;
};
