/*
 * Reads assemblies on demand and decides by the layout's filter rules which of them are printed,
 * listed in the contents or followed downwards. The public questions go through IsRefused or
 * Matches, which draw on Find, HasDrawings and HasValidChildren. These three keep their answers,
 * so later changes in the database or the rules do not show in an existing object.
 */
#include "prints/catalogue/assembly_structure.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"

const TPrintAssembly& TPrintStructure::Find(const TAssemblyKey& assembly)
{
    if (const auto known = m_assemblies.constFind(assembly); known != m_assemblies.cend())
        return *known;
    const TPartsList list = m_dbs.ReadPartsList(assembly, true, m_useFilter);
    // The header counts for hasRows but not for hasEntries, so a list with nothing but its header
    // has rows and no entries.
    TPrintAssembly found = {.level = list.level, .hasRows = list.rows.Count() > 0};
    for (const TArvRecord& row : list.rows) {
        if (IsAssemblyHeaderRow(row)) {
            found.header = row;
            continue;
        }
        found.hasEntries = true;
        if (IsSubAssemblyRow(row))
            found.subAssemblies.Add(row);
    }
    found.subAssemblies.SortByKinds({{KATALOG::K_LFDNR, TSortKind::Natural}});
    return *m_assemblies.insert(assembly, found);
}

TAssemblyKey TPrintStructure::SubAssemblyOf(const TArvRecord& row)
{
    return {row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)};
}

bool TPrintStructure::IsAssemblyAllowed(const TAssemblyKey& assembly, bool forContents)
{
    return !IsRefused(assembly, forContents, false);
}

bool TPrintStructure::AllowsChildren(const TAssemblyKey& assembly, bool forContents)
{
    return !IsRefused(assembly, forContents, true);
}

// One matching rule is enough to refuse. For the contents, ShowInDirectory cancels a rule, and
// ShowInDirectoryIfValidChilds does so if the rule leaves children visible and a printable
// assembly lies below.
bool TPrintStructure::IsRefused(const TAssemblyKey& assembly, bool forContents, bool forChildren)
{
    return std::ranges::any_of(m_rules.Elements, [&](const TRule& rule) {
        const bool counts = (forChildren ? rule.HideChilds : rule.HideModule) &&
                            !(forContents && rule.ShowInDirectory) && Matches(rule, assembly);
        return counts && !(forContents && rule.ShowInDirectoryIfValidChilds && !rule.HideChilds &&
                           HasValidChildren(assembly));
    });
}

bool TPrintStructure::NumberingStartsAtSubAssemblies(const TAssemblyKey& assembly)
{
    // Also true when no rule matches; a single matching rule without UseSubModulesForPageNo makes
    // it false.
    return std::ranges::none_of(m_rules.Elements, [&](const TRule& rule) {
        return !rule.UseSubModulesForPageNo && Matches(rule, assembly);
    });
}

bool TPrintStructure::Matches(const TRule& rule, const TAssemblyKey& assembly)
{
    switch (rule.FilterFunction) {
    case TModuleFilterFunction::OfType:
        return Find(assembly).level == rule.Value;
    case TModuleFilterFunction::WithoutDrawings:
        return !HasDrawings(assembly);
    case TModuleFilterFunction::WithoutEntries:
        return !Find(assembly).hasEntries;
    }
    return false;
}

bool TPrintStructure::HasDrawings(const TAssemblyKey& assembly)
{
    if (const auto known = m_hasDrawings.constFind(assembly); known != m_hasDrawings.cend())
        return *known;
    TArvRecords sheets =
        m_dbs.ReadRecords(IMAGES, {{IMAGES::I_TIFFNAME, assembly.number}, {IMAGES::I_VER, assembly.version}});
    FilterRecordsIfActive(m_dbs, IMAGES, sheets);
    return *m_hasDrawings.insert(assembly, sheets.Count() > 0);
}

bool TPrintStructure::HasValidChildren(const TAssemblyKey& assembly)
{
    if (const auto known = m_hasValidChildren.constFind(assembly); known != m_hasValidChildren.cend())
        return *known;
    QSet<TAssemblyKey> visited;
    return *m_hasValidChildren.insert(assembly, FindValidChild(assembly, visited));
}

// Searches depth first for an assembly that may be printed, passing through hidden ones only where
// their children are allowed. The visited set ends the search in structures that lead back to
// themselves.
bool TPrintStructure::FindValidChild(const TAssemblyKey& assembly, QSet<TAssemblyKey>& visited)
{
    // A copy, because the recursion calls Find again, and an insertion into the hash can
    // invalidate references to its entries.
    const TArvRecords rows = Find(assembly).subAssemblies;
    return std::ranges::any_of(rows, [&](const TArvRecord& row) {
        const TAssemblyKey child = SubAssemblyOf(row);
        // Asked for printing and not for the contents, as the latter could call HasValidChildren
        // again from within this search.
        if (IsAssemblyAllowed(child, false))
            return true;
        if (visited.contains(child))
            return false;
        visited.insert(child);
        return AllowsChildren(child, false) && FindValidChild(child, visited);
    });
}
