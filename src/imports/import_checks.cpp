/*
 * Checks how columns are mapped to fields and turns typed prices into numbers the program can
 * read, with findings collected as translated lines for the user. Prices pass through SplitPrice,
 * which parts the number from what stands beside it, and both CheckPriceFormat and TPriceNotation
 * build on that. TPriceNotation works over a whole list: Add must have seen its prices, and
 * Compare the former ones, before Settle or DescribeDoubt can judge a mark such as that in
 * "1.335". Settle belongs before CheckPriceFormat, which rewrites each price by itself and no
 * longer asks what the rest of the list shows.
 */
#include "imports/import_checks.h"

#include "configuration/built_in_tables.h"
#include "configuration/countries_and_currencies.h"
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
    // One line for the heading, then one for each field.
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
            // A target that isn't in the database is passed over, because CheckColumnMapping
            // reports it through GetFieldsNotInDatabase.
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
    // The list may already hold findings of other checks; only what is added from here on makes
    // the result false.
    const qsizetype before = findings.size();
    for (const QString& field : requiredFields)
        if (!mapping.IsMapped(field))
            ReportUnmappedField(findings, caption, field, mapping);
    if (const QStringList fields = mapping.GetDuplicateFields(); !fields.isEmpty())
        ReportDuplicateFields(findings, caption, fields);
    if (const QStringList fields = mapping.GetFieldsNotInDatabase(config); !fields.isEmpty())
        ReportFieldsNotInDatabase(findings, caption, fields);
    // With such a column each row names its language, so the mapped fields need none.
    const bool namesLanguage = mapping.IsMapped(SystemField::Language);  // in a column of its own
    return (namesLanguage || CheckLanguages(config, mapping, findings, caption)) && findings.size() == before;
}

QString DescribePriceCount(int count)
{
    return TranslateText("!!Eingelesene Preise:") + u' ' + QString::number(count);
}

QString JoinFirst(const QStringList& names, int mostShown)
{
    // The names "A", "B" and "C" with mostShown 2 give "A, B, …"; with 3 there are no dots.
    const QString shown = names.mid(0, mostShown).join(", ");
    return names.size() > mostShown ? shown + ", …" : shown;
}

bool IsNumberIgnoringSeparators(const QString& text)
{
    return IsIntegerChars(RemoveChar(RemoveChar(text, u'.'), u','));
}

// The minus sign "−" is a mathematical symbol in Unicode, not a dash, so \p{Pd} doesn't cover it.
static const QString dashes = "[\\p{Pd}−]+";

bool IsDash(const QString& cell)
{
    // A currency sign may stand on either side, as in "- €" or "€ –". A digit anywhere prevents a
    // match, so negative prices aren't taken for dashes.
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

// All empty when the price could not be split, so callers have to test the number.
struct TTypedPrice
{
    QString number = {};   // without marks between its thousands; "1.284" may still have one
    QString sign = {};     // what stands beside the number, such as "€"
    QChar groupMark = {};  // that was between its thousands
};

}  // namespace

// "-.90" and ".90" are 90 cents. Behind letters, as in "Fr.90", the mark belongs to the currency.
static QString WithWholePart(QString price)
{
    // The doubled negation also matches at the start of the text. A dash is replaced along with
    // the gap, so "-.90" becomes "0.90" and not a negative price; a dash behind a digit stays.
    static const QRegularExpression noWholePart("((?<!\\d)" + dashes + "|(?<![^\\h\\p{Sc}]))(?=[.,]\\d)");
    return price.replace(noWholePart, "0");
}

// The raised 1, 2 and 3 lie apart from the others in Unicode, so a single range wouldn't do.
static const QString raisedDigit = "[⁰¹²³⁴-⁹]";

// A mark is "*", "¹", "1)" behind a blank and the like; several may follow each other. None stands between
// digits or right behind a decimal mark.
QString WithoutFootnoteMarks(const QString& text)
{
    static const QString mark =
        R"((?:[*†‡]+\)?|(?<=\h)\d\d?\)|(?<=[\h\d])[a-z]\)|)" + raisedDigit + "+[)⁾]?)";
    // The group is atomic: a run of marks can't give back its last one to get past the test for a
    // digit behind it.
    static const QString marks = "(?>\\h*" + mark + "(?:[,;]?\\h*" + mark + ")*)";
    // Marks go when no digit is before them or none is behind them, so "12,50 1)" becomes "12,50"
    // while "1²3" stays. The first test makes a match begin with the blanks before a mark, which
    // go too.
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
    // Has to come before WithoutFootnoteMarks, which takes raised digits for marks. "12,⁵⁰"
    // becomes "12,50" here.
    if (const QString raised = raisedCents.match(price).captured(); !raised.isEmpty())
        price.replace(raised, raised.normalized(QString::NormalizationForm_KC));
    // Two raised digits, or a raised zero, are accepted as footnotes only if the price has two
    // ordinary decimals besides, as in "12,50²³". Otherwise the result is empty, so that no cents
    // are lost unnoticed.
    const bool isDoubtful = price.contains(likeCents);
    price = WithCents(WithoutFootnoteMarks(price));
    if (isDoubtful && !price.contains(cents))
        return {};
    const QRegularExpressionMatch match = parts.match(price);
    const QString amount = match.captured(2);
    const QString number = WithoutGroupMarks(amount, {});
    static const QRegularExpression mark("\\D");
    // The search begins at 1 to step over a minus sign. When the number differs from the amount,
    // marks were taken out, and the first character that isn't a digit is one of them.
    return {.number = number,
            .sign = match.captured(1) + match.captured(3),
            .groupMark = number == amount ? QChar() : amount[amount.indexOf(mark, 1)]};
}

void CheckPriceFormat(const QString& country, TArvRecord& record, const TLandCodeRecs& countries,
                      QStringList* messages, bool fillsZero, const QLocale& locale, const QString& field)
{
    const QString typed = record.GetValue(field);
    const auto [number, sign, groupMark] = SplitPrice(typed);
    const TCurrencySign meaning = JudgeCurrencySign(sign, record.GetValue(PREISE::P_WKZ));
    // Text without a number, or with a sign that has no clear meaning, stays as it was typed and
    // isn't reported.
    if (!IsNumberIgnoringSeparators(number) || meaning == TCurrencySign::None ||
        meaning == TCurrencySign::Unreadable)
        return;
    // Another currency than the record's gives no amount, just like a number that can't be read,
    // and so leads to the message and the replacement.
    const std::optional<double> amount =
        meaning == TCurrencySign::Fitting ? TryTextToFloatWithDot(number) : std::nullopt;
    if (!amount && messages)
        *messages += DescribeWrongPrice(record, typed);
    // An amount that is missing doesn't equal 0, so an unreadable price is never replaced by the
    // text of the country.
    const TCurrencyRec* entry = amount == 0 && fillsZero ? countries.FindByCode(country) : nullptr;
    record.SetValue(field, !amount ? TranslateText("!!Zahlenformat?")
                           : entry ? entry->text
                                   : LocalizeDecimalText(number, locale));
}

// One to three digits without a leading zero, a mark and exactly three digits. "0.335" and
// "1335.000" don't match, since their mark can't stand between thousands.
static const QRegularExpression likeThousands("^[1-9]\\d{0,2}([.,])\\d{3}$");

void TPriceNotation::Add(const TArvRecord& record, const QString& field)
{
    static const QRegularExpression decimals("^-?\\d+([.,])(\\d+)$");
    static const QRegularExpression notZero("[1-9]");
    const QString price = record.GetValue(field);
    const QString currency = record.GetValue(PREISE::P_WKZ);
    const auto [number, sign, groupMark] = SplitPrice(price);
    const TCurrencySign meaning = JudgeCurrencySign(sign, currency);
    if (number.isEmpty() || (meaning != TCurrencySign::Fitting && meaning != TCurrencySign::Unreadable))
        return;
    // A price without a sign adds an empty one. That makes two entries for the currency, and
    // Settle then takes no sign away.
    m_signs[currency] += sign;
    if (!groupMark.isNull())
        m_ofThousands += groupMark;
    const QRegularExpressionMatch match = decimals.match(number);
    // Zeros such as "0,00" and prices that WithCents has to complete don't show how the list
    // writes decimals.
    if (!match.hasMatch() || !number.contains(notZero) || WithCents(price) != price)
        return;
    const QChar mark = match.capturedView(1).front();
    // "586,25" puts the comma among the marks before cents, "1,5" among those before other
    // decimals. The two are kept apart because a mark before cents may still be followed by three
    // decimals elsewhere in the list.
    if (!number.contains(likeThousands)) {
        (match.capturedLength(2) == 2 ? m_ofCents : m_ofDecimals) += mark;
        return;
    }
    // The last such price is kept for each mark, as the example in DescribeDoubt.
    m_doubtful[mark] = price;
    // In a currency without cents, three digits behind a mark can't be decimals.
    if (!HasCents(currency))
        m_ofThousands += mark;
}

void TPriceNotation::Compare(const TArvRecord& record, const TArvRecord& former, const QString& field)
{
    const QString number = SplitPrice(record.GetValue(field)).number;
    const QString mark = likeThousands.match(number).captured(1);
    const double before = TextToFloatWithDot(SplitPrice(former.GetValue(field)).number);
    // A former price of zero or less has no factor to compare, and would be divided by.
    if (mark.isEmpty() || before <= 0)
        return;
    // The nearer one is that from which the price has changed by the smaller factor.
    const double withDecimals = TextToFloatWithDot(number);
    const double withThousands = withDecimals * 1000;
    TComparison& compared = m_compared[mark[0]];
    // With "1.335" and a former price of 1290, the factors are about 966 and 1.03, so thousands
    // are counted; with 1.29 it would be decimals.
    ++(before / withDecimals > withThousands / before ? compared.thousands : compared.decimals);
}

std::optional<bool> TPriceNotation::PartsThousandsByTexts(QChar mark) const
{
    const QSet<QChar> decimalMarks = m_ofDecimals + m_ofCents;
    const bool isOfThousands = m_ofThousands.contains(mark);
    // A mark never met before decimals parts thousands if it was met there, or if another mark is
    // the decimal one and nothing else parts thousands. So "586,25" settles "1.335", but beside "1
    // 284,50" the point stays in doubt.
    if (!decimalMarks.contains(mark) &&
        (isOfThousands || (m_ofThousands.isEmpty() && !decimalMarks.isEmpty())))
        return true;
    // With two decimals alone the answer remains open, and also when the mark was met in both
    // roles.
    return m_ofDecimals.contains(mark) && !isOfThousands ? std::optional(false) : std::nullopt;
}

bool TPriceNotation::PartsThousands(QChar mark) const
{
    const TComparison compared = m_compared.value(mark);
    // Nine former prices against one are enough, eight are not, and at least one must speak for
    // thousands. Without any comparison the mark counts as a decimal one.
    const bool wereThousands = compared.thousands > 0 && compared.thousands >= 9 * compared.decimals;
    return PartsThousandsByTexts(mark).value_or(wereThousands);
}

void TPriceNotation::Settle(TArvRecord& record, const QString& field) const
{
    const QString currency = record.GetValue(PREISE::P_WKZ);
    auto [number, sign, groupMark] = SplitPrice(record.GetValue(field));
    const QString mark = likeThousands.match(number).captured(1);
    const bool hasGroups = !mark.isEmpty() && PartsThousands(mark[0]);
    // A single entry means that all prices of the currency carry this sign; one cell without it is
    // enough to keep the sign in place.
    const bool isSignOfAll =
        m_signs.value(currency).size() == 1 && JudgeCurrencySign(sign, currency) == TCurrencySign::Unreadable;
    if (hasGroups)
        number.remove(mark);
    if (isSignOfAll)
        sign.clear();
    // Other prices keep their typed text. A sign that stays is put behind the number, so "€ 1.335"
    // becomes "1335€".
    if (hasGroups || isSignOfAll)
        record.SetValue(field, number + sign);
}

// Former prices that are near those with decimals settle no doubt: an earlier list may have been misread.
QStringList TPriceNotation::DescribeDoubt() const
{
    // Doubt remains where the texts decide nothing and the former prices don't speak for
    // thousands, so that three decimals were read. The first such mark ends the search, which
    // limits the result to one line.
    for (const auto& [mark, price] : m_doubtful.asKeyValueRange())
        if (!PartsThousandsByTexts(mark).has_value() && !PartsThousands(mark))
            return {WideFormat(TranslateText("!!Preise wie %s wurden mit drei Nachkommastellen gelesen. Sind "
                                             "Tausender gemeint, speichern Sie die Preisliste ohne "
                                             "Tausendertrennzeichen, und laden Sie sie noch einmal."),
                               {price})};
    return {};
}
