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

// Prices are written into the order in memory; storing it is the business of the caller.
class TOrderPricing
{
public:
    TOrderPricing(TArvDbs& catalogue, const TArvConfig& quotation);

    TLandCodeRecs DealerCountries;  // in whose currencies quotes are made
    TLookupFields LookupFields;
    QStringList Languages;

    bool HasPrices(TOrderMode mode) const;  // the catalogue, for quotes or orders
    // False while there is no base currency, without which no part has a price. An order keeps the one that
    // it was priced in, and needs none in a catalogue without prices.
    bool CanPrice(const TOrder& order, TOrderMode mode) const;
    // The items that keep an earlier price, since the price list has none for them any more
    QList<int> FindDelisted(const TOrder& order, TOrderMode mode) const;

    // For the dealer's limits and charges, which are in today's base currency. The order may have another
    // one.
    double GetFactorOfSettings(const TOrder& order) const;

    double GetTax(const TOrder& quote) const;  // of its country, or of its parts when that has been deleted

    // Computes prices, pack sizes, discounts and sums anew, by today's settings. A quote gets the factor and
    // the tax of its currency too, and the order that was made of it is repriced with it. Typed prices and
    // taxes stay as they are, the amounts of charges, and a closed order with its currency and factor.
    void Reprice(TOrder& order, TOrderMode mode) const;
    // Reprices the order with one item's price and discount as if none had been typed. A part that has left
    // the price list gets its last price from before; false when that isn't known, and the typed one stays.
    bool ResetPrice(TOrder& order, int index, TOrderMode mode) const;
    // Reprices a quote in another currency, which typed prices are converted into. The amounts of charges
    // stay.
    void ChangeCurrency(TOrder& quote, const QString& currency, const QString& country) const;
    // Puts new items into the quote or order, as its wizard does when it opens, at today's prices. What has
    // been priced stays. For an order, the quote gets them first: closing the order locks the basket.
    void AddNewItems(TOrder& order, TOrderMode mode) const;

private:
    QString GetPriceField(TOrderMode mode) const;  // "TABLE.FIELD"
    TPackagePriceType GetListedType(TOrderMode mode) const;
    std::optional<double> FindFactor(const TOrder& order, const QString& base) const;
    void ApplyCurrencies(TOrder& order) const;
    void ApplyTax(TOrder& order) const;  // of the country that the quote is for
    void CalculatePrices(TOrderMode mode, TOrder& order, const TPriceCurrency& previous) const;

    TArvDbs& m_catalogue;
    const TArvConfig& m_quotation;
};
