#include "imports/prices/price_codes.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"

bool HasPriceCountries(const TArvConfig& config)
{
    return config.GetDataVersion() >= firstWith::PriceCountries;
}

QString CountryOfPrice(const QString& storedCode)
{
    return storedCode.isEmpty() ? noPriceCountry : storedCode;
}

TPriceCodes::TPriceCodes(const TArvConfig& config)
    : m_hasCountries(HasPriceCountries(config)),
      m_longestCurrency(config.Read(keys::LongestCurrencyCode)),
      m_longestCountry(config.Read(keys::LongestCountryCode)),
      m_chosenCountry(GetPriceCountryCode(config)),
      m_chosenCurrency(GetCurrentCurrency(config))
{
    m_countries.LoadFromConfig(config, landCodesKey);
    m_countriesBefore = m_countries;
}

bool TPriceCodes::IsInKnownList(const QString& country, const QString& currency) const
{
    if (!m_hasCountries || country.isEmpty())
        return true;
    const bool isNew = m_countriesBefore.Count() > 0 && !m_countriesBefore.Contains(country);
    return !isNew && m_countries.GetCurrencyOfCountry(country) == currency;
}

QString TPriceCodes::Register(QString& country, const QString& currency)
{
    if (!currency.isEmpty() && !m_metCurrencies.contains(currency))
        m_metCurrencies += currency;
    if (!m_hasCountries)
        return {};
    const bool isKnown =
        !country.isEmpty() && !currency.isEmpty() && m_countries.GetCurrencyOfCountry(country) == currency;
    country = CountryOfPrice(country);
    if (!m_metCountries.contains(country))
        m_metCountries += country;
    const bool fits =
        country.size() <= m_longestCountry && currency.size() <= m_longestCurrency && !currency.isEmpty();
    if (!fits)
        return {};
    QStringList& currencies = m_currenciesOfCountries[country];
    if (!currencies.contains(currency))
        currencies += currency;
    // One of them can be chosen. The user keeps his, and other countries keep theirs.
    const QString before =
        country == m_chosenCountry ? m_chosenCurrency : m_countriesBefore.GetCurrencyOfCountry(country);
    const bool keepsCurrency = currencies.contains(before);
    if (keepsCurrency)
        m_countries.SetCurrency(country, before);
    if (isKnown || keepsCurrency)
        return {};

    m_countries.SetCurrency(country, currency);
    // Told only once: a country with two currencies changes from row to row.
    const QString entry = country + u'/' + currency;
    if (m_toldEntries.contains(entry))
        return {};
    m_toldEntries += entry;
    return WideFormat(TranslateText("!!Liste der Länderkürzel/Währungskurzzeichen um Eintrag %s/%s ergänzt"),
                      {country, currency});
}

// A file may bring the prices of one country alone. The others are still there, and can still be chosen.
static QStringList WithEarlierCodes(QStringList codes, const QStringList& earlier, TArvDbs& dbs,
                                    const QString& field)
{
    for (const QString& code : earlier) {
        const QString stored = field == PREISE::P_IDKEY ? StoredPriceCountry(code) : code;
        if (!codes.contains(code) && dbs.RecordExists(PREISE, {{field, stored}}))
            codes += code;
    }
    return codes;
}

void TPriceCodes::Save(TArvDbs& dbs) const
{
    // A file without prices has changed none, and the user keeps the lists that he can choose from.
    if (m_metCurrencies.isEmpty() && m_metCountries.isEmpty())
        return;
    TArvConfig& config = dbs.GetConfig();
    QStringList currencies = m_metCurrencies;
    QStringList countries = m_metCountries;
    if (m_hasCountries) {
        currencies = WithEarlierCodes(currencies, config.Read(keys::Currencies), dbs, PREISE::P_WKZ);
        countries = WithEarlierCodes(countries, config.Read(keys::PriceCountries), dbs, PREISE::P_IDKEY);
    }
    TUpdateGuard update(config);
    m_countries.SaveToConfig(config, landCodesKey);
    SetAvailableCurrencies(config, currencies);
    config.Write(keys::PriceCountries, countries);
    update.Commit();
}
