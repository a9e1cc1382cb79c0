// TAssemblyTrail: the way by which the user has come to an assembly, and the ways up from it. An assembly may
// be used in many places, so only its way tells where "up" leads. The display filter plays no part here.
#pragma once

#include "database/places.h"

#include <optional>

class TArvDbs;

class TAssemblyTrail
{
public:
    TAssemblyKey root;
    TAssemblyPath path;

    // Going on lengthens the path; it is lost when its end does not hold the assembly. Going back shortens
    // it.
    void UpdatePath(TArvDbs& dbs, const TAssemblyKey& assembly, bool goesOn);

    bool IsAssemblyReachable(TArvDbs& dbs, const TAssemblyKey& assembly) const;
    // Finds an assembly that holds the given one and that the root reaches.
    std::optional<TAssemblyKey> FindParentAssembly(TArvDbs& dbs, const TAssemblyKey& assembly) const;
    TAssemblyKey FindLevelUp(TArvDbs& dbs, const TAssemblyKey& assembly) const;  // the root at the worst
};
