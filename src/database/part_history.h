// Whether a part replaces others or has been replaced, as far as the catalogue wants that told.
#pragma once

#include "database/places.h"

class TArvConfig;
class TArvDbs;

bool IsPartHistoryEnabled(const TArvConfig& config);
bool UsesPartStatus(const TArvConfig& config);  // M_STATUS tells of a history, or blocks the part

// Looks in the directions that the caller asks for and the catalogue has switched on.
bool CheckPartHistory(TArvDbs& dbs, const TMaterialKey& material, bool older, bool newer);
inline bool HasPartHistory(TArvDbs& dbs, const TMaterialKey& material)
{
    return CheckPartHistory(dbs, material, true, true);
}
void ReadPartHistoriesAhead(TArvDbs& dbs, const std::vector<TMaterialKey>& parts);  // see ReadAhead
