/*
 * Turns "vw", "vh", "ch", "turn" and "rem" into "px", "em" and "deg" in the measuring attributes
 * and style sheets of a drawing, then works out the "calc()" steps that don't depend on the
 * element. A quick look at the raw XML tells beforehand whether this may be needed. The tree is
 * rewritten twice, because the factor of "rem" is the root's font size, which is read once the
 * other units are gone.
 */
#include "pictures/svg/svg_units.h"

#include "pictures/svg/svg_tree.h"

namespace {

struct TUnit
{
    double factor;
    QString name;
};
using TUnits = QHash<QString, TUnit>;

const QString numberPattern = R"(([-+]?(?:\d++\.?\d*+|\.\d++)))";
const QString unitPattern = "(rem|ch|vw|vh|turn)";

QString WriteNumber(double number) { return QString::number(number, 'g', 9); }

QString Converted(const QString& text, const TUnits& units)
{
    // A url(...) matches as a whole and without a captured unit, so the lookup fails and it stays
    // as it is. The look-behind keeps names such as "#12ch" from being taken for lengths.
    static const QRegularExpression length(R"(url\([^)]*+\)|(?<![\w.#-]))" + numberPattern + unitPattern +
                                           R"((?![\w-]))");
    return ReplaceMatches(text, length, [&](const QRegularExpressionMatch& match) {
        const auto unit = units.find(match.captured(2));
        return unit == units.end()
                   ? match.captured()
                   : WriteNumber(match.capturedView(1).toDouble() * unit->factor) + unit->name;
    });
}

// Of a step such as "(2 * 10px)". One with different units depends on the element, and stays.
QString ResultOf(const QRegularExpressionMatch& step)
{
    const double first = step.capturedView(1).toDouble();
    const double second = step.capturedView(4).toDouble();
    const QString unit = step.captured(2);
    const QString secondUnit = step.captured(5);
    const QString sign = step.captured(3);
    // One side must be a bare number, so joining both units gives the one there is: "2 * 10px"
    // becomes "20px".
    if (sign == "*" && (unit.isEmpty() || secondUnit.isEmpty()))
        return WriteNumber(first * second) + unit + secondUnit;
    if (sign == "/" && secondUnit.isEmpty() && second != 0)
        return WriteNumber(first / second) + unit;
    if ((sign == "+" || sign == "-") && unit == secondUnit)
        return WriteNumber(sign == "+" ? first + second : first - second) + unit;
    return step.captured();
}

QString Calculated(QString text)
{
    static const QString length = "\\s*" + numberPattern + "([a-z%]*+)\\s*";
    static const QRegularExpression step(R"((?<![\w-])(?:calc)?\()" + length + "([-+*/])" + length + "\\)");
    constexpr int deepest = 20;
    // Each round replaces the innermost brackets: "calc((1px + 2px) * 3)" becomes "calc(3px * 3)"
    // and then "9px". What can't be worked out keeps its "calc(", so the rounds need a limit.
    for (int depth = 0; depth < deepest && text.contains("calc("); ++depth)
        text = ReplaceMatches(text, step, ResultOf);
    return text;
}

void Convert(TSvgTree& tree, const TUnits& units)
{
    static const QRegularExpression lengths(
        "^(?:style|[cdr]?[xy][12]?|r|width|height|font-size|textLength|(?:stroke|letter|word|baseline)-.*)$");
    for (TXmlNode* element : tree.Top().Descendants()) {
        for (TAttribute& attribute : element->attributes)
            if (attribute.name.contains(lengths))
                attribute.value = Calculated(Converted(attribute.value, units));
        if (element->name == "style")
            for (TXmlNode& css : element->children)
                css.text = Calculated(Converted(css.text, units));
    }
    tree.ForgetMeasures();
}

}  // namespace

bool MayHaveWebUnits(const QByteArray& xml)
{
    static const QRegularExpression length(R"([\s:"'(,][-+]?[\d.]+)" + unitPattern + R"([\s;"'),}!/])");
    const std::string_view text(xml.data(), size_t(xml.size()));  // finds short texts much faster
    if (text.find("calc(") != text.npos)
        return true;
    // The search starts at 1, so that there is a character before the unit. The 26 bytes take in
    // up to 20 before it, the longest unit and what follows it.
    for (const std::string_view unit : {"rem", "ch", "vw", "vh", "turn"})
        for (size_t begin = text.find(unit, 1); begin != text.npos; begin = text.find(unit, begin + 1))
            if (std::isdigit(uchar(text[begin - 1])) &&
                QString::fromLatin1(xml.mid(std::max<qsizetype>(qsizetype(begin) - 20, 0), 26))
                    .contains(length))
                return true;
    return false;
}

void WriteWebUnits(TSvgTree& tree)
{
    const TXmlNode& root = tree.Top().children.front();
    const QList<double> viewBox = ReadSvgNumbers(root.GetAttribute("viewBox"));
    // Without a size of its own and with a view box of 200 by 100, "5vw" becomes 5 * 200 / 100 =
    // "10px".
    const QSizeF window = tree.OwnSize().value_or(QSizeF(viewBox.value(2, 100), viewBox.value(3, 100)));
    Convert(tree, {{"turn", {360, "deg"}},
                   {"ch", {0.5, "em"}},
                   {"vw", {window.width() / 100, "px"}},
                   {"vh", {window.height() / 100, "px"}}});
    Convert(tree, {{"rem", {tree.StyleOf(root).fontSize, "px"}}});
}
