// The quotation system has countries and currencies of its own, which follow those of the price lists.
#pragma once

class TArvConfig;

void SyncQuotationCurrencies(TArvConfig& viewer, TArvConfig& quotation);
