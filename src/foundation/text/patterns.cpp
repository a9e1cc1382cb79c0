/*
 * Texts are tested against three kinds of patterns: wildcards, sets or ranges of characters, and
 * regular expressions. Wildcards are matched by a loop of its own, without recursion and without
 * building a regular expression. The e-mail test is made from the character patterns, with its
 * permitted characters given as ranges and one set.
 */
#include "foundation/text/patterns.h"

#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

bool CharMatchesPattern(QChar character, const QString& pattern)
{
    // The length decides before the dots do, so longer texts with dots in them are plain sets.
    // "-._@" has four characters, but the third is no dot, so it is a set too.
    if (pattern.size() == 3 && pattern.startsWith(".."))
        return CharInRange(character, QChar(1), pattern[2]);
    if (pattern.size() == 3 && pattern.endsWith(".."))
        return CharInRange(character, pattern[0], QChar(0xFFFF));
    if (pattern.size() == 4 && pattern[1] == u'.' && pattern[2] == u'.')
        return CharInRange(character, pattern[0], pattern[3]);
    return CharInText(character, pattern);
}

}  // namespace

bool MatchesWildcard(QStringView text, QStringView pattern, Qt::CaseSensitivity sensitivity, bool wholeText)
{
    const auto isSame = [sensitivity](QChar a, QChar b) {
        return a == b || (sensitivity == Qt::CaseInsensitive && CapitalOf(a) == CapitalOf(b));
    };
    qsizetype t = 0;
    qsizetype p = 0;
    // Only the last "*" is ever tried again, each time with one character more: any characters that an
    // earlier "*" could take instead, the last one can take as well.
    qsizetype behindStar = -1;
    qsizetype starEnd = 0;
    while (t < text.size()) {
        // The pattern is used up while text remains, which is enough when only a beginning has to
        // match.
        if (p == pattern.size() && !wholeText)
            return true;
        if (p < pattern.size() && pattern[p] == u'*') {
            behindStar = ++p;
            starEnd = t;
        } else if (p < pattern.size() && (pattern[p] == u'?' || isSame(pattern[p], text[t]))) {
            ++p;
            ++t;
        } else if (behindStar >= 0) {
            // Back to the place behind the star, which now swallows one character more. With
            // "a*bc" on "abxbc" the star first takes nothing and "b" fits, but "x" isn't "c"; it
            // then takes "b", then "bx", and "bc" fits the end.
            p = behindStar;
            t = ++starEnd;
        } else {
            return false;
        }
    }
    // The text is used up, so what remains of the pattern must be able to stand for nothing: "ab"
    // fits "ab**" but not "ab?", even when a beginning would do.
    return std::all_of(pattern.begin() + p, pattern.end(), [](QChar rest) { return rest == u'*'; });
}

bool HasWildcards(const QString& text) { return text.contains(u'*') || text.contains(u'?'); }

bool HasListSeparators(const QString& text) { return text.contains(u',') || text.contains(u';'); }

bool CharInRange(QChar character, QChar low, QChar high) { return low <= character && character <= high; }

bool CharInText(QChar character, const QString& text) { return text.contains(character); }

bool CharMatchesAnyPattern(QChar character, const QStringList& patterns)
{
    return std::any_of(patterns.begin(), patterns.end(), [character](const QString& pattern) {
        return CharMatchesPattern(character, pattern);
    });
}

QString RegExMatchGroup(const QString& expression, const QString& input, int group, bool tellWhenNone)
{
    if (expression.isEmpty())
        return {};
    const QRegularExpression pattern(expression);
    const QRegularExpressionMatch match =
        pattern.isValid() ? pattern.match(input) : QRegularExpressionMatch();
    if (match.hasMatch())
        return match.captured(group);
    return tellWhenNone ? TranslateText("!!Keine Übereinstimmung gefunden") : QString();
}

bool IsValidEmailAddress(const QString& text)
{
    static const QStringList allowed = {"a..z", "A..Z", "0..9", "-._@"};
    const auto isAllowed = [](QChar character) { return CharMatchesAnyPattern(character, allowed); };
    // An empty text fails by the count of "@", since all_of alone would accept it.
    return text.count(u'@') == 1 && std::all_of(text.begin(), text.end(), isAllowed);
}
