/*
 * Keeps the assemblies in order along with a hash from each key to its places, so that one
 * occurring several times is found without a search through the list.
 */
#include "prints/catalogue/assembly_list.h"

bool TPrintBaugruppenDaten::IsSamePlace(const TPrintBaugruppenDaten& other) const
{
    return Path == other.Path && ReferenceRecord.Equals(other.ReferenceRecord);
}

void TPrintBaugruppenDatenList::Add(TPrintBaugruppenDaten item)
{
    // Count() is the new item's place only until it is appended. Places therefore rise, as Find's
    // binary search needs.
    m_places[item.Id()] += Count();
    m_items.push_back(std::move(item));
}

void TPrintBaugruppenDatenList::Arrange(const QList<int>& order)
{
    // Adding anew rebuilds the places; items missing from the order are dropped.
    const TPrintBaugruppenDatenList before = std::exchange(*this, {});
    for (const int place : order)
        Add(before.GetItem(place));
}

const QList<int>& TPrintBaugruppenDatenList::PlacesOf(const TAssemblyKey& assembly) const
{
    static const QList<int> none;
    const auto found = m_places.constFind(assembly);
    return found == m_places.cend() ? none : *found;
}

int TPrintBaugruppenDatenList::Find(const TAssemblyKey& assembly, int start) const
{
    const QList<int>& places = PlacesOf(assembly);
    const auto next = std::ranges::lower_bound(places, start);
    // With places {2, 7}, start 3 gives 7, and so does start 8.
    return next != places.end() ? *next : places.isEmpty() ? -1 : places.last();
}
