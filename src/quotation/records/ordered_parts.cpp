#include "quotation/records/ordered_parts.h"

#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/records/order.h"

#include <QSet>

namespace {

using TPartKeys = QSet<QStringList>;
using TQuantities = QHash<QStringList, double>;

QStringList KeyOf(const TBasketItem& item)  // without versions: the copy may have those of a later catalogue
{
    return {item.GetFieldText(ORDERITEM::OI_KVARI), item.GetFieldText(ORDERITEM::OI_KLFDNR),
            item.GetFieldText(ORDERITEM::OI_MATNR)};
}

double QuantityIn(const TBasketItem& item)
{
    return item.OrderCalc.HasQuantity() ? item.OrderCalc.GetQuantity() : item.QuoteCalc.GetQuantity();
}

TQuantities OrderedIn(const TOrder& order)
{
    TQuantities parts;
    for (int i = 0; order.IsOrderFinal() && i < order.Basket.Count(); ++i)
        if (const TBasketItem& item = order.Basket.GetItem(i); item.OrderCalc.IsIncluded())
            parts[KeyOf(item)] += QuantityIn(item);
    return parts;
}

TPartKeys RefusedIn(const TOrder& order)  // by the customer
{
    TPartKeys parts;
    for (int i = 0; order.WasQuoted() && i < order.Basket.Count(); ++i)
        if (const TBasketItem& item = order.Basket.GetItem(i);
            !item.QuoteCalc.IsIncluded() && !item.QuoteCalc.IsUndecided())
            parts += KeyOf(item);
    return parts;
}

std::unique_ptr<TOrder> FindOriginal(TArvDbs& quotation, const TOrder& copy)
{
    const QString id = copy.GetFieldText(ORDERTAB::O_BASEID);
    if (id.isEmpty() || !quotation.RecordExists(ORDERTAB, {{ORDERTAB::O_ID, id}}))
        return {};
    auto original = std::make_unique<TOrder>();
    original->LoadById(quotation, id);
    return original;
}

}  // namespace

QString TOrderedParts::Describe() const
{
    const qsizetype count = ordered.size() + rest.size();
    return count == 0
               ? QString()
               : WideFormat(TranslateText("!!Teile, die schon mit %s bestellt wurden: %d."), {order, count});
}

TOrderedParts FindOrderedParts(TArvDbs& quotation, const TOrder& copy)
{
    auto original = FindOriginal(quotation, copy);
    if (!original || !original->IsOrderFinal() || copy.IsQuoteFinal() ||
        original->GetFieldText(ORDERTAB::O_UID) != copy.GetFieldText(ORDERTAB::O_UID))
        return {};
    TOrderedParts parts = {
        .order = original->GetFieldText(ORDERTAB::O_DISPID), .ordered = {}, .left = {}, .rest = {}};
    const TQuantities ordered = OrderedIn(*original);
    // The copy of an order that had no quote has only the ordered parts ticked. Of the others, those are left
    // that no customer has refused, and that weren't ordered with an earlier original.
    TPartKeys settled = RefusedIn(copy);
    for (; original; original = FindOriginal(quotation, *original)) {
        settled.unite(RefusedIn(*original));
        for (const auto& [key, quantity] : OrderedIn(*original).asKeyValueRange())
            settled += key;
    }
    for (int i = 0; i < copy.Basket.Count(); ++i) {
        const QStringList key = KeyOf(copy.Basket.GetItem(i));
        const bool isTicked = copy.Basket.GetItem(i).OrderCalc.IsIncluded();
        const double rest = QuantityIn(copy.Basket.GetItem(i)) - ordered.value(key);
        if (isTicked && ordered.contains(key) && rest > 0)
            parts.rest[i] = rest;
        else if (isTicked && ordered.contains(key))
            parts.ordered += i;
        else if (isTicked || !settled.contains(key))
            parts.left += i;
    }
    return parts.left.isEmpty() && parts.rest.isEmpty() ? TOrderedParts() : parts;
}
