#include "updates/price_lists.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "foundation/system/user_prompts.h"

#include <map>

namespace {

using TPriceLists = std::map<QString, QString>;  // currencies by country

TPriceLists ReadToldLists(TArvDbs& catalogue)
{
    TPriceLists lists;
    for (const TArvRecord& row : catalogue.ReadAllRecords(KEYVALUE))
        if (const QString key = row.GetValue(KEYVALUE::KV_KEY); key.startsWith(keys::PriceLists))
            lists[key.mid(keys::PriceLists.size())] = row.GetValue(KEYVALUE::KV_VALUE);
    return lists;
}

// A catalogue that runs from its disc has prices of the user's own.
bool HasCommonLists(TArvDbs& catalogue)
{
    const TArvConfig& config = catalogue.GetConfig();
    return !config.CdStart && config.GetDataVersion() >= firstWith::KeyValues &&
           catalogue.TableExists(KEYVALUE);
}

}  // namespace

void FollowPriceLists(TArvDbs& catalogue)
{
    if (!HasCommonLists(catalogue))
        return;
    TArvConfig& config = catalogue.GetConfig();
    TLandCodeRecs lists;
    lists.LoadFromConfig(config, landCodesKey);
    QStringList countries = config.Read(keys::PriceCountries);
    QStringList currencies = config.Read(keys::Currencies);
    TUpdateGuard update(config);
    bool isChanged = false;
    for (const auto& [country, currency] : ReadToldLists(catalogue)) {
        if (lists.GetCurrencyOfCountry(country) == currency && countries.contains(country))
            continue;
        lists.SetCurrency(country, currency);
        countries += country;
        currencies += currency;
        isChanged = true;
    }
    if (!isChanged)
        return;
    countries.removeDuplicates();
    currencies.removeDuplicates();
    lists.SaveToConfig(config, landCodesKey);
    config.Write(keys::PriceCountries, countries);
    SetAvailableCurrencies(config, currencies);
    update.Commit();
    if (HasCountryOtherCurrency(config))
        TUserPrompts::Current().Tell("!!Ihre Preise gibt es jetzt in einer anderen Währung. Bitte wählen Sie "
                                     "diese unter „Anzeige von Preisen“.",
                                     TPromptKind::Information);
}
