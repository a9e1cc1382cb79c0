/*
 * Reads a table in blocks, where the key of the first row not yet given out is the start of the
 * next query. That needs a key which no two rows share, so opening compares the described key with
 * the one the table really has, and falls back to a single query when they don't fit. The helpers
 * at the end serve this check and find stored rows again.
 */
#include "sql/block_reader.h"

#include "configuration/built_in_tables.h"

static bool IsInKey(const TFieldInfo& column) { return column.keyPosition > 0; }

// Only the table's own key is known to tell its rows apart: an older table may have another key than the one
// that is described now.
static bool IsKeyOfTable(const QStringList& fields, const std::vector<TFieldInfo>& columns)
{
    // The second test alone would accept a table without key columns, since all_of is true when
    // there is nothing to test. Described fields beyond the table's key do no harm: the rows still
    // differ.
    return std::ranges::any_of(columns, IsInKey) &&
           std::ranges::all_of(columns, [&](const TFieldInfo& column) {
               return !IsInKey(column) || fields.contains(column.name);
           });
}

bool TArvDbsBlockReader::Open(TArvDbsNat& database, const QString& table)
{
    Close();
    m_database = &database;
    m_table = table;
    if (!database.TableExists(table))
        return false;
    m_keyFields = database.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(table);
    RemoveMissingFields(database, table, m_keyFields);
    m_noKeyMode = !HasAllKeyFields(database, table) ||
                  !IsKeyOfTable(m_keyFields, database.GetDataBase().GetColumns(table));
    if (m_noKeyMode)
        m_query = database.GetDataBase().OpenTable(table, {}, 0);
    else
        OpenBlock({});
    return true;
}

// A block has one row more than is given out of it: the one with which the next block begins.
void TArvDbsBlockReader::OpenBlock(const TArvKey& start)
{
    Close();
    m_query = m_database->GetDataBase().OpenRangeQuery(m_table, start, {}, m_keyFields, m_blockSize + 1);
    m_rowsInBlock = 0;
}

bool TArvDbsBlockReader::ReadNext(TArvRecord& record)
{
    // With blocks of 2 and the rows A, B, C, the query brings all three. After A and B it stands
    // on C, which starts the next block and is given out there. A table that ends with B is at its
    // end here and costs no further query.
    if (!m_noKeyMode && !m_query.Eof() && m_rowsInBlock >= m_blockSize)
        OpenBlock(m_query.ReadQueryRecord().GetValues(m_keyFields));
    if (m_query.Eof())
        return false;
    record = m_query.ReadQueryRecord();
    m_query.Next();
    ++m_rowsInBlock;
    return true;
}

bool HasAllKeyFields(TArvDbsNat& database, const QString& table)
{
    const auto description = database.GetConfig().GetDataBaseDescription();
    return description->HasTable(table) && database.TableExists(table) &&
           std::ranges::all_of(description->GetPrimaryKeyFields(table),
                               [&](const QString& field) { return database.FieldExists(table, field); });
}

void RemoveMissingFields(TArvDbsNat& database, const QString& table, QStringList& fields)
{
    fields.removeIf([&](const QString& field) { return !database.FieldExists(table, field); });
}

TArvKey KeyOfStoredRow(TArvDbsNat& database, const QString& table, const TArvRecord& row)
{
    const std::vector<TFieldInfo>& columns = database.GetDataBase().GetColumns(table);
    // With a key, the places are made first and filled by position, whatever the order of the
    // columns: position 2 goes to index 1. Without one, the list starts empty and grows by each
    // text column except the time stamp.
    TArvKey key(size_t(std::ranges::count_if(columns, IsInKey)));
    const bool hasKey = !key.empty();
    for (const TFieldInfo& column : columns) {
        if (hasKey ? !IsInKey(column) : column.kind != TDataType::Text || column.name == KATALOG::T_STAMP)
            continue;
        TArvKeyField& field = hasKey ? key.at(size_t(column.keyPosition - 1)) : key.emplace_back();
        field = {column.name, database.TruncateToFieldLength(row.GetValue(column.name), table, column.name)};
    }
    return key;
}
