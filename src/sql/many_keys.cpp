/*
 * Turns many keys into one condition, so that a single query reads the rows of all of them.
 * ReadAhead drops repeated and known keys and hands the rest in portions to KeepRows, which puts
 * the rows into the database's row memory; the two reading functions then go key by key.
 * TStoredKeys keeps its own sets instead. Both ways also compare a coarser form of the values,
 * because a server may take different texts for the same.
 */
#include "sql/many_keys.h"

#include "sql/connection.h"
#include "sql/update_layer.h"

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

QStringList ComparableValuesOf(const TArvKey& key)
{
    QStringList values = ValuesOf(key);
    std::ranges::transform(values, values.begin(), ComparableKeyValue);
    return values;
}

QStringList NamesOf(const TArvKey& key)
{
    QStringList names;
    for (const TArvKeyField& field : key)
        names += field.name;
    return names;
}

QStringList PrimaryKeyOf(TArvDbsNat& database, const QString& table)
{
    return database.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table);
}

// The rows of all keys. Nothing when the database takes keys for equal that differ: then it alone can tell
// which row is whose.
std::optional<TArvRecords> SelectRows(TArvDbsNat& database, const QString& table,
                                      std::span<const TArvKey> keys)
{
    QSet<QStringList> asked;
    QSet<QStringList> alike;
    for (const TArvKey& key : keys) {
        asked += ValuesOf(key);
        alike += ComparableValuesOf(key);
    }
    // Of "Ab" and "AB", asked has two entries and alike has one, so the query is not even sent.
    if (alike.size() < asked.size())
        return std::nullopt;

    const QStringList names = NamesOf(keys.front());
    TSqlSelect select;
    select.mainTable = table;
    select.where = EqualsAnyKey(table, {keys.begin(), keys.end()});
    for (const QString& field : PrimaryKeyOf(database, table))
        if (database.FieldExists(table, field))
            select.orderBy.AddField(table, field);
    TArvRecords rows = TArvDbsNat::ReadRows(database.OpenSelect(select));
    const auto isAsked = [&](const TArvRecord& row) {
        return asked.contains(ValuesOf(row.GetValues(names)));
    };
    // A single row with other values, such as "ab" for "AB", makes the whole portion fail, and
    // KeepRows then keeps nothing of it.
    return std::ranges::all_of(rows, isAsked) ? std::optional(std::move(rows)) : std::nullopt;
}

// Keeps the rows of each key in the database's memory, as reading that key alone would find them.
void KeepRows(TArvDbsNat& database, const QString& table, std::span<const TArvKey> keys)
{
    TArvDbsNat& updates = database.SourceOfUpdates(table);
    const bool hasUpdates = &updates != &database;
    std::optional<TArvRecords> rows = SelectRows(database, table, keys);
    std::optional<TArvRecords> changes = hasUpdates ? SelectRows(updates, table, keys) : TArvRecords();
    if (!rows || !changes)
        return;
    const QStringList names = NamesOf(keys.front());
    const auto valuesOf = [&](const TArvRecord& row) { return ValuesOf(row.GetValues(names)); };
    QHash<QStringList, TArvRecord> first;
    for (int i = 0; i < changes->Count(); ++i)
        changes->GetRecord(i).SetFromUpdate(true);
    // Collected before deleted rows are dropped: the first row of each key from the update if
    // there is one, otherwise from the database. SelectRows has sorted by the primary key, so the
    // first one met counts.
    for (const TArvRecord& row : hasUpdates ? *changes : *rows)
        if (!first.contains(valuesOf(row)))
            first.insert(valuesOf(row), row);

    // A row that has come from one of the keys to another stands behind the rows that were there.
    const QStringList keyNames = PrimaryKeyOf(updates, table);
    LayOver(*rows, *changes, keyNames.isEmpty() ? keyNames : keyNames + names);
    DropOutdated(database, table, keys.front(), *rows);
    rows->DeleteIf(std::mem_fn(&TArvRecord::IsDeleted));
    QHash<QStringList, TArvRecords> rowsOfKeys;
    for (const TArvRecord& row : *rows)
        rowsOfKeys[valuesOf(row)].Add(row);
    for (const TArvKey& key : keys) {
        const TArvRecords all = rowsOfKeys.value(ValuesOf(key));
        TArvRecords one;
        // The update's row goes first. If it has none for the key, or one marked as deleted, the
        // first of the merged rows takes its place. Without an update, a first row marked as
        // deleted is kept here, though the list of all rows lacks it.
        if (const auto found = first.constFind(ValuesOf(key));
            found != first.cend() && !(hasUpdates && found->IsDeleted()))
            one.Add(*found);
        else if (all.Count() > 0)
            one.Add(all.GetRecord(0));
        database.GetRowMemory().Keep(table, key, TRowMemory::FirstRow, one);
        database.GetRowMemory().Keep(table, key, TRowMemory::AllRows, all);
    }
}

}  // namespace

// Blanks go at both ends, so " Ab" and "AB" both become "AB". Taking too much for equal is the
// careful side: SelectRows gives up, and TStoredKeys doesn't call the key missing.
QString ComparableKeyValue(const QString& value) { return value.trimmed().toUpper(); }

// 120 values make groups of 50, 50 and 20, which keeps the chains of "or" short. No values make an
// empty condition.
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

// Fields that are the same in all keys are compared once: then the database finds the rest through its index,
// and in a third of the time.
TSqlCondition EqualsAnyKey(const QString& table, const std::vector<TArvKey>& keys)
{
    TSqlCondition all;
    std::vector<size_t> different;
    // With the keys (A,1), (A,2) and (A,3), the first field is compared once with A, and only the
    // second is left in different; its values go to EqualsAnyOf.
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

// There must be at least one key, as the first gives the names. (A,1) and (B,2) ask for A or B and
// for 1 or 2, which also finds (A,2) and (B,1).
TSqlCondition EqualsAnyValues(const QString& table, const std::vector<TArvKey>& keys)
{
    TSqlCondition all;
    for (size_t field = 0; field < keys.front().size(); ++field) {
        QStringList values;
        for (const TArvKey& key : keys)
            values += key[field].value;
        values.removeDuplicates();
        all.AddCondition(EqualsAnyOf({table, keys.front()[field].name}, values));
    }
    return all;
}

void ReadAhead(TArvDbsNat& database, const QString& table, std::vector<TArvKey> keys)
{
    const TRowMemory& memory = database.GetRowMemory();
    if (!memory.IsKeeping())
        return;
    QSet<QStringList> seen;
    // A key that doesn't make seen grow is a repetition: of A, B, A the last one goes. The set is
    // captured by reference, since the algorithm may copy the predicate.
    std::erase_if(keys, [&](const TArvKey& key) {
        const qsizetype count = seen.size();
        seen += ValuesOf(key);
        return seen.size() == count || memory.Find(table, key, TRowMemory::FirstRow);
    });
    // 201 keys take two portions of 100; the last key is left to whoever reads it, since a query
    // for one key saves nothing.
    for (std::span<const TArvKey> rest = keys; rest.size() > 1;) {
        const auto next = rest.first(std::min(keysInQuery, rest.size()));
        KeepRows(database, table, next);
        rest = rest.subspan(next.size());
    }
}

std::vector<std::optional<TArvRecord>> ReadRecordOfEach(TArvDbsNat& database, const QString& table,
                                                        const std::vector<TArvKey>& keys)
{
    // Must come before ReadAhead, which does nothing unless the memory is keeping, and must live
    // until the loop is done. ReadAhead thins out its own copy of the keys, so a repeated key
    // still gets its entry.
    const TKeepRows keep(database);
    ReadAhead(database, table, keys);
    std::vector<std::optional<TArvRecord>> records;
    for (const TArvKey& key : keys)
        records.push_back(database.ReadRecord(table, key));
    return records;
}

TArvRecords ReadRecordsOfEach(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys)
{
    const TKeepRows keep(database);
    ReadAhead(database, table, keys);
    TArvRecords records;
    for (const TArvKey& key : keys)
        records.AppendCopies(database.ReadRecords(table, key));
    return records;
}

TStoredKeys::TStoredKeys(TArvDbsNat& database, const QString& table, const std::vector<TArvKey>& keys,
                         TReads reads)
{
    if (keys.empty())
        return;
    const QStringList names = NamesOf(keys.front());
    std::vector<TArvKey> storedKeys = keys;
    // A stored text can't be longer than its field, so a longer value is cut before the search: in
    // a field of three characters, ABCDE is looked up as ABC.
    for (TArvKey& key : storedKeys)
        for (TArvKeyField& field : key)
            field.value = database.TruncateToFieldLength(field.value, table, field.name);
    TSqlSelect select;
    select.mainTable = table;
    select.where = EqualsAnyValues(table, storedKeys);
    select.distinct = reads == Keys;
    if (reads == Keys)
        for (const QString& name : names)
            select.selectList.AddField(table, name);

    QSet<QStringList> found;
    // Asks the engine of one source at a time. Both sources fill found and m_stored, but m_rows
    // takes rows of the main database alone.
    const auto readFrom = [&](TArvDbsNat& source) {
        const TArvRecords rows = TArvDbsNat::ReadRows(source.GetDataBase().CreateAbfrageSql(select));
        for (const TArvRecord& row : rows) {
            m_stored += ValuesOf(row.GetValues(names));
            const QStringList values = ComparableValuesOf(row.GetValues(names));
            found += values;
            if (reads == Rows && &source == &database)
                m_rows[values].Add(row);
        }
    };
    readFrom(database);
    if (TArvDbsNat& updates = database.SourceOfUpdates(table); &updates != &database)
        readFrom(updates);
    // Rows that mix the values of several keys do no harm, as a key is looked up whole. The cut
    // values are searched, but the original ones noted, because MayHaveRows is asked with those.
    for (size_t i = 0; i < keys.size(); ++i)
        if (found.isEmpty() || !found.contains(ComparableValuesOf(storedKeys[i])))
            m_missing += ValuesOf(keys[i]);
}

bool TStoredKeys::MayHaveRows(const TArvKey& key) const { return !m_missing.contains(ValuesOf(key)); }

std::optional<TArvRecord> TStoredKeys::TakeRow(const TArvKey& key)
{
    // The entry goes even if nothing is returned. Rows with "Ab" and "AB" share one entry, so
    // neither is given; a single row must still match the key's own values.
    const TArvRecords rows = m_rows.take(ComparableValuesOf(key));
    return rows.Count() == 1 && rows.GetRecord(0).MatchesValues(key) ? std::optional(rows.GetRecord(0))
                                                                     : std::nullopt;
}

bool TStoredKeys::HasRows(const TArvKey& key) const { return m_stored.contains(ValuesOf(key)); }
