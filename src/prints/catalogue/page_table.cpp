/*
 * Keeps the first pages of the assemblies in a vector, with a hash of their indexes in it, which
 * stay valid because entries are only appended or overwritten in place.
 */
#include "prints/catalogue/page_table.h"

bool TPrintPageTable::Record(int assembly, int page, bool isFinal)
{
    const auto known = m_places.constFind(assembly);
    if (known == m_places.cend()) {
        // The size before the append is the index that the new entry gets.
        m_places.insert(assembly, m_entries.size());
        m_entries.push_back({assembly, page, isFinal});
        return isFinal;
    }
    TEntry& entry = m_entries[*known];
    if (!isFinal || entry.isFinal)
        return false;
    entry = {assembly, page, true};
    return true;
}

const TPrintPageTable::TEntry* TPrintPageTable::Find(int assembly) const
{
    const auto known = m_places.constFind(assembly);
    return known == m_places.cend() ? nullptr : &m_entries[*known];
}

int TPrintPageTable::FindPage(int assembly) const
{
    const TEntry* entry = Find(assembly);
    return entry ? entry->page : -1;
}

bool TPrintPageTable::HasFinalPage(int assembly) const
{
    const TEntry* entry = Find(assembly);
    return entry && entry->isFinal;
}

// A final page wins over one that isn't, however near that is.
int TPrintPageTable::FindAssemblyOfPage(int page) const
{
    // The pairs compare isFinal first: for page 6, a final entry on page 2 beats one on page 5
    // that isn't. On a tie the entry recorded first stays.
    const TEntry* best = nullptr;
    for (const TEntry& entry : m_entries)
        if (entry.page <= page &&
            (!best || std::pair(entry.isFinal, entry.page) > std::pair(best->isFinal, best->page)))
            best = &entry;
    return best ? best->assembly : -1;
}
