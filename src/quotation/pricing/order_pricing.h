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

// It changes the order in memory only.
class TOrderPricing
{
public:
    TOrderPricing(TArvDbs& catalogue, const TArvConfig& quotation);

    TLandCodeRecs DealerCountries;  // in whose currencies quotes are made
    TLookupFields LookupFields;
    QStringList Languages;

    bool HasBaseCurrency() const;  // without one, nothing has a price

    // Prices, pack sizes, discounts and sums anew, by today's settings. A quote gets the factor and the tax
    // of its currency too, and takes the order along that was made of it. Charges and typed prices are
    // converted.
    void Reprice(TOrder& order, TOrderMode mode) const;
    // New items go into the quote or order, as they do when its wizard opens, and all of it is priced.
    // Without any, it stays as it is. An order takes its quote along, which is locked when the order is
    // closed.
    void AddNewItems(TOrder& order, TOrderMode mode) const;

private:
    void ApplyCurrencies(TOrder& order) const;
    void CalculatePrices(TOrderMode mode, TOrder& order, double previousFactor) const;

    TArvDbs& m_catalogue;
    const TArvConfig& m_quotation;
};
