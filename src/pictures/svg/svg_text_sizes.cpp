/*
 * Rewrites texts whose font size librsvg can't paint well: their largest letters become 8 units
 * high, and the inverse scale goes into the transform of the text. A search in the raw XML first
 * tells whether a drawing may hold such texts. The rewriting reads styles that the tree has cached
 * before the change, so measures may be forgotten only after the last text.
 */
#include "pictures/svg/svg_text_sizes.h"

#include "pictures/svg/svg_tree.h"

#include <QRegularExpression>

namespace {

constexpr double usualSize = 8;

// librsvg rounds the outlines of letters to 1/256 unit, and can't open a font for more than 32767. A letter
// that no font has moves its whole line up, unless a unit takes about a pixel or more.
bool IsUsual(double fontSize, bool lacksLetters)
{
    return fontSize >= 2 && fontSize <= (lacksLetters ? usualSize : 30'000);
}

// Asks the fonts once for each different letter beyond U+024F; a text without such letters lacks
// none.
bool LacksLetters(const QString& text)
{
    constexpr uint lastLatin = 0x24F;
    QSet<uint> letters;
    for (const uint letter : text.toUcs4())
        if (letter > lastLatin)
            letters += letter;
    const QFontMetricsF metrics((QFont()));  // knows all installed fonts
    return std::ranges::any_of(letters, [&](uint letter) { return !metrics.inFontUcs4(letter); });
}

bool MayLackLetters(const QByteArray& xml)
{
    // U+024F itself begins with this byte, so some Latin letters pass here, and LacksLetters then
    // sorts them out.
    constexpr uchar firstBehindLatin = 0xC9;  // in UTF-8
    // Counted from "&" to ";": "&#8960;" gives 6 and is reported without asking the fonts,
    // "&#169;" gives 5 and is passed over.
    constexpr qsizetype shortestNumber = 6;   // such as "&#8960;"
    for (qsizetype begin = xml.indexOf("&#"); begin >= 0; begin = xml.indexOf("&#", begin + 1))
        if (xml.indexOf(';', begin) - begin >= shortestNumber)
            return true;
    return std::ranges::any_of(xml, [](char byte) { return uchar(byte) >= firstBehindLatin; }) &&
           LacksLetters(QString::fromUtf8(xml));
}

// Children that are markup are skipped, as they are spans of their own. A text with nothing but
// blanks gives an empty list, which GiveUsualSize takes for usual before it looks for the largest
// size.
QList<double> SizesIn(const std::vector<TXmlNode*>& spans, TSvgTree& tree)
{
    QList<double> sizes;
    for (const TXmlNode* span : spans)
        for (const TXmlNode& child : span->children)
            if (child.kind != TXmlNode::Markup && !child.text.trimmed().isEmpty())
                sizes += tree.StyleOf(*span).fontSize;
    return sizes;
}

// Such as a clip path. It counts in the units of the text.
bool UsesOthers(const TXmlNode& span, TSvgTree& tree)
{
    QStringList values = tree.StyleOf(span).rules;
    for (const TAttribute& attribute : span.attributes)
        values += attribute.value;
    return values.join(u';').contains("url(");
}

// Makes "x" and "y" relative to the origin, while "dx" and "dy" are only scaled. With an origin of
// 0.2 and a factor of 40, an "x" of 0.5 becomes 12.
void Scale(TXmlNode& span, const QPointF& origin, double factor, TSvgTree& tree)
{
    const TSvgTextStyle& style = tree.StyleOf(span);
    const QSizeF whole = tree.WholeFor(span);
    const auto scaled = [&](const QString& lengths, double all = 0, double start = 0) {
        QList<double> numbers = ReadSvgLengths(lengths, style.fontSize, all);
        for (double& number : numbers)
            number = (number - start) * factor;
        return WriteSvgNumbers(numbers);
    };
    for (auto& [name, value] : span.attributes) {
        if (name == "x" || name == "dx")
            value = scaled(value, whole.width(), name == "x" ? origin.x() : 0);
        else if (name == "y" || name == "dy")
            value = scaled(value, whole.height(), name == "y" ? origin.y() : 0);
    }
    // The parent may have been rewritten already, but its cached style still has the old rise. The
    // shift counts from the parent, hence the difference.
    QString changes = QString(";font-size:%1px;letter-spacing:%2px;baseline-shift:%3px")
                          .arg(style.fontSize * factor)
                          .arg(style.letterSpacing * factor)
                          .arg((style.rise - tree.StyleOf(*tree.Parent(span)).rise) * factor);
    if (!style.strokeWidth.contains(u'%'))
        changes += ";stroke-width:" + scaled(style.strokeWidth);
    if (style.dashes != "none")
        changes += ";stroke-dasharray:" + scaled(style.dashes);
    span.SetAttribute("style", span.GetAttribute("style") + changes);
}

void GiveUsualSize(TXmlNode& text, TSvgTree& tree)
{
    std::vector<TXmlNode*> spans = text.Descendants();
    spans.insert(spans.begin(), &text);
    const QList<double> sizes = SizesIn(spans, tree);
    const bool lacksLetters = LacksLetters(text.TextContent());
    const auto isUsual = [&](double size) { return IsUsual(size, lacksLetters); };
    const auto usesOthers = [&](const TXmlNode* span) { return UsesOthers(*span, tree); };
    if (std::ranges::all_of(sizes, isUsual) || std::ranges::any_of(spans, usesOthers))
        return;
    const double size = std::ranges::max(sizes);
    // Written as a negation so that a size that is not a number is turned away too.
    if (!(size > 1e-6 && size < 1e9))
        return;
    const TSvgTextStyle& style = tree.StyleOf(text);
    const QSizeF whole = tree.WholeFor(text);
    const QPointF origin(ReadSvgLength(text.GetAttribute("x"), style.fontSize, whole.width()),
                         ReadSvgLength(text.GetAttribute("y"), style.fontSize, whole.height()));
    const double factor = usualSize / size;
    for (TXmlNode* span : spans)
        Scale(*span, origin, factor, tree);
    // Applied from left to right: an "x" of 12 is scaled back by 40 to 0.3, moved by the origin to
    // 0.5, and then goes through the text's own transform.
    text.SetAttribute("transform", WriteSvgTransform(QTransform::fromScale(1 / factor, 1 / factor) *
                                                     QTransform::fromTranslate(origin.x(), origin.y()) *
                                                     ReadSvgTransform(style.transform)));
}

}  // namespace

bool MayHaveUnusualTextSizes(const QByteArray& xml)
{
    // After "font-size" a bare number will do. In the short form "font:" the number needs a unit
    // or a percent sign, so that "font: 700 12px" gives 12px and not the weight.
    static const QRegularExpression size(
        R"(^font(?:-size["'\s:=]++|\s*+:[^;"'}]*?(?=[\d.]+[a-z%]))([\d.]++(?:e-?\d++)?[a-z%]*+))");
    for (qsizetype begin = xml.indexOf("font"); begin >= 0; begin = xml.indexOf("font", begin + 1)) {
        const QRegularExpressionMatch match = size.match(QString::fromLatin1(xml.mid(begin, 60)));
        if (match.hasMatch() && !IsUsual(ReadSvgLength(match.captured(1), 16, 16), false))
            return true;
    }
    return MayLackLetters(xml);
}

void WriteUsualTextSizes(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants())
        if (element->name == "text")
            GiveUsualSize(*element, tree);
    tree.ForgetMeasures();
}
