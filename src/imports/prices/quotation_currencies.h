// The quotation system has countries and currencies of its own, which follow those of the price lists.
#pragma once

class QString;
class TArvConfig;
class TLandCodeRecs;

// Of a currency, from the base currency. 0 when nobody has set it: all begin with 1.
double FindKnownRate(const TLandCodeRecs& countries, const QString& base, const QString& currency);

void SyncQuotationCurrencies(TArvConfig& viewer, TArvConfig& quotation);

// Chooses the price list of quotes and orders. The conversions of quotes start from its currency, and default
// charges and the limits of discounts are in it, so they are calculated anew. False when some rates aren't
// known, and must be set by hand.
bool ChooseQuotationPrices(TArvConfig& quotation, const QString& country, const QString& currency);
