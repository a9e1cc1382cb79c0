// Asking for many keys at once: on a slow line it is the number of questions that takes the time.
#pragma once

#include "sql/sql_model.h"

#include <QHash>
#include <QSet>

class TArvDbsNat;

QString ComparableKeyValue(const QString& value);  // a server may overlook letter case and blanks at the end

TSqlCondition EqualsAnyOf(const TSqlField& field, const QStringList& values);
TSqlCondition EqualsAnyKey(const QString& table, const std::vector<TArvKey>& keys);  // dozens of them
// Also finds rows that mix the values of several keys; but it can use the table's index, for hundreds of
// keys.
TSqlCondition EqualsAnyValues(const QString& table, const std::vector<TArvKey>& keys);

// Reads the rows of the keys, which name the same fields in the same order, into the database's memory
// (TKeepRows), from where ReadRecord and ReadRecords then have them. A hundred keys take one query. With an
// update attached they take two, and one more for each hundred rows if they aren't of the primary key.
void ReadAhead(TArvDbsNat& database, const QString& table, std::vector<TArvKey> keys);

// The first record of each key, as TArvDbsNat::ReadRecord gives it
std::vector<std::optional<TArvRecord>> ReadRecordOfEach(TArvDbsNat& database, const QString& table,
                                                        const std::vector<TArvKey>& keys);
// All records of the keys, one key after the other, as TArvDbsNat::ReadRecords gives them
TArvRecords ReadRecordsOfEach(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys);

// TStoredKeys: finds out with one query which of some hundred keys have no rows, so that nobody asks for
// those one by one. All keys name the same fields in the same order.
class TStoredKeys
{
public:
    enum TReads : quint8
    {
        Keys,
        Rows  // for writers: of the main database, as they are stored
    };

    TStoredKeys() = default;
    TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys,
                TReads reads = Keys);

    // False only for one of those keys, if neither the database nor its update has a row of it.
    bool MayHaveRows(const TArvKey& key) const;
    // True only if there is one with just these values; a server may also find those in other letter case.
    bool HasRows(const TArvKey& key) const;

    // The row that has the key, whose values must fit into their fields. None when the database may take
    // others for the same, nor a second time: whoever takes it writes it.
    std::optional<TArvRecord> TakeRow(const TArvKey& key);

private:
    QSet<QStringList> m_missing;
    QHash<QStringList, TArvRecords> m_rows;  // by ComparableKeyValue of their keys
    QSet<QStringList> m_stored;
};
