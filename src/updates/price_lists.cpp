#include "updates/price_lists.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "foundation/system/user_prompts.h"
#include "imports/prices/price_codes.h"
#include "updates/updates_keys.h"

namespace {

// The currencies of the countries whose prices were installed last
QMap<QString, QStringList> ReadLastCurrencies(TArvDbs& catalogue)
{
    QMap<QString, QStringList> currencies;
    for (const TArvRecord& row : catalogue.ReadAllRecords(KEYVALUE))
        if (const QString key = row.GetValue(KEYVALUE::KV_KEY); key.startsWith(keys::PriceLists))
            currencies[key.mid(keys::PriceLists.size())] = row.GetValue(KEYVALUE::KV_VALUE).split(u' ');
    return currencies;
}

// A currency for each country. One that has changed its currency may still have prices in the old one.
QMap<QString, QString> ReadPriceLists(TArvDbs& catalogue, const TLandCodeRecs& known)
{
    TSqlSelect select;
    select.distinct = true;
    select.mainTable = PREISE;
    select.selectList.AddFields(PREISE, {PREISE::P_IDKEY, PREISE::P_WKZ});
    const QMap<QString, QStringList> last = ReadLastCurrencies(catalogue);
    const QString chosenCountry = GetPriceCountryCode(catalogue.GetConfig());
    const QString chosenCurrency = GetCurrentCurrency(catalogue.GetConfig());
    const auto rank = [&](const QString& country, const QString& currency) {
        const bool isChosen = country == chosenCountry && currency == chosenCurrency;
        const bool isCurrent = last.contains(country) ? last[country].contains(currency)
                                                      : currency == known.GetCurrencyOfCountry(country);
        return 2 * isCurrent + isChosen;
    };
    QMap<QString, QString> lists;
    for (TArvDbsQuery rows = catalogue.GetDataBase().CreateAbfrageSql(select); !rows.Eof(); rows.Next()) {
        const QString country = CountryOfPrice(rows.ReadQueryFieldByIndex(0));
        const QString currency = rows.ReadQueryFieldByIndex(1);
        if (!lists.contains(country) || rank(country, currency) > rank(country, lists[country]))
            lists[country] = currency;
    }
    return lists;
}

// Changes with the installation of the catalogue, and whenever somebody installs prices.
QStringList StateOfPrices(TArvDbs& catalogue)
{
    const auto last = catalogue.ReadRecord(KEYVALUE, {{KEYVALUE::KV_KEY, keys::LastPriceUpdate}});
    return {GetInstallationTime(catalogue), last ? last->GetValue(KEYVALUE::T_STAMP) : QString()};
}

bool HasChosenPrices(const TArvConfig& config)
{
    return config.Read(keys::PriceCountries).contains(GetPriceCountryCode(config)) &&
           !HasCountryOtherCurrency(config);
}

}  // namespace

void FollowPriceLists(TArvDbs& catalogue)
{
    TArvConfig& config = catalogue.GetConfig();
    if (!config.Read(keys::WithPrices) || config.GetDataVersion() < firstWith::KeyValues ||
        !catalogue.TableExists(KEYVALUE) || !catalogue.TableExists(PREISE))
        return;
    const QStringList state = StateOfPrices(catalogue);
    const bool areOthers =
        config.CdStart ? config.Read(keys::OwnPricesWereReplaced) : config.Read(keys::ListedPrices) != state;
    if (!areOthers)
        return;
    const bool hadPrices = HasChosenPrices(config);
    TPriceCodes codes(config);
    const QMap<QString, QString> lists = ReadPriceLists(catalogue, codes.Countries());
    for (QString country : lists.keys())
        codes.Register(country, lists[country]);
    codes.Save(catalogue);
    config.Write(keys::ListedPrices, state);
    if (hadPrices && !HasChosenPrices(config))
        TUserPrompts::Current().Tell("!!Ihre Preisliste gibt es nicht mehr. Bitte wählen Sie eine andere "
                                     "unter „Anzeige von Preisen“.",
                                     TPromptKind::Information);
}
