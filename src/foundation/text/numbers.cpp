/*
 * Values are turned into text and back, in two families: one with a fixed "." for storing, and one
 * that takes its marks and decimals from a locale for showing. The formatting functions build on
 * WideFormat, and FormatDecimals shortens what FormatFloatFixed returns. The tests for integers
 * check the characters and the range separately, because Qt's own conversion is more tolerant.
 * Column letters and Roman numerals are made by repeated division or subtraction.
 */
#include "foundation/text/numbers.h"

#include "foundation/text/text.h"

#include <algorithm>
#include <cmath>

namespace {

bool IsDigit(QChar character) { return character >= u'0' && character <= u'9'; }

}  // namespace

QString BoolToText(bool value) { return value ? QString("1") : QString("0"); }

bool TextToBool(const QString& text)
{
    return !text.isEmpty() && QStringView(u"1JjTtWwXxYy").contains(text[0]);
}

// The precision counts digits without the sign: 42 gives "00042" and -42 gives "-00042". Longer
// numbers keep all their digits.
QString FormatFiveDigits(int number) { return WideFormat("%5.5d", {number}); }

int RoundToNearest(double value) { return int(std::lround(value)); }

QString FloatToTextWithDot(double value) { return QString::number(value, 'g', 15); }

std::optional<double> TryTextToFloatWithDot(const QString& text)
{
    bool isNumber = false;
    // There is no support for thousands separators: "1,234.5" becomes "1.234.5", which is no
    // number.
    const double value = ReplaceAll(text, ",", ".").toDouble(&isNumber);
    if (!isNumber || !std::isfinite(value))  // Qt also reads "nan" and "inf"
        return std::nullopt;
    return value;
}

double TextToFloatWithDot(const QString& text) { return TryTextToFloatWithDot(text).value_or(0); }

QString FormatFloatFixed(QChar letter, int width, int precision, double value, const QLocale& locale)
{
    const bool isKnown = letter == u'g' || letter == u'n';
    return WideFormat(QString("%*.*") + (isKnown ? letter : u'f'), {width, precision, value}, locale);
}

QString FormatDecimals(double value, int least, int most, const QLocale& locale)
{
    QString text = FormatFloatFixed(u'f', 0, most, value, locale);
    // Counting the decimals protects zeros of the whole part: 100 with most 0 stays "100". With
    // least 0 and most 4, 2.5 goes from "2.5000" to "2.5", and 3 ends as "3." before its mark is
    // cut.
    for (int decimals = most; decimals > least && text.endsWith(u'0'); --decimals)
        text.chop(1);
    if (!text.isEmpty() && !text.back().isDigit())  // the decimal mark
        text.chop(1);
    return text;
}

int CurrencyDecimals(const QLocale& locale)
{
    thread_local std::optional<std::pair<QLocale, int>> last;  // an import of prices asks for each row
    if (!last || last->first != locale) {
        // The locale formats a zero amount and its digits are counted: "0,00" has three, less the
        // one before the mark makes 2.
        const QString zero = locale.toCurrencyString(0.0, " ");
        const auto digits = std::count_if(zero.begin(), zero.end(), [](QChar c) { return c.isDigit(); });
        last = {locale, int(digits) - 1};
    }
    return last->second;
}

QString LocalizeDecimalText(const QString& text, const QLocale& locale)
{
    if (!ContainsDecimalMark(text))
        return text;
    // A comma wins when both marks occur. For a locale with "," and two decimals, "12.5" becomes
    // "12,50".
    const QChar mark = text.contains(u',') ? u',' : u'.';
    const QString fraction = PadRight(TextAfterChar(text, mark), CurrencyDecimals(locale), u'0');
    return TextBeforeChar(text, mark) + locale.decimalPoint() + fraction;
}

bool HasDigit(const QString& text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isDigit(); });
}

bool ContainsDecimalMark(const QString& text) { return text.contains(u',') || text.contains(u'.'); }

bool IsNumberText(const QString& text)
{
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar character) {
        return IsDigit(character) || QStringView(u"+,-.").contains(character);
    });
}

bool IsIntegerChars(const QString& text)
{
    return !text.isEmpty() && std::all_of(text.begin() + (text[0] == u'-'), text.end(), IsDigit);
}

bool IsIntegerText(const QString& text)
{
    bool fits = false;
    text.toInt(&fits);
    // Qt also accepts blanks around the number and a "+", which the check of the characters rules
    // out.
    return fits && IsIntegerChars(text);
}

bool IsInt64Text(const QString& text)
{
    bool fits = false;
    text.toLongLong(&fits);
    return fits && IsIntegerChars(text);
}

std::optional<int> SubstrToInt(const QString& text, int position, int count)
{
    bool isNumber = false;
    // Positions count from 1, those of mid from 0.
    const int value = text.mid(position - 1, count).toInt(&isNumber);
    return isNumber ? std::optional(value) : std::nullopt;
}

QString IntToRoman(int number, bool lowerCase)
{
    // The values must fall, and pairs such as 900 must be listed, for the loop to take the largest
    // one that fits: 1994 gives M, CM, XC, IV.
    static constexpr std::pair<int, QStringView> numerals[] = {
        {1000, u"M"}, {900, u"CM"}, {500, u"D"}, {400, u"CD"}, {100, u"C"}, {90, u"XC"}, {50, u"L"},
        {40, u"XL"},  {10, u"X"},   {9, u"IX"},  {5, u"V"},    {4, u"IV"},  {1, u"I"},
    };
    QString roman;
    for (const auto& [value, numeral] : numerals)
        for (; number >= value; number -= value)
            roman += numeral;
    return lowerCase ? WideLowerCase(roman) : roman;
}

QString ColumnLetter(int number)
{
    if (number == 0)
        return " ";
    return number >= 1 && number <= 26 ? QString(QChar(u'A' + number - 1)) : QString();
}

QString ColumnLetters(int number, bool lowerCase)
{
    if (number == 0)
        return " ";
    QString letters;
    // There is no letter for zero, hence the - 1: 52 gives (51 % 26) + 1 = 26, "Z", then 51 / 26 =
    // 1, "A", together "AZ".
    for (; number > 0; number = (number - 1) / 26)
        letters.prepend(ColumnLetter((number - 1) % 26 + 1));
    return lowerCase ? WideLowerCase(letters) : letters;
}
