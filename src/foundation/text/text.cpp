/*
 * Helpers for QStrings: changing case, comparing, formatting, trimming, shortening, replacing and
 * splitting. Case-blind work rests on one rule for capitals, which treats single UTF-16 units, so
 * a text keeps its length. Formatting runs a small reader once over the format text; its position
 * and the index of the next argument move forward together. The other helpers keep no state, and
 * several give their own answer for an empty or missing part where Qt would give another.
 */
#include "foundation/text/text.h"

#include <algorithm>
#include <optional>

// Going through the small letter first brings look-alike signs together: the ohm sign becomes "ω"
// and then the Greek "Ω". "ẞ" ends as "ß", which has no single capital.
QChar CapitalOf(QChar character)
{
    constexpr QChar dottedI(0x130);  // Qt knows no single small letter for it
    return character == dottedI ? QChar(u'I') : character.toLower().toUpper();
}

QString WideUpperCase(QString text)
{
    for (QChar& character : text)
        character = CapitalOf(character);
    return text;
}

// Digits of any script become "0" to "9", and letters of other widths the usual ones: "Ａ１" is
// "A1". A superscript such as "²" is no decimal digit and stays.
QString WithUsualDigits(const QString& text)
{
    if (std::ranges::all_of(text, [](QChar c) { return c.unicode() < 0x80; }))
        return text;
    QString usual;
    for (const QChar c : text) {
        const bool hasOtherWidth = c == QChar(0x3000) || (c.unicode() >= 0xFF00 && c.unicode() < 0xFFF0);
        if (c.isDigit())
            usual += QChar(u'0' + c.digitValue());
        else
            usual += hasOtherWidth && !c.decomposition().isEmpty() ? c.decomposition() : QString(c);
    }
    // A half-width "ｶﾞ" has become a letter and a separate mark here; normalizing joins them to
    // "ガ". A text in which nothing was replaced is returned as it came, not normalized.
    return usual == text ? text : usual.normalized(QString::NormalizationForm_C);
}

QString WideLowerCase(QString text)
{
    for (QChar& character : text)
        character = character.toLower();
    return text;
}

int WideCompareStr(QStringView a, QStringView b)
{
    const int order = std::u16string_view(a.utf16(), size_t(a.size()))
                          .compare(std::u16string_view(b.utf16(), size_t(b.size())));
    // compare() promises only the sign of its result, so that is reduced to -1, 0 or 1.
    return (order > 0) - (order < 0);
}

// The first place where the capitals differ decides; if there is none, the shorter text comes
// first. 0 therefore doesn't mean identical: "abc" and "ABC" give 0.
int WideCompareText(QStringView a, QStringView b)
{
    const qsizetype common = std::min(a.size(), b.size());
    for (qsizetype i = 0; i < common; ++i) {
        if (a[i] == b[i])
            continue;
        const QChar upperA = CapitalOf(a[i]);
        const QChar upperB = CapitalOf(b[i]);
        if (upperA != upperB)
            return upperA < upperB ? -1 : 1;
    }
    return (a.size() > b.size()) - (a.size() < b.size());
}

namespace {

struct TPlaceHolder
{
    bool left = false;
    int width = 0;
    // -1 means that none was given, which differs from 0: "%f" writes two decimals, "%.0f" none.
    int precision = -1;
    char16_t letter = 0;
};

// Reads the place-holders of one format text and takes their arguments in order.
class TFormatter
{
public:
    TFormatter(const QString& format, const QVariantList& arguments, const QLocale& locale)
        : m_format(format),
          m_arguments(arguments),
          m_locale(locale)
    {}

    QString Run()
    {
        QString result;
        while (m_position < m_format.size()) {
            const QChar character = m_format[m_position++];
            if (character != u'%') {
                result += character;
                continue;
            }
            const qsizetype start = m_position - 1;
            const std::optional<QString> text = ReadPlaceHolder();
            // What can't be read is copied unchanged, up to the last character consumed: "100%
            // sure" stays the same, since a blank is no known letter.
            result += text ? *text : m_format.mid(start, m_position - start);
            // A value that ends with a point takes the place of the sentence's full stop: "Sold in
            // %s." with "pcs." gives one point, not two.
            if (text && text->endsWith(u'.') && IsAtFullStop())
                ++m_position;
        }
        return result;
    }

private:
    // The parts must come in the order minus, width, point and precision, letter. The result is
    // empty if the letter is unknown or no argument is left; arguments already taken by "*" stay
    // used up.
    std::optional<QString> ReadPlaceHolder()
    {
        if (Take(u'%'))
            return QStringLiteral("%");
        TPlaceHolder holder;
        holder.left = Take(u'-');
        holder.width = ReadNumber().value_or(0);
        if (Take(u'.'))
            holder.precision = ReadNumber().value_or(0);
        if (m_position == m_format.size())
            return std::nullopt;
        holder.letter = m_format[m_position++].toLower().unicode();
        if (!QStringView(u"sduxfgne").contains(QChar(holder.letter)) || m_next >= m_arguments.size())
            return std::nullopt;
        const QString text = Convert(holder, m_arguments[m_next++]);
        // The width only pads. A longer text is not cut.
        return holder.left ? text.leftJustified(holder.width) : text.rightJustified(holder.width);
    }

    // Only a point at the end or before a blank counts, so "..." and ".5" after a value remain
    // whole.
    bool IsAtFullStop() const
    {
        const QStringView rest = QStringView(m_format).mid(m_position);
        return rest.startsWith(u'.') && (rest.size() == 1 || rest[1].isSpace());
    }

    bool Take(QChar character)
    {
        if (m_position == m_format.size() || m_format[m_position] != character)
            return false;
        ++m_position;
        return true;
    }

    // "*" takes the number from the arguments, before the value itself: "%*.*f" uses three, for
    // width, precision and value. A -1 taken as precision counts as none given.
    std::optional<int> ReadNumber()
    {
        if (Take(u'*'))
            return m_next < m_arguments.size() ? m_arguments[m_next++].toInt() : 0;
        const qsizetype start = m_position;
        while (m_position < m_format.size() && m_format[m_position] >= u'0' && m_format[m_position] <= u'9')
            ++m_position;
        if (m_position == start)
            return std::nullopt;
        return QStringView(m_format).mid(start, m_position - start).toInt();
    }

    QString Convert(const TPlaceHolder& holder, const QVariant& argument) const
    {
        const int decimals = holder.precision < 0 ? 2 : holder.precision;
        switch (holder.letter) {
        case u's':
            return holder.precision < 0 ? argument.toString() : argument.toString().left(holder.precision);
        case u'd':
        case u'u': {
            const qlonglong number = argument.toLongLong();
            // Subtracting as unsigned also works for the smallest qlonglong, whose positive
            // counterpart would overflow.
            const QString digits = QString::number(number < 0 ? 0 - qulonglong(number) : qulonglong(number));
            // Zeros go between sign and digits: "%.3d" makes "-007" of -7.
            const QString filled = digits.rightJustified(holder.precision, u'0');
            return number < 0 ? u'-' + filled : filled;
        }
        case u'x':
            return QString::number(argument.toLongLong(), 16)
                .toUpper()
                .rightJustified(holder.precision, u'0');
        case u'n':
            return m_locale.toString(argument.toDouble(), 'f', decimals);
        default: {
            QLocale plain = m_locale;
            // Unlike "n", these letters never group thousands, but they keep the locale's decimal
            // mark.
            plain.setNumberOptions(QLocale::OmitGroupSeparator);
            const int digits = holder.letter == u'f'  ? decimals
                               : holder.precision < 0 ? 15
                                                      : holder.precision;
            return plain.toString(argument.toDouble(), char(holder.letter), digits);
        }
        }
    }

    // References only: the caller's format, arguments and locale must outlive the formatter.
    const QString& m_format;
    const QVariantList& m_arguments;
    const QLocale& m_locale;
    qsizetype m_position = 0;
    qsizetype m_next = 0;
};

// Includes tabs, line breaks and NUL, but not the no-break space.
bool IsBlank(QChar character) { return character.unicode() < 33; }

}  // namespace

QString WideFormat(const QString& format, const QVariantList& arguments, const QLocale& locale)
{
    return TFormatter(format, arguments, locale).Run();
}

QString LeftChars(const QString& text, int count) { return text.left(count); }

QString RightChars(const QString& text, int count) { return text.right(count); }

QString PadLeft(const QString& text, int length, QChar fill) { return text.rightJustified(length, fill); }

QString PadRight(const QString& text, int length, QChar fill) { return text.leftJustified(length, fill); }

// Without the character the result is empty, whereas TextAfterChar then returns the whole text,
// because -1 + 1 is 0.
QString TextBeforeChar(const QString& text, QChar character)
{
    const qsizetype position = text.indexOf(character);
    return position < 0 ? QString() : text.left(position);
}

QString TextAfterChar(const QString& text, QChar character) { return text.mid(text.indexOf(character) + 1); }

// The maximum counts only the characters kept; the dots come on top. With 10, five stay at each
// end and the result has up to 18.
QString ShortenMiddle(const QString& text, int maximum)
{
    if (maximum >= text.size())
        return text;
    const int half = maximum / 2;
    return TrimWide(text.left(half)) + " ...... " + TrimWide(text.right(half));
}

QString ShortenEnd(const QString& text, int maximum)
{
    return maximum >= text.size() ? text : TrimWide(text.left(maximum)) + "...";
}

QString TrimWide(const QString& text)
{
    const auto first = std::find_if_not(text.begin(), text.end(), IsBlank);
    return TrimRightWide(text.mid(first - text.begin()));
}

QString TrimRightWide(const QString& text)
{
    qsizetype length = text.size();
    while (length > 0 && IsBlank(text[length - 1]))
        --length;
    return text.left(length);
}

// The two ends lose different signs: a leading point may belong to a number, so "(.5)," becomes
// ".5".
QString TrimPunctuation(const QString& text)
{
    qsizetype end = text.size();
    while (end > 0 && QStringView(u"!\"'),-.:;?").contains(text[end - 1]))
        --end;
    qsizetype start = 0;
    while (start < end && QStringView(u"\"'(-").contains(text[start]))
        ++start;
    return text.mid(start, end - start);
}

QString TrimWideAtNul(const QString& text)
{
    const qsizetype position = text.indexOf(QChar());
    return position < 0 ? text : text.left(position);
}

QString BackslashesToSlashes(QString text) { return text.replace(u'\\', u'/'); }

QString SlashesToBackslashes(QString text) { return text.replace(u'/', u'\\'); }

QString DoubleBackslashes(const QString& text) { return ReplaceAll(text, "\\", "\\\\"); }

bool ContainsChar(const QString& text, QChar character) { return text.contains(character); }

// -1 stands for none, so callers can't add up results or test them for 0. CountCharsInSet does
// return 0.
int CountChar(const QString& text, QChar character)
{
    const int count = int(text.count(character));
    return count == 0 ? -1 : count;
}

int CountCharsInSet(const QString& text, const QString& characters)
{
    return int(std::count_if(text.begin(), text.end(), [&](QChar c) { return characters.contains(c); }));
}

// Counts from 1, with 0 for not found: "b" in "abcb" is at 4. An empty part counts as not found,
// though Qt would find it at the end.
int LastPos(const QString& part, const QString& text)
{
    return part.isEmpty() ? 0 : int(text.lastIndexOf(part)) + 1;
}

// Overlapping places count too: "aa" is twice in "aaa".
int CountOccurrencesWide(const QString& part, const QString& text)
{
    return part.isEmpty() ? 0 : int(text.count(part));
}

// Qt would insert the replacement around each character if the old part were empty. Replacements
// aren't searched again, so doubling backslashes comes to an end.
QString ReplaceAll(QString text, const QString& old, const QString& replacement)
{
    return old.isEmpty() ? text : text.replace(old, replacement);
}

QString ReplaceFirstWide(QString text, const QString& old, const QString& replacement)
{
    const qsizetype position = old.isEmpty() ? -1 : text.indexOf(old);
    return position < 0 ? text : text.replace(position, old.size(), replacement);
}

QString RemoveChar(QString text, QChar character) { return text.remove(character); }

// Also removes parts that arise only by removing: "ab" leaves nothing of "aabb", where ReplaceAll
// would leave "ab".
QString RemoveAllWide(QString text, const QString& part)
{
    if (part.isEmpty())
        return text;
    for (qsizetype position = text.indexOf(part); position >= 0;) {
        text.remove(position, part.size());
        // A newly joined part begins before the gap, by at most its length less one.
        position = text.indexOf(part, std::max<qsizetype>(0, position - part.size() + 1));
    }
    return text;
}

QString JoinWithTabs(const QStringList& texts) { return texts.join(u'\t'); }

QString JoinWithTab(const QString& first, const QString& second) { return first + u'\t' + second; }

QString JoinThreeWithTab(const QString& first, const QString& second, const QString& third)
{
    return first + u'\t' + second + u'\t' + third;
}

// Only the first tab divides, so the second result may contain more. Without a tab, the first
// result is the whole text and the second a fixed marker text, so check the return value before
// using it.
bool SplitAtTab(const QString& text, QString& first, QString& second)
{
    const QString whole = text;  // the caller may pass the text as one of the results
    const qsizetype position = whole.indexOf(u'\t');
    first = position < 0 ? whole : whole.left(position);
    second = position < 0 ? QString("Invalid String") : whole.mid(position + 1);
    return position >= 0;
}

// With one tab, "a\tb" still fills the first two results, but the third gets the marker and the
// return value is false. Further tabs stay in the third.
bool SplitAtTwoTabs(const QString& text, QString& first, QString& second, QString& third)
{
    QString rest;
    const bool hasFirst = SplitAtTab(text, first, rest);
    const bool hasSecond = SplitAtTab(rest, second, third);
    return hasFirst && hasSecond;
}
