// The texts of a grid for other programs. Hidden columns are left out; stripped texts are never HTML.
#pragma once

#include "foundation/containers/string_table.h"

class QPoint;
class TNqGridItem;
class TNqStringGrid;

QString GetCellText(const TNqStringGrid& grid, TNqGridItem& item, int column, bool stripHtml = false);
QString GetRowsText(const TNqStringGrid& grid, const QString& separator, bool withHeader, bool stripHtml,
                    bool selectedOnly);
QString GetColumnText(const TNqStringGrid& grid, int column, bool selectedOnly, bool stripHtml);
T2DStringArray GridToStringArray(const TNqStringGrid& grid, bool stripHtml);

void CopySelectedRowsToClipboard(const TNqStringGrid& grid, bool withHeader, bool stripHtml);
void CopyAllRowsToClipboard(const TNqStringGrid& grid, bool withHeader, bool stripHtml);
void CopyColumnToClipboard(const TNqStringGrid& grid, int column, bool selectedOnly, bool stripHtml);

// The cell is that of the focused row, in the given column or in the one at the point of the screen.
void CopyCellToClipboard(const TNqStringGrid& grid, int column, bool stripHtml);
void CopyGridCellAtPoint(const TNqStringGrid& grid, const QPoint& point, bool stripHtml);

// With a caption line, and without a line end after the last row.
QString GetGridText(const TNqStringGrid& grid, int firstColumn, const QString& separator, bool includeHidden,
                    bool stripHtml);
void CopyGridRowsToClipboard(const TNqStringGrid& grid, int firstColumn, bool includeHidden, bool stripHtml);
