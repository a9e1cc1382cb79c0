#include "interface/grid/string_grid.h"

#include "interface/grid/grid_cells.h"
#include "interface/grid/grid_drag_and_drop.h"
#include "interface/grid/grid_editing.h"
#include "interface/grid/grid_header.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/grid_tools.h"
#include "interface/style/looks.h"

#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

// A row is lit when it is painted under the mouse. Qt knows nothing of that when rows are made anew or scroll
// there, and would never paint it again.
class TLitRowWatcher : public QObject
{
public:
    explicit TLitRowWatcher(QTreeView& grid) : QObject(&grid), m_grid(grid), m_rows(*grid.viewport())
    {
        m_rows.installEventFilter(this);
        connect(grid.verticalScrollBar(), &QScrollBar::valueChanged, this, [this] {
            if (m_rows.underMouse())
                m_rows.update();
        });
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Leave) {
            m_rows.update();
        } else if (event->type() == QEvent::MouseMove) {
            const int y = static_cast<QMouseEvent*>(event)->position().toPoint().y();
            if (m_grid.indexAt({0, std::exchange(m_y, y)}) != m_grid.indexAt({0, y}))
                m_rows.update();
        }
        return false;
    }

private:
    QTreeView& m_grid;
    QWidget& m_rows;  // the mouse also leaves them while the grid is being destroyed
    int m_y = -1;
};

}  // namespace

TNqStringGrid::TNqStringGrid(QWidget* parent)
    : QTreeView(parent),
      m_model(new TNqGridModel(*this)),
      m_header(new TNqStringGridHeader(*this)),
      m_cells(std::make_unique<TNqGridCells>(*this)),
      m_editing(new TNqGridEditing(*this)),
      m_hints(new TNqGridHints(*this)),
      m_dragAndDrop(new TNqGridDragAndDrop(*this))
{
    setModel(m_model);
    setHeader(m_header);
    m_header->setSortIndicatorShown(true);
    m_header->setSectionsClickable(true);
    setEditTriggers(DoubleClicked | SelectedClicked | EditKeyPressed | AnyKeyPressed);
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setHorizontalScrollMode(ScrollPerPixel);
    setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_Hover);
    new TLitRowWatcher(*this);
    setFrameShape(NoFrame);
    SetMultiSelect(true);
    SetColumns({{.stretches = true}});
    SetSortMark(-1, Qt::AscendingOrder);
    SetGridLineColors(*this);

    connect(m_header, &QHeaderView::sectionResized, this, [this](int column, int, int width) {
        if (m_isArranging)
            return;
        m_columns[column].width = width;
        m_columns[column].leastWidth = 0;
        m_columns[column].isResized = true;
        m_columns[column].isNarrowed = width < sizeHintForColumn(column);
        if (!m_columns[column].stretches)
            ArrangeColumns();
        emit ColumnResized(column);
    });
    connect(m_header, &QHeaderView::sectionClicked, this, [this](int column) {
        if (m_columns[column].sortKind) {
            SetSortMark(column, m_header->sortIndicatorOrder());
            Sort();
        } else {
            SetSortMark(m_sortColumn, m_sortOrder);  // Qt marks every column that is clicked
        }
        emit HeaderClicked(column);
    });
    connect(this, &QTreeView::expanded, this, &TNqStringGrid::NoteTurnedBranch);
    connect(this, &QTreeView::collapsed, this, &TNqStringGrid::NoteTurnedBranch);
}

TNqStringGrid::~TNqStringGrid()
{
    // Qt deletes these later, when there is nobody left to take their values.
    m_editing->Cancel();
    m_header->CancelFilter();
    setModel(nullptr);
}

void TNqStringGrid::SetColumns(const QList<TNqGridColumn>& columns)
{
    m_editing->Leave();
    m_header->CancelFilter();  // its column may be going
    const int count = int(columns.size());
    if (count > 0 && count < m_columns.size()) {
        // Focus and selection would go with their columns.
        const QSignalBlocker sameRows(selectionModel());
        const QList<TNqGridItem*> selected = SetOfSelected().values();
        if (currentIndex().column() >= count)
            selectionModel()->setCurrentIndex(currentIndex().siblingAtColumn(count - 1),
                                              QItemSelectionModel::NoUpdate);
        clearSelection();
        m_model->SetColumnCount(count);
        SetSelected(selected, true);
    } else {
        m_columns.resize(
            std::max<qsizetype>(m_columns.size(), count));  // the model asks for old and new ones
        m_model->SetColumnCount(count);
    }
    m_columns = columns;
    setHeaderHidden(
        std::ranges::all_of(columns, [](const auto& column) { return column.caption.isEmpty(); }));
    emit m_model->headerDataChanged(Qt::Horizontal, 0, count - 1);
    ArrangeColumns();
    updateGeometries();
    Refresh();
    if (FocusedColumn() < 0)
        SelectItem(nullptr);
}

void TNqStringGrid::SetColumn(int column, const TNqGridColumn& settings)
{
    QList<TNqGridColumn> columns = m_columns;
    columns[column] = settings;
    SetColumns(columns);
}

void TNqStringGrid::SetColumnFieldKind(int column, TNqFieldKind kind)
{
    TNqGridColumn settings = m_columns[column];
    settings.kind = kind;
    SetColumn(column, settings);
}

// A text that is cut has a hint.
int TNqStringGrid::LeastWidthOf(const TNqGridColumn& column) const
{
    if (column.stretches && !column.isResized && !isHeaderHidden())
        return std::min(column.width, Scaled(80));
    return column.leastWidth > 0 ? column.leastWidth : column.width;
}

void TNqStringGrid::ArrangeColumns()
{
    const QScopedValueRollback arranging(m_isArranging, true);
    int room = viewport()->width();
    int usual = 0;
    int least = 0;
    for (const TNqGridColumn& column : m_columns)
        if (column.isVisible) {
            usual += column.width;
            least += LeastWidthOf(column);
        }
    // Where they would have to be scrolled anyway, narrow columns are of no use.
    const bool areNarrow = usual > room && least <= room;
    const auto widthOf = [&](const TNqGridColumn& column) {
        return areNarrow ? LeastWidthOf(column) : column.width;
    };
    int stretched = -1;
    for (int i = 0; i < m_columns.size(); ++i) {
        const TNqGridColumn& column = m_columns[i];
        setColumnHidden(i, !column.isVisible);
        if (column.isVisible && column.stretches) {
            stretched = i;
        } else if (column.isVisible) {
            setColumnWidth(i, widthOf(column));
            room -= columnWidth(i);
        }
    }
    // Without a header nobody can widen the column, so that long texts want to be scrolled to.
    if (stretched >= 0)
        setColumnWidth(stretched, std::max({room, widthOf(m_columns[stretched]),
                                            isHeaderHidden() ? sizeHintForColumn(stretched) : 0}));
}

int TNqStringGrid::RowCount() const { return m_model->Root().ChildCount(); }

void TNqStringGrid::SetRowCount(int count)
{
    if (count < RowCount())
        m_editing->Leave();  // whoever takes the value may fill the grid anew
    if (count > RowCount())
        m_model->AddRows(m_model->Root(), count - RowCount());
    else if (count < RowCount())
        DeleteRows(m_model->Root(), count, RowCount() - count);
    Refresh();
}

TNqGridItem& TNqStringGrid::Row(int row) const
{
    if (row < 0 || row >= RowCount())
        throw std::out_of_range("Row index out of bounds");
    return m_model->Root().Child(row);
}

TNqGridItem& TNqStringGrid::AddItem(const QStringList& texts, TNqGridItem* parent)
{
    if (parent)
        BecomeTree();
    TNqGridItem& owner = parent ? *parent : m_model->Root();
    m_model->AddRows(owner, 1);
    TNqGridItem& item = owner.Child(owner.ChildCount() - 1);
    for (int column = 0; column < texts.size(); ++column)
        item.SetText(column, texts[column]);
    return item;
}

void TNqStringGrid::DeleteItem(TNqGridItem& item)
{
    if (OutlivesEditing(item))
        DeleteRows(item.Parent() ? *item.Parent() : m_model->Root(), item.Index(), 1);
}

void TNqStringGrid::DeleteChildren(TNqGridItem& item)
{
    if (OutlivesEditing(item) && item.ChildCount() > 0)
        DeleteRows(item, 0, item.ChildCount());
}

// Whoever takes the value of an edited cell may fill the grid anew.
bool TNqStringGrid::OutlivesEditing(const TNqGridItem& item)
{
    const QPersistentModelIndex index = m_model->IndexOf(item);
    m_editing->Leave();
    return index.isValid();
}

void TNqStringGrid::DeleteRows(TNqGridItem& parent, int first, int count)
{
    // Qt would hand on the focus to a row that nobody has selected.
    for (QModelIndex index = currentIndex(); index.isValid(); index = index.parent()) {
        const bool isInParent = index.parent() == m_model->IndexOf(parent);
        if (isInParent && index.row() >= first && index.row() < first + count) {
            selectionModel()->clearCurrentIndex();
            break;
        }
    }
    m_model->DeleteRows(parent, first, count);
}

QList<TNqGridItem*> TNqStringGrid::Items() const
{
    QList<TNqGridItem*> items;
    const std::function<void(const TNqGridItem&)> addChildren = [&](const TNqGridItem& parent) {
        for (int i = 0; i < parent.ChildCount(); ++i) {
            items += &parent.Child(i);
            addChildren(parent.Child(i));
        }
    };
    addChildren(m_model->Root());
    return items;
}

void TNqStringGrid::ShowOrHide(const TNqGridItem& item)
{
    const QModelIndex index = m_model->IndexOf(item);
    setRowHidden(index.row(), index.parent(), item.IsHidden() && m_isFiltered);
}

void TNqStringGrid::SetFilteredVisibility(bool isFiltered)
{
    m_isFiltered = isFiltered;
    for (const TNqGridItem* item : Items())
        if (item->IsHidden())
            ShowOrHide(*item);
}

void TNqStringGrid::Refresh()
{
    m_hasFailed = false;
    viewport()->update();
}

void TNqStringGrid::SetSortMark(int column, Qt::SortOrder order)
{
    m_sortColumn = column;
    m_sortOrder = order;
    m_header->setSortIndicator(column, order);
}

void TNqStringGrid::Sort()
{
    m_editing->Leave();
    if (m_sortColumn < 0 || m_sortColumn >= m_columns.size())
        return;
    m_model->Sort(m_sortColumn, m_sortOrder);
    if (GetSelectedItem())
        MakeVisible(*GetSelectedItem());
}

void TNqStringGrid::BecomeTree()
{
    setRootIsDecorated(true);
    setItemsExpandable(true);
}

void TNqStringGrid::UseTreeLook()
{
    m_hasTreeLook = true;
    viewport()->setBackgroundRole(QPalette::Window);
}

void TNqStringGrid::Expand(TNqGridItem& item, bool expand)
{
    if (!expand && !OutlivesEditing(item))
        return;
    setExpanded(m_model->IndexOf(item), expand);
    TellTurnedBranches(false);
}

// The owner may delete rows when he hears of it, and Qt still needs them: he is told when Qt is done.
void TNqStringGrid::NoteTurnedBranch(const QModelIndex& branch)
{
    m_turnedBranches += branch;
    QMetaObject::invokeMethod(
        this, [this] { TellTurnedBranches(false); }, Qt::QueuedConnection);
}

void TNqStringGrid::TellTurnedBranches(bool isByUser)
{
    const auto hidesFocus = [this](const QModelIndex& branch) {
        QModelIndex above = currentIndex().parent();
        while (above.isValid() && above != branch)
            above = above.parent();
        return above.isValid();
    };
    while (!m_turnedBranches.isEmpty()) {
        const QPersistentModelIndex branch = m_turnedBranches.takeFirst();
        const auto item = [&branch] { return TNqGridModel::ItemOf(branch); };  // none once it is deleted
        if (item() && isExpanded(branch)) {
            if (!item()->AreChildrenUnknown() || !OnChildrenNeeded)
                continue;
            try {
                OnChildrenNeeded(*item());
            } catch (...) {
                collapse(branch);  // so that its sign is there for another try
                throw;
            }
            if (item())
                item()->SetChildrenUnknown(false);
        } else if (isByUser && hidesFocus(branch) && !MayGoTo(branch)) {
            expand(branch);
        } else {
            if (hidesFocus(branch))
                SelectItem(item());
            if (item())
                emit Collapsed(*item());
        }
    }
}

bool TNqStringGrid::IsExpanded(const TNqGridItem& item) const { return isExpanded(m_model->IndexOf(item)); }

void TNqStringGrid::SetMultiSelect(bool isMultiSelect)
{
    setSelectionMode(isMultiSelect ? ExtendedSelection : SingleSelection);
}

int TNqStringGrid::GetSelectedRow() const
{
    const TNqGridItem* item = GetSelectedItem();
    return item && !item->Parent() ? item->Index() : -1;
}

void TNqStringGrid::SelectRow(int row) { SelectItem(&Row(row)); }

void TNqStringGrid::SelectNearestRow(int row)
{
    if (const int last = RowCount() - 1; last >= 0)
        SelectRow(std::clamp(row, 0, last));
}

void TNqStringGrid::GoOnBesideDeleted(int row)
{
    SelectNearestRow(row);
    setFocus();
}

TNqGridItem* TNqStringGrid::GetSelectedItem() const { return TNqGridModel::ItemOf(currentIndex()); }

void TNqStringGrid::SelectItem(TNqGridItem* item)
{
    // Else Qt would end the editing while it moves the focus, and go on with rows that are gone.
    if (item && item != GetSelectedItem() && !OutlivesEditing(*item))
        return;
    if (!item) {
        m_editing->Leave();
        clearSelection();
        selectionModel()->clearCurrentIndex();
        return;
    }
    setCurrentIndex(m_model->IndexOf(*item, FocusedColumn()));
    MakeVisible(*item);
}

int TNqStringGrid::FocusedColumn() const
{
    if (currentIndex().isValid() && !isColumnHidden(currentIndex().column()))
        return currentIndex().column();
    const int first = NextColumn(-1, 1);
    return first < m_columns.size() ? first : -1;
}

QSet<TNqGridItem*> TNqStringGrid::SetOfSelected() const
{
    QSet<TNqGridItem*> selected;
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row)
            selected += TNqGridModel::ItemOf(m_model->index(row, 0, range.parent()));
    selected.remove(nullptr);
    return selected;
}

QList<TNqGridItem*> TNqStringGrid::SelectedItems() const
{
    const QSet<TNqGridItem*> selected = SetOfSelected();
    QList<TNqGridItem*> items = Items();
    const auto isShown = [this](const TNqGridItem* item) {
        while (item && !(m_isFiltered && item->IsHidden()))
            item = item->Parent();
        return !item;
    };
    items.removeIf([&](TNqGridItem* item) { return !selected.contains(item) || !isShown(item); });
    return items;
}

bool TNqStringGrid::IsSelected(const TNqGridItem& item) const
{
    return selectionModel()->isSelected(m_model->IndexOf(item));
}

void TNqStringGrid::SetSelected(TNqGridItem& item, bool isSelected)
{
    const auto command = isSelected ? QItemSelectionModel::Select : QItemSelectionModel::Deselect;
    selectionModel()->select(m_model->IndexOf(item), command | QItemSelectionModel::Rows);
}

// Qt compares every new run of rows with every old one, so the selection is made anew from nothing.
void TNqStringGrid::SetSelected(const QList<TNqGridItem*>& items, bool isSelected)
{
    const QSet<TNqGridItem*> given(items.begin(), items.end());
    const QSet<TNqGridItem*> selected = isSelected ? SetOfSelected() + given : SetOfSelected() - given;
    const auto isIn = [&](const QModelIndex& row) { return selected.contains(TNqGridModel::ItemOf(row)); };
    QItemSelection runs;
    for (const TNqGridItem* item : selected) {
        const QModelIndex first = m_model->IndexOf(*item);
        if (isIn(first.siblingAtRow(first.row() - 1)))
            continue;
        int last = first.row();
        while (isIn(first.siblingAtRow(last + 1)))
            ++last;
        runs.select(first, first.sibling(last, m_model->columnCount() - 1));
    }
    clearSelection();
    selectionModel()->select(runs, QItemSelectionModel::Select);
}

// Without an event it is the program that selects: what keys the user holds down has nothing to do with it.
QItemSelectionModel::SelectionFlags TNqStringGrid::selectionCommand(const QModelIndex& index,
                                                                    const QEvent* event) const
{
    return event ? QTreeView::selectionCommand(index, event)
                 : QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows;
}

void TNqStringGrid::currentChanged(const QModelIndex& current, const QModelIndex& previous)
{
    QTreeView::currentChanged(current, previous);
    TellSelectionLater();
}

void TNqStringGrid::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected)
{
    QTreeView::selectionChanged(selected, deselected);
    TellSelectionLater();
}

// Qt changes the focused row and the selected ones one after the other, and paints no more than their cells.
void TNqStringGrid::TellSelectionLater()
{
    viewport()->update();
    if (std::exchange(m_isSelectionToTell, true))
        return;
    const auto tell = [this] {
        m_isSelectionToTell = false;
        emit SelectionChanged();
    };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

bool TNqStringGrid::IsGridItemInView(const TNqGridItem& item) const
{
    const QRect place = visualRect(m_model->IndexOf(item, FocusedColumn()));
    return place.isValid() && place.bottom() >= 0 && place.top() < viewport()->height();
}

void TNqStringGrid::MakeVisible(const TNqGridItem& item)
{
    scrollTo(m_model->IndexOf(item, FocusedColumn()));
}

// A table stays at the columns that the user has scrolled to.
void TNqStringGrid::scrollTo(const QModelIndex& index, ScrollHint hint)
{
    const int left = horizontalScrollBar()->value();
    QTreeView::scrollTo(index, hint);
    horizontalScrollBar()->setValue(left);
    if (index.isValid() && rootIsDecorated() && isHeaderHidden())
        ScrollToNode(*TNqGridModel::ItemOf(index));
}

// Sideways, and no further than needed: half the width tells enough of a long text, and the branches above it
// stay in view.
void TNqStringGrid::ScrollToNode(TNqGridItem& node)
{
    ArrangeColumns();
    updateGeometries();
    try {
        const int width = viewport()->width();
        const int leastForEnd = std::min(CellWidth(node, 0), IndentationOf(node) + width / 2) - width;
        const int mostForBeginning = IndentationOf(node) - indentation();
        QScrollBar& bar = *horizontalScrollBar();
        bar.setValue(std::min(std::max(bar.value(), leastForEnd), mostForBeginning));
    } catch (...) {
        TellFailureLater();
    }
}

void TNqStringGrid::changeEvent(QEvent* event)
{
    QTreeView::changeEvent(event);
    if (event->type() == QEvent::LanguageChange) {
        emit m_model->headerDataChanged(Qt::Horizontal, 0, int(m_columns.size()) - 1);
        Refresh();
    }
    if (event->type() == QEvent::FontChange)
        scheduleDelayedItemsLayout();
    if (event->type() == QEvent::PaletteChange)
        SetGridLineColors(*this);
}

void TNqStringGrid::resizeEvent(QResizeEvent* event)
{
    ArrangeColumns();
    QTreeView::resizeEvent(event);
}
