// TPriceWriter: writes rows of PREISE, and finds out which are there without asking for each. In a
// transaction that no other viewer can write in.
#pragma once

#include "imports/prices/price_rows.h"
#include "sql/many_keys.h"

#include <span>

class TArvDbs;

class TPriceWriter
{
public:
    explicit TPriceWriter(TArvDbs& dbs);

    void Write(std::span<const TPriceRow> rows, QStringList& warnings, const std::function<bool()>& goesOn);
    bool Exists(const TArvRecord& record) { return Exists(KeyOf(record)); }
    void Insert(const TArvRecord& record, QStringList* warnings);

private:
    void Apply(const TPriceRow& row, QStringList& warnings);
    TArvKey KeyOf(const TArvRecord& record) const;  // as it is stored: too long values are cut
    bool Exists(const TArvKey& key);

    TArvDbs& m_dbs;
    QStringList m_keyFields;
    bool m_wasEmpty;
    TStoredKeys m_storedKeys;  // of the rows that come next
    QSet<QString> m_ownRows;   // written here; those that a server might take for the same are the same
};
