#include "interface/grid/grid_tools.h"

#include "interface/forms/control_tools.h"
#include "interface/style/shapes.h"

#include <QApplication>

int GetRowHeightForFont(const QFont& font) { return qRound(GetFontHeight(font) * 1.5); }

void ScaleGridToScreen(TNqStringGrid& grid)
{
    QList<TNqGridColumn> columns = grid.Columns();
    for (TNqGridColumn& column : columns)
        column.width = qRound(column.width * grid.logicalDpiX() / 96.0);
    grid.SetColumns(columns);
}

void SetGridLineColors(TNqStringGrid& grid) { grid.LineColor = grid.palette().color(QPalette::Window); }

void SetGridRowMultiline(TNqStringGrid& grid, int row, int lineCount)
{
    if (row >= 0 && row < grid.RowCount())
        grid.Row(row).SetLineCount(lineCount);
}

bool IsGridRowInView(const TNqStringGrid& grid, int row)
{
    return row >= 0 && row < grid.RowCount() && grid.IsGridItemInView(grid.Row(row));
}

int CheckBoxSize() { return QApplication::style()->pixelMetric(QStyle::PM_IndicatorWidth); }

void DrawCheckBox(bool isChecked, QPainter& painter, const QRect& place)
{
    QRect box(0, 0, CheckBoxSize(), CheckBoxSize());
    box.moveCenter(place.center());
    PaintCheckBox(painter, box, QApplication::palette(), isChecked ? Qt::Checked : Qt::Unchecked);
}
