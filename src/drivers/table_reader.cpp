#include "drivers/table_reader.h"

#include "drivers/sql_clauses.h"

TTableReader::TTableReader(std::shared_ptr<TSqlConnection> connection, const TSqlDialect& dialect,
                           const QString& select, const QStringList& columns, const QStringList& keyFields)
    : m_connection(std::move(connection)),
      m_dialect(dialect),
      m_select(select),
      m_order(OrderByClause(keyFields))
{
    for (const QString& field : keyFields) {
        m_last.push_back({field, {}});
        m_keyColumns += columns.indexOf(field);
    }
}

std::vector<TArvDbsQuery::TRow> TTableReader::operator()()
{
    if (m_isAtEnd)
        return {};
    // Each block begins with the last row of the one before it, if that row still exists.
    TArvKey parameters;
    const QString where = m_isFirst ? QString() : BuildRangeClause(m_dialect, m_last, {}, parameters);
    std::vector<TArvDbsQuery::TRow> rows =
        m_connection->ReadRows(WithRowLimit(m_dialect, m_select + where + m_order, m_blockSize), parameters);
    m_isAtEnd = std::ssize(rows) < m_blockSize;
    if (!m_isFirst && !rows.empty() && IsLast(rows.front()))
        rows.erase(rows.begin());
    if (!rows.empty())
        for (size_t i = 0; i < m_last.size(); ++i)
            m_last[i].value = rows.back()[m_keyColumns[qsizetype(i)]];
    m_isFirst = false;
    m_blockSize *= 2;
    return rows;
}

bool TTableReader::IsLast(const TArvDbsQuery::TRow& row) const
{
    for (size_t i = 0; i < m_last.size(); ++i)
        if (row[m_keyColumns[qsizetype(i)]] != m_last[i].value)
            return false;
    return true;
}
