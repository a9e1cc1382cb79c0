#pragma once

#include "imports/prices/price_rows.h"

#include <span>

class TArvDbs;
class TPartNumbers;

// Names the parts that the list leaves their price, when it has other numbers that the catalogue doesn't
// know: some may be the same parts. Empty without them.
QString DescribeFormerPrices(TArvDbs& catalogue, TPartNumbers& numbers, std::span<const TPriceRow> rows);
// Names those that cost nothing now, unless the catalogue has a text for them.
QString DescribeFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows);
