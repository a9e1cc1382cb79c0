/*
 * Compares the rows of a price list with the prices that are stored, to tell the user what would
 * change, stay or end, and to take out rows that should not be loaded. Nearly every comparison
 * goes by the key that VersionOf builds from country, currency, part number and version. The
 * caller reads the stored prices once with ReadStoredPrices and hands them to the other functions;
 * AreStillStored tells later whether they still hold. Several results are pointers into the stored
 * prices or the rows, so these must outlive them unchanged.
 */
#include "imports/prices/former_prices.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "foundation/containers/string_lists.h"
#include "foundation/system/user_prompts.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/prices/known_numbers.h"
#include "imports/prices/later_versions.h"

// A part that comes from several rows or lists is named once, so the size of the result counts
// names and not rows.
static QStringList Sorted(QStringList parts)
{
    parts.removeDuplicates();
    parts.sort();
    return parts;
}

// Country first, then currency: SeenList keeps the same order, as the two are compared as whole
// lists.
static QStringList ListOf(const TArvRecord& price)
{
    return {price.GetValue(PREISE::P_IDKEY), price.GetValue(PREISE::P_WKZ)};
}

// The one whose prices the user sees
static QStringList SeenList(TArvDbs& catalogue)
{
    return {catalogue.GetPriceCountry(), GetCurrentCurrency(catalogue.GetConfig())};
}

// The key has to begin with what ListOf returns, for CountKeptPrices cuts the country and currency
// off its front.
QStringList VersionOf(const TArvRecord& price)
{
    return ListOf(price) << price.GetValue(PREISE::P_MATNR) << price.GetValue(PREISE::P_MVER);
}

TArvRecords ReadStoredPrices(TArvDbs& catalogue)
{
    const TArvConfig& config = catalogue.GetConfig();
    TArvRecords prices = TArvDbs::ReadRows(catalogue.OpenTable(PREISE));
    if (config.GetDataVersion() >= firstWith::PlainPrices)
        return prices;
    // Older data has the currency in the text of the price. Where no valid price is left without
    // it, the text stays as it was stored.
    for (int i = 0; i < prices.Count(); ++i) {
        TArvRecord& price = prices.GetRecord(i);
        const QString amount = StripCurrency(price.GetValue(PREISE::P_PREIS), config);
        if (IsValidPriceText(amount))
            price.SetValue(PREISE::P_PREIS, amount);
    }
    return prices;
}

bool AreStillStored(TArvDbs& catalogue, const TArvRecords& prices)
{
    // The rows are compared in the order in which they are read, so a row more, a row less or
    // another order counts as a change, too.
    return std::ranges::equal(ReadStoredPrices(catalogue), prices,
                              [](const TArvRecord& a, const TArvRecord& b) { return a.Equals(b); });
}

QStringList ListFormerPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows,
                             bool hasUnknownNumbers)
{
    // "9270.10" may stand in the list as 9270.1, or "0815" as "0815*".
    const auto numberOf = [](const TArvRecord& price) {
        return CutBySpreadsheet(WithoutAdditions(price.GetValue(PREISE::P_MATNR)));
    };
    const auto partOf = [&](const TArvRecord& price) { return ListOf(price) << numberOf(price); };
    QSet<QStringList> lists, parts, partVersions;
    QSet<QString> numbers;
    // Rows with a known number say what the list covers. One unknown number, unless it is to be
    // deleted, is enough to put all other parts of these lists in doubt.
    for (const TPriceRow& row : rows) {
        if (row.match != TPriceMatch::Nothing) {
            lists += ListOf(row.record);
            parts += partOf(row.record);
            numbers += numberOf(row.record);
            partVersions += VersionOf(row.record);
        } else if (row.action != TImportAction::Delete) {
            hasUnknownNumbers = true;
        }
    }

    const QHash<QString, QStringList> versions = ReadVersionsOfParts(catalogue);
    QStringList left;
    for (const TArvRecord& price : stored) {
        const QString part = price.GetValue(PREISE::P_MATNR);
        const QString version = price.GetValue(PREISE::P_MVER);
        // Passed over are prices for a country and currency that the list doesn't touch, those
        // that it names itself, and those of versions that the catalogue no longer has.
        if (!lists.contains(ListOf(price)) || partVersions.contains(VersionOf(price)) ||
            !versions.value(part).contains(version))
            continue;
        // The closest relation decides. If the list has 4711 A for CH CHF, a stored 4711 B for CH
        // CHF gives "4711 B". If it has 4711 for DE EUR only, but other parts for CH CHF, the
        // stored one gives "4711 (CH CHF)". A part that it doesn't name at all is added only when
        // there are unknown numbers.
        if (parts.contains(partOf(price)))
            left += QString(part + u' ' + version).trimmed();
        else if (numbers.contains(numberOf(price)))
            left += part + " (" + ListOf(price).join(u' ') + u')';
        else if (hasUnknownNumbers)
            left += part;
    }
    return Sorted(left);
}

QStringList ListEndedPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    // Country and currency are left out here on purpose of the question: a part that the list
    // names for any country doesn't count as ended.
    const auto partOf = [](const TArvRecord& price) {
        return QStringList{price.GetValue(PREISE::P_MATNR), price.GetValue(PREISE::P_MVER)};
    };
    QSet<QStringList> listed;
    for (const TPriceRow& row : rows)
        listed += partOf(row.record);
    const QHash<QString, QStringList> versions = ReadVersionsOfParts(catalogue);
    QStringList ended;
    // A version that is gone from the catalogue is not reported. An empty version leaves a blank
    // at the end of "4711 ", which trimmed() removes.
    for (const TArvRecord& price : stored)
        if (const QStringList part = partOf(price);
            versions.value(part[0]).contains(part[1]) && !listed.contains(part))
            ended += part.join(u' ').trimmed();
    return Sorted(ended);
}

QStringList ListPartsWithoutNewPrice(const TArvRecords& stored, std::span<const TPriceRow> unread,
                                     std::span<const TPriceRow> rows)
{
    QSet<QStringList> listed;
    for (const TPriceRow& row : unread)
        listed += VersionOf(row.record);
    // A part may have one row that can't be read and another that can; the second one gives it a
    // price, so it is taken off again.
    for (const TPriceRow& row : rows)
        listed -= VersionOf(row.record);
    if (listed.isEmpty())
        return {};
    QStringList parts;
    // Parts without a stored price drop out here, as they have none to keep.
    for (const TArvRecord& price : stored)
        if (listed.contains(VersionOf(price)))
            parts += price.GetValue(PREISE::P_MATNR);
    return Sorted(parts);
}

QStringList ListPartNumbers(std::span<const TPriceRow> rows)
{
    QStringList numbers;
    for (const TPriceRow& row : rows)
        numbers += row.record.GetValue(PREISE::P_MATNR);
    return Sorted(numbers);
}

QStringList ListUnknownNumbers(std::span<const TPriceRow> rows)
{
    QStringList numbers;
    // The same test makes ListFormerPrices doubt the parts that the list doesn't name.
    for (const TPriceRow& row : rows)
        if (row.match == TPriceMatch::Nothing && row.action != TImportAction::Delete)
            numbers += row.record.GetValue(PREISE::P_MATNR);
    return Sorted(numbers);
}

// Lists and tables may write an amount with more or fewer decimals.
static bool IsSameAmount(const QString& a, const QString& b)
{
    // "4.4" and "4.40" give the same number. A text that can't be read equals only the very same
    // text, and never a readable amount.
    const std::optional<qint64> amount = PriceTextToCurrency(a);
    return amount ? amount == PriceTextToCurrency(b) : a == b;
}

bool IsSamePrice(const TArvRecord& a, const TArvRecord& b)
{
    return IsSameAmount(a.GetValue(PREISE::P_PREIS), b.GetValue(PREISE::P_PREIS)) &&
           a.EqualsEx(b, {PREISE::T_STAMP, PREISE::P_PREIS}, true);
}

// Unlike one that is kept for later versions, or that ends such a price
static bool IsSeen(const TPriceRow& row)
{
    const bool isForLater = row.isForLaterVersions && row.record.GetValue(PREISE::P_MVER).isEmpty();
    return row.match == TPriceMatch::Part && !isForLater;
}

// These prices stay in the place of listed ones, by the version of the part. Null stands for a listed one
// that is taken, or that is the same.
static TNewerPrices CountKeptPrices(const TPriceSources& sources, const QStringList& seenList,
                                    const QHash<QStringList, const TArvRecord*>& kept)
{
    const auto isInSeenList = [&](const QStringList& version) {
        return version.first(seenList.size()) == seenList;
    };
    // Taken prices, which are null here, count for this question as well: a list with any row for
    // the user's country and currency is judged by those rows alone.
    const bool hasSeenList = std::ranges::any_of(kept.keys(), isInSeenList);
    TNewerPrices newer;
    for (const auto& [version, price] : kept.asKeyValueRange()) {
        if (price)
            newer.parts += price->GetValue(PREISE::P_MATNR);
        // The part is already noted above, so parts names those of all countries while the two
        // counts may leave some out. With 4711 kept for CH CHF and 4712 for DE EUR, a user who
        // sees CH CHF gets both parts, but a count of one.
        if (hasSeenList && !isInSeenList(version))
            continue;
        // A null price is never a loaded one, so parts that take the listed price add to others.
        const bool isLoaded = price && sources.Of(price->GetValue(PREISE::T_STAMP)) == TPriceSource::User;
        ++(isLoaded ? newer.loaded : newer.others);
    }
    newer.parts = Sorted(newer.parts);
    return newer;
}

// Rows are removed from the caller's list, and what the user should know about it is gathered in
// the same pass.
TNewerPrices LeaveOutOlderPrices(TArvDbs& catalogue, const TArvRecords& stored, std::vector<TPriceRow>& rows,
                                 const QDate& date)
{
    const TPriceSources sources(catalogue);
    QSet<QStringList> known;
    QHash<QStringList, const TArvRecord*> newer;
    for (const TArvRecord& price : stored) {
        known += VersionOf(price);
        if (sources.IsNewerThan(date, price.GetValue(PREISE::T_STAMP)))
            newer.insert(VersionOf(price), &price);
    }
    QHash<QStringList, const TArvRecord*> kept;  // of several prices of a part, the last one counts
    std::erase_if(rows, [&](const TPriceRow& row) {
        TArvRecord price = row.record;
        // If 4711 C is listed but not stored, it is compared with the stored 4711 that has no
        // version. Only the copy is changed; the row keeps its own version.
        if (!known.contains(VersionOf(price)))
            price.SetValue(PREISE::P_MVER, {});  // a new version gets the price that holds for all
        const TArvRecord* present = newer.value(VersionOf(price));
        // The key is the row's own version, so two new versions that meet the same general price
        // are counted one by one. An equal price is noted as null, since the user loses nothing by
        // it.
        if (IsSeen(row))
            kept[VersionOf(row.record)] = present && !IsSamePrice(price, *present) ? present : nullptr;
        // The row goes even if its price is the same, for the stored one is newer.
        return present != nullptr;
    });
    TNewerPrices left = CountKeptPrices(sources, SeenList(catalogue), kept);
    // This has to follow the removal, as it asks about the rows that are left. It is also true
    // when there are none.
    left.areAll = std::ranges::none_of(rows, IsSeen);
    return left;
}

// A version that is missing in the result isn't in the list, while a null says that its last row
// deletes it. The pointers lead into the rows and hold only until these are changed.
QHash<QStringList, const TArvRecord*> FindLastPrices(std::span<const TPriceRow> rows)
{
    QHash<QStringList, const TArvRecord*> last;
    for (const TPriceRow& row : rows)
        last.insert(VersionOf(row.record), row.action == TImportAction::Delete ? nullptr : &row.record);
    return last;
}

static std::vector<const TArvRecord*> FindSamePrices(const TArvRecords& stored,
                                                     std::span<const TPriceRow> rows)
{
    const QHash<QStringList, const TArvRecord*> last = FindLastPrices(rows);
    std::vector<const TArvRecord*> same;
    // value() gives null for versions that aren't listed and for those to be deleted; neither has
    // a same price.
    for (const TArvRecord& price : stored)
        if (const TArvRecord* next = last.value(VersionOf(price)); next && IsSamePrice(*next, price))
            same.push_back(&price);
    return same;
}

QStringList ListStampsOfSamePrices(const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    QStringList stamps;
    for (const TArvRecord* price : FindSamePrices(stored, rows))
        stamps += price->GetValue(PREISE::T_STAMP);
    return stamps;
}

void LeaveOutStoredPrices(const TArvRecords& stored, std::vector<TPriceRow>& rows)
{
    QSet<QStringList> inEffect;
    // The versions are collected before anything is erased, because FindSamePrices has to see all
    // rows to know which is the last one of a part.
    for (const TArvRecord* price : FindSamePrices(stored, rows))
        inEffect += VersionOf(*price);
    // Earlier rows of the maker for the same version go as well. With 4.20 and then 4.40 in the
    // list and 4.40 stored, taking out the last row alone would let 4.20 win.
    std::erase_if(rows, [&](const TPriceRow& row) {
        return row.isOfMaker && inEffect.contains(VersionOf(row.record));
    });
}

bool ReplacesUpdates(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    const TPriceSources sources(catalogue);
    const QHash<QStringList, const TArvRecord*> last = FindLastPrices(rows);
    QSet<QStringList> lists;
    for (const TPriceRow& row : rows)
        lists += ListOf(row.record);
    int listed = 0, left = 0;
    bool changesAny = false;
    for (const TArvRecord& price : stored) {
        const TPriceSource source = sources.Of(price.GetValue(PREISE::T_STAMP));
        // Prices that came with the catalogue itself say nothing about updates, nor do those of
        // countries and currencies that the list doesn't have.
        if (!lists.contains(ListOf(price)) || source == TPriceSource::Catalogue)
            continue;
        const auto next = last.constFind(VersionOf(price));
        // A row that deletes is listed, too: its null pointer counts as a change below.
        const bool isListed = next != last.cend();
        if (source == TPriceSource::Update)
            ++(isListed ? listed : left);
        // Also a price of the user's own: he may have put it in the place of a correction.
        changesAny |= isListed && !(*next && IsSamePrice(**next, price));
    }
    // With ten prices from updates, a list that has five of them is enough, and one with four is
    // not. Without the test for more than 0, a list that only meets the user's own prices would
    // pass with 0 against 0.
    return changesAny && listed > 0 && listed >= left;
}

void CompareWithFormer(const TArvRecords& stored, std::span<const TPriceRow> rows, const QStringList& fields,
                       const std::function<TPriceNotation&(const TPriceRow&)>& notationOf)
{
    QHash<QStringList, const TArvRecord*> former;
    for (const TArvRecord& price : stored)
        former.insert(VersionOf(price), &price);
    // Rows whose version has no stored price get no comparison.
    for (const TPriceRow& row : rows)
        if (const TArvRecord* price = former.value(VersionOf(row.record)))
            for (const QString& field : fields)
                if (!row.numbers.contains(field))
                    notationOf(row).Compare(row.record, *price, field);
}

bool HasOnlyStoredPrices(const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    QHash<QStringList, const TArvRecord*> last = FindLastPrices(rows);
    for (const TArvRecord& price : stored) {
        const auto next = last.constFind(VersionOf(price));
        if (next == last.cend())
            continue;
        // A deletion changes something as soon as there is a stored price for it.
        if (!*next || !IsSamePrice(**next, price))
            return false;
        // What has been found is struck off, so that new prices and deletions without a stored
        // price remain.
        last.erase(next);
    }
    // A remaining deletion has nothing to delete and changes nothing, but a remaining price would
    // be new. An empty list gives true.
    return std::ranges::all_of(last, [](const TArvRecord* price) { return !price; });
}

bool MayGoBackToCataloguePrices(const QStringList& changes, bool hasOtherPrices)
{
    QString question = WideFormat(TranslateText("!!In der Liste stehen alte Preise, die der Katalog "
                                                "mitgebracht hat. Sie würden neuere ersetzen (%s):"),
                                  {QString::number(changes.size())}) +
                       "\r\n" + FirstLines(changes) + "\r\n" +
                       TranslateText("!!Die neueren Preise ersetzen?");
    if (hasOtherPrices)
        question += u' ' + TranslateText("!!Alle anderen Preise der Liste werden in jedem Fall geladen.");
    // Anything but a clear yes keeps the newer prices.
    return TUserPrompts::Current().Ask(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) ==
           PromptYes;
}

// "4711 (CH CHF): 4.40 → 4.00", without the list if it is the one that the user sees
static QString DescribeChange(const TArvRecord& price, const QString& now, const QStringList& seen,
                              const TPriceTypeConfig& format)
{
    const QString before = price.GetValue(PREISE::P_PREIS);
    int decimals = GetPriceDecimals(price.GetValue(PREISE::P_WKZ), format);
    // It takes decimals by reference, so raising them below changes both amounts in the result:
    // 4.401 and 4.404, which both show as 4.40 with two decimals, become 4.4010 and 4.4040. A text
    // that isn't an amount is shown as it stands.
    const auto shown = [&](const QString& text) {
        const std::optional<qint64> amount = PriceTextToCurrency(text);
        return amount ? FormatCurrencyAmount(*amount, decimals, GetPriceDecimalMark(format)) : text;
    };
    if (shown(before) == shown(now))  // they differ in decimals that the parts list doesn't show
        decimals = 4;
    const QStringList ofPrice = ListOf(price);
    const QString list = ofPrice == seen ? QString() : " (" + ofPrice.join(u' ').trimmed() + u')';
    return price.GetValue(PREISE::P_MATNR) + list + ": " + shown(before) + " → " + shown(now);
}

QStringList ListChangedPrices(TArvDbs& catalogue, const TArvRecords& stored, std::span<const TPriceRow> rows)
{
    QHash<QStringList, QString> listed;
    for (const TPriceRow& row : rows)
        if (row.match == TPriceMatch::Part && row.action != TImportAction::Delete)
            listed.insert(VersionOf(row.record), row.record.GetValue(PREISE::P_PREIS));
    const QStringList seen = SeenList(catalogue);
    // One for each part, from the list that the user sees if it is there
    QMap<QString, const TArvRecord*> changed;
    for (const TArvRecord& price : stored) {
        const auto now = listed.constFind(VersionOf(price));
        const QString part = price.GetValue(PREISE::P_MATNR);
        // The first changed price of a part is noted, and one from the list that the user sees
        // replaces it. Amounts that differ only in how they are written are no change.
        if (now != listed.cend() && !IsSameAmount(*now, price.GetValue(PREISE::P_PREIS)) &&
            (!changed.contains(part) || ListOf(price) == seen))
            changed[part] = &price;
    }

    const TPriceTypeConfig format = catalogue.GetConfig().GetDataBaseDescription()->GetPriceSettings(
        JoinTableField(PREISE, PREISE::P_PREIS));
    const TPriceSources sources(catalogue);
    QStringList own, others;
    // The map is sorted by part number, so both groups are in that order without Sorted.
    for (const TArvRecord* price : std::as_const(changed)) {
        const bool isOwn = sources.Of(price->GetValue(PREISE::T_STAMP)) == TPriceSource::User;
        (isOwn ? own : others) += DescribeChange(*price, listed[VersionOf(*price)], seen, format);
    }
    return own + others;
}

QString DescribeChangedPrices(const QStringList& changes)
{
    return WideFormat(TranslateText("!!Diese Teile haben jetzt einen anderen Preis (%s):"),
                      {QString::number(changes.size())}) +
           "\r\n" + FirstLines(changes);
}

// Rows without a readable price are passed over, as are those that match no part. The test is a
// plain function pointer, so the lambdas given to it can't capture anything.
static QStringList ListPartsWhosePrice(std::span<const TPriceRow> rows, bool (*isSo)(qint64 price))
{
    QStringList parts;
    for (const TPriceRow& row : rows) {
        const std::optional<qint64> price = PriceTextToCurrency(row.record.GetValue(PREISE::P_PREIS));
        if (row.match == TPriceMatch::Part && price && isSo(*price))
            parts += row.record.GetValue(PREISE::P_MATNR);
    }
    return Sorted(parts);
}

QStringList ListFreeParts(const TArvConfig& config, std::span<const TPriceRow> rows)
{
    // When the configuration has a text for a price of zero, such a price is meant to be shown as
    // that text, and there is nothing to report.
    const QString key = JoinTableField(PREISE, PREISE::P_PREIS);
    if (HasTextForZeroPrice(config, config.GetDataBaseDescription()->GetPriceSettings(key)))
        return {};
    return ListPartsWhosePrice(rows, [](qint64 price) { return price == 0; });
}

QStringList ListNegativePrices(std::span<const TPriceRow> rows)
{
    return ListPartsWhosePrice(rows, [](qint64 price) { return price < 0; });
}
