/*
 * Brings the parts of a basket up to the catalogue of today without overwriting what users have
 * typed. RenewParts chooses the work by what is closed: nothing for a closed order, just the
 * order's numbers for a closed quote, else versions and then details. RenewDetails looks the parts
 * up again after RenewVersions has changed the basket. RenewShownPrices is a separate entry for
 * one price field, with rows that the caller supplies.
 */
#include "quotation/pricing/renewed_parts.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "orders/order_fields.h"
#include "quotation/pricing/basket_columns.h"
#include "quotation/pricing/item_rows.h"
#include "sql/many_keys.h"

namespace {

// In the basket or in a wizard
bool IsTyped(const TArvConfig& config, const QString& key)
{
    // One editable column among the three sets is enough, since they share the item's values. A
    // key that no set contains counts as not typed.
    const auto isEditable = [&](const TStuecklistenFelder& columns) {
        const TStuecklistenFeld* column = columns.FindByValueKey(key);
        return column && column->isEditable;
    };
    return isEditable(ReadOrderFields(config)) ||
           isEditable(ReadStoredBasketFields(config, TOrderMode::Quote)) ||
           isEditable(ReadStoredBasketFields(config, TOrderMode::Order));
}

// Where the basket has the new version as well, the old one stays: the two would be taken for each other.
void RenewVersions(TArvDbs& catalogue, TOrder& quote)
{
    if (IsTyped(catalogue.GetConfig(), JoinTableField(MAT, MAT::M_VER)))
        return;
    // The result runs parallel to the basket: parts[i] belongs to item i. The loop changes
    // versions but neither adds nor removes items, so the indexes stay valid.
    const std::vector<TMaterialKey> parts = FindPartsOf(quote, catalogue);
    for (int i = 0; i < quote.Basket.Count(); ++i)
        if (TBasketItem& item = quote.Basket.GetItem(i);
            quote.Basket.Find(item.GetPosition(), parts[size_t(i)]) < 0)
            item.SetFieldText(ORDERITEM::OI_MVER, parts[size_t(i)].version);
}

struct TRenewedColumn
{
    TStuecklistenFeld field;
    bool isTyped;
    // Users fill it in where the catalogue leaves it empty. Names and order numbers follow the catalogue all
    // the same, or an order would go out with those of an earlier edition.
    bool mayBeFilledIn;

    bool IsOfUser(const TBasketItem& item) const
    {
        const QString key = field.GetValueKey();
        // For a typed column it is enough that the item has the field. A column that may be filled
        // in belongs to the user just while its text isn't empty.
        return isTyped ? item.HasFieldValue(key) : mayBeFilledIn && !item.GetFieldValue(key).isEmpty();
    }
};

// What an item keeps as details. The prices of the lists have rules of their own.
TStuecklistenFelder ReadDetailFields(const TArvConfig& config, const TArvConfig& quotation)
{
    TStuecklistenFelder all = ReadOrderFields(config);
    all.AddMissing(ReadCatalogueColumns(config, quotation));
    // Name and order number are renewed even if no column shows them.
    TStuecklistenFelder always;
    always.Add({.key = partNameKey});
    always.Add({.key = orderNumberKey});
    all.AddMissing(always);
    TStuecklistenFelder fields;
    // A field that even a new, empty item has is part of the item itself and not a detail, so it
    // is left out.
    for (const TStuecklistenFeld& field : all)
        if (field.GetTableName() != PREISE && !TBasketItem().HasFieldValue(field.GetValueKey()))
            fields.Add(field);
    return fields;
}

void RenewDetails(TArvDbs& catalogue, const TArvConfig& quotation, TOrder& quote)
{
    const TArvConfig& config = catalogue.GetConfig();
    const QString language = config.GetDatabaseLanguage();
    const TStuecklistenFelder fields = ReadDetailFields(config, quotation);
    // Columns, fields and the values read below share one order, and an index into one serves for
    // the others.
    std::vector<TRenewedColumn> columns;
    for (const TStuecklistenFeld& field : fields) {
        const bool namesPart = field.key == partNameKey || field.key == orderNumberKey;
        columns.push_back(
            {field, IsTyped(config, field.GetValueKey()), !namesPart && NeedsValue(config, field)});
    }
    QList<TOrderLine> lines;
    for (const TMaterialKey& part : FindPartsOf(quote, catalogue)) {
        // The size before the append is the index of the item that this part belongs to.
        lines += TOrderLine{.position = quote.Basket.GetItem(int(lines.size())).GetPosition()};
        lines.last().SetMaterial(part);
    }
    ReadLinesAhead(catalogue, language, lines, fields);
    for (int i = 0; i < quote.Basket.Count(); ++i) {
        TBasketItem& item = quote.Basket.GetItem(i);
        const QStringList values =
            FindOrderPositions(catalogue, language, lines[i].position, fields, lines[i].Material());
        const bool isAtItsPosition = IsAtItsPosition(catalogue, lines[i]);
        for (size_t column = 0; column < columns.size(); ++column) {
            const TStuecklistenFeld& field = columns[column].field;
            // Such a value describes the place in the catalogue rather than the part. If the part
            // is no longer found there, the item keeps what it had.
            const bool isOfPosition = field.GetTableName() == KATALOG && !field.isUsageField;
            const QString& value = values[qsizetype(column)];
            // An empty value doesn't erase an older one, so an item keeps its last known text when
            // the catalogue has none.
            if (!value.isEmpty() && (isAtItsPosition || !isOfPosition) && !columns[column].IsOfUser(item))
                item.SetFieldValue(field.GetValueKey(), value);
        }
    }
}

// The quote keeps those that the customer has read.
void RenewNumbersOfOrder(TArvDbs& catalogue, TOrder& order)
{
    if (IsTyped(catalogue.GetConfig(), orderNumberKey))
        return;
    const TTableField field = SplitTableField(orderNumberKey);
    const TItemRows rows(catalogue, order, {field});
    for (int i = 0; i < order.Basket.Count(); ++i) {
        // Writes to the order's calculation data alone, which leaves the quote's number as it is.
        // A number that is missing or unchanged isn't set as the order's own.
        TBasketItemCalcData& item = order.Basket.GetItem(i).OrderCalc;
        if (const QString number = rows.GetValue(i, field);
            !number.isEmpty() && number != item.GetOrderNumber())
            item.SetOwnOrderNumber(number);
    }
}

}  // namespace

void RenewParts(TArvDbs& catalogue, const TArvConfig& quotation, TOrder& order)
{
    if (order.IsOrderFinal())  // its quote has the same parts
        return;
    const TKeepRows keep(catalogue);
    // A closed quote keeps its versions and details, so the two steps below must not be reached.
    if (order.IsQuoteFinal())
        return RenewNumbersOfOrder(catalogue, order);
    RenewVersions(catalogue, order);
    RenewDetails(catalogue, quotation, order);
}

void RenewShownPrices(TOrder& order, const TItemRows& rows, const TArvConfig& config,
                      const TTableField& field)
{
    const QString key = JoinTableField(field.table, field.field);
    if (IsTyped(config, key))
        return;
    // Catalogue prices are in the base currency, whatever currency the quote is in. For a price of
    // 12.50 with base EUR, the item gets "12.50" and "EUR" even in a quote in CHF.
    const QString base = order.GetFieldText(ORDERTAB::O_BASEWKZ);
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItem& item = order.Basket.GetItem(i);
        const QString price = rows.GetValue(i, field);
        // The text may carry a currency, which has to go before it can be compared as a number.
        // Without a price in the catalogue, the item keeps its earlier price together with the
        // currency of that time.
        if (TextToFloatWithDot(StripCurrency(price, config)) == 0)
            continue;
        item.SetDetail(key, price);
        item.SetDetail(currencyKey, base);
    }
}
