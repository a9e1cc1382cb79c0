#include "interface/grid_tools.h"

#include "interface/form_tools.h"
#include "interface/named_pictures.h"

#include <QPainter>

int GetRowHeightForFont(const QFont& font) { return qRound(GetFontHeight(font) * 1.5); }

void ScaleGridToScreen(TNqStringGrid& grid)
{
    QList<TNqGridColumn> columns = grid.Columns();
    for (TNqGridColumn& column : columns)
        column.width = qRound(column.width * grid.logicalDpiX() / 96.0);
    grid.SetColumns(columns);
}

void SetGridLineColors(TNqStringGrid& grid)
{
    const QColor button = grid.palette().color(QPalette::Button);
    const QColor shadow = grid.palette().color(QPalette::Dark);
    grid.LineColor = QColor((button.red() + shadow.red()) / 2, (button.green() + shadow.green()) / 2,
                            (button.blue() + shadow.blue()) / 2);
}

void SetGridRowMultiline(TNqStringGrid& grid, int row, int lineCount)
{
    if (row >= 0 && row < grid.RowCount())
        grid.Row(row).SetLineCount(lineCount);
}

bool IsGridRowInView(const TNqStringGrid& grid, int row)
{
    return row >= 0 && row < grid.RowCount() && grid.IsGridItemInView(grid.Row(row));
}

int CheckBoxSize() { return QApplication::style()->pixelMetric(QStyle::PM_SmallIconSize); }

void DrawCheckBox(bool isChecked, QPainter& painter, const QRect& place)
{
    QRect box(0, 0, CheckBoxSize(), CheckBoxSize());
    box.moveCenter(place.center());
    painter.fillRect(box.adjusted(2, 2, -2, -2), QApplication::palette().color(QPalette::Base));
    GetNamedPicture(isChecked ? QString("ImgBoolTrueCb") : QString("ImgBoolFalseCb")).paint(&painter, box);
}
