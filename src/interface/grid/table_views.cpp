#include "interface/grid/table_views.h"

#include "interface/style/canvas_text.h"

#include <QHeaderView>
#include <QPainter>
#include <QTableWidget>

namespace {

constexpr int sideMargin = 4;
constexpr int upperMargin = 2;

void GrowSection(QHeaderView& header, int section, int size)
{
    if (!header.isSectionHidden(section) && header.sectionSize(section) < size)
        header.resizeSection(section, size);
}

void GrowToCaptions(QHeaderView& header)
{
    for (int section = 0; section < header.count(); ++section)
        GrowSection(header, section, header.sectionSizeHint(section));
}

}  // namespace

void ClearAdvGrid(QTableWidget& grid)
{
    grid.setRowCount(0);
    grid.setRowCount(1);
}

int RealColumnIndex(const QTableView& grid, int index)
{
    const int count = grid.horizontalHeader()->count();
    for (int column = 0; column < count; ++column)
        if (!grid.isColumnHidden(column) && index-- == 0)
            return column;
    return 0;
}

void AutoSizeAdvGrid(QTableView& grid, bool withHeaders, const QSize& extra)
{
    QHeaderView& columns = *grid.horizontalHeader();
    QHeaderView& rows = *grid.verticalHeader();
    if (withHeaders) {
        GrowToCaptions(columns);
        GrowToCaptions(rows);
    }
    const QSize margins = extra + QSize(2 * sideMargin, 2 * upperMargin);
    for (int column = 0; column < columns.count(); ++column) {
        for (int row = 0; row < rows.count(); ++row) {
            const QString text = grid.model()->index(row, column).data().toString();
            if (text.isEmpty())
                continue;
            const QSize size = WideMultiLineTextExtent(grid.fontMetrics(), text) + margins;
            if (grid.columnSpan(row, column) == 1)
                GrowSection(columns, column, size.width());
            if (grid.rowSpan(row, column) == 1)
                GrowSection(rows, row, size.height());
        }
    }
}

void DrawAdvGridCell(const QTableView& grid, QPainter& painter, const QRect& place, const QModelIndex& cell,
                     const QString& text, Qt::Alignment alignment, const QPixmap& picture)
{
    const bool isPicked =
        grid.selectionBehavior() == QAbstractItemView::SelectRows && cell.row() == grid.currentIndex().row();
    const bool isInBand = grid.alternatingRowColors() && cell.row() % 2 == 1;
    const QPalette& palette = grid.palette();
    painter.fillRect(place, palette.brush(isPicked   ? QPalette::Highlight
                                          : isInBand ? QPalette::AlternateBase
                                                     : QPalette::Base));

    QRect inside = place.adjusted(sideMargin, upperMargin, -sideMargin, -upperMargin);
    if (!picture.isNull()) {
        const QSize size = picture.deviceIndependentSize().toSize();
        painter.drawPixmap(inside.left(), inside.top() + (inside.height() - size.height()) / 2, picture);
        inside.setLeft(inside.left() + size.width() + sideMargin);
    }
    painter.setPen(palette.color(isPicked ? QPalette::HighlightedText : QPalette::Text));
    WideDrawText(painter, EllipsizeLines(painter.fontMetrics(), text, inside.width()), inside,
                 int(alignment));
}

void DrawAdvGridCellText(const QTableView& grid, QPainter& painter, const QRect& place,
                         const QModelIndex& cell, Qt::Alignment alignment, const QPixmap& picture)
{
    DrawAdvGridCell(grid, painter, place, cell, cell.data().toString(), alignment, picture);
}
