// What new quotes may cost beside their items. Charges that have the tax of the dealer's country follow it.
#pragma once

#include "quotation/records/additional_charges.h"

class TArvConfig;

std::optional<double> ReadTaxOfDealer(const TArvConfig& catalogue, const TArvConfig& quotation);
TAdditionalCharges ReadDefaultCharges(const TArvConfig& catalogue, const TArvConfig& quotation);
// Notes which charges have the tax of the country. Call it before the country or its tax changes, for charges
// of earlier versions, and afterwards, for taxes that were typed while there was no country.
void NoteTaxOfDefaultCharges(const TArvConfig& catalogue, TArvConfig& quotation);
