// Asking for many keys at once: on a slow line it is the number of questions that takes the time.
#pragma once

#include "database/sql_model.h"

#include <QSet>

class TArvDbsNat;

TSqlCondition EqualsAnyOf(const TSqlField& field, const QStringList& values);

// TStoredKeys: finds out with one query which of some hundred keys have no rows, so that nobody asks for
// those one by one. All keys name the same fields in the same order.
class TStoredKeys
{
public:
    TStoredKeys() = default;
    TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys);

    // False only for one of those keys, if neither the database nor its update has a row of it.
    bool MayHaveRows(const TArvKey& key) const;

private:
    QSet<QStringList> m_missing;
};
