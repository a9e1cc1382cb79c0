/*
 * Replaces the contents of PREISE by the prices of tab-separated text files. ImportLegacyPrices
 * reads the stored prices first and hands them to TLegacyPriceFiles, which reads the files one by
 * one, fits their part numbers, drops rows without a usable price and settles how the prices are
 * written. SortForWriting must follow the last file, because the writer takes the first row of a
 * key. Questions to the user come before the transaction, so the stored prices are compared once
 * more inside it. Findings and currencies gather during the reading and are used after the commit.
 */
#include "imports/prices/legacy_price_import.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "exchange/tables/cell_lines.h"
#include "foundation/files/text_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/import_checks.h"
#include "imports/prices/former_prices.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/part_numbers.h"
#include "imports/prices/price_file_checks.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_writer.h"
#include "interface/forms/message_dialogs.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <ranges>

namespace {

// Kept untranslated; TranslateText gets it where a message is built.
const QString oldPricesStay = "!!Die alten Preisinformationen bleiben erhalten!";

using TProgress = std::function<bool(int position, int maximum)>;

// Reads all files together. Of two prices with one key the first counts. In its rows, the prices stand as
// newer catalogues store them.
class TLegacyPriceFiles
{
public:
    TLegacyPriceFiles(TArvDbs& catalogue, const TArvRecords& stored);

    bool Read(const QString& fileName, const TProgress& onProgress);  // false when that has stopped it
    void SortForWriting();
    const std::vector<TPriceRow>& Rows() const { return m_rows; }
    QStringList Findings(const QStringList& fileNames) const;
    // Counts accepted rows of the files, before AddForEachPart and SortForWriting turn them into
    // rows to be written, so it can differ from the size of Rows().
    int PriceCount() const { return m_priceCount; }
    void SaveCurrencies() const;

private:
    std::vector<TPriceRow> ReadLines(const QString& fileName);
    bool HasPrice(TPriceRow& row);
    void SettlePrices(std::span<TPriceRow> ofFile);
    bool HasShownCurrency() const;

    TArvDbs& m_catalogue;
    // A reference: the records of the caller must outlive this object.
    const TArvRecords& m_stored;
    TPriceRowReader m_reader;
    TPartNumbers m_partNumbers;
    // The currencies of the stored prices. HasPrice lets them pass as they are, even if IsCurrency
    // wouldn't accept them.
    QSet<QString> m_knownCurrencies;
    std::vector<TPriceRow> m_rows;
    int m_priceCount = 0;
    // In the order in which they were met. The first one may become the currency that is shown.
    QStringList m_currencies;
    bool m_endsWithEmptyLine = false;  // the last file, behind its only price
    // One entry for each settled file; Findings shows the first.
    QStringList m_doubts;
    QStringList m_wrongCells;
};

// Material, version, currency and price; the catalogue's own fields follow.
TExcelUmsetzListe MapColumns(const TArvDataBaseTable& table)
{
    // The order is the file format: the cells of a line are assigned to these fields by position.
    QStringList fields = {PREISE::P_MATNR, PREISE::P_MVER, PREISE::P_WKZ, PREISE::P_PREIS};
    for (const TArvDataBaseField& field : table.fields)
        if (field.IsUserField())
            fields += field.Name();
    TExcelUmsetzListe columns;
    for (const QString& field : std::as_const(fields)) {
        TExcelUmsetzFeld column;
        column.AddTarget(JoinTableField(PREISE, field));
        columns.Add(column);
    }
    return columns;
}

// FindTable is dereferenced without a check, so the database description must have PREISE.
TLegacyPriceFiles::TLegacyPriceFiles(TArvDbs& catalogue, const TArvRecords& stored)
    : m_catalogue(catalogue),
      m_stored(stored),
      m_reader(catalogue.GetConfig(),
               MapColumns(*catalogue.GetConfig().GetDataBaseDescription()->FindTable(PREISE))),
      m_partNumbers(catalogue)
{
    for (const TArvRecord& price : stored)
        m_knownCurrencies += price.GetValue(PREISE::P_WKZ);
}

std::vector<TPriceRow> TLegacyPriceFiles::ReadLines(const QString& fileName)
{
    // Material, version and currency. A line may lack its price cell; it is then filled up with an
    // empty one below.
    constexpr qsizetype fewestCells = 3;
    TUnicodeFileReader file(fileName, IsUtf8File(fileName));
    std::vector<TPriceRow> rows;
    int number = 0;
    while (!file.Eof()) {
        const QString line = WithRightEncoding(file.ReadLine());
        // Empty lines count as well, so that the number in a message is that of the line in the
        // file.
        ++number;
        m_endsWithEmptyLine = number == 2 && line.isEmpty();
        if (line.isEmpty())
            continue;
        QStringList cells = SplitCells(TrimWide(line), "\t");
        // The exception ends the whole import, not just this file. Nothing has been written at
        // this point.
        if (cells.size() < fewestCells)
            throw NqException(TranslateText("!!Fehler in Importdaten Zeile:") + u' ' +
                              QString::number(number) + "\r\n" + fileName + "\r\n\r\n" +
                              TranslateText("!!Zwischen Teilenummer, Version, Währung und Preis muss je ein "
                                            "Tabulator stehen."));
        for (QString& cell : cells)
            cell = cell.trimmed();
        // Lengthens short lines and never cuts long ones, so there is a cell for every column of
        // the reader.
        cells.resize(std::max<qsizetype>(cells.size(), m_reader.ColumnCount()));
        TPriceRow row = m_reader.BuildPriceRecord(cells);
        const QString currency = row.record.GetValue(PREISE::P_WKZ);
        if (number == 1 && IsLikeTitles(row, currency.isEmpty() || m_knownCurrencies.contains(currency)))
            continue;
        row.file = QFileInfo(fileName).fileName();
        row.number = number;
        rows.push_back(std::move(row));
    }
    return rows;
}

// Returns true for a file that is set aside because of a wrong price, too: the finding is noted
// and the other files are still read. False means that the progress has stopped the import.
bool TLegacyPriceFiles::Read(const QString& fileName, const TProgress& onProgress)
{
    constexpr size_t rowsAtOnce = 100;
    const bool haveCurrencies =
        m_catalogue.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE).contains(PREISE::P_WKZ);
    // The rows of this file start here in m_rows. SettlePrices gets just those, since another file
    // may write its prices in another way.
    const size_t countBefore = m_rows.size();
    std::vector<TPriceRow> rows = ReadLines(fileName);
    if (const QString wrong = FindWrongPrice(rows); !wrong.isEmpty()) {
        m_wrongCells += wrong;
        return true;
    }
    // Has to see the whole file before the first Fit, which asks whether a number is listed
    // elsewhere in it and replaces the numbers in the rows.
    m_partNumbers.BeginList(rows);
    for (size_t position = 0; position < rows.size(); position += rowsAtOnce) {
        if (!onProgress(int(position), int(rows.size())))
            return false;
        // The last portion may be shorter: 250 rows are fitted as 100, 100 and 50.
        const auto next = std::span(rows).subspan(position, std::min(rowsAtOnce, rows.size() - position));
        m_partNumbers.Fit(next);
        for (TPriceRow& row : next) {
            // The order matters: HasPrice notes findings and changes the currency, and neither
            // should happen for a sum.
            if (IsSum(row, haveCurrencies) || !HasPrice(row))
                continue;
            ++m_priceCount;
            const QString currency = row.record.GetValue(PREISE::P_WKZ);
            if (row.number > 1 && !m_currencies.contains(currency))
                m_currencies += currency;
            AddForEachPart(m_rows, std::move(row));
        }
    }
    // The span is taken after the last row was added, because a growing vector moves its elements.
    // SettlePrices also needs the prices of all portions together.
    SettlePrices(std::span(m_rows).subspan(countBefore));
    return true;
}

// Nobody would see a price in something else than a currency.
bool TLegacyPriceFiles::HasPrice(TPriceRow& row)
{
    const QString currency = row.record.GetValue(PREISE::P_WKZ);
    // An empty currency passes, and so does a known one. Anything else must be a currency and is
    // replaced by its code, so that different ways of writing it end up in one key.
    if (!currency.isEmpty() && !m_knownCurrencies.contains(currency)) {
        if (!IsCurrency(currency)) {
            m_wrongCells += DescribeWrongCell(row, currency, "!!Währungskürzel");
            return false;
        }
        row.record.SetValue(PREISE::P_WKZ,
                            CurrencyCodeOf(currency, GetCurrentCurrency(m_catalogue.GetConfig())));
    }
    // One wrong field is enough to drop the row, also if it is one of the catalogue's price fields
    // beside P_PREIS.
    for (const QString& field : m_reader.PriceFields())
        if (const QString price = row.record.GetValue(field); IsOtherThanPrice(price)) {
            m_wrongCells += DescribeWrongPrice(row.record, price);
            return false;
        }
    return true;
}

// Works in two passes with one notation for the whole file. The first collects the prices and
// compares them with the stored ones; the second rewrites them by what was learnt. Settling in the
// first pass would judge the early rows by a part of the evidence.
void TLegacyPriceFiles::SettlePrices(std::span<TPriceRow> ofFile)
{
    TPriceNotation notation;
    for (const TPriceRow& row : ofFile)
        for (const QString& field : m_reader.PriceFields())
            notation.Add(row.record, field);
    CompareWithFormer(m_stored, ofFile, m_reader.PriceFields(),
                      [&](const TPriceRow&) -> TPriceNotation& { return notation; });
    for (TPriceRow& row : ofFile)
        for (const QString& field : m_reader.PriceFields()) {
            notation.Settle(row.record, field);
            CheckPriceFormat({}, row.record, {}, &m_wrongCells, false, QLocale(), field);
        }
    m_doubts += notation.DescribeDoubt();
}

// A price for all versions gives way to that of a single one.
void TLegacyPriceFiles::SortForWriting()
{
    // Stable, so that rows of equal precision keep the order of reading, in which the first
    // counts. The rows appended next stay at the end on purpose: there they give way to those that
    // the files name themselves.
    std::ranges::stable_sort(m_rows, std::greater(), &TPriceRow::Precision);
    KeepPricesForLaterVersions(m_catalogue, m_stored, m_rows);
}

QStringList TLegacyPriceFiles::Findings(const QStringList& fileNames) const
{
    const TArvConfig& config = m_catalogue.GetConfig();
    // DescribeSeveralPrices regards the last row of a key as the one that counts. Here it is the
    // first, hence the reversed copy.
    const std::vector<TPriceRow> lastCounts(m_rows.rbegin(), m_rows.rend());
    // The order is that of importance: when there are no prices at all, ImportLegacyPrices shows
    // just the first finding. If no part is known, that replaces the list of parts with other
    // versions.
    QStringList findings = {HasNoKnownPart(m_rows)
                                ? TranslateText(noKnownPart)
                                : DescribeParts(areOfOtherVersions, ListPartsOfOtherVersions(m_rows)),
                            m_partNumbers.DescribeDamaged(),
                            DescribeSeveralPrices(lastCounts, fileNames, true),
                            m_doubts.value(0),
                            DescribeUnreadPrice(m_rows),
                            DescribeParts(costNothing, ListFreeParts(config, m_rows)),
                            DescribeParts(costLessThanNothing, ListNegativePrices(m_rows))};
    const QString shown = GetCurrentCurrency(config);
    const QString next = m_currencies.value(0);
    // Says beforehand what SaveCurrencies will do, so both must choose the same currency.
    if (!HasShownCurrency() && !shown.isEmpty() && !next.isEmpty())
        findings.prepend(WideFormat(
            TranslateText("!!Die Liste hat keine Preise in %s. Der Katalog zeigt jetzt die in %s."),
            {shown, next}));
    findings += m_wrongCells;
    // The describing functions return an empty text when they have nothing to say.
    findings.removeAll(QString());
    findings.removeDuplicates();
    return findings;
}

bool TLegacyPriceFiles::HasShownCurrency() const
{
    const QString shown = GetCurrentCurrency(m_catalogue.GetConfig());
    return std::ranges::any_of(
        m_rows, [&](const TPriceRow& row) { return row.record.GetValue(PREISE::P_WKZ) == shown; });
}

// The user has no menu command for another currency, so the one that he sees stays if it can.
void TLegacyPriceFiles::SaveCurrencies() const
{
    TArvConfig& config = m_catalogue.GetConfig();
    TUpdateGuard update(config);
    // Changes the shown currency only if no accepted row has it. The first noted currency takes
    // its place, or "DM" if there is none and the last file was a single line with an empty one
    // behind it.
    if (!HasShownCurrency() && (!m_currencies.isEmpty() || m_endsWithEmptyLine))
        SetCurrentCurrency(config, m_currencies.value(0, "DM"));
    SetAvailableCurrencies(config, m_currencies);
    update.Commit();
}

// Makes "EUR 12.50" of the price "12.50" with the currency EUR, and "$ 12.50" with USD. A price
// that isn't a plain number stays as it is. This is done just before the insertion, so the checks
// and comparisons before it still see the bare number.
TArvRecord WithCurrencyInPrice(TArvRecord record)
{
    const QString price = record.GetValue(PREISE::P_PREIS);
    const QString currency = record.GetValue(PREISE::P_WKZ);
    if (IsNumberIgnoringSeparators(price))
        record.SetValue(PREISE::P_PREIS, (currency == "USD" ? QString("$") : currency) + u' ' + price);
    return record;
}

// Numbers that the catalogue doesn't know may be mistyped ones of these parts.
bool MayEndPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    const QStringList ended = ListEndedPrices(catalogue, stored, rows);
    if (ended.isEmpty())
        return true;
    // DescribeParts gives an empty text when there are no unknown numbers; that paragraph is
    // removed before the dialog is built. The default answer is No, and anything but Yes keeps the
    // prices.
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
    const TArvRecords stored = ReadStoredPrices(dbs);
    TLegacyPriceFiles prices(dbs, stored);
    for (const QString& fileName : fileNames | std::views::reverse)  // the first price that is read counts
        if (!prices.Read(fileName, onProgress))
            return false;
    // The first finding, if there is one, tells why nothing was left, for example a wrong cell.
    if (prices.Rows().empty())
        throw NqException((prices.Findings(fileNames).mid(0, 1) << NoPricesFoundText()).join("\r\n"));
    // Must come before the questions, as it adds rows for versions that would otherwise seem to
    // lose their prices.
    prices.SortForWriting();
    // With its columns in another order, a list would take the place of all prices for nothing.
    if (HasNoKnownPart(prices.Rows()) && stored.Count() > 0)
        throw NqException(TranslateText(noKnownPart) + u' ' + TranslateText(oldPricesStay));
    const std::vector<TPriceRow> lastCounts(prices.Rows().rbegin(), prices.Rows().rend());
    const QStringList changed = ListChangedPrices(dbs, stored, lastCounts);
    // An origin that names no update stands for the catalogue's own prices. The user is asked only
    // if going back to them would change prices that came from elsewhere.
    const bool isOfCatalogue = origin.update.isEmpty();
    if (isOfCatalogue && !changed.isEmpty() && !HasOnlyCataloguePrices(dbs) &&
        !MayGoBackToCataloguePrices(changed, false))
        return false;
    if (!MayEndPrices(dbs, stored, prices.Rows()))
        return false;

    // Taken before the first insertion, so that NoteLoadedRows gets a time that isn't later than
    // the stamps of the new rows.
    const QString firstStamp = HexStampNow();
    const QScopedValueRollback noNotifications(dbs.NotifyChanges, false);
    // Held by pointer, so that it can be ended before the import starts over. A return without
    // Commit gives up the emptied table and the inserted rows.
    auto transaction = std::make_unique<TArvTransaction>(dbs, QStringList(PREISE));
    // Reading and the dialogs may have taken minutes, and others may have changed prices
    // meanwhile. The answers then no longer fit, so everything begins again with the prices stored
    // now.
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
        // The first row of a key wins, which is what the order from SortForWriting relies on.
        if (!writer.Exists(row.record))
            writer.Insert(WithCurrencyInPrice(row.record), nullptr);
    }
    transaction->Commit();
    NoteLastPrices(dbs, origin);
    if (!isOfCatalogue)
        NoteLoadedRows(dbs, firstStamp);
    // Has to come before SaveCurrencies, which changes the shown currency that Findings compares
    // the list with.
    QStringList findings = prices.Findings(fileNames);
    report.hasWarnings = !findings.isEmpty();
    if (HasOnlyStoredPrices(stored, lastCounts))
        findings.prepend(TranslateText(allWereInEffect));
    else if (!changed.isEmpty())
        findings.prepend(DescribeChangedPrices(changed));
    report.findings = SummarizeFindings(findings, prices.PriceCount());
    prices.SaveCurrencies();
    return true;
}

QString NoPricesFoundText()
{
    return TranslateText("!!Es wurde keine neue Preisdatei gefunden ") + "\n\r" +
           TranslateText(oldPricesStay);
}
