#include "pictures/svg/svg_strokes.h"

#include "pictures/svg/svg_tree.h"

namespace {

QString Divided(const QString& lengths, const TSvgTextStyle& style, double scale)
{
    QStringList divided;
    for (const double length : ReadSvgLengths(lengths, style.fontSize, 0))
        divided += QString::number(length / scale, 'g', 9);
    return divided.join(u' ');
}

}  // namespace

bool MayKeepStrokeWidths(const QByteArray& xml) { return xml.contains("non-scaling-stroke"); }

void WriteStrokeWidths(TSvgTree& tree)
{
    static const QStringList shapes = {"path", "line", "polyline", "polygon", "rect", "circle", "ellipse"};
    // One without a size fills the window, whose size nobody knows here.
    constexpr QSizeF usualWindow(1000, 1000);
    const QSizeF before = std::exchange(tree.viewportSize, tree.OwnSize().value_or(usualWindow));
    std::vector<std::pair<TXmlNode*, QString>> styles;
    for (TXmlNode* element : tree.Top().Descendants()) {
        const TSvgTextStyle& style = tree.StyleOf(*element);
        if (style.vectorEffect != "non-scaling-stroke" || !shapes.contains(element->name))
            continue;
        const double scale = std::sqrt(std::abs(tree.ToViewport(*element).determinant()));
        if (scale < 1e-9 || style.strokeWidth.contains(u'%'))
            continue;
        QString changes = ";vector-effect:none;stroke-width:" + Divided(style.strokeWidth, style, scale);
        if (style.dashes != "none")
            changes += ";stroke-dasharray:" + Divided(style.dashes, style, scale);
        styles.emplace_back(element, element->GetAttribute("style") + changes);
    }
    for (const auto& [element, style] : styles)
        element->SetAttribute("style", style);
    tree.viewportSize = before;
    tree.ForgetMeasures();
}
