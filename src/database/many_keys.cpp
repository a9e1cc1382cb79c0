/*
 * Finds out which keys of a list have no rows. The query may return more combinations than were
 * asked for, so TStoredKeys compares whole keys in memory and keeps the missing ones. MayHaveRows
 * looks only into that set: its answer is as old as the object.
 */
#include "database/many_keys.h"

#include "database/connection.h"

namespace {

constexpr int valuesInGroup = 50;  // a chain of "or" counts as that many levels of nesting

QStringList ValuesOf(const TArvKey& key)
{
    QStringList values;
    for (const TArvKeyField& field : key)
        values += field.value;
    return values;
}

// A server may overlook letter case and blanks at the end.
QString Comparable(const QString& value) { return value.trimmed().toUpper(); }

// It also finds rows that mix the values of several keys; but it can use the table's index.
TSqlSelect SelectKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys)
{
    TSqlSelect select;
    select.mainTable = table;
    select.distinct = true;
    // The first key stands for the field names of all, so the list must not be empty; the
    // constructor sees to that.
    for (size_t field = 0; field < keys.front().size(); ++field) {
        QStringList values;
        // Each field is restricted on its own: the keys (A, 1) and (B, 2) also find a row (A, 2).
        for (const TArvKey& key : keys)
            values += key[field].value;
        values.removeDuplicates();
        const QString& name = keys.front()[field].name;
        for (QString& value : values)
            value = database.TruncateToFieldLength(value, table, name);
        select.selectList.AddField(table, name);
        select.where.AddCondition(EqualsAnyOf(select.selectList.last(), values));
    }
    return select;
}

void ReadKeys(TArvDbsNat& database, const TSqlSelect& select, QSet<QStringList>& found)
{
    for (TArvDbsQuery query = database.GetDataBase().CreateAbfrageSql(select); !query.Eof(); query.Next()) {
        QStringList values;
        for (int field = 0; field < select.selectList.size(); ++field)
            values += Comparable(query.ReadQueryFieldByIndex(field));
        found += values;
    }
}

}  // namespace

TSqlCondition EqualsAnyOf(const TSqlField& field, const QStringList& values)
{
    TSqlCondition any;
    // 120 values become groups of 50, 50 and 20.
    for (qsizetype first = 0; first < values.size(); first += valuesInGroup) {
        TSqlCondition group;
        for (const QString& value : values.mid(first, valuesInGroup))
            group.AddValueCondition(field, "=", value, TSqlConnector::Or);
        any.AddCondition(group, TSqlConnector::Or);
    }
    return any;
}

TStoredKeys::TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys)
{
    if (keys.empty())
        return;
    const TSqlSelect select = SelectKeys(database, table, keys);
    QSet<QStringList> found;
    ReadKeys(database, select, found);
    // The same object comes back when there is no separate source, which would only be asked
    // twice.
    if (TArvDbsNat& updates = database.SourceOfUpdates(table); &updates != &database)
        ReadKeys(updates, select, found);

    for (const TArvKey& key : keys) {
        QStringList values;
        if (!found.isEmpty())
            for (const TArvKeyField& field : key)
                values += Comparable(database.TruncateToFieldLength(field.value, table, field.name));
        // Stored as the caller has written them, since MayHaveRows neither shortens nor folds its
        // key.
        if (!found.contains(values))
            m_missing += ValuesOf(key);
    }
}

bool TStoredKeys::MayHaveRows(const TArvKey& key) const { return !m_missing.contains(ValuesOf(key)); }
