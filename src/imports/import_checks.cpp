#include "imports/import_checks.h"

#include "configuration/built_in_tables.h"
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

// As in "1 284,50", "1'284.50" and "1.284,50". The mark of "1.284" could also be a decimal one.
static QString WithoutThousandsMarks(const QString& price)
{
    static const QRegularExpression grouped("^-?\\d{1,3}([\\h.," + apostrophes +
                                            "])\\d{3}(?:\\1\\d{3})*((?!\\1)[.,]\\d*)?$");
    const QRegularExpressionMatch match = grouped.match(price);
    const QString mark = match.captured(1);
    const bool isClear = (mark != "." && mark != ",") || match.hasCaptured(2);
    return match.hasMatch() && isClear ? QString(price).remove(mark) : price;
}

namespace {

struct TTypedPrice
{
    QString number;
    QString sign;  // what stands beside the number, such as "€"
};

enum class TCurrencySign
{
    None,
    Fitting,
    OfAnotherCurrency
};

}  // namespace

static const QRegularExpression noCents("(?<=\\d[.,])" + dashes + "(?=\\D*$)");  // as in "12,-"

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
    static const QRegularExpression parts("^(\\D*?)\\h*(-?\\d[\\d.,\\h" + apostrophes + "]*?)\\h*(\\D*)$");
    QString price = WithWholePart(typed);
    if (const QString raised = raisedCents.match(price).captured(); !raised.isEmpty())
        price.replace(raised, raised.normalized(QString::NormalizationForm_KC));
    const bool isDoubtful = price.contains(likeCents);
    price = WithoutFootnoteMarks(price).replace(noCents, "00");
    if (isDoubtful && !price.contains(cents))
        return {};
    if (IsNumberIgnoringSeparators(price))
        return {WithoutThousandsMarks(price), {}};
    const QRegularExpressionMatch match = parts.match(price);
    return {WithoutThousandsMarks(match.captured(2)), match.captured(1) + match.captured(3)};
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

QString CurrencyCodeOf(const QString& typed, const QString& ofCountry)
{
    static const QHash<QString, QString> names = {// unknown to Qt, or taken for mere letters below
                                                  {"EURO", "EUR"}, {"EUROS", "EUR"},   {"FR", "CHF"},
                                                  {"SFR", "CHF"},  {"FRANKEN", "CHF"}, {"US-DOLLAR", "USD"},
                                                  {"TL", "TRY"},   {"RMB", "CNY"},     {"LEI", "RON"},
                                                  {"ZŁ", "PLN"},   {"KČ", "CZK"},      {"FT", "HUF"}};
    const QString sign = typed.trimmed();
    const QString name = sign.toUpper().remove(u'.');
    if (const QString code = names.value(name, name); CurrenciesOf(code).contains(code))
        return code;
    const QSet<QString> currencies = CurrenciesOf(sign);
    if (currencies.contains(ofCountry) || CurrenciesOf(name).contains(ofCountry))  // "kr" or "Kr."
        return ofCountry;
    const bool isClear = currencies.size() == 1 && HasCurrencySymbol(sign);
    return isClear ? *currencies.begin() : typed;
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
    const QSet<QString> currencies = CurrenciesOf(CurrencyCodeOf(sign));
    if (sign.isEmpty() || sign.compare(currency, Qt::CaseInsensitive) == 0 || currencies.contains(currency))
        return TCurrencySign::Fitting;
    if (currencies.isEmpty() || (!currencies.contains(sign) && !HasCurrencySymbol(sign)))
        return TCurrencySign::None;
    return currency.isEmpty() ? TCurrencySign::Fitting : TCurrencySign::OfAnotherCurrency;
}

void CheckPriceFormat(const QString& country, TArvRecord& record, const TLandCodeRecs& countries,
                      QStringList* messages, bool fillsZero, const QLocale& locale)
{
    const QString typed = record.GetValue(PREISE::P_PREIS);
    const auto [number, sign] = SplitPrice(typed);
    const TCurrencySign meaning = JudgeSign(sign, record.GetValue(PREISE::P_WKZ));
    if (!IsNumberIgnoringSeparators(number) || meaning == TCurrencySign::None)
        return;
    const std::optional<double> amount =
        meaning == TCurrencySign::Fitting ? TryTextToFloatWithDot(number) : std::nullopt;
    if (!amount && messages)
        *messages += DescribeWrongPrice(record, typed);
    const TCurrencyRec* entry = amount == 0 && fillsZero ? countries.FindByCode(country) : nullptr;
    record.SetValue(PREISE::P_PREIS, !amount ? TranslateText("!!Zahlenformat?")
                                     : entry ? entry->text
                                             : LocalizeDecimalText(number, locale));
}

static const QRegularExpression likeThousands("^[1-9]\\d{0,2}[.,]\\d{3}$");

void TDecimalMarks::Add(const TArvRecord& record)
{
    const QString price = record.GetValue(PREISE::P_PREIS);
    static const QRegularExpression mark("[.,]");
    static const QRegularExpression notZero("[1-9]");
    const auto [number, sign] = SplitPrice(price);
    const qsizetype place = number.lastIndexOf(mark);
    if (place < 0 || !IsNumberIgnoringSeparators(number) || !number.contains(notZero) ||
        JudgeSign(sign, record.GetValue(PREISE::P_WKZ)) != TCurrencySign::Fitting)
        return;
    if (const qsizetype first = number.indexOf(mark); first != place)  // "1.190.000" or "1.190,50"
        m_ofThousands += number[first];
    else if (likeThousands.match(number).hasMatch())
        m_doubtful[number[place]] = price;
    else if (!price.contains(noCents))  // "586.-" also stands in lists with thousands as "1.190"
        m_ofDecimals += number[place];
}

bool TDecimalMarks::IsBetweenThousands(QChar mark) const
{
    return !m_ofDecimals.isEmpty() && !m_ofDecimals.contains(mark);
}

void TDecimalMarks::Settle(TArvRecord& record) const
{
    static const QRegularExpression mark("[.,]");
    const QString price = record.GetValue(PREISE::P_PREIS);
    const QString number = SplitPrice(price).number;
    if (likeThousands.match(number).hasMatch() && IsBetweenThousands(number[number.indexOf(mark)]))
        record.SetValue(PREISE::P_PREIS, QString(price).replace(number, QString(number).remove(mark)));
}

QStringList TDecimalMarks::DescribeDoubt() const
{
    for (const auto& [mark, price] : m_doubtful.asKeyValueRange())
        if (!IsBetweenThousands(mark) && (m_ofDecimals != QSet{mark} || m_ofThousands.contains(mark)))
            return {WideFormat(TranslateText("!!Preise wie %s wurden mit drei Nachkommastellen gelesen. Sind "
                                             "Tausender gemeint, speichern Sie die Preisliste ohne "
                                             "Tausendertrennzeichen, und laden Sie sie noch einmal."),
                               {price})};
    return {};
}
