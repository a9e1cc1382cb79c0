// What the catalogue says about whether a position can be ordered.
#pragma once

#include "database/places.h"

class TArvConfig;
class TArvDbs;
class TArvRecord;

// Whether the flags in the part's rows of KATALOG and MAT allow orders. The flag of the position counts only
// where the catalogue wants it (keys::OrdersWholeLists).
bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition);
// Whether M_STATUS forbids orders. It overrules the flags where the catalogue uses it (UsesPartStatus).
inline bool IsOrderBlocked(const QString& status) { return status == u"C"; }

// Flags and status together: of a row of MAT, wherever the part stands, and of a row of KATALOG that is not
// shown in a parts list.
bool IsMaterialOrderable(const TArvConfig& config, const TArvRecord& material);
bool IsPositionOrderable(TArvDbs& dbs, const TArvRecord& position);
// The same for a part that may stand at the position in place of another one, or nowhere
bool IsPartOrderable(TArvDbs& dbs, const TPositionKey& position, const TMaterialKey& part);
