#include "imports/prices/quotation_currencies.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "imports/imports_keys.h"

#include <cmath>

static double KnownRate(const TCurrencyRec& entry, const QString& base)
{
    if (entry.wkz == base)
        return 1;
    return entry.rate > 0 && entry.rate != 1 ? entry.rate : 0;
}

double FindKnownRate(const TLandCodeRecs& countries, const QString& base, const QString& currency)
{
    double rate = 0;
    for (int i = 0; !base.isEmpty() && i < countries.Count() && rate == 0; ++i)
        if (countries.GetItem(i)->wkz == currency)
            rate = KnownRate(*countries.GetItem(i), base);
    return rate;
}

static bool ConvertRates(TLandCodeRecs& countries, const QString& before, const QString& now,
                         double rateOfNow)
{
    bool areKnown = true;
    for (int i = 0; i < countries.Count(); ++i) {
        TCurrencyRec& entry = *countries.GetItem(i);
        if (const double rate = entry.wkz == now ? rateOfNow : KnownRate(entry, before); rate > 0)
            entry.SetRate(std::round(rate / rateOfNow * 1e8) / 1e8);  // typed ones have 8 decimals, too
        else
            areKnown = false;
    }
    return areKnown;
}

// The dealer's default charges, and the limits of his discounts
static void ConvertAmounts(TArvConfig& quotation, double rate)
{
    const auto convert = [rate](double amount) { return std::round(amount * rate * 100) / 100; };
    for (const QString& path : quotation.ReadSubKeyPaths("QUOTATION")) {
        const QString key = ChildKey("QUOTATION", path);
        if (key.endsWith("\\Amount"))
            quotation.WriteFloat(key, convert(quotation.ReadFloat(key)));
        if (quotation.FindAttribute(key, "Limit"))
            quotation.WriteAttributeFloat(key, "Limit", convert(quotation.ReadAttributeFloat(key, "Limit")));
    }
}

bool ChooseQuotationPrices(TArvConfig& quotation, const QString& country, const QString& currency)
{
    TUpdateGuard update(quotation);
    const QString before = quotation.Read(keys::QuotationCurrency);
    if (currency != before || country != quotation.Read(keys::QuotationCountry)) {
        quotation.Write(keys::DealerCountry, country);  // that of new quotes
        quotation.Write(keys::DealerCurrency, currency);
    }
    quotation.Write(keys::QuotationCountry, country);
    quotation.Write(keys::QuotationCurrency, currency);
    bool areKnown = true;
    if (currency != before) {
        TLandCodeRecs countries;
        countries.LoadFromConfig(quotation, keys::QuotationDealerCountries);
        const double rate = FindKnownRate(countries, before, currency);
        areKnown = rate > 0 && ConvertRates(countries, before, currency, rate);
        if (rate > 0) {
            countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
            ConvertAmounts(quotation, rate);
        }
    }
    update.Commit();
    return areKnown;
}

// The price list of quotes and orders stays the same, in the currency that it has now. Until the user has
// chosen one there is none: any other would give them wrong prices without a word.
static void FollowCurrency(TArvConfig& quotation, const TLandCodeRecs& countries)
{
    const QString selected = quotation.Read(keys::QuotationCountry);
    if (const TCurrencyRec* entry = countries.FindByCode(selected))
        ChooseQuotationPrices(quotation, selected, entry->wkz);
}

static double RateOfCurrency(const TLandCodeRecs& countries, const QString& currency)
{
    for (int i = 0; i < countries.Count(); ++i)
        if (countries.GetItem(i)->wkz == currency)
            return countries.GetItem(i)->rate;
    return 1;
}

// Quotes for a country may be in another currency than its price list, if the dealer wants that.
static void TakeCurrencies(TLandCodeRecs& countries, const TLandCodeRecs& ofPriceLists,
                           const TLandCodeRecs& ofViewer)
{
    for (int i = 0; i < ofViewer.Count(); ++i) {
        const TCurrencyRec& list = *ofViewer.GetItem(i);
        TCurrencyRec* present = countries.GetItem(countries.IndexOfCode(list.land));
        const TCurrencyRec* before = ofPriceLists.FindByCode(list.land);
        if (present && before && present->wkz != before->wkz)
            continue;
        if (!present) {  // also its tax and its names
            countries.Add(list);
            continue;
        }
        if (present->wkz != list.wkz)
            present->rate = RateOfCurrency(countries, list.wkz);
        present->wkz = list.wkz;
    }
}

void SyncQuotationCurrencies(TArvConfig& viewer, TArvConfig& quotation)
{
    TLandCodeRecs ofViewer;
    ofViewer.LoadFromConfig(viewer, landCodesKey);
    QStringList countries;
    QStringList currencies;
    for (int i = 0; i < ofViewer.Count(); ++i) {
        countries += ofViewer.GetItem(i)->land;
        currencies += ofViewer.GetItem(i)->wkz;
    }
    countries.removeDuplicates();
    currencies.removeDuplicates();

    TUpdateGuard quotationUpdate(quotation);
    TLandCodeRecs ofPriceLists;
    ofPriceLists.LoadFromConfig(quotation, keys::QuotationCountries);
    for (const QString& key : {keys::QuotationCountries, keys::QuotationDealerCountries}) {
        TLandCodeRecs merged;
        merged.LoadFromConfig(quotation, key);
        TakeCurrencies(merged, ofPriceLists, ofViewer);
        merged.SaveToConfig(quotation, key);
        if (key == keys::QuotationCountries)
            FollowCurrency(quotation, merged);
    }
    quotationUpdate.Commit();

    TUpdateGuard viewerUpdate(viewer);
    SetAvailableCurrencies(viewer, currencies);
    viewer.Write(keys::PriceCountries, countries);
    viewerUpdate.Commit();
}
