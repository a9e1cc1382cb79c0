#include "exchange/tables/cell_lines.h"

#include "foundation/containers/string_lists.h"

namespace {

qsizetype SkipBlanks(QStringView text, qsizetype at)
{
    while (at < text.size() && text[at] == u' ')
        ++at;
    return at;
}

// Takes the first cell from the line when quotes enclose it. The separator behind it stays.
bool TakeQuotedCell(QStringView& line, const QString& separator, QString& cell)
{
    qsizetype at = SkipBlanks(line, 0);
    if (!line.sliced(at).startsWith(u'"'))
        return false;
    QString text;
    for (++at; at < line.size(); ++at) {
        if (line[at] == u'"' && !line.sliced(++at).startsWith(u'"')) {
            at = SkipBlanks(line, at);
            if (at < line.size() && !line.sliced(at).startsWith(separator))
                return false;
            line = line.sliced(at);
            cell = text;
            return true;
        }
        text += line[at];
    }
    return false;
}

QString TakePlainCell(QStringView& line, const QString& separator)
{
    const qsizetype end = line.indexOf(separator);
    const QStringView cell = end < 0 ? line : line.first(end);
    line = line.sliced(cell.size());
    return cell.toString();
}

}  // namespace

QStringList SplitCells(const QString& line, const QString& separator)
{
    if (separator.isEmpty() || !line.contains(u'"'))
        return SplitString(line, separator, true);
    QStringList cells;
    for (QStringView rest = line;; rest = rest.sliced(separator.size())) {
        QString cell;
        if (!TakeQuotedCell(rest, separator, cell))
            cell = TakePlainCell(rest, separator);
        cells += cell;
        if (rest.isEmpty())
            return cells;
    }
}

QString JoinCells(QStringList cells, const QString& separator)
{
    for (QString& cell : cells)
        if (cell.contains(separator) || cell.trimmed().startsWith(u'"'))
            cell = u'"' + cell.replace(u'"', "\"\"") + u'"';
    return cells.join(separator);
}
