/*
 * Looks for signs that a price file is being misread or holds more than is read, and words them
 * for the user. FitColumns may change how the file is split into cells, and the other checks read
 * cells as they are split at that moment. Most of them go by titles in several languages and by
 * what the cells below look like, so they are guesses that lead to a message and never change a
 * price. Rows of prices count their lines from 1 but the file counts from 0, hence the "- 1"
 * wherever one leads to the other.
 */
#include "imports/prices/price_file_checks.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "exchange/tables/table_reader.h"
#include "foundation/files/checked_files.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/part_numbers.h"
#include "interface/edits/typed_numbers.h"

#include <QRegularExpression>
#include <algorithm>

// With Unicode properties, \b takes letters such as "é" as parts of a word. Without them, a word
// would seem to end in front of each accent.
constexpr auto anyCase =
    QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption;
static const QRegularExpression ofOldPrices(
    R"(\b(alte?r?|bisher(ige?r?)?|vorjahr|old|former|previous|anciens?|précédents?|vecchi[oa]?|antiguo|oude)\b)",
    anyCase);
constexpr int mostColumns = 50;

static const QString thousandsMark = "[., " + apostrophes + ']';
static const QString per = R"((\b(je|pro|per|par|pour|les|por|cada|za|na|à)|/))";

// The last line takes short words only where they end the title or are all of it: "Einheit" and
// "Preis pro" match, "Verpackungseinheit" doesn't.
static const QRegularExpression ofPriceUnits(
    R"(\b(PE|PEH|PPE)\b|\bpr(eis)?[-. /]*(mengen|je )?[-. /]*einh|pric(e|ing)[- ](unit|quantity)|)"
    R"(unit of price|unité de prix|unità (di )?prezzo|unidad de precio|)"
    R"(prijseenheid|prisenhe[dt]|jednostka ceny|cenov[aá] jednotka|jednotka ceny|unitate de pre[tțţ]|)"
    R"(base de prix|cantidad base|)"
    R"(^(einheit|unit|unité|unità|unidad)$|(^|preis |price |prix )(je|pro|per|für|par|pour)$)",
    anyCase);

static QString TitleAbove(const TNqExcel& file, int column, int row)
{
    QString title;
    while (title.isEmpty() && --row >= 0)
        title = file.GetCell(column, row).simplified();
    return title;
}

// Whether some cells are "100", "per 100" or "100 St", and the others 1 or "St", whatever the title says.
// Those of the quantities that a customer must buy can look the same.
static bool HasPriceUnits(const TNqExcel& file, int column, std::span<const TPriceRow> rows)
{
    static const QString unit = R"(\s*(\p{L}{1,10}\.?)?$)";
    // Takes powers of ten from 10 on, as in "100", "per 100 St" or "1.000", but not "20" or "25".
    static const QRegularExpression many('^' + per + R"(?\s*(10+([.,]0+)?|1)" + thousandsMark + "000)" + unit,
                                         anyCase);
    // Every part of this is optional, so an empty cell matches as well. The loop passes over it
    // without counting it.
    static const QRegularExpression one('^' + per + R"(?\s*(1([.,]0+)?)?)" + unit, anyCase);
    static const QRegularExpression ofQuantities(
        R"(\bm[ií]n|\bmoq\b|order|bestell|abnahme|tilaus|erä\b|\blot\b|)"
        R"(\bvp?e\b|pac?k|förp|gebinde|[ck]arton|embal|\bcon[df]|\bcolis|envase|opak)",
        anyCase);
    // Ends the search in a column that has been empty for more than 100 lines since the first
    // price. Once something has been counted, the rows are read to the end.
    constexpr int examined = 100;
    int manyCount = 0;
    int oneCount = 0;
    // One cell that fits neither pattern, such as "25" or "M8", rules the whole column out.
    for (const TPriceRow& row : rows) {
        const QString cell = file.GetCell(column, row.number - 1).simplified();
        if (cell.contains(many))
            ++manyCount;
        else if (!cell.contains(one))
            return false;
        else if (!cell.isEmpty())
            ++oneCount;
        else if (manyCount + oneCount == 0 && row.number - rows.front().number > examined)
            return false;  // the column is empty
    }
    // Both kinds must occur: a column with 100 everywhere isn't reported. The counts are tested
    // first because without rows they are 0, and front() must not be called then.
    return manyCount > 0 && oneCount > 0 &&
           !TitleAbove(file, column, rows.front().number - 1).contains(ofQuantities);
}

// The title that says that some of the prices are for ten pieces or more; empty without one. The import takes
// each price for that of one piece.
static QString FindTitleOfPriceUnit(const TNqExcel& file, const TPriceRowReader& reader)
{
    // "je 100 Stück" and "Preis/1.000", but not "per 10.1.2027"
    static const QString many = per + R"(\s*1()" + thousandsMark + "?0)+(?!" + thousandsMark + R"(?\d))";
    // The end of the pattern refuses a digit that follows directly or behind a mark. In "per
    // 10.1.2027", "10" is followed by ".1", and no shorter match is left.
    static const QRegularExpression forMany(many, anyCase);
    // Needs a word for price in front, with no dot or semicolon between, and a word for pieces or
    // the end behind: "Preis je 100 Stück" matches, "Preis je 100 kg" doesn't.
    static const QRegularExpression pricesForMany(R"((preis|price|prix|prezz|precio|prijs|cen[ay])[^.;]*)" +
                                                      many + R"(\s*(st|pc|pi[eè]c|unit|ea\b|pz|szt|$))",
                                                  anyCase);
    // "10", "100" and "1.000" match. "1,00" and "0,25" don't, since digits behind a dot or comma
    // can't start a match.
    static const QRegularExpression tenOrMore(R"((^|[^\d.,])([1-9]\d+|1)" + thousandsMark + R"(000)\b)");
    constexpr int lastTitles = 10;
    const auto hasMany = [&](int column, int titles) {
        for (int row = titles + 1; row < file.GetRowCount(); ++row)
            if (file.GetCell(column, row).contains(tenOrMore))
                return true;
        return false;
    };
    for (int row = 0; row < std::min(lastTitles, file.GetRowCount()); ++row)
        for (int column = 0; column < mostColumns; ++column) {  // the first line may be short
            const QString title = file.GetCell(column, row).simplified();
            // The column of the prices needs no word for price in its title. A title that merely
            // names a price unit says nothing about its size, so cells below it must show ten or
            // more; they are read last, as that may take the whole file.
            if (title.contains(pricesForMany) ||
                (column == reader.PriceColumn() && title.contains(forMany)) ||
                (title.contains(ofPriceUnits) && hasMany(column, row)))
                return title;
        }
    return {};
}

static QString FindPriceUnit(const TNqExcel& file, const TPriceRowReader& reader,
                             std::span<const TPriceRow> rows)
{
    // The second search starts from the first row of prices, so without rows the titles alone
    // decide.
    if (const QString title = FindTitleOfPriceUnit(file, reader); !title.isEmpty() || rows.empty())
        return title;
    for (int column = 0; column < mostColumns; ++column)
        if (!reader.ReadsColumn(column) && HasPriceUnits(file, column, rows)) {
            const QString title = TitleAbove(file, column, rows.front().number - 1);
            // A column without a title is named by its letters, because an empty result would mean
            // that no unit was found.
            return title.isEmpty() ? ColumnLetters(column + 1) : title;
        }
    return {};
}

QString DescribeWrongCell(const TPriceRow& row, const QString& cell, const QString& caption)
{
    // The caption is translated here, so callers pass it untranslated, as "!!Preis".
    return WideFormat(TranslateText("!!Zeile %s: „%s“ kann kein %s sein."),
                      {QString::number(row.number), cell, TranslateText(caption)});
}

static bool IsOnRequest(const QString& price)
{
    // These texts have no digits and are no mistakes either: "auf Anfrage", "a. A." or "tbd" may
    // stand in the column of the prices.
    static const QRegularExpression onRequest(
        R"(\banfr|\ba[./ ]+a\b|request|application|quiry|\bpoa\b|\btb[acd]\b|demande|consult|richiesta|)"
        R"(petición|solicitud|aanvraag|förfrågan|forespør|zapytanie|dotaz|pyynnöstä)",
        anyCase);
    return price.contains(onRequest);
}

QString FindWrongPrice(std::span<const TPriceRow> rows)
{
    constexpr qsizetype manyTimes = 10;
    const auto priceOf = [](const TPriceRow& row) { return row.record.GetValue(PREISE::P_PREIS); };
    const auto isWrong = [&](const TPriceRow& row) {
        const QString price = priceOf(row);
        return row.action != TImportAction::Delete && !price.isEmpty() && !HasDigit(price) &&
               !IsOnRequest(price);
    };
    const qsizetype wrong = std::ranges::count_if(rows, isWrong);
    // Reports only when wrong prices are more than ten times the others, which include empty ones
    // and those on request. Of 100 rows, 90 wrong ones pass (90 <= 100), but 91 don't (91 > 90).
    // Without rows it returns here, so find_if below always finds one.
    if (wrong <= manyTimes * (std::ssize(rows) - wrong))
        return {};
    const TPriceRow& first = *std::ranges::find_if(rows, isWrong);
    return DescribeWrongCell(first, priceOf(first), "!!Preis");
}

QString NameExpectedColumns(const TExcelUmsetzListe& mapping)
{
    QStringList names;
    for (int i = 0; i < mapping.Count(); ++i)
        names += mapping.GetSystemFieldCaption(mapping.GetColumn(i).SystemFelder.value(0, "–"));
    return WideFormat(TranslateText("!!Erwartete Spalten: %s"), {names.join(", ")});
}

QString FitColumns(const QString& fileName, TNqExcel& file, const TPriceRowReader& reader)
{
    const int columns = reader.NeededColumnCount();
    // This comes before FitSeparator so that the user is asked for the original file: cells that
    // were already cut apart are another matter than a wrong separator.
    if (file.HasCutRows(columns))
        return WideFormat(
            TranslateText("!!Ein Office-Programm hat %s mit einem anderen Trennzeichen gelesen "
                          "und dabei Preise zerteilt. Bitte laden Sie die ursprüngliche Datei."),
            {fileName});
    return file.FitSeparator(columns)
               ? QString()
               : WideFormat(TranslateText("!!%s hat zu wenige Spalten, oder ein anderes Trennzeichen als "
                                          "Tabulator, Semikolon oder Komma."),
                            {fileName});
}

bool IsCutOff(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader)
{
    QStringList before, last;
    if (!file.IsTextFile() || file.GetRowCount() < 2)
        return false;
    TSourceFile bytes(fileName);
    // Two bytes, because in UTF-16 with the low byte first, a zero byte follows the line feed.
    bytes.seek(bytes.size() - 2);
    file.ReadRow(file.GetRowCount() - 2, reader.NeededColumnCount(), before);
    file.ReadRow(file.GetRowCount() - 1, reader.NeededColumnCount(), last);
    // A last line that merely lacks its line feed is fine. It counts as cut off when it begins
    // with a number but doesn't reach the last needed column, though the row before does:
    // "4712;Schr" below "4711;Schraube;12.50".
    return !bytes.readAll().contains('\n') && HasDigit(last.first()) && last.last().isEmpty() &&
           !before.last().isEmpty();
}

// Whether the cell beside the price is another amount. With isLikePrice, it must be one that the part could
// cost.
static bool HasOtherPrice(const TPriceRow& row, const QString& cell, bool isLikePrice)
{
    if (!HasDigit(cell))
        return false;
    // A percentage may be a surcharge in a column named for prices. Elsewhere it says nothing
    // about a price.
    if (IsPercentage(cell))
        return !isLikePrice;
    // The cell goes into a copy of the record and through the same format check as a price, so
    // that both amounts can be compared and the row stays as it is.
    TArvRecord other = row.record;
    other.SetValue(PREISE::P_PREIS, cell);
    CheckPriceFormat({}, other, {}, nullptr, false, QLocale::c());
    const std::optional<double> amount = TryTextToFloatWithDot(other.GetValue(PREISE::P_PREIS));
    const std::optional<double> price = TryTextToFloatWithDot(row.record.GetValue(PREISE::P_PREIS));
    if (!amount || amount == price)
        return false;
    // For a price of 10, amounts between 5 and 20 are likely ones, without 5 and 20 themselves. If
    // the price can't be read, no amount is.
    return !isLikePrice || (price && *amount > *price / 2 && *amount < *price * 2);
}

// Those behind the mapped ones that have other prices, as "F (Preis neu)"
static QStringList ListUnreadPriceColumns(const TNqExcel& file, const TPriceRowReader& reader,
                                          std::span<const TPriceRow> rows)
{
    // "Neupreis", "VK" and "Preis ab 1.2.", but not "Preisgruppe" and "Price code"
    static const QRegularExpression ofPrices(
        R"((\b(vk|uvp|upe|evp|rrp|msrp|pvp)|preise?|prices?|prix|prezz[io]|precios?|preços?|prijs|)"
        R"(prijzen|pris|priser|cen[ay]|zuschlag|aufschlag|surcharge)\b(?![-. /]*(einh|gr|kl|kat|code|unit|class|cat|list|basis|)"
        R"((je|pro|per|für|par|pour)$)))",
        anyCase);
    constexpr size_t examined = 100;
    constexpr int fewest = 3;  // fewer may be alike by chance
    QStringList columns;
    for (int column = reader.ColumnCount(); column < mostColumns && !rows.empty(); ++column) {
        const QString title = TitleAbove(file, column, rows.front().number - 1);
        const bool isNamed = title.contains(ofPrices) && !title.contains(ofPriceUnits);
        // A column named for prices is searched through all rows, as its only other price may come
        // late. For others, the first 100 must do.
        const std::span shown = isNamed ? rows : rows.first(std::min(rows.size(), examined));
        const auto hasOtherPrice = [&](const TPriceRow& row) {
            return HasOtherPrice(row, file.GetCell(column, row.number - 1), !isNamed);
        };
        if (title.contains(ofOldPrices))
            continue;
        // One other price is enough under a fitting title. Without it, at least half of the rows
        // shown must have one, and never fewer than three: 50 of 100, but 3 of 4.
        if (isNamed ? std::ranges::any_of(shown, hasOtherPrice)
                    : std::ranges::count_if(shown, hasOtherPrice) >= std::max(fewest, int(shown.size() / 2)))
            columns += ColumnLetters(column + 1) + (title.isEmpty() ? QString() : " (" + title + u')');
    }
    return columns;
}

// Whether a column has the title that the prices have here, or a row a currency beside two numbers, such as
// those of a part and its price. The columns may have another order than here.
static bool HoldsPrices(const TSheetCells& sheet, const QString& titleOfPrices)
{
    for (int row = 0; row < sheet.RowCount(); ++row) {
        bool hasCurrency = false;
        int numbers = 0;
        for (int column = 0; column < sheet.ColCount(); ++column) {
            const QString cell = sheet.GetCell(column, row).simplified();
            // The title can be empty when nothing stands above the prices. Without the first test,
            // any empty cell would then match it.
            if (!cell.isEmpty() && cell == titleOfPrices)
                return true;
            hasCurrency = hasCurrency || IsCurrencySign(cell);
            // Adds 1 for each cell with a digit, so part numbers such as "A-4711" count as well.
            numbers += HasDigit(cell);
        }
        if (hasCurrency && numbers >= 2)
            return true;
    }
    return false;
}

QStringList ListUnreadSheets(const TNqExcel& file, const TPriceRowReader& reader,
                             std::span<const TPriceRow> rows)
{
    const QString title =
        rows.empty() ? QString() : TitleAbove(file, reader.PriceColumn(), rows.front().number - 1);
    QStringList names;
    // When no prices were read, they may be in any other sheet, so all of them are named.
    for (const TSheetCells& sheet : file.OtherSheets())
        if (rows.empty() || HoldsPrices(sheet, title))
            names += sheet.Name();
    return names;
}

static int CountHiddenRows(std::span<const TPriceRow> rows)
{
    QSet<int> hidden;  // a row may stand for several parts
    for (const TPriceRow& row : rows)
        if (row.isHidden)
            hidden += row.number;
    return int(hidden.size());
}

QStringList DescribeOtherContent(const QString& fileName, const TNqExcel& file, const TPriceRowReader& reader,
                                 std::span<const TPriceRow> rows)
{
    QStringList texts;
    if (const QString unit = FindPriceUnit(file, reader, rows); !unit.isEmpty())
        texts += WideFormat(TranslateText("!!In %s stehen Preise für mehr als ein Stück („%s“). Sie wurden "
                                          "als Preise für ein Stück gelesen."),
                            {fileName, unit});
    const QString title =
        rows.empty() ? QString() : TitleAbove(file, reader.PriceColumn(), rows.front().number - 1);
    // This concerns the column that was read. Old prices in a column beside it aren't reported, as
    // ListUnreadPriceColumns passes over such titles.
    if (title.contains(ofOldPrices))
        texts +=
            WideFormat(TranslateText("!!In %s heißt die Spalte der gelesenen Preise „%s“. Bitte prüfen Sie, "
                                     "ob diese Preise noch gelten."),
                       {fileName, title});
    if (const int count = CountHiddenRows(rows); count > 0)
        texts += WideFormat(TranslateText("!!In %s sind Zeilen ausgeblendet (%s). Ihre Preise wurden auch "
                                          "gelesen."),
                            {fileName, QString::number(count)});
    if (const QStringList columns = ListUnreadPriceColumns(file, reader, rows); !columns.isEmpty())
        texts += WideFormat(TranslateText("!!In %s stehen weitere Preise, die nicht gelesen wurden: Spalte "
                                          "%s."),
                            {fileName, JoinFirst(columns, 5)});
    return texts;
}
