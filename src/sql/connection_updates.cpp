/*
 * Lets readers see the main database and an attached update database as one set of rows.
 * AttachUpdateDataBase connects the update, and SourceOfUpdates then decides for each table
 * whether the update has a say; if it returns this very object, there is nothing to merge. Lists
 * go through ReadMerged, which lays the update's rows over the main ones, while FindRecord asks
 * the update first and saves the merge where it can. ReadRecord and ReadRecords keep their results
 * in the row memory, which has to be dropped whenever the update changes.
 */
#include "configuration/built_in_tables.h"
#include "sql/connection.h"
#include "sql/sql_keys.h"
#include "sql/update_layer.h"

static TArvRecords WithoutDeleted(TArvRecords rows)
{
    rows.DeleteIf(std::mem_fn(&TArvRecord::IsDeleted));
    return rows;
}

// Each key field becomes a condition of its own. An empty key gives a select without conditions,
// which asks for all rows.
static TSqlSelect SelectRows(const QString& table, const TArvKey& key, const QString& comparison, bool upper)
{
    TSqlSelect select;
    select.mainTable = table;
    for (const TArvKeyField& field : key)
        select.where.AddFunctionCondition(upper ? QString("upper") : QString(), {table, field.name},
                                          comparison, field.value);
    return select;
}

static std::optional<TArvRecord> ReadFirst(const TArvDbsQuery& query)
{
    return query.Eof() ? std::nullopt : std::optional(query.ReadQueryRecord());
}

static std::optional<TArvRecord> FirstOf(const TArvRecords& rows)
{
    return rows.Count() > 0 ? std::optional(rows.GetRecord(0)) : std::nullopt;
}

// Without a configuration the update is detached. The result is true only if this call made the
// connection: false also comes back when an update was already active.
bool TArvDbsNat::AttachUpdateDataBase(TArvConfig* config)
{
    // Remembered rows may contain rows of the former update.
    m_rowMemory.Forget();
    // Configurations are compared by address, so the same object keeps its existing update
    // database.
    if (!config || (m_updateDataBase && &m_updateDataBase->GetConfig() != config))
        m_updateDataBase.reset();
    if (!config)
        return false;
    if (!m_updateDataBase)
        m_updateDataBase = std::make_unique<TArvDbsNat>(*config);
    if (IsUpdateDataBaseActive() || m_config.Read(keys::UpdateIsNew))
        return false;
    m_updateDataBase->SetConnected(true);
    ShareEngineWithUpdate();
    return m_updateDataBase->IsConnected();
}

// Lets both connections work through one engine if they lead to the same catalogue. An open
// transaction of the update prevents this, because it belongs to the engine that would be
// replaced.
void TArvDbsNat::ShareEngineWithUpdate()
{
    if (IsConnected() && m_updateDataBase && m_updateDataBase->IsConnected() &&
        m_updateDataBase->GetTransactionCount() == 0 &&
        GetDataBase().HasSameCatalogue(m_updateDataBase->GetDataBase())) {
        m_updateDataBase->m_engine = m_engine;
        m_updateDataBase->m_borrowsEngine = true;
    }
}

// Every reader asks this, and the engine remembers the answer; TableExists would ask the database.
static bool HasTable(TArvDbsNat& database, const QString& table)
{
    return !database.GetDataBase().GetColumns(table).empty();
}

// Being connected is not enough: a database without the table KATALOG does not count as an update.
bool TArvDbsNat::IsUpdateDataBaseActive() const
{
    return m_updateDataBase && m_updateDataBase->IsConnected() && HasTable(*m_updateDataBase, KATALOG);
}

// Tables with user data stay with the main database even while an update is active.
TArvDbsNat& TArvDbsNat::OwnerOfTable(const QString& table)
{
    return !IsUserDataTable(table) && IsUpdateDataBaseActive() ? *m_updateDataBase : *this;
}

// The catalogue may have got a table of its own that the update, made before, lacks.
TArvDbsNat& TArvDbsNat::SourceOfUpdates(const QString& table)
{
    TArvDbsNat& owner = OwnerOfTable(table);
    return &owner == this || HasTable(owner, table) ? owner : *this;
}

TArvRecords TArvDbsNat::ReadRows(TArvDbsQuery query)
{
    TArvRecords rows;
    for (; !query.Eof(); query.Next())
        rows.Add(query.ReadQueryRecord());
    return rows;
}

// The query has to be opened on the database passed to it, not on this object. The rows are
// marked, so that later code can tell where they came from. If the update has no say in the table,
// the result is empty.
TArvRecords TArvDbsNat::ReadUpdates(const QString& table, const TOpenQuery& open)
{
    TArvDbsNat& owner = SourceOfUpdates(table);
    TArvRecords updates = &owner == this ? TArvRecords() : ReadRows(open(owner));
    for (int i = 0; i < updates.Count(); ++i)
        updates.GetRecord(i).SetFromUpdate(true);
    return updates;
}

// All readers merge alike. They differ in what they make of rows that the main database itself marks as
// deleted: without an update, some show them.
TArvRecords TArvDbsNat::ReadMerged(const QString& table, const TArvKey& asked, const TOpenQuery& open,
                                   bool dropsDeleted)
{
    // The same query runs on both databases, so that both sides are chosen by the same condition.
    TArvRecords rows = ReadRows(open(*this));
    const TArvRecords updates = ReadUpdates(table, open);
    if (updates.Count() > 0)
        LayOver(rows, updates,
                m_updateDataBase->GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table));
    DropOutdated(*this, table, asked, rows);
    // Rows marked as deleted are removed only after LayOver has seen them, so that a deletion in
    // the update can reach the main row. Without dropsDeleted, a single row from the update is
    // enough to have them removed.
    return dropsDeleted || updates.Count() > 0 ? WithoutDeleted(std::move(rows)) : rows;
}

std::optional<TArvRecord> TArvDbsNat::ReadRecord(const QString& table, const TArvKey& key)
{
    if (!m_rowMemory.IsKeeping())
        return FindRecord(table, key);
    // A null pointer means that the key was not asked before. An empty list means that it was
    // asked and no row was found, which spares the database a second search.
    if (const TArvRecords* known = m_rowMemory.Find(table, key, TRowMemory::FirstRow))
        return FirstOf(*known);
    const std::optional<TArvRecord> row = FindRecord(table, key);
    TArvRecords rows;
    if (row)
        rows.Add(*row);
    m_rowMemory.Keep(table, key, TRowMemory::FirstRow, rows);
    return row;
}

// Takes the first row of the update and asks the main database only if there is none. Without an
// update the first row is returned even if it is marked as deleted.
std::optional<TArvRecord> TArvDbsNat::FindRecord(const QString& table, const TArvKey& key)
{
    TArvDbsNat& owner = SourceOfUpdates(table);
    std::optional<TArvRecord> row = ReadFirst(owner.OpenQuery(table, key));
    if (&owner == this)
        return row;
    if (row)
        row->SetFromUpdate(true);
    else
        row = ReadFirst(OpenQuery(table, key));
    TArvRecords current;
    if (row && !row->IsDeleted())
        current.Add(*row);
    DropOutdated(*this, table, key, current);
    // If the row found is marked as deleted or was dropped as outdated, current is empty. The full
    // merge below then looks for another row with the same key values.
    if (!row || current.Count() > 0)
        return row;
    return FirstOf(ReadRecords(table, key));  // others may share a part of the key
}

TArvRecords TArvDbsNat::ReadRecords(const QString& table, const TArvKey& key)
{
    if (const TArvRecords* known = m_rowMemory.Find(table, key, TRowMemory::AllRows))
        return *known;
    TArvRecords rows = ReadMerged(
        table, key, [&](TArvDbsNat& database) { return database.OpenQuery(table, key); }, true);
    m_rowMemory.Keep(table, key, TRowMemory::AllRows, rows);
    return rows;
}

TArvRecords TArvDbsNat::ReadRecordsLike(const QString& table, const TArvKey& patterns)
{
    return ReadMerged(
        table, patterns, [&](TArvDbsNat& database) { return database.OpenQueryLike(table, patterns); },
        false);
}

TArvRecords TArvDbsNat::ReadAllRecords(const QString& table)
{
    return ReadMerged(
        table, {}, [&](TArvDbsNat& database) { return database.OpenTable(table); }, false);
}

TArvRecords TArvDbsNat::ReadRecordsBySelect(const QString& table, const TArvKey& key, bool upper)
{
    const TSqlSelect select = SelectRows(table, key, "=", upper);
    return ReadMerged(
        table, key, [&](TArvDbsNat& database) { return database.OpenSelect(select); }, false);
}

TArvRecords TArvDbsNat::ReadRecordsLikeBySelect(const QString& table, const TArvKey& patterns, bool upper)
{
    const TSqlSelect select = SelectRows(table, patterns, "like", upper);
    return ReadMerged(
        table, patterns, [&](TArvDbsNat& database) { return database.OpenSelect(select); }, true);
}

// Sorts by those primary key fields that the database really has, since the description may name
// more.
TArvRecords TArvDbsNat::ReadRecordsWhere(const QString& table, const TSqlCondition& condition)
{
    TSqlSelect select;
    select.mainTable = table;
    select.where = condition;
    for (const QString& field : m_config.GetDataBaseDescription()->GetPrimaryKeyFields(table))
        if (FieldExists(table, field))
            select.orderBy.AddField(table, field);
    // A free condition cannot be expressed as a key, so DropOutdated gets one nameless field. An
    // empty key is what ReadAllRecords passes for the whole table.
    const TArvKey anyField = {{{}, {}}};
    return ReadMerged(
        table, anyField, [&](TArvDbsNat& database) { return database.OpenSelect(select); }, true);
}

// Asks the update alone; the result is empty if the update has no say in the table.
TArvRecords TArvDbsNat::ReadUpdateRecords(const QString& table, const TArvKey& key)
{
    return WithoutDeleted(
        ReadUpdates(table, [&](TArvDbsNat& database) { return database.OpenQuery(table, key); }));
}

std::optional<TArvRecord> TArvDbsNat::ReadUpdateRecord(const QString& table, const TArvKey& key)
{
    return FirstOf(ReadUpdateRecords(table, key));
}

bool TArvDbsNat::IsHeldByUpdate(const QString& table, const TArvKey& key)
{
    TArvDbsNat& owner = SourceOfUpdates(table);
    // With a shared engine both names lead to the same rows, so nothing is held apart. Rows marked
    // as deleted count as held, because only their presence is tested.
    return &owner != this && owner.m_engine != m_engine && !owner.OpenStoredRows(table, key).Eof();
}

// Looks for presence only: rows marked as deleted count, and no row filter is applied.
bool TArvDbsNat::RecordExists(const QString& table, const TArvKey& key)
{
    // The range query goes straight to the engine, past the cutting in OpenQuery, so the key is
    // cut here.
    const TArvKey storedKey = CutKey(table, key);
    // Like any query, a range takes the values as they are; it can stop at the first row.
    const auto isIn = [&](TArvDbsNat& database) {
        return !database.GetDataBase().OpenRangeQuery(table, storedKey, storedKey, {}, 1).Eof();
    };
    TArvDbsNat& owner = SourceOfUpdates(table);
    return isIn(*this) || (&owner != this && isIn(owner));
}

std::optional<QByteArray> TArvDbsNat::ReadBlob(const QString& table, const TArvKey& key, const QString& field,
                                               bool alsoUpdate)
{
    TArvDbsNat& owner = alsoUpdate ? SourceOfUpdates(table) : *this;
    // If the update has the row, its answer is final: a blob missing there is not looked up in the
    // main database.
    if (&owner != this && !owner.OpenQuery(table, key).Eof())
        return owner.ReadBlob(table, key, field);
    return GetDataBase().ReadBlob(table, CutKey(table, key), field);
}
