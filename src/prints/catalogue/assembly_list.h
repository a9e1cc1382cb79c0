// TPrintBaugruppenDatenList: the assemblies of a catalogue print, in the order of their pages or of the
// contents.
#pragma once

#include "database/places.h"
#include "sql/record.h"

#include <QHash>

struct TPrintBaugruppenDaten
{
    TArvRecord Record;           // the header; only the keys when it has none
    TArvRecord ReferenceRecord;  // the row that leads to it; for the root, its header
    QList<TAssemblyKey> Path;    // from the root to itself
    QString Chapter;             // "1.3.2"; empty for the root

    const TAssemblyKey& Id() const { return Path.last(); }
    bool IsSamePlace(const TPrintBaugruppenDaten& other) const;  // also reached by the same way
};

class TPrintBaugruppenDatenList
{
public:
    int Count() const { return int(m_items.size()); }
    const TPrintBaugruppenDaten& GetItem(int index) const { return m_items.at(size_t(index)); }
    void Add(TPrintBaugruppenDaten item);
    void Arrange(const QList<int>& order);  // the old places of the items

    bool Contains(const TAssemblyKey& assembly) const { return m_places.contains(assembly); }
    const QList<int>& PlacesOf(const TAssemblyKey& assembly) const;  // rising
    // The next place of the assembly from the start on, else the last one before it; -1 when it has none
    int Find(const TAssemblyKey& assembly, int start) const;

private:
    std::vector<TPrintBaugruppenDaten> m_items;
    QHash<TAssemblyKey, QList<int>> m_places;
};
