#include "pictures/svg/svg_strokes.h"

#include "pictures/svg/svg_tree.h"
#include "pictures/svg/svg_uses.h"

namespace {

constexpr char keepsWidth[] = "non-scaling-stroke";

QString Divided(const QString& lengths, const TSvgTextStyle& style, double scale)
{
    QList<double> numbers = ReadSvgLengths(lengths, style.fontSize, 0);
    for (double& number : numbers)
        number /= scale;
    return WriteSvgNumbers(numbers);
}

// A drawing without a size of its own fills a window, whose size nobody knows here. Most such drawings count
// in pixels; in others, a view box may be smaller or larger than any window.
QSizeF UsualWindow(const TXmlNode& root)
{
    const QList<double> viewBox = ReadSvgNumbers(root.GetAttribute("viewBox"));
    const QSizeF size(viewBox.value(2), viewBox.value(3));
    const double longer = std::max(size.width(), size.height());
    return size.isEmpty() ? QSizeF(1000, 1000) : size * (std::clamp(longer, 300.0, 2000.0) / longer);
}

QList<TXmlNode*> FindShapes(TSvgTree& tree)
{
    static const QStringList shapes = {"path", "line", "polyline", "polygon", "rect", "circle", "ellipse"};
    QList<TXmlNode*> found;
    for (TXmlNode* element : tree.Top().Descendants())
        if (shapes.contains(element->name) && tree.StyleOf(*element).vectorEffect == keepsWidth)
            found += element;
    return found;
}

double FactorOf(const QTransform& transform) { return std::sqrt(std::abs(transform.determinant())); }

using TLines = QHash<QString, const TXmlNode*>;

// The first line with each marker, by the marker's name.
TLines LinesWithMarkers(TSvgTree& tree)
{
    static const QRegularExpression reference(R"re(marker[^;]*?url\(["']?#([^)"']+))re");
    TLines lines;
    for (const TXmlNode* element : tree.Top().Descendants()) {
        QStringList properties = tree.StyleOf(*element).rules + QStringList(element->GetAttribute("style"));
        for (const TAttribute& attribute : element->attributes)
            if (attribute.name.startsWith("marker"))
                properties += attribute.name + u':' + attribute.value;
        for (const QRegularExpressionMatch& match : reference.globalMatch(properties.join(u';')))
            if (!lines.contains(match.captured(1)))
                lines[match.captured(1)] = element;
    }
    return lines;
}

// A marker usually grows with the width of its line.
double ScaleOfMarker(const TXmlNode& marker, const TXmlNode* line, TSvgTree& tree)
{
    if (!line)
        return 1;
    const TSvgTextStyle& style = tree.StyleOf(*line);
    const double scale = FactorOf(tree.ToViewport(*line));
    if (marker.GetAttribute("markerUnits") == "userSpaceOnUse")
        return scale;
    const double width = ReadSvgLength(style.strokeWidth, style.fontSize, 0);
    return style.vectorEffect == keepsWidth ? width : width * scale;
}

double ScaleOf(const TXmlNode& shape, const TLines& linesWithMarkers, TSvgTree& tree)
{
    const TXmlNode* marker = &shape;
    while (marker && marker->name != "marker")
        marker = tree.Parent(*marker);
    const double scale = FactorOf(tree.ToViewport(shape));
    if (!marker)
        return scale;
    return scale / FactorOf(tree.ToViewport(*tree.Parent(*marker))) *
           ScaleOfMarker(*marker, linesWithMarkers.value(marker->GetAttribute("id")), tree);
}

}  // namespace

bool MayKeepStrokeWidths(const QByteArray& xml) { return xml.contains(keepsWidth); }

void WriteStrokeWidths(TSvgTree& tree)
{
    const QSizeF before =
        std::exchange(tree.viewportSize, tree.OwnSize().value_or(UsualWindow(tree.Top().children.front())));
    const QList<TXmlNode*> shapes = FindShapes(tree);
    GiveCopiesToUses(tree, {shapes.begin(), shapes.end()});
    const TLines linesWithMarkers = LinesWithMarkers(tree);
    std::vector<std::pair<TXmlNode*, QString>> styles;
    for (TXmlNode* element : FindShapes(tree)) {
        const TSvgTextStyle& style = tree.StyleOf(*element);
        const double scale = ScaleOf(*element, linesWithMarkers, tree);
        if (!(scale > 1e-9) || style.strokeWidth.contains(u'%'))
            continue;
        QString changes = ";vector-effect:none;stroke-width:" + Divided(style.strokeWidth, style, scale);
        if (style.dashes != "none")
            changes += ";stroke-dasharray:" + Divided(style.dashes, style, scale);
        styles.emplace_back(element, element->GetAttribute("style") + changes);
    }
    for (const auto& [element, style] : styles)
        element->SetAttribute("style", style);
    tree.viewportSize = before;
    tree.NoteNodes();
}
