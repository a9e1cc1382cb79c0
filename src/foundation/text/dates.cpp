/*
 * Turns dates into texts and texts into dates, in four forms: pictures for display, dates as
 * people type them, eight-digit dates and hexadecimal row stamps. Display runs through
 * FormatDateTime, which first rewrites a picture into Qt's letters. Typed dates are tried from the
 * clearest reading to the vaguest: with a month's name, as yyyymmdd, then as three numbers in the
 * order of a format. Most readers report failure as an invalid date, so callers test isValid();
 * YYYYMMDDToDate puts the present in its place.
 */
#include "foundation/text/dates.h"

#include "foundation/text/hex_text.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// Day 0 of the row stamps. Another date here would shift the meaning of every stamp already
// stored.
const QDate firstStampDay(1959, 12, 16);
constexpr int lastTimeOfStamp = 0xFFFF;
constexpr int millisecondsOfDay = 24 * 60 * 60 * 1000;

// Rows from another time zone may hold an hour that the clock here skips in spring; Qt calls such a time
// invalid. It is taken an hour later instead.
QDateTime LocalDateTime(const QDate& date, const QTime& time)
{
    // Checked first, so that an invalid part isn't mistaken for a skipped hour below.
    if (!date.isValid() || !time.isValid())
        return {};
    const QDateTime dateTime(date, time);
    // Counts the time that has passed since the day began: where the clock jumps from 2 to 3,
    // 02:30 is two and a half hours after midnight, which reads 03:30.
    return dateTime.isValid() ? dateTime : date.startOfDay().addMSecs(time.msecsSinceStartOfDay());
}

}  // namespace

QString LocalDateFormat(const QLocale& locale)
{
    const QString format = locale.dateFormat(QLocale::ShortFormat);
    // A format with "yyyy" must be left alone, as each of its two "yy" would be doubled;
    // "dd.MM.yy" becomes "dd.MM.yyyy".
    return format.contains("yyyy") ? format : ReplaceAll(format, "yy", "yyyy");
}

QString LocalTimeFormat(const QLocale& locale)
{
    // Takes out Qt's letter for the time zone together with brackets, blanks and commas around it:
    // "HH:mm:ss (t)" becomes "HH:mm:ss".
    static const QRegularExpression timeZone("[ ,]*[(\\[]?t[)\\]]?");
    return locale.timeFormat(QLocale::LongFormat).remove(timeZone).simplified();
}

QString LocalDateTimeFormat(const QLocale& locale)
{
    return LocalDateFormat(locale) + u' ' + LocalTimeFormat(locale);
}

QString FormatDateTime(const QDateTime& dateTime, const QString& picture, const QLocale& locale)
{
    // The locale counts only here. With a picture, names of days and months come from the
    // interface language.
    if (picture.isEmpty())
        return locale.toString(dateTime, LocalDateTimeFormat(locale));
    if (!dateTime.isValid())
        return {};
    QString text = LocaleOfCurrentLanguage().toString(dateTime, ConvertDateFormatPicture(picture));
    for (QChar& sign : text)  // Arabic has digits of its own, which file names and sorting can't use
        if (sign.isDigit())
            sign = QChar(u'0' + sign.digitValue());
    return text;
}

// Goes letter by letter and remembers whether the last field was the hours: "dd.mm.yyyy hh:nn"
// becomes "dd.MM.yyyy HH:mm", and in "hh:mm dd.mm" the first "mm" is minutes and the second the
// month.
QString ConvertDateFormatPicture(QString picture)
{
    bool isBehindHours = false;
    for (QChar& letter : picture) {
        const QChar field = letter.toLower();
        const bool isMinute = field == u'n' || (field == u'm' && isBehindHours);
        letter = isMinute ? u'm' : field == u'm' ? u'M' : field == u'h' ? u'H' : field;
        // An "m" leaves the flag as it is, or the second letter of "hh:mm" would turn into a
        // month. Separators leave it too.
        if (field.isLetter() && field != u'm')
            isBehindHours = field == u'h';
    }
    return picture;
}

int MonthOfName(const QString& name)
{
    // Each language is judged by itself, the user's first. A beginning that fits two months there,
    // as "jui" fits the French juin and juillet, is passed on to the next language.
    for (const QLocale& locale : {QLocale(), QLocale::c(), QLocale(QLocale::German),
                                  QLocale(QLocale::German, QLocale::Austria), QLocale(QLocale::French)}) {
        QList<int> found;
        for (int month = 1; month <= 12; ++month)
            if (locale.monthName(month).startsWith(name, Qt::CaseInsensitive))
                found += month;
        if (name.size() >= 3 && found.size() == 1)
            return found[0];
    }
    return name.compare("Mrz", Qt::CaseInsensitive) == 0 ? 3 : 0;  // as German spreadsheets have it
}

// The 31st of a shorter month is its last day.
static QDate DateInMonth(int year, int month, int day)
{
    // The length of the month is known only when year and month are valid. Days 29 to 31 are cut
    // to it, so April 31 is April 30; day 0 or 32 goes through unchanged and makes the date
    // invalid.
    const QDate first(year, month, 1);
    return {year, month, first.isValid() && day <= 31 ? std::min(day, first.daysInMonth()) : day};
}

// Machines have been built in '98. No date lies more than 30 years ahead.
static int YearOf(const QString& digits)
{
    // Only two digits are completed. With 2027 as the current year the limit is 2057: "57" is 2057
    // and "58" is 1958.
    const int year = digits.toInt() + (digits.size() == 2 ? 2000 : 0);
    return digits.size() == 2 && year > QDate::currentDate().year() + 30 ? year - 100 : year;
}

QDate DateWithMonthName(const QString& text)
{
    // Runs of digits and runs of letters; all that stands between them is skipped.
    static const QRegularExpression part(R"(\d+|\p{L}+)");
    int month = 0;
    QStringList numbers;
    for (const QRegularExpressionMatch& match : part.globalMatch(text))
        if (match.captured()[0].isDigit())
            numbers += match.captured();
        else if (const int named = MonthOfName(match.captured()); named != 0)  // and not "Monday" or "th"
            month = named;
    // Exactly two numbers, the day before the year. "2027 Mar 31" passes this test but fails as
    // day 2027, which gives an invalid date.
    if (month == 0 || numbers.size() != 2 || !(numbers[1].size() == 4 || numbers[1].size() == 2))
        return {};
    return DateInMonth(YearOf(numbers[1]), month, numbers[0].toInt());
}

QDate DateAsTyped(const QString& typed, const QString& format)
{
    static const QRegularExpression time(R"([T\s]+\d{1,2}:\d{2}(:\d{2})?\D*$)");
    static const QRegularExpression separated(R"(^\D*(\d+)\D+(\d+)\D+(\d+)\D*$)");
    // The time has to go before anything is read, since its digits would count as further numbers.
    const QString text = WithUsualDigits(typed).remove(time).trimmed();
    if (const QDate named = DateWithMonthName(text); named.isValid())
        return named;
    // The length is compared because DateFromYyyymmdd looks at the first eight characters only.
    // "28022027" fails here, having no month 20, and is split by the format's order below.
    if (const QDate stored = DateFromYyyymmdd(text); stored.isValid() && text.size() == 8)
        return stored;
    // The format's fields by first appearance: "dd.MM.yyyy" gives "dMy", "M/d/yyyy" gives "Mdy".
    QString order;
    for (const QChar letter : format)
        if (QString("dMy").contains(letter) && !order.contains(letter))
            order += letter;
    QStringList parts = separated.match(text).capturedTexts().mid(1);
    if (parts.isEmpty() && (text.size() == 8 || text.size() == 6)) {  // "28022027", "280227"
        // Day and month take two digits each and the year what is left, four of eight or two of
        // six: "280227" in the order "dMy" is cut into 28, 02 and 27.
        qsizetype start = 0;
        for (const QChar part : order) {
            const qsizetype size = part == u'y' ? text.size() - 4 : 2;
            parts += text.mid(std::exchange(start, start + size), size);
        }
    }
    if (parts.size() != 3 || order.size() != 3)
        return {};
    // The format's order gives way to what the text shows. "3.1.27" is January 3 even for
    // "M/d/yyyy", and with a format that begins with the year, "03/01/2027" is read day first,
    // because its last number has four digits.
    if (parts[0].size() == 4)  // everywhere, a year that comes first is followed by the month
        order = "yMd";
    else if ((text.contains(u'.') && !format.contains(u'.')) || (parts[2].size() == 4 && order[0] == u'y'))
        order = "dMy";
    const auto part = [&](QChar letter) { return parts[order.indexOf(letter)]; };
    const int year = YearOf(part(u'y'));
    // The lower limit also rejects years typed with one or three digits, which YearOf leaves as
    // they are.
    return year >= 1900 && year <= 9999 ? DateInMonth(year, part(u'M').toInt(), part(u'd').toInt()) : QDate();
}

QString TextWithTimestamp(const QString& text)
{
    return text + " (" + FormatDateTime(QDateTime::currentDateTime()) + u')';
}

QString DateTimeToHexStamp(const QDateTime& dateTime)
{
    // Days outside the range are held at its ends, so the number always fits into four digits.
    const qint64 day = std::clamp<qint64>(firstStampDay.daysTo(dateTime.date()), 0, 0xFFFF);
    const double dayFraction = double(dateTime.time().msecsSinceStartOfDay()) / millisecondsOfDay;
    // 06:00 on 1959-12-17 is day 1 and 0.25 * 65535 = 16383.75, rounded to 16384: "00014000".
    return WideFormat("%.4x%.4x", {day, RoundToNearest(dayFraction * lastTimeOfStamp)});
}

// A stamp lasts longer than a second, and every row that is written asks for one.
QString HexStampNow()
{
    // Each thread has its own pair, so no lock is needed. The stamp is worked out anew only when
    // the second has changed.
    thread_local qint64 second = 0;
    thread_local QString stamp;
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    if (now != second)
        stamp = DateTimeToHexStamp(QDateTime::currentDateTime());
    second = now;
    return stamp;
}

QDateTime HexStampToDateTime(const QString& stamp)
{
    const double dayFraction = double(HexTextToInt(stamp.mid(4))) / lastTimeOfStamp;
    // The last stamp of a day would be midnight, and so belong to the next day.
    const double milliseconds = std::clamp(dayFraction * millisecondsOfDay, 0.0, millisecondsOfDay - 1.0);
    // Four digits for the day, the rest for the time. "FFFF" is the fraction 1.0, held at
    // 23:59:59.999, because a QTime of a full 24 hours would be invalid.
    return LocalDateTime(firstStampDay.addDays(HexTextToInt(stamp.left(4))),
                         QTime::fromMSecsSinceStartOfDay(RoundToNearest(milliseconds)));
}

QString HexStampToText(const QString& stamp, const QString& picture, const QLocale& locale)
{
    // A blank stamp gives the empty text, while "00000000" is a real one and shows 1959-12-16.
    const QString trimmed = TrimWide(stamp);
    return trimmed.isEmpty() ? QString() : FormatDateTime(HexStampToDateTime(trimmed), picture, locale);
}

bool IsDateNumber(const QString& text)
{
    return text.size() == 8 && IsIntegerText(text) && !text.endsWith("00");
}

// Whatever follows the eighth character is ignored; DateTimeFromCompactIso relies on that.
QDate DateFromYyyymmdd(const QString& text) { return QDate::fromString(text.left(8), "yyyyMMdd"); }

QString DateToYYYYMMDD(const QDate& date) { return date.toString("yyyyMMdd"); }

std::optional<QDate> ParseYYYYMMDD(const QString& text)
{
    const QStringList parts = {text.left(4), text.mid(4, 2), text.mid(6, 2)};
    if (text.size() < 8 || !std::all_of(parts.begin(), parts.end(), IsIntegerText))
        return std::nullopt;
    // "20270231" ends here as a value that holds an invalid date, so callers must test both the
    // optional and the date.
    return QDate(parts[0].toInt(), parts[1].toInt(), parts[2].toInt());
}

QDateTime YYYYMMDDToDate(const QString& text)
{
    const QDate date = ParseYYYYMMDD(text).value_or(QDate::currentDate());
    return date.isValid() ? date.startOfDay() : QDateTime::currentDateTime();
}

QString YyyymmddToDisplayDate(const QString& text)
{
    const QDate date = DateFromYyyymmdd(text);
    return date.isValid() ? date.toString("dd.MM.yyyy") : text;
}

QDateTime DateTimeFromCompactIso(const QString& text)
{
    // The exact length and the "T" are checked here, because the reading of the date would accept
    // any text behind it.
    if (text.size() != 15 || text[8] != u'T')
        return {};
    return LocalDateTime(DateFromYyyymmdd(text), QTime::fromString(text.mid(9), "HHmmss"));
}

QString DateTimeToCompactIso(const QDateTime& dateTime) { return dateTime.toString("yyyyMMdd'T'HHmmss"); }
