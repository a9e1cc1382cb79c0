// TNqStringGrid: its rows on the screen, what lies under the mouse, and the hints there.
#include "interface/flyer.h"
#include "interface/grid_cells.h"
#include "interface/grid_model.h"

#include <QPainter>

Qt::Alignment TNqGridColumn::AlignmentOfTexts() const
{
    // An alignment set for the column goes before that of its kind.
    if (alignment)
        return alignment;
    return kind == TNqFieldKind::Boolean  ? Qt::AlignHCenter
           : kind == TNqFieldKind::Number ? Qt::AlignRight
                                          : Qt::AlignLeft;
}

void TNqStringGrid::SetOnHtmlImageNeeded(THtmlRenderer::TPictureSource pictures)
{
    // The hint gets a copy first, because the next line moves the source away.
    m_hint->SetOnHtmlImageNeeded(pictures);
    m_cells->Renderer().SetPictureSource(std::move(pictures));
    Refresh();
}

// Callbacks are asked while Qt paints, where nothing may be thrown, and at every move of the mouse. The
// failure is told once: what is asked again would fail again.
void TNqStringGrid::TellFailureLater() const
{
    if (std::exchange(m_hasFailed, true))
        return;
    // Keeps the exception alive beyond the catch block, so this must be called from inside one. It
    // is thrown again from the event loop, when the painting is over.
    const auto tell = [failure = std::current_exception()] { std::rethrow_exception(failure); };
    QMetaObject::invokeMethod(qApp, tell, Qt::QueuedConnection);
}

QString TNqStringGrid::TextOf(TNqGridItem& item, int column) const
{
    return OnTextNeeded ? OnTextNeeded(item, column) : item.GetText(column);
}

int TNqStringGrid::IndentationOf(const TNqGridItem& item) const
{
    // Decorated roots have an expand button, which takes a level of its own: a child of such a
    // root is indented by two levels, 40 pixels if one is 20.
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
    const QPoint mouse = viewport()->mapFromGlobal(QCursor::pos());
    // Only the height of the mouse counts, so the whole row is hot and not just one cell.
    const bool isHot = viewport()->underMouse() && mouse.y() >= row.top() && mouse.y() <= row.bottom();
    const bool isSelected = IsSelected(item);
    for (int column = 0; column < m_columns.size(); ++column) {
        QRect place(columnViewportPosition(column), row.top(), columnWidth(column), row.height());
        if (place.width() == 0 || !place.intersects(viewport()->rect()))
            continue;
        // The branches share the first column with its cell, which begins to the right of them.
        if (const int branches = column == 0 ? IndentationOf(item) : 0; branches > 0) {
            drawBranches(painter, {place.left(), place.top(), branches, place.height()}, index);
            place.setLeft(place.left() + branches);
        }
        // Caught for each cell, so that a failing callback spoils one cell and the rest of the row
        // is still painted.
        try {
            m_cells->Paint(*painter, place, item, column, isSelected, isHot);
        } catch (...) {
            TellFailureLater();
        }
        // Drawn after the cell, whose background would cover them. Right and bottom edges are
        // enough, as the neighbours bring the other two.
        if (!rootIsDecorated() && LineColor.isValid()) {
            painter->setPen(LineColor);
            painter->drawLine(place.topRight(), place.bottomRight());
            painter->drawLine(place.bottomLeft(), place.bottomRight());
        }
    }
    if (&item == GetSelectedItem() && hasFocus())
        PaintFocus(*painter, row);
}

// Around the cell that can be edited, else around the row, unless that is the selected one.
void TNqStringGrid::PaintFocus(QPainter& painter, const QRect& row) const
{
    const bool isEditable = m_columns[FocusedColumn()].isEditable;
    const QItemSelection selection = selectionModel()->selection();
    const bool isSelected = selection.contains(currentIndex());
    // A single selected row shows by its colour where the focus is. The selection consists of
    // ranges, so one range may still hold many rows and its height has to be checked too.
    if (!isEditable && isSelected && selection.size() == 1 && selection[0].height() == 1)
        return;
    const QRect frame = isEditable ? visualRect(currentIndex()) : row;
    painter.setPen(palette().color(isSelected ? QPalette::HighlightedText : QPalette::Text));
    // drawRect reaches one pixel beyond the width. In a cell from 0 to 99 the frame runs from 1 to
    // 97 and stays clear of the grid line at 99.
    painter.drawRect(frame.adjusted(1, 1, -3, -3));
}

void TNqStringGrid::paintEvent(QPaintEvent* event)
{
    // Has to be done before the rows are painted, since they take their places from the columns.
    if (isHeaderHidden())  // then the width follows the texts that are on screen now
        ArrangeColumns();
    QTreeView::paintEvent(event);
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
        // The row and column are known even if the content of the cell can't be asked for, so a
        // click still finds its row.
        return {.item = &item, .column = index.column()};
    }
}

int TNqStringGrid::CellWidth(TNqGridItem& item, int column) const
{
    // The indentation is counted in because the width of the first column includes the branches.
    return m_cells->WidthOf(item, column) + (column == 0 ? IndentationOf(item) : 0);
}

// Of the rows that are on screen.
int TNqStringGrid::sizeHintForColumn(int column) const
{
    int width = 0;
    try {
        // Stops at the lower edge or after the last row, so the effort depends on the height of
        // the view and not on the number of rows. After a failure the widest cell so far counts.
        for (QModelIndex row = indexAt({0, 0}); row.isValid() && visualRect(row).top() < viewport()->height();
             row = indexBelow(row))
            width = std::max(width, CellWidth(*TNqGridModel::ItemOf(row), column));
    } catch (...) {
        TellFailureLater();
    }
    return width;
}

void TNqStringGrid::SetCellHints(bool isOn)
{
    m_hasCellHints = isOn;
    m_hint->hide();
}

T2DStringArray TNqStringGrid::HintOf(const TNqGridSpot& spot) const
{
    T2DStringArray hint;
    if (!spot.item || !m_hasCellHints)
        return hint;
    try {
        if (OnCellHint)
            hint = OnCellHint(spot);
        // Used when the callback is not set or has nothing to say. A cell that needs 130 pixels in
        // a column of 100 shows its whole text; one that fits gets no hint.
        if (hint.RowCount() == 0 && CellWidth(*spot.item, spot.column) > columnWidth(spot.column))
            hint.AddRow({TextOf(*spot.item, spot.column)});
    } catch (...) {
        TellFailureLater();
    }
    return hint;
}

// It stays where it is as long as it says the same.
void TNqStringGrid::ShowHint(const QPoint& point)
{
    const T2DStringArray hint = HintOf(SpotAt(point));
    // A hidden hint is built again even if its text is the same, otherwise it would not come back.
    if (m_hint->isVisible() && hint.Equals(m_shownHint))
        return;
    m_shownHint = hint;
    m_hint->Clear();
    for (int row = 0; row < hint.RowCount(); ++row)
        for (int column = 0; column < hint.ColCount(); ++column)
            m_hint->SetCell(column, row, hint.GetCell(column, row));
    // Moved down from the mouse, so that the hint doesn't cover the place it speaks of.
    m_hint->move(viewport()->mapToGlobal(point + QPoint(0, m_cells->RowHeight(1))));
    m_hint->ShowFlyer(hint.RowCount() > 0);
}

bool TNqStringGrid::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::ToolTip) {
        ShowHint(static_cast<QHelpEvent*>(event)->pos());
        // Handled here, so that QTreeView doesn't show a tool tip of its own as well.
        return true;
    }
    // After either one the hint may no longer fit what is under the mouse. The event still goes on
    // to QTreeView, which needs the wheel to scroll.
    if (event->type() == QEvent::Leave || event->type() == QEvent::Wheel)
        m_hint->hide();
    return QTreeView::viewportEvent(event);
}
