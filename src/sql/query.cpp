/*
 * Steps over rows that come all at once or block by block, and reads their values by name, by
 * index or as a record. Whatever moves the position or sets the filter ends in Settle, which
 * fetches blocks and passes over skipped rows, so that readers find the query on a valid row or at
 * its end. Blocks stay in memory once read, so First can go back without asking the engine again.
 */
#include "sql/query.h"

#include "foundation/system/errors.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

TArvDbsQuery::TArvDbsQuery(const QString& table, const QStringList& columns, std::vector<TRow> rows,
                           TNextBlock nextBlock)
    : m_table(table),
      m_columns(columns),
      m_rows(std::move(rows)),
      m_nextBlock(std::move(nextBlock))
{
    Settle();
}

bool TArvDbsQuery::QueryHasField(const QString& field) const { return m_columns.contains(field.toUpper()); }

// Walks to the end, which loads all remaining blocks. The old position is still right afterwards,
// because blocks are only appended.
int TArvDbsQuery::GetQueryRecordCount()
{
    const size_t position = m_position;
    int count = 0;
    for (First(); !Eof(); Next())
        ++count;
    m_position = position;
    return count;
}

void TArvDbsQuery::First()
{
    m_position = 0;
    Settle();
}

void TArvDbsQuery::Next()
{
    if (!Eof())
        ++m_position;
    Settle();
}

void TArvDbsQuery::SetSkipRow(TSkipRow skipRow)
{
    m_skipRow = std::move(skipRow);
    Settle();
}

QString TArvDbsQuery::ReadQueryField(const QString& field) const
{
    const qsizetype index = m_columns.indexOf(field.toUpper());
    if (index < 0)
        throw NqException(QStringLiteral("Unknown field in a query: ") + field);
    return ReadQueryFieldByIndex(int(index));
}

QString TArvDbsQuery::ReadQueryFieldByIndex(int index) const
{
    if (Eof())
        throw NqException("Behind the last row of a query, there is nothing to read");
    const TRow& row = m_rows[m_position];
    if (index < 0 || index >= row.size())
        throw std::out_of_range("Unknown field in a query: " + std::to_string(index));
    return row[index];
}

TArvRecord TArvDbsQuery::ReadQueryRecord() const
{
    if (m_columnOfField.empty())
        PrepareRecords();
    TArvRecord record = m_emptyRecord;
    for (int i = 0; i < record.FieldCount(); ++i)
        record.GetField(i).value = ReadQueryFieldByIndex(m_columnOfField[size_t(i)]);
    return record;
}

void TArvDbsQuery::PrepareRecords() const
{
    for (int column = 0; column < m_columns.size(); ++column) {
        // A repeated name keeps its first column: ID, NAME, ID give the columns 0 and 1, one for
        // each field of the record.
        if (m_emptyRecord.HasField(m_columns[column]))
            continue;
        m_emptyRecord.SetValue(m_columns[column], {});
        m_columnOfField.push_back(column);
    }
}

bool TArvDbsQuery::Locate(const TArvKey& values)
{
    if (values.empty())
        throw NqException("Locate: FieldNames.Count = 0");
    const auto isHere = [&] {
        return std::ranges::all_of(
            values, [this](const TArvKeyField& field) { return ReadQueryField(field.name) == field.value; });
    };
    First();
    while (!Eof() && !isHere())
        Next();
    return !Eof();
}

void TArvDbsQuery::Settle()
{
    for (;; ++m_position) {
        if (Eof() && m_nextBlock) {
            std::vector<TRow> block = m_nextBlock();
            // An empty block means the end, so the function is dropped and not called again.
            if (block.empty())
                m_nextBlock = {};
            std::ranges::move(block, std::back_inserter(m_rows));
        }
        // The end is tested first, because the filter reads the current row through this query,
        // and reading there would throw.
        if (Eof() || !m_skipRow || !m_skipRow(m_table, *this))
            return;
    }
}
