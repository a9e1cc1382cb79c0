#include "foundation/text/search_words.h"

#include "foundation/text/patterns.h"
#include "foundation/text/text.h"

#include <QHash>
#include <algorithm>
#include <array>

namespace {

constexpr auto unicode =
    QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption;

// Hyphens, the dash between two numbers, and the minus sign
const QString hyphens = "-‐‑–−";

// PDF documents have U+FFFE for a hyphen at a line's end, web pages soft ones wherever a line may end.
const QString hyphenAtLineEnd = R"((?:\x{FFFE}|[-‐]\R\s*))";

// "1/4", or nothing for other characters.
QString DigitsOfFraction(QChar c)
{
    if (c.unicode() < 0xBC || c.decompositionTag() != QChar::Fraction)
        return {};
    return c.decomposition().replace(QChar(0x2044), u'/');
}

const QHash<QString, QChar>& SignsOfFractions()
{
    static const QHash<QString, QChar> signs = [] {
        QHash<QString, QChar> all;
        for (char16_t c = 0xBC; c < 0x2160; ++c)
            if (const QString digits = DigitsOfFraction(c); !digits.isEmpty())
                all[digits] = c;
        return all;
    }();
    return signs;
}

// Also the Arabic ones, which are mostly left out: vowels, shadda and hamza
bool IsAccent(QChar c)
{
    return (c >= QChar(0x0300) && c < QChar(0x0370)) || (c >= QChar(0x064B) && c <= QChar(0x0655));
}

// Arabic and Persian keyboards have other letters for the same: "ي" and "ی".
bool IsArabic(QChar c) { return c.script() == QChar::Script_Arabic && c.isLetter(); }

// The capitals that look the same in two alphabets
struct TTwins
{
    QString latin;
    QString others;
};

const std::array<TTwins, 2>& LettersThatLookTheSame()
{
    static const std::array<TTwins, 2> greekAndCyrillic = {
        {{"ABEZHIKMNOPTYX", "ΑΒΕΖΗΙΚΜΝΟΡΤΥΧ"}, {"ABEKMHOPCTYXIJS", "АВЕКМНОРСТУХІЈЅ"}}};
    return greekAndCyrillic;
}

QString Exchange(QString text, const QString& letters, const QString& others)
{
    for (QChar& c : text)
        if (const qsizetype place = letters.indexOf(c); place >= 0)
            c = others[place];
    return text;
}

// Marks may stand behind each letter, and some letters have other forms.
QString OpenForArabic(const QString& capitals)
{
    static const QString uncertain = "اويكه";
    QString open;
    for (const QChar c : capitals)
        open += uncertain.contains(c) ? QString("*") : IsArabic(c) ? QString(c) + u'*' : QString(c);
    return std::ranges::any_of(open, IsArabic) ? open : capitals;
}

enum class TUmlauts : quint8
{
    OneLetter,
    TwoLetters
};

QString WithoutAccents(const QString& capitals, TUmlauts umlauts)
{
    static const QHash<QChar, QString> letters = {{u'ß', "SS"}, {u'ẞ', "SS"}, {u'Œ', "OE"}, {u'Æ', "AE"},
                                                  {u'Ø', "O"},  {u'Ł', "L"},  {u'Đ', "D"},  {u'⌀', "O"},
                                                  {u'∅', "O"},  {u'²', "2"},  {u'³', "3"},  {u'º', "°"},
                                                  {u'ی', "ي"},  {u'ى', "ي"},  {u'ک', "ك"},  {u'ة', "ه"}};
    QString plain;
    plain.reserve(capitals.size());
    for (QChar c : capitals.normalized(QString::NormalizationForm_C)) {
        if (c.unicode() < 0x80) {
            plain += c;
            continue;
        }
        if (IsAccent(c))
            continue;
        const bool isUmlaut = c == u'Ä' || c == u'Ö' || c == u'Ü';
        // The marks of other scripts make another letter.
        for (QString parts = c.decomposition(); parts.size() == 2 && IsAccent(parts[1]);
             parts = c.decomposition())
            c = parts[0];
        plain += c.isDigit() ? QString(QChar(u'0' + c.digitValue())) : letters.value(c, c);
        if (isUmlaut && umlauts == TUmlauts::TwoLetters)
            plain += u'E';
    }
    return plain;
}

// A fraction that has a sign, or the x between sizes.
struct TSpecialPlace
{
    qsizetype start = -1;
    QString text = {};
    QString fractionSign = {};
};

TSpecialPlace FindSpecialPlace(const QString& word, qsizetype from)
{
    static const QRegularExpression special(R"((?<=\d)x(?=\D?\d)|(?<!\d)\d/\d+(?!\d))", unicode);
    for (auto found = special.globalMatch(word, from); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        const QChar sign = SignsOfFractions().value(match.captured());
        if (match.capturedLength() == 1 || !sign.isNull())
            return {match.capturedStart(), match.captured(), sign.isNull() ? QString() : QString(sign)};
    }
    return {};
}

QString PlainLetter(QChar letter)
{
    return WithoutAccents(WideUpperCase(letter), TUmlauts::OneLetter).toLower();
}

// The other letters that differ only in their accents: "oóőø" for "õ". Old texts also have the wrong ones,
// such as "õ" for "ő".
QString SameWithoutAccents(QChar letter)
{
    static const QHash<QString, QString> all = [] {
        QHash<QString, QString> letters;
        for (char16_t c = u'a'; c < 0x2000; ++c)                      // up to the last alphabet with accents
            if (QChar(c).isLetter() && QChar(c).toCaseFolded() == c)  // "İ" has no small letter of its own
                letters[PlainLetter(c)] += c;
        return letters;
    }();
    return all.value(PlainLetter(letter)).remove(letter);
}

// How a text may write the letter at one place of a typed word
struct TSpellings
{
    QString letters;     // any of them; the typed one comes first
    QString twoLetters;  // "ae" for "ä"
    QString ofTwo;       // "ä" for "ae", which begins at this place
};

TSpellings SpellingsAt(const QString& word, qsizetype place)
{
    static const QHash<QString, QString> pairs = {{"ae", "äæ"}, {"oe", "öœø"}, {"ue", "ü"}, {"ss", "ß"}};
    const QString two = word.mid(place, 2).toLower().replace(u'ı', u'i');
    const QChar typed = two[0];
    TSpellings spellings = {typed, {}, pairs.value(two)};
    for (const auto& [pair, letters] : pairs.asKeyValueRange())
        if (letters.contains(typed))
            spellings.twoLetters = pair;
    if (spellings.twoLetters.isEmpty())
        spellings.letters += SameWithoutAccents(typed);
    return spellings;
}

// Chinese, Japanese and Korean texts may have no blank beside a word or a size in other letters.
const QString eastAsianLetter = R"([\p{Han}\p{Hiragana}\p{Katakana}\p{Hangul}])";

bool IsEastAsian(QChar c)  // also "ー", which QChar counts to no script
{
    static const QRegularExpression letter(eastAsianLetter);
    return QString(c).contains(letter);
}

// In "K80", "10Nm" and "螺栓M12", where texts may have a blank
bool IsSizeGap(const QString& word, qsizetype place)
{
    if (place == 0)
        return false;
    const QChar before = word[place - 1];
    const QChar after = word[place];
    return (before.isLetter() && after.isDigit()) || (before.isDigit() && after.isLetter()) ||
           (before.isLetter() && after.isLetter() && IsEastAsian(before) != IsEastAsian(after));
}

// In numbers, which are written with and without hyphens
bool IsNumberGap(const QString& word, qsizetype place)
{
    static const QRegularExpression longNumber("^\\d{5,}$");
    return place > 0 && word.contains(longNumber);
}

bool IsDecimalMark(const QString& word, qsizetype place)
{
    return (word[place] == u'.' || word[place] == u',') && place > 0 && place + 1 < word.size() &&
           word[place - 1].isDigit() && word[place + 1].isDigit();
}

QString PatternOfPlainPart(const QString& part)
{
    static const QString optionalBreak = "(?:[\\x{AD}" + QString(wordBreak) + "]|" + hyphenAtLineEnd + ")?";
    static const QString hyphen = "(?:[" + hyphens + QString(wordBreak) + "]|" + hyphenAtLineEnd + ')';
    const auto letterAt = [&part](qsizetype place) {
        const TSpellings spellings = SpellingsAt(part, place);
        const QString one = u'[' + spellings.letters + u']';
        return spellings.twoLetters.isEmpty() ? one : "(?:" + one + u'|' + spellings.twoLetters + u')';
    };
    QString pattern;
    for (qsizetype i = 0; i < part.size(); ++i) {
        const QChar c = part[i];
        if (i > 0 && c.isLetter() && part[i - 1].isLetter())
            pattern += optionalBreak;
        if (IsSizeGap(part, i))
            pattern += "(?:\\s*|-)";
        if (IsNumberGap(part, i))
            pattern += "[-‐‑.,\\s]?";
        if (c.isLetter()) {
            const QString ofTwo = SpellingsAt(part, i).ofTwo;
            pattern += ofTwo.isEmpty()
                           ? letterAt(i)
                           : "(?:" + letterAt(i) + optionalBreak + letterAt(i + 1) + "|[" + ofTwo + "])";
            i += ofTwo.isEmpty() ? 0 : 1;
        } else {
            pattern += c == u'*'                ? "\\S*?"
                       : c == u'?'              ? "\\S"
                       : c == u'-'              ? hyphen
                       : IsDecimalMark(part, i) ? "[.,]"
                                                : QRegularExpression::escape(QString(c));
        }
    }
    return pattern;
}

// As all texts that may stand for the letter, or for the two that one sign can replace
QStringList SpellLetters(const QString& word, qsizetype place)
{
    const TSpellings spellings = SpellingsAt(word, place);
    QStringList all = spellings.letters.split(QString(), Qt::SkipEmptyParts);
    if (!spellings.twoLetters.isEmpty())
        all += spellings.twoLetters;
    if (!spellings.ofTwo.isEmpty()) {
        QStringList both = spellings.ofTwo.split(QString(), Qt::SkipEmptyParts);
        for (const QString& first : std::as_const(all))
            for (const QChar second : SpellingsAt(word, place + 1).letters)
                both += first + second;
        all = both;
    }
    if (IsSizeGap(word, place))
        for (const QString& letters : QStringList(all))
            all += u' ' + letters;
    return all;
}

// The spellings of a word's beginning, which ends where they would become too many. Only those that are
// written somewhere grow on, or a few letters would be enough for that.
QStringList SpellBeginning(const QString& word, const TIsWritten& isWritten)
{
    constexpr qsizetype most = 200;
    QStringList all = {QString()};
    for (qsizetype i = 0; i < word.size(); ++i) {
        const QStringList next = SpellLetters(word, i);
        if (all.size() * next.size() > most)
            break;
        QStringList longer;
        for (const QString& beginning : std::as_const(all))
            for (const QString& letters : next)
                longer += beginning + letters;
        all = longer;
        all.removeIf(std::not_fn(isWritten));
        if (all.isEmpty())
            return longer;
        if (!SpellingsAt(word, i).ofTwo.isEmpty())
            ++i;
    }
    return all;
}

QString PatternTextOf(QString word)
{
    static const QRegularExpression outerStars("^\\*+|\\*+$");
    word.remove(outerStars);
    QString pattern;
    qsizetype done = 0;
    for (TSpecialPlace place = FindSpecialPlace(word, 0); place.start >= 0;
         place = FindSpecialPlace(word, done)) {
        pattern += PatternOfPlainPart(word.mid(done, place.start - done));
        if (place.fractionSign.isEmpty()) {
            pattern += "\\s*[x×]\\s*";
        } else {
            if (place.start > 0)
                pattern += "\\s*";
            pattern += "(?:(?<!\\d)" + place.text + "(?!\\d)|" + place.fractionSign + ')';
        }
        done = place.start + place.text.size();
    }
    return pattern + PatternOfPlainPart(word.mid(done));
}

}  // namespace

QString WithTypedLetters(const QString& text)
{
    static const QRegularExpression hyphen(u'[' + hyphens + u']');
    return text.normalized(QString::NormalizationForm_C)
        .remove(QChar::SoftHyphen)
        .replace("i\u0307", "i")  // some programs make that of "İ"
        .replace(hyphen, "-");
}

QString WithLatinLetters(QString capitals)
{
    for (const auto& [latin, others] : LettersThatLookTheSame())
        capitals = Exchange(capitals, others, latin);
    return capitals;
}

QStringList InOtherAlphabets(const QString& capitals)
{
    QStringList all = {WithLatinLetters(capitals)};
    for (const auto& [latin, others] : LettersThatLookTheSame())
        all += Exchange(all.first(), latin, others);
    return all;
}

QString WithKeyboardSigns(const QString& text)
{
    QString plain;
    plain.reserve(text.size());
    for (const QChar c : text) {
        const QString digits = DigitsOfFraction(c);
        if (!digits.isEmpty() && !plain.isEmpty() && plain.back().isDigit())
            plain += u' ';
        if (digits.isEmpty())
            plain += c == u'×' ? QChar(u'x') : hyphens.contains(c) ? QChar(u'-') : c;
        else
            plain += digits;
    }
    return Exchange(plain, "ŞşŢţ", "ȘșȚț");
}

QString WithGapsBesideEastAsian(QString text)
{
    static const QRegularExpression gap = [] {  // before the other letters, or behind them and their number
        const QString letter = R"([\p{Latin}\p{Greek}\p{Cyrillic}])";  // also the φ of a diameter
        const QString number = R"((?:\d(?:[\d.,/-]*\d)?)?)";
        return QRegularExpression("(?<=" + eastAsianLetter + ")(?=" + number + letter + ")|" + letter +
                                  number + "\\K(?=" + eastAsianLetter + ')');
    }();
    return text.replace(gap, " ");
}

QString InSingular(const QString& word, const QString& language)
{
    static const QRegularExpression german("(?<=\\pL{3})((?<=ung|ion|tät|or)en|(?<=e|el|er)n)$", unicode);
    static const QRegularExpression germanAtEnd("(?<=\\pL{3})((?<!s)s|e)$", unicode);
    static const QRegularExpression other("(?<=\\pL{3})((?<=ss|[cs]h|x|z)es|(?<=[ae]u)x|(?<!s)s)$", unicode);
    if (HasWildcards(word))
        return word;
    if (language != "DE")
        return QString(word).remove(other);
    const QString singular = QString(word).remove(german);
    return singular == word ? QString(word).replace(germanAtEnd, " ") : singular;
}

QString WithoutAccents(const QString& text)
{
    return WithoutAccents(WideUpperCase(text), TUmlauts::OneLetter);
}

QString InPlainLetters(const QString& text)
{
    // A search comes here for every text of the catalogue, so what becomes of a character is kept.
    thread_local std::vector<QString> known(0x10000);
    QString plain;
    plain.reserve(text.size());
    for (const QChar c : text.normalized(QString::NormalizationForm_C)) {
        QString& letters = known[c.unicode()];
        if (letters.isNull())
            letters = WithLatinLetters(WithoutAccents(WithTypedLetters(WithUsualDigits(c))));
        plain += letters;
    }
    return plain.normalized(QString::NormalizationForm_C);  // "ﾌﾟ" has become two characters
}

bool MatchesInAnySpelling(const QString& text, const QString& pattern, bool wholeText)
{
    const auto matches = [wholeText](const QString& spelled, const QString& wanted) {
        return MatchesWildcard(spelled, wanted, Qt::CaseSensitive, wholeText);
    };
    if (matches(text, pattern))
        return true;
    const auto isEnglish = [](QChar c) { return c.unicode() < 0x80; };
    if (std::ranges::all_of(text, isEnglish) && std::ranges::all_of(pattern, isEnglish))
        return false;
    return std::ranges::any_of(std::array{TUmlauts::OneLetter, TUmlauts::TwoLetters}, [&](TUmlauts umlauts) {
        return matches(WithLatinLetters(WithoutAccents(text, umlauts)),
                       WithLatinLetters(WithoutAccents(pattern, umlauts)));
    });
}

QString PatternForAnySpelling(const QString& pattern)
{
    const QString typed = WideUpperCase(pattern);
    QString open = WithoutAccents(typed, TUmlauts::TwoLetters);
    const auto tryToOpen = [&open](const QString& letters, const QString& sign, int leastLetters) {
        const QString opened = QString(open).replace(letters, sign);
        const auto isLetter = [](QChar c) { return c.isLetterOrNumber(); };
        const bool keepsEnough = std::ranges::count_if(opened, isLetter) >= leastLetters;
        if (keepsEnough)
            open = opened;
        return keepsEnough;
    };
    static const std::vector<std::pair<QString, QString>> pairs = {
        {"AE", "Ä"}, {"OE", "Ö"}, {"UE", "Ü"}, {"SS", "ß"}};
    for (const auto& [two, one] : pairs)
        if (!tryToOpen(two, "?*", 2) && !typed.contains(one))
            open.replace(two, one);  // "oel" is too short: "Öl"
    // Most accents are on vowels. Consonants need more letters beside them, since they
    // tell words apart. Texts may have an accent as a sign of its own, behind the letter.
    const QString consonants = "CNSZLRTDG";
    for (const QChar letter : "AOUEIYΑΕΗΙΟΥΩЕ°" + consonants)  // also Greek vowels, and "º"
        tryToOpen(letter, "*", consonants.contains(letter) ? 3 : 2);
    if (std::ranges::any_of(typed, IsArabic))
        open = OpenForArabic(open);
    return open == typed ? pattern : open;
}

QStringList SplitSearch(const QString& typed)
{
    static const QRegularExpression gap("[\\s\"„“”«»]+", unicode);
    static const QRegularExpression size("(?<=\\d)\\s*x\\s*(?=\\D?\\d)", unicode);
    static const QRegularExpression marksAtEnd("(?<=\\w)[,;:.!()]+$", unicode);
    QStringList words = WithKeyboardSigns(WithTypedLetters(typed)).replace(size, "x").split(gap);
    words.replaceInStrings(marksAtEnd, {});
    words.removeIf([](const QString& word) { return word.count(u'*') + word.count(u'?') == word.size(); });
    return words;
}

QStringList CertainBeginnings(const QString& word, const TIsWritten& isWritten)
{
    static const QRegularExpression placeholder("[*?]");
    const TSpecialPlace place = FindSpecialPlace(word, 0);
    if (place.start == 0)
        return {place.text, place.fractionSign};
    if (IsNumberGap(word, 1))
        return {word.left(2)};
    const QString beginning = word.left(place.start);
    return SpellBeginning(beginning.left(beginning.indexOf(placeholder)), isWritten);
}

QRegularExpression PatternOfWord(const QString& word)
{
    return QRegularExpression(PatternTextOf(word), unicode);
}

QRegularExpression PatternOfAnyWord(const QString& typed)
{
    QStringList patterns;
    for (const QString& word : SplitSearch(typed))
        patterns += PatternTextOf(word);
    return QRegularExpression(patterns.isEmpty() ? "(?!)" : patterns.join(u'|'), unicode);
}

QString JoinBrokenWords(const QString& text)
{
    static const QRegularExpression broken("(?<=\\pL)" + hyphenAtLineEnd + "(?=\\pL)");
    static const QRegularExpression brokenNumber("(?<=\\d)" + hyphenAtLineEnd + "(?=\\d)");
    return QString(text)
        .remove(QChar::SoftHyphen)
        .replace(broken, wordBreak)
        .replace(brokenNumber, "-")
        .replace(QChar(0xFFFE), u'-');
}
