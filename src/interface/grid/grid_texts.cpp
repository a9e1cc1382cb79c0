#include "interface/grid/grid_texts.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/html_text.h"
#include "foundation/text/translation.h"
#include "interface/grid/string_grid.h"
#include "interface/style/desktop.h"

namespace {

// A line break within a cell would begin a new row where the text is pasted, and a tab a new column.
QString OneLine(QString text) { return text.replace("\r\n", " ").replace(u'\n', u' ').replace(u'\t', u' '); }

QString StripIf(bool strip, const QString& text) { return strip ? HtmlToCellText(text) : text; }

QList<int> ColumnsFrom(const TNqStringGrid& grid, int first, bool includeHidden)
{
    QList<int> columns;
    for (int column = first; column < grid.Columns().size(); ++column)
        if (includeHidden || grid.Columns()[column].isVisible)
            columns += column;
    return columns;
}

QStringList LinesOf(const TNqStringGrid& grid, const QList<TNqGridItem*>& rows, const QList<int>& columns,
                    const QString& separator, bool withHeader, bool stripHtml)
{
    QStringList lines;
    const auto addLine = [&](const auto& textOf) {
        QStringList cells;
        for (const int column : columns)
            cells += OneLine(textOf(column));
        lines += cells.join(separator);
    };
    if (withHeader)
        addLine([&](int column) { return TranslateText(grid.Columns()[column].caption); });
    for (TNqGridItem* row : rows)
        addLine([&](int column) { return StripIf(stripHtml, grid.TextOf(*row, column)); });
    return lines;
}

}  // namespace

QString GetCellText(const TNqStringGrid& grid, TNqGridItem& item, int column, bool stripHtml)
{
    const bool isShown = column >= 0 && column < grid.Columns().size() && grid.Columns()[column].isVisible;
    return isShown ? StripIf(stripHtml, grid.TextOf(item, column)) : QString();
}

QString GetRowsText(const TNqStringGrid& grid, const QString& separator, bool withHeader, bool stripHtml,
                    bool selectedOnly)
{
    const QList<TNqGridItem*> rows = selectedOnly ? grid.SelectedItems() : grid.Items();
    const QList<int> columns = ColumnsFrom(grid, 0, false);
    return JoinStrings(LinesOf(grid, rows, columns, separator, withHeader, stripHtml), "\r\n", true);
}

QString GetColumnText(const TNqStringGrid& grid, int column, bool selectedOnly, bool stripHtml)
{
    QStringList lines;
    for (TNqGridItem* item : selectedOnly ? grid.SelectedItems() : grid.Items())
        lines += OneLine(GetCellText(grid, *item, column, stripHtml));
    return JoinStrings(lines, "\r\n", true);
}

QString GetGridText(const TNqStringGrid& grid, int firstColumn, const QString& separator, bool includeHidden,
                    bool stripHtml)
{
    const QList<int> columns = ColumnsFrom(grid, firstColumn, includeHidden);
    return JoinWideLines(LinesOf(grid, grid.Items(), columns, separator, true, stripHtml));
}

T2DStringArray GridToStringArray(const TNqStringGrid& grid, bool stripHtml)
{
    T2DStringArray table;
    const QList<int> columns = ColumnsFrom(grid, 0, false);
    table.SetColCount(int(columns.size()));
    for (TNqGridItem* item : grid.Items()) {
        QStringList row;
        for (const int column : columns)
            row += GetCellText(grid, *item, column, stripHtml);
        table.AddRow(row);
    }
    return table;
}

void CopySelectedRowsToClipboard(const TNqStringGrid& grid, bool withHeader, bool stripHtml)
{
    SetClipboardWideText(GetRowsText(grid, "\t", withHeader, stripHtml, true));
}

void CopyAllRowsToClipboard(const TNqStringGrid& grid, bool withHeader, bool stripHtml)
{
    SetClipboardWideText(GetRowsText(grid, "\t", withHeader, stripHtml, false));
}

void CopyColumnToClipboard(const TNqStringGrid& grid, int column, bool selectedOnly, bool stripHtml)
{
    SetClipboardWideText(GetColumnText(grid, column, selectedOnly, stripHtml));
}

void CopyCellToClipboard(const TNqStringGrid& grid, int column, bool stripHtml)
{
    TNqGridItem* item = grid.GetSelectedItem();
    SetClipboardWideText(item ? GetCellText(grid, *item, column, stripHtml) : QString());
}

void CopyGridCellAtPoint(const TNqStringGrid& grid, const QPoint& point, bool stripHtml)
{
    const int column = grid.columnAt(grid.viewport()->mapFromGlobal(point).x());
    if (column >= 0 && grid.GetSelectedItem())
        CopyCellToClipboard(grid, column, stripHtml);
}

void CopyGridRowsToClipboard(const TNqStringGrid& grid, int firstColumn, bool includeHidden, bool stripHtml)
{
    SetClipboardWideText(GetGridText(grid, firstColumn, "\t", includeHidden, stripHtml));
}
