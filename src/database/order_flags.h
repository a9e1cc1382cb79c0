// What the catalogue says about whether a position can be ordered.
#pragma once

#include <QString>

class TArvDbs;
class TArvRecord;

// Whether the flags in the part's rows of KATALOG and MAT allow orders. The flag of the position counts only
// where the catalogue wants it (keys::OrdersWholeLists).
bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition);
// Whether M_STATUS forbids orders. It overrules the flags where the catalogue uses it (UsesPartStatus).
inline bool IsOrderBlocked(const QString& status) { return status == u"C"; }

// Flags and status together, for a row of KATALOG that is not shown in a parts list.
bool IsPositionOrderable(TArvDbs& dbs, const TArvRecord& position);
