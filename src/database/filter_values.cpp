#include "database/filter_values.h"

#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>

QString FilterValueToDisplay(TFilterKind kind, const QString& stored)
{
    return kind == TFilterKind::Date ? YyyymmddToDisplayDate(stored) : stored;
}

// Any character may stand between day, month and year.
QString FilterValueToStored(TFilterKind kind, const QString& shown)
{
    static const QRegularExpression marksAndWords("[.,]0{1,2}(?![0-9])|[^0-9]");
    if (kind == TFilterKind::Number)
        return IsInt64Text(shown) ? shown : QString(shown).remove(marksAndWords);
    if (kind != TFilterKind::Date)
        return shown;
    const QString stored = shown.mid(6, 4) + shown.mid(3, 2) + shown.left(2);
    return IsDateNumber(stored) && DateFromYyyymmdd(stored).isValid() ? stored : QString();
}

QString DescribeFilterValues(TFilterKind kind, const QStringList& values)
{
    if (values.size() == 1)
        return FilterValueToDisplay(kind, values[0]);
    return values.isEmpty() ? TranslateText("!!<Kein>") : TranslateText("!!mehrere Werte");
}

QString DescribeActiveFilters(const TArvFilter& filter, const QString& language)
{
    QStringList lines;
    for (int i = 0; i < filter.Count(); ++i) {
        const TArvFilterTyp& part = filter.GetFilter(i);
        if (!part.Active || part.Hidden)
            continue;
        lines += part.GetCaption(language);
        if (part.Art != TFilterKind::Boolean)
            lines.last() += ": " + DescribeFilterValues(part.Art, part.Values);
    }
    return lines.join(u'\n');
}
