// TSheetCells: the cells of a worksheet, as texts. Only cells that the file has take memory: a small file can
// name the last cell of the largest sheet.
#pragma once

#include <QSet>
#include <QStringList>
#include <functional>
#include <limits>
#include <map>
#include <vector>

class TSheetCells
{
public:
    explicit TSheetCells(int maxRows = 0) : m_maxRows(maxRows) {}  // 0: all rows

    // While a file is read, cells are named by their place on the sheet, counted from 0. Call AddCell before
    // SetCell; the table spans all cells that were added. False for a cell in a row beyond maxRows.
    bool AddCell(int column, int row);
    // An NqException when the table grows too large
    void SetCell(int column, int row, const QString& text, bool isNumber = false);
    void SetUnreadable(int column, int row) { m_unreadable.emplace_back(column, row); }
    // The first cell's text counts for all rows that it is merged over, except for empty ones.
    void MergeRows(int column, int firstRow, int lastRow) { m_merged[{column, firstRow}] = lastRow; }
    void HideRow(int row) { m_hidden += row; }
    void SplitHeader();  // the merged cells of the first row count only there
    // After the reading: reads the first rows of another sheet of the workbook in their place. The cells are
    // as before then.
    void AddOtherSheet(const QString& name, const std::function<void()>& read);
    const std::vector<TSheetCells>& OtherSheets() const { return m_otherSheets; }  // that hold something
    const QString& Name() const { return m_name; }                                 // only theirs

    // After the reading, columns and rows are counted from the first that has a cell.
    int ColCount() const { return std::max(m_lastColumn - m_firstColumn + 1, 0); }
    int RowCount() const;
    QString GetCell(int column, int row) const;  // empty outside
    bool IsNumber(int column, int row) const;    // not a text that looks like one
    bool IsHidden(int row) const { return m_hidden.contains(row + m_firstRow); }
    QStringList ReadErrors() const;  // "column:row", counted from 1

private:
    struct TCell
    {
        int column;
        bool isNumber;
        QString text;
    };

    // By its place on the sheet
    const TCell* FindCell(int column, int row) const;
    QString TextAt(int column, int row) const;

    int m_maxRows;
    int m_firstColumn = std::numeric_limits<int>::max();
    int m_firstRow = std::numeric_limits<int>::max();
    int m_lastColumn = -1;
    int m_lastRow = -1;
    size_t m_cellCount = 0;
    std::vector<std::vector<TCell>> m_rows;       // by their place on the sheet, cells by their column
    std::map<std::pair<int, int>, int> m_merged;  // the last row by column and first row
    std::vector<std::pair<int, int>> m_unreadable;
    QSet<int> m_hidden;  // rows, by their place on the sheet
    QString m_name;
    std::vector<TSheetCells> m_otherSheets;
};
