// TNqStringGrid: its texts for other programs.
#include "foundation/html_text.h"
#include "foundation/string_lists.h"
#include "foundation/translation.h"
#include "interface/desktop.h"
#include "interface/string_grid.h"

namespace {

// A line break within a cell would begin a new row where the text is pasted, and a tab a new column.
QString OneLine(QString text) { return text.replace("\r\n", " ").replace(u'\n', u' ').replace(u'\t', u' '); }

// Both LinesOf and GetCellText strip here, so that a cell gives the same text on either way.
QString StripIf(bool strip, const QString& text) { return strip ? HtmlToCellText(text) : text; }

// Gives positions in the grid's own column list, not in the result: of three columns with the
// middle one hidden, first = 0 yields 0 and 2. A first at or beyond the number of columns yields
// an empty list. It must not be negative, as the loop uses it as an index.
QList<int> ColumnsFrom(const TNqStringGrid& grid, int first, bool includeHidden)
{
    QList<int> columns;
    for (int column = first; column < grid.Columns().size(); ++column)
        if (includeHidden || grid.Columns()[column].isVisible)
            columns += column;
    return columns;
}

// Header and rows go through the same addLine, so that their cells stand under each other.
// Stripping happens within textOf, before OneLine, which therefore also catches line breaks that
// come out of the HTML.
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

// Empty for a hidden column or one out of range; the range is checked before the index is used.
// Line breaks within the cell are kept, so whoever builds lines from it has to apply OneLine.
QString TNqStringGrid::GetCellText(TNqGridItem& item, int column, bool stripHtml) const
{
    const bool isShown = column >= 0 && column < m_columns.size() && m_columns[column].isVisible;
    return isShown ? StripIf(stripHtml, TextOf(item, column)) : QString();
}

QString TNqStringGrid::GetRowsText(const QString& separator, bool withHeader, bool stripHtml,
                                   bool selectedOnly) const
{
    const QList<TNqGridItem*> rows = selectedOnly ? SelectedItems() : Items();
    const QList<int> columns = ColumnsFrom(*this, 0, false);
    return JoinStrings(LinesOf(*this, rows, columns, separator, withHeader, stripHtml), "\r\n", true);
}

// There is a line for each item even when its cell is empty or the column is hidden, so the lines
// keep step with the items.
QString TNqStringGrid::GetColumnText(int column, bool selectedOnly, bool stripHtml) const
{
    QStringList lines;
    for (TNqGridItem* item : selectedOnly ? SelectedItems() : Items())
        lines += OneLine(GetCellText(*item, column, stripHtml));
    return JoinStrings(lines, "\r\n", true);
}

// Takes all items, whatever is selected, and always the header. Hidden columns have their texts
// here because LinesOf asks TextOf directly; GetCellText would leave them empty.
QString TNqStringGrid::GetGridText(int firstColumn, const QString& separator, bool includeHidden,
                                   bool stripHtml) const
{
    const QList<int> columns = ColumnsFrom(*this, firstColumn, includeHidden);
    return JoinWideLines(LinesOf(*this, Items(), columns, separator, true, stripHtml));
}

// Column 1 of the table is the second visible column, whatever its number in the grid. Cells keep
// their line breaks and tabs, as nothing is joined to lines here.
T2DStringArray TNqStringGrid::GridToStringArray(bool stripHtml) const
{
    T2DStringArray table;
    const QList<int> columns = ColumnsFrom(*this, 0, false);
    table.SetColCount(int(columns.size()));
    for (TNqGridItem* item : Items()) {
        QStringList row;
        for (const int column : columns)
            row += GetCellText(*item, column, stripHtml);
        table.AddRow(row);
    }
    return table;
}

void TNqStringGrid::CopySelectedRowsToClipboard(bool withHeader, bool stripHtml) const
{
    SetClipboardWideText(GetRowsText("\t", withHeader, stripHtml, true));
}

void TNqStringGrid::CopyAllRowsToClipboard(bool withHeader, bool stripHtml) const
{
    SetClipboardWideText(GetRowsText("\t", withHeader, stripHtml, false));
}

void TNqStringGrid::CopyColumnToClipboard(int column, bool selectedOnly, bool stripHtml) const
{
    SetClipboardWideText(GetColumnText(column, selectedOnly, stripHtml));
}

// Without a selected item, an empty text still replaces what the clipboard held.
void TNqStringGrid::CopyCellToClipboard(int column, bool stripHtml) const
{
    TNqGridItem* item = GetSelectedItem();
    SetClipboardWideText(item ? GetCellText(*item, column, stripHtml) : QString());
}

// The point is in screen coordinates and only its x counts: the row is the selected one, not the
// one under the point. Beside the columns, or without a selection, the clipboard stays as it is.
void TNqStringGrid::CopyGridCellAtPoint(const QPoint& point, bool stripHtml) const
{
    const int column = columnAt(viewport()->mapFromGlobal(point).x());
    if (column >= 0 && GetSelectedItem())
        CopyCellToClipboard(column, stripHtml);
}

void TNqStringGrid::CopyGridRowsToClipboard(int firstColumn, bool includeHidden, bool stripHtml) const
{
    SetClipboardWideText(GetGridText(firstColumn, "\t", includeHidden, stripHtml));
}
