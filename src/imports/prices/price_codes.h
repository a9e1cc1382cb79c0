// TPriceCodes: the countries and currencies that an import of prices meets.
#pragma once

#include "configuration/prices.h"

#include <optional>

class TArvConfig;
class TArvDbs;

class TPriceCodes
{
public:
    explicit TPriceCodes(const TArvConfig& config);  // with the countries that the user has

    // The known code of "de", "D" and "Deutschland", and others as they are. None for what can't be a
    // country.
    std::optional<QString> FitCountry(const QString& typed) const;
    // And not like a unit or a description. In small letters, a new one is known by its currency.
    bool IsLikeCountry(const QString& country, const QString& currency) const;
    bool IsTooLong(const QString& country) const;  // so that nobody can choose its prices
    // Notes the country and currency of a price. Returns a line for the log when they are new in the table of
    // countries, else an empty text. An empty country becomes "XX".
    QString Register(QString& country, const QString& currency);
    const TLandCodeRecs& Countries() const { return m_countries; }
    // Whether the list that these prices belong to could be chosen before: the table of countries has it, or
    // it is among those that had prices.
    bool IsInKnownList(const QString& country, const QString& currency,
                       const QMap<QString, QStringList>& withPrices) const;
    QString ChosenList() const;  // "DE EUR", whose prices the user sees; empty when he has chosen none
    QMap<QString, QStringList> MetCurrencies() const;
    void Save(TArvDbs& dbs);  // call it once the prices are stored

private:
    QString CurrencyBefore(const QString& country) const;
    QString ChooseCurrency(TArvDbs& dbs, const QString& country) const;

    bool m_hasCountries;
    int m_longestCurrency;
    int m_longestCountry;
    QString m_chosenCountry;
    QString m_chosenCurrency;
    TLandCodeRecs m_countries;
    TLandCodeRecs m_countriesBefore;
    QStringList m_metCountries;
    QStringList m_metCurrencies;
    QMap<QString, QMap<QString, int>> m_counts;  // of the prices, by country and currency
};

// The codes that "de", "D" or "Deutschland" may stand for: the countries have names of their own, too.
QStringList CodesOfCountry(const QString& typed, const TLandCodeRecs& countries);
QString CountryOfPrice(const QString& storedCode);  // "XX" for one that belongs to no country
bool HasPriceCountries(const TArvConfig& config);   // since data version 3.1, prices belong to a country
QMap<QString, QStringList> ReadPriceCurrencies(TArvDbs& catalogue);  // of all countries that have prices
// False when all prices without a country are for parts that the catalogue doesn't have.
bool ShowsPricesWithoutCountry(TArvDbs& catalogue);
