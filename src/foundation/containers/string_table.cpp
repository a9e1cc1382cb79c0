#include "foundation/containers/string_table.h"

#include <algorithm>
#include <stdexcept>

namespace {

void CheckIndex(const char* name, int index, int count)
{
    if (index < 0 || index >= count) {
        throw std::out_of_range(std::string("T2DStringArray, Indexfehler ") + name + ": Wert " +
                                std::to_string(index) + " liegt nicht zwischen 0 und " +
                                std::to_string(count - 1));
    }
}

}  // namespace

void TCustom2DStringArray::SetColCount(int count)
{
    for (QStringList& row : m_rows)
        row.resize(count);
    m_colCount = count;
}

const QString& TCustom2DStringArray::GetCell(int column, int row) const
{
    CheckIndex("Col", column, m_colCount);
    CheckIndex("Row", row, RowCount());
    return m_rows[size_t(row)][column];
}

void TCustom2DStringArray::SetCell(int column, int row, const QString& text)
{
    CheckIndex("Col", column, m_colCount);
    CheckIndex("Row", row, RowCount());
    m_rows[size_t(row)][column] = text;
}

QStringList TCustom2DStringArray::GetColumn(int column) const
{
    CheckIndex("Col", column, m_colCount);
    QStringList texts;
    for (const QStringList& row : m_rows)
        texts += row[column];
    return texts;
}

void TCustom2DStringArray::SetColumnFromList(int column, const QStringList& texts)
{
    CheckIndex("Col", column, std::max(column + 1, m_colCount));
    SetColCount(std::max(column + 1, m_colCount));
    SetRowCount(int(texts.size()));
    for (int row = 0; row < RowCount(); ++row)
        SetCell(column, row, texts[row]);
}

void TCustom2DStringArray::AddRow(const QStringList& texts)
{
    if (texts.size() > m_colCount)
        SetColCount(int(texts.size()));
    m_rows.push_back(texts);
    m_rows.back().resize(m_colCount);
}

void TCustom2DStringArray::AppendArray(const TCustom2DStringArray& other)
{
    TCustom2DStringArray added = other;  // the other table may be this one
    SetColCount(std::max(m_colCount, other.m_colCount));
    added.SetColCount(m_colCount);
    m_rows.insert(m_rows.end(), added.m_rows.begin(), added.m_rows.end());
}

int TCustom2DStringArray::FindRow(const QStringList& texts) const
{
    const QStringList wanted = texts.first(std::min<qsizetype>(texts.size(), m_colCount));
    const auto place = std::find_if(m_rows.begin(), m_rows.end(), [&](const QStringList& row) {
        return std::equal(wanted.begin(), wanted.end(), row.begin());
    });
    return place == m_rows.end() ? -1 : int(place - m_rows.begin());
}

void TCustom2DStringArray::DeleteRow(int row)
{
    if (row >= 0 && row < RowCount())
        m_rows.erase(m_rows.begin() + row);
}

bool TCustom2DStringArray::Equals(const TCustom2DStringArray& other) const
{
    return m_colCount == other.m_colCount && m_rows == other.m_rows;
}

void TCustom2DStringArray::Sort(std::vector<TSortColumn> columns)
{
    std::erase_if(columns, [&](const TSortColumn& c) { return c.column < 0 || c.column >= m_colCount; });
    SortRows(m_rows, [&](const QStringList& row) {
        std::vector<TSortValue> values;
        for (const TSortColumn& column : columns)
            values.emplace_back(row[column.column], column.kind, column.descending);
        return values;
    });
}
