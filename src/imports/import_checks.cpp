#include "imports/import_checks.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/edits/typed_numbers.h"

#include <QRegularExpression>

static QString ErrorIn(const QString& caption, const QString& text)
{
    return TranslateText("!!Fehler in") + u' ' + TranslateText(caption) + ": " + TranslateText(text);
}

TImportAction ParseImportAction(const QString& text)
{
    const QString action = TrimWide(WideUpperCase(text));
    if (action == "UPDATE")
        return TImportAction::Update;
    return action == "DELETE" ? TImportAction::Delete : TImportAction::Insert;
}

void ReportUnmappedField(QStringList& findings, const QString& caption, const QString& systemField,
                         const TExcelUmsetzListe& mapping)
{
    findings += ErrorIn(caption, "!!Das Feld") + " \"" + mapping.GetSystemFieldCaption(systemField) + "\" " +
                TranslateText("!!wurde nicht zugeordnet!");
}

void ReportDuplicateFields(QStringList& findings, const QString& caption, const QStringList& fields)
{
    findings += ErrorIn(caption, "!!Folgende Felder wurden doppelt zugeordnet");
    findings += fields;
}

void ReportFieldsNotInDatabase(QStringList& findings, const QString& caption, const QStringList& fields)
{
    findings += ErrorIn(caption, "!!Folgende Felder sind nicht in Datenbank vorhanden");
    findings += fields;
}

void ReportLanguageMissing(QStringList& findings, const QString& caption, const QString& field)
{
    findings += WideFormat(TranslateText("!!Fehler in %s: Dem Feld %s muß eine Sprache zugeordnet werden"),
                           {TranslateText(caption), field});
}

static bool CheckLanguages(const TArvConfig& config, const TExcelUmsetzListe& mapping, QStringList& findings,
                           const QString& caption)
{
    const auto description = config.GetDataBaseDescription();
    bool isFine = true;
    for (int column = 0; column < mapping.Count(); ++column) {
        const TExcelUmsetzFeld& targets = mapping.GetColumn(column);
        for (int i = 0; i < targets.TargetCount(); ++i) {
            const TArvDataBaseField* field = description->FindFieldByKey(targets.GetTarget(i));
            if (!field || !field->isMultiLanguage || !targets.GetTargetLanguage(i).isEmpty())
                continue;
            ReportLanguageMissing(findings, caption, targets.GetTarget(i));
            isFine = false;
        }
    }
    return isFine;
}

bool CheckColumnMapping(const TArvConfig& config, const TExcelUmsetzListe& mapping, QStringList& findings,
                        const QStringList& requiredFields, const QString& caption)
{
    const qsizetype before = findings.size();
    for (const QString& field : requiredFields)
        if (!mapping.IsMapped(field))
            ReportUnmappedField(findings, caption, field, mapping);
    if (const QStringList fields = mapping.GetDuplicateFields(); !fields.isEmpty())
        ReportDuplicateFields(findings, caption, fields);
    if (const QStringList fields = mapping.GetFieldsNotInDatabase(config); !fields.isEmpty())
        ReportFieldsNotInDatabase(findings, caption, fields);
    const bool namesLanguage = mapping.IsMapped(SystemField::Language);  // in a column of its own
    return (namesLanguage || CheckLanguages(config, mapping, findings, caption)) && findings.size() == before;
}

QString DescribePriceCount(int count)
{
    return TranslateText("!!Eingelesene Preise:") + u' ' + QString::number(count);
}

QString JoinFirst(const QStringList& names, int mostShown)
{
    const QString shown = names.mid(0, mostShown).join(", ");
    return names.size() > mostShown ? shown + ", …" : shown;
}

bool IsNumberIgnoringSeparators(const QString& text)
{
    return IsIntegerChars(RemoveChar(RemoveChar(text, u'.'), u','));
}

static const QString dashes = "[\\p{Pd}−]+";

bool IsDash(const QString& cell)
{
    static const QRegularExpression dash("^\\p{Sc}?\\h*" + dashes + "\\h*\\p{Sc}?$");
    return cell.contains(dash);
}

QString DescribeWrongPrice(const TArvRecord& record, const QString& price)
{
    if (record.HasField(PREISE::P_MATNR))
        return WideFormat(TranslateText("!!Preis zu Materialnummer %s = %s im falschen Zahlenformat"),
                          {record.GetValue(PREISE::P_MATNR), price});
    return WideFormat(TranslateText("!!Preis %s im falschen Zahlenformat"), {price});
}

namespace {

struct TTypedPrice
{
    QString number = {};   // without marks between its thousands; "1.284" may still have one
    QString sign = {};     // what stands beside the number, such as "€"
    QChar groupMark = {};  // that was between its thousands
};

enum class TCurrencySign
{
    None,
    Fitting,
    OfAnotherCurrency
};

}  // namespace

static const QRegularExpression noCents("(?<=\\d)[.,:]" + dashes + "(?=\\D*$)");  // as in "12,-"

// All marks before the dash of "1.250.-" part thousands.
static QString WithCents(QString price)
{
    const bool hasCommas = price.first(std::max<qsizetype>(price.indexOf(noCents), 0)).contains(u',');
    return price.replace(noCents, hasCommas ? ".00" : ",00");
}

// "-.90" and ".90" are 90 cents. Behind letters, as in "Fr.90", the mark belongs to the currency.
static QString WithWholePart(QString price)
{
    static const QRegularExpression noWholePart("((?<!\\d)" + dashes + "|(?<![^\\h\\p{Sc}]))(?=[.,]\\d)");
    return price.replace(noWholePart, "0");
}

static const QString raisedDigit = "[⁰¹²³⁴-⁹]";

// A mark is "*", "¹", "1)" behind a blank and the like; several may follow each other. None stands between
// digits or right behind a decimal mark.
QString WithoutFootnoteMarks(const QString& text)
{
    static const QString mark =
        R"((?:[*†‡]+\)?|(?<=\h)\d\d?\)|(?<=[\h\d])[a-z]\)|)" + raisedDigit + "+[)⁾]?)";
    static const QString marks = "(?>\\h*" + mark + "(?:[,;]?\\h*" + mark + ")*)";
    static const QRegularExpression besideNumber("(?<!\\h)(?<!\\d[.,])(?:(?<!\\d)" + marks + '|' + marks +
                                                 "(?!\\h*\\d))");
    return QString(text).remove(besideNumber);
}

// Raised digits may be the cents of a price, as in "12,⁵⁰". Those of "12⁵⁰" could be either.
static TTypedPrice SplitPrice(const QString& typed)
{
    static const QRegularExpression raisedCents("(?<=\\d[.,])" + raisedDigit + "{2}(?!" + raisedDigit + ')');
    static const QRegularExpression likeCents("⁰|" + raisedDigit + "{2}");
    static const QRegularExpression cents("\\d[.,]\\d\\d(?!\\d)");
    static const QRegularExpression parts("^'?(\\D*?)\\h*(-?\\d(?:[\\d.,\\h" + apostrophes +
                                          "]*[\\d.,])?)\\h*(\\D*)$");
    // French programs part thousands by a blank that older files can't hold, and write "1?284,50".
    static const QRegularExpression lostBlank("(?<=\\d)\\?(?=\\d{3})");
    QString price = WithWholePart(WithUsualDigits(typed)).replace(lostBlank, " ");
    if (const QString raised = raisedCents.match(price).captured(); !raised.isEmpty())
        price.replace(raised, raised.normalized(QString::NormalizationForm_KC));
    const bool isDoubtful = price.contains(likeCents);
    price = WithCents(WithoutFootnoteMarks(price));
    if (isDoubtful && !price.contains(cents))
        return {};
    const QRegularExpressionMatch match = parts.match(price);
    const QString amount = match.captured(2);
    const QString number = WithoutGroupMarks(amount, {});
    static const QRegularExpression mark("\\D");
    return {.number = number,
            .sign = match.captured(1) + match.captured(3),
            .groupMark = number == amount ? QChar() : amount[amount.indexOf(mark, 1)]};
}

// The currencies of all countries by their codes and signs: "$" is that of many.
static QHash<QString, QSet<QString>> CollectCurrencies()
{
    QHash<QString, QSet<QString>> currencies;
    for (const QLocale& locale :
         QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyTerritory)) {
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
        for (const QLocale& locale :
             QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyTerritory)) {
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

bool IsCurrency(const QString& typed)
{
    const QString code = CurrencyCodeOf(typed);
    const auto isCapital = [](QChar c) { return c.isUpper(); };
    return !CurrenciesOf(code).isEmpty() || (code.size() <= 4 && std::ranges::all_of(code, isCapital));
}

bool IsCurrencySign(const QString& typed)
{
    return (typed.size() > 1 || HasCurrencySymbol(typed)) && !CurrenciesOf(typed).isEmpty();
}

static TCurrencySign JudgeSign(const QString& sign, const QString& currency)
{
    const QString code = CurrencyCodeOf(sign, currency);
    if (sign.isEmpty() || code.compare(currency, Qt::CaseInsensitive) == 0)
        return TCurrencySign::Fitting;
    const QSet<QString> currencies = CurrenciesOf(code);
    if (currencies.isEmpty() || (!currencies.contains(code) && !HasCurrencySymbol(sign)))
        return TCurrencySign::None;
    return currency.isEmpty() ? TCurrencySign::Fitting : TCurrencySign::OfAnotherCurrency;
}

void CheckPriceFormat(const QString& country, TArvRecord& record, const TLandCodeRecs& countries,
                      QStringList* messages, bool fillsZero, const QLocale& locale, const QString& field)
{
    const QString typed = record.GetValue(field);
    const auto [number, sign, groupMark] = SplitPrice(typed);
    const TCurrencySign meaning = JudgeSign(sign, record.GetValue(PREISE::P_WKZ));
    if (!IsNumberIgnoringSeparators(number) || meaning == TCurrencySign::None)
        return;
    const std::optional<double> amount =
        meaning == TCurrencySign::Fitting ? TryTextToFloatWithDot(number) : std::nullopt;
    if (!amount && messages)
        *messages += DescribeWrongPrice(record, typed);
    const TCurrencyRec* entry = amount == 0 && fillsZero ? countries.FindByCode(country) : nullptr;
    record.SetValue(field, !amount ? TranslateText("!!Zahlenformat?")
                           : entry ? entry->text
                                   : LocalizeDecimalText(number, locale));
}

// "1,250" yen are more than a thousand.
static bool HasCents(const QString& currency)
{
    static const QSet<QString> withoutCents = [] {
        QSet<QString> codes;
        for (const QLocale& locale :
             QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyTerritory))
            if (CurrencyDecimals(locale) == 0)
                codes += locale.currencySymbol(QLocale::CurrencyIsoCode);
        return codes;
    }();
    return !withoutCents.contains(currency);
}

static const QRegularExpression likeThousands("^[1-9]\\d{0,2}([.,])\\d{3}$");

void TDecimalMarks::Add(const TArvRecord& record, const QString& field)
{
    static const QRegularExpression decimals("^-?\\d+([.,])(\\d+)$");
    static const QRegularExpression notZero("[1-9]");
    const QString price = record.GetValue(field);
    const QString currency = record.GetValue(PREISE::P_WKZ);
    const auto [number, sign, groupMark] = SplitPrice(price);
    if (JudgeSign(sign, currency) != TCurrencySign::Fitting)
        return;
    if (!groupMark.isNull())
        m_ofThousands += groupMark;
    const QRegularExpressionMatch match = decimals.match(number);
    if (!match.hasMatch() || !number.contains(notZero) || price.contains(noCents))
        return;
    const QChar mark = match.capturedView(1).front();
    if (!number.contains(likeThousands)) {
        (match.capturedLength(2) == 2 ? m_ofCents : m_ofDecimals) += mark;
        return;
    }
    m_doubtful[mark] = price;
    if (!HasCents(currency))
        m_ofThousands += mark;
}

bool TDecimalMarks::PartsThousands(QChar mark) const
{
    const QSet<QChar> decimalMarks = m_ofDecimals + m_ofCents;
    return !decimalMarks.contains(mark) &&
           (m_ofThousands.contains(mark) || (m_ofThousands.isEmpty() && !decimalMarks.isEmpty()));
}

void TDecimalMarks::Settle(TArvRecord& record, const QString& field) const
{
    const auto [number, sign, groupMark] = SplitPrice(record.GetValue(field));
    const QString mark = likeThousands.match(number).captured(1);
    if (!mark.isEmpty() && PartsThousands(mark[0]))
        record.SetValue(field, QString(number).remove(mark) + sign);
}

QStringList TDecimalMarks::DescribeDoubt() const
{
    for (const auto& [mark, price] : m_doubtful.asKeyValueRange())
        if (!PartsThousands(mark) && (!m_ofDecimals.contains(mark) || m_ofThousands.contains(mark)))
            return {WideFormat(TranslateText("!!Preise wie %s wurden mit drei Nachkommastellen gelesen. Sind "
                                             "Tausender gemeint, speichern Sie die Preisliste ohne "
                                             "Tausendertrennzeichen, und laden Sie sie noch einmal."),
                               {price})};
    return {};
}
