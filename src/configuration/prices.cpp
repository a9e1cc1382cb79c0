#include "configuration/prices.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/data_versions.h"
#include "configuration/merged_rows.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

constexpr int amountDecimals = 4;

int DataVersion(const IArvConfigNat& config) { return RoundToNearest(config.Read(keys::DataVersion) * 10); }

QString ItemKey(const QString& key, int index) { return ChildKey(key, "Item" + QString::number(index)); }

TCurrencyRec ReadEntry(const IArvConfigNat& config, const QString& key)
{
    TCurrencyRec entry;
    entry.land = config.ReadAttribute(key, "Land");
    entry.wkz = config.ReadAttribute(key, "Wkz");
    entry.text = config.ReadAttribute(key, "Text");
    entry.spk = config.ReadAttribute(key, "Spk");
    entry.visible = config.ReadAttributeBool(key, "Visible");
    if (!config.ReadAttribute(key, "Rate").isEmpty())
        entry.SetRate(config.ReadAttributeFloat(key, "Rate", std::nan("")));
    entry.countryTxt = config.ReadMultiSprache(ChildKey(key, "CountryTxt"));
    entry.taxRate = config.ReadAttributeFloat(key, "TaxRate");
    return entry;
}

// Reads one of the user's countries without the others.
std::optional<TCurrencyRec> FindCountry(const IArvConfigNat& config, const QString& land)
{
    const int count = config.ReadAttributeInt(landCodesKey, "Count");
    for (int i = 0; i < count && config.KeyExists(ItemKey(landCodesKey, i)); ++i)
        if (config.ReadAttribute(ItemKey(landCodesKey, i), "Land") == land)
            return ReadEntry(config, ItemKey(landCodesKey, i));
    return std::nullopt;
}

std::optional<qint64> Convert(qint64 amount, std::optional<long double> factor)
{
    const long double converted = std::rint(amount * factor.value_or(0));
    const bool isUsable = factor && std::abs(converted) < 9e18L;
    return isUsable ? std::optional(qint64(converted)) : std::nullopt;
}

QString ShowAmount(qint64 amount, const QString& currency, const TPriceTypeConfig& settings,
                   const QLocale& locale)
{
    return FormatCurrencyAmount(amount, GetPriceDecimals(currency, settings, locale),
                                GetPriceDecimalMark(settings, locale));
}

}  // namespace

bool TCurrencyRec::operator==(const TCurrencyRec& other) const
{
    const auto rest = [](const TCurrencyRec& entry) {
        return std::tie(entry.land, entry.wkz, entry.text, entry.spk, entry.visible, entry.taxRate);
    };
    const bool hasSameRate = rate == other.rate || (std::isnan(rate) && std::isnan(other.rate));
    return rest(*this) == rest(other) && hasSameRate && countryTxt.IsEquivalent(other.countryTxt);
}

const TCurrencyRec* TLandCodeRecs::GetItem(int index) const
{
    return index >= 0 && index < Count() ? &m_entries[size_t(index)] : nullptr;
}

TCurrencyRec* TLandCodeRecs::GetItem(int index)
{
    return const_cast<TCurrencyRec*>(std::as_const(*this).GetItem(index));
}

int TLandCodeRecs::IndexOfCode(const QString& land) const
{
    const auto found = std::ranges::find(m_entries, land, &TCurrencyRec::land);
    return found == m_entries.end() ? -1 : int(found - m_entries.begin());
}

bool TLandCodeRecs::HasCurrency(const QString& wkz) const
{
    return std::ranges::find(m_entries, wkz, &TCurrencyRec::wkz) != m_entries.end();
}

QString TLandCodeRecs::GetCurrencyOfCountry(const QString& land) const
{
    const TCurrencyRec* entry = FindByCode(land);
    return entry ? entry->wkz : QString();
}

std::optional<double> TLandCodeRecs::GetTaxOfCountry(const QString& land) const
{
    const TCurrencyRec* entry = FindByCode(land);
    return entry ? std::optional(entry->taxRate) : std::nullopt;
}

int TLandCodeRecs::FindFirstIncomplete() const
{
    const auto found = std::ranges::find(m_entries, QString(), &TCurrencyRec::wkz);
    return found == m_entries.end() ? -1 : int(found - m_entries.begin());
}

void TLandCodeRecs::AddOrUpdate(const TCurrencyRec& entry)
{
    TCurrencyRec* present = GetItem(IndexOfCode(entry.land));
    if (!present) {
        Add(entry);
        return;
    }
    const TArvMultiSprache texts = entry.countryTxt.Count() > 0 ? entry.countryTxt : present->countryTxt;
    *present = entry;
    present->countryTxt = texts;
}

bool TCurrencyRec::IsForLanguage(const QString& language) const
{
    return spk == language || !TArvConfig::GetSelectableLanguages().contains(spk);
}

void TLandCodeRecs::SetCurrency(const QString& land, const QString& wkz)
{
    if (TCurrencyRec* present = GetItem(IndexOfCode(land)))
        present->wkz = wkz;
    else
        Add({.land = land, .wkz = wkz, .text = {}, .spk = TranslateText("!!Alle")});
}

void TLandCodeRecs::AddSimple(const QString& land, const QString& wkz, bool visible, const QString& spk,
                              const QString& text)
{
    AddOrUpdate({land, wkz, text, spk, visible});
}

void TLandCodeRecs::AddCopies(const TLandCodeRecs& other)
{
    const std::vector<TCurrencyRec> entries = other.m_entries;  // the list may be this one
    m_entries.insert(m_entries.end(), entries.begin(), entries.end());
}

TLandCodeRecs TLandCodeRecs::CopyEntriesOfLanguage(const QString& spk) const
{
    TLandCodeRecs copies;
    std::ranges::copy_if(m_entries, std::back_inserter(copies.m_entries),
                         [&](const TCurrencyRec& entry) { return entry.spk == spk; });
    return copies;
}

void TLandCodeRecs::Delete(int index)
{
    if (GetItem(index))
        m_entries.erase(m_entries.begin() + index);
}

void TLandCodeRecs::MergeStored(const TLandCodeRecs& loaded, const TLandCodeRecs& stored)
{
    m_entries = MergeRows(m_entries, loaded.m_entries, stored.m_entries, &TCurrencyRec::land);
}

void TLandCodeRecs::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    Clear();
    const int count = config.ReadAttributeInt(key, "Count");
    for (int i = 0; i < count && config.KeyExists(ItemKey(key, i)); ++i)
        Add(ReadEntry(config, ItemKey(key, i)));
}

void TLandCodeRecs::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    TUpdateGuard update(config);
    config.DeleteKey(key);
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i) {
        const TCurrencyRec& entry = m_entries[size_t(i)];
        const QString itemKey = ItemKey(key, i);
        config.WriteAttribute(itemKey, "Land", entry.land);
        config.WriteAttribute(itemKey, "Wkz", entry.wkz);
        config.WriteAttribute(itemKey, "Text", entry.text);
        config.WriteAttribute(itemKey, "Spk", entry.spk);
        config.WriteAttributeBool(itemKey, "Visible", entry.visible);
        config.WriteAttributeFloat(itemKey, "Rate", entry.rate);
        config.WriteAttributeFloat(itemKey, "TaxRate", entry.taxRate);
        config.WriteMultiSprache(ChildKey(itemKey, "CountryTxt"), entry.countryTxt);
    }
    update.Commit();
}

QString GetCurrentCurrency(const IArvConfigNat& config)
{
    return DataVersion(config) < firstWith::Currencies ? QString() : config.Read(keys::Currency);
}

void SetCurrentCurrency(IArvConfigNat& config, const QString& wkz)
{
    if (DataVersion(config) >= firstWith::Currencies)
        config.Write(keys::Currency, wkz);
}

void SetAvailableCurrencies(IArvConfigNat& config, const QStringList& currencies)
{
    if (DataVersion(config) >= firstWith::Currencies)
        config.Write(keys::Currencies, currencies);
}

bool HasCountryOtherCurrency(const IArvConfigNat& config)
{
    TLandCodeRecs countries;
    countries.LoadFromConfig(config, landCodesKey);
    const QString currency = countries.GetCurrencyOfCountry(GetPriceCountryCode(config));
    return !currency.isEmpty() && currency != GetCurrentCurrency(config);
}

QString GetPriceCountryCode(const IArvConfigNat& config)
{
    return config.Read(keys::PricesWithoutCountry) ? QString() : config.ReadString(keys::PriceCountry.key);
}

QString GetCurrentCountryText(const IArvConfigNat& config)
{
    const auto country = FindCountry(config, config.ReadString(keys::PriceCountry.key));
    return country ? country->text : QString();
}

QString GetCurrencyOfCountryCode(const QString& land, const IArvConfigNat& config)
{
    const auto country = FindCountry(config, land);
    return country ? country->wkz : QString();
}

std::optional<long double> GetExchangeFactor(const QString& fromLand, const QString& toLand,
                                             const IArvConfigNat& config)
{
    const auto from = FindCountry(config, fromLand);
    const auto to = FindCountry(config, toLand);
    if (!from || !to)
        return 1;
    const long double factor = static_cast<long double>(from->rate) / to->rate;
    return factor > 0 && std::isfinite(factor) ? std::optional(factor) : std::nullopt;
}

std::optional<qint64> PriceTextToCurrency(const QString& text)
{
    static const QRegularExpression pattern("^\\s*([+-]?)(\\d*)[.,]?(\\d*)\\s*$");
    const QRegularExpressionMatch match = pattern.match(text);
    const QString whole = match.captured(2);
    const QString fraction = match.captured(3);
    bool fits = false;
    const qint64 amount =
        (whole + PadRight(fraction.left(amountDecimals), amountDecimals, u'0')).toLongLong(&fits);
    if (!fits || (whole + fraction).isEmpty() || amount == std::numeric_limits<qint64>::max())
        return std::nullopt;
    const bool roundsUp = fraction.size() > amountDecimals && fraction[amountDecimals] >= u'5';
    return (match.captured(1) == "-" ? -1 : 1) * (amount + (roundsUp ? 1 : 0));
}

QChar GetDecimalMark(const QString& text)
{
    if (!IsValidPriceText(text) || !HasDecimalMark(text))
        return {};
    return text.contains(u',') ? u',' : u'.';
}

QString GetPriceDecimalMark(const TPriceTypeConfig& settings, const QLocale& locale)
{
    const bool hasOwn = !settings.priceUseOsSettings && !settings.priceDecChar.isEmpty();
    return hasOwn ? settings.priceDecChar : locale.decimalPoint();
}

QString FormatCurrencyAmount(qint64 amount, int decimals, const QString& decimalMark)
{
    const int places = std::clamp(decimals, 0, amountDecimals);
    qint64 unit = 1;
    for (int i = places; i < amountDecimals; ++i)
        unit *= 10;
    const qint64 rounded = std::abs(amount) / unit + (std::abs(amount) % unit * 2 >= unit ? 1 : 0);
    QString text = PadLeft(QString::number(rounded), places + 1, u'0');
    if (decimals > 0)
        text.insert(text.size() - places, decimalMark);
    return (amount < 0 && rounded > 0 ? QString("-") : QString()) + text +
           QString(std::max(decimals - places, 0), u'0');
}

// The system knows only how many decimals its own currency has: a yen has none, a euro in Japan has two.
int GetPriceDecimals(const QString& currency, const TPriceTypeConfig& settings, const QLocale& locale)
{
    const bool isOfSystem =
        settings.priceUseOsSettings && currency == locale.currencySymbol(QLocale::CurrencyIsoCode);
    return isOfSystem ? CurrencyDecimals(locale) : settings.priceDecCount;
}

double RoundMoney(double amount, int decimals)
{
    const double unit = std::pow(10, decimals);
    const double units = std::abs(amount) * unit;
    const double missing = std::min(units * 1e-12, 1e-3);  // a double may fall a little short of half a unit
    return std::copysign(std::round(units + missing) / unit, amount);
}

QString NormalizePriceText(const QString& text, const QString& decimalMark)
{
    if (text.isEmpty())
        return "0.00";
    const QChar mark = GetDecimalMark(text);
    return mark.isNull() ? text : ReplaceAll(TrimWide(text), mark, decimalMark);
}

QString PadPriceDecimals(const QString& text, int decimals)
{
    if (!IsValidPriceText(text) || decimals <= 0)
        return text;
    const QString price = HasDecimalMark(text) ? TrimWide(text) : TrimWide(text) + u'.';
    return PadRight(price, int(price.indexOf(GetDecimalMark(price))) + 1 + decimals, u'0');
}

QString GetFixedPriceCurrency(const TPriceTypeConfig& settings, const IArvConfigNat& config)
{
    return settings.priceUseDefCurr ? QString() : GetCurrencyOfCountryCode(settings.priceLandCode, config);
}

std::optional<qint64> ConvertStoredPrice(qint64 amount, const QString& land, const TPriceTypeConfig& settings,
                                         const IArvConfigNat& config)
{
    return settings.priceUseDefCurr || settings.priceLandCode == land
               ? amount
               : Convert(amount, GetExchangeFactor(land, settings.priceLandCode, config));
}

bool HasTextForZeroPrice(const IArvConfigNat& config, const TPriceTypeConfig& settings)
{
    return config.Read(keys::SamePriceFormatEverywhere) ? config.Read(keys::TextForZeroPrice)
                                                        : settings.priceShowAltText;
}

QString FormatPrice(const QString& text, const IArvConfigNat& config, const TPriceTypeConfig& settings,
                    const QLocale& locale)
{
    const QString number = StripCurrency(text, config);
    const auto amount = PriceTextToCurrency(number);
    if (!amount)
        return text;
    if (*amount == 0 && HasTextForZeroPrice(config, settings))
        return GetCurrentCountryText(config);

    const auto converted = ConvertStoredPrice(*amount, config.Read(keys::PriceCountry), settings, config);
    if (!converted)
        return FormatPriceInCurrency(number, GetFixedPriceCurrency(settings, config), settings, locale);
    const QString price = ShowAmount(*converted, GetCurrentCurrency(config), settings, locale);
    const bool hasCurrency = config.Read(keys::SamePriceFormatEverywhere)
                                 ? config.Read(keys::CurrencyBeforePrice)
                                 : settings.priceShowCurrSymbol;
    return hasCurrency ? AddCurrencySymbol(price, config) : price;
}

QString FormatPriceInCurrency(const QString& text, const QString& currency, const TPriceTypeConfig& settings,
                              const QLocale& locale)
{
    const std::optional<qint64> amount = PriceTextToCurrency(text);
    if (!amount)
        return text;
    const QString price = ShowAmount(*amount, currency, settings, locale);
    return currency.isEmpty() ? price : currency + u' ' + price;
}

// Nearly all prices of an import: digits with one "." at most, and more than nothing.
static bool IsStoredPrice(const QString& text)
{
    constexpr qsizetype longest = 14;  // it fits an amount
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    const qsizetype marks = text.count(u'.');
    return text.size() <= longest && marks <= 1 &&
           std::ranges::count_if(text, isDigit) == text.size() - marks &&
           std::ranges::any_of(text, [](QChar c) { return c >= u'1' && c <= u'9'; });
}

std::optional<QString> NormalizeStoredPrice(const QString& typed, const IArvConfigNat& config)
{
    if (IsStoredPrice(typed))
        return typed;
    static const QRegularExpression digitAboveZero("[1-9]");
    const QString text = TrimWide(typed);
    if (text.isEmpty())
        return config.Read(keys::NoEmptyPrice) ? QString("0.00") : QString();
    if (!IsValidPriceText(text))
        return std::nullopt;
    return text.contains(digitAboveZero) ? NormalizePriceText(text, ".") : QString("0.00");
}

bool FitsPriceFormat(const QString& typed, const TPriceTypeConfig& settings)
{
    const QString text = TrimWide(typed);
    const QChar mark = GetDecimalMark(text);
    return text.size() <= settings.pricePreDecCount + 1 + settings.priceDecCount ||
           (!mark.isNull() && text.indexOf(mark) <= settings.pricePreDecCount);
}

// Catalogues before data version 3.1 store a price with its currency behind it ("67.10 EUR"), or before it
// when it came from a price list.
QString StripCurrency(const QString& text, const IArvConfigNat& config)
{
    if (DataVersion(config) < firstWith::PlainPrices) {
        const QString start = TrimWide(text).section(u' ', 0, 0);
        const QString rest = TrimWide(TrimWide(text).section(u' ', 1));
        return !IsValidPriceText(start) && IsValidPriceText(rest) ? rest : start;
    }
    return TrimWide(ReplaceAll(text, GetCurrentCurrency(config), {}));
}

QString AddCurrencySymbol(const QString& text, const IArvConfigNat& config)
{
    const QString currency = GetCurrentCurrency(config);
    if (currency.isEmpty())
        return text;
    return (currency == "USD" && DataVersion(config) < firstWith::PlainPrices ? QString("$") : currency) +
           u' ' + text;
}
