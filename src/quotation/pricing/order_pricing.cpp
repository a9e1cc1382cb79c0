#include "quotation/pricing/order_pricing.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "imports/prices/quotation_currencies.h"
#include "orders/order_fields.h"
#include "quotation/pricing/discounts.h"
#include "quotation/pricing/item_rows.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/pricing/renewed_parts.h"
#include "quotation/quotation_keys.h"
#include "sql/many_keys.h"

#include <algorithm>
#include <cmath>

TPackagePriceType PackagePriceTypeFromText(const QString& text)
{
    return text == "ptPackage" ? TPackagePriceType::ptPackage : TPackagePriceType::ptSingle;
}

namespace {

// In the base currency of the order, as the basket shows it in that of the user. 0 where nobody knows the
// rate.
double ListedPrice(const TArvConfig& config, const TOrder& order, const TTableField& field,
                   const QString& stored)
{
    const std::optional<qint64> amount = PriceTextToCurrency(StripCurrency(stored, config));
    const auto settings =
        config.GetDataBaseDescription()->GetPriceSettings(JoinTableField(field.table, field.field));
    const QString country = order.GetFieldText(ORDERTAB::O_BASELKZ);
    return double(ConvertStoredPrice(amount.value_or(0), country, settings, config).value_or(0)) / 1e4;
}

// The catalogue's price is in cents here, and the other one of piece and package follows from it, so that 30
// pieces at 50.74 make 1522.20.
void SetPrices(TBasketItemCalcData& item, double price, TPackagePriceType type)
{
    const double packSize = std::max(double(item.GetPackSize()), 1.0);
    const double inCents = RoundToCents(price);
    const bool isOfPackage = type == TPackagePriceType::ptPackage;
    item.SetItemPrice(isOfPackage ? inCents / packSize : inCents);
    item.SetPackagePrice(isOfPackage ? inCents : inCents * packSize);
}

// Whether the price of a piece or that of a package was typed or listed. It stays when the pack gets another
// size, and the other one follows from it.
TPackagePriceType TypeOfPrice(const TBasketItemCalcData& item, TPackagePriceType listed)
{
    if (!item.HasUserPrice())
        return listed;
    const double piece = item.GetItemPrice();
    const bool looksLikePackage = piece != RoundToCents(piece) || RoundToCents(piece * item.GetPackSize()) !=
                                                                      RoundToCents(item.GetPackagePrice());
    return item.IsPackagePriceTyped().value_or(looksLikePackage) ? TPackagePriceType::ptPackage
                                                                 : TPackagePriceType::ptSingle;
}

void MultiplyPrice(TBasketItemCalcData& item, double factor, TPackagePriceType type)
{
    const bool isOfPackage = type == TPackagePriceType::ptPackage;
    SetPrices(item, (isOfPackage ? item.GetPackagePrice() : item.GetItemPrice()) * factor, type);
}

void ConvertPrice(TBasketItemCalcData& item, const TPriceCurrency& currency, const TPriceCurrency& previous,
                  TPackagePriceType type)
{
    if (currency.code == previous.code)
        return MultiplyPrice(item, 1, type);
    const TPriceCurrency typed = item.RestoreTypedPrice(previous);
    double factor = currency.factor / typed.factor;
    if (typed.code == currency.code || std::abs(factor - 1) < 1e-5) {  // rates are rounded
        factor = 1;
        item.SetUserPrice(item.HasUserPrice());  // in its own currency again, where no later rate moves it
    }
    MultiplyPrice(item, factor, type);
}

TPriceCurrency CurrencyOf(const TOrder& order) { return {order.GetFactor(), order.GetCurrency()}; }

// That the parts of the quote have so far; none when there is no part, or when all were typed. New parts
// still have 0.
std::optional<double> FindTax(const TOrder& quote)
{
    std::optional<double> tax;
    for (int i = 0; i < quote.Basket.Count() && tax.value_or(0) == 0; ++i)
        if (const TBasketItemCalcData& item = quote.Basket.GetItem(i).QuoteCalc;
            !item.IsUndecided() && !item.HasUserTax())
            tax = item.GetItemTax();
    return tax;
}

// The customer of a closed quote pays for whole packages of the size from then.
void OrderWhatIsPaid(TBasketItem& item)
{
    const TBasketItemCalcData& quoted = item.QuoteCalc;
    if (item.OrderCalc.GetPackSize() != quoted.GetPackSize() &&
        item.OrderCalc.GetEnteredQuantity() == quoted.GetEnteredQuantity())
        item.OrderCalc.SetEnteredQuantity(quoted.GetQuantity());
}

// A part may leave the price list between quote and order. Its last price is still in the quote, also where
// the dealer has typed another one for his customer.
void TakePricesOfQuote(TOrder& order)
{
    const bool isDiscounted =
        order.GetCalculationRules(TOrderMode::Quote).discountType == TDiscountType::dtcItemPrice;
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItemCalcData& ordered = order.Basket.GetItem(i).OrderCalc;
        if (ordered.HasUserPrice() || ordered.GetItemPrice() != 0)
            continue;
        TBasketItem listed;
        listed.AssignFrom(order.Basket.GetItem(i));
        TBasketItemCalcData& quoted = listed.QuoteCalc;
        double factor = isDiscounted ? 1 / (1 + quoted.GetDiscount() / 100) : 1;
        if (quoted.HasUserPrice()) {
            const std::optional<double> factorBefore = quoted.EndUserPrice();
            if (!factorBefore)
                continue;
            factor *= order.GetFactor() / *factorBefore;
        }
        if (quoted.GetItemPrice() == 0)
            continue;
        ordered.SetPackSize(quoted.GetPackSize());
        ordered.SetItemPrice(quoted.GetItemPrice() * factor);
        ordered.SetPackagePrice(quoted.GetPackagePrice() * factor);
    }
}

// Which the basket got with the part: that may be in another catalogue, or have left this one.
double PriceInBasket(const TArvConfig& config, const TOrder& order, const TBasketItem& item,
                     const TTableField& field)
{
    return item.GetDetail(currencyKey) == order.GetFieldText(ORDERTAB::O_BASEWKZ)
               ? ListedPrice(config, order, field, item.GetDetail(JoinTableField(field.table, field.field)))
               : 0;
}

}  // namespace

TOrderPricing::TOrderPricing(TArvDbs& catalogue, const TArvConfig& quotation)
    : DealerCountries(ReadQuoteCurrencies(catalogue.GetConfig(), quotation)),
      LookupFields(ReadLookupFields(catalogue.GetConfig(), quotation)),
      Languages(catalogue.GetConfig().GetViewerLanguages()),
      m_catalogue(catalogue),
      m_quotation(quotation)
{}

// An edition may no longer offer the field that was chosen.
QString TOrderPricing::GetPriceField(TOrderMode mode) const
{
    const QStringList offered = ReadPriceFields(m_catalogue.GetConfig(), mode);
    const QString chosen = m_quotation.Read(keys::KeysOf(mode).priceField);
    return chosen.isEmpty() || (!offered.isEmpty() && !offered.contains(chosen)) ? offered.value(0) : chosen;
}

TPackagePriceType TOrderPricing::GetListedType(TOrderMode mode) const
{
    return PackagePriceTypeFromText(m_catalogue.GetConfig().Read(keys::KeysOf(mode).packagePriceType));
}

// Only the table of prices has prices: a field of another table counts as 0.
bool TOrderPricing::HasPrices(TOrderMode mode) const
{
    return SplitTableField(GetPriceField(mode)).table == PREISE;
}

bool TOrderPricing::CanPrice(const TOrder& order, TOrderMode mode) const
{
    if (!m_quotation.Read(keys::QuotationCurrency).isEmpty() &&
        !m_quotation.Read(keys::QuotationCountry).isEmpty())
        return true;
    return mode == TOrderMode::Order &&
           (!order.GetFieldText(ORDERTAB::O_BASEWKZ).isEmpty() || !HasPrices(mode));
}

QList<int> TOrderPricing::FindDelisted(const TOrder& order, TOrderMode mode) const
{
    if (!HasPrices(mode))
        return {};
    const TTableField priceField = SplitTableField(GetPriceField(mode));
    const TItemRows rows(m_catalogue, order, {priceField});
    QList<int> items;
    for (int i = 0; i < order.Basket.Count(); ++i)
        if (const TBasketItemCalcData& item = order.Basket.GetItem(i).Calc(mode);
            item.IsIncluded() && !item.HasUserPrice() && item.GetItemPrice() != 0 &&
            ListedPrice(m_catalogue.GetConfig(), order, priceField, rows.GetValue(i, priceField)) == 0)
            items += i;
    return items;
}

void TOrderPricing::Reprice(TOrder& order, TOrderMode mode) const
{
    const TKeepRows keep(m_catalogue);
    const bool wasPriced = !order.GetFieldText(ORDERTAB::O_BASEWKZ).isEmpty();
    const bool isOfQuote = mode == TOrderMode::Quote || !wasPriced;
    if (isOfQuote && !order.IsOrderFinal())
        ApplyCurrencies(order);
    if (isOfQuote)
        ApplyTax(order);
    RenewParts(m_catalogue, m_quotation, order);
    if (mode == TOrderMode::Order && GetPriceField(TOrderMode::Quote) == GetPriceField(mode))
        TakePricesOfQuote(order);
    CalculatePrices(mode, order, CurrencyOf(order));
}

bool TOrderPricing::ResetPrice(TOrder& order, int index, TOrderMode mode) const
{
    TBasketItemCalcData& item = order.Basket.GetItem(index).Calc(mode);
    const bool wasTyped = item.HasUserPrice();
    const double typed = item.GetItemPrice();
    const std::optional<double> factorBefore = item.EndUserPrice();
    if (factorBefore)
        MultiplyPrice(item, order.GetFactor() / *factorBefore, GetListedType(mode));
    item.SetUserDiscount(false);
    Reprice(order, mode);
    return !wasTyped || factorBefore || item.GetItemPrice() != typed;
}

void TOrderPricing::ChangeCurrency(TOrder& quote, const QString& currency, const QString& country) const
{
    const TPriceCurrency previous = CurrencyOf(quote);
    quote.SetFieldText(ORDERTAB::O_USEWKZ, currency);
    quote.SetFieldText(ORDERTAB::O_USELKZ, country);
    ApplyCurrencies(quote);
    ApplyTax(quote);
    CalculatePrices(TOrderMode::Quote, quote, previous);
}

void TOrderPricing::AddNewItems(TOrder& order, TOrderMode mode) const
{
    if (mode == TOrderMode::Order && !order.IsQuoteFinal())
        AddNewItems(order, TOrderMode::Quote);
    if (!order.NeedsPrices(mode) || !CanPrice(order, mode))
        return;
    TOrder priced;
    priced.CopyFrom(order);
    priced.IncludeNewItems(mode);
    const bool wasPriced = order.WasPriced(mode);
    if (wasPriced && mode == TOrderMode::Quote) {  // its factor and tax stay, as with the other parts
        ApplyTax(priced);
        if (const std::optional<double> tax = FindTax(order))
            for (int i = 0; i < order.Basket.Count(); ++i)
                if (order.Basket.GetItem(i).QuoteCalc.IsUndecided())
                    priced.Basket.GetItem(i).QuoteCalc.SetItemTax(*tax);
        CalculatePrices(mode, priced, CurrencyOf(priced));
    } else {
        Reprice(priced, mode);
    }
    if (!wasPriced)
        return order.CopyFrom(priced);
    for (int i = 0; i < order.Basket.Count(); ++i)
        if (TBasketItem& item = order.Basket.GetItem(i); item.Calc(mode).IsUndecided())
            item.AssignFrom(priced.Basket.GetItem(i));
}

// When the dealer has deleted the currency of the quote, its last factor counts. That is from the base
// currency of its time, so another one needs a rate between the two.
std::optional<double> TOrderPricing::FindFactor(const TOrder& order, const QString& base) const
{
    const TCurrencyRec* dealer = DealerCountries.FindByCode(order.GetCountry());
    const QString currency = order.GetCurrency();
    if (currency == base)
        return 1;
    if (dealer && dealer->wkz == currency && dealer->rate > 0)
        return dealer->rate;
    const QString baseBefore = order.GetFieldText(ORDERTAB::O_BASEWKZ);
    if (baseBefore.isEmpty() || baseBefore == base)
        return order.GetFactor();
    const double rateOfBefore = FindKnownRate(DealerCountries, base, baseBefore);
    return rateOfBefore > 0 ? std::optional(order.GetFactor() * rateOfBefore) : std::nullopt;
}

double TOrderPricing::GetFactorOfSettings(const TOrder& order) const
{
    const QString base = m_quotation.Read(keys::QuotationCurrency);
    const std::optional<double> factor =
        order.GetFieldText(ORDERTAB::O_BASEWKZ) == base ? std::nullopt : FindFactor(order, base);
    return factor.value_or(order.GetFactor());
}

// A currency that was chosen for the quote stays.
void TOrderPricing::ApplyCurrencies(TOrder& order) const
{
    const QString baseCurrency = m_quotation.Read(keys::QuotationCurrency);
    const QString baseCountry = m_quotation.Read(keys::QuotationCountry);
    // The dealer has no default before he has been in the price configuration, or when prices have brought
    // that country another currency.
    const TCurrencyRec* own = DealerCountries.FindByCode(m_quotation.Read(keys::DealerCountry));
    const bool hasOwn = own && own->wkz == m_quotation.Read(keys::DealerCurrency);
    const QString currency = order.GetCurrency();
    const QString country = order.GetCountry();
    order.SetFieldText(ORDERTAB::O_USEWKZ, !currency.isEmpty() ? currency : hasOwn ? own->wkz : baseCurrency);
    order.SetFieldText(ORDERTAB::O_USELKZ, !country.isEmpty() ? country : hasOwn ? own->land : baseCountry);

    if (const std::optional<double> factor = FindFactor(order, baseCurrency)) {
        const double ratio = *factor / order.GetFactor();
        const bool hasOtherBase = order.GetFieldText(ORDERTAB::O_BASEWKZ) != baseCurrency;
        for (int i = 0; hasOtherBase && i < order.Basket.Count(); ++i)
            for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
                order.Basket.GetItem(i).Calc(mode).ChangeBaseCurrency(ratio);
        order.SetFieldText(ORDERTAB::O_BASEWKZ, baseCurrency);
        order.SetFieldText(ORDERTAB::O_BASELKZ, baseCountry);
        order.SetNumber(ORDERTAB::O_FACTOR, *factor);
    }
}

double TOrderPricing::GetTax(const TOrder& quote) const
{
    return DealerCountries.GetTaxOfCountry(quote.GetCountry()).value_or(FindTax(quote).value_or(0));
}

// Without the country, taxes stay, and a new part has that of the others.
void TOrderPricing::ApplyTax(TOrder& order) const
{
    const bool hasCountry = DealerCountries.FindByCode(order.GetCountry());
    const double tax = GetTax(order);
    if (!order.IsQuoteFinal()) {
        order.Charges.MarkTaxOfCountry(FindTax(order).value_or(tax));
        if (hasCountry)
            order.Charges.SetTaxOfCountry(tax);
    }
    for (int i = 0; i < order.Basket.Count(); ++i)
        if (TBasketItemCalcData& item = order.Basket.GetItem(i).QuoteCalc;
            !item.HasUserTax() && (hasCountry || item.GetItemTax() == 0))
            item.SetItemTax(tax);
}

// The catalogue is asked for all items at once.
void TOrderPricing::CalculatePrices(TOrderMode mode, TOrder& order, const TPriceCurrency& previous) const
{
    const TArvConfig& config = m_catalogue.GetConfig();
    const keys::TOrderModeKeys& settings = keys::KeysOf(mode);
    const bool isQuote = mode == TOrderMode::Quote;
    order.SetFlag(isQuote ? ORDERTAB::O_QQUANTR : ORDERTAB::O_OQUANTR,
                  config.Read(settings.roundsToPackages));
    order.SetFieldText(isQuote ? ORDERTAB::O_QDTYPCAL : ORDERTAB::O_ORTYPCAL,
                       DiscountTypeCalcToText(DiscountTypeCalcFromText(config.Read(settings.discountType))));

    const TTableField priceField = SplitTableField(GetPriceField(mode));
    const TTableField packSizeField = SplitTableField(config.Read(settings.packSizeField));
    const TTableField categoryField = SplitTableField(config.Read(settings.categoryField));
    const TPackagePriceType priceType = GetListedType(mode);
    const TRabattsatzRecs discounts = ReadDiscounts(config, m_quotation, settings.discounts);

    const TItemRows rows(m_catalogue, order, {priceField, packSizeField, categoryField});
    const bool isInItemPrice = order.GetCalculationRules(mode).discountType == TDiscountType::dtcItemPrice;
    const bool hasPrices = HasPrices(mode);
    const TPriceCurrency currency = CurrencyOf(order);
    const double factor = currency.factor;
    const double factorOfLimits = GetFactorOfSettings(order);
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItemCalcData& item = order.Basket.GetItem(i).Calc(mode);
        const std::optional<QString> category = rows.TakeCategory(i, categoryField, item);
        const TRabattsatzRec* rate =
            category ? discounts.FindRate(*category, order.GetDetail(order_details::DiscountGroup)) : nullptr;
        if (category && !item.HasUserDiscount())
            item.SetDiscount(rate ? rate->Percent : 0);
        if (category && !item.HasUserLimit())
            item.SetLimit(rate && discounts.UseLimit ? RoundToCents(rate->Limit * factorOfLimits) : 0);
        else
            item.SetLimit(item.GetLimit() * factor / previous.factor);
        double price = hasPrices ? ListedPrice(config, order, priceField, rows.GetValue(i, priceField)) : 0;
        if (hasPrices && !rows.HasRow(i, PREISE) && item.GetItemPrice() == 0)
            price = PriceInBasket(config, order, order.Basket.GetItem(i), priceField);
        const TPackagePriceType keptType = TypeOfPrice(item, priceType);  // by the pack size from before
        // A part that has left the price list keeps its price, and the pack size that this belongs to.
        const bool isDelisted = price == 0 && item.GetItemPrice() != 0;
        if (!isDelisted)
            item.SetPackSize(rows.GetValue(i, packSizeField).toLongLong());
        if (!isQuote && order.IsQuoteFinal() && !order.WasOrdered())
            OrderWhatIsPaid(order.Basket.GetItem(i));
        if (isDelisted || item.HasUserPrice()) {
            ConvertPrice(item, currency, previous, keptType);
            continue;
        }
        SetPrices(item, price * factor * (isInItemPrice ? 1 + item.GetDiscount() / 100 : 1), priceType);
    }
    order.CalculateItems(mode);
    if (!order.IsBasketLocked())
        RenewShownPrices(order, rows, config, priceField);
    if (isQuote && order.WasOrdered() && !order.IsOrderFinal())
        CalculatePrices(TOrderMode::Order, order, previous);
}
