#include "quotation/pricing/price_texts.h"

#include "configuration/config_keys.h"
#include "foundation/text/numbers.h"
#include "quotation/records/order.h"

#include <cmath>

bool IsOrderItemPriceField(const QString& key)
{
    const TTableField name = SplitTableField(key);
    const auto isPrice = [&](const TOrderItemFields& fields) {
        return name.field == fields.itemPrice || name.field == fields.packagePrice ||
               name.field == fields.limit || name.field == fields.price;
    };
    return name.table == ORDERITEM &&
           (isPrice(FieldsOf(TOrderMode::Quote)) || isPrice(FieldsOf(TOrderMode::Order)));
}

QString FormatPriceValue(const IArvConfigNat& catalogue, const QString& currency, double price,
                         bool isHeading, const QLocale& locale)
{
    const QString text = FormatFloatFixed(u'f', 0, 2, RoundToCents(price), locale);
    const bool hasCurrency = !currency.isEmpty() && catalogue.Read(keys::WithPrices) &&
                             catalogue.Read(keys::CurrencyBeforePrice) != isHeading;
    return hasCurrency ? text + u' ' + currency : text;
}

QString FormatPriceCaption(const IArvConfigNat& catalogue, const QString& key, const QString& caption,
                           const QString& currency, bool isHeading)
{
    if (!catalogue.Read(keys::WithPrices) || !IsOrderItemPriceField(key) ||
        catalogue.Read(keys::CurrencyBeforePrice) == isHeading)
        return caption;
    return isHeading ? caption + " (" + currency + u')' : caption + u' ' + currency;
}

QString FormatPriceLabel(const IArvConfigNat& catalogue, const QString& label, const QString& currency)
{
    if (currency.isEmpty() || !catalogue.Read(keys::WithPrices) || catalogue.Read(keys::CurrencyBeforePrice))
        return label;
    qsizetype end = label.size() - (label.endsWith(u':') ? 1 : 0);
    while (end > 0 && label[end - 1].isSpace())  // French has a no-break space before the colon
        --end;
    return QString(label).insert(end, " (" + currency + u')');
}

static bool IsDiscountWithoutEffect(const TOrder& order, const TBasketItem& item, const QString& key)
{
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
        if (key == JoinTableField(ORDERITEM, FieldsOf(mode).discount))
            return !item.Calc(mode).HasDiscount(order.GetCalculationRules(mode));
    return false;
}

QString GetItemText(const IArvConfigNat& catalogue, const TOrder& order, const TBasketItem& item,
                    const TFieldKey& key)
{
    if (IsDiscountWithoutEffect(order, item, key.key))
        return {};
    const QString value = item.GetFieldValue(key.key, key.isFlagged);
    return IsOrderItemPriceField(key.key)
               ? FormatPriceValue(catalogue, order.GetCurrency(), TextToFloatWithDot(value))
               : value;
}
