// TOrderPricing: takes the prices of a basket from the catalogue, in the currency of the quote and with
// discounts.
#pragma once

#include "configuration/prices.h"
#include "quotation/pricing/selection_lists.h"
#include "quotation/records/order.h"

enum class TPackagePriceType : quint8  // what the catalogue's prices mean
{
    ptSingle,  // a piece
    ptPackage
};

TPackagePriceType PackagePriceTypeFromText(const QString& text);  // ptSingle, unless the text names the other

// It changes the order in memory only. Windows that edit an order call, in this turn:
//     const double oldFactor = order.GetFactor();
//     pricing.ApplyCurrencies(order);
//     pricing.CalculatePrices(TOrderMode::Quote, order, oldFactor);
//     order.CalculateItems(TOrderMode::Quote);
class TOrderPricing
{
public:
    TOrderPricing(TArvDbs& catalogue, const TArvConfig& quotation);

    TLandCodeRecs DealerCountries;  // in whose currencies quotes are made
    TLookupFields LookupFields;
    QStringList Languages;

    bool HasBaseCurrency() const;  // without one, nothing has a price

    // Currencies, factor and the tax of the quote. A currency that was chosen for the quote stays.
    void ApplyCurrencies(TOrder& order) const;
    // Prices, pack sizes and discounts. Prices that the user has typed are converted from the previous
    // factor. The catalogue is asked for all items at once.
    void CalculatePrices(TOrderMode mode, TOrder& order, double previousFactor) const;

private:
    TArvDbs& m_catalogue;
    const TArvConfig& m_quotation;
};
