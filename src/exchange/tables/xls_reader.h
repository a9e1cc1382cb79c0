// Workbooks of Excel 5 to 2003 (XLS): records in a stream of a compound file.
#pragma once

#include "exchange/tables/sheet_cells.h"

#include <QLocale>

// Reads the sheet of that name; when it is empty, the sheet that was active when the workbook was saved. An
// NqException for a damaged file, and for one that needs a password; also when that hides a newer workbook.
void ReadXls(TSheetCells& cells, const QString& fileName, const QLocale& locale, const QString& sheet);
