// Workbooks of Excel 2007 and later (XLSX, XLSM): XML files in a zip archive.
#pragma once

#include "exchange/tables/sheet_cells.h"

#include <QLocale>

// Reads the sheet of that name; when it is empty, the sheet that was active when the workbook was saved. An
// NqException for a damaged file.
void ReadXlsx(TSheetCells& cells, const QString& fileName, const QLocale& locale, const QString& sheet);
