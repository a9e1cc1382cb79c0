/*
 * Stores cells by their place on the sheet while a file is read, and afterwards answers by places
 * counted from the first cell in use. AddCell widens the borders of the table and SetCell keeps
 * the texts, sorted by column within each row. The borders move as long as cells arrive, so the
 * methods that subtract the first row or column give final answers only after the reading. Merged
 * cells are resolved on access, in GetCell.
 */
#include "exchange/tables/sheet_cells.h"

#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"

#include <algorithm>

// The borders grow even when the answer is false; RowCount limits the rows afterwards. With a
// first row of 3 and maxRows of 2, rows 3 and 4 are taken and row 5 is not.
bool TSheetCells::AddCell(int column, int row)
{
    m_firstColumn = std::min(m_firstColumn, column);
    m_lastColumn = std::max(m_lastColumn, column);
    m_firstRow = std::min(m_firstRow, row);
    m_lastRow = std::max(m_lastRow, row);
    return m_maxRows <= 0 || row - m_firstRow < m_maxRows;
}

void TSheetCells::SetCell(int column, int row, const QString& text, bool isNumber)
{
    constexpr size_t mostCells = 16'000'000;
    if (text.isEmpty())
        return;
    if (++m_cellCount > mostCells)
        throw NqException("!!Die Tabelle ist zu groß");
    if (size_t(row) >= m_rows.size())
        m_rows.resize(size_t(row) + 1);
    const TCell cell = {column, isNumber, WithRightEncoding(text)};
    std::vector<TCell>& cells = m_rows[size_t(row)];
    // Cells mostly need no search when they arrive from left to right. Past this point the last
    // column is at least the new one, so lower_bound always finds an element.
    if (cells.empty() || cells.back().column < column)
        return cells.push_back(cell);
    const auto next = std::ranges::lower_bound(cells, column, {}, &TCell::column);
    if (next->column == column)
        *next = cell;
    else
        cells.insert(next, cell);
}

void TSheetCells::SplitHeader()
{
    std::erase_if(m_merged, [this](const auto& cells) { return cells.first.second == m_firstRow; });
}

void TSheetCells::AddOtherSheet(const QString& name, const std::function<void()>& read)
{
    constexpr int examined = 100;
    // The reader behind read writes into this same object, so the finished table is set aside and
    // an empty one takes its place until the exchange below.
    TSheetCells own = std::exchange(*this, TSheetCells(examined));
    try {
        read();
    } catch (const std::exception&) {  // whoever needs its cells is told when he reads them
    }
    TSheetCells other = std::exchange(*this, std::move(own));
    other.m_name = name;
    // What was read before an exception is kept; a sheet without cells is left out.
    if (other.ColCount() > 0)
        m_otherSheets.push_back(std::move(other));
}

int TSheetCells::RowCount() const
{
    // Without cells the difference is far below zero, and max makes it 0.
    const int count = std::max(m_lastRow - m_firstRow + 1, 0);
    return m_maxRows > 0 ? std::min(count, m_maxRows) : count;
}

QString TSheetCells::GetCell(int column, int row) const
{
    if (column < 0 || column >= ColCount() || row < 0 || row >= RowCount())
        return {};
    column += m_firstColumn;
    row += m_firstRow;
    QString text = TextAt(column, row);
    // A row without stored cells stays empty, even inside a merged area.
    if (!text.isEmpty() || m_merged.empty() || size_t(row) >= m_rows.size() || m_rows[size_t(row)].empty())
        return text;
    // The entry before the upper bound is the last area that begins at or above this cell. If
    // column 2 is merged over rows 3 to 6, a request for row 5 finds {2, 3} and takes the text of
    // row 3.
    const auto next = m_merged.upper_bound({column, row});
    if (next == m_merged.begin())
        return {};
    const auto& [first, lastRow] = *std::prev(next);
    return first.first == column && row <= lastRow ? TextAt(column, first.second) : QString();
}

bool TSheetCells::IsNumber(int column, int row) const
{
    const TCell* cell = FindCell(column + m_firstColumn, row + m_firstRow);
    return cell && cell->isNumber;
}

const TSheetCells::TCell* TSheetCells::FindCell(int column, int row) const
{
    // A negative row becomes a huge size_t here and so counts as outside.
    if (size_t(row) >= m_rows.size())
        return nullptr;
    const std::vector<TCell>& cells = m_rows[size_t(row)];
    const auto cell = std::ranges::lower_bound(cells, column, {}, &TCell::column);
    return cell != cells.end() && cell->column == column ? &*cell : nullptr;
}

QString TSheetCells::TextAt(int column, int row) const
{
    const TCell* cell = FindCell(column, row);
    return cell ? cell->text : QString();
}

QStringList TSheetCells::ReadErrors() const
{
    QStringList errors;
    for (const auto& [column, row] : m_unreadable) {
        errors += QString::number(column - m_firstColumn + 1) + u':' + QString::number(row - m_firstRow + 1);
    }
    return errors;
}
