/*
 * Turns the values of basket items, amounts, rates and captions into the text that people read.
 * GetItemText is the centre: it takes a "TABLE.FIELD" key, answers the special cases first, then
 * lets the key predicates sort the rest into prices, numbers and plain text. GetReadableItemText
 * hands that result on to the catalogue's own formatting. Nothing is cached: FormatPriceValue,
 * FormatPriceCaption and FormatPriceLabel read the currency settings on each call.
 */
#include "quotation/pricing/price_texts.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/prices.h"
#include "fields/vis_object.h"
#include "foundation/text/numbers.h"
#include "frame/arv_form.h"
#include "orders/order_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/order.h"

#include <cmath>

// Member pointers name the fields, so one list covers the columns of both the quote and the order.
// A key of another table fails even when its field has the same name.
static bool IsItemField(const QString& key, std::initializer_list<QString TOrderItemFields::*> wanted)
{
    const TTableField name = SplitTableField(key);
    return name.table == ORDERITEM && std::ranges::any_of(wanted, [&](QString TOrderItemFields::*field) {
               return name.field == FieldsOf(TOrderMode::Quote).*field ||
                      name.field == FieldsOf(TOrderMode::Order).*field;
           });
}

QStringList ReadPriceFields(const TArvConfig& catalogue, TOrderMode mode)
{
    // The fallback needs both lists empty. If quotes name a field and orders none, orders get an
    // empty list here and not P_PREIS.
    const bool namesNone = catalogue.Read(keys::KeysOf(TOrderMode::Quote).priceFields).isEmpty() &&
                           catalogue.Read(keys::KeysOf(TOrderMode::Order).priceFields).isEmpty();
    return namesNone && catalogue.Read(keys::WithPrices)
               ? QStringList(JoinTableField(PREISE, PREISE::P_PREIS))
               : catalogue.Read(keys::KeysOf(mode).priceFields);
}

bool IsOrderItemPriceField(const QString& key)
{
    return IsItemField(key, {&TOrderItemFields::itemPrice, &TOrderItemFields::packagePrice,
                             &TOrderItemFields::limit, &TOrderItemFields::price});
}

bool IsOrderItemNumberField(const QString& key)
{
    return IsItemField(key, {&TOrderItemFields::itemTax, &TOrderItemFields::packSize,
                             &TOrderItemFields::enteredQuantity, &TOrderItemFields::quantity,
                             &TOrderItemFields::packageCount, &TOrderItemFields::discount});
}

bool IsOrderItemDiscountField(const QString& key) { return IsItemField(key, {&TOrderItemFields::discount}); }

QString FormatPriceValue(const IArvConfigNat& catalogue, const QString& currency, double price,
                         bool isHeading, const QLocale& locale)
{
    const QString text = FormatFloatFixed(u'f', 0, 2, RoundToCents(price), locale);
    // The setting and isHeading must differ. With the currency at each price, a value gets it and
    // a heading doesn't; otherwise it is the other way round. So 12.5 becomes "12.50 EUR" or a
    // bare "12.50" in an English locale.
    const bool hasCurrency = !currency.isEmpty() && catalogue.Read(keys::WithPrices) &&
                             catalogue.Read(keys::CurrencyBeforePrice) != isHeading;
    return hasCurrency ? text + u' ' + currency : text;
}

QString FormatAmount(const QString& currency, double amount)
{
    return FormatFloatFixed(u'f', 0, 2, RoundToCents(amount), QLocale()) + u' ' + currency;
}

QString FormatRate(const QString& base, const QString& currency, double rate, int leastDecimals)
{
    return "1 " + base + " = " + FormatDecimals(rate, leastDecimals, mostRateDecimals) + u' ' + currency;
}

QString FormatPriceCaption(const IArvConfigNat& catalogue, const QString& key, const QString& caption,
                           const QString& currency, bool isHeading)
{
    // Mirrors the condition in FormatPriceValue: for the same isHeading, both add the currency or
    // both leave it out. Change them together.
    if (!catalogue.Read(keys::WithPrices) || !IsOrderItemPriceField(key) ||
        catalogue.Read(keys::CurrencyBeforePrice) == isHeading)
        return caption;
    return isHeading ? caption + " (" + currency + u')' : caption + u' ' + currency;
}

QString FormatPriceLabel(const IArvConfigNat& catalogue, const QString& label, const QString& currency)
{
    if (currency.isEmpty() || !catalogue.Read(keys::WithPrices) || catalogue.Read(keys::CurrencyBeforePrice))
        return label;
    // The currency goes in front of a closing colon and the space before it: "Preis:" becomes
    // "Preis (EUR):", and "Prix :" becomes "Prix (EUR) :".
    qsizetype end = label.size() - (label.endsWith(u':') ? 1 : 0);
    while (end > 0 && label[end - 1].isSpace())  // French has a no-break space before the colon
        --end;
    return QString(label).insert(end, " (" + currency + u')');
}

QString FormatItemNumber(double number, const QLocale& locale)
{
    // Rounding first drops the remains of binary arithmetic: 0.30000000000000004 becomes 3000 /
    // 1e4, which is 0.3.
    return FormatQuantity(std::round(number * 1e4) / 1e4, locale);
}

TUnitCheck UnitOfCurrency(const QString& currency)
{
    // The currency is captured by value, since the check outlives this call and its argument.
    return [currency](const QString& unit) {
        return JudgeCurrencySign(unit, currency) == TCurrencySign::Fitting;
    };
}

// With all the decimals that RoundTax keeps
TInplaceEditor MakeTaxEditor(double percent, const std::function<bool(double)>& take)
{
    // The editor starts from the rounded percentage, so it doesn't open with more decimals than it
    // keeps.
    return MakeNumberEditor(RoundTax(percent), take,
                            {.maximum = 100, .keptDecimals = 3, .step = 0.1, .largeStep = 1}, IsPercentSign);
}

QString FormatDiscount(double discount)
{
    // A surcharge is positive and a rebate negative, which brings its own minus: 5 gives "+5", -5
    // gives "-5".
    const QString text = FormatItemNumber(discount);
    return discount > 0 ? QString(u'+' + text) : text;
}

static bool IsDiscountWithoutEffect(const TOrder& order, const TBasketItem& item, const QString& key)
{
    // The key tells the mode, not the view: a window of the order may ask for the quote's
    // discount, which is judged by the quote's rules.
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
        if (key == JoinTableField(ORDERITEM, FieldsOf(mode).discount))
            return !item.Calc(mode).HasDiscount(order.GetCalculationRules(mode));
    return false;
}

static bool HasTextForMissingPrice(const TArvConfig& catalogue, TOrderMode mode)
{
    // The first price field speaks for the whole list. Without one, value(0) gives an empty string
    // instead of reading out of range.
    const QString field = ReadPriceFields(catalogue, mode).value(0);
    return HasTextForZeroPrice(catalogue, catalogue.GetDataBaseDescription()->GetPriceSettings(field));
}

static bool IsOnRequest(const TArvConfig& catalogue, const TBasketItem& item, const QString& key)
{
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
        const TOrderItemFields& fields = FieldsOf(mode);
        // The limit isn't among these, though it counts as a price field elsewhere, so it is
        // formatted as an amount even when the item has no price.
        for (const QString& field : {fields.itemPrice, fields.packagePrice, fields.price})
            if (key == JoinTableField(ORDERITEM, field))
                return item.Calc(mode).LacksPrice() && HasTextForMissingPrice(catalogue, mode);
    }
    return false;
}

QString GetItemText(const TArvConfig& catalogue, const TOrder& order, TOrderMode mode,
                    const TBasketItem& item, const QString& key)
{
    // Order number and quantity come from the calculation data of the requested mode, because an
    // order can differ from its quote in them.
    if (key == JoinTableField(MAT, MAT::M_BESTNR))
        return item.Calc(mode).GetOrderNumber();
    if (key == JoinTableField(KATALOG, KATALOG::K_MENGE))
        return FormatItemNumber(item.Calc(mode).GetQuantity());
    if (IsDiscountWithoutEffect(order, item, key))
        return {};
    // Has to come before the price formatting below, which would print the missing price as an
    // amount.
    if (IsOnRequest(catalogue, item, key))
        return GetCurrentCountryText(catalogue);
    const QString value = item.GetFieldValue(key);
    // The stored text only tells whether there is a tax at all; the number shown is the calculated
    // one. An empty value falls through and stays empty.
    for (const TOrderMode taxed : {TOrderMode::Quote, TOrderMode::Order})
        if (!value.isEmpty() && key == JoinTableField(ORDERITEM, FieldsOf(taxed).itemTax))
            return FormatItemNumber(item.Calc(taxed).GetItemTax());
    if (IsOrderItemPriceField(key))
        return FormatPriceValue(catalogue, order.GetCurrency(), TextToFloatWithDot(value));
    // The plain quantity key has been answered above. This catches longer keys that parse to the
    // same field.
    const bool isNumber =
        IsOrderItemNumberField(key) || ParseFieldKey(key).key == JoinTableField(KATALOG, KATALOG::K_MENGE);
    const std::optional<double> number = isNumber ? TryTextToFloatWithDot(value) : std::nullopt;
    // Text that isn't a number is shown as it was stored.
    if (!number)
        return value;
    return IsOrderItemDiscountField(key) ? FormatDiscount(*number) : FormatItemNumber(*number);
}

QString GetReadableItemText(const TArvForm& form, const TOrder& order, TOrderMode mode,
                            const TBasketItem& item, const TStuecklistenFeld& column)
{
    const QString key = column.GetValueKey();
    const QString text = GetItemText(form.GetConfig(), order, mode, item, key);
    if (form.GetVis().GetFieldTypeByKey(column.key) != TDataType::Price)
        return GetPrintedText(form, column.key, text);
    // A catalogue price needs its currency beside it. That is the item's own detail, written
    // together with the price by RenewShownPrices, and may differ from the currency of the quote.
    TOrderValues values;
    values.Set(key, text);
    values.Set(currencyKey, item.GetDetail(currencyKey));
    return GetOrderValueText(form, {.key = key, .field = column, .caption = {}}, values);
}
