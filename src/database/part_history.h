// Whether a part replaces others or has been replaced, as far as the catalogue wants that told, and which of
// its versions counts today.
#pragma once

#include "database/places.h"
#include "sql/record.h"

class TArvConfig;
class TArvDbs;

bool IsPartHistoryEnabled(const TArvConfig& config);
bool UsesPartStatus(const TArvConfig& config);   // M_STATUS tells of a history, or blocks the part
bool OrdersByHistory(const TArvConfig& config);  // HISTORY says which successors can be ordered, and not MAT
// Of a part that this row of HISTORY names. It may have none of MAT.
bool IsOrderableInHistory(const TArvConfig& config, const TArvRecord& row,
                          const std::optional<TArvRecord>& material);

// Looks in the directions that the caller asks for and the catalogue has switched on.
bool CheckPartHistory(TArvDbs& dbs, const TMaterialKey& material, bool older, bool newer);
inline bool HasPartHistory(TArvDbs& dbs, const TMaterialKey& material)
{
    return CheckPartHistory(dbs, material, true, true);
}

struct TSelectedPart
{
    TMaterialKey material;
    bool isOrderable;  // where it stands
};

// For each part, whether it can be ordered, or its successor in its place. A blocked part whose successor is
// selected along with it can't.
std::vector<bool> FindOrderedParts(TArvDbs& dbs, const std::vector<TSelectedPart>& selected);
void ReadPartHistoriesAhead(TArvDbs& dbs, const std::vector<TMaterialKey>& parts);  // see ReadAhead

// For parts that were stored with an order. A newer edition may have one in a single other version, which
// then counts, unless the history puts another part in its place. All others stay as they are.
std::vector<TMaterialKey> FindCurrentVersions(TArvDbs& dbs, std::vector<TMaterialKey> parts);
