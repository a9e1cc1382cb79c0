/*
 * Reads the charges that new quotes start with and brings their tax into line with the dealer's
 * country. The country and the charges are stored in the quotation settings, and its tax is looked
 * up in the currencies read from both configurations.
 */
#include "quotation/pricing/default_charges.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "imports/prices/quotation_currencies.h"
#include "quotation/quotation_keys.h"

std::optional<double> ReadTaxOfDealer(const TArvConfig& catalogue, const TArvConfig& quotation)
{
    return ReadQuoteCurrencies(catalogue, quotation).GetTaxOfCountry(quotation.Read(keys::DealerCountry));
}

TAdditionalCharges ReadDefaultCharges(const TArvConfig& catalogue, const TArvConfig& quotation)
{
    TAdditionalCharges charges;
    charges.LoadFromConfig(quotation, keys::DefaultCharges);
    // Without a tax for the country, the charges stay as they were stored.
    if (const std::optional<double> tax = ReadTaxOfDealer(catalogue, quotation)) {
        charges.MarkTaxOfCountry(*tax);
        charges.SetTaxOfCountry(*tax);
    }
    return charges;
}

void NoteTaxOfDefaultCharges(const TArvConfig& catalogue, TArvConfig& quotation)
{
    TAdditionalCharges stored;
    stored.LoadFromConfig(quotation, keys::DefaultCharges);
    // Writes just when marking or setting the tax has changed something, so a repeated call leaves
    // the settings alone.
    if (const TAdditionalCharges charges = ReadDefaultCharges(catalogue, quotation); charges != stored)
        charges.SaveToConfig(quotation, keys::DefaultCharges);
}
