/*
 * Turns rows of the order table into the printable list of baskets, quotes and orders, and keeps
 * and applies the filter that picks them. The filter lives in attributes below keys::ReportFilter,
 * and Matches tests a single row without loading its order. For the table, MakeOrderReport sorts
 * the chosen rows, loads them in bulk, has new parts priced, and only then works out the sums.
 * Bulk loading leaves out the details of the items, so an order that needs them is read again in
 * full.
 */
#include "quotation/reports/order_report.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "foundation/text/dates.h"
#include "foundation/text/encodings.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/pricing/order_pricing.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/order.h"
#include "quotation/records/stored_order.h"
#include "sql/many_keys.h"

#include <QSet>

namespace {

QString FilterKey(const QString& part) { return ChildKey(keys::ReportFilter, part); }

constexpr int ordersInQuery = 100;

// A tax such as 14.975 has no room in its field, and stands in the details of the item as well.
bool MayTaxBeCut(const TOrder& order)
{
    // A text that fills five characters may have lost its end: 14.975 would stand there as 14.97.
    // A tax such as 19 is shorter and surely whole. A full-length tax that wasn't cut only costs
    // one more load.
    constexpr int room = 5;
    for (int i = 0; i < order.Basket.Count(); ++i)
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
            if (order.Basket.GetItem(i).GetFieldText(FieldsOf(mode).itemTax).size() >= room)
                return true;
    return false;
}

// Reads the orders with what their sums need: items, charges and the way of rounding. A hundred take one
// query, but for those that need the details of their items.
std::vector<std::unique_ptr<TOrder>> ReadOrders(TArvDbs& dbs, const TArvRecords& rows)
{
    // Both blobs are read for the whole table at once and looked up by id below, instead of with a
    // query for each order.
    const auto charges = dbs.ReadBlobs(ORDERTAB, {}, ORDERTAB::O_ID, ORDERTAB::O_ADDITION);
    const auto details = dbs.ReadBlobs(ORDERTAB, {}, ORDERTAB::O_ID, ORDERTAB::O_DETAILS);
    std::vector<std::unique_ptr<TOrder>> orders;
    // The pointers stay valid while the vector grows, because it moves the unique_ptrs and not the
    // orders.
    QHash<QString, TOrder*> byId;
    for (const TArvRecord& row : rows) {
        TOrder& order = *orders.emplace_back(std::make_unique<TOrder>());
        order.LoadKeysAndRecord(dbs, row);
        order.Charges.FromText(detailSeparator, Utf16ToWide(charges.value(order.GetId())));
        order.Details.FromText(detailSeparator, Utf16ToWide(details.value(order.GetId())));
        byId.insert(order.GetId(), &order);
    }
    const QStringList ids = byId.keys();
    // With 250 orders this makes three queries, for 100, 100 and 50 ids; mid stops at the end of
    // the list by itself.
    for (qsizetype first = 0; first < ids.size(); first += ordersInQuery) {
        TSqlSelect items;
        items.mainTable = ORDERITEM;
        items.where = EqualsAnyOf({ORDERITEM, ORDERITEM::OI_OID}, ids.mid(first, ordersInQuery));
        for (const TArvRecord& item : TArvDbs::ReadRows(dbs.OpenSelect(items)))
            if (TOrder* order = byId.value(item.GetValue(ORDERITEM::OI_OID)))
                order->Basket.AddStored(dbs, {{item, {}}});
    }
    // This has to follow the loop above, as the taxes can be judged only when the items are in
    // their baskets. LoadById then replaces the quick load by the full one, with details.
    for (const auto& order : orders)
        if (MayTaxBeCut(*order))
            order->LoadById(dbs, order->GetId());
    return orders;
}

// Parts that were added since the quote or order was last open get their prices there, or when it is printed.
void AddNewItems(const TOrderPricing& pricing, TArvDbs& quotation, TOrder& order)
{
    // A closed quote or order keeps the prices it was closed with, and one that was never priced
    // isn't priced for the sake of a report.
    const auto lacksPrices = [&order](TOrderMode mode, bool isClosed) {
        return !isClosed && order.WasPriced(mode) && order.NeedsPrices(mode);
    };
    // The order goes before the quote: when both lack prices, the pricing is called for the order
    // mode only.
    const bool isOrder = lacksPrices(TOrderMode::Order, order.IsOrderFinal());
    if (!isOrder && !lacksPrices(TOrderMode::Quote, order.IsQuoteFinal()))
        return;
    // The pricing gets the fully loaded order, since ReadOrders may have left out the item
    // details. Orders that need no prices have returned above and are spared this load.
    order.LoadById(quotation, order.GetId());
    pricing.AddNewItems(order, isOrder ? TOrderMode::Order : TOrderMode::Quote);
}

// The names of the customers by their ids. A customer without a name is known by his company.
QHash<QString, QString> ReadCustomerNames(TArvDbs& dbs)
{
    QHash<QString, QString> names;
    for (const TArvRecord& user : dbs.ReadAllRecords(USERTAB)) {
        const QString name = user.GetValue(USERTAB::U_NAME);
        names.insert(user.GetValue(USERTAB::U_ID), name.isEmpty() ? user.GetValue(USERTAB::U_COMPANY) : name);
    }
    return names;
}

QString DateText(const QDateTime& time)
{
    const QLocale locale;
    return time.isValid() ? locale.toString(time.date(), LocalDateFormat(locale)) : QString("-");
}

}  // namespace

TReportFilter TReportFilter::Load(const TArvConfig& catalogue)
{
    const auto isActive = [&](const QString& part) {
        return catalogue.ReadAttributeBool(FilterKey(part), "Active");
    };
    // Save writes -1 when no state is chosen. That, and any other number outside the enum, becomes
    // nullopt here, so the cast below sees only real states.
    const int state = catalogue.ReadAttributeInt(FilterKey("Status"), "Id", -1);
    const bool isState = state >= int(TReportState::Open) && state <= int(TReportState::ClosedOrder);
    return {.hasPeriod = isActive("Time"),
            .from = catalogue.ReadAttributeDate(FilterKey("Time"), "Von"),
            .to = catalogue.ReadAttributeDate(FilterKey("Time"), "Bis"),
            .hasCustomer = isActive("Customer"),
            .customer = catalogue.ReadAttribute(FilterKey("Customer"), "Id"),
            .hasState = isActive("Status"),
            .state = isState ? std::optional(TReportState(state)) : std::nullopt,
            .hasCreator = isActive("CreateUser"),
            .creator = catalogue.ReadAttribute(FilterKey("CreateUser"), "Name")};
}

void TReportFilter::Save(TArvConfig& catalogue) const
{
    TUpdateGuard update(catalogue);
    catalogue.WriteAttributeBool(FilterKey("Time"), "Active", hasPeriod);
    catalogue.WriteAttributeDate(FilterKey("Time"), "Von", from);
    catalogue.WriteAttributeDate(FilterKey("Time"), "Bis", to);
    catalogue.WriteAttributeBool(FilterKey("Customer"), "Active", hasCustomer);
    catalogue.WriteAttribute(FilterKey("Customer"), "Id", customer);
    catalogue.WriteAttributeBool(FilterKey("Status"), "Active", hasState);
    catalogue.WriteAttributeInt(FilterKey("Status"), "Id", state ? int(*state) : -1);
    catalogue.WriteAttributeBool(FilterKey("CreateUser"), "Active", hasCreator);
    catalogue.WriteAttribute(FilterKey("CreateUser"), "Name", creator);
    update.Commit();
}

static bool HasState(const TArvRecord& order, TReportState state)
{
    // An order counts as closed as soon as its closing time is filled. The states overlap: a
    // basket with both times set is found as ClosedQuote and as ClosedOrder, while Open needs both
    // to be empty.
    const bool isQuoteClosed = !order.GetValue(ORDERTAB::O_QFTIME).isEmpty();
    const bool isOrderClosed = !order.GetValue(ORDERTAB::O_OFTIME).isEmpty();
    switch (state) {
    case TReportState::Open:
        return !isQuoteClosed && !isOrderClosed;
    case TReportState::ClosedQuote:
        return isQuoteClosed;
    case TReportState::ClosedOrder:
        return isOrderClosed;
    }
    return false;
}

bool TReportFilter::Matches(const TArvRecord& order) const
{
    // Both ends belong to the period, so from and to on the same day give the baskets of that day.
    // A basket without a readable creation time fails whenever a period is set.
    if (hasPeriod) {
        const QDate created = DateTimeFromCompactIso(order.GetValue(ORDERTAB::O_CTIME)).date();
        if (!created.isValid() || created < from || created > to)
            return false;
    }
    // A state condition that is switched on without a chosen state lets every state pass. An empty
    // customer, on the other hand, is compared like any id and finds the baskets without one.
    return (!hasCustomer || order.GetValue(ORDERTAB::O_UID) == customer) &&
           (!hasState || !state || HasState(order, *state)) &&
           (!hasCreator || WideCompareText(order.GetValue(ORDERTAB::O_CUSER), creator) == 0);
}

TOrderReport MakeOrderReport(TArvDbs& catalogueDbs, TArvDbs& quotation, TArvRecords orders)
{
    const TArvConfig& catalogue = catalogueDbs.GetConfig();
    // Natural sorting puts number 9 before number 10. The rows were passed by value, so the
    // caller's list keeps its order. ReadOrders keeps the sequence of the rows.
    orders.SortByKinds({{ORDERTAB::O_DISPID, TSortKind::Natural}});
    const auto loaded = ReadOrders(quotation, orders);
    const TOrderPricing pricing(catalogueDbs, quotation.GetConfig());
    // The prices must be there before the currencies and sums are read below.
    for (const auto& order : loaded)
        AddNewItems(pricing, quotation, *order);
    const QHash<QString, QString> customers = ReadCustomerNames(quotation);
    const QString baseCurrency = quotation.GetConfig().Read(keys::QuotationCurrency);
    // An order that names no currency is in that of the quotation, so it doesn't count as a second
    // currency beside orders that name the same one.
    const auto currencyOf = [&](const TOrder& order) {
        return order.GetCurrency().isEmpty() ? baseCurrency : order.GetCurrency();
    };
    QSet<QString> currencies;
    for (const auto& order : loaded)
        currencies += currencyOf(*order);
    // False for an empty list too, so sumCaption never takes the first element of an empty set.
    const bool hasOneCurrency = currencies.size() == 1;

    TOrderReport report;
    for (const auto& order : loaded) {
        const QString currency = currencyOf(*order);
        const auto amount = [&](double sum) {
            return hasOneCurrency ? FormatPriceValue(catalogue, currency, sum) : FormatAmount(currency, sum);
        };
        // A basket that was never quoted shows 0 in both quote columns. The total of the order is
        // taken in any case.
        const double netOfQuote = order->WasQuoted() ? order->NetSum(TOrderMode::Quote) : 0;
        const double totalOfQuote = order->WasQuoted() ? order->Total(TOrderMode::Quote) : 0;
        // The cells must keep the sequence of the captions and alignments below: six columns of
        // text, then three of amounts.
        report.table.AddRow({order->GetFieldText(ORDERTAB::O_DISPID), order->GetFieldText(ORDERTAB::O_CUSER),
                             customers.value(order->GetFieldText(ORDERTAB::O_UID)),
                             DateText(order->GetTime(ORDERTAB::O_QFTIME)),
                             DateText(order->GetTime(ORDERTAB::O_OFTIME)),
                             order->GetFieldText(ORDERTAB::O_COMMENT), amount(netOfQuote),
                             amount(totalOfQuote), amount(order->Total(TOrderMode::Order))});
    }

    const auto sumCaption = [&](const QString& caption) {
        return hasOneCurrency ? FormatPriceLabel(catalogue, caption, *currencies.begin()) : caption;
    };
    const QString sum = TranslateText("!!Summe") + u' ';
    report.captions = {TranslateText("!!Id"),
                       TranslateText("!!User"),
                       TranslateText("!!Kunde"),
                       TranslateText("!!Angebot vom"),
                       TranslateText("!!Bestellung vom"),
                       TranslateText("!!Kommentar"),
                       sumCaption(TranslateText("!!Zw.Summe")),
                       sumCaption(sum + TranslateText("!!Angebot")),
                       sumCaption(sum + TranslateText("!!Bestellung"))};
    report.headerAlignments = QList<TMixedStringAlign>(6, TMixedStringAlign::Start) +
                              QList<TMixedStringAlign>(3, TMixedStringAlign::Centre);
    report.cellAlignments = QList<TMixedStringAlign>(6, TMixedStringAlign::Start) +
                            QList<TMixedStringAlign>(3, TMixedStringAlign::End);
    return report;
}
