// Lists of texts: splitting, joining, sorting, removing.
#pragma once

#include <QStringList>

// Splits at every separator. An empty last part is dropped unless addEmptyLast is set; an empty separator
// splits nothing. With a quote character, a field in quotes may hold separators; a quote inside quotes has no
// escape, and blanks outside the quotes are dropped.
QStringList SplitString(const QString& text, const QString& separator, bool addEmptyLast = false,
                        QChar quote = {});
inline QStringList SplitText(const QString& text, const QString& separator)
{
    return SplitString(text, separator);
}
QStringList SplitAtEitherSeparator(const QString& text, const QString& alternative, const QString& separator);
QStringList SplitLines(const QString& text);  // at CR LF
int LineCount(const QString& text);           // at least 1

QString JoinStrings(const QStringList& texts, const QString& separator, bool trailing = false);
QString JoinWideLines(const QStringList& texts);  // with CR LF between them
QString FirstLines(const QStringList& texts);     // the same, of ten at most, for a message that names things

int FillStringList(QStringList& list, const QStringList& texts);  // the last index, -1 when there is none
void RemoveStringsFromList(QStringList& list, const QStringList& texts);
// Sorted: sorts without regard to case first. Otherwise the first of each text stays in its place.
void RemoveDuplicates(QStringList& list, bool sorted);
void SortStringsNatural(QStringList& list);  // item9 before item10, letters without regard to case
