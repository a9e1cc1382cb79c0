/*
 * Cuts a table into ranges of one field that follow each other without a gap: each begins above
 * the end of the one before. The ends are looked up one at a time and kept in a list outside the
 * object, so another pass over the same list need not ask the database again. For that the slices
 * must grow alike in each pass.
 */
#include "search/table_slices.h"

#include "drivers/server_settings.h"
#include "sql/connection.h"
#include "sql/sql_dialect.h"

// The slices have 500, 1000, 2000 rows and so on; the seventh is the first with 32,000.
static constexpr int mostRowsInSlice = 32'000;

bool TTableSlices::RestrictToNext(TSqlCondition& condition)
{
    if (m_isOver)
        return false;
    if (m_next == m_ends.size())
        m_ends.push_back(FindEnd());
    const std::optional<QString> end = m_ends[m_next++];
    if (m_after)
        condition.AddValueCondition(m_field, ">", *m_after);
    if (end)
        condition.AddValueCondition(m_field, "<=", *end);
    m_after = end;
    // Without an end the slice is open above and takes all the rest. It is still handed out; false
    // comes with the next call.
    m_isOver = !end;
    m_rowCount = std::min(2 * m_rowCount, mostRowsInSlice);
    return true;
}

std::optional<QString> TTableSlices::FindEnd() const
{
    TArvDbsDataBase& engine = m_database.GetDataBase();
    // These can pass over rows without handing them out: on the disk, that takes a tenth of the time, and on
    // a slow line far less.
    if (m_database.IsLocal() || m_database.GetConfig().GetDatabaseType() == TMySqlSettings::typeName) {
        CheckTableName(m_field.table);
        // Offset 499 picks the 500th row. Others with the same value fall into this slice too,
        // because its end is included.
        const QString sql = QString("select %1 from %2 where %1 > :After order by %1 limit 1 offset %3")
                                .arg(CheckFieldName(m_field.field), engine.GetSelectTableName(m_field.table))
                                .arg(m_rowCount - 1);
        const TArvDbsQuery last = engine.CreateAbfrageSqlString(sql, {{"After", m_after.value_or("")}});
        return last.Eof() ? std::nullopt : std::optional(last.ReadQueryFieldByIndex(0));
    }
    TSqlSelect keys;
    keys.mainTable = m_field.table;
    keys.selectList += m_field;
    if (m_after)
        keys.where.AddValueCondition(m_field, ">", *m_after);
    keys.orderBy.AddField(m_field.table, m_field.field);
    keys.maxRows = m_rowCount;
    QString last;
    int count = 0;
    for (TArvDbsQuery query = engine.CreateAbfrageSql(keys); !query.Eof(); query.Next(), ++count)
        last = query.ReadQueryFieldByIndex(0);
    // Some servers know no empty text to compare with.
    return count < m_rowCount || last.isEmpty() ? std::nullopt : std::optional(last);
}
