#include "updates/update_list.h"

#include "database/last_prices.h"
#include "exchange/tables/table_reader.h"
#include "foundation/containers/sort_object.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// Whoever writes the list may write dates in another way than this computer, and a time behind them.
class TDateReader
{
public:
    TDateReader(const QStringList& texts, const QLocale& locale)
        : m_formats({LocalDateFormat(locale), "d/M/yyyy", "M/d/yyyy"})
    {
        // "5/1/2027" is in January when "18/1/2027" stands in the same list.
        std::ranges::stable_sort(m_formats, std::greater(), [&](const QString& format) {
            return std::ranges::count_if(
                texts, [&](const QString& text) { return DateAsTyped(DayIn(text), format).isValid(); });
        });
    }

    QDate Read(const QString& text) const  // invalid when there is none
    {
        for (const QString& format : m_formats)
            if (const QDate date = DateAsTyped(DayIn(text), format); date.isValid())
                return date;
        return {};
    }

private:
    static QString DayIn(const QString& text)
    {
        static const QRegularExpression time(",?[ T]\\d\\d?[:.]\\d\\d\\b.*$");
        return QString(text).remove(time);
    }

    QStringList m_formats;  // those that fit most dates first
};

TUpdateKind ReadKind(const QString& typed)
{
    const QString text = typed.toUpper();
    return text.isEmpty() || text == "D" ? TUpdateKind::Data
           : text == "P"                 ? TUpdateKind::Prices
           : text == "K"                 ? TUpdateKind::Knowledge
                                         : TUpdateKind::Unknown;
}

// Spreadsheets make "Jan 27" of "2027-01", which sorts behind "Feb 27".
QString ReadNumber(const QString& text)
{
    static const QRegularExpression monthAndYear("^\\p{L}+\\.?[ -]?(\\d{2}|\\d{4})$");
    const QDate month = monthAndYear.match(text).hasMatch() ? DateWithMonthName("1 " + text) : QDate();
    return month.isValid() ? month.toString("yyyy-MM") : text;
}

// "12" follows "11", "2027-02" follows "2027-01", and "11a" follows "11". Behind "1", "47" may be of an
// earlier edition. Numbers that are dates never begin anew.
bool Follows(const QString& number, const QString& before)
{
    static const QRegularExpression counted("^(.*?)(\\d+)$");
    if (IsDateNumber(number) && IsDateNumber(before))
        return before < number;
    const QRegularExpressionMatch a = counted.match(before), b = counted.match(number);
    return (a.hasMatch() && a.captured(1) == b.captured(1) &&
            b.captured(2).toInt() == a.captured(2).toInt() + 1) ||
           (number.size() > before.size() && number.startsWith(before) && !number[before.size()].isDigit());
}

// In January, people still write last year's number.
bool MayHaveLastYearsNumber(const QDate& date, const QDate& dateBefore)
{
    constexpr int halfAYear = 170;  // days
    return date.month() == 1 && date.daysTo(dateBefore) > halfAYear &&
           date.addYears(1).daysTo(dateBefore) <= usualNotice;
}

// "2027-01" and "20270104" tell the year themselves.
bool IsNumberOfNextYear(const QString& number, const QDate& date)
{
    return date.month() == 1 && number.startsWith(QString::number(date.year() + 1)) &&
           (IsDateNumber(number) || (number.size() > 4 && !number[4].isDigit()));
}

// When the numbers of the lists have begun anew, others of that year lie between.
bool HasLastYearsNumber(const TArvUpdateItem& list, const TArvUpdateItem& before,
                        const std::vector<TArvUpdateItem*>& lists)
{
    const QDate dateBefore = before.Date.date();
    return MayHaveLastYearsNumber(list.Date.date(), dateBefore) &&
           std::ranges::none_of(lists, [&](const TArvUpdateItem* other) {
               return other->CdId == list.CdId && other->Date.date() < dateBefore &&
                      !IsLowerNumber(other->Number, before.Number) &&
                      (other->Date.date().month() != 1 || other->Number == before.Number);
           });
}

}  // namespace

bool IsLowerNumber(const QString& number, const QString& other)
{
    return TSortObject::CompareValues(number, other, TSortKind::Natural) < 0;
}

QString TArvUpdateItem::GetZipName() const
{
    return ZipName.isEmpty() && Kind == TUpdateKind::Data ? "update_" + Number + ".zip" : ZipName;
}

QStringList TArvUpdates::FillColumnTitles(const QString& language)
{
    QStringList titles;
    for (const QString& title : updateColumnTitles)
        titles += TranslateText(title, language);
    return titles;
}

void TArvUpdates::LoadFromFile(const QLocale& locale)
{
    const QString fileName = ExcludeTrailingSlash(Folder, true) + u'/' + updateListFile;
    Items.clear();
    if (!SafeFileExists(fileName))
        return;
    constexpr int columns = 7;
    TNqExcel table;
    table.RemoveQuotes = true;
    table.SetSeparator("\t");
    table.LoadFromFile(fileName);
    table.FitSeparator(columns - 1);  // the kind may be missing
    QStringList dates;
    for (int row = 0; row < table.GetRowCount(); ++row)
        dates += table.GetCell(2, row);
    const TDateReader dateReader(dates, locale);
    QStringList cells;
    for (int row = 0; row < table.GetRowCount(); ++row) {
        if (!table.ReadRow(row, columns, cells))
            continue;
        const TUpdateKind kind = ReadKind(cells[6]);
        const QDate date = dateReader.Read(cells[2]);
        const bool isHeading =
            row == 0 && (!date.isValid() || cells[5].isEmpty() || kind == TUpdateKind::Unknown);
        if (!isHeading)
            Items.push_back({.Number = ReadNumber(cells[0]),
                             .CdId = cells[1],
                             .ZipName = cells[4],
                             .Date = date.isValid() ? date.startOfDay() : QDateTime::currentDateTime(),
                             .hasDate = date.isValid(),
                             .Description = cells[3],
                             .Available = kind != TUpdateKind::Unknown && TextToBool(cells[5]),
                             .Kind = kind});
    }
    FindCorrections();
}

// Some makers date a price list by the day from which it is valid, and its correction by the day on which
// they send it. When numbers begin anew, months lie between the dates. What nobody can install yet isn't
// corrected. A list that is dated before the last correction was sent behind it by mistake, or late.
void TArvUpdates::FindCorrections()
{
    std::vector<TArvUpdateItem*> lists;
    for (TArvUpdateItem& item : Items)
        if (item.Kind == TUpdateKind::Prices && item.hasDate)
            lists.push_back(&item);
    for (TArvUpdateItem* list : lists)
        if (IsNumberOfNextYear(list->Number, list->Date.date()))
            list->Date = list->Date.addYears(1);
    std::ranges::stable_sort(lists, IsLowerNumber, &TArvUpdateItem::Number);
    for (TArvUpdateItem* list : lists)
        for (const TArvUpdateItem* before : lists) {
            if (before->CdId != list->CdId || !before->Available || !Follows(list->Number, before->Number))
                continue;
            if (HasLastYearsNumber(*list, *before, lists))
                list->Date = list->Date.addYears(1);
            // A number that stands there twice has begun anew, perhaps only a few months later.
            const auto isSameNumber = [&](const TArvUpdateItem* other) {
                return other->CdId == before->CdId && other->Number == before->Number;
            };
            const bool isOnlyOne = std::ranges::count_if(lists, isSameNumber) == 1;
            const bool isBeforeCorrection = before->dateOfCorrected.isValid() && list->Date < before->Date;
            const int days = int(list->Date.date().daysTo(before->KnownDate()));
            if (!isBeforeCorrection && days > 0 &&
                days <= (isOnlyOne ? NoticeOf(before->KnownDate()) : usualNotice))
                list->dateOfCorrected = before->KnownDate();
        }
}

void TArvUpdates::CorrectYears(const TArvUpdateItem& last,
                               const std::function<bool(const TArvUpdateItem& list)>& hasUsedNumber)
{
    const QDate dateOfLast = last.Date.date();
    const auto isOfLastYear = [&](const TArvUpdateItem& item) {
        return item.Kind == TUpdateKind::Prices && item.hasDate && item.Date.date().month() != 1 &&
               item.Date.date() < dateOfLast;
    };
    if (std::ranges::any_of(Items, isOfLastYear))
        return;
    for (TArvUpdateItem& item : Items)
        if (item.Kind == TUpdateKind::Prices && item.hasDate &&
            MayHaveLastYearsNumber(item.Date.date(), dateOfLast) &&
            (Follows(item.Number, last.Number) || hasUsedNumber(item)))
            item.Date = item.Date.addYears(1);
}

int TArvUpdates::IndexOfNumber(const QString& number, TUpdateKind kind) const
{
    const auto item = std::ranges::find(Items, TArvUpdateItem{.Number = number, .CdId = {}, .Kind = kind});
    return item == Items.end() ? -1 : int(item - Items.begin());
}

QStringList TArvUpdates::FindRepeatedNumbers() const
{
    QStringList numbers;
    for (auto item = Items.begin(); item != Items.end(); ++item)
        if (std::any_of(Items.begin(), item, [&](const TArvUpdateItem& other) {
                return other == *item && other.CdId == item->CdId && other.KnownDate() == item->KnownDate();
            }))
            numbers += item->Number;
    numbers.removeDuplicates();
    return numbers;
}

bool TArvUpdates::HasKind(TUpdateKind kind) const
{
    return std::ranges::find(Items, kind, &TArvUpdateItem::Kind) != Items.end();
}
