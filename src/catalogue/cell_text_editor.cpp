/*
 * Wraps a plain line editor for a grid cell and watches its keys through an event filter on the
 * application. Esc restores the first text; the other ending keys have the value taken, close the
 * editor and then call the handler for the key. With OnNavigate set, arrows, Tab and page keys go
 * there instead. Closing destroys this object, so whatever runs afterwards is copied to locals
 * first.
 */
#include "catalogue/cell_text_editor.h"

#include "interface/style/enter_key.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>

TNqElTreeInplaceAdvancedEdit::TNqElTreeInplaceAdvancedEdit(const QString& text, const TTake& take)
    : m_startText(text),
      m_plain(MakeTextEditor(text, take))
{}

QWidget* TNqElTreeInplaceAdvancedEdit::MakeControl(QWidget* parent)
{
    return m_edit = static_cast<QLineEdit*>(m_plain->MakeControl(parent));
}

void TNqElTreeInplaceAdvancedEdit::EditorChosen()
{
    qApp->installEventFilter(this);  // the grid looks at the keys there too; the later filter comes first
}

bool TNqElTreeInplaceAdvancedEdit::Navigate(int dx, int dy, bool tab, bool page)
{
    return OnNavigate && LeaveAndTell([=, navigate = OnNavigate] { navigate(dx, dy, tab, page); });
}

void TNqElTreeInplaceAdvancedEdit::RevertAndCancel()
{
    m_edit->setText(m_startText);
    m_edit->setModified(false);
    const auto leave = Leave;
    leave();
}

// Leaving deletes this editor.
bool TNqElTreeInplaceAdvancedEdit::LeaveAndTell(const std::function<void()>& tell)
{
    // A refused value keeps the editor open, and nobody is told.
    if (!TakeValue())
        return false;
    m_edit->setModified(false);  // so that it is not taken again
    const auto leave = Leave;
    const auto tellAfterwards = tell;
    leave();
    tellAfterwards();
    return true;
}

// The caret moves through the text first.
bool TNqElTreeInplaceAdvancedEdit::HandleNavigationKey(const QKeyEvent& press)
{
    const bool isBare = !m_edit->hasSelectedText();
    switch (press.key()) {
    case Qt::Key_PageUp:
        return Navigate(0, -1, false, true);
    case Qt::Key_PageDown:
        return Navigate(0, 1, false, true);
    case Qt::Key_Up:
        return Navigate(0, -1, false, false);
    case Qt::Key_Down:
        return Navigate(0, 1, false, false);
    case Qt::Key_Left:
        return isBare && m_edit->cursorPosition() == 0 && Navigate(-1, 0, false, false);
    case Qt::Key_Right:
        // In "abc" Right leaves the cell only with the caret at 3; at 2, or with text selected,
        // the key stays with the line edit.
        return isBare && m_edit->cursorPosition() == m_edit->text().size() && Navigate(1, 0, false, false);
    case Qt::Key_Tab:
        return Navigate(1, 0, true, false);
    default:
        return false;
    }
}

bool TNqElTreeInplaceAdvancedEdit::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_edit || (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease))
        return false;
    auto& press = static_cast<QKeyEvent&>(*event);
    const int key = press.key();
    if (event->type() == QEvent::KeyRelease) {
        if (OnEditKeyUp)
            OnEditKeyUp(press);
        return false;
    }
    // Must come before the test of the modifiers, because Shift+Tab carries Shift. The key is used
    // up even if the value is refused.
    if (key == Qt::Key_Backtab && OnNavigate) {
        Navigate(-1, 0, true, false);
        return true;
    }
    // Keys of the number pad carry KeypadModifier and count as plain ones.
    if (press.modifiers() & ~Qt::KeypadModifier)
        return false;
    if (key == Qt::Key_Escape) {
        // Compared and copied before the revert, which resets the text and deletes the editor.
        const auto tell = m_edit->text() == m_startText ? OnEscapeKey : std::function<void()>();
        RevertAndCancel();
        if (tell)
            tell();
        return true;
    }
    if (OnNavigate && !IsEnter(key))
        return HandleNavigationKey(press);
    const std::function<void()> tell = IsEnter(key)          ? OnEnterKey
                                       : key == Qt::Key_Up   ? OnUpKey
                                       : key == Qt::Key_Down ? OnDownKey
                                                             : nullptr;
    if (!tell)
        return false;
    LeaveAndTell(tell);
    // Used up also when the value was refused and the editor is still open.
    return true;
}
