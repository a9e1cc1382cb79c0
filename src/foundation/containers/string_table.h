// TCustom2DStringArray: a table of texts by column and row that sorts itself by several columns.
#pragma once

#include "foundation/containers/sort_object.h"

#include <QStringList>
#include <vector>

struct TSortColumn
{
    int column = 0;  // one that the table does not have is skipped
    TSortKind kind = TSortKind::Text;
    bool descending = false;
};

// Every row has a cell for every column; new cells are empty. A wrong index is a std::out_of_range.
class TCustom2DStringArray
{
public:
    int ColCount() const { return m_colCount; }
    int RowCount() const { return int(m_rows.size()); }
    void SetColCount(int count);
    void SetRowCount(int count) { m_rows.resize(size_t(count), QStringList(m_colCount)); }

    const QString& GetCell(int column, int row) const;
    void SetCell(int column, int row, const QString& text);
    QStringList GetColumn(int column) const;
    void SetColumnFromList(int column, const QStringList& texts);  // gives the table a row for each text

    void AddRow(const QStringList& texts);                // makes a column for each text
    void AppendArray(const TCustom2DStringArray& other);  // the rows of the other table
    int FindRow(const QStringList& texts) const;          // the first that begins with these texts, or -1
    void DeleteRow(int row);                              // a wrong row is ignored
    void Clear() { m_rows.clear(); }                      // keeps the columns
    bool Equals(const TCustom2DStringArray& other) const;

    // Sorts by the first of these columns, then by the next. Rows that are equal in all keep their order.
    void Sort(std::vector<TSortColumn> columns);

private:
    int m_colCount = 0;
    std::vector<QStringList> m_rows;
};

using T2DStringArray = TCustom2DStringArray;
