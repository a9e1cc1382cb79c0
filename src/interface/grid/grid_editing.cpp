/*
 * Runs the editor of one cell at a time. Qt asks the delegate for a control, Open makes an editor
 * from the column's settings and the cell's text, and from then on a filter on the whole
 * application watches keys and focus. Finish hands the value over and keeps the cell open when it
 * is refused, while Leave closes it in either case. Both close through Cancel, which leaves
 * m_editor and m_control empty together, and IsOn needs both.
 */
#include "interface/grid/grid_editing.h"

#include "foundation/text/numbers.h"
#include "interface/edits/pending_edit.h"
#include "interface/grid/grid_cells.h"
#include "interface/grid/grid_model.h"
#include "interface/style/looks.h"

#include <QKeyEvent>
#include <QStyledItemDelegate>

// Through it Qt places the controls, moves them with their cells, and begins to edit by clicks and keys.
class TNqGridEditing::TDelegate : public QStyledItemDelegate
{
public:
    explicit TDelegate(TNqGridEditing& editing) : QStyledItemDelegate(&editing), m_editing(editing) {}

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override
    {
        return m_editing.Open(parent, *TNqGridModel::ItemOf(index), index.column());
    }
    void updateEditorGeometry(QWidget* control, const QStyleOptionViewItem& option,
                              const QModelIndex&) const override
    {
        QRect place = option.rect;
        place.setWidth(std::max(place.width(), control->minimumWidth()));
        control->setGeometry(place);
    }
    // The editor has its value from the start and gives it back through TakeValue, so nothing
    // passes through the model.
    void setEditorData(QWidget*, const QModelIndex&) const override {}
    void setModelData(QWidget*, QAbstractItemModel*, const QModelIndex&) const override {}
    // Qt's own filter would commit or close at Tab, Enter, Escape and a loss of focus; here
    // TNqGridEditing decides on these.
    bool eventFilter(QObject*, QEvent*) override { return false; }

private:
    TNqGridEditing& m_editing;
};

TNqGridEditing::TNqGridEditing(TNqStringGrid& grid)
    : QObject(&grid),
      m_grid(grid),
      m_delegate(new TDelegate(*this))
{
    grid.setItemDelegate(m_delegate);
}

TInplaceEditor TNqGridEditing::EditorOf(TNqGridItem& item, int column)
{
    const TNqGridColumn& settings = m_grid.Columns()[column];
    if (!settings.isEditable || m_grid.editTriggers() == QAbstractItemView::NoEditTriggers)
        return nullptr;
    if (m_grid.OnEditorNeeded)
        return m_grid.OnEditorNeeded(item, column);
    // Holds the row by reference, so the editor must be gone before its row is.
    const auto takeText = [&item, column](const QString& text) {
        item.SetText(column, text);
        return true;
    };
    const QString text = item.GetText(column);
    if (settings.kind == TNqFieldKind::Boolean)
        return MakeCheckBoxEditor(TextToBool(text), [=](bool value) { return takeText(BoolToText(value)); });
    return MakeTextEditor(text, takeText);
}

bool TNqGridEditing::CanOpen(TNqGridItem& item, int column)
{
    return EditorOf(item, column) && !m_grid.m_cells->HasCheckBox(item, column);
}

void TNqGridEditing::TurnCheckBox(TNqGridItem& item, int column)
{
    const TInplaceEditor editor = EditorOf(item, column);
    // An editor without a control has nothing to wait for, so its value is taken at once; m_editor
    // stays untouched and IsOn does not change.
    if (editor && !editor->MakeControl(m_grid.viewport()))
        editor->TakeValue();
    m_grid.Refresh();
}

QWidget* TNqGridEditing::Open(QWidget* parent, TNqGridItem& item, int column)
{
    m_editor = EditorOf(item, column);
    if (!m_editor)
        return nullptr;
    m_grid.m_takeBackNewRow = {};
    m_editor->Leave = [this] {
        Leave();
        m_grid.setFocus();
    };
    m_editor->isByMouse = m_grid.m_isMouseInUse;
    m_control = m_editor->MakeControl(parent);
    m_isChosen = false;
    if (m_control) {
        if (m_control->layout())  // the cell would show between its parts
            SetGround(*m_control, QPalette::Base);
        qApp->installEventFilter(this);
        FinishBeforeCommands(*m_control, [this] { return Finish(); });
    }
    return m_control;
}

bool TNqGridEditing::Finish()
{
    if (!IsOn())
        return true;
    // Whoever takes the value may fill the grid anew, which finishes editing too.
    TInplaceEditor editor = std::move(m_editor);
    // With m_editor empty a nested Finish returns true at once instead of taking the value twice.
    // A refusal or an exception puts the editor back, and the cell stays open.
    auto goOn = qScopeGuard([&] { m_editor = std::move(editor); });
    if (!editor->TakeValue())
        return false;
    goOn.dismiss();
    Cancel();
    m_grid.Refresh();
    return true;
}

void TNqGridEditing::Leave()
{
    // Also closes the cell when TakeValue refuses or throws. After a success this second Cancel
    // finds no control and emits nothing.
    const auto close = qScopeGuard([this] { Cancel(); });
    Finish();
}

void TNqGridEditing::Cancel()
{
    const TInplaceEditor editor = std::move(m_editor);
    qApp->removeEventFilter(this);
    // Cleared before the signal, so that a loss of focus while the control closes finds IsOn false
    // and is ignored.
    if (QWidget* control = std::exchange(m_control, nullptr))
        emit m_delegate->closeEditor(control);
}

// Sees the events of the whole program while a cell is being edited.
bool TNqGridEditing::eventFilter(QObject* object, QEvent* event)
{
    if (!IsOn())
        return false;
    const auto isInControl = [this](const QObject* part) {
        const auto* widget = qobject_cast<const QWidget*>(part);
        return widget && (widget == m_control || m_control->isAncestorOf(widget));
    };
    if (!isInControl(object))
        return false;
    if (event->type() == QEvent::FocusIn && !std::exchange(m_isChosen, true))
        m_editor->EditorChosen();
    if (event->type() == QEvent::KeyPress)
        return HandleKey(*static_cast<QKeyEvent*>(event));
    if (event->type() == QEvent::FocusOut && !isInControl(QApplication::focusWidget()) &&
        !HasOpenedWindow(*m_control))
        Leave();
    return false;
}

bool TNqGridEditing::HandleKey(const QKeyEvent& key)
{
    switch (key.key()) {
    case Qt::Key_Escape:
        Cancel();
        if (const auto takeBack = std::exchange(m_grid.m_takeBackNewRow, {}))
            takeBack();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        break;
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        // Arrows of the number pad carry KeypadModifier, which must not count as a held key. With
        // Shift, Ctrl or Alt the key stays with the control.
        if (key.modifiers() & ~Qt::KeypadModifier || m_editor->UsesKey(key))
            return false;
        break;
    default:
        return false;
    }
    // A refused value keeps the cell open, and the key is swallowed all the same.
    if (Finish())
        m_grid.GoToNextCell(key.key());
    return true;
}
