// The quotation system has countries and currencies of its own, which follow those of the price lists.
#pragma once

class QString;
class TArvConfig;

void SyncQuotationCurrencies(TArvConfig& viewer, TArvConfig& quotation);

// Chooses the price list of quotes and orders. The conversions of quotes start from its currency, and default
// charges and the limits of discounts are in it, so they are calculated anew. False when some rates aren't
// known, and must be set by hand.
bool ChooseQuotationPrices(TArvConfig& quotation, const QString& country, const QString& currency);
