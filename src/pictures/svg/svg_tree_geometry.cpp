// TSvgTree: transforms, boxes, and texts laid out as librsvg does it. That can measure neither a "tspan" nor
// a character, and nothing while it paints.
#include "pictures/svg/svg_picture.h"
#include "pictures/svg/svg_tree.h"

#include <QFontDatabase>

namespace {

constexpr int measuredFontSize = 200;

QString AttributeOf(const TXmlNode& element, const QString& name)
{
    return element.FindAttribute(name).value_or(QString());
}

QRectF ViewBoxOf(const TXmlNode& element)
{
    const QList<double> numbers = ReadSvgNumbers(AttributeOf(element, "viewBox"));
    return numbers.size() == 4 ? QRectF(numbers[0], numbers[1], numbers[2], numbers[3]) : QRectF();
}

QFont MakeFont(const TSvgTextStyle& style)
{
    const QStringList families = QString(style.families).remove(u'"').remove(u'\'').split(u',');
    const auto installed = std::ranges::find_if(
        families, [](const QString& family) { return QFontDatabase::hasFamily(family.trimmed()); });
    QFont font((installed == families.end() ? families.first() : *installed).trimmed());
    font.setPixelSize(measuredFontSize);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setBold(style.isBold);
    font.setItalic(style.isItalic);
    return font;
}

}  // namespace

// The layout of one "text" element. A chunk runs from one absolute position to the next, and is anchored as a
// whole.
struct TSvgTree::TLayout
{
    struct TSpan
    {
        const TXmlNode* element;
        qsizetype begin;
        qsizetype end;
    };

    void EndChunk()
    {
        const double shift = anchor * (pen.x() - chunkLeft);
        for (; chunkBegin < boxes.size(); ++chunkBegin)
            boxes[chunkBegin].translate(-shift, 0);
        pen.rx() -= shift;
    }

    void Add(const QString& text, const TSvgTextStyle& style, const QFontMetricsF& metrics)
    {
        const double scale = style.fontSize / measuredFontSize;
        for (const QChar written : text) {
            const QChar character = std::max(written, QChar(u' '));
            const bool collapses = character == u' ' && !style.keepsBlanks;
            if (collapses && (written == u'\n' || boxes.isEmpty() || beforeLastBlank))
                continue;
            beforeLastBlank = collapses ? std::optional(pen.x()) : std::nullopt;
            const QRectF ink = character == u' ' ? QRectF() : metrics.boundingRect(character);
            boxes += QRectF(pen + ink.topLeft() * scale - QPointF(0, style.rise), ink.size() * scale);
            pen.rx() += metrics.horizontalAdvance(character) * scale + style.letterSpacing;
        }
    }

    void EndText()
    {
        if (beforeLastBlank && chunkBegin < boxes.size()) {
            pen.setX(*beforeLastBlank);
            boxes.removeLast();
        }
        EndChunk();
    }

    QSizeF whole;
    QList<QRectF> boxes = {};
    QList<TSpan> spans = {};
    QPointF pen = {};
    qsizetype chunkBegin = 0;
    double chunkLeft = 0;
    double anchor = 0;
    std::optional<double> beforeLastBlank = {};  // runs of blanks count as one, and as none at the ends
};

QSizeF TSvgTree::WholeFor(const TXmlNode& element)
{
    for (const TXmlNode* above = Parent(element); above; above = Parent(*above))
        if (above->name == "svg" && !ViewBoxOf(*above).isEmpty())
            return ViewBoxOf(*above).size();
    return viewportSize;
}

double TSvgTree::LengthOf(const TXmlNode& element, const QString& attribute, double whole)
{
    const std::optional<QString> text = element.FindAttribute(attribute);
    if (!text)
        return attribute == "width" || attribute == "height" ? whole : 0;
    return ReadSvgLength(*text, StyleOf(element).fontSize, whole);
}

QRectF TSvgTree::AreaOf(const TXmlNode& element)
{
    const QSizeF whole = WholeFor(element);
    return {LengthOf(element, "x", whole.width()), LengthOf(element, "y", whole.height()),
            LengthOf(element, "width", whole.width()), LengthOf(element, "height", whole.height())};
}

QTransform TSvgTree::ToViewport(const TXmlNode& element)
{
    QTransform transform;
    for (const TXmlNode* node = &element; node; node = Parent(*node)) {
        if (node->name == "svg") {
            QRectF viewport({0, 0}, viewportSize);
            if (Parent(*node) != &m_top)
                viewport = AreaOf(*node);
            const QRectF viewBox = ViewBoxOf(*node);
            transform *= viewBox.isEmpty()
                             ? QTransform::fromTranslate(viewport.left(), viewport.top())
                             : FitViewBox(viewBox, viewport, AttributeOf(*node, "preserveAspectRatio"));
        }
        if (node->name != "tspan")
            transform *= ReadSvgTransform(StyleOf(*node).transform);
    }
    return transform;
}

// The element, alone in what it stands in. None of these is transformed or cut off.
TXmlNode TSvgTree::CopyForMeasuring(const TXmlNode& element)
{
    TXmlNode copy;
    for (const TXmlNode* node = &element; node && node != &m_top; node = Parent(*node)) {
        const bool isViewport = node->name == "svg";
        TXmlNode holder(isViewport || node == &element ? node->name : "g");
        holder.attributes = node->attributes;
        holder.attributes.removeIf([&](const TAttribute& attribute) {
            static const QStringList placing = {"x", "y", "viewBox"};
            return attribute.name == "transform" || (isViewport && placing.contains(attribute.name));
        });
        if (isViewport) {
            holder.SetAttribute("width", QString::number(WholeFor(element).width()));
            holder.SetAttribute("height", QString::number(WholeFor(element).height()));
        }
        holder.SetAttribute("style",
                            AttributeOf(*node, "style") + ";transform:none;clip-path:none;overflow:visible");
        if (node == &element)
            holder.children = element.children;
        else
            holder.children.push_back(std::move(copy));
        copy = std::move(holder);
    }
    return copy;
}

QList<QRectF> TSvgTree::BoxesOf(const QList<const TXmlNode*>& elements)
{
    TXmlDocument copy;
    copy.root = TXmlNode("svg");
    copy.root.attributes = {{"width", "100"}, {"height", "100"}};
    for (const TAttribute& attribute : m_top.children.front().attributes)
        if (attribute.name.startsWith("xmlns"))
            copy.root.attributes += attribute;
    const std::vector<TXmlNode*> all = m_top.Descendants();
    QSet<QString> cloned;
    for (const TXmlNode* node : all)
        if (node->name == "use")
            cloned += {AttributeOf(*node, "href").mid(1), AttributeOf(*node, "xlink:href").mid(1)};
    cloned -= QString();
    TXmlNode& definitions = copy.root.children.emplace_back("defs");
    for (const TXmlNode* node : all)
        if (node->name == "style" || node->name == "defs" || cloned.contains(AttributeOf(*node, "id")))
            definitions.children.push_back(*node);
    const auto idOf = [](qsizetype number) { return QString("measured-element-%1").arg(number); };
    for (qsizetype i = 0; i < elements.size(); ++i)
        copy.root.children.emplace_back(CopyForMeasuring(*elements[i])).SetAttribute("id", idOf(i));

    QString error;
    const std::optional<TSvgPicture> picture = TSvgPicture::Load(copy.Save(), error);
    QList<QRectF> boxes;
    for (qsizetype i = 0; i < elements.size(); ++i)
        boxes += picture ? picture->ElementBox(idOf(i)).value_or(QRectF()) : QRectF();
    return boxes;
}

QRectF TSvgTree::BoxOf(const TXmlNode& element) { return BoxesOf({&element}).first(); }

const QFontMetricsF& TSvgTree::MetricsOf(const TSvgTextStyle& style)
{
    const std::tuple key(style.families, style.isBold, style.isItalic);
    if (!m_metrics.contains(key))
        m_metrics.emplace(key, QFontMetricsF(MakeFont(style)));
    return m_metrics.at(key);
}

double TSvgTree::WidthOf(const QString& text, const TSvgTextStyle& style)
{
    return MetricsOf(style).horizontalAdvance(text) * style.fontSize / measuredFontSize;
}

void TSvgTree::LayOut(const TXmlNode& element, TLayout& layout)
{
    const TSvgTextStyle& style = StyleOf(element);
    if (!style.isDisplayed)
        return;
    const bool hasX = element.FindAttribute("x").has_value();
    const bool hasY = element.FindAttribute("y").has_value();
    if (hasX || hasY || element.name == "text") {
        layout.EndChunk();
        layout.pen = {hasX ? LengthOf(element, "x", layout.whole.width()) : layout.pen.x(),
                      hasY ? LengthOf(element, "y", layout.whole.height()) : layout.pen.y()};
        layout.chunkLeft = layout.pen.x();
        layout.anchor = style.anchor;
    }
    layout.pen += QPointF(LengthOf(element, "dx", layout.whole.width()),
                          LengthOf(element, "dy", layout.whole.height()));
    const qsizetype begin = layout.boxes.size();
    for (const TXmlNode& child : element.children) {
        if (child.kind == TXmlNode::Text || child.kind == TXmlNode::CData)
            layout.Add(child.text, style, MetricsOf(style));
        else if (child.name == "tspan" || child.name == "a")
            LayOut(child, layout);
    }
    layout.spans += {&element, begin, layout.boxes.size()};
}

QList<QRectF> TSvgTree::CharacterBoxes(const TXmlNode& element)
{
    const TXmlNode* text = &element;
    while (text && text->name != "text")
        text = Parent(*text);
    if (text && !m_characterBoxes.contains(text)) {
        TLayout layout = {.whole = WholeFor(*text)};
        LayOut(*text, layout);
        layout.EndText();
        for (const TLayout::TSpan& span : layout.spans)
            m_characterBoxes[span.element] = layout.boxes.mid(span.begin, span.end - span.begin);
    }
    return m_characterBoxes.value(&element);
}
