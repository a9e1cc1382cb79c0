#include "sql/many_keys.h"

#include "sql/connection.h"

#include <span>

namespace {

constexpr size_t keysInQuery = 100;
constexpr int valuesInGroup = 50;  // a chain of "or" counts as that many levels of nesting

QStringList ValuesOf(const TArvKey& key)
{
    QStringList values;
    for (const TArvKeyField& field : key)
        values += field.value;
    return values;
}

// It also finds rows that mix the values of several keys; but it can use the table's index.
TSqlSelect SelectKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys)
{
    TSqlSelect select;
    select.mainTable = table;
    select.distinct = true;
    for (size_t field = 0; field < keys.front().size(); ++field) {
        QStringList values;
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
            values += query.ReadQueryFieldByIndex(field);
        found += values;
    }
}

QStringList Comparable(QStringList values)
{
    std::ranges::transform(values, values.begin(), ComparableKeyValue);
    return values;
}

// An update can change any value of a row but those of its primary key.
bool IsInPrimaryKey(TArvDbsNat& updates, const QString& table, const TArvKey& key)
{
    const QStringList names = updates.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table);
    return std::ranges::all_of(key, [&](const TArvKeyField& field) { return names.contains(field.name); });
}

// The rows of each key that has any. Nothing when the database takes keys for equal that differ: then it
// alone can tell which row is whose.
std::optional<QHash<QStringList, TArvRecords>> SelectRowsOfEach(TArvDbsNat& database, const QString& table,
                                                                std::span<const TArvKey> keys)
{
    QSet<QStringList> asked;
    QSet<QString> alike;
    for (const TArvKey& key : keys) {
        QStringList values = ValuesOf(key);
        asked += values;
        std::ranges::transform(values, values.begin(), ComparableKeyValue);
        alike += values.join(u'\t');
    }
    if (alike.size() < asked.size())
        return std::nullopt;

    QStringList names;
    for (const TArvKeyField& field : keys.front())
        names += field.name;
    TSqlSelect select;
    select.mainTable = table;
    select.where = EqualsAnyKey(table, {keys.begin(), keys.end()});
    for (const QString& field : database.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table))
        if (database.FieldExists(table, field))
            select.orderBy.AddField(table, field);
    QHash<QStringList, TArvRecords> rows;
    for (const TArvRecord& row : TArvDbsNat::ReadRows(database.OpenSelect(select))) {
        const QStringList values = ValuesOf(row.GetValues(names));
        if (!asked.contains(values))
            return std::nullopt;
        rows[values].Add(row);
    }
    return rows;
}

}  // namespace

QString ComparableKeyValue(const QString& value) { return value.trimmed().toUpper(); }

TSqlCondition EqualsAnyOf(const TSqlField& field, const QStringList& values)
{
    TSqlCondition any;
    for (qsizetype first = 0; first < values.size(); first += valuesInGroup) {
        TSqlCondition group;
        for (const QString& value : values.mid(first, valuesInGroup))
            group.AddValueCondition(field, "=", value, TSqlConnector::Or);
        any.AddCondition(group, TSqlConnector::Or);
    }
    return any;
}

// What all keys share is asked once: then the database finds the rest through its index, and in a third of
// the time.
TSqlCondition EqualsAnyKey(const QString& table, const std::vector<TArvKey>& keys)
{
    TSqlCondition all;
    std::vector<size_t> different;
    for (size_t i = 0; !keys.empty() && i < keys.front().size(); ++i) {
        const TArvKeyField& first = keys.front()[i];
        if (std::ranges::all_of(keys, [&](const TArvKey& key) { return key[i].value == first.value; }))
            all.AddValueCondition({table, first.name}, "=", first.value);
        else
            different.push_back(i);
    }
    TSqlCondition any;
    if (different.size() == 1) {
        QStringList values;
        for (const TArvKey& key : keys)
            values += key[different.front()].value;
        any = EqualsAnyOf({table, keys.front()[different.front()].name}, values);
    } else if (!different.empty()) {
        for (const TArvKey& key : keys) {
            TSqlCondition rest;
            for (const size_t i : different)
                rest.AddValueCondition({table, key[i].name}, "=", key[i].value);
            any.AddCondition(rest, TSqlConnector::Or);
        }
    }
    if (!different.empty())
        all.AddCondition(any);
    return all;
}

void ReadAhead(TArvDbsNat& database, const QString& table, std::vector<TArvKey> keys)
{
    TRowMemory& memory = database.GetRowMemory();
    TArvDbsNat& updates = database.SourceOfUpdates(table);
    const bool hasUpdates = &updates != &database;
    if (!memory.IsKeeping() || keys.empty() || (hasUpdates && !IsInPrimaryKey(updates, table, keys.front())))
        return;
    std::erase_if(keys, [&](const TArvKey& key) { return memory.Find(table, key, TRowMemory::FirstRow); });
    for (std::span<const TArvKey> rest = keys; rest.size() > 1;) {
        const auto next = rest.first(std::min(keysInQuery, rest.size()));
        rest = rest.subspan(next.size());
        const auto rowsOfKeys = SelectRowsOfEach(database, table, next);
        const auto updatesOfKeys =
            hasUpdates ? SelectRowsOfEach(updates, table, next) : QHash<QStringList, TArvRecords>();
        if (!rowsOfKeys || !updatesOfKeys)
            continue;
        for (const TArvKey& key : next) {
            if (updatesOfKeys->contains(ValuesOf(key)))  // left to the readers, who merge the two
                continue;
            TArvRecords rows = rowsOfKeys->value(ValuesOf(key));
            TArvRecords first;
            if (rows.Count() > 0)
                first.Add(rows.GetRecord(0));
            memory.Keep(table, key, TRowMemory::FirstRow, first);
            rows.DeleteIf(std::mem_fn(&TArvRecord::IsDeleted));
            memory.Keep(table, key, TRowMemory::AllRows, rows);
        }
    }
}

std::vector<std::optional<TArvRecord>> ReadRecordOfEach(TArvDbsNat& database, const QString& table,
                                                        const std::vector<TArvKey>& keys)
{
    const TKeepRows keep(database);
    ReadAhead(database, table, keys);
    std::vector<std::optional<TArvRecord>> records;
    for (const TArvKey& key : keys)
        records.push_back(database.ReadRecord(table, key));
    return records;
}

TStoredKeys::TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys)
{
    if (keys.empty())
        return;
    const TSqlSelect select = SelectKeys(database, table, keys);
    ReadKeys(database, select, m_stored);
    if (TArvDbsNat& updates = database.SourceOfUpdates(table); &updates != &database)
        ReadKeys(updates, select, m_stored);

    QSet<QStringList> found;
    for (const QStringList& values : std::as_const(m_stored))
        found += Comparable(values);
    for (const TArvKey& key : keys) {
        QStringList values;
        if (!found.isEmpty())
            for (const TArvKeyField& field : key)
                values += database.TruncateToFieldLength(field.value, table, field.name);
        if (!found.contains(Comparable(values)))
            m_missing += ValuesOf(key);
    }
}

bool TStoredKeys::MayHaveRows(const TArvKey& key) const { return !m_missing.contains(ValuesOf(key)); }

bool TStoredKeys::HasRows(const TArvKey& key) const { return m_stored.contains(ValuesOf(key)); }
