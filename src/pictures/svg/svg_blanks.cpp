/*
 * Reduces the blanks in SVG texts with spans and then marks the rest as to be preserved. A search
 * in the raw text first finds out whether a blank touches the tag of a span. TBlanks then walks
 * through the nodes of one text in reading order and carries its state from span to span, so a run
 * that crosses an edge leaves one blank.
 */
#include "pictures/svg/svg_blanks.h"

#include "pictures/svg/svg_tree.h"

namespace {

// TBlanks: leaves one of each run of blanks, and none at the ends of a text. Ends of lines don't count.
class TBlanks
{
public:
    void Reduce(TXmlNode& element)
    {
        static const QStringList spans = {"tspan", "a", "textPath"};
        for (TXmlNode& child : element.children) {
            if (child.kind == TXmlNode::Element && spans.contains(child.name))
                Reduce(child);
            else if (child.kind == TXmlNode::Text || child.kind == TXmlNode::CData)
                ReduceText(child);
        }
    }

    void End()
    {
        if (m_last && m_last->text.endsWith(u' '))
            m_last->text.chop(1);
    }

private:
    // With "1 " before a tspan and " 1/2" in it, the first node keeps its blank and the second
    // becomes "1/2".
    void ReduceText(TXmlNode& node)
    {
        QString text;
        for (const QChar c : std::as_const(node.text)) {
            if (c == u'\n')
                continue;
            const bool isBlank = c == u' ' || c == u'\t';
            if (!isBlank)
                text += c;
            else if (!m_isBehindBlank)
                text += u' ';
            m_isBehindBlank = isBlank;
        }
        node.text = text;
        if (!text.isEmpty())
            m_last = &node;
    }

    TXmlNode* m_last = nullptr;
    // True at first, which drops the blanks at the start of a text.
    bool m_isBehindBlank = true;
};

bool IsBlank(char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r'; }

}  // namespace

bool MayHaveBlanksBetweenSpans(const QByteArray& xml)
{
    for (qsizetype begin = xml.indexOf("tspan"); begin > 0; begin = xml.indexOf("tspan", begin + 5)) {
        const qsizetype end = xml.indexOf('>', begin);
        const bool isEnd = xml[begin - 1] == '/';
        // The byte before the tag: "<" takes one place before the name, and "</" takes two.
        const qsizetype before = begin - (isEnd ? 3 : 2);
        const bool hasBlank = (before >= 0 && IsBlank(xml[before])) ||
                              (end >= 0 && end + 1 < xml.size() && IsBlank(xml[end + 1]));
        // A span with a position of its own starts there, so a blank at its opening tag doesn't
        // matter.
        const QByteArrayView tag = QByteArrayView(xml).sliced(begin, std::max(end, begin) - begin);
        if (hasBlank && (isEnd || !(tag.contains(" x=") || tag.contains(" y="))))
            return true;
    }
    return false;
}

void KeepBlanksBetweenSpans(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants()) {
        const std::vector<TXmlNode*> spans =
            element->name == "text" ? element->Descendants() : std::vector<TXmlNode*>();
        const auto tellsBlanks = [](const TXmlNode* span) {
            return span->FindAttribute("xml:space").has_value();
        };
        // A text that already says how to treat its blanks stays as it is.
        if (spans.empty() || tree.StyleOf(*element).keepsBlanks || std::ranges::any_of(spans, tellsBlanks))
            continue;
        TBlanks blanks;
        blanks.Reduce(*element);
        blanks.End();
        element->SetAttribute("xml:space", "preserve");
    }
    tree.ForgetMeasures();
}
