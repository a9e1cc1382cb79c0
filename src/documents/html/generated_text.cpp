/*
 * Turns the counters and the "content" of a style sheet into text. Count stores the numbers in the
 * page tree itself, in the parent of the styled element, and GeneratedText finds them there by
 * going up through the ancestors. So Count has to run in the order of the page, and before a text
 * that shows the number is made. ItemMark shares the number formats, but gets its number from the
 * caller.
 */
#include "documents/html/generated_text.h"

#include "documents/html/html_tag.h"
#include "documents/html/style_declarations.h"
#include "foundation/text/numbers.h"

#include <QRegularExpression>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;

// A counter belongs to the element in which it was set, and is known to all that is deeper.
TPageElement* HolderOf(const QString& counter, const TPageElement& element)
{
    // The search starts at the parent because Count stores new counters there. That way the
    // siblings which follow find the same number.
    for (TPageElement* holder = element.parent; holder; holder = holder->parent)
        if (holder->counters.contains(counter))
            return holder;
    return nullptr;
}

// "step 4 part" are two, the second with the usual value.
QMap<QString, int> NumbersIn(const QString& text, int usual)
{
    // A name must follow a space or the start, and is neither a number nor "none". If it is given
    // twice, the later value replaces the earlier one.
    static const QRegularExpression counter(R"((?<!\S)(?!-?\d|none\b)(\S++)(?:\s++(-?\d++))?)");
    QMap<QString, int> numbers;
    for (const QRegularExpressionMatch& found : counter.globalMatch(text))
        numbers[found.captured(1)] = found.hasCaptured(2) ? found.captured(2).toInt() : usual;
    return numbers;
}

QString NumberText(int number, const QString& type)
{
    // "none" has to be answered here: its empty text would be taken for a failure at the end and
    // become digits.
    static const QHash<QString, QString> bullets = {
        {"none", ""}, {"disc", "•"}, {"circle", "◦"}, {"square", "▪"}};
    if (bullets.contains(type))
        return bullets[type];
    // 7 becomes "07", while 12 and -7 already fill both places.
    if (type == "decimal-leading-zero")
        return QString::number(number).rightJustified(2, u'0');
    const bool isLower = type.startsWith("lower-");
    const QString text = type.endsWith("-alpha") || type.endsWith("-latin") ? ColumnLetters(number, isLower)
                         : type.endsWith("-roman")                          ? IntToRoman(number, isLower)
                                                                            : QString();
    return text.trimmed().isEmpty() ? QString::number(number) : text;
}

// "3" for "counter(chapter)"; "3.1" for "counters(chapter, '.')"
QString CounterText(const QStringList& words, bool areAll, const TPageElement& element)
{
    // The type is the second word of counter(), but the third of counters(), where the separator
    // stands before it.
    const QString type = words.value(areAll ? 2 : 1, "decimal").toLower();
    QStringList numbers;
    // Each turn looks above the holder just found and prepends, so that the outermost number comes
    // first. For counter() the loop ends after the innermost.
    for (const TPageElement* holder = HolderOf(words.value(0), element); holder;
         holder = areAll ? HolderOf(words.value(0), *holder) : nullptr)
        numbers.prepend(NumberText(holder->counters[words.value(0)], type));
    // A counter that nobody has set reads as 0. With counter() there is at most one number, so its
    // second word, the type, is never used as a separator.
    return numbers.isEmpty() ? NumberText(0, type) : numbers.join(words.value(1));
}

// Signs may be written as "\2022 ".
QString WithoutEscapes(const QString& text)
{
    // Up to six hex digits take one space behind them along, an escaped line break vanishes, and
    // another escaped sign stands for itself.
    static const QRegularExpression escape(R"(\\(?:([\da-f]{1,6}+)\s?|(\n)|(.)))", anyCase);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : escape.globalMatch(text)) {
        result += text.sliced(end, found.capturedStart() - end) + found.captured(3);
        end = found.capturedEnd();
        // Without hex digits the code is 0, so the other two kinds of escape add nothing here.
        if (const uint code = found.captured(1).toUInt(nullptr, 16);
            code > 0 && code <= QChar::LastValidCodePoint)
            result += QChar::fromUcs4(code);
    }
    return result + text.sliced(end);
}

}  // namespace

void Count(const TPageElement& element, const QString& style)
{
    // Resets come before steps: an element that names a counter in both, without values, sets it
    // to 0 and then moves it to 1.
    for (const auto& [name, value] : NumbersIn(ValueIn(style, "counter-reset"), 0).asKeyValueRange())
        element.parent->counters[name] = value;
    for (const auto& [name, step] : NumbersIn(ValueIn(style, "counter-increment"), 1).asKeyValueRange()) {
        // If no ancestor has the counter, it begins at 0 in the parent, and the step is added to
        // that.
        TPageElement* holder = HolderOf(name, element);
        (holder ? holder : element.parent)->counters[name] += step;
    }
}

QString GeneratedText(const QString& content, const TPageElement& element)
{
    // Groups 1 and 2 are quoted strings, 3 is a keyword or the name of a function, 4 what stands
    // in its brackets. A slash within quotes belongs to the string and doesn't end the text.
    static const QRegularExpression part(
        R"re("((?:[^"\\]|\\.)*+)"|'((?:[^'\\]|\\.)*+)'|([\w-]++)(?:\(((?:[^()"']|"[^"]*+"|'[^']*+')*+)\))?|/)re",
        QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression word(R"re("([^"]*+)"|'([^']*+)'|([^\s,"']++))re");
    static const QRegularExpression signOfIconFont("[\\x{e000}-\\x{f8ff}]");  // which isn't there
    QString text;
    for (const QRegularExpressionMatch& found : part.globalMatch(content)) {
        const QString kind = found.captured(3).toLower();
        QStringList words;
        for (const QRegularExpressionMatch& each : word.globalMatch(found.captured(4)))
            words += WithoutEscapes(each.captured(1) + each.captured(2) + each.captured(3));
        if (found.captured() == "/")  // behind it stands what is read aloud
            break;
        // Other keywords, such as "none" or "normal", reach the last branch with both string
        // groups empty and add nothing.
        if (kind == "attr")
            text += AttributeOf(element.parent->tag, words.value(0));
        else if (kind == "counter" || kind == "counters")
            text += CounterText(words, kind == "counters", element);
        else if (kind == "open-quote" || kind == "close-quote")
            text += u'"';
        else
            text += WithoutEscapes(found.captured(1) + found.captured(2)).toHtmlEscaped();
    }
    // Done last, so that signs written as escapes or taken from attributes go as well.
    return text.remove(signOfIconFont);
}

QString ItemMark(int number, const QString& type)
{
    // back() needs a character, so the test for empty text, which "none" gives, has to come first.
    const QString text = NumberText(number, type);
    return !text.isEmpty() && text.back().isLetterOrNumber() ? text + u'.' : text;
}
