/*
 * Shows Qt a tree of TNqGridItem, in which the root stands for the invalid index and is not handed
 * out as a row. An index carries the address of its item, and the item knows its own place in
 * m_index, so neither direction needs a search. Hence rows may be added, removed or sorted only
 * here, between the signals that Qt expects, with m_index put right before the last of them. The
 * setters of an item store the value and then tell the grid to paint, lay out or hide.
 */
#include "interface/grid/grid_model.h"

#include "foundation/text/html_text.h"
#include "foundation/text/translation.h"
#include "interface/grid/grid_cells.h"
#include "interface/grid/grid_drag_and_drop.h"

namespace {

// Compares the rows below one parent. What the grid's owner has to say comes first.
class TRowSorter : public TSortObject
{
public:
    using TRows = std::vector<std::unique_ptr<TNqGridItem>>;

    TRowSorter(TNqStringGrid& grid, TRows& rows, int column, Qt::SortOrder order)
        : m_grid(grid),
          m_rows(rows),
          m_column(column),
          m_order(order)
    {
        const TSortKind kind = grid.Columns()[column].sortKind.value_or(TSortKind::Natural);
        // Each text is fetched and prepared once, not at every comparison, and the place is noted
        // while the rows still have their old numbers.
        m_values.reserve(rows.size());
        for (const auto& row : rows)
            m_values.push_back({TSortValue(HtmlToCellText(grid.TextOf(*row, column)), kind), row->Index()});
    }

protected:
    int Count() const override { return int(m_rows.size()); }

    int Compare(int a, int b) const override
    {
        int order = 0;
        // The owner's answer is used as it is and has to allow for the order itself; only the
        // comparison of texts is turned round.
        if (m_grid.OnCompareItemsEx)
            order = m_grid.OnCompareItemsEx(*m_rows[size_t(a)], *m_rows[size_t(b)], m_column, m_order);
        if (order == 0)
            order = m_values[size_t(a)].text.Compare(m_values[size_t(b)].text) *
                    (m_order == Qt::AscendingOrder ? 1 : -1);
        // Equal rows keep their former order in both directions: places 2 and 5 give -3, so the
        // first stays ahead.
        return order != 0 ? order : m_values[size_t(a)].place - m_values[size_t(b)].place;
    }

    void Swap(int a, int b) override
    {
        std::swap(m_rows[size_t(a)], m_rows[size_t(b)]);
        std::swap(m_values[size_t(a)], m_values[size_t(b)]);
    }

private:
    struct TValue
    {
        TSortValue text;
        int place;  // before the sort
    };

    TNqStringGrid& m_grid;
    TRows& m_rows;
    int m_column;
    Qt::SortOrder m_order;
    std::vector<TValue> m_values;
};

}  // namespace

TNqGridModel::TNqGridModel(TNqStringGrid& grid) : QAbstractItemModel(&grid), m_grid(grid), m_root(*this) {}

TNqGridItem* TNqGridModel::ItemOf(const QModelIndex& index)
{
    return static_cast<TNqGridItem*>(index.internalPointer());
}

QModelIndex TNqGridModel::IndexOf(const TNqGridItem& item, int column) const
{
    return &item == &m_root ? QModelIndex() : createIndex(item.m_index, column, &item);
}

TNqGridItem& TNqGridModel::ItemOrRoot(const QModelIndex& index) const
{
    return index.isValid() ? *ItemOf(index) : const_cast<TNqGridItem&>(m_root);
}

void TNqGridModel::SetColumnCount(int count)
{
    if (count > m_columnCount) {
        beginInsertColumns({}, m_columnCount, count - 1);
        m_columnCount = count;
        endInsertColumns();
    } else if (count < m_columnCount) {
        // Qt would keep these cells in the rows of a branch. They can't move to a column that stays: of two
        // that name one cell, Qt loses track, and one outlives its row.
        for (const QModelIndex& cell : persistentIndexList())
            if (cell.column() >= count)
                changePersistentIndex(cell, {});
        beginRemoveColumns({}, count, m_columnCount - 1);
        m_columnCount = count;
        endRemoveColumns();
    }
}

void TNqGridModel::AddRows(TNqGridItem& parent, int count)
{
    const int first = parent.ChildCount();
    // The count must be at least 1, as Qt wants the last row not to lie before the first. Three
    // rows added to two are announced as 2 to 4.
    beginInsertRows(IndexOf(parent), first, first + count - 1);
    for (int i = first; i < first + count; ++i) {
        parent.m_children.emplace_back(new TNqGridItem(*this));
        parent.m_children.back()->m_parent = &parent;
        parent.m_children.back()->m_index = i;
    }
    endInsertRows();
}

void TNqGridModel::DeleteRows(TNqGridItem& parent, int first, int count)
{
    beginRemoveRows(IndexOf(parent), first, first + count - 1);
    const auto begin = parent.m_children.begin() + first;
    parent.m_children.erase(begin, begin + count);
    // Must precede endRemoveRows, at which views may ask for indexes again. When 1 and 2 of five
    // rows go, the old 3 and 4 become 1 and 2.
    Renumber(parent);
    endRemoveRows();
}

void TNqGridModel::Renumber(TNqGridItem& parent)
{
    for (int i = 0; i < parent.ChildCount(); ++i)
        parent.Child(i).m_index = i;
}

void TNqGridModel::Sort(int column, Qt::SortOrder order)
{
    emit layoutAboutToBeChanged({}, VerticalSortHint);
    // The list is read after the first signal, as views may add persistent indexes while they
    // handle it. The guard sends layoutChanged even when a comparison throws, so that views are
    // not left waiting. An old index still holds its item's address, and m_index gives the new
    // row.
    const auto tellNewPlaces = qScopeGuard([this, before = persistentIndexList()] {
        QModelIndexList after;
        for (const QModelIndex& index : before)
            after += IndexOf(*ItemOf(index), index.column());
        changePersistentIndexList(before, after);
        emit layoutChanged({}, VerticalSortHint);
    });
    SortChildren(m_root, column, order);
}

void TNqGridModel::SortChildren(TNqGridItem& parent, int column, Qt::SortOrder order)
{
    const auto renumber = qScopeGuard([&] { Renumber(parent); });  // also when a callback fails
    TRowSorter(m_grid, parent.m_children, column, order).Sort();
    for (const auto& child : parent.m_children)
        SortChildren(*child, column, order);
}

QModelIndex TNqGridModel::index(int row, int column, const QModelIndex& parent) const
{
    const TNqGridItem& item = ItemOrRoot(parent);
    const bool exists = row >= 0 && row < item.ChildCount() && column >= 0 && column < m_columnCount;
    return exists ? createIndex(row, column, &item.Child(row)) : QModelIndex();
}

QModelIndex TNqGridModel::parent(const QModelIndex& index) const
{
    // A valid index never stands for the root, so m_parent is set; for a row of the first level it
    // is the root, which gives an invalid index.
    return index.isValid() ? IndexOf(*ItemOf(index)->m_parent) : QModelIndex();
}

int TNqGridModel::rowCount(const QModelIndex& parent) const { return ItemOrRoot(parent).ChildCount(); }

bool TNqGridModel::hasChildren(const QModelIndex& parent) const
{
    const TNqGridItem& item = ItemOrRoot(parent);
    // Lets the row be expanded while rowCount is still 0.
    return item.ChildCount() > 0 || item.AreChildrenUnknown();
}

Qt::ItemFlags TNqGridModel::flags(const QModelIndex& index) const
{
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    flags.setFlag(Qt::ItemIsEditable, index.isValid() && m_grid.Columns()[index.column()].isEditable);
    flags.setFlag(Qt::ItemIsDragEnabled, bool(m_grid.m_dragAndDrop->OnStartDrag));
    return flags;
}

// Only for screen readers and row heights: the grid paints its cells itself.
QVariant TNqGridModel::data(const QModelIndex& index, int role) const
{
    if (role == Qt::SizeHintRole)
        return QSize(0, m_grid.m_cells->RowHeight(ItemOf(index)->LineCount()));
    try {
        if (role == Qt::DisplayRole)
            return HtmlToCellText(m_grid.TextOf(*ItemOf(index), index.column()));
    } catch (...) {
        // The exception must not pass through Qt; the cell's text is then empty.
        m_grid.TellFailureLater();
    }
    return {};
}

QVariant TNqGridModel::headerData(int section, Qt::Orientation, int role) const
{
    return role == Qt::DisplayRole ? TranslateText(m_grid.Columns()[section].caption) : QVariant();
}

TNqGridItem* TNqGridItem::Parent() const { return m_parent == &m_model.Root() ? nullptr : m_parent; }

void TNqGridItem::SetText(int column, const QString& text)
{
    // Grows but never shrinks: column 3 set in a row with one text makes four, the two between
    // being empty.
    m_texts.resize(std::max<qsizetype>(m_texts.size(), column + 1));
    m_texts[column] = text;
    m_model.m_grid.Refresh();
}

void TNqGridItem::SetLineCount(int count)
{
    m_lineCount = std::max(1, count);
    // The layout runs later and once for several changes, so a loop over many rows costs one.
    m_model.m_grid.scheduleDelayedItemsLayout();
}

void TNqGridItem::SetHidden(bool hidden)
{
    m_isHidden = hidden;
    m_model.m_grid.ShowOrHide(*this);
}

void TNqGridItem::SetChildrenUnknown(bool unknown)
{
    m_areChildrenUnknown = unknown;
    m_model.m_grid.BecomeTree();
    m_model.m_grid.scheduleDelayedItemsLayout();
}
