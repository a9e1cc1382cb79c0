// TPrintStructure: how the assemblies of a catalogue hang together, as far as its print wants to know, and
// the rules by which it leaves some of them out. Each assembly is read once.
#pragma once

#include "database/places.h"
#include "layouts/module_filter.h"
#include "sql/record.h"

#include <QHash>
#include <QSet>

class TArvDbs;

struct TPrintAssembly
{
    std::optional<TArvRecord> header = {};
    QString level = {};
    TArvRecords subAssemblies = {};  // the rows that lead to them, by their running numbers
    bool hasRows = false;            // with the header's
    bool hasEntries = false;
};

class TPrintStructure
{
public:
    TPrintStructure(TArvDbs& dbs, bool useFilter, const TPrintPropertyModuleFilterList& rules)
        : m_dbs(dbs),
          m_useFilter(useFilter),
          m_rules(rules)
    {}

    const TPrintAssembly& Find(const TAssemblyKey& assembly);
    static TAssemblyKey SubAssemblyOf(const TArvRecord& row);

    // Whether it may be printed, or stand in the contents and count for the numbers of chapters.
    bool IsAssemblyAllowed(const TAssemblyKey& assembly, bool forContents);
    bool AllowsChildren(const TAssemblyKey& assembly, bool forContents);  // what lies below it may
    // A hidden assembly then has the page of the first one below it.
    bool NumberingStartsAtSubAssemblies(const TAssemblyKey& assembly);

private:
    using TRule = TPrintPropertyModuleFilterListElement;

    bool Matches(const TRule& rule, const TAssemblyKey& assembly);
    bool IsRefused(const TAssemblyKey& assembly, bool forContents, bool forChildren);
    bool HasDrawings(const TAssemblyKey& assembly);
    bool HasValidChildren(const TAssemblyKey& assembly);
    bool FindValidChild(const TAssemblyKey& assembly, QSet<TAssemblyKey>& visited);

    TArvDbs& m_dbs;
    const bool m_useFilter;
    const TPrintPropertyModuleFilterList& m_rules;
    QHash<TAssemblyKey, TPrintAssembly> m_assemblies;
    QHash<TAssemblyKey, bool> m_hasDrawings;
    QHash<TAssemblyKey, bool> m_hasValidChildren;
};
