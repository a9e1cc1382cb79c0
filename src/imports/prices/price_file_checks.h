// What a price file has beside the prices that are read from it: the import tells the user, who may have
// meant something else.
#pragma once

#include "imports/prices/price_rows.h"

#include <span>

// These are for the user.
QString DescribeWrongCell(const TPriceRow& row, const QString& cell, const QString& caption);
QString NameExpectedColumns(const TExcelUmsetzListe& mapping);
// Next to no row has an amount or is on request: the column holds something else, such as the countries.
// Returns a line about the first such row, else an empty text.
QString FindWrongPrice(std::span<const TPriceRow> rows);

// Finds the separator of a text file. Returns a text for the user when the rows can't be split.
QString FitColumns(const QString& fileName, TNqExcel& file, const TPriceRowReader& reader);
// The last row is incomplete: the export was still being written, or a copy was broken off.
bool IsCutOff(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader);

// These get the rows that were read from the file, in their order.
//
// The other sheets of a workbook that may be price lists; all of them when this one is none
QStringList ListUnreadSheets(const TNqExcel& file, const TPriceRowReader& reader,
                             std::span<const TPriceRow> rows);
// Lines for the user about prices that were not read, that he doesn't see in the file, or that are for many
// pieces
QStringList DescribeOtherContent(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader,
                                 std::span<const TPriceRow> rows);
