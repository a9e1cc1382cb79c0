#include "quotation/pricing/renewed_parts.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/text_keys.h"
#include "orders/catalogue_news.h"
#include "orders/order_fields.h"
#include "quotation/pricing/basket_columns.h"
#include "quotation/pricing/item_rows.h"
#include "sql/many_keys.h"

namespace {

// In the basket or in a wizard
bool IsTyped(const TArvConfig& config, const QString& key)
{
    const auto isEditable = [&](const TStuecklistenFelder& columns) {
        const TStuecklistenFeld* column = columns.FindByValueKey(key);
        return column && column->isEditable;
    };
    return isEditable(ReadOrderFields(config)) ||
           isEditable(ReadStoredBasketFields(config, TOrderMode::Quote)) ||
           isEditable(ReadStoredBasketFields(config, TOrderMode::Order));
}

// The columns that show the name of the part, each in its language
TStuecklistenFelder ReadNameFields(const TArvConfig& config)
{
    TStuecklistenFelder all;
    all.Add({.key = partNameKey});  // which every basket has
    all.AddMissing(ReadOrderFields(config));
    all.AddMissing(ReadStoredBasketFields(config, TOrderMode::Quote));
    all.AddMissing(ReadStoredBasketFields(config, TOrderMode::Order));
    TStuecklistenFelder names;
    for (const TStuecklistenFeld& field : all)
        if (field.key == partNameKey && !field.isUsageField)
            names.Add(field);
    return names;
}

// Where the basket has the new version as well, the old one stays: the two would be taken for each other.
void RenewVersions(TArvDbs& catalogue, TOrder& quote)
{
    if (IsTyped(catalogue.GetConfig(), JoinTableField(MAT, MAT::M_VER)))
        return;
    const std::vector<TMaterialKey> parts = FindPartsOf(quote, catalogue);
    for (int i = 0; i < quote.Basket.Count(); ++i)
        if (TBasketItem& item = quote.Basket.GetItem(i);
            quote.Basket.Find(item.GetPosition(), parts[size_t(i)]) < 0)
            item.SetFieldText(ORDERITEM::OI_MVER, parts[size_t(i)].version);
}

// Gives the items what columns show that the catalogue has got since. Prices have their own rules.
void FillNewColumns(TArvDbs& catalogue, const TArvConfig& quotation, TOrder& order)
{
    const QString language = catalogue.GetConfig().GetDatabaseLanguage();
    TStuecklistenFelder columns = ReadOrderFields(catalogue.GetConfig());
    columns.AddMissing(ReadCatalogueColumns(catalogue.GetConfig(), quotation));
    const auto findNew = [&](const TBasketItem& item) {
        TStuecklistenFelder fields;
        for (const TStuecklistenFeld& column : columns)
            if (column.GetTableName() != PREISE && !item.HasFieldValue(column.GetValueKey()))
                fields.Add(column);
        return fields;
    };
    QList<TOrderLine> incomplete;
    for (int i = 0; i < order.Basket.Count(); ++i)
        if (const TBasketItem& item = order.Basket.GetItem(i); findNew(item).Count() > 0) {
            incomplete += TOrderLine{.position = item.GetPosition()};
            incomplete.last().SetMaterial(item.GetMaterial());
        }
    if (incomplete.isEmpty())
        return;
    const TKeepRows keep(catalogue);
    ReadLinesAhead(catalogue, language, incomplete);
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItem& item = order.Basket.GetItem(i);
        const TStuecklistenFelder fields = findNew(item);
        const QStringList values =
            FindOrderPositions(catalogue, language, item.GetPosition(), fields, item.GetMaterial());
        for (int column = 0; column < values.size(); ++column)
            if (!values[column].isEmpty())
                item.SetFieldValue(fields.GetItem(column).GetValueKey(), values[column]);
    }
}

void RenewNames(TArvDbs& catalogue, TOrder& quote)
{
    const TArvConfig& config = catalogue.GetConfig();
    const TTableField textNumber = {MAT, MAT::M_TEXTNR};
    const TItemRows rows(catalogue, quote, {textNumber});
    for (const TStuecklistenFeld& name : ReadNameFields(config)) {
        const QString key = name.GetValueKey();
        if (IsTyped(config, key))
            continue;
        const QString language = name.language.isEmpty() ? config.GetDatabaseLanguage() : name.language;
        std::vector<TArvKey> keys;
        for (int i = 0; i < quote.Basket.Count(); ++i)
            keys.push_back(
                WithLanguage(KeyOfTexts(config, partNameKey, rows.GetValue(i, textNumber)), language));
        const std::vector<std::optional<TArvRecord>> texts = ReadRecordOfEach(catalogue, SPRACHE, keys);
        for (int i = 0; i < quote.Basket.Count(); ++i)
            if (TBasketItem& item = quote.Basket.GetItem(i);
                texts[size_t(i)] && !item.GetFieldValue(key).isEmpty())
                item.SetFieldValue(key, texts[size_t(i)]->GetValue(SPRACHE::S_BENENN));
    }
}

// Those that the maker keeps outside the price lists
void RenewOwnPrices(TArvDbs& catalogue, TOrder& quote)
{
    const TArvConfig& config = catalogue.GetConfig();
    QStringList keys = TCataloguePrices(config).own;
    keys.removeIf([&](const QString& key) { return IsTyped(config, key); });
    if (keys.isEmpty())
        return;
    QList<TOrderLine> lines;
    for (int i = 0; i < quote.Basket.Count(); ++i) {
        lines += TOrderLine{.position = quote.Basket.GetItem(i).GetPosition()};
        lines.last().SetMaterial(quote.Basket.GetItem(i).GetMaterial());
    }
    RenewPrices(catalogue, config.GetDatabaseLanguage(), lines);
    for (int i = 0; i < quote.Basket.Count(); ++i)
        for (const QString& key : keys)
            if (const QString price = lines[i].values.Get(key); !price.isEmpty())
                quote.Basket.GetItem(i).SetDetail(key, price);
}

}  // namespace

void RenewParts(TArvDbs& catalogue, const TArvConfig& quotation, TOrder& order)
{
    if (order.IsOrderFinal())  // its quote has the same parts
        return;
    const TKeepRows keep(catalogue);
    if (!order.IsQuoteFinal()) {
        RenewVersions(catalogue, order);
        FillNewColumns(catalogue, quotation, order);
        RenewNames(catalogue, order);
        RenewOwnPrices(catalogue, order);
    }
    const TTableField field = {MAT, MAT::M_BESTNR};
    const QString key = JoinTableField(field.table, field.field);
    if (IsTyped(catalogue.GetConfig(), key))
        return;
    const TItemRows rows(catalogue, order, {field});
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItem& item = order.Basket.GetItem(i);
        const QString number = rows.GetValue(i, field);
        const QString former = item.OrderCalc.GetOrderNumber();
        if (number.isEmpty() || former.isEmpty() || number == former)
            continue;
        if (order.IsQuoteFinal())
            item.OrderCalc.SetOwnOrderNumber(number);
        else
            item.SetDetail(key, number);
    }
}

void RenewShownPrices(TOrder& order, const TItemRows& rows, const TArvConfig& config,
                      const TTableField& field)
{
    const QString key = JoinTableField(field.table, field.field);
    if (IsTyped(config, key))
        return;
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItem& item = order.Basket.GetItem(i);
        const QString price = rows.GetValue(i, field);
        if (TextToFloatWithDot(StripCurrency(price, config)) != 0 && item.Details.TryGetValue(key) &&
            item.GetDetail(currencyKey) == order.GetFieldText(ORDERTAB::O_BASEWKZ))
            item.SetDetail(key, price);
    }
}
