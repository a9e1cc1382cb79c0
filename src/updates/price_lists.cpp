/*
 * Brings the settings of the price countries in line with the prices that the catalogue has now.
 * FollowPriceLists compares the present state with the one noted in the settings and stops if they
 * agree. Otherwise ReadPriceLists picks one currency for each country that has prices, TPriceCodes
 * registers and saves them, and the new state is noted. The user is told if the prices he had
 * chosen are gone after that.
 */
#include "updates/price_lists.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/last_prices.h"
#include "foundation/system/user_prompts.h"
#include "imports/prices/price_codes.h"
#include "sql/many_keys.h"
#include "updates/updates_keys.h"

#include <algorithm>
#include <functional>

namespace {

// The currencies of the countries whose prices were installed last
QMap<QString, QStringList> ReadLastCurrencies(TArvDbs& catalogue)
{
    QMap<QString, QStringList> currencies;
    if (!CanTellOfLastPrices(catalogue))
        return currencies;
    // The country is what follows the prefix in the key, and the value lists its currencies with
    // spaces between them: "DE" with "EUR CHF" gives two. Other keys are skipped.
    for (const TArvRecord& row : catalogue.ReadAllRecords(KEYVALUE))
        if (const QString key = row.GetValue(KEYVALUE::KV_KEY); key.startsWith(keys::PriceLists))
            currencies[key.mid(keys::PriceLists.size())] = row.GetValue(KEYVALUE::KV_VALUE).split(u' ');
    return currencies;
}

// A currency for each country. One that has changed its currency may still have prices in the old one.
QMap<QString, QString> ReadPriceLists(TArvDbs& catalogue, const TLandCodeRecs& known)
{
    const QMap<QString, QStringList> last = ReadLastCurrencies(catalogue);
    const QString chosenCountry = GetPriceCountryCode(catalogue.GetConfig());
    const QString chosenCurrency = GetCurrentCurrency(catalogue.GetConfig());
    // The weights make a current currency win over all else: 4 against at most 2 + 1 = 3 for one
    // that is both chosen and known. Where nothing is noted for the country, the known currency
    // counts as current and gets 4 + 1 = 5, while another that the user has chosen gets 2.
    const auto rank = [&](const QString& country, const QString& currency) {
        const bool isChosen = country == chosenCountry && currency == chosenCurrency;
        const bool isKnown = currency == known.GetCurrencyOfCountry(country);
        const bool isCurrent = last.contains(country) ? last[country].contains(currency) : isKnown;
        return 4 * isCurrent + 2 * isChosen + isKnown;
    };
    QMap<QString, QString> lists;
    const QMap<QString, QStringList> present = ReadPriceCurrencies(catalogue);
    // Each country must have at least one currency here, as the result of max_element is read
    // unchecked. Among equal ranks the first one wins.
    for (const auto& [country, currencies] : present.asKeyValueRange())
        lists[country] = *std::ranges::max_element(currencies, {}, std::bind_front(rank, country));
    return lists;
}

// Changes with the installation of the catalogue, and whenever somebody installs prices. Where nothing tells
// of that, it changes with the countries and currencies that have prices.
QStringList StateOfPrices(TArvDbs& catalogue)
{
    if (CanTellOfLastPrices(catalogue)) {
        const TArvKey keyOfLast = {{KEYVALUE::KV_KEY, keys::LastPriceUpdate}};
        ReadAhead(catalogue, KEYVALUE, {keyOfLast, {{KEYVALUE::KV_KEY, keys::InstallationTime.key}}});
        const auto last = catalogue.ReadRecord(KEYVALUE, keyOfLast);
        // Without a record of the last price update the second entry is empty, so the first
        // installation of prices changes the state.
        return {GetInstallationTime(catalogue), last ? last->GetValue(KEYVALUE::T_STAMP) : QString()};
    }
    // Here the state has an entry such as "DE EUR CHF" for each country, so new prices in the same
    // currencies don't change it.
    QStringList state = {GetInstallationTime(catalogue)};
    const QMap<QString, QStringList> present = ReadPriceCurrencies(catalogue);
    for (const auto& [country, currencies] : present.asKeyValueRange())
        state += country + u' ' + currencies.join(u' ');
    return state;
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
    if (!config.Read(keys::WithPrices) || !HasPriceCountries(config) || !catalogue.TableExists(PREISE))
        return;
    const QStringList state = StateOfPrices(catalogue);
    // With CdStart a setting tells of the change, and the noted state isn't compared.
    const bool areOthers =
        config.CdStart ? config.Read(keys::OwnPricesWereReplaced) : config.Read(keys::ListedPrices) != state;
    if (!areOthers)
        return;
    // Must be asked before the codes are saved, since the same question afterwards shows whether
    // the user's choice was lost.
    const bool hadPrices = HasChosenPrices(config);
    TPriceCodes codes(config);
    const QMap<QString, QString> lists = ReadPriceLists(catalogue, codes.Countries());
    for (QString country : lists.keys())
        codes.Register(country, lists[country]);
    codes.Save(catalogue);
    // Noted after the codes are saved: if saving throws, the old state remains and the next call
    // tries again.
    config.Write(keys::ListedPrices, state);
    if (hadPrices && !HasChosenPrices(config))
        TUserPrompts::Current().Tell("!!Ihre Preisliste gibt es nicht mehr. Bitte wählen Sie eine andere "
                                     "unter „Anzeige von Preisen“.",
                                     TPromptKind::Information);
}
