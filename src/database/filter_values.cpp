#include "database/filter_values.h"

#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <array>

QString FilterValueToDisplay(TFilterKind kind, const QString& stored)
{
    return kind == TFilterKind::Date ? YyyymmddToDisplayDate(stored) : stored;
}

// As people write them: "15.03.2021", "15/3/21", "2021-03-15", "20210315". A spreadsheet adds the time; of a
// second date, nothing would be left.
static QDate ParseTypedDate(const QString& text)
{
    static const QString end = "(?!\\d)([T\\s]+\\d{1,2}:\\d{2}(:\\d{2})?)?\\D*$";
    static const QRegularExpression dayFirst("^(\\d{1,2})\\D+(\\d{1,2})\\D+(\\d{4}|\\d{2}(?=$))" + end);
    static const QRegularExpression yearFirst("^(\\d{4})\\D?(\\d{2})\\D?(\\d{2})" + end);
    const auto numbersOf = [](const QRegularExpressionMatch& match) {
        return std::array{match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt()};
    };
    if (const QRegularExpressionMatch match = yearFirst.match(text); match.hasMatch()) {
        const auto [year, month, day] = numbersOf(match);
        return {year, month, day};
    }
    auto [day, month, year] = numbersOf(dayFirst.match(text));
    if (year < 100)  // no machine is from the future
        year += year > QDate::currentDate().year() % 100 ? 1900 : 2000;
    return {year, month, day};
}

QString FilterValueToStored(TFilterKind kind, const QString& shown)
{
    static const QRegularExpression marksAndWords("[.,]0{1,2}(?![0-9])|[^0-9]");
    static const QRegularExpression halfGroup("[0-9][^0-9](?!0{1,2}(?![0-9]))[0-9]{1,2}(?![0-9])");
    if (kind == TFilterKind::Number && shown.contains(halfGroup))
        return {};  // an amount: "12.50" isn't number 1250
    if (kind == TFilterKind::Number)
        return IsInt64Text(shown) ? shown : QString(shown).remove(marksAndWords);
    if (kind != TFilterKind::Date)
        return shown;
    const QDate date = ParseTypedDate(WithUsualDigits(shown).trimmed());
    return date.isValid() ? DateToYYYYMMDD(date) : QString();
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
