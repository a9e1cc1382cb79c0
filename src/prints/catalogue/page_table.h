// TPrintPageTable: the first page of each assembly in a catalogue print. Assemblies count as they do in the
// print list, pages from 0.
#pragma once

#include <QHash>
#include <vector>

class TPrintPageTable
{
public:
    // A page that counts for the contents is final: it replaces one that doesn't, and stays. True when it was
    // taken as final.
    bool Record(int assembly, int page, bool isFinal);

    int FindPage(int assembly) const;  // -1 when there is none
    bool HasFinalPage(int assembly) const;
    int FindAssemblyOfPage(int page) const;  // the nearest that has begun by then; -1 when there is none

private:
    struct TEntry
    {
        int assembly;
        int page;
        bool isFinal;
    };

    const TEntry* Find(int assembly) const;

    std::vector<TEntry> m_entries;
    QHash<int, size_t> m_places;  // by their assemblies
};
