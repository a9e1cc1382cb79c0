// A price without version is that of all versions of a part, unless the catalogue has the part without
// version, too. Those that the catalogue has get rows of their own, and one without version stays for those
// that come later. Colleagues who share the prices may have later ones already.
#pragma once

#include "imports/prices/price_rows.h"

#include <QHash>

class TArvDbs;

QHash<QString, QStringList> ReadVersionsOfParts(TArvDbs& catalogue);  // by part number

void KeepPricesForLaterVersions(TArvDbs& catalogue, const TArvRecords& stored, std::vector<TPriceRow>& rows);
// A newer list that names versions of a part ends its price for all, unless a part without version has it.
void EndPricesForLaterVersions(TArvDbs& catalogue, std::vector<TPriceRow>& rows);
// Call it with the updates attached, after they have brought parts.
void GivePricesToLaterVersions(TArvDbs& catalogue);
// The same. A price list may have come before its parts, with numbers that are written in another way.
void GivePricesToNewParts(TArvDbs& catalogue);
