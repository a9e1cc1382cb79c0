/*
 * Gathers the countries and currencies that imported prices carry and turns them into the lists
 * that the user can choose from. Country texts are fitted to known codes, Register then counts the
 * prices by country and currency, and Save picks one currency for each counted country and writes
 * the configuration. Save may compare with the stored prices, so these must be complete by then.
 * m_countries grows during the import, while m_countriesBefore stays as it was at the start and
 * answers what was known earlier.
 */
#include "imports/prices/price_codes.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/countries_and_currencies.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/import_checks.h"
#include "imports/imports_keys.h"
#include "sql/many_keys.h"

bool HasPriceCountries(const TArvConfig& config)
{
    return config.GetDataVersion() >= firstWith::PriceCountries;
}

QString CountryOfPrice(const QString& storedCode)
{
    return storedCode.isEmpty() ? noPriceCountry : storedCode;
}

QMap<QString, QStringList> ReadPriceCurrencies(TArvDbs& catalogue)
{
    TSqlSelect select;
    // Without this, a currency would be added once for each price, as += on the list doesn't look
    // for duplicates.
    select.distinct = true;
    select.mainTable = PREISE;
    select.selectList.AddFields(PREISE, {PREISE::P_IDKEY, PREISE::P_WKZ});
    QMap<QString, QStringList> currencies;
    for (TArvDbsQuery rows = catalogue.GetDataBase().CreateAbfrageSql(select); !rows.Eof(); rows.Next())
        currencies[CountryOfPrice(rows.ReadQueryFieldByIndex(0))] += rows.ReadQueryFieldByIndex(1);
    for (QStringList& ofCountry : currencies)
        ofCountry.sort();
    return currencies;
}

bool ShowsPricesWithoutCountry(TArvDbs& catalogue)
{
    if (!HasPriceCountries(catalogue.GetConfig()))
        return true;
    constexpr int examined = 200;  // among more, a later one may be for a part of the catalogue
    const TArvKey withoutCountry = {{PREISE::P_IDKEY, {}}};
    std::vector<TArvKey> parts;
    for (TArvDbsQuery rows = catalogue.OpenRangeQuery(PREISE, withoutCountry, withoutCountry, {}, examined);
         !rows.Eof(); rows.Next())
        parts.push_back({{MAT::M_MATNR, rows.ReadQueryField(PREISE::P_MATNR)},
                         {MAT::M_VER, rows.ReadQueryField(PREISE::P_MVER)}});
    const TStoredKeys known(catalogue, MAT, parts);
    // A full 200 rows may not be all of them, so the answer is then true whatever the parts are.
    // With fewer, one part that the catalogue may have is enough, and no rows at all give false.
    return parts.size() == examined ||
           std::ranges::any_of(parts, [&](const TArvKey& part) { return known.MayHaveRows(part); });
}

TPriceCodes::TPriceCodes(const TArvConfig& config)
    : m_hasCountries(HasPriceCountries(config)),
      m_longestCurrency(config.Read(keys::LongestCurrencyCode)),
      m_longestCountry(config.Read(keys::LongestCountryCode)),
      m_chosenCountry(GetPriceCountryCode(config)),
      m_chosenCurrency(GetCurrentCurrency(config))
{
    m_countries.LoadFromConfig(config, landCodesKey);
    // The copy must follow the load, and nothing changes it later: Register and Save write to
    // m_countries alone.
    m_countriesBefore = m_countries;
}

// The user's own choice goes before the table: if he has chosen DE with CHF, the result for DE is
// CHF even where the table says EUR.
QString TPriceCodes::CurrencyBefore(const QString& country) const
{
    const bool isChosen = country == m_chosenCountry && !m_chosenCurrency.isEmpty();
    return isChosen ? m_chosenCurrency : m_countriesBefore.GetCurrencyOfCountry(country);
}

bool TPriceCodes::IsInKnownList(const QString& country, const QString& currency,
                                const QMap<QString, QStringList>& withPrices) const
{
    // Where there is nothing to compare with, as without a country or with an empty table, the
    // list counts as known.
    return !m_hasCountries || country.isEmpty() || m_countriesBefore.Count() == 0 ||
           CurrencyBefore(country) == currency || withPrices.value(country).contains(currency);
}

static QString CodeOfVehicleSign(const QString& sign)
{
    // Signs are found in capital letters only, so "D" gives "DE" but "d" gives an empty text,
    // which CodesOfCountry removes.
    static const QHash<QString, QString> codes = {
        {"A", "AT"}, {"B", "BE"}, {"D", "DE"}, {"E", "ES"}, {"F", "FR"},  {"H", "HU"},   {"I", "IT"},
        {"L", "LU"}, {"N", "NO"}, {"P", "PT"}, {"S", "SE"}, {"UK", "GB"}, {"USA", "US"},
    };
    return codes.value(sign);
}

static QString CodeOfName(const QString& name, const TLandCodeRecs& countries)
{
    for (int i = 0; i < countries.Count(); ++i) {
        const TCurrencyRec& country = *countries.GetItem(i);
        for (const QString& language : country.countryTxt.GetLanguages())
            if (country.countryTxt.GetText(language).compare(name, Qt::CaseInsensitive) == 0)
                return country.land;
    }
    return CodeOfTerritory(name);
}

QStringList CodesOfCountry(const QString& typed, const TLandCodeRecs& countries)
{
    // The order matters, as FitCountry takes the first code that its table has: the text as typed,
    // then in capitals, then what it may mean. "D" gives "D" twice and then "DE"; the repetition
    // does no harm.
    QStringList codes = {typed, typed.toUpper(), CodeOfVehicleSign(typed), CodeOfName(typed, countries)};
    codes.removeAll({});
    return codes;
}

std::optional<QString> TPriceCodes::FitCountry(const QString& typed) const
{
    if (typed.isEmpty() || m_countries.Contains(typed))
        return typed;
    for (const QString& known : CodesOfCountry(typed, m_countries))
        if (m_countries.Contains(known))
            return known;
    // Only a catalogue can have countries whose codes are numbers.
    return typed.front().isDigit() ? std::nullopt : std::optional(typed);
}

bool TPriceCodes::IsLikeCountry(const QString& country, const QString& currency) const
{
    const bool isCode = country == country.toUpper() && country.size() <= m_longestCountry;
    return isCode || m_countries.Contains(country) || CurrencyOfTerritory(country.toUpper()) == currency;
}

bool TPriceCodes::IsTooLong(const QString& country) const
{
    return m_hasCountries && country.size() > m_longestCountry && !m_countries.Contains(country);
}

QString TPriceCodes::ChosenList() const
{
    const bool isChosen = m_hasCountries && !m_chosenCountry.isEmpty() && !m_chosenCurrency.isEmpty();
    return isChosen ? m_chosenCountry + u' ' + m_chosenCurrency : QString();
}

QMap<QString, QStringList> TPriceCodes::MetCurrencies() const
{
    QMap<QString, QStringList> currencies;
    for (const auto& [country, counts] : m_counts.asKeyValueRange())
        currencies[country] = counts.keys();
    return currencies;
}

QString TPriceCodes::Register(QString& country, const QString& currency)
{
    if (!currency.isEmpty() && !m_metCurrencies.contains(currency))
        m_metCurrencies += currency;
    // The currency has been noted by now, because Save needs it for data without countries, too.
    // The country then stays as it came.
    if (!m_hasCountries)
        return {};
    country = CountryOfPrice(country);
    if (!m_metCountries.contains(country))
        m_metCountries += country;
    // A code that is too long, or a missing currency, gets neither into the table nor into the
    // counts. So each country in m_counts has at least one currency, which ChooseCurrency relies
    // on.
    const bool fits =
        country.size() <= m_longestCountry && currency.size() <= m_longestCurrency && !currency.isEmpty();
    if (!fits)
        return {};
    // The first currency met fills a gap at once. An existing one stays until Save compares the
    // counts.
    if (m_countries.GetCurrencyOfCountry(country).isEmpty())
        m_countries.SetCurrency(country, currency);
    // The count stands first so that it rises for each price, also when no line is returned. 500
    // prices of a new pair give one line, with the first of them.
    if (++m_counts[country][currency] > 1 || CurrencyBefore(country) == currency)
        return {};
    return WideFormat(TranslateText("!!Liste der Länderkürzel/Währungskurzzeichen um Eintrag %s/%s ergänzt"),
                      {country, currency});
}

// One currency of each country can be chosen. A few prices in another one don't take its place, but a whole
// list does.
QString TPriceCodes::ChooseCurrency(TArvDbs& dbs, const QString& country) const
{
    const QMap<QString, int>& counts = m_counts[country];
    const auto most = std::ranges::max_element(counts);
    const QString before = CurrencyBefore(country);
    // With 80 prices in CHF, 40 in EUR are enough to keep EUR, as 2 * 40 >= 80. With 39, the
    // stored prices decide.
    if (before.isEmpty() || 2 * counts.value(before) >= *most)
        return before.isEmpty() ? most.key() : before;
    // The list may have come in several files.
    const auto countStored = [&](const QString& currency, int enough) {
        int count = 0;
        const TArvKey key = {{PREISE::P_IDKEY, StoredPriceCountry(country)}, {PREISE::P_WKZ, currency}};
        for (TArvDbsQuery rows = dbs.OpenRangeQuery(PREISE, key, key, {}, enough); !rows.Eof(); rows.Next())
            ++count;
        return count;
    };
    const int inNew = countStored(most.key(), std::numeric_limits<int>::max());
    // These counts include the prices just imported. If 100 are stored in the new currency, the
    // old one stays with 201 or more, so counting stops at 201.
    return countStored(before, 2 * inNew + 1) > 2 * inNew ? before : most.key();
}

// A file may bring the prices of one country alone. The others are still there, and can still be chosen.
static QStringList WithEarlierCodes(QStringList codes, const QStringList& earlier, TArvDbs& dbs,
                                    const QString& field)
{
    for (const QString& code : earlier) {
        // The list has the codes as the user sees them, but the prices are searched by the stored
        // form, which can differ for a country.
        const QString stored = field == PREISE::P_IDKEY ? StoredPriceCountry(code) : code;
        if (!codes.contains(code) && dbs.RecordExists(PREISE, {{field, stored}}))
            codes += code;
    }
    return codes;
}

void TPriceCodes::Save(TArvDbs& dbs)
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
    // Countries that got no prices here keep their currency in the table.
    for (const QString& country : m_counts.keys())
        m_countries.SetCurrency(country, ChooseCurrency(dbs, country));
    TUpdateGuard update(config);
    m_countries.SaveToConfig(config, landCodesKey);
    SetAvailableCurrencies(config, currencies);
    config.Write(keys::PriceCountries, countries);
    update.Commit();
}
