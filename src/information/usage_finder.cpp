/*
 * Climbs from a part through the assemblies that hold it and keeps the result as a graph: its
 * nodes are the part, the assemblies and one point above the tops, its edges the positions. The
 * caller repeats ReadOn until IsDone; each call reads one bunch, first the positions of the part
 * itself, then those of the assemblies found so far. Stop closes the graph: it links the tops,
 * trims, sorts and looks for a cycle. The questions about ways rely on that, as they walk the
 * finished lists by index.
 */
#include "information/usage_finder.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"

#include <algorithm>

using enum TUsageDirection;

namespace {

// Every way runs between these two nodes, which are no assemblies.
constexpr int partNode = 0;
constexpr int skyNode = 1;  // holds the tops

constexpr int assembliesAtOnce = 250;

}  // namespace

TUsageFinder::TUsageFinder(TArvDbs& dbs, const TMaterialKey& material, const TAssemblyKey& top)
    : m_dbs(dbs),
      m_material(material),
      m_top(top),
      m_nodes(2),
      m_firstUnreadNode(2)
{
    // A material without a number has no holders to read, so the first ReadOn goes straight to
    // Stop.
    if (!material.number.isEmpty())
        m_unreadHolders = ListAssembliesWithMaterial(dbs, material);
}

void TUsageFinder::ReadOn()
{
    if (!m_unreadHolders.isEmpty())
        ReadPartUses();
    else if (m_firstUnreadNode < std::ssize(m_nodes))
        ReadAssemblyUses();
    else
        Stop();
}

void TUsageFinder::ReadPartUses()
{
    const QStringList holders = m_unreadHolders.mid(0, assembliesAtOnce);
    m_unreadHolders.remove(0, holders.size());
    TArvRecords rows = ReadMaterialUsageRows(m_dbs, m_material, holders);
    rows.DeleteIf(IsAssemblyHeaderRow);
    m_dbs.FilterPositions(rows);
    for (const TArvRecord& row : rows)
        AddUse(partNode, row);
}

// Nodes are read in the order in which they were made, so m_firstUnreadNode parts the read from
// the unread. Holders found here join the end of m_nodes and wait for a later call.
void TUsageFinder::ReadAssemblyUses()
{
    const int end = std::min(m_firstUnreadNode + assembliesAtOnce, int(m_nodes.size()));
    QSet<TAssemblyKey> assemblies;
    for (int node = m_firstUnreadNode; node < end; ++node)
        assemblies += m_nodes[size_t(node)].id;
    assemblies -= m_top;
    assemblies -= TAssemblyKey{catalogueRoot};  // which nothing holds
    TArvRecords rows = ReadAssemblyUsageRows(m_dbs, assemblies);
    m_firstUnreadNode = end;

    const auto itemOf = [this](const TArvRecord& row) {
        return NodeOf({row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)});
    };
    rows.DeleteIf([](const TArvRecord& row) { return IsAssemblyHeaderRow(row) || !IsSubAssemblyRow(row); });
    // This comes before the filter: an assembly whose only holder is filtered out must not pass
    // for a top.
    for (const TArvRecord& row : rows)
        m_nodes[size_t(itemOf(row))].isHeld = true;
    m_dbs.FilterPositions(rows);
    for (const TArvRecord& row : rows)
        AddUse(itemOf(row), row);
}

int TUsageFinder::NodeOf(const TAssemblyKey& assembly)
{
    // The hash gives a new key 0. That is partNode, which no assembly has, so 0 can mean a node
    // yet to be made.
    int& node = m_nodeOfAssembly[assembly];
    if (node == 0) {
        node = int(m_nodes.size());
        m_nodes.push_back({assembly});
    }
    return node;
}

void TUsageFinder::AddUse(const TUse& use)
{
    m_nodes[size_t(use.item)].usedIn += int(m_uses.size());
    m_nodes[size_t(use.holder)].holds += int(m_uses.size());
    m_uses.push_back(use);
}

void TUsageFinder::AddUse(int item, const TArvRecord& row)
{
    AddUse({item, NodeOf(AssemblyOfRow(row)), row.GetValue(KATALOG::K_LFDNR), row.GetValue(KATALOG::K_POS),
            row.GetValue(KATALOG::K_MENGE), row.GetValue(KATALOG::K_MENGEART)});
}

void TUsageFinder::Stop()
{
    // A second run would link the tops to skyNode twice.
    if (std::exchange(m_isDone, true))
        return;
    // Unread nodes become tops, since a search that was stopped knows nothing above them. Of the
    // others it is the given top, or without one each node that nothing holds.
    for (int node = skyNode + 1; node < std::ssize(m_nodes); ++node) {
        const TNode& assembly = m_nodes[size_t(node)];
        if (node >= m_firstUnreadNode || (m_top.IsEmpty() ? !assembly.isHeld : assembly.id == m_top))
            AddUse({node, skyNode});
    }
    // Trimming must precede FindCycle, which waits for each holder in usedIn and would take one
    // outside the tops for a cycle.
    KeepWhatLiesBelowTops();
    const auto order = [this](int index) {
        const TUse& use = m_uses[size_t(index)];
        const TAssemblyKey& holder = m_nodes[size_t(use.holder)].id;
        return std::tie(holder.number, holder.version, use.runningNumber);
    };
    for (TNode& node : m_nodes)
        for (QList<int>* uses : {&node.usedIn, &node.holds})
            if (!std::ranges::is_sorted(*uses, {}, order))
                std::ranges::stable_sort(*uses, {}, order);
    m_hasCycle = FindCycle();
}

// Marks what can be reached down from skyNode and drops the uses in other holders. The holds lists
// need no trimming, because each node was found on the climb from the part and so leads back down
// to it.
void TUsageFinder::KeepWhatLiesBelowTops()
{
    std::vector<bool> isBelow(m_nodes.size());
    isBelow[skyNode] = true;
    for (QList<int> open = {skyNode}; !open.isEmpty();)
        for (const int use : std::as_const(m_nodes[size_t(open.takeLast())].holds))
            if (const int item = m_uses[size_t(use)].item; !isBelow[size_t(item)]) {
                isBelow[size_t(item)] = true;
                open += item;
            }
    for (TNode& node : m_nodes)
        node.usedIn.removeIf([&](int use) { return !isBelow[size_t(m_uses[size_t(use)].holder)]; });
}

// Going down, a node is passed once all its holders are. Behind a cycle, the part never is.
bool TUsageFinder::FindCycle() const
{
    // Say the top T holds A, A holds the part and B, and B holds A. Passing T counts 1 of A's 2
    // holders, so A is never opened and the part stays at 0 of 1.
    std::vector<int> passedHolders(m_nodes.size());
    for (QList<int> open = {skyNode}; !open.isEmpty();)
        for (const int use : m_nodes[size_t(open.takeLast())].holds)
            if (const auto item = size_t(m_uses[size_t(use)].item);
                ++passedHolders[item] == m_nodes[item].usedIn.size())
                open += int(item);
    return passedHolders[partNode] < m_nodes[partNode].usedIn.size();
}

int TUsageFinder::EndOf(int use, TUsageDirection direction) const
{
    return direction == Upwards ? m_uses.at(size_t(use)).holder : m_uses.at(size_t(use)).item;
}

int TUsageFinder::EndOf(const TWay& way, TUsageDirection direction) const
{
    if (way.isEmpty())
        return direction == Upwards ? partNode : skyNode;
    return EndOf(way.last(), direction);
}

const QList<int>& TUsageFinder::UsesFrom(int node, TUsageDirection direction) const
{
    return direction == Upwards ? m_nodes[size_t(node)].usedIn : m_nodes[size_t(node)].holds;
}

// Extends the way to the far end if that can be reached without passing a node twice. On failure
// the way is left as it was.
bool TUsageFinder::Complete(TWay& way, TUsageDirection direction) const
{
    QSet<int> passed;
    for (const int use : std::as_const(way))
        passed += EndOf(use, direction);
    return passed.size() == way.size() && Complete(way, direction, passed);
}

bool TUsageFinder::Complete(TWay& way, TUsageDirection direction, QSet<int>& passed) const
{
    const int end = EndOf(way, direction);
    if (end == partNode || end == skyNode)
        return true;
    for (const int use : UsesFrom(end, direction)) {
        if (passed.contains(EndOf(use, direction)))
            continue;
        // A node stays in passed even after a dead end, so it is tried once. No way is missed: a
        // branch that turned back at a node still being searched is covered by that node's own
        // remaining uses.
        passed += EndOf(use, direction);
        way += use;
        if (Complete(way, direction, passed))
            return true;
        way.removeLast();
    }
    return false;
}

bool TUsageFinder::IsStep(const TWay& way, int use, TUsageDirection direction) const
{
    const int end = EndOf(use, direction);
    if (end == skyNode ||
        (direction == Upwards && !way.isEmpty() && IsCatalogueRoot(m_nodes[size_t(end)].id)))
        return false;
    // Without a cycle each use that is left leads on to the end, so the costly trial can be
    // spared.
    if (!m_hasCycle)
        return true;
    TWay longer = way + TWay{use};
    return Complete(longer, direction);
}

QList<TUsageFinder::TWay> TUsageFinder::WaysOn(const TWay& way, TUsageDirection direction) const
{
    QList<TWay> ways;
    for (const int use : UsesFrom(EndOf(way, direction), direction)) {
        if (!IsStep(way, use, direction))
            continue;
        TWay longer = way;
        longer += use;
        // Top down, the ways through the root take its place. If it holds A, the way to the root
        // is replaced by the one through it that ends at A.
        if (direction == TopDown && IsCatalogueRoot(m_nodes[size_t(EndOf(use, direction))].id))
            ways += WaysOn(longer, direction);
        else
            ways += longer;
    }
    return ways;
}

bool TUsageFinder::GoesOn(const TWay& way, TUsageDirection direction) const
{
    return std::ranges::any_of(UsesFrom(EndOf(way, direction), direction),
                               [&](int use) { return IsStep(way, use, direction); });
}

TUsageStep TUsageFinder::LastStepOf(const TWay& way, TUsageDirection direction) const
{
    const TUse& use = m_uses.at(size_t(way.last()));
    return {m_nodes[size_t(EndOf(way, direction))].id, use.position, use.quantity, use.unit};
}

TUsagePlace TUsageFinder::PlaceOf(TWay way, TUsageDirection direction) const
{
    // Take a way up from the part to A and on to B, a top. Complete adds the link from B to
    // skyNode, and turned round the uses are those of B, A and the part. The last one gives the
    // running number and is cut, which leaves the path B, A. Where several ways lead to a top, the
    // first one found counts.
    if (direction == Upwards) {
        Complete(way, direction);
        std::ranges::reverse(way);
    }
    TUsagePlace place = {{}, m_uses.at(size_t(way.last())).runningNumber};
    if (way.size() > 1)  // else it is a top, which no list holds
        way.removeLast();
    for (const int use : std::as_const(way))
        place.path += m_nodes[size_t(EndOf(use, TopDown))].id;
    return place;
}
