// Countries with their currencies, and prices: read, convert, show and store them.
#pragma once

#include "configuration/type_config.h"
#include "foundation/text/numbers.h"

#include <vector>

inline const QString landCodesKey = "USER\\Preis\\LandCodes";  // the user's countries

// Prices without a country are those of "XX" for the user, and have an empty code in the database.
inline const QString noPriceCountry = "XX";
inline QString StoredPriceCountry(const QString& country)
{
    return country == noPriceCountry ? QString() : country;
}

struct TCurrencyRec
{
    QString land;  // code of the country, by which an entry is found
    QString wkz;   // code of its currency
    QString text;  // shown instead of a price of zero
    QString spk;   // code of its language, or "Alle" in any language
    bool visible = true;
    double rate = 1;  // of the currency; no number when it was stored illegibly
    TArvMultiSprache countryTxt = {};
    double taxRate = 0;  // in percent

    bool IsEmpty() const { return land.isEmpty() && wkz.isEmpty(); }
    bool IsForLanguage(const QString& language) const;
    int MissingCurrencyColumn() const { return wkz.isEmpty() ? 3 : -1; }  // where countries are edited
    void SetRate(double newRate) { rate = newRate == 0 ? 1 : newRate; }
    bool operator==(const TCurrencyRec& other) const;  // illegible rates are equal
};

// The codes are compared exactly, and the first entry with a code counts.
class TLandCodeRecs
{
public:
    int Count() const { return int(m_entries.size()); }
    const TCurrencyRec* GetItem(int index) const;  // none outside the list
    TCurrencyRec* GetItem(int index);
    int IndexOfCode(const QString& land) const;  // -1 when absent
    const TCurrencyRec* FindByCode(const QString& land) const { return GetItem(IndexOfCode(land)); }
    bool Contains(const QString& land) const { return IndexOfCode(land) >= 0; }
    bool HasCurrency(const QString& wkz) const;
    QString GetCurrencyOfCountry(const QString& land) const;  // empty when absent
    std::optional<double> GetTaxOfCountry(const QString& land) const;
    int FindFirstIncomplete() const;  // the first without a currency, or -1
    bool HasAllCurrencies() const { return FindFirstIncomplete() < 0; }

    void Add(const TCurrencyRec& entry) { m_entries.push_back(entry); }
    void AddOrUpdate(const TCurrencyRec& entry);  // without texts, the country keeps those that it has
    void SetCurrency(const QString& land, const QString& wkz);  // a new country is one of all languages
    void AddSimple(const QString& land, const QString& wkz, bool visible, const QString& spk,
                   const QString& text);
    void AddCopies(const TLandCodeRecs& other);
    TLandCodeRecs CopyEntriesOfLanguage(const QString& spk) const;
    void Delete(int index);  // a wrong index is ignored
    void Clear() { m_entries.clear(); }
    bool operator==(const TLandCodeRecs&) const = default;
    // Takes over what another viewer has stored since the list was loaded. What was changed here stays.
    void MergeStored(const TLandCodeRecs& loaded, const TLandCodeRecs& stored);

    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

private:
    std::vector<TCurrencyRec> m_entries;
};

// The currency that the user has chosen. Catalogues before data version 1.7 have none.
QString GetCurrentCurrency(const IArvConfigNat& config);
void SetCurrentCurrency(IArvConfigNat& config, const QString& wkz);
void SetAvailableCurrencies(IArvConfigNat& config, const QStringList& currencies);
// Since prices were installed, the user's country has another currency than the one that he has chosen.
bool HasCountryOtherCurrency(const IArvConfigNat& config);
QString GetPriceCountryCode(const IArvConfigNat& config);  // empty when prices belong to no country
QString GetCurrentCountryText(const IArvConfigNat& config);
QString GetCurrencyOfCountryCode(const QString& land, const IArvConfigNat& config);
// 1 when a country is missing, none when a rate can't be used.
std::optional<long double> GetExchangeFactor(const QString& fromLand, const QString& toLand,
                                             const IArvConfigNat& config);

// A price is a text of digits with "." or "," for its decimals. One that holds both is no price, because
// nobody knows which of them separates thousands. Amounts are whole ten-thousandths.
std::optional<qint64> PriceTextToCurrency(const QString& text);
inline bool IsValidPriceText(const QString& text) { return PriceTextToCurrency(text).has_value(); }
inline bool HasDecimalMark(const QString& text) { return ContainsDecimalMark(text); }
QChar GetDecimalMark(const QString& text);  // of a price; null when it has none
// The system's decimal mark, unless the field has settings of its own.
QString GetPriceDecimalMark(const TPriceTypeConfig& settings, const QLocale& locale = QLocale());
QString FormatCurrencyAmount(qint64 amount, int decimals, const QString& decimalMark);
// How many decimals a price of this currency is shown with
int GetPriceDecimals(const QString& currency, const TPriceTypeConfig& settings,
                     const QLocale& locale = QLocale());
// The one way to round money: half a cent goes up, so that 5.30 less 5 % make 5.04, and 64.50 with a tax of
// 12.255 make 76.76.
double RoundMoney(double amount, int decimals);

// A catalogue may keep all prices of a field in one currency, whatever lists they stand in. Empty where each
// price is in the currency of its list.
QString GetFixedPriceCurrency(const TPriceTypeConfig& settings, const IArvConfigNat& config);
// What a stored amount is in the currency of the country. None when a rate can't be used.
std::optional<qint64> ConvertStoredPrice(qint64 amount, const QString& land, const TPriceTypeConfig& settings,
                                         const IArvConfigNat& config);

// Whether a price of zero stands for one on request. The text of the user's country is shown for it then, and
// it doesn't count in sums.
bool HasTextForZeroPrice(const IArvConfigNat& config, const TPriceTypeConfig& settings);

// Formatting leaves a text that is no price as it is.
QString NormalizePriceText(const QString& text, const QString& decimalMark);  // an empty text is "0.00"
QString PadPriceDecimals(const QString& text, int decimals);
QString FormatPrice(const QString& text, const IArvConfigNat& config, const TPriceTypeConfig& settings,
                    const QLocale& locale = QLocale());
// Shows the price with the given currency, whatever the user has chosen since; bare when that is empty.
QString FormatPriceInCurrency(const QString& text, const QString& currency, const TPriceTypeConfig& settings,
                              const QLocale& locale = QLocale());

// A typed price as the database stores it. None for a text that is no price: keep the old one, tell the user.
std::optional<QString> NormalizeStoredPrice(const QString& typed, const IArvConfigNat& config);
bool FitsPriceFormat(const QString& typed, const TPriceTypeConfig& settings);

QString StripCurrency(const QString& text, const IArvConfigNat& config);
QString AddCurrencySymbol(const QString& text, const IArvConfigNat& config);
