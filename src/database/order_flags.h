// What the catalogue says about whether a position can be ordered.
#pragma once

#include <QString>

class TArvDbs;
class TArvRecord;

// By the flags of its rows of KATALOG and MAT. That of the position counts only where the catalogue wants it.
bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition);
// By M_STATUS, which overrules the flags where the catalogue uses it (UsesPartStatus).
inline bool IsOrderBlocked(const QString& status) { return status == u"C"; }

// By both, for a row of KATALOG that is not shown in a parts list.
bool IsPositionOrderable(TArvDbs& dbs, const TArvRecord& position);
