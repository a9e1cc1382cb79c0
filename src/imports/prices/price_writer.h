// TPriceWriter: writes rows of PREISE. It reads the stored keys in blocks instead of asking for each row, so
// it needs a transaction that keeps other viewers from writing.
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
    // So that an older list can tell which prices are newer, also when they have stayed the same.
    void Stamp(std::span<const TPriceRow> rows, const QString& stamp);
    bool Exists(const TArvRecord& record) { return Exists(KeyOf(record)); }
    void Insert(const TArvRecord& record, QStringList* warnings);

private:
    bool Merge(std::span<const TPriceRow> rows);  // false when they must be applied one by one
    void Apply(const TPriceRow& row, QStringList& warnings);
    TArvKey KeyOf(const TArvRecord& record) const;  // as it is stored: too long values are cut
    bool Exists(const TArvKey& key);

    TArvDbs& m_dbs;
    QStringList m_keyFields;
    bool m_wasEmpty;
    TStoredKeys m_storedKeys;  // the stored keys around the rows that are written next
    // Keys of the rows written by this object, with those made equal that a server might take for the same
    QSet<QString> m_ownRows;
};
