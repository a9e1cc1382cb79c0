#include "orders/line_changes.h"

#include "configuration/built_in_tables.h"
#include "orders/order_fields.h"

#include <algorithm>

TOrderValues ValuesOfPiece(TOrderValues values)
{
    for (const QString& key : values.Names())
        if (key == quantityKey || key.startsWith(PREISE + u'.'))
            values.Set(key, {});
    return values;
}

TLineChange SplitOtherPieces(const QList<TOrderLine>& lines, const TLineChange& change)
{
    const TOrderValues before = ValuesOfPiece(change.before.values);
    const TOrderValues after = ValuesOfPiece(change.after.values);
    const bool isOther = std::ranges::any_of(
        before.Names(), [&](const QString& key) { return before.Get(key) != after.Get(key); });
    if (change.isTotal || !isOther)
        return change;
    TLineChange split = {.before = {}, .after = change.after, .isOwnLine = true};
    const auto twin = std::ranges::find_if(lines, [&](const TOrderLine& line) {
        return line.IsSamePart(change.after) && ValuesOfPiece(line.values) == after;
    });
    if (twin != lines.end()) {
        split = {.before = *twin, .after = *twin};
        split.after.SetQuantity(change.after.Quantity());
    }
    return split;
}

bool HaveSamePriceList(const TOrderLine& a, const TOrderLine& b)
{
    return std::ranges::all_of(QStringList{currencyKey, priceCountryKey},
                               [&](const QString& key) { return a.values.Get(key) == b.values.Get(key); });
}

TLineChange ForAnotherList(TLineChange change)
{
    if (const double added = change.Added(); added > 0)
        change.after.SetQuantity(added);
    return {{}, change.after};
}
