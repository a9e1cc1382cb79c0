/*
 * Compares the lines of an order list with today's catalogue and tells which prices, versions,
 * order numbers and texts differ, and which parts can't be ordered any more. FindCatalogueNews
 * gathers this: FindGoneParts judges each line, TranslateLines finds texts in another language,
 * and MakeLineOfToday makes the line as the catalogue has it now. It leaves the order as it is and
 * returns pairs of a line before and after. RenewPrices, in contrast, writes into the lines that
 * it gets. Results belong to their lines by index, so typed-in lines have an entry too.
 */
#include "orders/catalogue_news.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/last_prices.h"
#include "database/lookups.h"
#include "database/order_flags.h"
#include "database/part_history.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "frame/pages.h"
#include "information/part_chains.h"
#include "orders/order_fields.h"
#include "orders/order_texts.h"
#include "sql/many_keys.h"

namespace {

// Where the history says what can be ordered, it allows successors that their own rows of MAT forbid.
bool IsOrderedAsSuccessor(TArvDbs& dbs, const TMaterialKey& part)
{
    // The setting is asked first, so the history isn't read where it doesn't decide. One flagged
    // row for this number and version is enough.
    return OrdersByHistory(dbs.GetConfig()) &&
           std::ranges::any_of(
               dbs.ReadRecords(HISTORY,
                               {{HISTORY::H_MATNR_N, part.number}, {HISTORY::H_MVER_N, part.version}}),
               [](const TArvRecord& row) { return TextToBool(row.GetValue(HISTORY::H_BESTFLAG)); });
}

// Neither another format nor another currency makes another price.
bool IsPriceChanged(const TArvConfig& config, const TOrderColumn& column, const TOrderValues& before,
                    const TOrderValues& now)
{
    const QString oldText = before.Get(column.key);
    const QString newText = now.Get(column.key);
    // A price that appears counts as a change, one that has vanished doesn't.
    if (oldText.isEmpty() || newText.isEmpty())
        return !newText.isEmpty();
    // Amounts in two currencies can't be compared, so they don't count as a change.
    if (FindOrderCurrency(config, column, before) != FindOrderCurrency(config, column, now))
        return false;
    const auto oldAmount = PriceTextToCurrency(StripCurrency(oldText, config));
    const auto newAmount = PriceTextToCurrency(StripCurrency(newText, config));
    // Two spellings of one amount are equal. Only when one of the texts can't be read as an amount
    // do the texts themselves decide.
    return oldAmount && newAmount ? oldAmount != newAmount : oldText != newText;
}

// Of all countries: a line from an earlier program doesn't know its own.
TArvKey KeyOfPrices(const TOrderLine& line, const TMaterialKey& part)
{
    // FindPricedParts reads ahead with this key and FindPriceOfToday reads with it later. Both
    // have to use the same one, or reading ahead gains nothing.
    return {{PREISE::P_MATNR, part.number},
            {PREISE::P_MVER, part.version},
            {PREISE::P_WKZ, line.values.Get(currencyKey)}};
}

// The parts of the lines in today's versions. Their prices are read ahead.
std::vector<TMaterialKey> FindPricedParts(TArvDbs& dbs, const QString& language,
                                          const QList<TOrderLine>& lines)
{
    std::vector<TMaterialKey> parts;
    std::vector<TArvKey> prices;
    for (const TOrderLine& line : lines) {
        // One entry for each line, with an empty number for a typed-in one, because callers use
        // the index of the line. Prices are asked for only where the line has a currency.
        parts.push_back(WithMaterial(dbs, language, line).Material());
        if (!line.values.Get(currencyKey).isEmpty())
            prices.push_back(KeyOfPrices(line, parts.back()));
    }
    ReadAhead(dbs, PREISE, std::move(prices));
    return parts;
}

// Gives the reason with the names of the latest successors. An empty result means that the part is
// itself the latest and counts as orderable.
TGonePart DescribeReplaced(TArvDbs& dbs, const QString& language, const TOrderLine& line,
                           const TMaterialKey& part)
{
    const THistoryItemData chains = ReadPartChains(dbs, {.position = line.position, .material = part}, true);
    if (IsLatestSuccessor(chains))
        return {};
    const bool hasOrderNumber = !line.values.Get(orderNumberKey).isEmpty();
    QStringList names;
    for (const THistoryItemData* successor : FindLatestSuccessors(chains)) {
        // Successors go by order numbers only if the line has one itself. Without a row of MAT or
        // an order number in it, the part number takes its place.
        const QString orderNumber = hasOrderNumber && successor->materialRow
                                        ? successor->materialRow->GetValue(MAT::M_BESTNR)
                                        : QString();
        QString name = (orderNumber.isEmpty() ? successor->material.number : orderNumber) + u' ' +
                       dbs.GetMaterialText(language, successor->material);
        // With the same number, only the version tells the two apart: 4711 in version 1, replaced
        // by version 2, reads "4711", its name and "(Version 2)".
        if (successor->material.number == part.number)
            name += " (" + TranslateText("!!Version") + u' ' + successor->material.version + u')';
        names += name.simplified();
    }
    names.removeDuplicates();
    // Without a name the reason is still given, but hasSuccessors stays false, so
    // FindCatalogueNews lists the part as blocked.
    return names.isEmpty()
               ? TGonePart{TranslateText("!!wurde ersetzt")}
               : TGonePart{WideFormat(TranslateText("!!wurde ersetzt durch %s"), {names.join(", ")}), true};
}

// None where users type order numbers themselves
QString FindNewOrderNumber(const TStuecklistenFelder& fields, const TOrderLine& line, const TOrderLine& now)
{
    // Empty means that there is nothing to renew: the column is missing or editable, the line had
    // no number, or the number is the same. A number that the catalogue no longer has comes out
    // empty too, and the old one stays.
    const TStuecklistenFeld* field = fields.FindByValueKey(orderNumberKey);
    const QString number = now.values.Get(orderNumberKey);
    const QString former = line.values.Get(orderNumberKey);
    return field && !field->isEditable && !former.isEmpty() && number != former ? number : QString();
}

// The line with what the catalogue says of its part in this language
TOrderLine InLanguage(TArvDbs& dbs, const QString& language, const TStuecklistenFelder& fields,
                      const TOrderLine& line)
{
    const TMaterialKey part = WithMaterial(dbs, language, line).Material();
    // A typed-in line comes back unchanged, so TranslateLines finds no difference and passes over
    // it.
    if (part.number.isEmpty())
        return line;
    const TOrderLine now = MakeOrderLine(dbs, language, {.position = line.position, .material = part});
    const QStringList keys = GetOrderFieldKeys(fields);
    TOrderLine translated = line;
    // Only columns in several languages that users can't edit are replaced, and only by a text
    // that isn't empty. A missing translation keeps the old text.
    for (int i = 0; i < fields.Count(); ++i)
        if (const TStuecklistenFeld& field = fields.GetItem(i);
            field.isMultiLanguage && !field.isEditable && !now.values.Get(keys[i]).isEmpty())
            translated.values.Set(keys[i], now.values.Get(keys[i]));
    return translated;
}

// Columns that are new since the line was made don't count: it has no texts there yet.
bool HasTextsOf(const TOrderLine& line, const TOrderLine& translated)
{
    return std::ranges::all_of(line.values.Names(), [&](const QString& key) {
        return line.values.Get(key) == translated.values.Get(key);
    });
}

// Texts of an earlier edition are in none of today's languages, and stay.
QList<TLineChange> TranslateLines(TArvDbs& dbs, const QString& language, const TStuecklistenFelder& fields,
                                  const QList<TOrderLine>& lines)
{
    // Works in two steps. First come the lines whose texts differ from the user's language, then
    // those are dropped whose old texts match no language of the database. A changed text alone is
    // therefore no translation.
    QList<TLineChange> changes;
    QList<TOrderLine> others;
    for (const TOrderLine& line : lines)
        if (const TOrderLine translated = InLanguage(dbs, language, fields, line); translated != line) {
            changes += {.before = line, .after = translated, .staysDeleted = true};
            others += line;
        }
    // The other languages are needed only if some line differs. Usual lists in the user's language
    // skip these reads.
    const QStringList languages = others.isEmpty() ? QStringList() : dbs.GetConfig().GetDatabaseLanguages();
    for (const QString& other : languages)
        ReadLinesAhead(dbs, other, others);
    erase_if(changes, [&](const TLineChange& change) {
        return std::ranges::none_of(languages, [&](const QString& other) {
            return HasTextsOf(change.before, InLanguage(dbs, other, fields, change.before));
        });
    });
    return changes;
}

// Describes each changed price as "former → new", for visible number columns only. A line that had
// no price shows a dash in front, and the new text is never empty, since IsPriceChanged refuses
// that.
QStringList DescribeNewPrices(const TArvForm& form, const std::vector<TOrderColumn>& columns,
                              const TOrderValues& before, const TOrderValues& now)
{
    QStringList texts;
    for (const TOrderColumn& column : columns)
        if (column.field.isVisible && column.isNumber &&
            IsPriceChanged(form.GetConfig(), column, before, now)) {
            const QString former = GetOrderValueText(form, column, before);
            texts +=
                (former.isEmpty() ? QString("–") : former) + " → " + GetOrderValueText(form, column, now);
        }
    return texts;
}

}  // namespace

// Both flags can be set at once. The older prices are then the ones that the question names.
QString TCatalogueNews::Question() const
{
    if (hasOlderPrices)
        return "!!Die Preise im Katalog sind älter als Ihre letzte Preisaktualisierung. "
               "Diese Angaben trotzdem übernehmen?";
    if (hasImportedPrices)
        return "!!Diese importierte Bestellliste hat andere Preise als die Preisliste auf diesem Computer. "
               "Die Angaben dieses Computers übernehmen?";
    return "!!Diese Teile haben sich im Katalog geändert. Die heutigen Angaben übernehmen?";
}

// The order number goes before the part number. simplified() takes away the space that is left
// when the number or the name is empty.
QString NumberAndNameOf(const TOrderLine& line)
{
    const QString orderNumber = line.values.Get(orderNumberKey);
    const QString number = orderNumber.isEmpty() ? line.Material().number : orderNumber;
    return (number + u' ' + line.values.Get(partNameKey)).simplified();
}

bool IsOrderable(TArvDbs& dbs, const TPositionKey& position, const TMaterialKey& part)
{
    return IsPartOrderable(dbs, position, part) || IsOrderedAsSuccessor(dbs, part);
}

// Looks for the row by country, from the surest knowledge to the weakest: the line's own country,
// the user's country if the currency is the current one, and last a row that is the only one.
TArvRecord FindPriceOfToday(TArvDbs& dbs, const TOrderLine& line, const TMaterialKey& part)
{
    if (line.values.Get(currencyKey).isEmpty())
        return {};
    TArvRecords prices = dbs.ReadRecords(PREISE, KeyOfPrices(line, part));
    FilterRecordsIfActive(dbs, PREISE, prices);
    const auto priceIn = [&](const QString& country) {
        const auto price = std::ranges::find_if(prices, [&](const TArvRecord& row) {
            return row.GetValue(PREISE::P_IDKEY) == StoredPriceCountry(country);
        });
        return price == prices.end() ? TArvRecord() : *price;
    };
    const TArvConfig& config = dbs.GetConfig();
    // With this setting the line's own country is ignored, and the row without a country is looked
    // for first.
    const QString country =
        config.Read(keys::PricesWithoutCountry) ? noPriceCountry : line.values.Get(priceCountryKey);
    // A line with a real country gets that country's row or nothing, never another country's
    // price. Only noPriceCountry without a row goes on to the guesses below.
    if (!country.isEmpty())  // prices that had none may have got one with a new edition
        if (const TArvRecord price = priceIn(country); price.FieldCount() > 0 || country != noPriceCountry)
            return price;
    if (line.values.Get(currencyKey) == GetCurrentCurrency(config))
        return priceIn(dbs.GetPriceCountry());
    // Among several rows nobody can tell which one the line had. Two rows give none, a single one
    // is taken.
    return prices.Count() == 1 ? prices.GetRecord(0) : TArvRecord();
}

TOrderLine MakeLineOfToday(TArvDbs& dbs, const QString& language, const TOrderLine& line,
                           const TMaterialKey& part)
{
    const bool hasPrice = !line.values.Get(currencyKey).isEmpty();
    // An empty record here differs from the null pointer below: the line had a price but today's
    // row wasn't found, while null stands for a line that had no price at all.
    const TArvRecord price = FindPriceOfToday(dbs, line, part);
    return MakeOrderLine(dbs, language, {.position = line.position, .material = part},
                         hasPrice ? &price : nullptr);
}

void RenewPrices(TArvDbs& dbs, const QString& language, const TOrderValues& list, QList<TOrderLine>& lines)
{
    const TCataloguePrices prices(dbs.GetConfig());
    if (prices.listed.isEmpty() && prices.own.isEmpty())
        return;
    // The lookup works on a copy, because TakePriceList changes the currency and country of a
    // line. The caller's lines get only what TakePrice puts into them.
    QList<TOrderLine> asked = lines;
    if (!list.Get(currencyKey).isEmpty())
        for (TOrderLine& line : asked)
            TakePriceList(list, line.values);
    const TKeepRows keep(dbs);
    ReadLinesAhead(dbs, language, asked);
    const std::vector<TMaterialKey> parts = FindPricedParts(dbs, language, asked);
    for (size_t i = 0; i < parts.size(); ++i)
        if (!parts[i].number.isEmpty())
            TakePrice(dbs, prices, MakeLineOfToday(dbs, language, asked[qsizetype(i)], parts[i]),
                      lines[qsizetype(i)]);
}

// Returns one entry for each line, in their order. The history is asked before IsOrderable, so a
// replaced part is described with its successors and not just as unavailable.
QList<TGonePart> FindGoneParts(TArvDbs& dbs, const QString& language, const QList<TOrderLine>& lines)
{
    const TKeepRows keep(dbs);
    ReadLinesAhead(dbs, language, lines);
    std::vector<TMaterialKey> parts;
    for (const TOrderLine& line : lines)
        parts.push_back(WithMaterial(dbs, language, line).Material());
    ReadPartHistoriesAhead(dbs, parts);

    QList<TGonePart> gone;
    for (size_t i = 0; i < parts.size(); ++i) {
        const TOrderLine& line = lines[qsizetype(i)];
        if (parts[i].number.isEmpty())  // typed in
            gone += TGonePart();
        else if (CheckPartHistory(dbs, parts[i], false, true))
            gone += DescribeReplaced(dbs, language, line, parts[i]);
        else
            gone += IsOrderable(dbs, line.position, parts[i])
                        ? TGonePart()
                        : TGonePart{TranslateText("!!nicht mehr bestellbar")};
    }
    return gone;
}

TCatalogueNews FindCatalogueNews(const TArvForm& form, const TOrderList& order)
{
    TArvDbs& dbs = form.GetDbs();
    const QString language = form.GetDatabaseLanguage();
    const TKeepRows keep(dbs);
    // Has to come before FindPricedParts and the loop, because it reads the lines ahead for this
    // language. FindPricedParts doesn't do that itself.
    const QList<TGonePart> gone = FindGoneParts(dbs, language, order.lines);
    const TStuecklistenFelder fields = ReadOrderFields(dbs.GetConfig());
    const std::vector<TOrderColumn> columns = MakeOrderColumns(form, fields);
    const std::vector<TMaterialKey> parts = FindPricedParts(dbs, language, order.lines);
    const TCataloguePrices prices(dbs.GetConfig());
    TCatalogueNews news = {.translated = TranslateLines(dbs, language, fields, order.lines)};
    QStringList priced;     // behind the parts that nobody will deliver
    QString stampOfPrices;  // the latest of those that have changed
    for (qsizetype i = 0; i < gone.size(); ++i) {
        const TOrderLine& line = order.lines[i];
        const TMaterialKey& part = parts[size_t(i)];
        if (part.number.isEmpty())  // typed in
            continue;
        // Starts as the old line and takes up price, version and order number one after the other,
        // so whatever isn't renewed stays as it was.
        TOrderLine renewed = line;
        const TOrderLine now = MakeLineOfToday(dbs, language, line, part);
        TakePrice(dbs, prices, now, renewed);
        // Compared with the renewed line, not with today's, so a price that TakePrice left alone
        // isn't reported.
        QStringList changes = DescribeNewPrices(form, columns, line.values, renewed.values);
        if (!changes.isEmpty()) {
            stampOfPrices =
                std::max(stampOfPrices, FindPriceOfToday(dbs, line, part).GetValue(PREISE::T_STAMP));
            news.hasImportedPrices = !order.head.Get(ImportField()).isEmpty();
        }
        if (const TMaterialKey former = line.Material(); !former.number.isEmpty() && former != part) {
            TakeVersion(now, renewed);
            // Each prepend goes to the front. A text therefore reads order number, version,
            // prices, and at the end the reason why the part is gone.
            changes.prepend(TranslateText("!!Version") + u' ' + former.version + " → " + part.version);
        }
        if (const QString number = FindNewOrderNumber(fields, line, now); !number.isEmpty()) {
            renewed.values.Set(orderNumberKey, number);
            changes.prepend(line.values.Get(orderNumberKey) + " → " + number);
        }
        // Stands before the reason is added: a part that is merely gone has nothing to renew.
        if (!changes.isEmpty())
            news.renewed += {.before = line, .after = renewed, .staysDeleted = true};
        if (gone[i].hasSuccessors)
            news.replaced += line;
        const bool isGone = !gone[i].reason.isEmpty();
        news.hasGoneParts = news.hasGoneParts || isGone;
        if (isGone)
            changes += gone[i].reason;
        // A part with named successors goes into replaced instead. The two lists never share a
        // line.
        if (isGone && !gone[i].hasSuccessors)
            news.blocked += NumberAndNameOf(line) + ": " + gone[i].reason;
        if (!changes.isEmpty())
            (isGone ? news.texts : priced) += NumberAndNameOf(line) + ": " + changes.join(", ");
    }
    news.texts += priced;
    // Only the latest stamp among the changed prices is asked about. Without a changed price it is
    // empty and the flag stays false.
    news.hasOlderPrices = !stampOfPrices.isEmpty() && IsFromBeforeUpdate(dbs, stampOfPrices);
    return news;
}
