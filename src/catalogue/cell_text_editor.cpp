#include "catalogue/cell_text_editor.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>

TNqElTreeInplaceAdvancedEdit::TNqElTreeInplaceAdvancedEdit(const QString& text, const TTake& take)
    : m_plain(MakeTextEditor(text, take))
{}

QWidget* TNqElTreeInplaceAdvancedEdit::MakeControl(QWidget* parent)
{
    return m_edit = static_cast<QLineEdit*>(m_plain->MakeControl(parent));
}

void TNqElTreeInplaceAdvancedEdit::EditorChosen()
{
    m_edit->end(false);
    qApp->installEventFilter(this);  // the grid looks at the keys there too; the later filter comes first
}

bool TNqElTreeInplaceAdvancedEdit::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_edit || event->type() != QEvent::KeyPress)
        return false;
    const auto& press = static_cast<const QKeyEvent&>(*event);
    const int key = press.key();
    const std::function<void()> tell = key == Qt::Key_Return || key == Qt::Key_Enter ? OnEnterKey
                                       : key == Qt::Key_Up                           ? OnUpKey
                                       : key == Qt::Key_Down                         ? OnDownKey
                                                                                     : nullptr;
    if (!tell || press.modifiers() & ~Qt::KeypadModifier)
        return false;
    if (TakeValue()) {
        m_edit->setModified(false);  // so that it is not taken again
        const auto leave = Leave;    // which deletes this editor
        leave();
        tell();
    }
    return true;
}
