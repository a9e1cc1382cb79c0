// What a price file has beside the prices that are read from it: the import tells the user, who may have
// meant something else.
#pragma once

#include "imports/prices/price_rows.h"

#include <span>

QString NameExpectedColumns(const TExcelUmsetzListe& mapping);  // for the user

// The last row is incomplete: the export was still being written, or a copy was broken off.
bool IsCutOff(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader);

// Lines for the user about prices that were not read, that he doesn't see in the file, or that are for many
// pieces. It gets the rows that were read from it, in their order.
QStringList DescribeOtherContent(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader,
                                 std::span<const TPriceRow> rows);
