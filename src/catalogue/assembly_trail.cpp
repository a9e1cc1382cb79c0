/*
 * Keeps the path the user has taken and answers from it where it can, turning to the database
 * where it can't. UpdatePath leaves the path either empty or ending with the given assembly.
 * FindLevelUp relies on that: the last but one entry is the way up, provided it really holds the
 * assembly.
 */
#include "catalogue/assembly_trail.h"

#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "database/where_used.h"
#include "foundation/containers/black_white_cache.h"

namespace {

bool Holds(TArvDbs& dbs, const TAssemblyKey& parent, const TAssemblyKey& child)
{
    return dbs.KatalogRowExists(child, parent);
}

}  // namespace

void TAssemblyTrail::UpdatePath(TArvDbs& dbs, const TAssemblyKey& assembly, bool goesOn)
{
    // Going back from A, B, C to B keeps 1 + 1 = 2 entries. An assembly not in the path gives -1 +
    // 1 = 0, and the path starts anew with it below.
    if (!goesOn)
        path.resize(path.lastIndexOf(assembly) + 1);
    if (path.endsWith(assembly))
        return;
    if (path.isEmpty() || Holds(dbs, path.last(), assembly))
        path += assembly;
    else
        path.clear();
}

bool TAssemblyTrail::IsAssemblyReachable(TArvDbs& dbs, const TAssemblyKey& assembly) const
{
    if (path.startsWith(root) && path.contains(assembly))
        return true;
    TBlackWhiteCache2Strings cache;
    return ::IsAssemblyReachable(dbs, root, assembly, cache, false);
}

std::optional<TAssemblyKey> TAssemblyTrail::FindParentAssembly(TArvDbs& dbs,
                                                               const TAssemblyKey& assembly) const
{
    const TArvRecords uses = ReadAssemblyUsageRows(dbs, assembly);
    // Of several reachable parents, the one in the last row wins.
    for (int i = uses.Count() - 1; i >= 0; --i) {
        const TAssemblyKey parent = AssemblyOfRow(uses.GetRecord(i));
        if (IsAssemblyReachable(dbs, parent))
            return parent;
    }
    return std::nullopt;
}

TAssemblyKey TAssemblyTrail::FindLevelUp(TArvDbs& dbs, const TAssemblyKey& assembly) const
{
    if (path.size() >= 2 && Holds(dbs, path[path.size() - 2], assembly))
        return path[path.size() - 2];
    return FindParentAssembly(dbs, assembly).value_or(root);
}
