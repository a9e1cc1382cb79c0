#pragma once

#include "imports/prices/price_rows.h"

#include <span>

class TArvDbs;
class TPartNumbers;

// The parts that the list leaves their price, when it has other numbers that the catalogue doesn't know: some
// may be the same parts.
QStringList ListFormerPrices(TArvDbs& catalogue, TPartNumbers& numbers, std::span<const TPriceRow> rows);
// Those that cost nothing now, unless the catalogue has a text for them
QStringList ListFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows);
