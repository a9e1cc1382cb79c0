#include "pictures/svg/svg_units.h"

#include "pictures/svg/svg_tree.h"

#include <QRegularExpression>

namespace {

struct TUnit
{
    double factor;
    QString name;
};
using TUnits = QHash<QString, TUnit>;

const QString unitNames = "(rem|ch|vw|vh|turn)";

QString Converted(const QString& text, const TUnits& units)
{
    static const QRegularExpression length(R"(url\([^)]*+\)|(?<![\w.#-])([-+]?(?:\d++\.?\d*+|\.\d++)))" +
                                           unitNames + R"((?![\w-]))");
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : length.globalMatch(text)) {
        const auto unit = units.find(match.captured(2));
        if (unit == units.end())
            continue;
        result += QStringView(text).sliced(end, match.capturedStart() - end);
        result += QString::number(match.capturedView(1).toDouble() * unit->factor, 'g', 9) + unit->name;
        end = match.capturedEnd();
    }
    return result.append(QStringView(text).sliced(end));
}

void Convert(TSvgTree& tree, const TUnits& units)
{
    static const QRegularExpression lengths("^(?:style|[cdr]?[xy][12]?|r|width|height|font-size|stroke-.*|.*-"
                                            "spacing|baseline-shift|textLength)$");
    for (TXmlNode* element : tree.Top().Descendants()) {
        for (TAttribute& attribute : element->attributes)
            if (attribute.name.contains(lengths))
                attribute.value = Converted(attribute.value, units);
        if (element->name == "style")
            for (TXmlNode& css : element->children)
                css.text = Converted(css.text, units);
    }
    tree.ForgetMeasures();
}

}  // namespace

bool MayHaveWebUnits(const QByteArray& xml)
{
    static const QRegularExpression length(R"([\s:"'(,][-+]?[\d.]+)" + unitNames + R"([\s;"'),}!/])");
    const std::string_view text(xml.data(), size_t(xml.size()));  // finds short texts much faster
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
    const QSizeF window = tree.OwnSize().value_or(QSizeF(viewBox.value(2, 100), viewBox.value(3, 100)));
    Convert(tree, {{"turn", {360, "deg"}},
                   {"ch", {0.5, "em"}},
                   {"vw", {window.width() / 100, "px"}},
                   {"vh", {window.height() / 100, "px"}}});
    Convert(tree, {{"rem", {tree.StyleOf(root).fontSize, "px"}}});
}
