/*
 * Works "transform-origin" and "transform-box" into the "transform" attributes.
 * WriteOriginsIntoTransforms goes through the tree once: origins that refer to the view box are
 * written at once, while those that refer to an element's own box are collected by TOrder and then
 * measured and written in batches. The order matters, since a new transform changes the boxes of
 * whatever contains or uses the element.
 */
#include "pictures/svg/svg_origins.h"

#include "foundation/system/failure_log.h"
#include "pictures/svg/svg_tree.h"

#include <QDeadlineTimer>
#include <QRegularExpression>

namespace {

// An element with what decides where its transform puts it.
struct TTransformed
{
    TXmlNode* element;
    QTransform transform;
    QString origin;
    double fontSize;
};

// Such as "50% 20px", "top" or "right center".
QPointF ReadOrigin(const QString& text, double fontSize, const QRectF& box)
{
    static const QHash<QString, QString> sides = {
        {"left", "0%"}, {"top", "0%"}, {"center", "50%"}, {"right", "100%"}, {"bottom", "100%"}};
    // The added "center" serves as the second place when there is only one. "top" becomes "top
    // center" and is then swapped, as the horizontal place must come first. A third place is not
    // read.
    QStringList places = text.split(u' ') + QStringList("center");
    if (places[0] == "top" || places[0] == "bottom" || places[1] == "left" || places[1] == "right")
        places.swapItemsAt(0, 1);
    const auto read = [&](const QString& place, double whole) {
        // A word becomes its percentage, anything else is read as a length.
        return ReadSvgLength(sides.value(place, place), fontSize, whole);
    };
    return box.topLeft() + QPointF(read(places[0], box.width()), read(places[1], box.height()));
}

void WriteTransform(const TTransformed& transformed, const QRectF& box)
{
    const QPointF origin = ReadOrigin(transformed.origin, transformed.fontSize, box);
    // The left factor acts first: the origin moves to 0, the transform acts, and the origin moves
    // back. With "scale(2)" around x = 50, x = 60 becomes 10, 20 and then 70.
    const QTransform matrix = QTransform::fromTranslate(-origin.x(), -origin.y()) * transformed.transform *
                              QTransform::fromTranslate(origin.x(), origin.y());
    transformed.element->SetAttribute("transform", WriteSvgTransform(matrix));
}

// Others, such as "calc(…)" and turns in space, stay as they are.
bool IsUnderstood(const TSvgTextStyle& style)
{
    // Admits just the units that ReadSvgTransform removes. An empty text does not match, so
    // elements without a transform are left alone.
    static const QRegularExpression transform(
        R"(^(?:(?:matrix|translate[XY]?|scale[XY]?|rotate|skew[XY])\s*\((?:[-+.\deE,\s]|px|deg|g?rad)*\)[\s,]*)+$)");
    static const QString place = "(?:left|right|top|bottom|center|[-+.\\de]+(?:p[xtc]|[cm]m|in|e[mx]|%)?)";
    // The single blank between the places is what ReadOrigin splits at.
    static const QRegularExpression origin(u'^' + place + "(?: " + place + "){0,2}$");
    return transform.match(style.transform).hasMatch() && origin.match(style.transformOrigin).hasMatch();
}

// Browsers measure a "use" element without its own "x" and "y".
QPointF ShiftOf(const TTransformed& transformed)
{
    const auto read = [&](const QString& name) {
        return ReadSvgLength(transformed.element->GetAttribute(name), transformed.fontSize, 0);
    };
    return transformed.element->name == "use" ? QPointF(read("x"), read("y")) : QPointF();
}

void WriteWithinBoxes(TSvgTree& tree, const QList<TTransformed>& list)
{
    QList<const TXmlNode*> elements;
    for (const TTransformed& transformed : list)
        elements += transformed.element;
    // All boxes of the batch are asked for together, before the first transform in it changes.
    // They must come in the order of the elements.
    const QList<QRectF> boxes = tree.BoxesOf(elements);
    for (qsizetype i = 0; i < list.size(); ++i)
        if (!boxes[i].isNull())
            WriteTransform(list[i], boxes[i].translated(-ShiftOf(list[i])));
}

// Definitions get their places before what uses them is measured, and parts before what they belong to.
struct TOrder
{
    // Compared in the order of these members. With std::greater, true comes before false and a
    // nesting of 2 before 1.
    bool isDefinition;
    int nesting;
    auto operator<=>(const TOrder&) const = default;
};
using TWithinBoxes = std::map<TOrder, QList<TTransformed>, std::greater<>>;

void WriteAllWithinBoxes(TSvgTree& tree, const TWithinBoxes& withinBoxes)
{
    constexpr qsizetype mostAtOnce = 1000;  // for the sake of memory
    const QDeadlineTimer deadline(std::chrono::seconds(5));
    for (const auto& [order, list] : withinBoxes) {
        for (qsizetype first = 0; first < list.size(); first += mostAtOnce) {
            // Asked before each batch, so one that has begun is finished.
            if (deadline.hasExpired())
                return LogFailure("Not all parts of a drawing could be brought to their places in time.");
            WriteWithinBoxes(tree, list.mid(first, mostAtOnce));
        }
    }
}

}  // namespace

bool NamesOrigins(const QByteArray& xml)
{
    return xml.contains("transform-origin") || xml.contains("transform-box");
}

void WriteOriginsIntoTransforms(TSvgTree& tree)
{
    // Comes before any style or size is asked for. A drawing without a size of its own keeps the
    // viewport set before.
    tree.viewportSize = tree.OwnSize().value_or(tree.viewportSize);
    TWithinBoxes withinBoxes;
    QHash<const TXmlNode*, int> nesting;
    for (TXmlNode* element : tree.Top().Descendants()) {
        const TSvgTextStyle& style = tree.StyleOf(*element);
        const bool isUnderstood = IsUnderstood(style);
        const bool isWithinBox = isUnderstood && style.transformBox != "view-box";
        // Counts the elements placed within their own boxes from the top down to this one: a group
        // gets 1 and such a part in it 2. Parents must therefore come before their children in the
        // walk.
        nesting[element] = nesting.value(tree.Parent(*element)) + isWithinBox;
        // Around the corner of the view box, the transform is right as it stands.
        if (!isUnderstood || (!isWithinBox && style.transformOrigin == "0 0"))
            continue;
        const TTransformed transformed = {element, ReadSvgTransform(style.transform), style.transformOrigin,
                                          style.fontSize};
        // What is not displayed counts as a definition.
        if (isWithinBox)
            withinBoxes[{!style.isDisplayed, nesting[element]}] += transformed;
        else
            WriteTransform(transformed, {{0, 0}, tree.WholeFor(*element)});
        // At the end of the attribute these win over earlier declarations there, so the origin
        // does not act a second time. They are written after the values above have been copied
        // from the style.
        element->SetAttribute("style", element->GetAttribute("style") +
                                           ";transform-origin:0 0;transform-box:view-box");
    }
    WriteAllWithinBoxes(tree, withinBoxes);
    tree.ForgetMeasures();
}
