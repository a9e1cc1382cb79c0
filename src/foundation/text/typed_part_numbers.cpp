#include "foundation/text/typed_part_numbers.h"

#include "foundation/text/number_groups.h"
#include "foundation/text/numbers.h"
#include "foundation/text/search_words.h"

#include <QRegularExpression>
#include <algorithm>

QString PatternForAnySeparators(const QString& number)
{
    return WithoutSeparators(number).split(QString(), Qt::SkipEmptyParts).join(u'*') + u'*';
}

// "MİL-4", which a Turkish keyboard gives, is "MIL-4", and "ÉCROU-M20" is "ECROU-M20".
QString InPlainLettersAndDigits(const QString& number) { return InPlainLetters(WithoutSeparators(number)); }

QString WithDigitsForLetters(const QString& number)
{
    static const QRegularExpression misread("(?<!\\pL)[OoIl]+(?!\\pL)");
    if (!HasDigit(number))
        return number;
    QString inDigits = number;
    for (const QRegularExpressionMatch& match : misread.globalMatch(number))
        for (qsizetype i = match.capturedStart(); i < match.capturedEnd(); ++i)
            inDigits[i] = number[i].toUpper() == u'O' ? u'0' : u'1';
    return inDigits;
}

bool HasLetter(const QString& text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isLetter(); });
}

bool IsWholeNumber(const QString& pattern)
{
    const QString number = WithoutSeparators(pattern);
    return pattern.indexOf(u'*') == pattern.size() - 1 && number.size() >= 5 && HasDigit(number);
}

// "4110-0030 Wear ring" is how mails and orders name a part, and "4110-0030/A" or "4110 0030 A" is how labels
// do. A mail may break the number at its hyphen.
QString NumberBesideName(const QString& typed, QChar gap)
{
    static const QRegularExpression brokenNumber("(?<=\\d-)[ ?](?=\\d)");
    static const QRegularExpression versionMark("/(?=\\w{1,3}$)");
    static const QRegularExpression spacedWithVersion("^(\\d[\\d ?]*\\d)[ ?/]*(?![OoIl]\\d)\\p{L}\\w{0,2}$");
    const QString spaced = spacedWithVersion.match(typed).captured(1).remove(gap);
    if (IsWholeNumber(spaced + u'*'))
        return spaced;
    for (const QString& word : QString(typed).remove(brokenNumber).replace(versionMark, gap).split(gap))
        if (IsWholeNumber(word + u'*'))
            return word;
    return {};
}

// A pattern may end in "*", and have "?" for blanks. What is shorter would find too much.
QString WithoutFillingZeros(const QString& typed)
{
    static const QRegularExpression zeros("^0[0\\s.?-]*+(?=[^*]{4,}\\*?$)");
    const qsizetype count = zeros.match(typed).capturedLength();
    return count > 0 ? typed.mid(count) : QString();
}
