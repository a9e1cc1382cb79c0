/*
 * Fits part numbers and versions, as price lists write them, to the parts in MAT. BeginList has to
 * get the whole list first; Fit may then take it in portions. Fit replaces the numbers through
 * FindNumber and lets FitVersions look for the versions of the numbers found, which sets the match
 * of a row. Known numbers are loaded on first use and kept with the object, as are the numbers
 * that look damaged by a spreadsheet. The free functions after the class turn the matched rows
 * into messages for the user.
 */
#include "imports/prices/part_numbers.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
#include "database/catalogue_database.h"
#include "exchange/tables/table_reader.h"
#include "foundation/text/dates.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "sql/many_keys.h"
#include "sql/row_memory.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>

namespace {

TArvKey MaterialOf(const TPriceRow& row)  // of any version
{
    return {{MAT::M_MATNR, row.record.GetValue(PREISE::P_MATNR)}};
}

}  // namespace

// Judges the form and not the calendar: "99.99.2024" passes. Years of two digits are accepted only
// with slashes, as in "01/02/24". A month's name needs a digit somewhere, so "Mar 24" is a date
// and "Mar" alone isn't.
bool IsDate(const QString& text)
{
    static const QRegularExpression ofNumbers(
        R"(^(\d\d?[-./]\d\d?[-./](19|20)\d\d|(19|20)\d\d[-./]\d\d?[-./]\d\d?|\d\d/\d\d/\d\d)$)");
    static const QRegularExpression withMonth(R"(^(\d\d?\W+)?(\p{L}{3,})\.?(\W+(\d\d?|(19|20)\d\d)){0,2}$)");
    const QRegularExpressionMatch named = withMonth.match(text);
    return text.contains(ofNumbers) ||
           (named.hasMatch() && HasDigit(text) && MonthOfName(named.captured(2)) != 0);
}

// Listed numbers and versions must go through this both when they are noted and when they are
// looked up, or the keys wouldn't meet.
static QString Read(const QString& listed) { return AsStoredNumber(AsTyped(listed)); }

// Each country has a list of its own.
static QStringList KeyOf(const TArvRecord& price, const QString& number, const QString& version)
{
    return {number, version, price.GetValue(PREISE::P_IDKEY), price.GetValue(PREISE::P_WKZ)};
}

// Forgets the list before and reads the file once from end to end, because a number may be listed
// further down than the row that is being fitted.
void TPartNumbers::BeginList(const TNqExcel& file, const TPriceRowReader& reader)
{
    m_listed.clear();
    QStringList cells;
    for (int i = 0; i < file.GetRowCount(); ++i) {
        file.ReadRow(i, reader.ColumnCount(), cells);
        NoteListed(reader.BuildPriceRecord(cells));
    }
}

void TPartNumbers::BeginList(std::span<const TPriceRow> rows)
{
    m_listed.clear();
    for (const TPriceRow& row : rows)
        NoteListed(row);
}

void TPartNumbers::NoteListed(const TPriceRow& row)
{
    // The order number and the part number go into the same set, as FindNumber asks it for either.
    for (const QString& number : {row.orderNumber, row.record.GetValue(PREISE::P_MATNR)})
        m_listed += KeyOf(row.record, Read(number), Read(row.record.GetValue(PREISE::P_MVER)));
}

static void Collect(TArvDbsNat& database, const QString& table, const QString& field, TKnownNumbers& known)
{
    TSqlSelect select;
    select.mainTable = table;
    select.distinct = true;
    select.selectList.AddFields(table, {field});
    for (TArvDbsQuery rows = database.GetDataBase().CreateAbfrageSql(select); !rows.Eof(); rows.Next())
        known.Add(rows.ReadQueryFieldByIndex(0));
}

const TKnownNumbers& TPartNumbers::KnownNumbers(const QString& table, const QString& field)
{
    // Loaded once and then reused, with the numbers of an attached update merged in. Parts that
    // are added later aren't seen by this object.
    if (!m_known.contains(field)) {
        Collect(m_catalogue, table, field, m_known[field]);
        if (m_catalogue.IsUpdateDataBaseActive())
            Collect(*m_catalogue.GetUpdateDataBase(), table, field, m_known[field]);
    }
    return m_known[field];
}

// A part that the catalogue is yet to get may have a price from an earlier list. So may an exchange part
// "0815*" that was named there beside the part itself.
QString TPartNumbers::FindNumber(const QString& field, const QString& listed, const TArvRecord& price)
{
    // Tells Find whether the list itself names a candidate, with the same version, country and
    // currency. Such a number has a row of its own.
    const auto isListed = [&](const QString& number) {
        return m_listed.contains(KeyOf(price, number, Read(price.GetValue(PREISE::P_MVER))));
    };
    // PREISE is searched for part numbers only, not for order numbers.
    const bool mayBePriced = field == MAT::M_MATNR;
    // Checked before the parts, where the search could lead from "0815*" to "0815" and give that
    // part the price of the exchange part.
    if (mayBePriced && listed.endsWith(u'*') && KnownNumbers(PREISE, PREISE::P_MATNR).Contains(listed))
        return listed;
    if (const QString known = KnownNumbers(MAT, field).Find(listed, isListed); !known.isEmpty())
        return known;
    const QString priced =
        mayBePriced ? KnownNumbers(PREISE, PREISE::P_MATNR).Find(listed, isListed) : QString();
    const QString plain = priced.isEmpty() ? WithoutAdditions(listed) : priced;
    // Find has turned this part down already. If the shortened text is nevertheless the number of
    // a part, returning it would give that part a foreign price, so the number stays as typed.
    return KnownNumbers(MAT, field).Contains(plain) ? AsTyped(listed) : plain;  // that one isn't meant
}

// Versions are found like numbers. Where the list names none, the price is for all versions of the part,
// unless one of them is a part without version.
void TPartNumbers::FitVersion(TPriceRow& row)
{
    const QString number = row.record.GetValue(PREISE::P_MATNR);
    const QString version = row.record.GetValue(PREISE::P_MVER);
    // Judged without additions, so a version cell that consists of nothing else counts as naming
    // none.
    row.namesVersion = !WithoutAdditions(version).isEmpty();
    QStringList fitting;
    for (const TArvRecord& part : m_catalogue.ReadRecords(MAT, MaterialOf(row)))
        fitting += part.GetValue(MAT::M_VER);
    if (fitting.isEmpty())
        return;
    // The result for now: the number is known. It stays like this if the named version isn't found
    // below.
    row.match = TPriceMatch::NumberOnly;
    // An exact hit comes first. That includes the empty version: if there is a part without
    // version, the price goes to that one alone.
    if (fitting.contains(version)) {
        fitting = {version};
    } else if (row.namesVersion) {
        // Searches among the versions of this part only, as other parts may use the same names.
        // The test takes the number as it was listed, since that is how BeginList noted it.
        TKnownNumbers known;
        for (const QString& ofPart : std::as_const(fitting))
            known.Add(ofPart);
        fitting = {known.Find(version, [&](const QString& other) {
            return m_listed.contains(KeyOf(row.record, Read(row.listed.number), other));
        })};
    }
    // An empty result of Find means that no version fits. Without this return, the price of a
    // named version would go to a part without version.
    if (row.namesVersion && fitting.front().isEmpty())
        return;
    // If the list names no version and no part is without one, fitting still has all versions: a
    // price for 4711 with versions A and B is assigned to both.
    QList<TMaterialKey> parts;
    for (const QString& ofPart : std::as_const(fitting))
        parts += {number, ofPart};
    AssignParts(row, parts);
}

void TPartNumbers::FitVersions(std::span<TPriceRow> rows)
{
    std::vector<TArvKey> materials;
    for (const TPriceRow& row : rows)
        if (!row.record.GetValue(PREISE::P_MATNR).isEmpty())
            materials.push_back(MaterialOf(row));
    // Must live until the loop is done: the parts are read together in advance, and FitVersion
    // then asks for them row by row.
    const TKeepRows keep(m_catalogue);
    ReadAhead(m_catalogue, MAT, std::move(materials));
    for (TPriceRow& row : rows)
        if (!row.record.GetValue(PREISE::P_MATNR).isEmpty())
            FitVersion(row);
}

void TPartNumbers::Fit(std::span<TPriceRow> rows)
{
    for (TPriceRow& row : rows) {
        // A reference into the record, so the assignment below changes the row itself.
        QString& number = row.record.GetField(row.record.IndexOfField(PREISE::P_MATNR)).value;
        // Saved before anything is replaced. FitVersion and isExact need the text of the list.
        row.listed = {number, row.record.GetValue(PREISE::P_MVER)};
        if (!row.orderNumber.isEmpty())
            row.orderNumber = FindNumber(MAT::M_BESTNR, row.orderNumber, row.record);
        if (!number.isEmpty())
            number = FindNumber(MAT::M_MATNR, number, row.record);
        const QString currency = row.record.GetValue(PREISE::P_WKZ);
        NoteIfDamaged(MAT::M_BESTNR, row.orderNumber, currency);
        NoteIfDamaged(MAT::M_MATNR, number, currency);
    }
    // Needs the fitted numbers, as the versions are looked up by them.
    FitVersions(rows);
    for (TPriceRow& row : rows)
        row.isExact = row.record.GetValue(PREISE::P_MATNR) == row.listed.number &&
                      (!row.namesVersion || row.record.GetValue(PREISE::P_MVER) == row.listed.version);
}

// Without a currency beside it, a date is that of the list.
void TPartNumbers::NoteIfDamaged(const QString& field, const QString& number, const QString& currency)
{
    static const QRegularExpression amount(
        R"(^\d([.,]\d+)?E\+\d+$|^\d+,\d+$)");  // "9,3E+11", or "9270,1" of two parts
    // Asks the database last, and not at all if the number already looks like an amount. A part
    // whose number really looks like a date is thus not reported.
    const auto isChangedToDate = [&] {
        return IsDate(number) && !currency.isEmpty() && IsCurrency(currency) &&
               !m_catalogue.RecordExists(MAT, {{field, number}});
    };
    if ((number.contains(amount) || isChangedToDate()) && !m_damaged.contains(number))
        m_damaged += number;
}

QString TPartNumbers::DescribeDamaged() const
{
    return m_damaged.isEmpty()
               ? QString()
               : WideFormat(TranslateText("!!Ein Tabellenprogramm hat Teilenummern verändert: %s. Diese "
                                          "Preise sieht niemand. Bitte geben Sie der Spalte dort das "
                                          "Format „Text“, bevor Sie die Liste einlesen."),
                            {m_damaged.mid(0, 5).join(", ")});
}

// One part that is in the catalogue is enough: a price list may be for several catalogues.
bool HasNoKnownPart(std::span<const TPriceRow> rows)
{
    // An empty list gives false, so callers have to handle that case themselves.
    return !rows.empty() &&
           std::ranges::none_of(rows, [](const TPriceRow& row) { return row.match == TPriceMatch::Part; });
}

QStringList ListPartsOfOtherVersions(std::span<const TPriceRow> rows)
{
    // Collected in a pass of its own, because the row that fits may stand behind the one that
    // doesn't. A part that gets a price for any of its versions isn't reported.
    QSet<QString> priced;
    QStringList parts;
    for (const TPriceRow& row : rows)
        if (row.match == TPriceMatch::Part)
            priced += row.record.GetValue(PREISE::P_MATNR);
    for (const TPriceRow& row : rows)
        if (const QString number = row.record.GetValue(PREISE::P_MATNR);
            row.match == TPriceMatch::NumberOnly && row.action != TImportAction::Delete &&
            !priced.contains(number))
            parts += number + u' ' + row.record.GetValue(PREISE::P_MVER);
    parts.removeDuplicates();
    return parts;
}

QString DescribeParts(const QString& text, const QStringList& parts)
{
    // The text needs two placeholders in this order: the number of parts, then the first five of
    // them.
    constexpr int mostShown = 5;
    return parts.isEmpty() ? QString()
                           : WideFormat(TranslateText(text),
                                        {QString::number(parts.size()), JoinFirst(parts, mostShown)});
}

// Such as those of last year, which a filter hides in the spreadsheet, or those for larger quantities
std::vector<const TPriceRow*> FindLastOfSeveralPrices(std::span<const TPriceRow> rows)
{
    // The pointers lead into rows, so the result is valid only as long as the caller keeps these
    // unchanged.
    QHash<QStringList, const TPriceRow*> lastRows;
    QSet<QStringList> several;
    for (const TPriceRow& row : rows) {
        if (row.match != TPriceMatch::Part || row.action == TImportAction::Delete)
            continue;
        QStringList key;
        for (const QString& field : {PREISE::P_MATNR, PREISE::P_MVER, PREISE::P_WKZ, PREISE::P_IDKEY})
            key += row.record.GetValue(field);
        const TPriceRow*& last = lastRows[key];
        // Within one file, prices of different precision are no contradiction, since the more
        // precise one is meant to win. Between files, any difference counts. Each row is compared
        // with the one before it of the same key: 10, 12, 12 is reported once, with the last row.
        if (last && (last->Precision() == row.Precision() || last->file != row.file) &&
            last->record.GetValue(PREISE::P_PREIS) != row.record.GetValue(PREISE::P_PREIS))
            several += key;
        last = &row;
    }
    std::vector<const TPriceRow*> found;
    for (const QStringList& key : several)
        found.push_back(lastRows[key]);
    // Sorts the addresses, which follow the order of the rows because a span is contiguous.
    std::ranges::sort(found);  // as they stand in the list
    return found;
}

QString DescribeSeveralPrices(std::span<const TPriceRow> rows, const QStringList& files, bool firstCounts)
{
    QStringList parts, counting;
    for (const TPriceRow* row : FindLastOfSeveralPrices(rows)) {
        parts += row->record.GetValue(PREISE::P_MATNR);
        counting += row->file;
    }
    if (parts.isEmpty())
        return {};
    parts.removeDuplicates();
    counting.removeDuplicates();
    QStringList names;
    for (const QString& file : files)
        names += QFileInfo(file).fileName();
    // The text for several files has a third placeholder, for the files whose prices count. The
    // other two texts leave the third argument unused.
    const QString text =
        names.size() > 1 ? QString("!!Diese Teile haben in %s verschiedene Preise: %s. Es gelten die aus %s.")
        : firstCounts
            ? QString("!!Diese Teile haben in %s verschiedene Preise: %s. Der jeweils erste gilt.")
            : QString("!!Diese Teile haben in %s verschiedene Preise: %s. Der jeweils letzte gilt.");
    return WideFormat(TranslateText(text), {names.join(", "), JoinFirst(parts, 5), counting.join(", ")});
}

QString DescribeUnreadPrice(std::span<const TPriceRow> rows)
{
    // Stops at the first such price, as one example is enough. Texts without a digit, such as a
    // remark in place of a price, aren't reported.
    for (const TPriceRow& row : rows)
        if (const QString price = row.record.GetValue(PREISE::P_PREIS);
            HasDigit(price) && !IsValidPriceText(price))
            return WideFormat(TranslateText("!!Preise wie „%s“ sind keine Zahlen. Bestellungen haben damit "
                                            "keine Summe."),
                              {price});
    return {};
}

bool IsCellError(const QString& text)
{
    // Matches "#DIV/0!", "#NAME?", "Err:502" and also "####". A lone "#" or one before small
    // letters is ordinary text.
    static const QRegularExpression error("^(#[\\p{Lu}\\d/#]+[!?]?|Err:\\d+)$");
    return error.match(text).hasMatch();
}
