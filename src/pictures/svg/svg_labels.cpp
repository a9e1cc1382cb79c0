/*
 * Replaces HTML labels by SVG text. ReplaceHtmlLabels walks down the tree, and for each label a
 * TLabel narrows the area by the nested "div" boxes, breaks the words into lines with the widths
 * and styles that the tree gives, and writes the lines as "rect" and "text" elements. The
 * "foreignObject" then becomes a "g" that holds them. HtmlStyleSheet supplies the defaults that
 * this reading counts on, such as no background and hidden scripts.
 */
#include "pictures/svg/svg_labels.h"

#include "pictures/svg/svg_tree.h"

#include <QRegularExpression>

namespace {

const QString htmlNamespace = "http://www.w3.org/1999/xhtml";

// In the CSS shorthand "font", weight and style must stand before the size, and the families last.
QString Declarations(const TSvgTextStyle& style)
{
    QString font = "font:";
    if (style.isBold)
        font += "bold ";
    if (style.isItalic)
        font += "italic ";
    return font + QString::number(style.fontSize) + "px " + style.families + ";fill:" + style.colour;
}

// One line of a label, which AddWord fills from left to right. Neighbouring words of the same
// style share a span.
struct TLine
{
    struct TSpan
    {
        // Belongs to the tree, which must keep it alive until ToElements has run. AddWord compares
        // styles by this address.
        const TSvgTextStyle* style;
        QString text;
    };

    // An empty line counts too, so that AddWord drops a blank at the start of a line like one that
    // follows another blank.
    bool EndsWithBlank() const { return spans.isEmpty() || spans.last().text.endsWith(u' '); }

    double height = 0;
    bool isWrapped = false;  // goes on with the text of the line above
    double baseLine = 0;     // below the top
    double width = 0;        // without a blank at the end
    double pen = 0;          // where the next word begins
    QList<TSpan> spans = {};
};

TXmlNode Make(const QString& name, const QList<TAttribute>& attributes)
{
    TXmlNode element(name);
    element.attributes = attributes;
    return element;
}

void AddSpans(TXmlNode& text, const TLine& line, const QPointF& start)
{
    for (const TLine::TSpan& span : line.spans) {
        TXmlNode& element = text.children.emplace_back(Make("tspan", {{"style", Declarations(*span.style)}}));
        element.children.emplace_back(TXmlNode::Text, span.text);
        // Only the first span gets a place; the others follow where the text before them ends.
        if (&span == &line.spans.first())
            element.attributes += {{"x", QString::number(start.x())}, {"y", QString::number(start.y())}};
    }
}

class TLabel
{
public:
    TLabel(const TXmlNode& element, TSvgTree& tree) : m_tree(tree), m_area(tree.AreaOf(element))
    {
        // From the outer box to the inner one, and before Read, because the width that remains
        // decides where lines break.
        for (const TXmlNode* box = element.FindChild("div"); box; box = box->FindChild("div"))
            Enter(box->GetAttribute("style"));
        Read(element);
        // The end of a block or a "br" has already begun the next line. When no words came, that
        // line must not count in the height.
        if (m_lines.size() > 1 && m_lines.last().spans.isEmpty())
            m_lines.removeLast();
    }

    std::list<TXmlNode> ToElements() const;

private:
    void Enter(const QString& boxStyle);
    void Read(const TXmlNode& element);
    void AddWord(const QString& word, const TSvgTextStyle& style);
    // The new line starts with the height of the style around it, so the empty line in
    // "a<br><br>b" takes up room.
    void EndLine(const TSvgTextStyle& style) { m_lines += {.height = style.fontSize * style.lineHeight}; }

    TSvgTree& m_tree;
    QRectF m_area;
    double m_across = 0;  // the share of the free room that lies before the lines
    double m_down = 0;
    // Starts with one line that is not wrapped: last() is then valid from the beginning, and
    // ToElements makes a "text" before it needs one.
    QList<TLine> m_lines = {{}};
};

void TLabel::Enter(const QString& boxStyle)
{
    const auto length = [&](const QString& name, double whole, double usual) {
        const QString value = ReadStyleProperty(boxStyle, name);
        // A missing value, or one such as "auto", holds no number and gives the usual length.
        return ReadSvgNumbers(value).isEmpty() ? usual : ReadSvgLength(value, 0, whole);
    };
    const auto [width, height] = std::pair(m_area.width(), m_area.height());
    // In CSS, percentages of margins and paddings refer to the width, even at the top.
    m_area.translate(length("margin-left", width, 0), length("padding-top", width, 0));
    m_area.setSize({length("width", width, width), length("height", height, height)});
    // The greater share wins, so an inner box can raise what an outer one has set but not take it
    // back.
    m_across = std::max(m_across, ReadAlignment(ReadStyleProperty(boxStyle, "justify-content")));
    m_down = std::max(m_down, ReadAlignment(ReadStyleProperty(boxStyle, "align-items")));
}

void TLabel::Read(const TXmlNode& element)
{
    static const QStringList blocks = {"div", "p", "li", "tr", "h1", "h2", "h3"};
    static const QRegularExpression blanks("\\s+");
    static const QRegularExpression afterBlank("(?<= )");
    const TSvgTextStyle& style = m_tree.StyleOf(element);
    if (!style.isDisplayed)
        return;
    // Called before and after a child, so that a block stands on lines of its own. A line without
    // words is not ended again, and nested blocks leave no gaps.
    const auto startOrEndBlock = [&](const QString& name) {
        if (blocks.contains(name) && !m_lines.last().spans.isEmpty())
            EndLine(style);
    };
    for (const TXmlNode& child : element.children) {
        if (child.kind == TXmlNode::Element) {
            startOrEndBlock(child.name);
            Read(child);
            startOrEndBlock(child.name);
            if (child.name == "br")
                EndLine(style);
        } else if (child.kind != TXmlNode::Markup) {
            const QString text = QString(child.text).replace(blanks, " ");
            // Splits behind each blank, which stays with its word: "two words" gives "two " and
            // "words". AddWord can thus tell whether a line may break there.
            for (const QString& word : text.split(afterBlank, Qt::SkipEmptyParts))
                AddWord(word, style);
        }
    }
}

void TLabel::AddWord(const QString& word, const TSvgTextStyle& style)
{
    if (word == " " && m_lines.last().EndsWithBlank())
        return;
    constexpr double tolerance = 1.03;  // for fonts other than the author's
    const double width = m_tree.WidthOf(word.trimmed(), style);
    // Breaks only after a blank, so a word whose parts have different styles stays whole. A word
    // wider than the area stays on its line when it is the first. With a width of 100, a line may
    // reach 103.
    if (const TLine& line = m_lines.last(); style.wraps && !line.spans.isEmpty() && line.EndsWithBlank() &&
                                            line.pen + width > m_area.width() * tolerance)
        m_lines += {.isWrapped = true};

    // Taken anew, since the list may have grown and moved its lines.
    TLine& line = m_lines.last();
    if (line.spans.isEmpty() || line.spans.last().style != &style)
        line.spans += TLine::TSpan{&style, {}};
    line.spans.last().text += word;
    // Must come before the pen moves: the width ends with the word itself, while the pen also
    // passes its blank.
    line.width = line.pen + width;
    line.pen += m_tree.WidthOf(word, style);
    line.height = std::max(line.height, style.fontSize * style.lineHeight);
    // The middle of the line and 0.35 of the font size more: size 20 with a line height of 1.2
    // gives 12 + 7 = 19 below the top. The largest value in the line counts.
    line.baseLine = std::max(line.baseLine, style.fontSize * (style.lineHeight / 2 + 0.35));
}

std::list<TXmlNode> TLabel::ToElements() const
{
    double height = 0;
    for (const TLine& line : m_lines)
        height += line.height;
    // Lines of 40 in an area of 100 begin 30 below its top when the share is 0.5. Lines higher
    // than the area stick out by the same shares.
    double top = m_area.top() + (m_area.height() - height) * m_down;
    std::list<TXmlNode> grounds;
    std::list<TXmlNode> texts;
    for (const TLine& line : m_lines) {
        // A wrapped line goes on in the "text" of the line above, so a paragraph remains one
        // element. The style overrides what the text would inherit from the drawing, such as a
        // stroke or another anchor.
        if (!line.isWrapped)
            texts.push_back(
                Make("text", {{"xml:space", "preserve"},
                              {"style", "fill:black;stroke:none;text-anchor:start;dominant-baseline:auto"}}));
        if (!line.spans.isEmpty()) {
            const TSvgTextStyle& style = *line.spans.first().style;
            const double left =
                m_area.left() + (m_area.width() - line.width) * std::max(m_across, style.alignment);
            if (style.ground != "none")
                grounds.push_back(Make("rect", {{"x", QString::number(left)},
                                                {"y", QString::number(top)},
                                                {"width", QString::number(line.width)},
                                                {"height", QString::number(line.height)},
                                                {"style", "stroke:none;fill:" + style.ground}}));
            AddSpans(texts.back(), line, {left, top + line.baseLine});
        }
        top += line.height;
    }
    // SVG paints in document order, so all grounds must come before the texts.
    grounds.splice(grounds.end(), texts);
    return grounds;
}

// The nearest declaration of the element's prefix decides: "xhtml:div" looks for "xmlns:xhtml", a
// plain "div" for "xmlns", first on itself and then upwards.
bool IsHtml(const TXmlNode& element, const TSvgTree& tree)
{
    const qsizetype colon = element.name.indexOf(u':');
    const QString declaration = colon < 0 ? QString("xmlns") : "xmlns:" + element.name.left(colon);
    for (const TXmlNode* node = &element; node; node = tree.Parent(*node))
        if (const std::optional<QString> space = node->FindAttribute(declaration))
            return *space == htmlNamespace;
    return false;
}

bool IsLabel(const TXmlNode& element, const TSvgTree& tree)
{
    return element.name == "foreignObject" &&
           std::ranges::any_of(element.children, [&](const TXmlNode& child) { return IsHtml(child, tree); });
}

// Some programs write "xhtml:div" for "div".
void RemovePrefixes(TXmlNode& label, const TSvgTree& tree)
{
    // IsHtml needs the prefix, so it is asked before the name is cut. It reads only attributes of
    // the parents, whose names may already be short.
    for (TXmlNode* element : label.Descendants())
        if (IsHtml(*element, tree))
            element->name = element->name.section(u':', -1);
}

}  // namespace

bool ReplaceHtmlLabels(TXmlNode& parent, TSvgTree& tree)
{
    const bool isChoice = parent.name == "switch";
    bool isChanged = false;
    for (auto child = parent.children.begin(); child != parent.children.end(); ++child) {
        const bool isLabel = IsLabel(*child, tree);
        if (isLabel) {
            // The prefixes go first, because TLabel looks for plain names such as "div" and "br".
            // The new children are complete before they replace those that were read.
            RemovePrefixes(*child, tree);
            child->children = TLabel(*child, tree).ToElements();
            child->name = "g";
        } else {
            isChanged |= ReplaceHtmlLabels(*child, tree);
        }
        // Goes on for labels, and in a "switch" also for the child that asks for "#Extensibility",
        // for instance a group with the label inside.
        if (!isLabel && !(isChoice && child->GetAttribute("requiredFeatures").endsWith("#Extensibility")))
            continue;
        isChanged = true;
        // A program without the required feature would pass over the child, though it is plain SVG
        // now.
        child->attributes.removeIf(
            [](const TAttribute& attribute) { return attribute.name.startsWith("required"); });
        if (isChoice)  // the others are for programs that show no HTML
            parent.children.erase(std::next(child), parent.children.end());
    }
    return isChanged;
}

// A quick look at the bytes. It may say yes for a drawing that only declares the namespace.
bool MayHaveHtmlLabels(const QByteArray& xml) { return xml.contains(htmlNamespace.toLatin1()); }

QString HtmlStyleSheet()
{
    return "b, strong, th, h1, h2, h3 {font-weight: bold} i, em {font-style: italic}"
           "h1 {font-size: 2em} h2 {font-size: 1.5em}"
           "foreignObject {background-color: none}"
           "foreignObject style, foreignObject script, foreignObject svg {display: none}";
}
