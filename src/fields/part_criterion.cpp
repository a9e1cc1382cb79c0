/*
 * Turns what the user typed for a field into a criterion, and tests stored texts against it.
 * MakeCriterion chooses the kind by the field's data type and brings the value into a common
 * spelling. SqlWords and SqlPattern make rough patterns of it for the database, while Matches
 * compares a text more closely in memory. AllReadingsOf gives further lists for the same input,
 * each read in another way; for these, ReadAs changes the value first and then sets the flags that
 * the patterns and Matches go by.
 */
#include "fields/part_criterion.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "configuration/database_description.h"
#include "configuration/parts_list_description_io.h"
#include "fields/data_types.h"
#include "foundation/text/number_groups.h"
#include "foundation/text/numbers.h"
#include "foundation/text/patterns.h"
#include "foundation/text/search_words.h"
#include "foundation/text/text.h"
#include "foundation/text/typed_part_numbers.h"

#include <algorithm>

namespace {

bool IsQuoted(const QString& text)
{
    return text.size() > 1 && text.startsWith(u'\'') && text.endsWith(u'\'');
}

QString Quoted(const QString& text) { return u'\'' + text + u'\''; }

QSet<QString> PicturesIn(const QString& value)
{
    QSet<QString> names;
    for (const QString& name : TDataTypePlain::SplitValues(value))
        names += name.trimmed();
    names -= QString();
    return names;
}

// The x between sizes, and what stands around it
const QRegularExpression sizeSign("(?<=\\d)[ *]*x[ *]*(?=\\D?\\d)",
                                  QRegularExpression::CaseInsensitiveOption);

// "40/55/8" and "M12/45" are sizes, but "1/4" and "5/16" are fractions, and "6204/2RS" is a bearing.
const QRegularExpression
    slashInSize("(?<=\\d\\d|[/M]\\d)/(?=\\d+\\b)|(?<=\\d)/(?=\\d+/\\d|(?!16|32|64)\\d\\d+\\b)",
                QRegularExpression::CaseInsensitiveOption);

const QRegularExpression decimalMark("(?<=\\d)[.,](?=\\d)");

// "Bague d'usure" is found with any apostrophe, "8 × 40" as "8x40", "1.5" as "1,5", and "ＬＥＤ" as "LED".
QString InPlainSigns(const QString& text)
{
    // The Cyrillic letter only looks like an x, and sizeSign would pass it over.
    static const QRegularExpression cyrillicX("(?<=\\d)\\s*[хХ]\\s*(?=\\d)");
    return WithKeyboardSigns(WithUsualDigits(text).remove(QChar::SoftHyphen))
        .replace(cyrillicX, "x")
        .replace(slashInSize, "x")
        .replace(sizeSign, "x")
        .replace(decimalMark, ".")
        .replace(u'’', u'\'')
        .replace(u'²', u'2')
        .replace(u'³', u'3');
}

QString LongestWord(const QString& words) { return std::ranges::max(words.split(u' '), {}, &QString::size); }

// The database takes "×" for no "x", "¼" for no "1/4", "–" for no "-", "’" for no "'", "²" for no "2", and
// "ş" for no "ș".
QString WithoutSigns(QString pattern)
{
    static const QRegularExpression fraction("\\d/\\d+");
    static const QRegularExpression power("(?<=[\\dcdkm]m)[23](?!\\d)",
                                          QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression openSize("(?<=\\d)x$", QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression romanian("[ȘșȚț]");
    return pattern.replace(sizeSign, "*")
        .replace(openSize, "?")
        .replace(fraction, "*")
        .replace(decimalMark, "?")
        .replace(power, "?")
        .replace(romanian, "?")
        .replace(u'-', u'?')
        .replace(u'\'', u'?');
}

// What stands at the ends of words, for patterns that are held against words.
QString WithoutPunctuation(QString text)
{
    // Only at the ends of words, so "1.5" keeps its point, while "(M8)," becomes " M8 ".
    static const QRegularExpression signs("[,;:.)\"]+(?=\\s|$)|(?<!\\S)[(\"]+");
    return text.replace(signs, " ");
}

// "O-ring, M8 x 25 mm, M4 x, M6x*" are the words "O-ring", "M8x25", "M4" and "M6x".
QString WithoutLooseSigns(const QString& typed)
{
    // InPlainSigns has to come before this: it joins "M8 x 25", which would lose its x here.
    static const QRegularExpression looseX("(?<=\\d) x\\*?(?=\\s|$)|(?<=\\dx)\\*(?=\\s|$)",
                                           QRegularExpression::CaseInsensitiveOption);
    QString words = WithoutPunctuation(typed.simplified()).simplified().replace(looseX, "");
    // Few descriptions have the unit, but "5 mm" alone would find every 5.
    static const QRegularExpression unit("(?<=\\d) ?mm(?=\\s|$)", QRegularExpression::CaseInsensitiveOption);
    // "30 mm x 8 mm" becomes "30 x 8" and then "30x8". If the units went before looseX is applied,
    // the x would be lost.
    if (const QString sizes = QString(words).replace(unit, "").replace(sizeSign, "x"); sizes.size() > 1)
        words = sizes;
    // Where only signs were typed, they are looked for themselves.
    return words.isEmpty() ? typed.simplified() : words;
}

// Between a letter and a digit
const QRegularExpression sizeStart("(?<=\\pL)(?=\\d)|(?<=\\d)(?=\\pL)");
const QRegularExpression gapInSize("(?<=\\pL)[ -](?=\\d)|(?<=\\d)[ -](?=\\pL)");

// "DN80" is "DN 80" or "DN-80" to the database, and "38H7" any of "38 H7" and "38 H 7".
QString WithGaps(const QString& word)
{
    // One place gives "DN?80", which needs exactly one character in the gap. "38H7" has two
    // places, and its "38*H*7" also fits when there is a gap at just one of them.
    const bool isSingle = word.count(sizeStart) == 1;
    return QString(word).replace(sizeStart, isSingle ? QString("?") : QString("*"));
}

// "Radial-Wellendichtring" is written in one word, too, and "O-Ring" is typed as "oring".
const QRegularExpression dashInWord("(?<=\\pL)-(?=\\pL{3})");

// Longer words are asked for with enough gaps.
QString WithDashAfterLetter(const QString& word)
{
    static const QRegularExpression firstLetter("^(\\pL)(?=\\pL{3})");
    return QString(word).replace(firstLetter, "\\1?");
}

// Typed by itself, and no diameter. Chinese words may have just one letter, and stand without gaps.
const QRegularExpression singleLetter("(?<!\\S)(?![øØ])\\p{L&}(?!\\S)");

QString WithLettersOnly(const QString& text)
{
    // Ø is a letter to the pattern, so it is named here to go out with the digits: "Form A, Ø 12"
    // becomes " Form A ". The spaces at both ends let a first or last letter be found like the
    // others.
    static const QRegularExpression others("[^\\pL\\pM]+(Ø[^\\pL\\pM]+)*");
    return QString(u' ' + text + u' ').replace(others, " ");
}

// "O ring" is also written in one word.
const QRegularExpression letterBeforeWord("(?<!\\S)(\\pL) (\\pL{3}\\S*)");

// "M12x45-8.8" is "M12 × 45, 8.8", and "6308/C3" is "6308 C3".
const QRegularExpression joint("(?<=\\d)(-|/(?=\\pL))(?=\\w)");

// With a mark where each number begins, "5x2" isn't part of "25x2". Of other numbers, half may be all that is
// left on a sticker.
QString WithNumberStarts(QString text)
{
    static const QRegularExpression start("(?<![\\d.])(?=\\d)");
    return text.replace(start, QChar(1));
}

bool IsPieceOfNumber(const QString& pattern) { return pattern.startsWith(u'*') && pattern.endsWith(u'*'); }

// "*45678*" is also a piece of "12.345.678".
QString PatternForAnyMarks(const QString& pattern)
{
    return (IsPieceOfNumber(pattern) ? QString("*") : QString()) + PatternForAnySeparators(pattern);
}

// The same number in the digits of Arabic and Persian texts, and in the usual ones
QStringList InOtherDigits(const QString& word)
{
    QStringList all;
    for (const char16_t zero : {u'0', u'\u0660', u'\u06F0'}) {
        QString spelled = word;
        for (QChar& c : spelled)
            if (c.isDigit())
                c = QChar(zero + c.digitValue());
        all += spelled;
    }
    return all;
}

}  // namespace

// Goes by the name of the field, not by its data type. Numbers are compared with their separators
// in mind, other texts word by word.
bool HoldsNumbers(const TStuecklistenFeld& field)
{
    const QStringList numbers = {MAT::M_MATNR,    MAT::M_BESTNR,   KATALOG::K_POS,  KATALOG::K_MENGE,
                                 KATALOG::K_VARI, KATALOG::K_SACH, KATALOG::K_MATNR};
    return numbers.contains(field.GetFieldName());
}

bool TPartCriterion::HasWords() const
{
    return kind == TKind::Pattern && field.isMultiLanguage && !HoldsNumbers(field) && !IsQuoted(value);
}

// One condition for each word, met by any of its spellings. These may be loose, as Matches can
// still turn a record down.
TSqlCondition TPartCriterion::SqlWords(const TSqlField& column) const
{
    QStringList words = value.split(u' ');
    // Not all spellings of a short word can be told, but the others will do.
    const auto isShort = [](const QString& word) { return word.size() < 3; };
    // Short words stay when there are no others, since without words there would be no condition
    // at all.
    if (inAnySpelling && !std::ranges::all_of(words, isShort))
        words.removeIf(isShort);
    words = words.mid(0, 50);  // a whole page that was pasted would be too much for the database
    TSqlCondition all;
    for (QString& word : words) {
        word = InSingular(word, field.language).trimmed();
        const QString typed = WithoutSigns(word);
        QStringList spellings = {typed};
        if (inAnySpelling)
            spellings << PatternForAnySpelling(typed) << WithGaps(typed) << WithDashAfterLetter(typed)
                      << WithoutSigns(QString(word).replace(joint, "*")) << InOtherDigits(typed);
        if (inAnySpelling && HasDigit(word))  // "M12"
            spellings += InOtherAlphabets(WideUpperCase(typed));
        spellings.removeDuplicates();
        const bool isPlain = InPlainLetters(typed) == WideUpperCase(typed);
        if (isPlain)
            spellings.removeAll(typed);  // "plain" finds it, too
        TSqlCondition any;
        for (const QString& spelling : std::as_const(spellings))
            any.AddFunctionCondition("upper", column, "like", u'*' + spelling + u'*', TSqlConnector::Or);
        // "retez" is "řetěz", but a short word with an accent, such as "Öl", would be part of many others.
        if (isPlain || (inAnySpelling && typed.size() > 3))
            any.AddFunctionCondition("plain", column, "like", u'*' + typed + u'*', TSqlConnector::Or);
        all.AddCondition(any);
    }
    return all;
}

// Gives one pattern for the whole criterion, which may find more than Matches accepts. An empty
// one asks nothing of the field.
QString TPartCriterion::SqlPattern() const
{
    if (kind == TKind::Pattern && (IsQuoted(value) || HoldsNumbers(field))) {
        static const QRegularExpression hyphen("(?<=\\w)-(?=\\w)");  // the database takes "–" for no "-"
        if (inPlainLetters)
            return InPlainLetters(PatternForAnyMarks(value));
        if (inAnySpelling)
            return PatternForAnyMarks(value);
        return IsQuoted(value) ? value : QString(value).replace(hyphen, "?");
    }
    if (kind == TKind::Pattern) {
        // There is room for just one word here, so the others are up to Matches.
        const QString word = InSingular(LongestWord(value), field.language).trimmed();
        if (!inAnySpelling)
            return u'*' + WithoutSigns(word) + u'*';
        // The joint has to be replaced first, as WithoutSigns would make a "?" of its hyphen.
        // "M12x45-8.8" becomes "M12x45*8.8", and then "M12*45*8?8".
        return u'*' +
               PatternForAnySpelling(WithoutSigns(QString(word).replace(joint, "*")))
                   .replace(sizeStart, "*") +
               u'*';
    }
    // However many zeros an amount is stored with, it has these digits.
    if (const qint64 whole = std::abs(value.section(u'.', 0, 0).toLongLong());
        kind == TKind::Amount && whole > 0)
        return u'*' + QString::number(whole) + u'*';
    // An amount of 12.5 has given "*12*" above; one of 0.5 has no whole digits to look for and
    // comes here. "?*" asks for at least one character, which would be wrong where an empty field
    // matches as well.
    return Matches({}) ? QString() : "?*";
}

bool TPartCriterion::Matches(const QString& stored) const
{
    if (kind == TKind::YesOrNo)
        return TextToBool(stored) == TextToBool(value);
    // Amounts are compared as numbers, so "12.50" equals "12.5". An empty field is no amount, and
    // isn't found by 0 either.
    if (kind == TKind::Amount)
        return !stored.isEmpty() && TextToFloatWithDot(stored) == TextToFloatWithDot(value);
    const QString text = WideUpperCase(stored);
    const QString wanted = WideUpperCase(value);
    // All the wanted pictures must be there, but the record may have more.
    if (kind == TKind::Pictures)
        return PicturesIn(text).contains(PicturesIn(wanted));
    // The quotes are put around the stored text, so "'M8'" finds "m8" but not "M8x20".
    if (IsQuoted(wanted))
        return Quoted(text) == wanted;
    const auto matches = [this](const QString& signs, const QString& pattern) {
        return inAnySpelling || inPlainLetters || kind == TKind::LongText
                   ? MatchesInAnySpelling(signs, pattern, true)
                   : MatchesWildcard(signs, pattern, Qt::CaseSensitive, true);
    };
    const auto inPlainSigns = [this](QString signs) {
        if (HoldsNumbers(field))
            signs.replace(u'/', u'-');  // between two numbers, it would stand for a size
        return WideUpperCase(InPlainSigns(signs));
    };
    const QString plainText = inPlainSigns(stored);
    const QString plainValue = inPlainSigns(value);
    if (HoldsNumbers(field)) {
        const auto spell = [this](const QString& number) {
            return inPlainLetters ? InPlainLettersAndDigits(number) : WithoutSeparators(number);
        };
        const auto isWrittenOtherwise = [&] {
            // Without separators, the number has to begin with the value. Further in, it counts
            // only when the value has a star at both ends, as "*45678*" has.
            const qsizetype place = spell(stored).indexOf(spell(value));
            return place == 0 || (place > 0 && IsPieceOfNumber(value));
        };
        return matches(plainText, plainValue) || (inAnySpelling && isWrittenOtherwise());
    }
    // "Form A" needs an A by itself, not just some word with an a in it. hasLettersInWords lifts
    // this; AllReadingsOf sets it in its last list.
    const bool mindsLetters = !hasLettersInWords && HasSingleLetters();
    // Each word has to be somewhere in the text, in whatever order. It is tried as a whole word
    // first, then in the singular, and then as a part of a longer word.
    const auto hasWords = [&](const QString& spelled, const QString& words) {
        const QString spelledWords = u' ' + WithoutPunctuation(spelled) + u' ';
        const QString withGaps = WithGapsBesideEastAsian(spelledWords);
        return std::ranges::all_of(words.split(u' '), [&](const QString& word) {
            // A single letter also counts beside digits: "A" is found in "A4", but not in "AB".
            if (mindsLetters && word.contains(singleLetter))
                return matches(WithLettersOnly(withGaps), "* " + word + " *");
            if (matches(spelledWords, "* " + word + " *") || matches(withGaps, "* " + word + " *"))
                return true;
            if (const QString singular = InSingular(word, field.language);
                singular != word && matches(spelledWords, u'*' + singular + u'*'))
                return true;
            const bool isSize = word.contains(sizeSign);
            return !HasWildcards(word) && matches(isSize ? WithNumberStarts(spelled) : spelled,
                                                  u'*' + (isSize ? WithNumberStarts(word) : word) + u'*');
        });
    };
    // Each line is another try, and changes at most one side. "O ring" is joined to "Oring*", a
    // stored "DN 80" loses its gap for "DN80", "6308/C3" is split into "6308 C3", and a stored
    // "Radial-Wellendichtring" loses its dash. The last three need inAnySpelling.
    return (!mindsLetters && matches(plainText, QString(plainValue).replace(u' ', u'*'))) ||
           hasWords(plainText, plainValue) ||
           (mindsLetters && hasWords(plainText, QString(plainValue).replace(letterBeforeWord, "\\1\\2*"))) ||
           (inAnySpelling && plainValue.contains(sizeStart) &&
            hasWords(QString(plainText).replace(gapInSize, {}), plainValue)) ||
           (inAnySpelling && plainValue.contains(joint) &&
            hasWords(plainText, QString(plainValue).replace(joint, " "))) ||
           (inAnySpelling && plainText.contains(dashInWord) &&
            hasWords(QString(plainText).replace(dashInWord, {}), plainValue));
}

// Tells whether each word of the value stands by itself in the text: "ring" does in "O-Ring", but
// not in "Ringschraube". Criteria without words pass, so they don't count against a record.
bool TPartCriterion::HasWholeWords(const QString& stored) const
{
    if (kind != TKind::Pattern || HoldsNumbers(field) || IsQuoted(value))
        return true;
    static const QRegularExpression gaps("[^\\pL\\pM\\pN*?]+");
    const auto wordsOf = [](const QString& text) {
        return WideUpperCase(WithGapsBesideEastAsian(InPlainSigns(text))).replace(gaps, " ");
    };
    const QString text = u' ' + wordsOf(stored) + u' ';
    return std::ranges::all_of(wordsOf(value).split(u' '), [&](const QString& word) {
        return MatchesInAnySpelling(text, "* " + word + " *", true);
    });
}

bool TPartCriterion::HasSingleLetters() const
{
    return kind == TKind::Pattern && !HoldsNumbers(field) && !IsQuoted(value) && value.contains(singleLetter);
}

bool TPartCriterion::HasOtherSpellings() const
{
    // MakeCriterion lets a number end in a star. Without its first star, a piece such as "*45678*"
    // has the same form, "45678*".
    if (kind == TKind::Pattern && HoldsNumbers(field))
        return !IsQuoted(value) && ::IsWholeNumber(IsPieceOfNumber(value) ? value.mid(1) : value);
    return kind == TKind::Pattern && !IsQuoted(value) &&
           (PatternForAnySpelling(value) != value || value.contains(sizeStart) || value.contains(joint));
}

bool TPartCriterion::IsNumberWithLetters() const
{
    return kind == TKind::Pattern && HoldsNumbers(field) && !IsQuoted(value) && HasLetter(value);
}

QString TPartCriterion::ValueInDigits() const
{
    const bool isNumber = kind == TKind::Pattern && HoldsNumbers(field) && !IsQuoted(value);
    return isNumber ? WithDigitsForLetters(value) : value;
}

QString TPartCriterion::ValueMeant() const
{
    static const QRegularExpression endingOfPlural("(?<=\\p{L}{3})[ensx]{1,2}(?= |$)",
                                                   QRegularExpression::CaseInsensitiveOption);
    // "Schrauben" becomes "Schraub", which is a part of both the singular and the plural. At least
    // three letters must stand before the ending, so short words stay as they are.
    if (HasWords())
        return HasWildcards(value) ? value : QString(value).remove(endingOfPlural);
    const bool mayHaveName = kind == TKind::Pattern && HoldsNumbers(field) && !IsQuoted(value);
    // MakeCriterion wrote "?" for the gaps and a star at the end. The star comes off while the
    // number is looked for, and goes back on behind it.
    const QString number =
        mayHaveName && value.endsWith(u'*') ? NumberBesideName(value.chopped(1), u'?') : QString();
    return number.isEmpty() ? value : number + u'*';
}

QString TPartCriterion::ValueWithoutFillingZeros() const
{
    const bool isNumber = kind == TKind::Pattern && HoldsNumbers(field) && !IsQuoted(value);
    // Goes on from ValueMeant, so a name beside the number is gone as well.
    const QString number = isNumber ? WithoutFillingZeros(ValueMeant()) : QString();
    return number.isEmpty() ? value : number;
}

// Returns whether the reading differs from what was typed, so that the same search needn't be made
// twice.
bool TPartCriterion::ReadAs(TReading reading)
{
    const QString typed = value;
    if (reading == TReading::InDigits)
        value = ValueInDigits();
    else if (reading == TReading::AsMeant)
        value = ValueMeant();
    else if (reading == TReading::WithoutFillingZeros)
        value = ValueWithoutFillingZeros();
    // Both flags depend on what the value has become, so they come after it. Every reading allows
    // other spellings where there are some, but only InAnySpelling counts that as a difference.
    inPlainLetters = reading == TReading::AsMeant && IsNumberWithLetters();
    inAnySpelling = HasOtherSpellings();
    return value != typed || inPlainLetters || (reading == TReading::InAnySpelling && inAnySpelling);
}

std::optional<TPartCriteria> ReadAs(TPartCriteria criteria, TReading reading)
{
    bool isOther = false;
    // Doesn't stop at the first difference, since each criterion has to be changed.
    for (TPartCriterion& criterion : criteria)
        isOther |= criterion.ReadAs(reading);
    return isOther ? std::optional(criteria) : std::nullopt;
}

// Gives from one to six lists, the typed one first. Each reading starts from the typed criteria,
// not from the reading before it.
QList<TPartCriteria> AllReadingsOf(const TPartCriteria& typed)
{
    using enum TReading;
    QList<TPartCriteria> all = {typed};
    for (const TReading reading : {InAnySpelling, InDigits, AsMeant, WithoutFillingZeros})
        if (const std::optional<TPartCriteria> other = ReadAs(typed, reading))
            all += *other;
    if (std::ranges::any_of(typed, &TPartCriterion::HasSingleLetters)) {
        all += typed;
        for (TPartCriterion& criterion : all.last())
            criterion.hasLettersInWords = true;
    }
    return all;
}

bool TPartCriterion::IsSameNumber(const QString& stored) const
{
    return kind == TKind::Pattern && HoldsNumbers(field) &&
           WithoutSeparators(stored) == WithoutSeparators(value);
}

bool TPartCriterion::IsWholeNumber(const QString& stored) const
{
    // Without the ::, the name would mean this method, which would then call itself.
    return ::IsWholeNumber(value) && IsSameNumber(stored);
}

TStuecklistenFeld DescribeField(const TArvConfig& config, const QString& table, const QString& field)
{
    TStuecklistenFeld described = {.key = JoinTableField(table, field)};
    UpdateFeldFromDescription(described, *config.GetDataBaseDescription());
    return described;
}

std::optional<TPartCriterion> MakeCriterion(const TArvConfig& config, const TStuecklistenFeld& field,
                                            const QString& typed)
{
    // A letter and an accent behind it become one character, so that both ways of writing it are
    // the same.
    const QString exact = typed.normalized(QString::NormalizationForm_C).trimmed();
    QString value = IsQuoted(exact) ? exact : WithTypedLetters(exact).trimmed();
    if (HoldsNumbers(field) && !IsQuoted(exact))
        value = WithUsualDigits(value);
    if (value.isEmpty())
        return {};
    const TArvDataBaseField* described = config.GetDataBaseDescription()->FindFieldByKey(field.key);
    const TDataType type = described ? described->DataType() : TDataType::Text;
    if (type == TDataType::Boolean)
        return {{field, value, TPartCriterion::TKind::YesOrNo}};
    if (type == TDataType::Price) {
        const std::optional<double> amount = TryTextToFloatWithDot(value);
        if (!amount)
            return {{field, Quoted(exact)}};  // finds nothing, and no parts for 0
        return {{field, FloatToTextWithDot(*amount), TPartCriterion::TKind::Amount}};
    }
    // In quotes, so that only the whole token is found. With data of earlier versions, the field
    // is searched like text.
    if (type == TDataType::Enumeration && config.GetDataVersion() >= firstWith::Enumerations)
        return {{field, Quoted(exact)}};
    // A long text in several languages is searched word by word, as a Pattern.
    const bool isLong = type == TDataType::LongText || type == TDataType::Pictures;
    const auto kind =
        isLong && !field.isMultiLanguage ? TPartCriterion::TKind::LongText : TPartCriterion::TKind::Pattern;
    if (IsQuoted(value))
        return {{field, value, kind}};
    // With a wildcard, the names of pictures are compared as text instead.
    if (type == TDataType::Pictures && !HasWildcards(value))
        return {{field, value, TPartCriterion::TKind::Pictures}};
    // "4110 0030" becomes "4110?0030*": any one character may fill the gap, and the beginning of a
    // number is enough.
    if (HoldsNumbers(field))  // people write "4110 0030" for "4110-0030"
        return {{field, HasWildcards(value) ? value : value.simplified().replace(u' ', u'?') + u'*', kind}};
    const QString words = WithoutLooseSigns(WithGapsBesideEastAsian(InPlainSigns(value)));
    if (kind == TPartCriterion::TKind::Pattern)
        return {{field, words}};
    // "oil seal" becomes "*oil*seal*", so here the words have to stand in this order. When the
    // user typed wildcards, no stars are added at the ends.
    const QString pattern = QString(words).replace(u' ', u'*');
    return {{field, HasWildcards(value) ? pattern : u'*' + pattern + u'*', kind}};
}
