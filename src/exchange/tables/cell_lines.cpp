/*
 * Splits lines of separated text into cells, writes cells back as a line, and joins lines that
 * belong to one row. SplitRow shortens a view of the line from the front, by a quoted cell where
 * it finds one and else by a plain one. JoinBrokenRows lets CountLinesOfRow split longer and
 * longer text until the open quote closes, with the width of the first row as a check.
 */
#include "exchange/tables/cell_lines.h"

#include "foundation/containers/string_lists.h"

namespace {

const QString lineBreak = "\r\n";

// Skips spaces but no tabs, since a tab may be the separator.
qsizetype SkipBlanks(QStringView text, qsizetype at)
{
    while (at < text.size() && text[at] == u' ')
        ++at;
    return at;
}

enum class TQuotes
{
    None,
    Closed,
    Open  // up to the end of the line
};

// Takes the first cell from the line when quotes enclose it. The separator behind it stays.
TQuotes TakeQuotedCell(QStringView& line, const QString& separator, QString& cell)
{
    // The line and the cell change only with Closed, so TakePlainCell can read the same text after
    // None or Open.
    qsizetype at = SkipBlanks(line, 0);
    if (!line.sliced(at).startsWith(u'"'))
        return TQuotes::None;
    QString text;
    for (++at; at < line.size(); ++at) {
        // Behind a quote, a second one counts as text and anything else ends the cell: "3/4""
        // valve";x gives 3/4" valve and leaves ;x in the line.
        if (line[at] == u'"' && !line.sliced(++at).startsWith(u'"')) {
            at = SkipBlanks(line, at);
            // In "A" B the quotes don't enclose the whole cell, so they are part of its text.
            if (at < line.size() && !line.sliced(at).startsWith(separator))
                return TQuotes::None;
            line = line.sliced(at);
            cell = text;
            return TQuotes::Closed;
        }
        text += line[at];
    }
    return TQuotes::Open;
}

QString TakePlainCell(QStringView& line, const QString& separator)
{
    const qsizetype end = line.indexOf(separator);
    const QStringView cell = end < 0 ? line : line.first(end);
    line = line.sliced(cell.size());
    return cell.toString();
}

struct TRow
{
    QStringList cells;
    qsizetype openCell = -1;  // the first whose quotes aren't closed
};

TRow SplitRow(const QString& line, const QString& separator)
{
    // An empty separator must not reach the loop below, which would not move forward with it.
    if (separator.isEmpty() || !line.contains(u'"'))
        return {SplitString(line, separator, true)};
    TRow row;
    // Behind a cell, the rest is empty or begins with the separator. A separator at the end gives
    // one more, empty cell.
    for (QStringView rest = line;; rest = rest.sliced(separator.size())) {
        QString cell;
        const TQuotes quotes = TakeQuotedCell(rest, separator, cell);
        if (quotes == TQuotes::Open && row.openCell < 0)
            row.openCell = row.cells.size();
        if (quotes != TQuotes::Closed)
            cell = TakePlainCell(rest, separator);
        row.cells += cell;
        if (rest.isEmpty())
            return row;
    }
}

// The number of lines, from the first one, that make one row.
qsizetype CountLinesOfRow(const QStringList& lines, qsizetype first, const QString& separator,
                          qsizetype width)
{
    constexpr qsizetype most = 20;
    const TRow begin = SplitRow(lines[first], separator);
    if (begin.openCell < 0)
        return 1;
    QString text = lines[first];
    for (qsizetype next = first + 1; next < std::min(lines.size(), first + most); ++next) {
        // Two whole rows, each with a quote of its own
        if (begin.cells.size() == width && SplitRow(lines[next], separator).cells.size() == width)
            return 1;
        text += lineBreak + lines[next];
        const TRow row = SplitRow(text, separator);
        // For 1;"Bolt and M8";5 the joined text has a line break in cell 1, so both lines are one
        // row. Without a break in that cell, the quote didn't enclose it, and the first line
        // stands alone.
        if (row.openCell < 0)
            return row.cells.value(begin.openCell).contains(lineBreak) ? next - first + 1 : 1;
    }
    return 1;
}

}  // namespace

QStringList SplitCells(const QString& line, const QString& separator)
{
    return SplitRow(line, separator).cells;
}

QStringList JoinBrokenRows(const QStringList& lines, const QString& separator)
{
    QStringList rows;
    qsizetype width = 0;  // of the first row; a program gives all the same
    for (qsizetype i = 0; i < lines.size();) {
        const qsizetype count = CountLinesOfRow(lines, i, separator, width);
        rows += count == 1 ? lines[i] : lines.mid(i, count).join(lineBreak);
        // Until here the width is 0, which no row has, so the test for two whole rows can't apply
        // to the first row.
        if (i == 0)
            width = SplitRow(rows[0], separator).cells.size();
        i += count;
    }
    return rows;
}

QString JoinCells(QStringList cells, const QString& separator)
{
    // Quotes further inside may stay as they are, because SplitCells takes them for text. "A" B
    // becomes """A"" B".
    for (QString& cell : cells)
        if (cell.contains(separator) || cell.trimmed().startsWith(u'"'))
            cell = u'"' + cell.replace(u'"', "\"\"") + u'"';
    return cells.join(separator);
}
