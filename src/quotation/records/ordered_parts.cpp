/*
 * Finds out which parts of a copied basket were ordered before, with the first basket or with
 * other copies of it. FindOrderedParts goes back along O_BASEID to that first basket, reads from
 * it how much of a part one complete order takes, and then comes down again through the copies to
 * add up what was ordered. Both passes write into one hash, whose keys KeyOf makes. The items of
 * the copy are then sorted into ordered, left and rest by what the hash says of them.
 */
#include "quotation/records/ordered_parts.h"

#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/records/order.h"

#include <QHash>

namespace {

struct TProgress
{
    double wanted = 0;  // each time that all parts are ordered
    double ordered = 0;
    int orderCount = 0;
};
using TProgressOfParts = QHash<QStringList, TProgress>;

QStringList KeyOf(const TBasketItem& item)  // without versions: the copy may have those of a later catalogue
{
    return {item.GetFieldText(ORDERITEM::OI_KVARI), item.GetFieldText(ORDERITEM::OI_KLFDNR),
            item.GetFieldText(ORDERITEM::OI_MATNR)};
}

// An item without a quantity for the order counts with that of the quote.
double QuantityIn(const TBasketItem& item)
{
    return item.OrderCalc.HasQuantity() ? item.OrderCalc.GetQuantity() : item.QuoteCalc.GetQuantity();
}

// Items with equal keys add up: a part that stands there twice, with 2 and 3, is wanted 5 times.
// In a quoted basket the quote's quantity counts and refused items are left out, while undecided
// ones stay in.
TProgressOfParts ReadWanted(const TOrder& first)
{
    const bool wasQuoted = first.WasQuoted();
    TProgressOfParts parts;
    for (int i = 0; i < first.Basket.Count(); ++i) {
        const TBasketItem& item = first.Basket.GetItem(i);
        const bool isRefused = !item.QuoteCalc.IsIncluded() && !item.QuoteCalc.IsUndecided();
        if (!wasQuoted || !isRefused)
            parts[KeyOf(item)].wanted += wasQuoted ? item.QuoteCalc.GetQuantity() : QuantityIn(item);
    }
    return parts;
}

bool HaveOneCustomer(const TOrder& order, const TOrder& other)
{
    // Two baskets without a customer have equal, empty texts and so count as one customer's.
    return order.GetFieldText(ORDERTAB::O_UID) == other.GetFieldText(ORDERTAB::O_UID);
}

std::unique_ptr<TOrder> Load(TArvDbs& quotation, const QString& id)
{
    auto order = std::make_unique<TOrder>();
    order->LoadById(quotation, id);
    return order;
}

// None when it was deleted, or is of another customer, who has got parts of his own.
std::unique_ptr<TOrder> FindOriginal(TArvDbs& quotation, const TOrder& copy)
{
    const QString id = copy.GetFieldText(ORDERTAB::O_BASEID);
    if (id.isEmpty() || !quotation.RecordExists(ORDERTAB, {{ORDERTAB::O_ID, id}}))
        return {};
    auto original = Load(quotation, id);
    return HaveOneCustomer(*original, copy) ? std::move(original) : nullptr;
}

// A quote begins anew, and so does a basket that was copied for another customer.
std::unique_ptr<TOrder> FindFirst(TArvDbs& quotation, const TOrder& copy)
{
    auto first = FindOriginal(quotation, copy);
    while (first && !first->WasQuoted()) {
        auto original = FindOriginal(quotation, *first);
        if (!original)
            break;
        first = std::move(original);
    }
    return first;
}

// Adds what was ordered with this basket and its copies, also what hasn't gone out yet. Returns the numbers
// of these orders.
QStringList AddOrdered(TArvDbs& quotation, const TOrder& order, TProgressOfParts& parts)
{
    QStringList numbers;
    if (order.WasOrdered()) {
        const QString number = order.GetFieldText(ORDERTAB::O_DISPID);
        numbers += order.IsOrderFinal() ? number : WideFormat(TranslateText("!!%s (noch offen)"), {number});
        for (int i = 0; i < order.Basket.Count(); ++i)
            if (const TBasketItem& item = order.Basket.GetItem(i); item.OrderCalc.IsIncluded()) {
                TProgress& part = parts[KeyOf(item)];
                part.ordered += QuantityIn(item);
                ++part.orderCount;
            }
    }
    // A copy that was quoted or has another customer is skipped together with its own copies,
    // because the way down to those leads through this call.
    for (const TArvRecord& row : quotation.ReadRecords(ORDERTAB, {{ORDERTAB::O_BASEID, order.GetId()}}))
        if (const auto copy = Load(quotation, row.GetValue(ORDERTAB::O_ID));
            HaveOneCustomer(*copy, order) && !copy->WasQuoted())
            numbers += AddOrdered(quotation, *copy, parts);
    return numbers;
}

// How many times all parts would have been ordered by now, had none been left out
int CountRounds(const TProgressOfParts& parts)
{
    // With 2 wanted, 4 ordered in two items make 2 rounds, but 4 in a single item make 1: a larger
    // quantity is no repetition. The part with the most rounds decides for the whole basket.
    int rounds = 1;
    for (const TProgress& part : parts)
        if (part.wanted > 0)
            rounds = std::max(rounds, std::min(part.orderCount, int(part.ordered / part.wanted)));
    return rounds;
}

}  // namespace

QString TOrderedParts::Describe() const
{
    // The items in left don't count, so the text stays empty when they are all there is.
    const qsizetype count = ordered.size() + rest.size();
    if (count == 0)
        return {};
    const QString numbers = orders.join(", ");
    return HasRest() ? WideFormat(TranslateText(
                                      "!!Teile, die schon ganz oder teilweise mit %s bestellt wurden: %d."),
                                  {numbers, count})
                     : WideFormat(TranslateText("!!Alle Teile wurden schon mit %s bestellt."), {numbers});
}

TOrderedParts FindOrderedParts(TArvDbs& quotation, const TOrder& copy)
{
    const auto first = copy.WasQuoted() ? nullptr : FindFirst(quotation, copy);
    if (!first)
        return {};
    TProgressOfParts progress = ReadWanted(*first);
    TOrderedParts parts = {
        .orders = AddOrdered(quotation, *first, progress), .ordered = {}, .left = {}, .rest = {}};
    // Needs the sums that AddOrdered has just put into the hash.
    const int rounds = CountRounds(progress);
    for (int i = 0; i < copy.Basket.Count(); ++i) {
        const TBasketItem& item = copy.Basket.GetItem(i);
        const TProgress part = progress.value(KeyOf(item));
        // With 10 wanted and one round, 4 ordered leave 6, which go to rest; 0 ordered leave the
        // full 10, so the item goes to left; 10 ordered leave 0. Had another part been ordered
        // twice, there would be two rounds, and 10 ordered would leave 10 again.
        const double rest = rounds * part.wanted - part.ordered;
        const bool isIncluded = item.OrderCalc.IsIncluded();
        const bool isNew = part.wanted == 0 && part.ordered == 0;  // the copy has got it since
        if (isNew ? isIncluded : rest > 0 && rest >= part.wanted)
            parts.left += i;
        else if (rest > 0)
            parts.rest[i] = rest;
        else if (isIncluded)
            parts.ordered += i;
    }
    // One order that took everything gives 1 <= 1, and the result is empty. Two orders that shared
    // the parts give 2 > 1, and the result is kept although nothing is left over.
    const bool hadEachOrderAll = parts.orders.size() <= rounds;
    return parts.HasRest() || !hadEachOrderAll ? parts : TOrderedParts();
}
