// Asking for many keys at once: on a slow line it is the number of questions that takes the time.
#pragma once

#include "sql/sql_model.h"

#include <QSet>

class TArvDbsNat;

QString ComparableKeyValue(const QString& value);  // a server may overlook letter case and blanks at the end

TSqlCondition EqualsAnyOf(const TSqlField& field, const QStringList& values);
TSqlCondition EqualsAnyKey(const QString& table, const std::vector<TArvKey>& keys);  // of some dozens

// Reads the rows of the keys, which name the same fields in the same order, into the database's memory
// (TKeepRows), from where ReadRecord and ReadRecords then have them. A hundred keys take one query, and one
// more with an update attached; then only keys of the table's primary key are read.
void ReadAhead(TArvDbsNat& database, const QString& table, std::vector<TArvKey> keys);

// What TArvDbsNat::ReadRecord gives for each of the keys
std::vector<std::optional<TArvRecord>> ReadRecordOfEach(TArvDbsNat& database, const QString& table,
                                                        const std::vector<TArvKey>& keys);

// TStoredKeys: finds out with one query which of some hundred keys have no rows, so that nobody asks for
// those one by one. All keys name the same fields in the same order.
class TStoredKeys
{
public:
    TStoredKeys() = default;
    TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys);

    // False only for one of those keys, if neither the database nor its update has a row of it.
    bool MayHaveRows(const TArvKey& key) const;
    // True only if there is one with just these values; a server may also find those in other letter case.
    bool HasRows(const TArvKey& key) const;

private:
    QSet<QStringList> m_missing;
    QSet<QStringList> m_stored;
};
