// What a price file has beside the prices that are read from it: the import tells the user, who may have
// meant something else.
#pragma once

#include "imports/prices/price_rows.h"

#include <span>

// The title that says that some of the prices are for ten pieces or more; empty without one. The import takes
// each price for that of one piece.
QString FindPriceUnit(const TNqExcel& file, const TPriceRowReader& reader);

// The last row is incomplete: the export was still being written, or a copy was broken off.
bool IsCutOff(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader);

// Lines for the user about prices that were not read, or that he doesn't see in the file. They get the rows
// that were read from it, in their order.
QStringList DescribeOtherContent(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader,
                                 std::span<const TPriceRow> rows);
