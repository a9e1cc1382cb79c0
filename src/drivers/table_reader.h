// TTableReader: reads a whole table in the order of its key, block by block, each twice as long as the last.
#pragma once

#include "drivers/sql_connection.h"
#include "sql/sql_dialect.h"

class TTableReader
{
public:
    // The select has no conditions; the columns are those that it gives.
    TTableReader(std::shared_ptr<TSqlConnection> connection, const TSqlDialect& dialect,
                 const QString& select, const QStringList& columns, const QStringList& keyFields);

    std::vector<TArvDbsQuery::TRow> operator()();  // the next block; none at the end

private:
    bool IsLast(const TArvDbsQuery::TRow& row) const;

    std::shared_ptr<TSqlConnection> m_connection;
    TSqlDialect m_dialect;
    QString m_select;
    QString m_order;
    QList<qsizetype> m_keyColumns;
    TArvKey m_last;
    bool m_isFirst = true;
    bool m_isAtEnd = false;
    int m_blockSize = 1000;
};
