#include "updates/update_list.h"

#include "exchange/tables/table_reader.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// Invalid when there is none. Whoever writes the list may write dates in another way than this computer, and
// a time behind them.
QDate ReadDate(const QString& text, const QLocale& locale)
{
    static const QRegularExpression time(",?[ T]\\d\\d?[:.]\\d\\d\\b.*$");
    const QString day = QString(text).remove(time).remove(u' ');
    if (IsDateNumber(day))
        if (const QDate date = DateFromYyyymmdd(day); date.isValid())
            return date;
    for (QString format :
         QStringList{LocalDateFormat(locale), locale.dateFormat(QLocale::ShortFormat), "yyyy-M-d", "yyyy/M/d",
                     "yyyy.M.d", "d-M-yyyy", "d.M.yyyy", "d.M.yy", "d/M/yyyy", "d/M/yy"})
        if (const QDate date = locale.toDate(day, format.remove(u' ')); date.isValid())
            return date.year() < 1970 ? date.addYears(100) : date;  // two digits are read as 19xx
    return {};
}

TUpdateKind ReadKind(const QString& typed)
{
    const QString text = typed.toUpper();
    return text.isEmpty() || text == "D" ? TUpdateKind::Data
           : text == "P"                 ? TUpdateKind::Prices
           : text == "K"                 ? TUpdateKind::Knowledge
                                         : TUpdateKind::Unknown;
}

}  // namespace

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
    constexpr int columnsWithoutKind = 6;
    TNqExcel table;
    table.RemoveQuotes = true;
    table.SetSeparator("\t");
    table.LoadFromFile(fileName);
    table.FitSeparator(columnsWithoutKind);
    for (int row = 1; row < table.GetRowCount(); ++row) {
        const TUpdateKind kind = ReadKind(table.GetCell(6, row));
        const QDate date = ReadDate(table.GetCell(2, row), locale);
        Items.push_back({.Number = table.GetCell(0, row),
                         .CdId = table.GetCell(1, row),
                         .ZipName = table.GetCell(4, row),
                         .Date = date.isValid() ? date.startOfDay() : QDateTime::currentDateTime(),
                         .hasDate = date.isValid(),
                         .Description = table.GetCell(3, row),
                         .Available = kind != TUpdateKind::Unknown && TextToBool(table.GetCell(5, row)),
                         .Kind = kind});
    }
}

int TArvUpdates::IndexOfNumber(const QString& number, TUpdateKind kind) const
{
    const auto item = std::ranges::find(Items, TArvUpdateItem{.Number = number, .CdId = {}, .Kind = kind});
    return item == Items.end() ? -1 : int(item - Items.begin());
}

bool TArvUpdates::HasKind(TUpdateKind kind) const
{
    return std::ranges::find(Items, kind, &TArvUpdateItem::Kind) != Items.end();
}
