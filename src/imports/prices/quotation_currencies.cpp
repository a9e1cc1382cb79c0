#include "imports/prices/quotation_currencies.h"

#include "configuration/config.h"
#include "configuration/prices.h"
#include "imports/imports_keys.h"

static void SelectCountry(TArvConfig& quotation, const TLandCodeRecs& countries,
                          const TLandCodeRecs& ofViewer)
{
    const QString selected = quotation.Read(keys::QuotationCountry);
    if (!selected.isEmpty()) {
        if (const TCurrencyRec* entry = countries.FindByCode(selected))
            quotation.Write(keys::QuotationCurrency, entry->wkz);
        return;
    }
    const TCurrencyRec* first = ofViewer.GetItem(0);
    quotation.Write(keys::QuotationCountry, first ? first->land : QString());
    quotation.Write(keys::QuotationCurrency, first ? first->wkz : QString());
}

// Quotes for a country may be in another currency than its price list, if the dealer wants that.
static void TakeCurrencies(TLandCodeRecs& countries, const TLandCodeRecs& ofPriceLists,
                           const TLandCodeRecs& ofViewer)
{
    for (int i = 0; i < ofViewer.Count(); ++i) {
        const TCurrencyRec& list = *ofViewer.GetItem(i);
        const TCurrencyRec* present = countries.FindByCode(list.land);
        const TCurrencyRec* before = ofPriceLists.FindByCode(list.land);
        if (!present || !before || present->wkz == before->wkz)
            countries.SetCurrency(list.land, list.wkz);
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
            SelectCountry(quotation, merged, ofViewer);
    }
    quotationUpdate.Commit();

    TUpdateGuard viewerUpdate(viewer);
    SetAvailableCurrencies(viewer, currencies);
    viewer.Write(keys::PriceCountries, countries);
    viewerUpdate.Commit();
}
