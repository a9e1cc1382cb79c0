/*
 * Loads a table from a workbook or from a text with separators, and gives out both through the
 * same methods. LoadFromFile chooses by extension and first bytes: a workbook fills m_cells
 * through ReadExcelWorkbook, a text fills m_lines. m_isText tells the later calls which of the two
 * holds the rows. Lines are split on access, so FitSeparator can change the separator after the
 * load without reading the file again. ReadExcelWorkbook also serves callers that bring a table of
 * their own.
 */
#include "exchange/tables/table_reader.h"

#include "exchange/tables/cell_lines.h"
#include "exchange/tables/compound_file.h"
#include "exchange/tables/xls_reader.h"
#include "exchange/tables/xlsx_reader.h"
#include "foundation/containers/string_lists.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>

namespace {

const QStringList usualSeparators = {"\t", ";", ","};
constexpr int examined = 10;  // rows that tell the separator

// An office program that took another separator has put the whole row into one cell, and quotes around it.
// When the row began and ended with quotes, the program took these for its own: 4711";"A";"EUR
QStringList SplitRow(const QString& line, const QString& separator)
{
    const QStringList cells = SplitCells(line, separator);
    // A single cell that differs from its line has lost its outer quotes, so its content is split
    // once more. The recursion ends when splitting no longer changes the line.
    if (cells.size() == 1 && cells[0] != line)
        return SplitRow(cells[0], separator);
    const QString& first = cells.first();
    const QString& last = cells.last();
    // A single cell can't pass this test, as it would have to begin with a quote and not begin
    // with one.
    const bool lacksQuotes =
        !first.startsWith(u'"') && first.endsWith(u'"') && last.startsWith(u'"') && !last.endsWith(u'"');
    return lacksQuotes ? SplitCells(u'"' + line + u'"', separator) : cells;
}

// The first cell holds nearly all of the columns, and the others the rest.
bool IsCutRow(const QStringList& cells, int columnCount)
{
    // With 5 columns, a row of 2 cells counts as cut when one of the separators splits its first
    // cell into 4 parts or more.
    return cells.size() > 1 && cells.size() < columnCount &&
           std::ranges::any_of(usualSeparators, [&](const QString& separator) {
               return SplitCells(cells[0], separator).size() >= columnCount - 1;
           });
}

// Keeps a PDF or a workbook of another program from being cut into cells.
bool IsText(const QString& line)
{
    // Control characters are the sign of binary data, apart from tabs, page and line marks and the
    // old end-of-file mark 0x1A.
    return std::ranges::none_of(
        line, [](QChar c) { return c < u' ' && !QStringView(u"\t\v\f\r\x1A").contains(c); });
}

// The first line of some files names their separator: "sep=;"
bool NamesSeparator(const QString& line)
{
    return line.size() == 5 && line.startsWith("sep=", Qt::CaseInsensitive);
}

// Many programs give a text with cells the name of a workbook.
bool IsTextUnderOtherName(const QString& fileName)
{
    // The test for UTF-16 comes first because such a text is full of zero bytes, which speak for
    // binary data below. A text without tabs and semicolons isn't recognized, as a comma alone
    // proves too little.
    const QByteArray begin = TSourceFile(fileName).read(512);
    if (begin.startsWith("\xFF\xFE") || begin.startsWith("\xFE\xFF"))  // UTF-16
        return true;
    return !TCompoundFile::HasItsMark(begin.left(8)) && !begin.startsWith("PK") && !begin.startsWith('<') &&
           !begin.contains('\0') && (begin.contains('\t') || begin.contains(';'));
}

}  // namespace

int TNqExcel::LoadFromFile(const QString& fileName)
{
    // Lines are appended below, so those of the former load have to go first.
    m_readErrors.clear();
    m_lines.clear();
    m_cells = TSheetCells();
    m_isText = !IsExcelExtension(ExtractExtNoDot(fileName)) || IsTextUnderOtherName(fileName);
    if (!m_isText) {
        const int count =
            ReadExcelWorkbook(m_cells, fileName, m_maxRows, m_readErrors, m_locale, IsWantedSheet);
        if (HasHeader)
            m_cells.SplitHeader();
        // The only column becomes the lines of a text, so that the separator methods work on it.
        // Each row gives one line, empty or not, which keeps count valid as the number of rows.
        m_isText = m_cells.ColCount() == 1;  // lines that the program has not split
        for (int row = 0; m_isText && row < count; ++row)
            m_lines += m_cells.GetCell(0, row);
        return count;
    }
    // A ZIP archive, such as the file of another office program, gets a message of its own that
    // names a way out, before it is tried as text.
    if (TSourceFile(fileName).read(4) == "PK\x03\x04")
        throw NqException(
            WideFormat(TranslateText("!!Das Format von %s kann nicht gelesen werden. Öffnen Sie die Datei in "
                                     "einem Office-Programm, und speichern Sie sie als .xlsx."),
                       {ToDiskPath(fileName)}));
    TUnicodeFileReader reader(fileName, IsUtf8File(fileName));
    // The limit counts lines as they stand in the file, before a "sep=" line is taken out and
    // broken rows are joined.
    while (!reader.Eof() && (m_maxRows <= 0 || m_lines.size() < m_maxRows)) {
        m_lines += WithRightEncoding(reader.ReadLine());
        if (!IsText(m_lines.last()))
            throw NqException(WideFormat(TranslateText("!!Datei %s enthält keine Tabelle"), {fileName}));
    }
    // "sep=;" sets ";" and is no row of the table. The separator stays set for later loads, too.
    if (NamesSeparator(m_lines.value(0)))
        m_separator = m_lines.takeFirst().last(1);
    // Rows have to be joined before FitSeparator can be called, so the separator is guessed from
    // the first line for this step, without changing m_separator.
    if (RemoveQuotes)
        m_lines = JoinBrokenRows(m_lines, PresentSeparator());
    return GetRowCount();
}

// The one that was set, unless the first line has only others
QString TNqExcel::PresentSeparator() const
{
    const QString line = m_lines.value(0);
    // Among equal counts the first in usualSeparators wins, which makes it the tab when the line
    // has none of them.
    return line.contains(m_separator) ? m_separator
                                      : std::ranges::max(usualSeparators, {}, [&](const QString& other) {
                                            return line.count(other);
                                        });
}

// Judges each separator by how many of the first lines it splits into enough cells. The one that
// was set stands first in the list and so wins a tie.
bool TNqExcel::FitSeparator(int columnCount)
{
    QStringList lines = m_lines.mid(0, examined);
    lines.removeAll(QString());
    const auto fits = [&](const QString& separator) {
        return std::ranges::count_if(lines, [&](const QString& line) {
            return SplitRow(line, separator).size() >= std::max(2, columnCount - 1);
        });
    };
    const QString best = std::ranges::max(QStringList(m_separator) + usualSeparators, {}, fits);
    // More than half of the lines have to fit: 5 of 10 are too few, 6 are enough. Otherwise
    // m_separator stays as it is, and the answer is true if there are no lines to judge or it
    // occurs in one of them.
    if (2 * fits(best) <= lines.size())
        return lines.isEmpty() || !lines.filter(m_separator).isEmpty();
    m_separator = best;
    return true;
}

bool TNqExcel::HasCutRows(int columnCount) const
{
    const auto isCut = [&](const QString& line, const QString& separator) {
        const QStringList cells = SplitCells(line, separator);
        // Without tabs or a quote at the beginning, a line can't be told from one whose prices
        // were split at their comma, so it isn't counted as cut.
        const bool mayBePrice = separator != "\t" && !line.startsWith(u'"');  // the comma of "5.000,50"
        return !mayBePrice && !cells[0].startsWith(u'"') && IsCutRow(cells, columnCount);
    };
    const int rows = std::min(GetRowCount(), examined);
    int count = 0;
    for (int row = 0; row < rows; ++row) {
        QStringList cells;
        if (!m_isText && ReadRow(row, m_cells.ColCount(), cells))
            count += IsCutRow(cells, columnCount);
        else
            count += std::ranges::any_of(usualSeparators, std::bind_front(isCut, m_lines.value(row)));
    }
    return 2 * count > rows;
}

// They are wider than the titles and all other rows.
QList<int> TNqExcel::RowsWithCutNumber(int lastColumn) const
{
    // Matches a number that is put together again from two cells: "EUR 12" and "50" give "EUR
    // 12,50", and dashes for the cents match as well. So do whole numbers side by side, such as 4
    // and 12, which is why the width has to confirm the finding below.
    static const QRegularExpression number("^\\D*\\d[\\d\\h.]*,(\\d[\\d.]*|[-–]+)\\D*$");
    QList<int> rows;
    if (!m_isText || m_separator != ",")
        return rows;
    qsizetype widest = 0;
    for (int row = 0; row < GetRowCount(); ++row) {
        const QStringList cells = SplitLine(row);
        bool isCut = false;
        for (int column = 0; column <= lastColumn && column + 1 < cells.size() && !isCut; ++column)
            isCut = (cells[column] + u',' + cells[column + 1]).contains(number);
        if (isCut)
            rows += row;
        else if (cells.size() > lastColumn)
            widest = std::max(widest, cells.size());
    }
    // If the widest of the other rows has 5 cells, a row with a split price has 6 and stays in the
    // list. Without another row to compare with, none is reported.
    rows.removeIf([&](int row) { return widest == 0 || SplitLine(row).size() <= widest; });
    return rows;
}

int TNqExcel::GetColumnCount() const
{
    if (!m_isText)
        return m_cells.ColCount();
    return m_lines.value(0).isEmpty() ? 0 : int(SplitString(m_lines[0], m_separator, true).size());
}

QStringList TNqExcel::SplitLine(int row) const
{
    const QString line = m_lines.value(row);
    return RemoveQuotes ? SplitRow(line, m_separator) : SplitString(line, m_separator);
}

QString TNqExcel::Trim(const QString& cell) const
{
    const QString trimmed = cell.trimmed();  // also of blanks that don't break a line
    // With leading blanks kept, "  A1 " is cut at 2 + 2 characters and gives "  A1". A cell of
    // blanks alone becomes empty either way.
    return TrimLeadingSpaces ? trimmed : cell.left(cell.indexOf(trimmed) + trimmed.size());
}

QString TNqExcel::GetCell(int column, int row) const
{
    if (m_isText)
        return Trim(SplitLine(row).value(column));
    // Carriage returns go first, so that "\r\n" doesn't become "\r\r\n".
    return Trim(m_cells.GetCell(column, row).remove(u'\r').replace(u'\n', "\r\n"));
}

// Splits a text line once for the whole row, where GetCell would split it for each cell. The
// result has count cells in each case; those that the row lacks are empty.
bool TNqExcel::ReadRow(int row, int count, QStringList& cells) const
{
    cells.clear();
    const QStringList parts = m_isText ? SplitLine(row) : QStringList();
    for (int column = 0; column < count; ++column)
        cells += m_isText ? Trim(parts.value(column)) : GetCell(column, row);
    return std::ranges::any_of(cells, [](const QString& cell) { return !cell.isEmpty(); });
}

// The name of the only other sheet that is wanted; empty when the one that was read is, or several are
static QString FindSheetInItsPlace(const TSheetCells& cells, const TSheetTest& isWanted)
{
    if (!isWanted || isWanted(cells))
        return {};
    QStringList names;
    for (const TSheetCells& other : cells.OtherSheets())
        if (isWanted(other))
            names += other.Name();
    return names.size() == 1 ? names.front() : QString();
}

int ReadExcelWorkbook(TSheetCells& cells, const QString& fileName, int maxRows, QStringList& readErrors,
                      const QLocale& locale, const TSheetTest& isWanted)
{
    // The binary form of the newer workbooks.
    if (ExtractExtNoDot(fileName).compare("XLSB", Qt::CaseInsensitive) == 0)
        throw NqException("!!Excel not found!");
    // The content tells the form: programs write one under the other's name.
    const QByteArray begin = TSourceFile(fileName).read(64);
    // Some programs save a web page under the name of a workbook. Blanks or a UTF-8 mark may stand
    // before its first tag.
    if (begin.trimmed().startsWith('<') || begin.startsWith("\xEF\xBB\xBF<"))
        throw NqException(
            WideFormat(TranslateText("!!%s enthält eine Webseite oder XML. Öffnen Sie die Datei in "
                                     "einem Office-Programm, und speichern Sie sie als .xlsx."),
                       {ToDiskPath(fileName)}));
    // Begins with a new table each time, so that nothing of the first sheet is left when another
    // is read in its place.
    const auto readSheet = [&](const QString& name) {
        cells = TSheetCells(maxRows);
        if (TCompoundFile::HasItsMark(begin.left(8)))
            ReadXls(cells, fileName, locale, name);
        else
            ReadXlsx(cells, fileName, locale, name);
    };
    readSheet({});
    // The first reading has also brought the first rows of the other sheets, on which the test is
    // run. The name is a copy, as readSheet replaces the table that it came from.
    if (const QString other = FindSheetInItsPlace(cells, isWanted); !other.isEmpty())
        readSheet(other);
    if (cells.RowCount() <= 1 && cells.ColCount() <= 1) {  // a single cell is no table
        throw NqException(TranslateText("!!Fehler beim ermitteln der Zellenanzahl in Dokument: ") + "\r\n" +
                          fileName);
    }
    // Taken after the last reading, so the errors belong to the sheet that is returned.
    readErrors = cells.ReadErrors();
    return cells.RowCount();
}

// Takes "column:row" apart at the colon: "3:7" is reported as column 3, row 7.
void ReportReadErrors(const QStringList& readErrors, const std::function<void(const QString&)>& reportError)
{
    for (const QString& error : readErrors) {
        reportError(WideFormat(TranslateText("!!Fehler in Importdatei bei Spalte %s, Zeile %s"),
                               {TextBeforeChar(error, u':'), TextAfterChar(error, u':')}));
    }
}

void RefuseReadErrors(const TNqExcel& table)
{
    // Keeps the message short when a sheet is full of errors.
    constexpr int mostNamed = 10;
    QStringList errors;
    ReportReadErrors(table.ReadErrors().mid(0, mostNamed), [&](const QString& error) { errors += error; });
    if (!errors.isEmpty())
        throw NqException(errors.join("\r\n"));
}
