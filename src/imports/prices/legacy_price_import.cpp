#include "imports/prices/legacy_price_import.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "exchange/tables/cell_lines.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/import_checks.h"
#include "imports/prices/former_prices.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/part_numbers.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_writer.h"
#include "interface/forms/message_dialogs.h"

#include <QScopedValueRollback>
#include <ranges>

namespace {

const QString oldPricesStay = "!!Die alten Preisinformationen bleiben erhalten!";

using TProgress = std::function<bool(int position, int maximum)>;

class TLegacyPriceFile
{
public:
    explicit TLegacyPriceFile(const TArvDataBaseTable& table);

    void Read(const QString& fileName, const TArvRecords& stored);
    bool FindParts(TArvDbs& catalogue, const TArvRecords& stored, const TProgress& onProgress);
    const std::vector<TPriceRow>& Rows() const { return m_rows; }
    TPriceImportReport Report(const QString& news) const;
    void SaveCurrencies(TArvConfig& config) const;

private:
    void ReadLine(const QStringList& cells, bool isFirst);
    void CheckPrice(TArvRecord& record);  // and write it with its currency

    QStringList m_userFields;  // of the table, with empty places for the built-in ones
    std::vector<TPriceRow> m_rows;
    int m_priceCount = 0;
    QStringList m_wrongPrices;
    TPriceNotation m_notation;
    QStringList m_currencies;
    std::optional<QString> m_onlyCurrency;  // of a file with one price
};

TLegacyPriceFile::TLegacyPriceFile(const TArvDataBaseTable& table)
{
    for (const TArvDataBaseField& field : table.fields)
        m_userFields += field.IsUserField() ? field.Name() : QString();
}

void TLegacyPriceFile::Read(const QString& fileName, const TArvRecords& stored)
{
    constexpr qsizetype fewestCells = 3;
    m_onlyCurrency.reset();
    TUnicodeFileReader file(fileName, IsUtf8File(fileName));
    const size_t countBefore = m_rows.size();
    QString last;
    int number = 0;
    while (!file.Eof()) {
        const QString line = file.ReadLine();
        ++number;
        last = line.isEmpty() ? QString("DM") : QString();
        if (line.isEmpty())
            continue;
        const QStringList cells = SplitCells(TrimWide(line), "\t");
        if (cells.size() < fewestCells)
            throw NqException(TranslateText("!!Fehler in Importdaten Zeile:") + u' ' +
                              QString::number(number) + "\r\n" + fileName + "\r\n\r\n" +
                              TranslateText("!!Zwischen Teilenummer, Version, Währung und Preis muss je ein "
                                            "Tabulator stehen."));
        last = cells[2];
        ReadLine(cells, number == 1);
    }
    if (number == 2)
        m_onlyCurrency = last;
    const std::span ofFile = std::span(m_rows).subspan(countBefore);
    CompareWithFormer(stored, ofFile, {PREISE::P_PREIS},
                      [this](const TPriceRow&) -> TPriceNotation& { return m_notation; });
    for (TPriceRow& row : ofFile)
        CheckPrice(row.record);
}

void TLegacyPriceFile::ReadLine(const QStringList& cells, bool isFirst)
{
    const QString& currency = cells[2];
    if (!isFirst && !m_currencies.contains(currency))
        m_currencies += currency;
    QString typed = cells.size() > 3 ? TrimWide(cells[3]) : QString(" ");
    if (IsDash(typed))
        typed.clear();
    if (isFirst && !HasDigit(cells[0]) && !HasDigit(typed))  // the headings
        return;
    TArvRecord& record = m_rows.emplace_back().record;
    record.SetValue(PREISE::P_MATNR, cells[0]);
    record.SetValue(PREISE::P_MVER, cells[1]);
    record.SetValue(PREISE::P_WKZ, currency);
    record.SetValue(PREISE::P_PREIS, typed);
    m_notation.Add(record);
    ++m_priceCount;

    // The file has no time stamp, which is the table's first field.
    if (cells.size() >= m_userFields.size() - 1)
        for (qsizetype i = 1; i < m_userFields.size(); ++i)
            if (!m_userFields[i].isEmpty())
                record.SetValue(m_userFields[i], cells.value(i - 1));
}

void TLegacyPriceFile::CheckPrice(TArvRecord& record)
{
    m_notation.Settle(record);
    CheckPriceFormat({}, record, {}, &m_wrongPrices, false);
    const QString price = record.GetValue(PREISE::P_PREIS);
    const QString currency = record.GetValue(PREISE::P_WKZ);
    if (IsNumberIgnoringSeparators(price))
        record.SetValue(PREISE::P_PREIS, (currency == "USD" ? QString("$") : currency) + u' ' + price);
}

// The first price of a part counts, and one for all versions gives way to that of a single one.
bool TLegacyPriceFile::FindParts(TArvDbs& catalogue, const TArvRecords& stored, const TProgress& onProgress)
{
    constexpr size_t rowsAtOnce = 100;
    std::vector<TPriceRow> rows = std::exchange(m_rows, {});
    for (size_t position = 0; position < rows.size(); position += rowsAtOnce) {
        if (!onProgress(int(position), int(rows.size())))
            return false;
        const auto next = std::span(rows).subspan(position, std::min(rowsAtOnce, rows.size() - position));
        TPartNumbers(catalogue).FitVersions(next);
        for (TPriceRow& row : next)
            AddForEachPart(m_rows, std::move(row));
    }
    std::ranges::stable_sort(m_rows, std::greater(), &TPriceRow::Precision);  // the first one counts
    KeepPricesForLaterVersions(catalogue, stored, m_rows);
    return true;
}

TPriceImportReport TLegacyPriceFile::Report(const QString& news) const
{
    QStringList findings = m_notation.DescribeDoubt() + m_wrongPrices;
    if (HasNoKnownPart(m_rows))
        findings.prepend(TranslateText(noKnownPart));
    else if (const QStringList parts = ListPartsOfOtherVersions(m_rows); !parts.isEmpty())
        findings.prepend(DescribeParts(areOfOtherVersions, parts));
    const bool hasWarnings = !findings.isEmpty();
    if (!news.isEmpty())
        findings.prepend(news);
    return {.findings = SummarizeFindings(findings, m_priceCount), .hasWarnings = hasWarnings};
}

void TLegacyPriceFile::SaveCurrencies(TArvConfig& config) const
{
    TUpdateGuard update(config);
    if (!m_currencies.isEmpty())
        SetCurrentCurrency(config, m_currencies[0]);
    else if (m_onlyCurrency)
        SetCurrentCurrency(config, *m_onlyCurrency);
    SetAvailableCurrencies(config, m_currencies);
    update.Commit();
}

// Numbers that the catalogue doesn't know may be mistyped ones of these parts.
bool MayEndPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    const QStringList ended = ListEndedPrices(catalogue, stored, rows);
    if (ended.isEmpty())
        return true;
    QStringList paragraphs = {
        DescribeParts("!!Die Liste ersetzt alle Preise. Diese Teile haben dann keinen mehr (%s): %s.", ended),
        DescribeParts(areUnknownNumbers, ListUnknownNumbers(rows)),
        TranslateText("!!Die Preisliste trotzdem einlesen?")};
    paragraphs.removeAll(QString());
    return ShowMessageDialog(paragraphs.join("\r\n\r\n"), TPromptKind::Warning, PromptYes | PromptNo,
                             PromptNo) == ModalYes;
}

}  // namespace

bool ImportLegacyPrices(TArvDbs& dbs, const QStringList& fileNames, const TPriceOrigin& origin,
                        TPriceImportReport& report, const std::function<bool(int, int)>& onProgress)
{
    const auto description = dbs.GetConfig().GetDataBaseDescription();
    const TArvRecords stored = TArvDbs::ReadRows(dbs.OpenTable(PREISE));
    TLegacyPriceFile prices(*description->FindTable(PREISE));
    for (const QString& fileName : fileNames | std::views::reverse)  // the first price that is read counts
        prices.Read(fileName, stored);
    if (prices.Rows().empty())
        throw NqException(NoPricesFoundText());
    if (!prices.FindParts(dbs, stored, onProgress))
        return false;
    // With its columns in another order, a list would take the place of all prices for nothing.
    if (HasNoKnownPart(prices.Rows()) && stored.Count() > 0)
        throw NqException(TranslateText(noKnownPart) + u' ' + TranslateText(oldPricesStay));
    const std::vector<TPriceRow> lastCounts(prices.Rows().rbegin(), prices.Rows().rend());
    const QStringList changed = ListChangedPrices(dbs, stored, lastCounts);
    const bool isOfCatalogue = origin.update.isEmpty();
    if (isOfCatalogue && !changed.isEmpty() && !HasOnlyCataloguePrices(dbs) &&
        AskWhetherNewerStay(changed, false))
        return false;
    if (!MayEndPrices(dbs, stored, prices.Rows()))
        return false;

    const QString firstStamp = HexStampNow();
    const QScopedValueRollback noNotifications(dbs.NotifyChanges, false);
    auto transaction = std::make_unique<TArvTransaction>(dbs, QStringList(PREISE));
    if (!AreStillStored(dbs, stored)) {
        transaction.reset();  // the user may be asked
        return ImportLegacyPrices(dbs, fileNames, origin, report, onProgress);
    }
    dbs.EmptyTable(PREISE);
    TPriceWriter writer(dbs);
    int position = 0;
    for (const TPriceRow& row : prices.Rows()) {
        if (!onProgress(position++, int(prices.Rows().size())))
            return false;
        if (!writer.Exists(row.record))
            writer.Insert(row.record, nullptr);
    }
    transaction->Commit();
    NoteLastPrices(dbs, origin);
    if (!isOfCatalogue)
        NoteLoadedRows(dbs, firstStamp);
    prices.SaveCurrencies(dbs.GetConfig());
    const bool isRepeated = HasOnlyStoredPrices(stored, lastCounts);
    report = prices.Report(isRepeated           ? TranslateText(allWereInEffect)
                           : !changed.isEmpty() ? DescribeChangedPrices(changed)
                                                : QString());
    return true;
}

QString NoPricesFoundText()
{
    return TranslateText("!!Es wurde keine neue Preisdatei gefunden ") + "\n\r" +
           TranslateText(oldPricesStay);
}
