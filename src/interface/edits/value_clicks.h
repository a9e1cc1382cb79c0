// TValueClicks: what clicks select in a line edit that holds a value, such as a quantity or a part number.
#pragma once

#include <QObject>
#include <QPoint>

class QLineEdit;
class QMouseEvent;

// The first click selects all of it, and so do every double click and Enter: what is typed next replaces the
// value. Another click sets the cursor. Whoever drags the mouse selects a part, as everywhere. A first click
// for the context menu selects all, too, as its commands are for the value.
class TValueClicks : public QObject
{
public:
    explicit TValueClicks(QLineEdit& edit);  // which owns it

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Press(QMouseEvent& press);
    void Release(QMouseEvent& release);

    QLineEdit& m_edit;
    bool m_isInUse = false;  // the user has clicked or typed in the value, and not selected it since
    bool m_isPressed = false;
    bool m_isDoubleClick = false;
    QPoint m_pressPoint;
};
