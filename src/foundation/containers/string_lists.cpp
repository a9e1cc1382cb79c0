#include "foundation/containers/string_lists.h"

#include "foundation/containers/sort_object.h"
#include "foundation/text/text.h"

#include <QSet>
#include <algorithm>

namespace {

// The text between the quotes, when the field has them at both ends apart from blanks; else the field as it
// is.
QString Unquote(const QString& field, QChar quote)
{
    qsizetype first = 0;
    qsizetype last = field.size() - 1;
    while (first <= last && field[first] == u' ')
        ++first;
    while (last >= first && field[last] == u' ')
        --last;
    const bool quoted = first <= last && field[first] == quote && field[last] == quote;
    return quoted ? field.mid(first + 1, std::max<qsizetype>(0, last - first - 1)) : field;
}

QStringList SplitQuoted(const QString& text, const QString& separator, bool addEmptyLast, QChar quote)
{
    QStringList parts;
    QString field;
    bool atFieldStart = true;
    bool inQuotes = false;
    for (qsizetype i = 0; i < text.size();) {
        if (!inQuotes && !separator.isEmpty() && QStringView(text).mid(i).startsWith(separator)) {
            parts += Unquote(field, quote);
            field.clear();
            atFieldStart = true;
            i += separator.size();
            continue;
        }
        const QChar character = text[i++];
        field += character;
        if (character == quote)
            inQuotes = !inQuotes && atFieldStart;
        if (character != u' ')
            atFieldStart = false;
    }
    field = Unquote(field, quote);
    if (!field.isEmpty() || addEmptyLast)
        parts += field;
    return parts;
}

}  // namespace

QStringList SplitString(const QString& text, const QString& separator, bool addEmptyLast, QChar quote)
{
    if (!quote.isNull())
        return SplitQuoted(text, separator, addEmptyLast, quote);
    QStringList parts = separator.isEmpty() ? QStringList(text) : text.split(separator);
    if (parts.last().isEmpty() && !addEmptyLast)
        parts.removeLast();
    return parts;
}

QStringList SplitAtEitherSeparator(const QString& text, const QString& alternative, const QString& separator)
{
    return SplitString(ReplaceAll(text, alternative, separator), separator);
}

QStringList SplitLines(const QString& text) { return SplitString(text, "\r\n"); }

int LineCount(const QString& text) { return std::max(1, int(SplitLines(text).size())); }

QString JoinStrings(const QStringList& texts, const QString& separator, bool trailing)
{
    const QString joined = texts.join(separator);
    return trailing && !texts.isEmpty() ? joined + separator : joined;
}

QString JoinWideLines(const QStringList& texts) { return texts.join("\r\n"); }

QString FirstLines(const QStringList& texts)
{
    constexpr qsizetype mostLines = 10;
    const QString more = texts.size() > mostLines ? QString("\r\n…") : QString();
    return texts.first(std::min(texts.size(), mostLines)).join("\r\n") + more;
}

int FillStringList(QStringList& list, const QStringList& texts)
{
    list = texts;
    return int(list.size()) - 1;
}

void RemoveStringsFromList(QStringList& list, const QStringList& texts)
{
    list.removeIf([&](const QString& entry) { return texts.contains(entry); });
}

void RemoveDuplicates(QStringList& list, bool sorted)
{
    if (sorted) {
        // Texts that differ only in case keep a fixed order, so that equal ones stand side by side.
        std::sort(list.begin(), list.end(), [](const QString& a, const QString& b) {
            const int order = WideCompareText(a, b);
            return order != 0 ? order < 0 : WideCompareStr(a, b) < 0;
        });
    }
    QSet<QString> seen;
    list.removeIf([&](const QString& entry) {
        const bool isDuplicate = seen.contains(entry);
        seen.insert(entry);
        return isDuplicate;
    });
}

void SortStringsNatural(QStringList& list)
{
    std::vector<std::pair<QString, QString>> keyed;
    for (const QString& text : list)
        keyed.emplace_back(WideUpperCase(PadNumbersForSort(text)), text);
    std::stable_sort(keyed.begin(), keyed.end(),
                     [](const auto& a, const auto& b) { return WideCompareStr(a.first, b.first) < 0; });
    std::transform(keyed.begin(), keyed.end(), list.begin(), [](const auto& pair) { return pair.second; });
}
