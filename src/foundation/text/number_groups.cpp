/*
 * Part numbers are split into groups of letters and digits, so that two spellings can be compared
 * whatever marks they use.
 */
#include "foundation/text/number_groups.h"

#include "foundation/text/numbers.h"
#include "foundation/text/text.h"

#include <QRegularExpression>
#include <algorithm>

bool IsMarkInNumber(QChar c) { return !c.isLetterOrNumber() || c == u'ß'; }

// Numbers come from stickers, mails and the telephone: with other blanks and dashes than they are stored, or
// without any.
QString WithoutSeparators(const QString& number)
{
    return WideUpperCase(WithUsualDigits(number).removeIf(IsMarkInNumber));
}

QStringList GroupsOfNumber(const QString& number)
{
    static const QRegularExpression zeros("^0+(?=.)");
    QString marked = WithUsualDigits(number);
    std::ranges::replace_if(marked, IsMarkInNumber, u'-');
    // The marks are replaced before this, since capitals would turn "ß" into "SS".
    QStringList groups = marked.toUpper().split(u'-', Qt::SkipEmptyParts);
    // Groups of nothing but zeros go first, then zeros before the first group: "00-012-7" gives
    // "12" and "7". One group always stays, so "000" becomes "0".
    while (groups.size() > 1 && groups[0].count(u'0') == groups[0].size())
        groups.removeFirst();
    if (!groups.isEmpty())
        groups[0].remove(zeros);
    return groups;
}

bool AreSameNumbers(const QString& a, const QString& b)
{
    const QStringList groupsOfA = GroupsOfNumber(a), groupsOfB = GroupsOfNumber(b);
    const bool isOneWithoutMarks = groupsOfA.size() == 1 || groupsOfB.size() == 1;
    return groupsOfA == groupsOfB ||
           (isOneWithoutMarks && groupsOfA.join(QString()) == groupsOfB.join(QString()));
}
