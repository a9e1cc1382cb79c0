/*
 * Reads "name: value" pairs and keeps those that are of use for Qt, in the form it takes.
 * ReadStyleDeclarations cuts the text with FindStyleMark, drops unknown names and unfit values,
 * and hands the others to ForQt, which changes values and names. Only then are borders and "font"
 * split into their single properties. ValueIn searches a finished style for one property, and
 * FindStyleMark also serves selectors with their commas.
 */
#include "documents/html/style_declarations.h"

#include "documents/html/style_borders.h"

#include <QColor>
#include <QRegularExpression>
#include <QUrl>

namespace {

constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;

// Wants the name in lower case, as the pattern minds the case.
bool IsKnown(const QString& name)
{
    static const QRegularExpression known(
        "^(?:clip|color|content|left|counter-(?:increment|reset)|display|float|opacity|position|visibility|"
        "top|bottom|"
        "height|width|line-height|vertical-align|white-space|"
        "border-collapse|"
        "background(?:-color)?|font(?:-(?:family|size|style|variant|weight))?|list-style(?:-type)?|"
        "page-break-(?:after|before)|text-(?:align|decoration|decoration-line|indent|transform)|"
        "(?:margin|padding)(?:-(?:top|right|bottom|left))?|"
        "border(?:-(?:top|right|bottom|left))?(?:-(?:color|style|width))?)$");
    return known.match(name).hasMatch();
}

// A value must consist of the listed pieces from its start to its end, so one with "calc(" or
// "var(" is refused. Words such as "inherit" would pass as plain words and need the second
// pattern.
bool IsTaken(const QString& value)
{
    static const QRegularExpression taken(
        R"re(^(?:[\w.%/, -]|"[^"']*+"|'[^"']*+'|#(?:[\da-f]{3}){1,2}\b|)re"
        R"re(rgb\((?:[\d. %]++,){2}[\d. %]++\)|rgba\((?:[\d. %]++,){3}[\d. %]++\))++$)re",
        anyCase);
    static const QRegularExpression general("^(?:inherit|initial|unset|revert|currentcolor)$", anyCase);
    return taken.match(value).hasMatch() && !general.match(value).hasMatch();
}

// Qt draws what has a negative margin or indent outside of the page, and flat lines over each other. A wide
// margin is for a column beside the text, which Qt puts above it.
bool IsMisplaced(const QString& name, const QString& value)
{
    // The minus must not follow a letter, digit or another minus, so that a name like "a-1" isn't
    // negative.
    static const QRegularExpression negative(R"((?<![\w-])-[\d.])");
    static const QRegularExpression wide(R"(\b\d{3,}+(?:\.\d++)?px)", anyCase);
    // Flat is what starts with a zero before a dot, a unit or the end, or with the dot itself:
    // "0", "0.9em", ".8". Words such as "normal" are left out in the same way.
    static const QRegularExpression flat(R"(^0*+(?:\.|[a-z%]|$))", anyCase);
    return (value.contains(negative) && !IsShift(name)) ||
           (name.startsWith("margin") && value.contains(wide)) ||
           (name == "line-height" && value.contains(flat));
}

// The colour of "#c00 url(warning.png) no-repeat", or the first one of a gradient
QString ColorOfGround(QString ground)
{
    static const QRegularExpression picture(R"re(\burl\((?:"[^"]*+"|'[^']*+'|[^)]*+)\))re", anyCase);
    // A word with a hyphen on either side doesn't count, so neither half of "no-repeat" is tried
    // as a colour.
    static const QRegularExpression color(R"(#[\da-f]++|rgba?\([^)]*+\)|(?<![\w-])[a-z]++(?![\w(-]))",
                                          anyCase);
    // The pictures are removed from the copy itself, before the search, since a file name like
    // "red.png" would give a colour.
    for (const QRegularExpressionMatch& found : color.globalMatch(ground.remove(picture)))
        if (const QString word = found.captured(); word.contains(u'(') || QColor::isValidColorName(word))
            return word;
    // A ground with "var(" is returned as it is, so that IsTaken refuses it and the declaration is
    // dropped. Without any colour the short form means a transparent ground.
    return ground.contains("var(") ? ground : "transparent";
}

// A size as one of those that grow and shrink with the whole text
QString NamedSize(const QString& size)
{
    static const QRegularExpression length(R"(^([\d.]++)(px|pt|rem)$)", anyCase);
    static const QMap<double, QString> names = {
        {14, "small"}, {18, "medium"}, {22, "large"}, {28, "x-large"}, {1e9, "xx-large"}};
    static const QHash<QString, double> pixels = {{"px", 1}, {"pt", 4 / 3.0}, {"rem", 16}};
    const QRegularExpressionMatch found = length.match(size);
    if (!found.hasMatch())
        return size;
    const double wanted = found.captured(1).toDouble() * pixels[found.captured(2).toLower()];
    // The first limit above the size names it: "13px" is "small", "14px" already "medium", and
    // "12pt" makes 16 pixels, so "medium" too. The cap keeps the search from running past the last
    // limit. Sizes in "em" or "%" have been returned unchanged above, as they depend on the text
    // around them.
    return *names.upperBound(std::min(wanted, 1e8));
}

// Qt would take the line height of "12px/1.5 Arial" for a family.
QList<TStyleDeclaration> SplitFont(const TStyleDeclaration& font)
{
    // Three groups: what is before the size, the size and the family. A line height after the
    // slash is matched but not kept. The size must have a unit or a name, so the "700" of "700
    // 12px Arial" is left for the weight.
    static const QRegularExpression parts(
        R"re(^(.*?)(?<!\S)([\d.]++(?:px|pt|r?em|%)|(?:xx?-)?(?:small|large)|medium|smaller|larger))re"
        R"re((?:\s*+/\s*+[\w.%]++)?\s++(\S.*+)$)re",
        anyCase);
    static const QRegularExpression slanted(R"(\b(?:italic|oblique)\b)", anyCase);
    static const QRegularExpression weight(R"(\b(?:bold|bolder|lighter|[1-9]00)\b)", anyCase);
    const QRegularExpressionMatch found = parts.match(font.value);
    // Without both a size and a family, as in "font: caption", nothing is taken.
    if (!found.hasMatch())
        return {};
    const QRegularExpressionMatch heavy = weight.match(found.captured(1));
    // What the short form doesn't mention goes back to "normal": "bold 12px/1.5 Arial" gives
    // normal, bold, small and Arial. The size is named here because ForQt does so for "font-size"
    // alone.
    return {{"font-style", found.captured(1).contains(slanted) ? "italic" : "normal", font.isImportant},
            {"font-weight", heavy.hasMatch() ? heavy.captured() : "normal", font.isImportant},
            {"font-size", NamedSize(found.captured(2)), font.isImportant},
            {"font-family", found.captured(3), font.isImportant}};
}

// "lower-alpha" for "inside lower-latin"
QString TypeOfList(const QString& style)
{
    static const QRegularExpression type(R"(\b(?!inside\b|outside\b)[a-z][a-z-]*+)", anyCase);
    return type.match(style).captured().toLower().replace("-latin", "-alpha");
}

// Qt knows no other units for what is around an element.
QString InPixels(const QString& lengths)
{
    static const QRegularExpression length(R"((?<![\w.-])([\d.]++)(pt|pc|in|cm|mm|rem)\b)", anyCase);
    static const QHash<QString, double> pixels = {{"pt", 96 / 72.0}, {"pc", 16},        {"in", 96},
                                                  {"cm", 96 / 2.54}, {"mm", 96 / 25.4}, {"rem", 16}};
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : length.globalMatch(lengths)) {
        const double count = found.captured(1).toDouble() * pixels[found.captured(2).toLower()];
        result += lengths.sliced(end, found.capturedStart() - end) + QString::number(qRound(count)) + "px";
        end = found.capturedEnd();
    }
    return result + lengths.sliced(end);
}

TStyleDeclaration ForQt(TStyleDeclaration declaration)
{
    static const QHash<QString, QString> names = {{"background", "background-color"},
                                                  {"list-style", "list-style-type"},
                                                  {"text-decoration-line", "text-decoration"}};
    if (declaration.name == "font-size")
        declaration.value = NamedSize(declaration.value);
    if (declaration.name.startsWith("padding"))
        declaration.value = InPixels(declaration.value);
    if (declaration.name.startsWith("list-style"))
        declaration.value = TypeOfList(declaration.value);
    // Only the word before the bracket is kept: "rect(0,0,0,0)" becomes "rect".
    if (declaration.name == "clip")
        declaration.value = declaration.value.section(u'(', 0, 0);
    // Whoever shows the content has to decode it first.
    if (declaration.name == "content")  // its quotes and semicolons couldn't stand in an attribute
        declaration.value = QString::fromLatin1(QUrl::toPercentEncoding(declaration.value));
    // The new name comes last, as the tests above go by the old one.
    declaration.name = names.value(declaration.name, declaration.name);
    declaration.value.replace(u'"', u'\'');  // it will stand in an attribute
    return declaration;
}

}  // namespace

QList<TStyleDeclaration> ReadStyleDeclarations(QStringView text)
{
    static const QRegularExpression important(R"(\s*+!\s*+important$)", anyCase);
    QList<TStyleDeclaration> declarations;
    for (qsizetype start = 0; start < text.size();) {
        // A brace before the next semicolon means a nested rule. Without either mark the end is
        // the size of the text, and the loop stops after this piece.
        const qsizetype end = FindStyleMark(text, start, u";{");
        const QStringView declaration = text.sliced(start, end - start);
        start = end + 1;
        if (end < text.size() && text[end] == u'{') {  // a rule within the rule
            // FindStyleMark counts the braces that open on the way, so this is the end of the
            // nested rule even if it holds others.
            start = FindStyleMark(text, start, u"}") + 1;
            continue;
        }
        const qsizetype colon = declaration.indexOf(u':');
        // Without a colon the name is empty, which IsKnown refuses, so the value is never cut at a
        // wrong place.
        const QString name = declaration.first(std::max<qsizetype>(0, colon)).trimmed().toString().toLower();
        if (!IsKnown(name))
            continue;
        QString value = declaration.sliced(colon + 1).trimmed().toString();
        const qsizetype whole = value.size();
        value.remove(important);
        if (name == "background")
            value = ColorOfGround(value);
        // "content" and "clip" may hold calls like "counter(x)" or "rect(…)", whose brackets
        // IsTaken would refuse.
        if (name != "content" && name != "clip" && (!IsTaken(value) || IsMisplaced(name, value)))
            continue;
        const TStyleDeclaration taken = ForQt({name, value, value.size() < whole});
        if (taken.value.isEmpty())
            continue;
        if (IsBorder(name))
            declarations += SplitBorder(taken);
        else if (name == "font")
            declarations += SplitFont(taken);
        else
            declarations += taken;
    }
    return declarations;
}

QString ValueIn(const QString& style, const QString& property)
{
    // The semicolon in front lets the first property be found like the others, and keeps "color"
    // from being found in "background-color". It also shifts the string by one, so the place found
    // is where the name begins in the style itself. There must be no blanks around the name, and
    // the first match counts.
    const qsizetype start = (u';' + style).indexOf(u';' + property + u':');
    return start < 0 ? QString() : style.sliced(start + property.size() + 1).section(u';', 0, 0);
}

bool IsShift(const QString& property)
{
    return property == "position" || property == "top" || property == "bottom" || property == "left";
}

qsizetype FindStyleMark(QStringView css, qsizetype start, QStringView marks)
{
    QChar quote;
    int depth = 0;
    for (qsizetype place = start; place < css.size(); ++place) {
        const QChar character = css[place];
        // An escaped character is skipped inside and outside of strings, so it neither ends a
        // string nor counts as a mark.
        if (character == u'\\')
            ++place;
        else if (!quote.isNull())
            quote = character == quote || character == u'\n' ? QChar() : quote;
        else if (depth == 0 && marks.contains(character))
            return place;
        else if (character == u'"' || character == u'\'')
            quote = character;
        else if (QStringView(u"([{").contains(character))
            ++depth;
        else if (depth > 0 && QStringView(u")]}").contains(character))
            --depth;
    }
    return css.size();
}
