/*
 * Reads price files into rows, compares them with the stored prices and writes what remains to the
 * table PREISE. ReadSources first takes the stored prices, then has the files read one after the
 * other, and thins out m_rows until it holds what is to change; DoImport writes these rows and
 * clears them, so it depends on the reading before it. RunImport encloses both and notes the
 * outcome when the run has succeeded. While a file is read, m_countBefore marks where its rows
 * begin in m_rows, so that checks and corrections leave the rows of earlier files alone. Some
 * methods create a further importer that only reads, to look at a list without touching the rows
 * of the running import.
 */
#include "imports/prices/price_importer.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "exchange/tables/table_reader.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "imports/prices/former_prices.h"
#include "imports/prices/later_versions.h"
#include "imports/prices/price_file_checks.h"
#include "imports/prices/price_import.h"
#include "imports/prices/price_owners.h"
#include "imports/prices/price_writer.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <ranges>

static const QString importCaption = "!!Preise";
static const QString keepNewerPrices = "!!Diese Teile haben schon neuere Preise und behalten sie (%s): %s.";

void TFormImportPreise::LoadSettings()
{
    const TArvConfig& config = GetConfig();
    m_storedMapping.OfferedFields =
        GetOfferedSystemFields(ImportKinds(TImportKind::Prices), config.GetDataVersion());
    m_storedMapping.LoadFromConfig(config, ChildKey(keys::PriceImportMapping, "Felder"));
    // There is a single list of files here, so mapping and format both go to index 0, where
    // ReadFiles and ReadFile fetch them.
    SetMapping(0, m_storedMapping);
    TImportFileFormat format;
    format.LoadFromConfig(config, keys::PriceImportTextFormat, keys::PriceImportMapping);
    SetFileFormat(0, format);
    OldPriceFormat = config.Read(keys::PricesWithoutCountry);
    UseOrderNumber = config.Read(keys::PricesByOrderNumber);
}

// The order number takes the place of the material, it is not asked for in addition: without the
// old format and with UseOrderNumber, the result is country, order number and currency.
QStringList TFormImportPreise::GetRequiredFields() const
{
    QStringList fields;
    if (!OldPriceFormat)
        fields += SystemField::Country;
    fields += UseOrderNumber ? SystemField::OrderNumber : SystemField::Material;
    return fields << SystemField::Currency;
}

// Works on an importer of its own with the stored settings. A file that cannot be read counts 0,
// just like one without prices, so the caller cannot tell the two apart.
int TFormImportPreise::CountPrices(TArvDbs& dbs, const QString& fileName)
{
    TFormImportPreise list(dbs);
    list.LoadSettings();
    list.SetFileLists({{fileName}});
    try {
        list.ReadFiles();
    } catch (const NqException&) {  // it may be anything
        return 0;
    }
    return int(list.m_rows.size());
}

bool TFormImportPreise::HasOtherPrices(TArvDbs& dbs, const QStringList& files)
{
    TFormImportPreise list(dbs);
    list.LoadSettings();
    list.FillPriceWithText = dbs.GetConfig().Read(keys::TextForZeroPrice);
    list.SetFileLists({files});
    // Needed before the files are read: SettleNotations compares with these prices when the
    // notation of a file is in doubt.
    list.m_stored = ReadStoredPrices(dbs);
    list.ReadFiles();
    // Only rows matched to a part take part in the comparison, so a price for an unknown part does
    // not make the list count as different. Exceptions from the reading go to the caller here,
    // unlike in CountPrices.
    std::erase_if(list.m_rows, [](const TPriceRow& row) { return row.match != TPriceMatch::Part; });
    return !HasOnlyStoredPrices(list.m_stored, list.m_rows);
}

bool TFormImportPreise::CheckSettings()
{
    ClearMessages();
    SetCancelled(false);
    // An empty name means that no log is wanted and passes. A name that cannot be used ends the
    // check before the mapping is looked at.
    if (!GetLogFileName().isEmpty() && !CanCreateFile(GetLogFileName())) {
        AddMessage(TranslateText("!!Logdatei kann nicht erstellt werden"));
        return false;
    }
    QStringList findings;
    const bool isFine =
        CheckColumnMapping(GetConfig(), GetMapping(0), findings, GetRequiredFields(), importCaption);
    if (isFine)
        findings += TranslateText("!!Prüfung erfolgreich");
    for (const QString& finding : findings)
        AddMessage(finding);
    return isFine;
}

// The database stays open: only a host has windows that follow its connections.
void TFormImportPreise::RunImport()
{
    TArvDbs& dbs = GetDbs();
    // Switches the connection events off for this run unless this is a host, where they stay as
    // they were. The old value returns when the method is left, also by an exception.
    const QScopedValueRollback events(dbs.ConnectEventsEnabled,
                                      dbs.ConnectEventsEnabled && GetConfig().IsHostMode());
    if (!GetConfig().IsHostMode())
        CorrectPriceStamps(dbs);
    // Taken before anything is written, as the lower limit for the stamps of this run. DoImport
    // raises it if the stamp it gives the rows is later.
    m_firstStamp = HexStampNow();
    TArvImporterForm::RunImport();
    // New codes are kept after a cancelled run too, but not after one that failed in another way.
    // The notes below need full success, and m_installation, which DoImport sets at its end.
    if (HasSucceeded() || IsCancelled())
        m_codes->Save(GetDbs());
    if (HasSucceeded())
        NoteLastPrices(GetDbs(), m_origin, m_codes->MetCurrencies(), m_installation);
    if (HasSucceeded() && m_origin.IsLoadedByHand())
        NoteLoadedRows(GetDbs(), m_firstStamp, m_repeatedStamps);
    else if (HasSucceeded())
        NoteRepeatedPrices(GetDbs(), m_repeatedStamps);
}

// Theirs may be newer prices than those of an update. Whoever loads a file of his own has decided on it, and
// is told which prices it replaces.
bool TFormImportPreise::HaveOthersWritten()
{
    // Compares the database with what ReadSources found there, so it makes sense only after the
    // reading.
    if (AreStillStored(GetDbs(), m_stored))
        return false;
    // Origin is asked as it was handed in, because SettleLoadedPrices may have replaced m_origin
    // by now.
    if (!Origin.IsLoadedByHand() && !Origin.update.isEmpty())
        RefuseUpdatesAfterOthers();
    return true;
}

void TFormImportPreise::ReadFiles()
{
    const TPriceRowReader reader(GetConfig(), GetMapping(0));
    m_codes.emplace(GetConfig());
    // Whether a price needs a currency follows from the primary key of the table in this database.
    // IsHeading, IsPrice and IsSum are governed by it.
    m_needsCurrency =
        GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE).contains(PREISE::P_WKZ);
    // Everything from an earlier reading is reset, so the same object can read again without
    // mixing two results.
    m_rows.clear();
    m_unread.clear();
    m_changedPrices.clear();
    m_isRepeated = false;
    m_taken = TTakenPrices::Some;
    m_keptParts = {};
    m_hasUnknownNumbers = false;
    m_partNumbers.emplace(GetDbs());
    ResetProgress();
    for (const QString& file : GetFileList(0)) {
        // Rows of the files already read remain after a cancel; callers that must not use them
        // have to ask IsCancelled.
        if (IsCancelled())
            break;
        ReadFile(file, reader);
    }
    LogMainFinding(DescribeSeveralPrices(m_rows, GetFileList(0), false));
    ShowInfo({});
}

bool TFormImportPreise::ReadSources()
{
    m_stored = ReadStoredPrices(GetDbs());
    ReadFiles();
    // Counted before rows are taken out below. If a file has 500 prices and all of them are stored
    // already, few or no rows may be left to write, yet the method returns true, because the file
    // was a price list.
    m_priceCount = int(m_rows.size());
    Log(DescribePriceCount(m_priceCount));
    if (m_priceCount == 0 && !IsCancelled()) {
        m_taken = TTakenPrices::NoneInFile;
        LogMainFinding(TranslateText("!!Es wurde kein Preis gelesen.") + u' ' +
                       TranslateText("!!Die alten Preisinformationen bleiben erhalten!") + u' ' +
                       NameExpectedColumns(GetMapping(0)));
    }
    const QStringList withoutCountry = ListPricesWithoutCountry();
    TellPricesWithoutCountry(withoutCountry);
    TellPricesOfOtherLists(!withoutCountry.isEmpty());
    LogMainFinding(m_partNumbers->DescribeDamaged());
    if (HasNoKnownPart(m_rows))
        LogMainFinding(TranslateText(noKnownPart));
    else
        TellParts(areOfOtherVersions, ListPartsOfOtherVersions(m_rows));
    TellKeptPrices();
    m_origin = Origin;
    // Has to be decided before LeaveOutStoredPrices, which removes the very rows this comparison
    // is about. A file without prices or with prices lacking a country never counts as a
    // repetition.
    m_isRepeated = m_priceCount > 0 && withoutCountry.isEmpty() && HasOnlyStoredPrices(m_stored, m_rows);
    if (Origin.IsLoadedByHand() && !IsCancelled())
        SettleLoadedPrices();
    TellParts(costNothing, ListFreeParts(GetConfig(), m_rows));
    TellParts(costLessThanNothing, ListNegativePrices(m_rows));
    KeepPricesForLaterVersions(GetDbs(), m_stored, m_rows);
    EndPricesForLaterVersions(GetDbs(), m_rows);
    LeaveOutStoredPrices(m_stored, m_rows);
    // Comes after the stored prices have been left out, so that the number of listed parts in
    // KeepNewerPrices covers only those whose price would change.
    if (Origin.keepsNewer)
        KeepNewerPrices();
    if (m_isRepeated)  // behind what may have kept new prices from being read
        LogFinding(TranslateText(allWereInEffect));
    return m_priceCount > 0;
}

// Each file gets its own importer and its own try block, so an unreadable file costs only its own
// prices. The two options are copied from this importer because LoadSettings would leave the list
// with others than the loaded file is read with.
std::vector<TPriceRow> TFormImportPreise::ReadCataloguePrices() const
{
    std::vector<TPriceRow> prices;
    for (const QString& file : CatalogueLists)
        try {
            TFormImportPreise list(GetDbs());
            list.LoadSettings();
            list.OldPriceFormat = OldPriceFormat;
            list.FillPriceWithText = FillPriceWithText;
            list.SetFileLists({{file}});
            list.m_stored = m_stored;
            list.ReadFiles();
            std::ranges::move(list.m_rows, std::back_inserter(prices));
        } catch (const NqException& error) {  // the user loads another
            LogFailure(error);
        }
    return prices;
}

void TFormImportPreise::SettleLoadedPrices()
{
    if (!DeleteAll) {
        // If the user loads a file of the catalogue itself, its rows serve as the catalogue prices
        // and the lists need not be read a second time.
        const bool isItsFile = AreAmong(GetFileList(0), CatalogueLists);
        FindOwners(GetDbs(), m_stored, m_rows, isItsFile ? m_rows : ReadCataloguePrices(), isItsFile);
    }
    // Judged on all rows, before LeaveNewerPrices in the next line may remove some; otherwise a
    // mixed file could pass as one of the maker.
    const bool areOfMaker = std::ranges::all_of(m_rows, &TPriceRow::isOfMaker);
    // LeaveNewerPrices runs only if some row would replace a newer price. When it returns true,
    // those rows are gone and nothing newer is replaced any more; false means that the user wants
    // the older prices, and keepsNewer becomes false below.
    const bool replacesNewer = std::ranges::any_of(m_rows, &TPriceRow::replacesNewer) && !LeaveNewerPrices();
    // This replaces the whole origin, including the name of the update, so replacesUpdates has to
    // be set after it.
    if (areOfMaker)
        m_origin = {.update = {}, .keepsNewer = !replacesNewer};
    m_changedPrices = ListChangedPrices(GetDbs(), m_stored, m_rows);
    m_origin.replacesUpdates =
        DeleteAll || AreUpdatesReplacedByHand(GetDbs()) || ReplacesUpdates(GetDbs(), m_stored, m_rows);
}

// False when the user wants the older ones of the catalogue.
bool TFormImportPreise::LeaveNewerPrices()
{
    std::vector<TPriceRow> older;
    std::ranges::copy_if(m_rows, std::back_inserter(older), &TPriceRow::replacesNewer);
    const QStringList changes = ListChangedPrices(GetDbs(), m_stored, older);
    // The user is asked only if a price would really change; otherwise the older rows go without a
    // question. The second argument tells whether other rows remain: true for 3 older ones among
    // 10, false for 10 among 10. With consent, m_rows stays as it is.
    if (!changes.isEmpty() && MayGoBackToCataloguePrices(changes, older.size() < m_rows.size()))
        return false;
    std::erase_if(m_rows, &TPriceRow::replacesNewer);
    TellParts(keepNewerPrices, ListPartNumbers(older));
    return true;
}

void TFormImportPreise::KeepNewerPrices()
{
    constexpr int manyTimes = 10;
    // Counted first, because the next call removes rows from m_rows.
    const auto listed = ListPartNumbers(m_rows).size();
    const TNewerPrices newer = LeaveOutOlderPrices(GetDbs(), m_stored, m_rows, Origin.date);
    if (newer.parts.isEmpty())
        return;
    m_keptParts = {.kept = int(newer.parts.size()), .listed = int(listed)};
    Log(DescribeParts(keepNewerPrices, newer.parts));
    // With 4 other parts, 41 loaded ones are needed to pass the limit of 40. If there are no
    // others, a single loaded part is enough.
    m_origin.isBehindLoaded = newer.loaded > manyTimes * newer.others;
    // An update counts as taken if at least one of its parts was not newer here, unless the loaded
    // prices prevail.
    m_origin.wasTaken = !newer.areAll && !m_origin.isBehindLoaded;
    if (m_origin.isBehindLoaded)
        m_taken = TTakenPrices::BehindLoaded;
}

// Then it has no titles, whatever the settings expect.
bool TFormImportPreise::BeginsWithPart(const TNqExcel& file, const TPriceRowReader& reader)
{
    QStringList cells;
    file.ReadRow(0, reader.ColumnCount(), cells);
    TPriceRow row = reader.BuildPriceRecord(cells);
    // Fit expects a span, so the single row is passed as a span of length 1 and gets its match in
    // place. BeginList must have been called for this file before.
    m_partNumbers->Fit({&row, 1});
    return row.match == TPriceMatch::Part;
}

void TFormImportPreise::ReadFile(const QString& fileName, const TPriceRowReader& reader)
{
    LogLine(TranslateText("!!Laden") + " \"" + fileName + u'"', true);
    const QString name = QFileInfo(fileName).fileName();
    const TImportFileFormat& format = GetFileFormat(0);
    TNqExcel file(QLocale("de"));  // its comma tells amounts from part numbers with a dot
    file.RemoveQuotes = format.removesQuotes;
    file.TrimLeadingSpaces = format.trimsLeadingSpaces;
    file.HasHeader = format.hasHeader;
    file.SetSeparator(format.separator);
    // Set before loading, since the choice of a sheet falls while the file is loaded. The lambda
    // refers to reader, which outlives file.
    file.IsWantedSheet = [&](const TSheetCells& sheet) { return reader.FindsPriceIn(sheet); };
    file.LoadFromFile(fileName);
    if (const QString wrong = FitColumns(name, file, reader); !wrong.isEmpty())
        return LogFinding(wrong);
    m_partNumbers->BeginList(file, reader);
    TPriceFileRows rows(file, reader, format.hasHeader && !BeginsWithPart(file, reader));
    ReportReadErrors(rows.ReadErrors(), [this](const QString& error) { AddErrors({error}); });
    m_notations = {};
    m_heading.reset();
    // From here on, the rows of this file are those from this index to the end of m_rows.
    m_countBefore = m_rows.size();
    const bool isCut = IsCutOff(fileName, file, reader);
    if (isCut)
        rows.MarkUnreadable(file.GetRowCount() - 1);  // it may have half a price
    ReadRows(rows, reader.PriceFields());
    const std::span read = std::span(m_rows).subspan(m_countBefore);
    // If a column turns out to be the wrong one, none of its prices can be believed, and all rows
    // of this file are dropped. Those of earlier files stay.
    if (const QString wrong = FindWrongColumn(file, reader, read); !wrong.isEmpty()) {
        LogFinding(wrong);
        m_rows.resize(m_countBefore);
    }
    // Only now, with all rows read, is enough known about how the file writes its prices.
    // RegisterPriceCodes checks their format and therefore has to follow.
    SettleNotations(reader.PriceFields());
    for (TPriceRow& row : std::span(m_rows).subspan(m_countBefore)) {
        row.file = name;
        RegisterPriceCodes(row.record, reader.PriceFields());
    }
    // Looks at the size again, as the rows may just have been dropped. If nothing but headings was
    // found, the first of them is checked like a price, so that the log says what it lacks.
    const bool isWithoutPrices = m_rows.size() == m_countBefore;
    if (isWithoutPrices && m_heading && HasPart(*m_heading) && FitCodes(*m_heading))
        IsPrice(*m_heading);  // tells why
    for (const TPriceNotation& notation : m_notations)
        if (const QStringList doubt = notation.DescribeDoubt(); !doubt.isEmpty()) {
            LogMainFinding(doubt.front());
            break;
        }
    // Taken after the last change of size, so it stays valid to the end. Sorting through it
    // reorders m_rows itself, but only within this file.
    const std::span ofFile = std::span(m_rows).subspan(m_countBefore);
    if (const QStringList unread = ListUnreadSheets(file, reader, ofFile); !unread.isEmpty())
        LogMainFinding(WideFormat(TranslateText("!!In %s wurde nur das aktive Blatt gelesen, nicht %s."),
                                  {name, unread.join(", ")}));
    LogMainFinding(DescribeUnreadPrice(ofFile));
    for (const QString& text : DescribeOtherContent(name, file, reader, ofFile))
        LogMainFinding(text);
    if (isCut)
        LogMainFinding(WideFormat(
            TranslateText("!!%s endet mitten in einer Zeile. Die Preise dahinter fehlen."), {name}));
    if (!IsCancelled() && rows.HasRest())
        LogMainFinding(WideFormat(TranslateText("!!%s wurde nur bis Zeile %s gelesen."),
                                  {name, QString::number(rows.LastRow())}));
    // The last price of a part counts, also one for all versions in a later file.
    std::ranges::stable_sort(ofFile, {}, &TPriceRow::Precision);
}

void TFormImportPreise::ReadRows(TPriceFileRows& rows, const QStringList& priceFields)
{
    while (!IsCancelled()) {
        std::vector<TPriceRow> next = rows.Next();
        // Must be asked before rows are taken out below: a batch of nothing but sums or unknown
        // order numbers becomes empty too, but does not end the file.
        if (next.empty())
            return;
        m_partNumbers->Fit(next);
        std::erase_if(next, [this](const TPriceRow& row) { return IsSum(row, m_needsCurrency); });
        if (UseOrderNumber)
            AssignMaterialsByOrderNumber(next);
        for (TPriceRow& row : next) {
            // Headings come first because many have no part, and a row without a part ends the
            // reading below. Only the first heading is kept.
            if (!row.isUnreadable && IsHeading(row)) {
                m_heading = m_heading.value_or(row);
                continue;
            }
            if (!row.isUnreadable && row.record.GetValue(PREISE::P_MATNR).isEmpty()) {
                rows.StopAt(row);
                // A last row without part and country, after at least one price, is taken for a
                // total and ends the file silently. In other cases HasPart is called for its
                // message; its result does not matter.
                const bool isSum = m_rows.size() > m_countBefore && !rows.HasRest() &&
                                   row.record.GetValue(PREISE::P_IDKEY).isEmpty();
                if (!isSum)
                    HasPart(row);
                return;
            }
            // A row with an unknown code is dropped altogether, whereas one with an unusable price
            // goes to m_unread. FitCodes must run before the prices are checked, because
            // CheckPriceCell files the notation under the corrected country.
            if (!FitCodes(row))
                continue;
            const auto isFine = [&](const QString& field) { return CheckPriceCell(row, field); };
            if (row.isUnreadable || !IsPrice(row) || !std::ranges::all_of(priceFields, isFine)) {
                AddForEachPart(m_unread, std::move(row));
                continue;
            }
            AddForEachPart(m_rows, std::move(row));
        }
        UpdateProgress();
    }
}

// Prices for something else than a currency or a country are seen by nobody.
bool TFormImportPreise::FitCodes(TPriceRow& row)
{
    const TLandCodeRecs& known = m_codes->Countries();
    const QString currency = row.record.GetValue(PREISE::P_WKZ);
    const QString typedCountry = row.record.GetValue(PREISE::P_IDKEY);
    // No value means an unknown country, which differs from an empty text, a price without
    // country.
    const std::optional<QString> country = m_codes->FitCountry(typedCountry);
    const auto refuse = [&](const QString& value, const QString& caption) {
        LogFinding(DescribeWrongCell(row, value, caption));
        return false;
    };
    // An empty currency passes here; IsPrice reports it if the key needs one. A notation that is
    // not a known code, but still a currency, is turned into a code with the help of the country.
    // That country may be unknown at this point, in which case the row is refused further down.
    if (!currency.isEmpty() && !known.HasCurrency(currency)) {
        if (!IsCurrency(currency))
            return refuse(currency, "!!Währungskürzel");
        const QString ofCountry = known.GetCurrencyOfCountry(CountryOfPrice(country.value_or(QString())));
        row.record.SetValue(
            PREISE::P_WKZ,
            CurrencyCodeOf(currency, ofCountry.isEmpty() ? CurrencyOfTerritory(typedCountry) : ofCountry));
    }
    if (!country)
        return refuse(typedCountry, "!!Länderkürzel");
    if (*country != typedCountry)
        row.record.SetValue(PREISE::P_IDKEY, *country);
    return true;
}

// Remembers how prices are written in texts. The cell of a workbook may be a number, with more decimals than
// a price has where a formula made it.
bool TFormImportPreise::CheckPriceCell(TPriceRow& row, const QString& field)
{
    const QString price = row.record.GetValue(field);
    const bool isNumber = row.numbers.contains(field);
    const std::optional<double> number = isNumber ? TryTextToFloatWithDot(price) : std::nullopt;
    // A number cell only has to be convertible, while a text has to look like a price.
    if (isNumber ? !number : IsOtherThanPrice(price)) {
        LogFinding(DescribeWrongPrice(row.record, price));
        return false;
    }
    TPriceNotation& notation = m_notations[row.record.GetValue(PREISE::P_IDKEY)];
    if (number) {
        // The number is written with at most four decimals and the dot of the C locale, whatever
        // the language of the user. SettleNotations leaves such cells alone.
        row.record.SetValue(field, FormatDecimals(*number, 0, 4, QLocale::c()));
        notation.AddNumber(row.record.GetValue(PREISE::P_WKZ));
    } else {
        notation.Add(row.record, field);
    }
    return true;
}

void TFormImportPreise::SettleNotations(const QStringList& priceFields)
{
    const std::span ofFile = std::span(m_rows).subspan(m_countBefore);
    const auto notationOf = [this](const TPriceRow& row) -> TPriceNotation& {
        return m_notations[row.record.GetValue(PREISE::P_IDKEY)];
    };
    const auto isInDoubt = [](const TPriceNotation& notation) { return !notation.DescribeDoubt().isEmpty(); };
    // The former prices are consulted only if at least one country leaves open how its prices are
    // to be read.
    if (std::ranges::any_of(m_notations, isInDoubt))
        CompareWithFormer(m_stored, ofFile, priceFields, notationOf);
    for (TPriceRow& row : ofFile)
        for (const QString& field : priceFields)
            if (!row.numbers.contains(field))
                notationOf(row).Settle(row.record, field);
}

// Such as that of a group of parts. Above the prices, there may be titles, with a date in any column.
bool TFormImportPreise::IsHeading(const TPriceRow& row) const
{
    const QString currency = row.record.GetValue(PREISE::P_WKZ);
    const QString price = row.record.GetValue(PREISE::P_PREIS);
    const QString part = row.record.GetValue(PREISE::P_MATNR);
    const bool hasPart = !part.isEmpty();
    if (row.action == TImportAction::Delete || !m_needsCurrency)
        return false;
    // A part with a currency but no price is no heading, so that IsPrice can report the missing
    // price. A part with neither is one, also between prices.
    if (price.isEmpty() && (currency.isEmpty() || !hasPart))
        return true;
    // The looser rules below hold only above the first price of the file. Further down they could
    // swallow a faulty price without a message.
    if (m_rows.size() > m_countBefore)
        return false;
    if (currency.isEmpty())
        return !hasPart || row.record.GetValue(PREISE::P_IDKEY).isEmpty();
    return IsLikeTitles(row, m_codes->Countries().HasCurrency(currency));
}

bool TFormImportPreise::HasPart(const TPriceRow& row)
{
    return CheckRequiredField(row.record, PREISE::P_MATNR, false, "!!Materialnummer", row.number);
}

// Any text can be cut into cells: without this check, the words of a file that is no price list would become
// prices.
bool TFormImportPreise::IsPrice(const TPriceRow& row)
{
    // A deletion needs neither currency nor price. For other rows the checks stop at the first
    // gap, so a missing currency hides a missing price.
    return row.action == TImportAction::Delete ||
           ((!m_needsCurrency ||
             CheckRequiredField(row.record, PREISE::P_WKZ, false, "!!Währungskürzel", row.number)) &&
            CheckRequiredField(row.record, PREISE::P_PREIS, false, "!!Preis", row.number));
}

// All parts with the order number get the price. A row whose number nobody has is left out.
void TFormImportPreise::AssignMaterialsByOrderNumber(std::vector<TPriceRow>& rows)
{
    const QString note = TranslateText("!!Hinweis zu") + u' ' + TranslateText(importCaption) + ": ";
    const auto keyOf = [](const TPriceRow& row) { return TArvKey{{MAT::M_BESTNR, row.orderNumber}}; };
    std::vector<TArvKey> keys;
    for (const TPriceRow& row : rows)
        if (!row.orderNumber.isEmpty())
            keys.push_back(keyOf(row));
    // The materials of the whole batch are fetched at once before the loop asks for them row by
    // row. This object has to live as long as the loop.
    const TKeepRows keep(GetDbs());
    ReadAhead(GetDbs(), MAT, keys);
    std::vector<TPriceRow> assigned;
    for (TPriceRow& row : rows) {
        QList<TMaterialKey> parts;
        if (!row.orderNumber.isEmpty())
            for (const TArvRecord& part : GetDbs().ReadRecords(MAT, keyOf(row)))
                parts += {part.GetValue(MAT::M_MATNR), part.GetValue(MAT::M_VER)};
        // An order number shared by versions 1 and 2 of a part yields two keys, and both go into
        // the same row; AddForEachPart deals with them later.
        if (!parts.isEmpty()) {
            AssignParts(row, parts);
            assigned.push_back(std::move(row));
            continue;
        }
        m_hasUnknownNumbers = true;
        if (row.orderNumber.isEmpty())
            LogFinding(note + TranslateText("!!Das Feld") + u' ' +
                       WideFormat(TranslateText("!!%s darf nicht leer sein"),
                                  {GetMapping(0).GetSystemFieldCaption(SystemField::OrderNumber)}));
        else
            LogFinding(note +
                       WideFormat(TranslateText("!!Für Materialnummer/Bestellnummer %s wurde kein Material "
                                                "gefunden."),
                                  {row.orderNumber}));
    }
    // Replaces the batch by the rows with parts, in their old order. It may be empty afterwards.
    rows = std::move(assigned);
}

void TFormImportPreise::RegisterPriceCodes(TArvRecord& record, const QStringList& priceFields)
{
    QString country = record.GetValue(PREISE::P_IDKEY);
    const QString news = m_codes->Register(country, record.GetValue(PREISE::P_WKZ));
    if (!news.isEmpty())
        Log(news);
    QStringList warnings;
    // Later catalogues replace the price when they show it.
    const bool fillsZero = FillPriceWithText && GetConfig().GetDataVersion() < firstWith::ShownZeroPriceTexts;
    for (const QString& field : priceFields)
        CheckPriceFormat(country, record, m_codes->Countries(), &warnings, fillsZero, QLocale(), field);
    AddWarnings(warnings);
}

// On a server, all users learn from a mark which prices are there. Prices without it would count as lost.
bool TFormImportPreise::TellsOthers() const
{
    // WrittenTables and DoImport ask the same question, so KEYVALUE is named as written exactly
    // when the mark can be written.
    return !GetDbs().IsLocal() && !GetConfig().IsHostMode() && GetDbs().TableExists(KEYVALUE);
}

QStringList TFormImportPreise::WrittenTables() const
{
    return TellsOthers() ? QStringList{PREISE, KEYVALUE} : QStringList(PREISE);
}

bool TFormImportPreise::DoImport()
{
    // The old prices go only now, after the files have been read. If the table cannot be emptied,
    // nothing is written.
    if (DeleteAll && !EmptyTables({PREISE}))
        return false;
    constexpr int step = 1000;
    // Looked up before writing, while m_stored still describes the database, and only if rows
    // loaded earlier are on record.
    m_repeatedStamps =
        CountLoadedRows(GetDbs()).value_or(0) > 0 ? ListStampsOfSamePrices(m_stored, m_rows) : QStringList();
    ResetProgress();
    TellProgress(true, 0, int(m_rows.size()));
    QStringList warnings;
    TPriceWriter writer(GetDbs());
    writer.Write(m_rows, warnings, [&, count = 0]() mutable {
        // Hands over the warnings collected so far and leaves the list empty, so none is added
        // twice. Those that come after the last call are added behind the writing.
        AddWarnings(std::exchange(warnings, {}));
        // With 2500 rows, progress is told at 1000 and 2000. The result of the lambda stops the
        // writer once the user has cancelled.
        if (++count % step == 0)
            TellProgress(true, step, -1);
        CountRecord();
        UpdateProgress();
        return !IsCancelled();
    });
    if (!GetConfig().IsHostMode()) {  // whose user finds by them what he has changed
        const QString stamp = StampOf(GetDbs(), m_origin);
        writer.Stamp(m_rows, stamp);
        m_firstStamp = std::max(m_firstStamp, stamp);
    }
    AddWarnings(warnings);
    TellProgress(false, 0, 0);
    ShowInfo({});
    // Stamping and the search for repeated prices need the rows, so they have to come before this.
    m_rows.clear();
    if (TellsOthers() && IsInEffect(GetDbs(), m_origin))
        GetDbs().WriteKeyValue(keys::LastPriceUpdate, m_origin.update);
    // Remembered for NoteLastPrices, which RunImport calls after this method.
    m_installation = GetInstallationTime(GetDbs());
    TellChangedPrices();
    return true;
}
