/*
 * Turns the vertical alignment of SVG texts into plain baseline shifts. A quick search of the raw
 * text tells whether a drawing may need this at all. If so, the tree is measured as it stands, the
 * shifts are collected, and only then are they written into the style attributes.
 */
#include "pictures/svg/svg_baselines.h"

#include "pictures/svg/svg_tree.h"

#include <QRegularExpression>

bool MayMoveBaselines(const QByteArray& xml)
{
    // Some programs write the usual value at every text.
    static const QRegularExpression moved(R"(^t-baseline["'\s:=]++(?!auto|baseline|alphabetic|inherit))");
    // Both property names end in "t-baseline".
    for (qsizetype begin = xml.indexOf("t-baseline"); begin >= 0;
         begin = xml.indexOf("t-baseline", begin + 1))
        if (moved.match(QString::fromLatin1(xml.mid(begin, 40))).hasMatch())
            return true;
    return false;
}

void WriteBaselineShifts(TSvgTree& tree)
{
    static const QStringList names = {"text", "tspan", "textPath", "a"};
    QHash<const TXmlNode*, double> heights;  // of what lies at the position, above the base line
    const auto riseOf = [&](const TXmlNode* element) {
        return tree.StyleOf(*element).rise - heights.value(element);
    };
    std::vector<std::pair<TXmlNode*, double>> shifts;
    for (TXmlNode* element : tree.Top().Descendants()) {
        if (!names.contains(element->name))
            continue;
        const TXmlNode* parent = tree.Parent(*element);
        heights[element] = tree.BaselineHeightOf(*element);
        // Shifts of nested elements add up, so each gets only its difference from its parent. With
        // a height of 10 and no rise, a text gets 0 - 10 = -10 px, and a tspan of the same height
        // inside it gets -10 - -10 = 0.
        if (heights.value(element) != 0 || heights.value(parent) != 0)
            shifts.emplace_back(element, riseOf(element) - riseOf(parent));
    }
    for (const auto& [element, shift] : shifts)  // each adds to that of the element around it
        element->SetAttribute("style", element->GetAttribute("style") +
                                           ";dominant-baseline:auto;alignment-baseline:auto;baseline-shift:" +
                                           QString::number(shift, 'f', 6) + "px");
    tree.ForgetMeasures();
}
