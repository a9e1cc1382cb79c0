// TPriceCodes: the countries and currencies that an import of prices meets.
#pragma once

#include "configuration/prices.h"

class TArvConfig;
class TArvDbs;

class TPriceCodes
{
public:
    explicit TPriceCodes(const TArvConfig& config);  // with the countries that the user has

    // The line for the log when the table of countries has got a new country or currency, else empty. An
    // empty country becomes "XX".
    QString Register(QString& country, const QString& currency);
    const TLandCodeRecs& Countries() const { return m_countries; }
    void Save(TArvDbs& dbs) const;  // once the prices are stored

private:
    bool m_hasCountries;
    int m_longestCurrency;
    int m_longestCountry;
    TLandCodeRecs m_countries;
    QStringList m_metCountries;
    QStringList m_metCurrencies;
    QStringList m_toldEntries;
};

bool HasPriceCountries(const TArvConfig& config);  // since data version 3.1, prices belong to a country
