#include "configuration/countries_and_currencies.h"

#include "foundation/text/encodings.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"

#include <QHash>
#include <QLocale>
#include <QMap>
#include <QRegularExpression>
#include <QSet>
#include <algorithm>

static QList<QLocale> AllLocales()
{
    return QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyTerritory);
}

// The currencies of all countries by their codes and signs: "$" is that of many.
static QHash<QString, QSet<QString>> CollectCurrencies()
{
    QHash<QString, QSet<QString>> currencies;
    for (const QLocale& locale : AllLocales()) {
        const QString code = locale.currencySymbol(QLocale::CurrencyIsoCode);
        currencies[code] += code;
        currencies[locale.currencySymbol(QLocale::CurrencySymbol)] += code;
    }
    currencies["¥"] += {"JPY", "CNY"};  // Japan's own sign is a wider one
    return currencies;
}

static QSet<QString> CurrenciesOf(const QString& sign)
{
    static const QHash<QString, QSet<QString>> known = CollectCurrencies();
    return known.value(sign, known.value(sign.toLower()));
}

// Letters such as "P" are a currency somewhere, but "P 10" is rather a price group.
static bool HasCurrencySymbol(const QString& sign)
{
    return std::ranges::any_of(sign, [](QChar c) { return c.category() == QChar::Symbol_Currency; });
}

static QString CodeOfReadableSign(const QString& typed, const QString& ofCountry)
{
    static const QHash<QString, QString> names = {
        // unknown to Qt, or taken for mere letters below
        {"EURO", "EUR"}, {"EUROS", "EUR"},     {"ΕΥΡΏ", "EUR"}, {"ΕΥΡΩ", "EUR"}, {"FR", "CHF"},
        {"SFR", "CHF"},  {"FRANKEN", "CHF"},   {"TL", "TRY"},   {"LEI", "RON"},  {"ZŁ", "PLN"},
        {"ZL", "PLN"},   {"KČ", "CZK"},        {"KC", "CZK"},   {"FT", "HUF"},   {"РУБ", "RUB"},
        {"Р", "RUB"},    {"US-DOLLAR", "USD"}, {"RS", "INR"},   {"RMB", "CNY"},  {"元", "CNY"},
        {"円", "JPY"},   {"원", "KRW"}};
    const QString sign = WithUsualDigits(typed).trimmed();  // also the wide "￥"
    const QString bare = QString(sign).remove(u'.');
    const QString name = bare.toUpper();
    const QSet<QString> currencies = CurrenciesOf(sign);
    if (currencies.contains(ofCountry) || CurrenciesOf(bare).contains(ofCountry))  // "kr" or "Kr."
        return ofCountry;
    if (const QString code = names.value(name, name); CurrenciesOf(code).contains(code))
        return code;
    const bool isClear = currencies.size() == 1 && HasCurrencySymbol(sign);
    return isClear ? *currencies.begin() : QString();
}

// Text files have their signs in the code page of their country: "руб" looks like "ðóá", and "Kč" like "Kè".
QString CurrencyCodeOf(const QString& typed, const QString& ofCountry)
{
    QString code = CodeOfReadableSign(typed, ofCountry);
    const QByteArray bytes = WideToCp1252(typed);
    const bool isOfAnotherPage = code.isEmpty() && CurrenciesOf(typed).isEmpty() && IsCp1252Text(typed) &&
                                 std::ranges::any_of(bytes, [](char c) { return uchar(c) >= 0x80; });
    if (isOfAnotherPage)
        for (int codePage : {1250, 1251, 1253, 1254, 932, 936, 949})
            if (code.isEmpty())
                code = CodeOfReadableSign(CodePageToWide(bytes, codePage), ofCountry);
    return code.isEmpty() ? typed : code;
}

// In German and French, in which our users write them. Qt knows each country's own and English name.
static const QMap<QString, QStringList>& OtherNamesOfTerritories()
{
    static const QMap<QString, QStringList> names = {
        {"AT", {"AUTRICHE"}},
        {"BG", {"BULGARIEN", "BULGARIE"}},
        {"CA", {"KANADA"}},
        {"CN", {"CHINE"}},
        {"CY", {"ZYPERN", "CHYPRE"}},
        {"CZ", {"TSCHECHIEN", "TSCHECHISCHE REPUBLIK", "TCHÉQUIE", "RÉPUBLIQUE TCHÈQUE", "CZECH REPUBLIC"}},
        {"DE", {"ALLEMAGNE"}},
        {"DK", {"DÄNEMARK", "DANEMARK"}},
        {"EE", {"ESTLAND", "ESTONIE"}},
        {"ES", {"SPANIEN", "ESPAGNE"}},
        {"FI", {"FINNLAND", "FINLANDE"}},
        {"FR", {"FRANKREICH"}},
        {"GB",
         {"GROSSBRITANNIEN", "GREAT BRITAIN", "VEREINIGTES KÖNIGREICH", "ROYAUME-UNI", "GRANDE-BRETAGNE",
          "ENGLAND"}},
        {"GR", {"GRIECHENLAND", "GRÈCE"}},
        {"HR", {"KROATIEN", "CROATIE"}},
        {"HU", {"UNGARN", "HONGRIE"}},
        {"IE", {"IRLAND", "IRLANDE"}},
        {"IN", {"INDIEN", "INDE"}},
        {"IS", {"ISLAND", "ISLANDE"}},
        {"JP", {"JAPON"}},
        {"LT", {"LITAUEN", "LITUANIE"}},
        {"LV", {"LETTLAND", "LETTONIE"}},
        {"MT", {"MALTE"}},
        {"NL", {"NIEDERLANDE", "PAYS-BAS", "HOLLAND"}},
        {"NO", {"NORWEGEN", "NORVÈGE"}},
        {"PL", {"POLEN", "POLOGNE"}},
        {"RO", {"RUMÄNIEN", "ROUMANIE"}},
        {"RS", {"SERBIEN", "SERBIE"}},
        {"RU", {"RUSSLAND", "RUSSIE"}},
        {"SE", {"SCHWEDEN", "SUÈDE"}},
        {"SI", {"SLOWENIEN", "SLOVÉNIE"}},
        {"SK", {"SLOWAKEI", "SLOVAQUIE"}},
        {"TR", {"TÜRKEI", "TURQUIE"}},
        {"US", {"USA", "VEREINIGTE STAATEN", "ÉTATS-UNIS"}},
    };
    return names;
}

QString CodeOfTerritory(const QString& country)
{
    static const QHash<QString, QString> codes = [] {
        QHash<QString, QString> all;
        for (const QLocale& locale : AllLocales()) {
            const QString code = QLocale::territoryToCode(locale.territory());
            all[locale.nativeTerritoryName().toUpper()] = code;
            all[QLocale::territoryToString(locale.territory()).toUpper()] = code;
        }
        for (const auto& [code, names] : OtherNamesOfTerritories().asKeyValueRange())
            for (const QString& name : names)
                all[name] = code;
        return all;
    }();
    return codes.value(country.toUpper());
}

QString CurrencyOfTerritory(const QString& country)
{
    const QLocale::Territory territory = QLocale::codeToTerritory(country);
    return territory == QLocale::AnyTerritory
               ? QString()
               : QLocale(QLocale::AnyLanguage, territory).currencySymbol(QLocale::CurrencyIsoCode);
}

bool IsKnownCurrency(const QString& typed) { return !CurrenciesOf(CurrencyCodeOf(typed)).isEmpty(); }

bool IsCurrency(const QString& typed)
{
    const QString code = CurrencyCodeOf(typed);
    const auto isCapital = [](QChar c) { return c.isUpper(); };
    return IsKnownCurrency(typed) || (code.size() <= 4 && std::ranges::all_of(code, isCapital));
}

bool IsCurrencySign(const QString& typed)
{
    return (typed.size() > 1 || HasCurrencySymbol(typed)) && !CurrenciesOf(typed).isEmpty();
}

// A sign that a program has lost or changed has no plain letter; other words have some.
static bool IsUnreadable(const QString& sign)
{
    static const QRegularExpression unreadable(R"(^(\?|[^\x00-\x7F\p{N}])+$)");
    return IsCp1252Text(QString(sign).remove(QChar::ReplacementCharacter)) && sign.contains(unreadable);
}

TCurrencySign JudgeCurrencySign(const QString& sign, const QString& currency)
{
    if (sign.isEmpty() || sign.compare(currency, Qt::CaseInsensitive) == 0)
        return TCurrencySign::Fitting;
    const QString code = CurrencyCodeOf(sign, currency);
    if (code == currency)
        return TCurrencySign::Fitting;
    const QSet<QString> currencies = CurrenciesOf(code);
    if (currencies.isEmpty() || (!currencies.contains(code) && !HasCurrencySymbol(sign)))
        return IsUnreadable(sign) ? TCurrencySign::Unreadable : TCurrencySign::None;
    return currency.isEmpty() ? TCurrencySign::Fitting : TCurrencySign::OfAnotherCurrency;
}

bool HasCents(const QString& currency)
{
    static const QSet<QString> withoutCents = [] {
        QSet<QString> codes;
        for (const QLocale& locale : AllLocales())
            if (CurrencyDecimals(locale) == 0)
                codes += locale.currencySymbol(QLocale::CurrencyIsoCode);
        return codes;
    }();
    return !withoutCents.contains(currency);
}
