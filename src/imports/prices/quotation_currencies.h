// The quotation system has countries and currencies of its own, which follow those of the price lists.
#pragma once

#include <QStringList>

class TArvConfig;
class TLandCodeRecs;

// The dealer's currencies below a key, or the viewer's while he has none
TLandCodeRecs ReadCurrencies(const TArvConfig& viewer, const TArvConfig& quotation, const QString& key);
// Those that quotes are made in, always with the default
TLandCodeRecs ReadQuoteCurrencies(const TArvConfig& viewer, const TArvConfig& quotation);

// Of a currency, from the base currency. 0 when nobody has set it: all begin with 1.
double FindKnownRate(const TLandCodeRecs& countries, const QString& base, const QString& currency);

// Chooses the price list of quotes and orders. The conversions of quotes start from its currency, and default
// charges and the limits of discounts are in it, so they are calculated anew. Returns what the dealer has to
// know, line by line; nothing when they have had this list before.
QStringList ChooseQuotationPrices(const TArvConfig& viewer, TArvConfig& quotation, const QString& country,
                                  const QString& currency);
// Call it when prices have come, with the viewer's countries from before. Returns the same, when the list of
// quotes and orders has another currency now.
QStringList SyncQuotationCurrencies(const TArvConfig& viewer, TArvConfig& quotation,
                                    const TLandCodeRecs& before);
