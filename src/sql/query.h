// TArvDbsQuery: the rows that a query has found. It stands on the first one and closes itself.
#pragma once

#include "sql/record.h"

#include <functional>

// An engine hands over all rows when it opens a query, or a whole table in blocks, so that nobody else waits
// for a query that is read slowly. Blobs are empty here: they are read by key. Fields are found by their
// names in any case, the first one where tables that are joined share a name; an unknown one is an
// NqException, a wrong index or reading at the end a std::out_of_range.
class TArvDbsQuery
{
public:
    using TRow = QStringList;                               // a value for each column
    using TNextBlock = std::function<std::vector<TRow>()>;  // empty at the end
    using TSkipRow = std::function<bool(const QString& table, const TArvDbsQuery& query)>;
    using TGetText = std::function<void(const QString& field, QString& text)>;

    TArvDbsQuery() = default;  // no rows
    TArvDbsQuery(const QString& table, const QStringList& columns, std::vector<TRow> rows,
                 TNextBlock nextBlock = {});
    TArvDbsQuery(TArvDbsQuery&&) = default;  // a copy would take blocks away from the other one
    TArvDbsQuery& operator=(TArvDbsQuery&&) = default;

    const QString& GetQueryTableName() const
    {
        return m_table;
    }  // of a select, its main table; none for SQL text
    const QStringList& Columns() const { return m_columns; }  // in upper case
    bool QueryHasField(const QString& field) const;
    int GetQueryRecordCount();  // reads all of them

    bool Eof() const { return m_position == m_rows.size(); }
    void First();
    void Next();
    void SetSkipRow(TSkipRow skipRow);  // rows that it skips are passed over by all of these

    QString ReadQueryField(const QString& field) const;
    QString ReadQueryFieldByIndex(int index) const;
    TArvRecord ReadQueryRecord() const;
    bool Locate(const TArvKey& values);  // the first row with these values; else the query is at its end

    // May change what TArvDbsNat::ReadDisplayText gives for this query.
    void SetGetTextFunction(TGetText getText) { m_getText = std::move(getText); }
    const TGetText& GetTextFunction() const { return m_getText; }

private:
    void Settle();  // moves on to the first row that is not skipped
    void PrepareRecords() const;

    QString m_table;
    QStringList m_columns;
    std::vector<TRow> m_rows;  // those read so far
    TNextBlock m_nextBlock;
    size_t m_position = 0;
    TSkipRow m_skipRow;
    TGetText m_getText;
    mutable TArvRecord m_emptyRecord;  // what all records are copied from, once the first one is read
    mutable std::vector<int> m_columnOfField;
};
