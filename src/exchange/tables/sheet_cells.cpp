#include "exchange/tables/sheet_cells.h"

#include "foundation/system/errors.h"

#include <algorithm>

bool TSheetCells::AddCell(int column, int row)
{
    m_firstColumn = std::min(m_firstColumn, column);
    m_lastColumn = std::max(m_lastColumn, column);
    m_firstRow = std::min(m_firstRow, row);
    m_lastRow = std::max(m_lastRow, row);
    return m_maxRows <= 0 || row - m_firstRow < m_maxRows;
}

void TSheetCells::SetCell(int column, int row, const QString& text)
{
    constexpr size_t mostCells = 16'000'000;
    if (text.isEmpty())
        return;
    if (++m_cellCount > mostCells)
        throw NqException("!!Die Tabelle ist zu groß");
    if (size_t(row) >= m_rows.size())
        m_rows.resize(size_t(row) + 1);
    std::vector<TCell>& cells = m_rows[size_t(row)];
    if (cells.empty() || cells.back().column < column)
        return cells.push_back({column, text});
    const auto next = std::ranges::lower_bound(cells, column, {}, &TCell::column);
    if (next->column == column)
        next->text = text;
    else
        cells.insert(next, {column, text});
}

int TSheetCells::RowCount() const
{
    const int count = std::max(m_lastRow - m_firstRow + 1, 0);
    return m_maxRows > 0 ? std::min(count, m_maxRows) : count;
}

QString TSheetCells::GetCell(int column, int row) const
{
    if (column < 0 || column >= ColCount() || row < 0 || row >= RowCount())
        return {};
    const size_t place = size_t(row + m_firstRow);
    if (place >= m_rows.size())
        return {};
    const auto cell = std::ranges::lower_bound(m_rows[place], column + m_firstColumn, {}, &TCell::column);
    return cell != m_rows[place].end() && cell->column == column + m_firstColumn ? cell->text : QString();
}

QStringList TSheetCells::ReadErrors() const
{
    QStringList errors;
    for (const auto& [column, row] : m_unreadable) {
        errors += QString::number(column - m_firstColumn + 1) + u':' + QString::number(row - m_firstRow + 1);
    }
    return errors;
}
