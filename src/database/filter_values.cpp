/*
 * Turns filter values from their stored form into the one that the user reads, and back, and
 * builds the texts that sum up the active filters.
 */
#include "database/filter_values.h"

#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>

QString FilterValueToDisplay(TFilterKind kind, const QString& stored)
{
    return kind == TFilterKind::Date ? YyyymmddToDisplayDate(stored) : stored;
}

QString FilterValueToStored(TFilterKind kind, const QString& shown)
{
    // Drops a decimal part of zeros first, then all that isn't a digit: "1.250,00" becomes "1250".
    static const QRegularExpression marksAndWords("[.,]0{1,2}(?![0-9])|[^0-9]");
    // Finds one or two last digits behind a mark, unless they are zeros. "12.5" is caught, but
    // "1.250" has a full group of three and "12,00" is a whole number.
    static const QRegularExpression halfGroup("[0-9][^0-9](?!0{1,2}(?![0-9]))[0-9]{1,2}(?![0-9])");
    if (kind == TFilterKind::Number && shown.contains(halfGroup))
        return {};  // an amount: "12.50" isn't number 1250
    if (kind == TFilterKind::Number)
        return IsInt64Text(shown) ? shown : QString(shown).remove(marksAndWords);
    if (kind != TFilterKind::Date)
        return shown;
    const QDate date = DateAsTyped(shown, LocalDateFormat(QLocale()));
    return date.isValid() ? DateToYYYYMMDD(date) : QString();
}

QString DescribeFilterValues(TFilterKind kind, const QStringList& values)
{
    if (values.size() == 1)
        return FilterValueToDisplay(kind, values[0]);
    // IsRealFilterValue refuses both of these texts, so they can't come back as typed values.
    return values.isEmpty() ? TranslateText("!!<Kein>") : TranslateText("!!mehrere Werte");
}

QString DescribeActiveFilters(const TArvFilter& filter, const QString& language)
{
    QStringList lines;
    for (int i = 0; i < filter.Count(); ++i) {
        const TArvFilterTyp& part = filter.GetFilter(i);
        // A hidden filter may still be filtering, but the user can't set it, so it isn't told.
        if (!part.IsFiltering() || part.Hidden)
            continue;
        lines += part.GetCaption(language);
        if (part.Art != TFilterKind::Boolean)
            lines.last() += ": " + DescribeFilterValues(part.Art, part.Values);
    }
    return lines.join(u'\n');
}

QString HintOfFilterButton(const TArvFilter& filter, const QString& language, const QString& caption)
{
    const QString filters = DescribeActiveFilters(filter, language);
    return filters.isEmpty() ? caption : filters + u'\n' + caption;
}
