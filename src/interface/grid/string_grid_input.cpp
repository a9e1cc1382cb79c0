// TNqStringGrid: mouse and keyboard.
#include "foundation/text/number_groups.h"
#include "foundation/text/numbers.h"
#include "foundation/text/search_words.h"
#include "interface/grid/grid_cells.h"
#include "interface/grid/grid_drag_and_drop.h"
#include "interface/grid/grid_editing.h"
#include "interface/grid/grid_header.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/enter_key.h"
#include "interface/style/looks.h"

#include <QDeadlineTimer>
#include <QMetaMethod>
#include <QMouseEvent>
#include <QScopedValueRollback>

// Whoever is asked may save the row that is left, and fill the grid anew.
bool TNqStringGrid::MayGoTo(const QModelIndex& next) const
{
    TNqGridItem* item = TNqGridModel::ItemOf(next);
    return !item || item == GetSelectedItem() || !OnChanging || OnChanging(*item);
}

// A click there doesn't go to the row.
bool TNqStringGrid::IsExpandButton(const QPoint& point) const
{
    const QModelIndex row = indexAt(point);
    const int fromText = point.x() - visualRect(row).left();
    if (!row.isValid() || !itemsExpandable() || row.column() != 0 || fromText >= Scaled(8) ||
        fromText < -indentation())
        return false;
    const int children = m_model->rowCount(row);
    for (int i = 0; i < children; ++i)
        if (!isRowHidden(i, row))
            return true;
    return children == 0 && m_model->hasChildren(row);
}

void TNqStringGrid::mousePressEvent(QMouseEvent* event)
{
    m_typed.Forget();
    m_isMouseInUse = true;
    m_pressPoint = event->position().toPoint();
    setDragEnabled(bool(m_dragAndDrop->OnStartDrag));
    const QModelIndex index = indexAt(m_pressPoint);
    if (index.isValid() && (IsExpandButton(m_pressPoint) || MayGoTo(index)))
        QTreeView::mousePressEvent(event);
    else if (!index.isValid() && event->button() == Qt::LeftButton)
        setCurrentIndex(currentIndex());  // beside the rows: only the focused one stays selected
    TellTurnedBranches(true);
}

void TNqStringGrid::mouseMoveEvent(QMouseEvent* event)
{
    const bool selectsByDragging =
        event->buttons() != Qt::NoButton && !(dragEnabled() && HasFocusedItem(SpotAt(m_pressPoint)));
    if (!selectsByDragging || !OnChanging)  // which can't be asked about every row on the way
        QTreeView::mouseMoveEvent(event);
    const TNqGridSpot spot = SpotAt(event->position().toPoint());
    viewport()->setCursor(spot.html.link.isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
    emit CellPointed(spot);
}

// Otherwise OnChanging refused to go there.
bool TNqStringGrid::HasFocusedItem(const TNqGridSpot& spot) const
{
    return spot.item && spot.item == GetSelectedItem();
}

void TNqStringGrid::mouseReleaseEvent(QMouseEvent* event)
{
    QTreeView::mouseReleaseEvent(event);
    const TNqGridSpot pressed = SpotAt(m_pressPoint);
    const TNqGridSpot spot = SpotAt(event->position().toPoint());
    const bool isSameCell = spot.item == pressed.item && spot.column == pressed.column;
    if (event->button() != Qt::LeftButton || !isSameCell || !HasFocusedItem(spot) ||
        IsExpandButton(m_pressPoint))
        return;
    const QPersistentModelIndex row = m_model->IndexOf(*spot.item);
    if (spot.isCheckBox && pressed.isCheckBox)
        m_editing->TurnCheckBox(*spot.item, spot.column);
    if (row.isValid())  // the check box may have filled the grid anew
        emit CellClicked(spot, event->modifiers());
}

void TNqStringGrid::mouseDoubleClickEvent(QMouseEvent* event)
{
    QTreeView::mouseDoubleClickEvent(event);
    TellTurnedBranches(true);
    const QPoint point = event->position().toPoint();
    const TNqGridSpot spot = SpotAt(point);
    const bool isOnButton = spot.isCheckBox || IsExpandButton(point);
    if (event->button() == Qt::LeftButton && HasFocusedItem(spot) && !isOnButton && !m_editing->IsOn())
        emit CellActivated(spot);
}

void TNqStringGrid::keyPressEvent(QKeyEvent* event)
{
    m_isMouseInUse = false;
    TNqGridItem* item = GetSelectedItem();
    const int key = event->key();
    const bool isPlain = !(event->modifiers() & ~Qt::KeypadModifier);
    const bool isEnter = isPlain && IsEnter(key);
    const bool endsNumber = isEnter && m_typed.GoesOn() && m_isTypedInVain;
    if (isEnter)
        m_typed.Forget();
    if (endsNumber) {
        emit NumberNotFound(m_typed.Text());
        return;
    }
    if (event->matches(QKeySequence::Copy))
        CopySelectedRowsToClipboard(*this, false, true);
    else if (key == Qt::Key_Down && event->modifiers() == Qt::AltModifier)
        m_header->EditFilter(FocusedColumn());
    else if (item && isPlain && key == Qt::Key_Space && m_cells->HasCheckBox(*item, FocusedColumn()))
        m_editing->TurnCheckBox(*item, FocusedColumn());
    else if (item && isEnter && isSignalConnected(QMetaMethod::fromSignal(&TNqStringGrid::CellActivated)))
        emit CellActivated({.item = item});
    else if (item && isEnter && IsInNumbersToFill(*item))
        GoToNextCell(key);  // as from an open editor: the number that stands here is right
    else if (key == Qt::Key_Asterisk && itemsExpandable())
        event->ignore();  // Qt would expand all that is below, which can be a whole catalogue
    else if (event->modifiers() & Qt::ControlModifier && (key == Qt::Key_PageUp || key == Qt::Key_PageDown))
        event->ignore();  // they turn the pages of drawings and documents, also behind the last one
    else if (event->matches(QKeySequence::Back) || event->matches(QKeySequence::Forward))
        event->ignore();  // Qt would close or open the branch while these commands are off
    else
        QTreeView::keyPressEvent(event);
    TellTurnedBranches(true);
}

bool TNqStringGrid::IsInNumbersToFill(TNqGridItem& item) const
{
    const int column = FocusedColumn();
    return column >= 0 && m_columns[column].kind == TNqFieldKind::Number &&
           m_editing->CanOpen(item, column) && indexBelow(currentIndex()).isValid();
}

int TNqStringGrid::NextColumn(int column, int step) const
{
    do
        column += step;
    while (column >= 0 && column < m_columns.size() && !m_columns[column].isVisible);
    return column;
}

QModelIndex TNqStringGrid::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers)
{
    m_typed.Forget();
    if (action == MoveNext || action == MovePrevious)
        return currentIndex();  // Qt would focus the first row without selecting it
    const bool isSideways = action == MoveLeft || action == MoveRight;
    if (isSideways && !itemsExpandable()) {
        const QModelIndex next =
            currentIndex().siblingAtColumn(NextColumn(FocusedColumn(), action == MoveRight ? 1 : -1));
        QTreeView::scrollTo(next);  // sideways too
        return next.isValid() ? next : currentIndex();
    }
    const QPersistentModelIndex next = QTreeView::moveCursor(action, modifiers);
    return MayGoTo(next) && next.isValid() ? QModelIndex(next) : currentIndex();
}

// Anything shorter may also be a size, a quantity or the number of an item.
static bool IsPartNumber(const QString& typed) { return typed.size() >= 5 && HasDigit(typed); }

// For comparing: accents don't count, nor do the marks in a part number or the zeros before that of an item.
static QString Spell(const QString& text, bool isPartNumber, bool isWhole)
{
    static const QRegularExpression zeros("^0+(?=\\d)");
    const QString signs = WithKeyboardSigns(text);
    if (isPartNumber)
        return InPlainLetters(WithoutSeparators(signs));
    return InPlainLetters(isWhole ? QString(signs).remove(zeros) : signs);
}

// In the order in which they count. A part number may stand in any of them as a whole. Else the first column
// that has something decides: "3" is item 3 there, and not 30. Nobody looks for a price or a quantity.
QList<QList<int>> TNqStringGrid::ColumnsToSearch(const QString& typed, TNqGridItem& start) const
{
    QList<int> columns = {ColumnWithText(start)};
    for (int column = NextColumn(-1, 1); column < m_columns.size(); column = NextColumn(column, 1))
        if (column != columns[0])
            columns += column;
    const auto hasItems = [this](int column) { return m_columns[column].hasItemNumbers; };
    if (typed[0].isDigit() && std::ranges::any_of(columns, hasItems)) {
        std::ranges::stable_partition(columns, hasItems);
        columns.removeIf(
            [&](int column) { return m_columns[column].kind == TNqFieldKind::Number && !hasItems(column); });
    }
    if (IsPartNumber(typed))
        return {columns};
    QList<QList<int>> groups;
    for (const int column : std::as_const(columns))
        groups.push_back({column});
    return groups;
}

// What no row has in the focused column may stand in another one: "4110" is no item of a parts list, but
// begins a part number. The same letter again goes on to the next row. A number that stands nowhere leaves
// the row that was selected before, not that of its first digit.
void TNqStringGrid::keyboardSearch(const QString& key)
{
    const bool goesOn = m_typed.GoesOn();
    const QString typed = m_typed.Add(key);
    if (!goesOn)
        m_rowBeforeTyping = currentIndex();
    const QModelIndex top = QTreeView::moveCursor(MoveHome, Qt::NoModifier);
    if (!top.isValid())
        m_header->TypeAnotherFilter(key);
    if (!top.isValid() || typed.isEmpty())
        return;

    const QModelIndex start = GetSelectedItem() ? currentIndex() : top;
    const auto below = [&](const QModelIndex& row) {
        const QModelIndex next = indexBelow(row);
        return next.isValid() ? next : top;
    };
    const QDeadlineTimer patience(1000);  // some texts have to be read for it
    const auto find = [&](const QList<int>& columns, bool isBelow, const QString& text, bool isWhole) {
        const bool isPartNumber = IsPartNumber(text);
        const QString wanted = Spell(text, isPartNumber, isWhole);
        const auto fits = [&](const QString& cell) {
            const QString spelled = Spell(cell, isPartNumber, isWhole);
            return isWhole ? spelled == wanted : spelled.startsWith(wanted);
        };
        QModelIndex row = isBelow && GetSelectedItem() ? below(start) : start;
        const TNqGridItem* first = TNqGridModel::ItemOf(row);
        for (const int column : columns) {
            QModelIndex secondary;
            do {
                TNqGridItem& item = *TNqGridModel::ItemOf(row);
                if (fits(GetCellText(*this, item, column, true))) {
                    if (!IsSecondary || !IsSecondary(item))
                        return row;
                    secondary = secondary.isValid() ? secondary : row;
                }
                row = below(row);
            } while (TNqGridModel::ItemOf(row) != first && !patience.hasExpired());
            if (secondary.isValid())
                return secondary;
        }
        return QModelIndex();
    };

    const QList<QList<int>> groups = ColumnsToSearch(typed, *TNqGridModel::ItemOf(start));
    const bool isNumber = typed[0].isDigit() || IsPartNumber(typed);
    // A scanner has typed the whole number: "4110-0030-S" is another part.
    const bool isScanned = IsPartNumber(typed) && m_typed.IsScanned();
    QModelIndex found;
    for (qsizetype i = 0; i < groups.size() && !found.isValid(); ++i) {
        if (isNumber)
            found = find(groups[i], false, typed, true);
        if (!found.isValid() && !isScanned)
            found = find(groups[i], !goesOn, typed, false);
    }
    m_isTypedInVain = !found.isValid() && isNumber;
    if (m_isTypedInVain)
        found = m_rowBeforeTyping;
    else if (typed.count(typed[0], Qt::CaseInsensitive) == typed.size())
        for (qsizetype i = 0; i < groups.size() && !found.isValid(); ++i)
            found = find(groups[i], true, typed.left(1), false);
    const QPersistentModelIndex row = found;
    if (row.isValid() && MayGoTo(row) && row.isValid())
        SelectItem(TNqGridModel::ItemOf(row));
}

// The focused one, else the first one with a text.
int TNqStringGrid::ColumnWithText(TNqGridItem& item) const
{
    const auto hasText = [&](int column) { return !GetCellText(*this, item, column, true).isEmpty(); };
    const int focused = FocusedColumn();
    if (hasText(focused))
        return focused;
    for (int column = 0; column < m_columns.size(); ++column)
        if (hasText(column))
            return column;
    return focused;
}

// Typed letters don't turn a check box. Qt also comes here, without a trigger, when the mouse moves.
bool TNqStringGrid::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event)
{
    const bool isEditable =
        trigger != NoEditTriggers && index.isValid() && m_columns[index.column()].isEditable;
    if (isEditable && m_cells->HasCheckBox(*TNqGridModel::ItemOf(index), index.column()))
        return false;
    // Qt would wait whether it becomes a double click, and meanwhile look for what is typed.
    if (isEditable && trigger == SelectedClicked)
        trigger = AllEditTriggers;
    const QPersistentModelIndex cell = index;
    const bool wasOn = m_editing->IsOn();
    const bool isHandled = QTreeView::edit(index, trigger, event);
    if (!wasOn && m_editing->IsOn())
        QTreeView::scrollTo(cell);  // sideways too
    return isHandled;
}

// An editor that Qt closes loses the focus, which ends editing, and that would close it again.
void TNqStringGrid::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint)
{
    if (editor == m_closingEditor)
        return;
    const QScopedValueRollback closing(m_closingEditor, editor);
    QTreeView::closeEditor(editor, hint);
}

bool TNqStringGrid::FinishEditing() { return m_editing->Finish(); }

bool TNqStringGrid::EditCell(TNqGridItem& item, int column)
{
    const QPersistentModelIndex index = m_model->IndexOf(item, column);
    if (!FinishEditing() || !index.isValid() || !m_columns[column].isEditable)
        return false;
    m_isMouseInUse = QGuiApplication::mouseButtons() != Qt::NoButton;
    setCurrentIndex(index);
    return edit(index, AllEditTriggers, nullptr) && m_editing->IsOn();
}

bool TNqStringGrid::EditNewRow(TNqGridItem& item, int column, const std::function<void()>& takeBack)
{
    m_newRow = m_model->IndexOf(item);
    const bool isOn = EditCell(item, column);
    if (isOn)
        m_takeBackNewRow = takeBack;
    return isOn;
}

int TNqStringGrid::NextToEdit(const QModelIndex& row, int column, int step) const
{
    do
        column = NextColumn(column, step);
    while (column >= 0 && column < m_columns.size() &&
           !m_editing->CanOpen(*TNqGridModel::ItemOf(row), column));
    return column;
}

// After a cell has been edited. Enter only goes to the next one, the other keys also edit it; sideways they
// go on in the next row.
void TNqStringGrid::GoToNextCell(int key)
{
    static const QHash<int, CursorAction> actions = {
        {Qt::Key_Return, MoveDown}, {Qt::Key_Enter, MoveDown},    {Qt::Key_Down, MoveDown},
        {Qt::Key_Up, MoveUp},       {Qt::Key_PageUp, MovePageUp}, {Qt::Key_PageDown, MovePageDown},
    };
    if (!GetSelectedItem())
        return;
    const bool isEnter = IsEnter(key);
    if (isEnter && m_newRow.isValid() && GetSelectedItem() == TNqGridModel::ItemOf(m_newRow)) {
        const int next = NextToEdit(m_newRow, FocusedColumn(), 1);
        if (next < m_columns.size()) {
            EditCell(*GetSelectedItem(), next);
            return;
        }
        m_newRow = QModelIndex();
    }
    if (actions.contains(key)) {
        setCurrentIndex(moveCursor(actions[key], Qt::NoModifier));
        if (GetSelectedItem() && !isEnter)
            EditCell(*GetSelectedItem(), FocusedColumn());
        return;
    }
    const int step = key == Qt::Key_Tab || key == Qt::Key_Right ? 1 : -1;
    QPersistentModelIndex row = currentIndex();
    int column = NextToEdit(row, FocusedColumn(), step);
    while (column < 0 || column >= m_columns.size()) {
        row = step > 0 ? indexBelow(row) : indexAbove(row);
        if (!row.isValid())
            return;
        column = NextToEdit(row, step > 0 ? -1 : int(m_columns.size()), step);
    }
    if (MayGoTo(row) && row.isValid())
        EditCell(*TNqGridModel::ItemOf(row), column);
}

void TNqStringGrid::startDrag(Qt::DropActions) { m_dragAndDrop->StartDrag(); }
