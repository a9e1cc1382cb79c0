#include "interface/edits/value_clicks.h"

#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>

TValueClicks::TValueClicks(QLineEdit& edit) : QObject(&edit), m_edit(edit)
{
    edit.installEventFilter(this);
    if (QWidget* box = edit.focusProxy())  // a spin box or a list, which has the focus for its edit
        box->installEventFilter(this);
    connect(&edit, &QLineEdit::returnPressed, &edit, &QLineEdit::selectAll);
    connect(&edit, &QLineEdit::textEdited, this, [this] { m_isInUse = true; });
    connect(&edit, &QLineEdit::selectionChanged, this, [this] {
        if (!m_isPressed && m_edit.selectedText() == m_edit.text())
            m_isInUse = false;
    });
}

bool TValueClicks::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::FocusOut) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason)
            m_isInUse = false;
        return false;
    }
    if (event->type() == QEvent::ContextMenu && !m_isInUse && !m_edit.hasSelectedText())
        m_edit.selectAll();
    auto* mouse = watched == &m_edit ? dynamic_cast<QMouseEvent*>(event) : nullptr;
    if (!mouse || mouse->button() != Qt::LeftButton)
        return false;
    event->type() == QEvent::MouseButtonRelease ? Release(*mouse) : Press(*mouse);
    return true;
}

void TValueClicks::Press(QMouseEvent& press)
{
    m_isPressed = true;
    m_isDoubleClick = press.type() == QEvent::MouseButtonDblClick;
    m_pressPoint = press.position().toPoint();
    m_edit.event(&press);
    if (m_isDoubleClick)
        m_edit.selectAll();
}

// The edit hands what is selected then to other programs, for their middle mouse button. A double click is
// meant so; the first click must not replace what the user is about to paste here.
void TValueClicks::Release(QMouseEvent& release)
{
    const QPoint moved = release.position().toPoint() - m_pressPoint;
    const bool isDragged =
        m_edit.hasSelectedText() && moved.manhattanLength() >= QApplication::startDragDistance();
    if (m_isDoubleClick)
        m_edit.selectAll();
    m_edit.event(&release);
    if (!m_isDoubleClick && !m_isInUse && !isDragged)
        m_edit.selectAll();
    m_isInUse = true;
    m_isPressed = false;
}
