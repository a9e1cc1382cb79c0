// TNqExcel: reads a table of texts from a workbook (XLS, XLSX, XLSM) or a separated text file.
#pragma once

#include "exchange/tables/sheet_cells.h"

#include <QLocale>
#include <functional>

using TSheetTest = std::function<bool(const TSheetCells& sheet)>;

class TNqExcel
{
public:
    explicit TNqExcel(const QLocale& locale = QLocale()) : m_locale(locale) {}  // of numbers in workbooks

    // These settings take effect with the next load. Quotes, blanks and separator concern only text files.
    bool RemoveQuotes = false;      // a cell in quotes may hold separators and line breaks
    bool TrimLeadingSpaces = true;  // blanks at the end always go
    bool HasHeader = false;         // captions that are merged over several rows are no values
    void SetSeparator(const QString& separator) { m_separator = separator; }
    void SetMaxRows(int count) { m_maxRows = count; }  // 0: all
    // Tells by the first rows of a sheet whether it is one to read. When the active one isn't, such as a
    // title page, and exactly one other is, that one is read.
    TSheetTest IsWantedSheet;

    int LoadFromFile(const QString& fileName);  // the number of rows; an NqException when it can't be read
    // Files from other countries have other separators. Takes the usual one that splits most of the first
    // rows of a text file into so many columns, or one less, unless the one that was set does as well. False
    // when there is none.
    bool FitSeparator(int columnCount);
    // Whether an office program that took another separator has cut the rows of so many columns at it, and
    // put all that stood before it into one cell. What stood behind it may have changed: "05" cents become 5.
    bool HasCutRows(int columnCount) const;
    // Some programs put commas between the cells, and no quotes around "12,50" and "1,250.00". From such a
    // number on, the cells of the row are in wrong columns. The rows that have one up to this column:
    QList<int> RowsWithCutNumber(int lastColumn) const;
    void Close() {}  // the rows stay until the next load

    // Columns and rows count from 0. A workbook's table begins with the first cell that is in use.
    int GetRowCount() const { return m_isText ? int(m_lines.size()) : m_cells.RowCount(); }
    bool IsTextFile() const { return m_isText; }
    int GetColumnCount() const;  // of a text file: the parts of its first line, without regard to quotes
    QString GetCell(int column, int row) const;
    bool IsNumber(int column, int row) const { return !m_isText && m_cells.IsNumber(column, row); }
    bool IsHidden(int row) const { return !m_isText && m_cells.IsHidden(row); }  // perhaps by a filter
    bool ReadRow(int row, int count, QStringList& cells) const;  // false when all of them are empty
    const QStringList& ReadErrors() const { return m_readErrors; }
    // The first rows of the workbook's other visible sheets
    const std::vector<TSheetCells>& OtherSheets() const { return m_cells.OtherSheets(); }

private:
    QString PresentSeparator() const;
    QStringList SplitLine(int row) const;
    QString Trim(const QString& cell) const;

    QLocale m_locale;
    QString m_separator = "\t";
    int m_maxRows = 0;
    bool m_isText = false;
    QStringList m_lines;
    TSheetCells m_cells;
    QStringList m_readErrors;
};

// Fills the table from the sheet that was active when the workbook was saved, or from the one that is wanted
// in its place, and returns the number of rows. Cells that hold an error are added to readErrors as
// "column:row", counted from 1.
int ReadExcelWorkbook(TSheetCells& cells, const QString& fileName, int maxRows, QStringList& readErrors,
                      const QLocale& locale = QLocale(), const TSheetTest& isWanted = {});

// For an import that can't leave out single rows: an NqException that names the first errors, if there are
// any.
void RefuseReadErrors(const TNqExcel& table);
void ReportReadErrors(const QStringList& readErrors, const std::function<void(const QString&)>& reportError);
