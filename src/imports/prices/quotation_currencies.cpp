#include "imports/prices/quotation_currencies.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"

#include <cmath>

TLandCodeRecs ReadCurrencies(const TArvConfig& viewer, const TArvConfig& quotation, const QString& key)
{
    const bool hasOwn = !viewer.IsHostMode() && quotation.KeyExists(key);
    TLandCodeRecs countries;
    countries.LoadFromConfig(hasOwn ? quotation : viewer, hasOwn ? key : landCodesKey);
    return countries;
}

// Without an entry for the default, quotes would have no tax.
TLandCodeRecs ReadQuoteCurrencies(const TArvConfig& viewer, const TArvConfig& quotation)
{
    TLandCodeRecs countries = ReadCurrencies(viewer, quotation, keys::QuotationDealerCountries);
    const TLandCodeRecs ofPrices = ReadCurrencies(viewer, quotation, keys::QuotationCountries);
    const TCurrencyRec* base = ofPrices.FindByCode(quotation.Read(keys::QuotationCountry));
    if (base && !countries.Contains(base->land))
        countries.Add(*base);
    return countries;
}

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

static void ConvertRates(TLandCodeRecs& countries, const QString& before, const QString& now,
                         double rateOfNow)
{
    for (int i = 0; i < countries.Count(); ++i) {
        TCurrencyRec& entry = *countries.GetItem(i);
        if (const double rate = entry.wkz == now ? rateOfNow : KnownRate(entry, before); rate > 0)
            entry.SetRate(std::round(rate / rateOfNow * 1e8) / 1e8);  // typed ones have 8 decimals, too
    }
}

// The dealer's default charges, and the limits of his discounts. They aren't rounded: once their former
// currency is chosen again, they are what they were.
static void ConvertAmounts(TArvConfig& quotation, double rate)
{
    for (const QString& path : quotation.ReadSubKeyPaths("QUOTATION")) {
        const QString key = ChildKey("QUOTATION", path);
        if (key.endsWith("\\Amount"))
            quotation.WriteFloat(key, quotation.ReadFloat(key) * rate);
        if (quotation.FindAttribute(key, "Limit"))
            quotation.WriteAttributeFloat(key, "Limit", quotation.ReadAttributeFloat(key, "Limit") * rate);
    }
}

// False when the rate isn't known. Before the first price list, there is nothing to convert.
static bool ConvertQuotation(TArvConfig& quotation, const QString& before, const QString& now)
{
    TLandCodeRecs countries;
    countries.LoadFromConfig(quotation, keys::QuotationDealerCountries);
    const double rate = FindKnownRate(countries, before, now);
    if (rate > 0) {
        ConvertRates(countries, before, now, rate);
        countries.SaveToConfig(quotation, keys::QuotationDealerCountries);
        ConvertAmounts(quotation, rate);
    }
    return rate > 0 || before.isEmpty();
}

static bool AreRatesKnown(const TLandCodeRecs& countries, const QString& base)
{
    for (int i = 0; i < countries.Count(); ++i)
        if (KnownRate(*countries.GetItem(i), base) == 0)
            return false;
    return true;
}

QStringList ChooseQuotationPrices(const TArvConfig& viewer, TArvConfig& quotation, const QString& country,
                                  const QString& currency)
{
    const QString before = quotation.Read(keys::QuotationCurrency);
    if (currency == before && country == quotation.Read(keys::QuotationCountry))
        return {};
    TUpdateGuard update(quotation);
    quotation.Write(keys::QuotationCountry, country);
    quotation.Write(keys::QuotationCurrency, currency);
    quotation.Write(keys::DealerCountry, country);  // that of new quotes
    quotation.Write(keys::DealerCurrency, currency);
    const bool hasOtherCurrency = currency != before;
    const bool isConverted = hasOtherCurrency && ConvertQuotation(quotation, before, currency);
    const TLandCodeRecs countries = ReadQuoteCurrencies(viewer, quotation);
    QStringList news = {
        TranslateText("!!Es wurde die Grundeinstellungen in der Preiskonfiguration geändert.")};
    if (hasOtherCurrency && !(isConverted && AreRatesKnown(countries, currency)))
        news += TranslateText("!!Bitte legen Sie die Währungsumrechnungen im Angebotssystem neu fest");
    if (countries.GetTaxOfCountry(country).value_or(0) == 0)
        news += WideFormat(TranslateText("!!Für %s ist dort noch kein Steuersatz festgelegt. Neue Angebote "
                                         "haben keine Steuer."),
                           {country});
    update.Commit();
    return news;
}

// The price list of quotes and orders stays the same, in the currency that it has now. Until the user has
// chosen one there is none: any other would give them wrong prices without a word. Another catalogue, whose
// quotes lie in the same database, may have prices in another currency all the time.
static QStringList FollowCurrency(const TArvConfig& viewer, TArvConfig& quotation,
                                  const TLandCodeRecs& before, const TLandCodeRecs& now)
{
    const QString country = quotation.Read(keys::QuotationCountry);
    const TCurrencyRec* former = before.FindByCode(country);
    const bool wasOfCatalogue = former && former->wkz == quotation.Read(keys::QuotationCurrency);
    return wasOfCatalogue
               ? ChooseQuotationPrices(viewer, quotation, country, now.GetCurrencyOfCountry(country))
               : QStringList();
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

QStringList SyncQuotationCurrencies(const TArvConfig& viewer, TArvConfig& quotation,
                                    const TLandCodeRecs& before)
{
    TLandCodeRecs ofViewer;
    ofViewer.LoadFromConfig(viewer, landCodesKey);
    TUpdateGuard update(quotation);
    TLandCodeRecs ofPriceLists;
    ofPriceLists.LoadFromConfig(quotation, keys::QuotationCountries);
    QStringList news;
    for (const QString& key : {keys::QuotationCountries, keys::QuotationDealerCountries}) {
        TLandCodeRecs merged;
        merged.LoadFromConfig(quotation, key);
        TakeCurrencies(merged, ofPriceLists, ofViewer);
        merged.SaveToConfig(quotation, key);
        if (key == keys::QuotationCountries)
            news = FollowCurrency(viewer, quotation, before, ofViewer);
    }
    update.Commit();
    return news;
}
