// What TFormImportPreise tells the user about the prices that it has read
#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "exchange/tables/table_reader.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/former_prices.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/part_numbers.h"
#include "imports/prices/price_file_checks.h"
#include "imports/prices/price_importer.h"

// The number of a part that stands in another column than the listed one, or else its version; empty when the
// cells name none.
static QString FindMisplacedCell(const QStringList& cells, const QString& listedNumber,
                                 const QHash<QString, QStringList>& versionsOfParts)
{
    for (const QString& number : cells) {
        const QStringList versions = versionsOfParts.value(number);
        for (const QString& version : cells)
            if (&version != &number && versions.contains(version))
                return number == listedNumber ? version : number;
    }
    return {};
}

// More rows name their part in other columns than in those that are expected. Many may be for parts of other
// catalogues. Returns a line about the first of them; an empty text when the columns are right.
static QString FindMisplacedPart(TArvDbs& catalogue, const TNqExcel& file, const TPriceRowReader& reader,
                                 std::span<const TPriceRow> rows)
{
    const auto found = std::ranges::count(rows, TPriceMatch::Part, &TPriceRow::match);
    if (2 * found >= std::ssize(rows))
        return {};
    const QHash<QString, QStringList> versionsOfParts = ReadVersionsOfParts(catalogue);
    QStringList misplaced;
    QStringList cells;
    for (const TPriceRow& row : rows) {
        if (row.match == TPriceMatch::Part)
            continue;
        file.ReadRow(row.number - 1, reader.ColumnCount(), cells);
        if (const QString cell = FindMisplacedCell(cells, row.listed.number, versionsOfParts);
            !cell.isEmpty())
            misplaced +=
                WideFormat(TranslateText("!!Zeile %s: „%s“ steht in einer anderen Spalte als erwartet."),
                           {QString::number(row.number), cell});
    }
    return misplaced.size() > found ? misplaced.front() : QString();
}

// Most rows have something else in the place of the version, country or price, such as a description or a
// unit, or the columns have another order. Returns a line about the first such row; an empty text when the
// columns are those that are expected.
QString TFormImportPreise::FindWrongColumn(const TNqExcel& file, const TPriceRowReader& reader,
                                           std::span<const TPriceRow> rows) const
{
    QStringList wrong;
    for (const TPriceRow& row : rows) {
        const QString version = row.record.GetValue(PREISE::P_MVER);
        const QString country = row.record.GetValue(PREISE::P_IDKEY);
        if (version != GetDbs().TruncateToFieldLength(version, PREISE, PREISE::P_MVER))
            wrong += DescribeWrongCell(row, version, "!!Versionskennzeichen");
        else if (!m_codes->IsLikeCountry(country, row.record.GetValue(PREISE::P_WKZ)))
            wrong += DescribeWrongCell(row, country, "!!Länderkürzel");
    }
    if (2 * wrong.size() > std::ssize(rows))
        return wrong.front();
    const QString misplaced = FindMisplacedPart(GetDbs(), file, reader, rows);
    return misplaced.isEmpty() ? FindWrongPrice(rows) : misplaced;
}

// The parts that get no price from the list
void TFormImportPreise::TellKeptPrices()
{
    if (DeleteAll)
        return;
    const QStringList unread = ListPartsWithoutNewPrice(m_stored, m_unread, m_rows);
    QStringList left = ListFormerPrices(GetDbs(), m_stored, m_rows, m_hasUnknownNumbers);
    left.removeIf([&](const QString& part) { return std::ranges::binary_search(unread, part); });
    TellParts("!!Diese Teile stehen nicht in der Liste und behalten ihren bisherigen Preis (%s): %s.", left);
    if (!left.isEmpty() && m_partNumbers->Damaged().isEmpty())  // one may be meant by a mistyped number
        TellParts(areUnknownNumbers, ListUnknownNumbers(m_rows));
    TellParts(
        "!!Diese Teile haben in der Liste keinen gültigen Preis und behalten ihren bisherigen (%s): %s.",
        unread);
}

void TFormImportPreise::TellParts(const QString& text, const QStringList& parts)
{
    if (parts.isEmpty())
        return;
    LogMainFinding(DescribeParts(text, parts));
    LogAll(parts);
}

// He may have loaded an older list than he thinks.
void TFormImportPreise::TellChangedPrices()
{
    if (m_changedPrices.isEmpty())
        return;
    LogMainFinding(DescribeChangedPrices(m_changedPrices));
    LogAll(m_changedPrices);
}

void TFormImportPreise::LogAll(const QStringList& parts)
{
    constexpr int partsInLine = 10;
    for (qsizetype i = 0; i < parts.size(); i += partsInLine)
        Log(parts.mid(i, partsInLine).join(", "));
}

// The parts whose price belongs to no country by mistake: the maker has no such prices, and the user sees
// those of a country.
QStringList TFormImportPreise::ListPricesWithoutCountry() const
{
    const QString seen = GetPriceCountryCode(GetConfig());
    if (OldPriceFormat || !HasPriceCountries(GetConfig()) || seen.isEmpty() || seen == noPriceCountry)
        return {};
    const TPriceSources sources(GetDbs());
    for (const TArvRecord& price : m_stored)
        if (price.GetValue(PREISE::P_IDKEY).isEmpty() &&
            sources.Of(price.GetValue(PREISE::T_STAMP)) != TPriceSource::User)
            return {};
    std::vector<TPriceRow> rows;
    std::ranges::copy_if(m_rows, std::back_inserter(rows), [](const TPriceRow& row) {
        return row.action != TImportAction::Delete && row.record.GetValue(PREISE::P_IDKEY).isEmpty();
    });
    return ListPartNumbers(rows);
}

void TFormImportPreise::TellPricesWithoutCountry(const QStringList& parts)
{
    if (parts.isEmpty())
        return;
    const int column = TPriceRowReader(GetConfig(), GetMapping(0)).ColumnOf(PREISE::P_IDKEY);
    LogMainFinding(
        DescribeParts("!!Bei diesen Teilen fehlt in der Liste das Land (%s): %s.", parts) + u' ' +
        WideFormat(
            TranslateText("!!Deshalb steht ihr neuer Preis nicht in der Preisliste, die Sie sehen. Das "
                          "Land gehört in Spalte %s, zum Beispiel „%s“."),
            {ColumnLetters(column + 1), GetPriceCountryCode(GetConfig())}));
}

// Such as those for "EU" beside others for "DE". The parts keep their old prices in the lists that users
// know. Prices without a country can be chosen when they are for parts of the catalogue.
void TFormImportPreise::TellPricesOfOtherLists(bool areCountriesMissing)
{
    QMap<QString, int> counts;
    QStringList tooLong;
    QSet<QString> met;
    const QMap<QString, QStringList> withPrices =
        HasPriceCountries(GetConfig()) ? ReadPriceCurrencies(GetDbs()) : QMap<QString, QStringList>();
    for (const TPriceRow& row : m_rows) {
        const QString stored = row.record.GetValue(PREISE::P_IDKEY);
        if (stored.isEmpty() && (areCountriesMissing || row.match != TPriceMatch::Part))
            continue;
        const QString country = OldPriceFormat ? stored : CountryOfPrice(stored);
        const QString currency = row.record.GetValue(PREISE::P_WKZ);
        met += country + u' ' + currency;
        if (m_codes->IsTooLong(country))
            tooLong += country;
        else if (row.action != TImportAction::Delete &&
                 !m_codes->IsInKnownList(country, currency, withPrices))
            ++counts[country + u' ' + currency];
    }
    tooLong.removeDuplicates();
    if (!tooLong.isEmpty())
        LogMainFinding(
            WideFormat(TranslateText("!!Die Preise für %s sieht niemand: So lang ist kein Länderkürzel."),
                       {JoinFirst(tooLong, 20)}));
    const QString chosen = m_codes->ChosenList();
    if (counts.isEmpty() && !chosen.isEmpty() && !met.isEmpty() && !met.contains(chosen))
        LogMainFinding(
            WideFormat(TranslateText("!!Keiner dieser Preise gehört zu der Preisliste, die Sie sehen (%s). "
                                     "Eine andere wählen Sie unter „Anzeige von Preisen“."),
                       {chosen}));
    if (counts.isEmpty())
        return;
    QStringList lists;
    for (const auto& [list, count] : counts.asKeyValueRange())
        lists += list + " (" + QString::number(count) + u')';
    LogMainFinding(
        WideFormat(TranslateText("!!Diese Preise sind in keiner Ihrer bisherigen Preislisten: %s. Welche Sie "
                                 "sehen, wählen Sie unter „Anzeige von Preisen“."),
                   {JoinFirst(lists, 5)}));
}
