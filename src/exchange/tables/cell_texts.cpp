/*
 * Turns the values of workbook cells into the text that a reader sees there. AddFormat sorts a
 * number format by what it shows: a date, a percentage, a part number or fixed decimals.
 * NumberText follows the style of the cell: its version for stored text returns simple numbers
 * directly and passes the others to the version for doubles, which leaves dates to SerialDateText.
 * TRichText gathers the parts of a text with raised digits.
 */
#include "exchange/tables/cell_texts.h"

#include "foundation/text/dates.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

void TRichText::Add(const QString& part, bool isRaised)
{
    static const QString raisedDigits = "⁰¹²³⁴⁵⁶⁷⁸⁹";
    m_plain += part;
    m_hasOthers |= !isRaised && !part.trimmed().isEmpty();
    QString text = part;
    // A raised "2" behind "m" gives "m²" here, while m_plain holds "m2". Raised letters stay as
    // they are.
    for (QChar& letter : text)
        if (isRaised && letter >= u'0' && letter <= u'9')
            letter = raisedDigits[letter.unicode() - u'0'];
    m_text += text;
}

TCellTexts::TCellTexts(const QLocale& locale) : m_locale(locale)
{
    m_locale.setNumberOptions(QLocale::OmitGroupSeparator);
}

// "0000000" and "0000\-0000" show a part number with its zeros and with what stands between its digits, which
// the cell itself doesn't hold. Empty for other formats.
static QString PartNumberIn(const QString& format)
{
    // At least two zeros are needed. "0000\-0000" becomes the pattern "0000-0000" once the marks
    // are removed.
    static const QRegularExpression numberFormat(R"(^0((\\.|"[^"0]+"|[- ])?0)+(;|$))");
    static const QRegularExpression marks(R"(["\\]|;$)");
    return numberFormat.match(format).captured().remove(marks);
}

// "0.00" shows the last zero of "9270.10". Those with marks for thousands or units are for amounts.
static int DecimalsIn(const QString& format)
{
    static const QRegularExpression decimals(R"(^0\.(0+)(_ )?(;|$))");
    // "0.00" gives 2. Without a match, as for "#,##0.00", the length is 0.
    return int(decimals.match(format).capturedLength(1));
}

static QString FillIn(QString pattern, const QString& digits)
{
    qsizetype rest = digits.size();
    // Digits fill the zeros from the right: 1234567 in "0000-0000" gives "0123-4567". Digits for
    // which there is no zero go in front.
    for (qsizetype i = pattern.size() - 1; i >= 0 && rest > 0; --i)
        if (pattern[i] == u'0')
            pattern[i] = digits[--rest];
    return digits.first(rest) + pattern;
}

void TCellTexts::AddFormat(int number, const QString& format)
{
    if (const QString partNumber = PartNumberIn(format); !partNumber.isEmpty())
        m_partNumbers[number] = partNumber;
    m_decimals[number] = DecimalsIn(format);
    // Letters in quotes, in brackets and behind "\", "_" and "*" don't stand for parts of a date; only
    // "[hh]", which counts hours, does.
    static const QRegularExpression notDate(R"("[^"]*"|[\\_*].|\[(?!h+\]|m+\]|s+\])[^\]]*\])",
                                            QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression datePart("[dmyhs]", QRegularExpression::CaseInsensitiveOption);
    // The removal comes first, since a ";" in quotes would otherwise end the section too early.
    // "[Red]0.00" has a "d" but leaves "0.00", which is no date; "[h]:mm" stays and is one.
    const QString positive = QString(format).remove(notDate).section(u';', 0, 0);
    (positive.contains(datePart) ? m_dateFormats : m_otherFormats).insert(number);
    if (positive.contains(u'%'))
        m_percentFormats.insert(number);
}

bool TCellTexts::IsDateFormat(int number) const
{
    // What AddFormat has learned about a number goes before the built-in ranges.
    if (m_otherFormats.contains(number) || m_dateFormats.contains(number))
        return m_dateFormats.contains(number);
    // The numbers of the built-in date formats; the last two ranges are those of East Asian calendars.
    constexpr std::pair<int, int> ranges[] = {{14, 22}, {45, 47}, {27, 36}, {50, 58}};
    return std::ranges::any_of(
        ranges, [&](const auto& range) { return number >= range.first && number <= range.second; });
}

const TCellTexts::TStyle& TCellTexts::StyleOf(int style) const
{
    static const TStyle plain;
    // The cast makes a negative style a huge number, so it gets the plain style, too.
    return size_t(style) < m_styles.size() ? m_styles[size_t(style)] : plain;
}

QString TCellTexts::NumberText(double value, int style) const
{
    constexpr int digits = 15;  // all that a workbook keeps
    const TStyle& shown = StyleOf(style);
    if (shown.isDate) {
        // A value outside the range of dates, such as a negative one, gives no text here and is
        // shown as a number below.
        if (const QString date = SerialDateText(value); !date.isEmpty())
            return date;
    } else if (shown.isPercent) {
        // 15 digits hide the noise of the multiplication: 0.07 * 100 is slightly more than 7, but
        // shows as "7%".
        return m_locale.toString(value * 100, 'g', digits) + u'%';
    } else if (!shown.partNumber.isEmpty() && value >= 0 && value < 1e15 && value == std::floor(value)) {
        return FillIn(shown.partNumber, QString::number(qint64(value)));
    } else if (shown.decimals > 0 && QString::number(value, 'f', shown.decimals).toDouble() == value) {
        // Fixed decimals apply where they lose nothing: with two of them 9270.1 becomes "9270.10",
        // but 9270.125 keeps its three.
        return m_locale.toString(value, 'f', shown.decimals);
    }
    return m_locale.toString(value, 'g', digits);
}

QString TCellTexts::NumberText(QStringView stored, int style) const
{
    // Most numbers stand in the file as they are shown.
    constexpr qsizetype digits = 15;
    // A final zero takes the longer way, because "1.50" must become "1.5". So do signs and
    // exponents.
    const bool isPlain =
        stored.size() <= digits && !stored.endsWith(u'0') && !stored.isEmpty() &&
        std::ranges::all_of(stored, [](QChar c) { return (c >= u'0' && c <= u'9') || c == u'.'; });
    const TStyle& shown = StyleOf(style);
    if (isPlain && !shown.isDate && !shown.isPercent && shown.partNumber.isEmpty() && shown.decimals == 0 &&
        m_locale.zeroDigit() == "0")
        return stored.toString().replace(u'.', m_locale.decimalPoint());
    bool isNumber = false;
    const double value = stored.toDouble(&isNumber);
    return isNumber ? NumberText(value, style) : QString();
}

QString TCellTexts::BoolText(bool value)
{
    if (value)
        return "True";
    return "False";
}

QString TCellTexts::SerialDateText(double days) const
{
    constexpr double lastDay = 2'958'465;  // 9999-12-31
    constexpr int secondsOfDay = 24 * 60 * 60;
    // Written as a negation so that NaN, which fails both comparisons, is refused as well.
    if (!(days >= 0 && days <= lastDay))
        return {};
    // Rounding comes before the split into day and time, so they agree: 45000.999999 becomes
    // midnight of day 45001, not of day 45000.
    const qint64 seconds = std::llround(days * secondsOfDay);
    const QTime time = QTime(0, 0).addSecs(int(seconds % secondsOfDay));
    if (seconds > 0 && seconds < secondsOfDay)
        return m_locale.toString(time, LocalTimeFormat(m_locale));
    // Workbooks count a 29 February 1900 that didn't exist. Starting at 30 December 1899 makes up
    // for it from day 61, 1 March 1900, on; 45000 is 15 March 2023.
    const QDate firstDay = countsFrom1904 ? QDate(1904, 1, 1) : QDate(1899, 12, 30);
    // UTC has no hour that a change to summer time skips.
    return DateText(QDateTime(firstDay.addDays(seconds / secondsOfDay), time, Qt::UTC));
}

QString TCellTexts::DateText(const QDateTime& dateTime) const
{
    if (dateTime.time() == QTime(0, 0))
        return m_locale.toString(dateTime.date(), LocalDateFormat(m_locale));
    return FormatDateTime(dateTime, {}, m_locale);
}
