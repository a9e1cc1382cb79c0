// TNqStringGrid: its rows on the screen, and what lies under the mouse.
#include "foundation/text/numbers.h"
#include "interface/forms/flyer.h"
#include "interface/grid/grid_cells.h"
#include "interface/grid/grid_drag_and_drop.h"
#include "interface/grid/grid_hints.h"
#include "interface/grid/grid_model.h"
#include "interface/grid/grid_texts.h"
#include "interface/style/looks.h"
#include "interface/style/shapes.h"

#include <QScrollBar>
#include <algorithm>

Qt::Alignment TNqGridColumn::AlignmentOfTexts() const
{
    if (alignment)
        return alignment;
    return kind == TNqFieldKind::Boolean  ? Qt::AlignHCenter
           : kind == TNqFieldKind::Number ? Qt::AlignRight
                                          : Qt::AlignLeft;
}

void TNqStringGrid::SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures)
{
    m_hints->Flyer().SetOnHtmlImageNeeded(pictures);
    m_cells->Renderer().SetPictureSource(std::move(pictures));
    Refresh();
}

// Callbacks are asked while Qt paints, where nothing may be thrown, and at every move of the mouse. The
// failure is told once: what is asked again would fail again.
void TNqStringGrid::TellFailureLater() const
{
    if (std::exchange(m_hasFailed, true))
        return;
    const auto tell = [failure = std::current_exception()] { std::rethrow_exception(failure); };
    QMetaObject::invokeMethod(qApp, tell, Qt::QueuedConnection);
}

QString TNqStringGrid::TextOf(TNqGridItem& item, int column) const
{
    return OnTextNeeded ? OnTextNeeded(item, column) : item.GetText(column);
}

int TNqStringGrid::IndentationOf(const TNqGridItem& item) const
{
    int levels = rootIsDecorated() ? 1 : 0;
    for (const TNqGridItem* parent = item.Parent(); parent; parent = parent->Parent())
        ++levels;
    return levels * indentation();
}

void TNqStringGrid::drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                            const QModelIndex& index) const
{
    TNqGridItem& item = *TNqGridModel::ItemOf(index);
    const QRect row = option.rect;
    const bool isHot = m_paintedMouseY >= row.top() && m_paintedMouseY <= row.bottom();
    const bool isSelected = IsSelected(item);
    m_cells->PaintGround(*painter, row, isSelected, isHot);
    for (int column = 0; column < m_columns.size(); ++column) {
        QRect place(columnViewportPosition(column), row.top(), columnWidth(column), row.height());
        if (place.width() == 0 || !place.intersects(viewport()->rect()))
            continue;
        // A text that goes on beyond the edge says so, unless a scroll bar does.
        if (isHeaderHidden() && m_columns[column].stretches && horizontalScrollBar()->isHidden())
            place.setRight(std::min(place.right(), viewport()->rect().right()));
        if (column == 0)
            place.setLeft(place.left() + IndentationOf(item));
        if (column == 0 && option.state & QStyle::State_Children)
            PaintChevron(
                *painter,
                {place.left() + Scaled(8) - indentation(), row.top(), indentation(), m_cells->RowHeight(1)},
                option.state & QStyle::State_Open ? Qt::DownArrow : Qt::RightArrow,
                m_cells->ColorOfIcons(isSelected));
        try {
            m_cells->Paint(*painter, place, item, column, isSelected, isHot);
        } catch (...) {
            TellFailureLater();
        }
    }
    if (!m_hasTreeLook && !isSelected && LineColor.isValid())
        painter->fillRect(row.left(), row.bottom(), row.width(), 1, LineColor);
    if (&item == m_dragAndDrop->Target())
        m_cells->PaintBorder(*painter, m_cells->FaceOf(row), isSelected);
    else if (&item == GetSelectedItem() && hasFocus())
        PaintFocus(*painter, row);
}

// Around the cell that can be edited, else around the row.
void TNqStringGrid::PaintFocus(QPainter& painter, const QRect& row) const
{
    const bool isEditable = m_columns.value(FocusedColumn()).isEditable;
    m_cells->PaintBorder(painter, isEditable ? visualRect(currentIndex()) : m_cells->FaceOf(row),
                         IsSelected(*GetSelectedItem()));
}

void TNqStringGrid::paintEvent(QPaintEvent* event)
{
    if (isHeaderHidden())  // then the width follows the texts that are on screen now
        ArrangeColumns();
    // Once for all rows: it is a question to the display, which may be far away.
    m_paintedMouseY = viewport()->underMouse() ? viewport()->mapFromGlobal(QCursor::pos()).y() : INT_MIN;
    QTreeView::paintEvent(event);
    if (!GetSelectedItem())
        PaintFocusOfArea(*this, *viewport());
}

void TNqStringGrid::scrollContentsBy(int dx, int dy)
{
    QTreeView::scrollContentsBy(dx, dy);
    // What stands at the edge has moved with the rows: cut texts, or the border of the focus.
    if (dx != 0 || !GetSelectedItem())
        viewport()->update();
}

TNqGridSpot TNqStringGrid::SpotAt(const QPoint& point) const
{
    const QModelIndex index = indexAt(point);
    if (!index.isValid())
        return {};
    TNqGridItem& item = *TNqGridModel::ItemOf(index);
    try {
        return m_cells->SpotAt(point, visualRect(index), item, index.column());
    } catch (...) {
        TellFailureLater();
        return {.item = &item, .column = index.column()};
    }
}

int TNqStringGrid::CellWidth(TNqGridItem& item, int column) const
{
    return m_cells->WidthOf(item, column) + (column == 0 ? IndentationOf(item) : 0);
}

void TNqStringGrid::ShowWholeNumbers()
{
    for (int column = 0; column < m_columns.size(); ++column) {
        TNqGridColumn& settings = m_columns[column];
        if (settings.kind != TNqFieldKind::Number || !settings.isVisible || settings.isNarrowed)
            continue;
        qsizetype longest = 0;
        qsizetype longestNumber = 0;
        int least = header()->sectionSizeHint(column);
        for (int row = 0; row < RowCount(); ++row) {
            const QString text = GetCellText(*this, Row(row), column, true);
            const bool isNumber = text.size() > longestNumber && HasDigit(text);
            if (!isNumber && text.size() <= longest)
                continue;
            const int width = CellWidth(Row(row), column);
            least = std::max(least, width);
            longest = std::max(longest, text.size());
            if (isNumber) {
                longestNumber = text.size();
                settings.width = std::max(settings.width, width);
            }
        }
        settings.leastWidth = settings.isResized ? 0 : std::min(least, settings.width);
    }
    ArrangeColumns();
}

// The width that the rows on screen need. A row behind the horizontal scroll bar counts, too: else the bar
// would go with the row that needs it, and come again with it, without end.
int TNqStringGrid::sizeHintForColumn(int column) const
{
    const int height = maximumViewportSize().height();
    int width = 0;
    try {
        for (QModelIndex row = indexAt({0, 0}); row.isValid() && visualRect(row).top() < height;
             row = indexBelow(row))
            width = std::max(width, CellWidth(*TNqGridModel::ItemOf(row), column));
    } catch (...) {
        TellFailureLater();
    }
    return width;
}
