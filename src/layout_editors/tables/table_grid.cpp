/*
 * Draws a table as a grid and reports the sizes that the user drags. The model keeps no copy but
 * reads the table at each request, and the delegate takes the whole cell from it to paint colour,
 * text and selection. ShowSizes turns the stored lengths into pixels; dragged sections go the
 * other way, as signals in the table's unit, and whoever receives them must store them. After
 * rows, columns or sizes have changed, Refresh has to be called so that the view learns of it.
 */
#include "layout_editors/tables/table_grid.h"

#include "foundation/text/numbers.h"
#include "interface/style/looks.h"
#include "layout_editors/tables/table_clipboard.h"
#include "layouts/stored_colors.h"
#include "pictures/mixed_strings.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace {

// A length of 100 takes 50 pixels, and 50 dragged pixels give 100 again. An odd length such as 75
// does not survive the way back: 37.5 is rounded, which gives 74 or 76.
constexpr int tenthsPerPixel = 2;
constexpr double pixelsPerPoint = 1.235;

TMixedStringStyle StyleOf(const TPrintTableObjectCell& cell)
{
    // The sign of the size is dropped before scaling and a minus put in front afterwards: 10 and
    // -10 both become 12.35, rounded to 12, and are handed on as -12. The character width is
    // scaled like the lengths but not rounded, so 5 gives 2.5.
    const TConfigFont font = cell.Font.PrintFont();
    return {.fontName = font.name,
            .fontHeight = -double(RoundToNearest(std::abs(font.size) * pixelsPerPoint)),
            .bold = bool(font.style & TConfigFont::Bold),
            .italic = bool(font.style & TConfigFont::Italic),
            .strikeOut = bool(font.style & TConfigFont::StrikeOut),
            .underline = bool(font.style & TConfigFont::Underline),
            .color = ColorFromStoredName(font.color),
            .angle = cell.GetRotation(),
            .charWidth = double(cell.GetPlacement()) / tenthsPerPixel,
            .wordWrap = cell.WordWrap.Value,
            .lineSpacing = cell.Font.RowHeight,
            .lineAlign = cell.Align.GetHorzAlign(),
            .hAlign = cell.Align.GetHorzAlign(),
            .vAlign = cell.Align.GetVertAlign()};
}

}  // namespace

// As nothing is cached, a changed text or colour shows at the next repaint. A changed number of
// rows or columns needs Reset.
class TTableGrid::TModel : public QAbstractTableModel
{
public:
    explicit TModel(TTableGrid& grid) : QAbstractTableModel(&grid), m_table(grid.m_table) {}

    void Reset()
    {
        // Nothing happens between the two calls because the table has been changed before. They
        // make the view ask for everything anew and drop its selection and current cell.
        beginResetModel();
        endResetModel();
    }

    int rowCount(const QModelIndex& parent = {}) const override
    {
        // A table has no levels, so a cell has no children.
        return parent.isValid() ? 0 : GetTableRowCount(m_table);
    }
    int columnCount(const QModelIndex& parent = {}) const override
    {
        return parent.isValid() ? 0 : m_table.GetColumnCount();
    }

    const TPrintTableObjectCell& CellAt(const QModelIndex& index) const
    {
        return GetTableRow(m_table, index.row()).GetCell(index.column());
    }

    QVariant data(const QModelIndex& index, int role) const override
    {
        // Only the text is given out this way. Font, colours and alignment are read from the cell
        // by the delegate.
        return role == Qt::DisplayRole ? CellAt(index).Text.GetDisplayText() : QVariant();
    }

    // "F" stands at rows that have a filter. Those of the header are darker.
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override
    {
        // Columns have no caption, and a section beyond the last row is answered before the table
        // is asked for it.
        if (orientation == Qt::Horizontal || section >= rowCount())
            return role == Qt::DisplayRole ? QString() : QVariant();
        if (role == Qt::BackgroundRole)
            return QPalette().brush(section < m_table.Headers.GetRowCount() ? QPalette::Mid : QPalette::Base);
        if (role == Qt::DisplayRole)
            return GetTableRow(m_table, section).RowFilter.Items.empty() ? QString() : QString("F");
        return {};
    }

private:
    TPrintTableObject& m_table;
};

// Its sections have the colours that the model gives them.
class TTableGrid::TRowHeader : public QHeaderView
{
public:
    // QTableView makes its own headers clickable, but one that is put in by hand is not. Without
    // this, a click would not select the row.
    TRowHeader() : QHeaderView(Qt::Vertical) { setSectionsClickable(true); }

protected:
    void initStyleOptionForIndex(QStyleOptionHeader* option, int row) const override
    {
        // Must run first: it puts the model's background into the button colour, which is then
        // copied to the base colour for styles that fill sections with that one.
        QHeaderView::initStyleOptionForIndex(option, row);
        option->palette.setBrush(QPalette::Base, option->palette.button());
    }
};

// The cells stand for paper, so they are white in a dark palette too.
class TTableGrid::TDelegate : public QStyledItemDelegate
{
public:
    explicit TDelegate(TTableGrid& grid) : QStyledItemDelegate(&grid), m_model(*grid.m_model) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        const TPrintTableObjectCell& cell = m_model.CellAt(index);
        painter->fillRect(option.rect,
                          cell.BackColor.Transparent ? Qt::white : ColorFromStored(cell.BackColor.Color));
        DrawMixedStringRect(*painter, option.rect.adjusted(1, 1, -1, -1), index.data().toString(),
                            StyleOf(cell), QRectF(option.rect));
        if (!(option.state & QStyle::State_Selected))
            return;
        // Drawn last, over the text, as a frame instead of a filling, so the cell's own colour
        // stays visible. The pen is 2 wide and runs 1 pixel inside the edge, which keeps it within
        // the cell.
        painter->setPen(QPen(option.palette.color(QPalette::Highlight), 2));
        painter->drawRect(option.rect.adjusted(1, 1, -1, -1));
    }

private:
    const TModel& m_model;
};

// The model takes the table from the grid, so m_table has to be initialised before m_model.
TTableGrid::TTableGrid(TPrintTableObject& table) : m_table(table), m_model(new TModel(*this))
{
    // Replaces the standard header before anything is set on it or connected to it.
    setVerticalHeader(new TRowHeader);
    setModel(m_model);
    setItemDelegate(new TDelegate(*this));
    setSelectionMode(ContiguousSelection);
    setFrameShape(NoFrame);
    setHorizontalScrollMode(ScrollPerPixel);
    setVerticalScrollMode(ScrollPerPixel);
    verticalHeader()->setFixedWidth(Scaled(Measure::Row));
    horizontalHeader()->setFixedHeight(Scaled(Measure::ColumnHeader));
    for (QHeaderView* header : {horizontalHeader(), verticalHeader()}) {
        // Lets sections be dragged down to 4 pixels, which is a length of 8.
        header->setMinimumSectionSize(4);
        header->setSectionResizeMode(QHeaderView::Interactive);
        // A stretched last section would show the free space instead of its stored size.
        header->setStretchLastSection(false);
    }
    connect(verticalHeader(), &QHeaderView::sectionResized, this, [this](int row, int, int size) {
        if (!m_isUpdating)
            emit RowResized(row, size * tenthsPerPixel);
    });
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, [this](int column, int, int size) {
        if (!m_isUpdating)
            emit ColumnResized(column, size * tenthsPerPixel);
    });
    ShowSizes();
}

void TTableGrid::Refresh()
{
    m_model->Reset();
    // Follows the reset, since the sections of new rows and columns must exist before they can be
    // resized.
    ShowSizes();
}

void TTableGrid::ShowSizes()
{
    // resizeSection raises the same signal as dragging. Without the flag, showing a table would
    // report every changed section, and the rounded sizes would replace the stored ones.
    m_isUpdating = true;
    const auto pixels = [](double length) { return RoundToNearest(length / tenthsPerPixel); };
    for (int row = 0; row < m_model->rowCount(); ++row)
        verticalHeader()->resizeSection(row, pixels(GetTableRow(m_table, row).Height.Value));
    for (int column = 0; column < m_model->columnCount(); ++column)
        horizontalHeader()->resizeSection(column, pixels(m_table.GetColumnAttributes(column).width));
    m_isUpdating = false;
}

// Needs at least one row and one column, or the upper limits would be -1, below the lower ones.
// Negative numbers lead to the first row or column.
void TTableGrid::SelectCell(int row, int column)
{
    setCurrentIndex(m_model->index(std::clamp(row, 0, m_model->rowCount() - 1),
                                   std::clamp(column, 0, m_model->columnCount() - 1)));
}

QList<QPoint> TTableGrid::SelectedCells() const
{
    QList<QPoint> cells;
    for (const QModelIndex& index : selectionModel()->selectedIndexes())
        cells += {index.column(), index.row()};
    // Qt promises no order for the selected cells, so they are sorted by row and then by column.
    std::ranges::sort(cells, {}, [](const QPoint& cell) { return std::pair(cell.y(), cell.x()); });
    return cells;
}

void TTableGrid::mousePressEvent(QMouseEvent* event)
{
    // Started before the press is handled, so the holding time counts from the press itself.
    m_pressed.start();
    QTableView::mousePressEvent(event);
}

// A click selects one cell even when the hand moves a little; who wants several holds the button down.
void TTableGrid::mouseMoveEvent(QMouseEvent* event)
{
    // In milliseconds. Moves with the left button down are dropped until then and extend the
    // selection afterwards. Moves without that button pass at once.
    constexpr int holdTime = 500;
    if (!(event->buttons() & Qt::LeftButton) || m_pressed.hasExpired(holdTime))
        QTableView::mouseMoveEvent(event);
}
