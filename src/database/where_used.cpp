/*
 * Finds where assemblies, chapters, materials and drawings are used, and whether the filter leaves
 * a way from them to the top. Full trees are built by recursion from holder to holder, for
 * assemblies over rows that were read beforehand. Single questions of reachability go through
 * TWayFinder, which shares its results between calls in a cache of the caller. The nearest usable
 * assembly or chapter is looked for upwards from the start, and the list functions turn rows of
 * direct use into tables.
 */
#include "database/where_used.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "foundation/containers/black_white_cache.h"
#include "sql/many_keys.h"

namespace {

struct TAssemblyTreeBuilder
{
    // Comes from ReadUsageRowsUpwards and has an entry for every holder, so the lookup in Expand
    // can't miss.
    QHash<TAssemblyKey, TArvRecords> usages;
    const TArvFilter* filter;  // none when nothing is to be marked
    TAssemblyKey stopAssembly;

    bool Expand(TBaugruppenHierarchie& node) const  // false once the stop assembly is there
    {
        // The node was added before this check, so the stop assembly itself is in the tree. The
        // false passes up through all calls and ends the whole expansion, leaving out branches not
        // yet visited.
        if (!stopAssembly.IsEmpty() && node.id == stopAssembly)
            return false;
        for (const TArvRecord& row : *usages.find(node.id)) {
            const TAssemblyKey holder = AssemblyOfRow(row);
            // Leaving out ancestors ends cycles: if A is in B and B in A, the branch stops instead
            // of repeating them. An assembly may still appear in several branches.
            if (IsAssemblyHeaderRow(row) || node.HasAncestor(holder))
                continue;
            TBaugruppenHierarchie& child = node.AddChild(holder);
            // A hidden use is only marked; the tree goes on above it.
            child.hiddenByFilter = filter && !filter->RecordPasses(KATALOG, row);
            if (!Expand(child))
                return false;
        }
        return true;
    }
};

void ExpandChapter(TArvDbs& dbs, TKapitelHierarchie& node, bool markFiltered)
{
    if (node.id.node.number.isEmpty() && node.id.node.version.isEmpty())
        return;
    for (const TArvRecord& row : dbs.ReadChildChapters(node.id.node)) {
        const TChapterId above = {{row.GetValue(KAPITEL::K_SPRACH), row.GetValue(KAPITEL::K_KNOTEN),
                                   row.GetValue(KAPITEL::K_KNVER)},
                                  row.GetValue(KAPITEL::K_LFDNR)};
        // Chapters may hold each other in a circle too, and the recursion would not end.
        if (node.HasAncestor(above.node))
            continue;
        TKapitelHierarchie& child = node.AddChild(above);
        child.hiddenByFilter = markFiltered && !dbs.GetFilter().RecordPasses(KAPITEL, row);
        ExpandChapter(dbs, child, markFiltered);
    }
}

// Looks for a way up to the target, over the positions that the filter leaves. Without a target, any assembly
// will do that nothing holds.
class TWayFinder
{
public:
    using TFilter = std::function<void(TArvRecords& positions)>;

    TWayFinder(TArvDbs& dbs, const std::optional<TAssemblyKey>& target, TBlackWhiteCache2Strings& cache,
               TFilter filter)
        : m_dbs(dbs),
          m_target(target),
          m_cache(cache),
          m_filter(std::move(filter))
    {}

    // Success is cached by Climb along the way found, failure only here for everything visited.
    // Each search starts with an empty set of visited assemblies, since one that was left
    // undecided in an earlier search must be tried again.
    bool Reaches(const TAssemblyKey& start)
    {
        m_visited.clear();
        // Suppose A is held by B and by the target, and B only by A. Climbing from A, B fails
        // because A is already visited, yet B does reach the target through A. Since the search
        // succeeds, B is not put on the black list.
        if (Climb(start))
            return true;
        // Only now is it certain: in a cycle, a dead end may lead on through an assembly that is still open.
        for (const TAssemblyKey& assembly : std::as_const(m_visited))
            m_cache.AddBlack(assembly.number, assembly.version);
        return false;
    }

private:
    bool Climb(const TAssemblyKey& assembly)
    {
        if (assembly.IsEmpty() || m_cache.IsBlack(assembly.number, assembly.version) ||
            m_visited.contains(assembly))
            return false;
        if (m_cache.IsWhite(assembly.number, assembly.version))
            return true;
        m_visited += assembly;
        // Without a target this is true for every assembly. The target itself needs no rows, so
        // nothing above it is read.
        if (assembly != m_target) {
            TArvRecords positions = ReadAssemblyUsageRows(m_dbs, assembly);
            positions.DeleteIf(IsAssemblyHeaderRow);
            // This must be decided before filtering. An assembly whose only position is hidden is
            // held by something, so it is a dead end and not a top, although its list is empty
            // afterwards.
            const bool isTop = !m_target && positions.Count() == 0;
            m_filter(positions);
            if (!isTop && std::ranges::none_of(
                              positions, [this](const TArvRecord& row) { return Climb(AssemblyOfRow(row)); }))
                return false;
        }
        // Reached while the calls return, so every assembly on the successful way becomes white
        // and later searches can stop at it.
        m_cache.AddWhite(assembly.number, assembly.version);
        return true;
    }

    TArvDbs& m_dbs;
    std::optional<TAssemblyKey> m_target;
    // The entries hold for one target and one filter. A caller that changes either needs another
    // cache.
    TBlackWhiteCache2Strings& m_cache;
    TFilter m_filter;
    QSet<TAssemblyKey> m_visited;
};

// Whether the filter leaves a way from the assembly to one that nothing holds. Those that were tried before
// have none.
bool HasFreeWayUp(const QHash<TAssemblyKey, TArvRecords>& usages, const TArvFilter& filter,
                  const TAssemblyKey& assembly, QSet<TAssemblyKey>& tried)
{
    // The set is kept from one candidate to the next. That is right because FindNearestAssembly
    // stops at the first success, so whatever an earlier call left here has failed.
    if (tried.contains(assembly))
        return false;
    tried += assembly;
    const TArvRecords& rows = *usages.find(assembly);
    // This also holds for an empty list, such as the one that ReadUsageRowsUpwards enters for the
    // catalogue root.
    return std::ranges::all_of(rows, IsAssemblyHeaderRow) ||
           std::ranges::any_of(rows, [&](const TArvRecord& row) {
               return filter.RecordPasses(KATALOG, row) &&
                      HasFreeWayUp(usages, filter, AssemblyOfRow(row), tried);
           });
}

// The last hidden chapter on the best way from a chapter to the top.
struct TCut
{
    int depth = 0;                            // 0 when there is a free way, which is the best of all
    const TKapitelHierarchie* way = nullptr;  // the child that the way leads through
};

// Depth counts from 1 at the start and grows towards the top. Each node takes the smallest depth
// among its children, where 0 means that nothing is hidden, and adds itself only if no cut lies
// further up. If the start and the chapter two steps above are hidden on the only way, the result
// is 3, not 1; a second way without hidden chapters above the start would make it 1.
TCut FindNearestCut(const TKapitelHierarchie& node, int depth = 1)
{
    TCut best;
    for (int i = 0; i < node.Count(); ++i) {
        const TCut cut = FindNearestCut(node.GetChild(i), depth + 1);
        if (i == 0 || cut.depth < best.depth)
            best = {cut.depth, &node.GetChild(i)};
    }
    if (node.hiddenByFilter && best.depth == 0)
        best.depth = depth;
    return best;
}

// The first two fields name the assembly.
TCustom2DStringArray ToUsageTable(const TArvRecords& rows, const QStringList& fields,
                                  const TAssemblyKey& excluded)
{
    TCustom2DStringArray table;
    // The width is the same for all callers; the drawings fill only the first two columns.
    table.SetColCount(5);
    table.SetRowCount(rows.Count());
    for (int i = 0; i < rows.Count(); ++i) {
        const TArvRecord& row = rows.GetRecord(i);
        if (excluded.IsEmpty() || excluded != TAssemblyKey{row.GetValue(fields[0]), row.GetValue(fields[1])})
            for (int column = 0; column < fields.size(); ++column)
                table.SetCell(column, i, row.GetValue(fields[column]));
    }
    return table;
}

TCustom2DStringArray ToPositionTable(TArvRecords rows, const TAssemblyKey& excluded)
{
    // Headers describe the assembly itself and are not uses. The rows are taken by value, so the
    // caller's list keeps them.
    rows.DeleteIf(IsAssemblyHeaderRow);
    return ToUsageTable(
        rows, {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR, KATALOG::K_MENGE, KATALOG::K_MENGEART},
        excluded);
}

}  // namespace

void BuildAssemblyHierarchy(TArvDbs& dbs, TBaugruppenHierarchie& root, const TAssemblyKey& assembly,
                            bool markFiltered, const TAssemblyKey& stopAssembly)
{
    const TAssemblyKey start = assembly;  // it may be that of the root
    // All levels are read here, and Expand then works in memory. The tree can grow far larger than
    // these rows, because an assembly is repeated in each branch that leads through it.
    const TAssemblyTreeBuilder builder = {ReadUsageRowsUpwards(dbs, start),
                                          markFiltered ? &dbs.GetFilter() : nullptr, stopAssembly};
    root.Clear();
    root.id = start;
    builder.Expand(root);
}

void BuildChapterHierarchy(TArvDbs& dbs, TKapitelHierarchie& root, const TChapterId& chapter,
                           bool markFiltered)
{
    TChapterId start = chapter;
    // For older data the version is dropped before anything is looked up, so the root and all
    // reads use the same key.
    if (dbs.GetConfig().GetDataVersion() < firstWith::DocumentVersions)
        start.node.version.clear();
    root.Clear();
    root.id = start;
    root.hiddenByFilter = false;
    if (markFiltered) {
        const auto row = dbs.ReadChapterRecord(start);
        // ExpandChapter marks only the chapters it adds, so the start is tested here. If it has no
        // record, the filter is asked about an empty one.
        root.hiddenByFilter = !dbs.GetFilter().RecordPasses(KAPITEL, row.value_or(TArvRecord()));
    }
    ExpandChapter(dbs, root, markFiltered);
}

bool IsAssemblyReachable(TArvDbs& dbs, const TAssemblyKey& target, const TAssemblyKey& assembly,
                         TBlackWhiteCache2Strings& cache, bool useFilter)
{
    const auto filter = [&](TArvRecords& positions) {
        if (useFilter)
            dbs.GetFilter().FilterRecords(KATALOG, positions);
    };
    // A target is always given here, so an assembly that nothing holds is a dead end unless it is
    // the target.
    return TWayFinder(dbs, target, cache, filter).Reaches(assembly);
}

bool IsAssemblyShown(TArvDbs& dbs, const std::optional<TAssemblyKey>& top, const TAssemblyKey& assembly,
                     TBlackWhiteCache2Strings& cache)
{
    // Without a top, any assembly that nothing holds will do. Unlike in IsAssemblyReachable, the
    // positions always go through FilterPositions.
    return TWayFinder(dbs, top, cache, [&](TArvRecords& rows) { dbs.FilterPositions(rows); })
        .Reaches(assembly);
}

// Fetches rows for many assemblies together, one level at a time, so that later searches with the
// same top need fewer single reads. It decides nothing and leaves the cache unchanged.
void ReadWaysUpAhead(TArvDbs& dbs, const std::optional<TAssemblyKey>& top, QSet<TAssemblyKey> assemblies,
                     const TBlackWhiteCache2Strings& cache)
{
    QSet<TAssemblyKey> passed;
    while (!assemblies.isEmpty()) {
        // What is already decided, or is the top, needs no rows. Leaving out the passed ones also
        // ends the loop when assemblies hold each other.
        assemblies.removeIf([&](const TAssemblyKey& assembly) {
            return assembly.IsEmpty() || assembly == top || passed.contains(assembly) ||
                   cache.IsWhite(assembly.number, assembly.version) ||
                   cache.IsBlack(assembly.number, assembly.version);
        });
        passed += assemblies;
        std::vector<TArvKey> keys;
        // ReadAssemblyUsageRows builds its key with the same function. With another key, the rows
        // read ahead would not be the ones it asks for.
        std::ranges::transform(assemblies, std::back_inserter(keys), AssemblyUsesKey);
        ReadAhead(dbs, KATALOG, keys);
        assemblies.clear();
        for (const TArvKey& key : keys)
            if (const TArvRecords* uses = dbs.GetRowMemory().Find(KATALOG, key, TRowMemory::AllRows))
                if (const auto first = std::ranges::find_if_not(*uses, IsAssemblyHeaderRow);
                    first != uses->end())
                    assemblies += AssemblyOfRow(*first);
    }
}

// Also thins out the caller's list: rows directly in the catalogue root stay, and of each other
// assembly at most one position is left, if that assembly is shown. One cache serves all rows,
// since top and filter are the same.
bool HasReachableRow(TArvDbs& dbs, TArvRecords& positions)
{
    TBlackWhiteCache2Strings cache;
    QSet<TAssemblyKey> seen;
    positions.DeleteIf([&](const TArvRecord& row) {
        const TAssemblyKey assembly = AssemblyOfRow(row);
        if (IsCatalogueRoot(assembly))
            return false;
        if (IsAssemblyHeaderRow(row) || seen.contains(assembly))
            return true;
        seen += assembly;
        return !IsAssemblyShown(dbs, TAssemblyKey{catalogueRoot}, assembly, cache);
    });
    return positions.Count() > 0;
}

// Level by level, and each assembly once: the ways up may be millions.
TAssemblyKey FindNearestAssembly(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    const QHash<TAssemblyKey, TArvRecords> usages = ReadUsageRowsUpwards(dbs, assembly);
    QList<TAssemblyKey> candidates = {assembly};
    QSet<TAssemblyKey> listed = {assembly};
    QSet<TAssemblyKey> tried;
    // The list grows inside the loop, so it is walked by index. Holders are appended behind those
    // of their own level, which makes the first success the nearest one.
    for (qsizetype i = 0; i < candidates.size(); ++i) {
        if (HasFreeWayUp(usages, dbs.GetFilter(), candidates[i], tried))
            return candidates[i];
        // Holders are added even where the filter hides the position. If P is only in A by a
        // hidden position and A has a free way up, P fails and A is returned.
        for (const TArvRecord& row : *usages.find(candidates[i]))
            if (const TAssemblyKey holder = AssemblyOfRow(row); !listed.contains(holder)) {
                listed += holder;
                candidates += holder;
            }
    }
    return assembly;
}

TChapterId FindNearestChapter(TArvDbs& dbs, const TChapterId& chapter)
{
    TKapitelHierarchie tree;
    // The marks are needed, as FindNearestCut judges by them alone.
    BuildChapterHierarchy(dbs, tree, chapter, true);
    const TCut cut = FindNearestCut(tree);
    // The chapter itself comes back when it has a free way, and also when it is hidden but has
    // nothing above it.
    return cut.depth > 0 && cut.way ? cut.way->id : chapter;
}

TCustom2DStringArray ListParentAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly, bool useFilter,
                                          const TAssemblyKey& excluded, TArvRecord* header)
{
    TArvRecords rows;
    // Nothing holds the root, so no rows are read and the header is left as it was.
    if (!IsCatalogueRoot(assembly))
        rows = ReadAssemblyUsageRows(dbs, assembly);
    // The header is taken before filtering, which might remove it, and ToPositionTable drops it in
    // any case.
    if (const auto found = std::ranges::find_if(rows, IsAssemblyHeaderRow); header && found != rows.end())
        *header = *found;
    if (useFilter)
        dbs.FilterPositions(rows);
    return ToPositionTable(std::move(rows), excluded);
}

TCustom2DStringArray ListMaterialUsage(TArvDbs& dbs, const TMaterialKey& material, bool useFilter,
                                       const TAssemblyKey& excluded)
{
    TArvRecords rows = ReadMaterialUsageRows(dbs, material);
    if (useFilter)
        dbs.GetFilter().FilterRecords(KATALOG, rows);
    return ToPositionTable(std::move(rows), excluded);
}

TCustom2DStringArray ListDrawingAssemblies(TArvDbs& dbs, const TDrawingKey& drawing, bool useFilter,
                                           const TAssemblyKey& excluded)
{
    TArvRecords rows =
        dbs.ReadRecords(IMAGES, {{IMAGES::I_IMAGES, drawing.number}, {IMAGES::I_PVER, drawing.version}});
    if (useFilter)
        dbs.GetFilter().FilterRecords(IMAGES, rows);
    // These rows come from IMAGES and not from KATALOG, so the step that drops assembly headers is
    // passed over.
    return ToUsageTable(rows, {IMAGES::I_TIFFNAME, IMAGES::I_VER}, excluded);
}
