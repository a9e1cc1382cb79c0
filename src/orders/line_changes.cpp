#include "orders/line_changes.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/numbers.h"
#include "frame/pages.h"
#include "orders/catalogue_news.h"
#include "orders/order_fields.h"

#include <algorithm>

// What users can fill in, without a price
static bool HaveSameRemarks(const TArvConfig& config, const TOrderLine& a, const TOrderLine& b)
{
    return std::ranges::all_of(GetRemarkKeys(config),
                               [&](const QString& key) { return a.values.Get(key) == b.values.Get(key); });
}

TLineChange SplitOtherPieces(const TArvConfig& config, const QList<TOrderLine>& lines,
                             const TLineChange& change)
{
    const bool isNew = change.before.number.isEmpty();
    if (isNew || change.isTotal || HaveSameRemarks(config, change.before, change.after))
        return change;
    TLineChange split = {.before = {}, .after = change.after, .isOwnLine = true};
    const auto twin = std::ranges::find_if(lines, [&](const TOrderLine& line) {
        return line.IsSamePart(change.before) && HaveSameRemarks(config, line, change.after);
    });
    if (twin != lines.end()) {
        split = {.before = *twin, .after = *twin};
        split.after.SetQuantity(change.after.Quantity());
    }
    return split;
}

bool HaveSameCurrency(const TOrderLine& a, const TOrderLine& b)
{
    return a.values.Get(currencyKey) == b.values.Get(currencyKey);
}

TLineChange ForAnotherList(TLineChange change)
{
    if (const double added = change.Added(); added > 0)
        change.after.SetQuantity(added);
    return {{}, change.after};
}

// The line that has this part already, if possible with the same values; one that was typed in is known by
// all of them. Only where the catalogue lists the part at two positions does it get a line for each. A
// successor may have the position of the part that it replaces, and an edition may have numbered them anew.
static qsizetype FindListed(TArvDbs& dbs, const QString& language, const TOrderList& order,
                            const TOrderLine& added)
{
    if (!added.IsFromCatalogue()) {
        const auto isListed = [&](TOrderLine line) {
            line.number = added.number;
            return line.IsStill(added);
        };
        const auto listed = std::ranges::find_if(order.lines, isListed);
        return listed == order.lines.end() ? -1 : listed - order.lines.begin();
    }
    qsizetype elsewhere = -1, other = -1;
    for (qsizetype i = 0; i < order.lines.size(); ++i) {
        // Most are others without a question to the catalogue. Earlier programs have stored no number.
        const TOrderLine& stored = order.lines[i];
        const QString number = stored.Material().number;
        const bool mayBeSame =
            number.isEmpty() ? stored.position == added.position : number == added.Material().number;
        if (!mayBeSame)
            continue;
        const TOrderLine listed = WithMaterial(dbs, language, stored);
        if (listed.position == added.position) {
            if (!listed.IsSamePart(added))
                continue;
            if (HaveSameRemarks(dbs.GetConfig(), listed, added))
                return i;
            other = other < 0 ? i : other;
        } else if (elsewhere < 0 && listed.Material() == added.Material() &&
                   !(IsAtItsPosition(dbs, added) && IsAtItsPosition(dbs, listed))) {
            elsewhere = i;
        }
    }
    return other < 0 ? elsewhere : other;
}

// Prices from the price lists have a country.
static bool HasTypedPrice(const TOrderLine& line)
{
    return !line.values.Get(currencyKey).isEmpty() && line.values.Get(priceCountryKey).isEmpty();
}

// Whether the line has what users can fill in, and a typed price, as the added pieces do
static bool HasSamePieces(const TArvConfig& config, const TOrderLine& line, const TOrderLine& added)
{
    const auto isSame = [&](const QString& key) { return line.values.Get(key) == added.values.Get(key); };
    const auto isSamePrice = [&](const QString& key) {
        const bool isOfList = key.startsWith(PREISE + u'.') && key != priceCountryKey;
        const std::optional<double> price = TryTextToFloatWithDot(added.values.Get(key));
        return !isOfList || isSame(key) || (price && price == TryTextToFloatWithDot(line.values.Get(key)));
    };
    return HaveSameRemarks(config, line, added) &&
           (!HasTypedPrice(added) || std::ranges::all_of(added.values.Names(), isSamePrice));
}

TLineChange ChangeThatAdds(TArvDbs& dbs, const QString& language, const TOrderList& order,
                           const TOrderLine& added, bool isAsked)
{
    const qsizetype index = FindListed(dbs, language, order, added);
    if (index < 0)
        return {{}, added};
    TOrderLine listed = order.lines[index];
    if (!isAsked) {
        const auto same = std::ranges::find_if(order.lines, [&](const TOrderLine& line) {
            return line.IsSamePart(listed) && HasSamePieces(dbs.GetConfig(), line, added);
        });
        if (same == order.lines.end())
            return {.before = {}, .after = added, .isOwnLine = true};
        listed = *same;
    }
    TLineChange change = {listed, listed};
    // The user may look at prices of another country by now. Theirs count, but not in another currency.
    const bool isSameCurrency = HaveSameCurrency(added, change.before);
    TakePrice(dbs, TCataloguePrices(dbs.GetConfig()),
              isSameCurrency ? added : MakeLineOfToday(dbs, language, change.before, added.Material()),
              change.after);
    TakeVersion(added, change.after);
    change.after.SetQuantity(change.before.Quantity() + added.Quantity());
    return change;
}
