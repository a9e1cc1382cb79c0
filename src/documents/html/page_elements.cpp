/*
 * Builds the tree of a page's elements from start tags, texts and end tags, and keeps the
 * innermost open one in m_open. Read first ends what can't hold the new element, then appends it
 * to a deque, whose elements keep their addresses while it grows, as parents, siblings and m_open
 * are plain pointers. For the second pass EndAll brings m_open back to the root, and BeginAgain
 * opens the stored elements in their first order. Renewed elements were stored too, so that pass
 * has to begin them again as well, or the count in m_again goes wrong.
 */
#include "documents/html/page_elements.h"

#include "documents/html/html_tag.h"

#include <QSet>

namespace {

constexpr int deepest = 500;  // what is deeper stands side by side, else a search for an end could take hours

// Elements that end without a tag of their own when others begin beside them
struct TSilentEnd
{
    QSet<QString> next;
    QSet<QString> ended;
    QSet<QString> holders;  // which keep what is around them open
};

// In "<ul><li><ul><li>" the inner "ul" holds the outer "li" open, while a second "<li>" beside the
// first one ends it.
const QList<TSilentEnd>& SilentEnds()
{
    static const QList<TSilentEnd> ends = {
        {{"li"}, {"li"}, {"ol", "ul", "table"}},
        {{"dt", "dd"}, {"dt", "dd"}, {"dl", "table"}},
        {{"td", "th"}, {"td", "th"}, {"tr", "table"}},
        {{"tr"}, {"tr"}, {"table"}},
        {{"a"}, {"a"}, {"caption", "table", "td", "th"}},
        {{"thead", "tbody", "tfoot"}, {"caption", "colgroup", "thead", "tbody", "tfoot"}, {"table"}}};
    return ends;
}

}  // namespace

bool IsEmptyElement(const QString& name)
{
    static const QSet<QString> names = {"area", "base", "br",   "col",   "embed", "hr",
                                        "img",  "link", "meta", "input", "param", "wbr"};
    return names.contains(name);
}

bool IsPartOfTable(const QString& name)
{
    static const QSet<QString> names = {"table", "caption", "thead", "tbody", "tfoot", "tr", "td", "th"};
    return names.contains(name);
}

bool IsHtmlBlock(const QString& name)
{
    static const QSet<QString> blocks = {
        "address", "article",  "aside",  "blockquote", "center",  "dd",         "details", "div",  "dl",
        "dt",      "fieldset", "figure", "footer",     "form",    "figcaption", "h1",      "h2",   "h3",
        "h4",      "h5",       "h6",     "header",     "hr",      "legend",     "li",      "main", "map",
        "nav",     "ol",       "p",      "pre",        "section", "summary",    "ul"};
    return blocks.contains(name) || IsPartOfTable(name);
}

void TPageElements::Read(const QString& name, const QString& tag)
{
    // What is renewed goes through Read itself, so it gets a place of its own in the tree before
    // the new element is hung into it.
    for (const TPageElement* renewed : ToRenew(EndBefore(name)))
        Read(renewed->name, renewed->tag);
    TPageElement& element = m_elements.emplace_back();
    element.name = name;
    element.tag = tag;
    element.id = AttributeOf(tag, "id");
    element.classes = AttributeOf(tag, "class").simplified().split(u' ', Qt::SkipEmptyParts);
    element.parent = m_open;
    // Siblings are linked backwards only: from the parent's lastChild through previous to null at
    // the first one.
    element.previous = std::exchange(m_open->lastChild, &element);
    element.place = element.previous ? element.previous->place + 1 : 1;
    element.depth = m_open->depth + 1;
    Open(element);
}

void TPageElements::ReadText(const QString& text)
{
    if (TPageElement* table = text.trimmed().isEmpty() ? nullptr : TableAround())
        table->textAbove += text + u' ';
}

void TPageElements::ReadEnd(const QString& name)
{
    for (const TPageElement* renewed : ToRenew(End(name)))
        Read(renewed->name, renewed->tag);
}

TPageElement& TPageElements::Open(TPageElement& element)
{
    // An element at the depth limit is stored but not opened, so what comes next becomes its
    // sibling.
    if (!IsEmptyElement(element.name) && element.depth < deepest)
        m_open = &element;
    return element;
}

QList<const TPageElement*> TPageElements::ToRenew(const TEnded& ended)
{
    static const QSet<QString> names = {"a", "b",     "big",    "code",   "em", "font", "i",
                                        "s", "small", "strike", "strong", "tt", "u"};
    constexpr int most = 5;
    QList<const TPageElement*> renewed;
    // The last of the ended is the one that had to end, so it is not renewed. For "<p><b><i>x<p>"
    // the ended are "i", "b", "p", and "b", "i" are begun again, from the outside in.
    for (qsizetype place = 0; place + 1 < ended.size() && renewed.size() < most; ++place)
        if (names.contains(ended[place]->name) && !IsPartOfTable(ended.last()->name))
            renewed.prepend(ended[place]);
    return renewed;
}

TPageElement* TPageElements::TableAround() const
{
    TPageElement* element = m_open;
    // Up through inline elements to a block or the root. The root has no name, so the next loop
    // stops there at the latest.
    while (element->parent && !IsHtmlBlock(element->name))
        element = element->parent;
    while (element->name == "thead" || element->name == "tbody" || element->name == "tfoot" ||
           element->name == "tr")
        element = element->parent;
    return element->name == "table" ? element : nullptr;
}

TPageElements::TEnded TPageElements::End(const QString& name)
{
    for (TPageElement* element = m_open; element; element = element->parent)
        if (element->name == name)
            return EndIn(element->parent);
    return {};
}

TPageElements::TEnded TPageElements::EndBefore(const QString& next)
{
    static const TSilentEnd endOfParagraph = {{}, {"p"}, {"caption", "table", "td", "th"}};
    const TSilentEnd* end = IsHtmlBlock(next) ? &endOfParagraph : nullptr;
    // A rule from the list takes the place of that for paragraphs: "<li>" is a block too, but it
    // ends the "li" before it together with an open "p" in that.
    for (const TSilentEnd& candidate : SilentEnds())
        if (candidate.next.contains(next))
            end = &candidate;
    for (TPageElement* element = end ? m_open : nullptr; element && !end->holders.contains(element->name);
         element = element->parent)
        if (end->ended.contains(element->name))
            return EndIn(element->parent);
    return {};
}

// The outer one stays open. It must be m_open or stand around it, else the loop would run past the
// root.
TPageElements::TEnded TPageElements::EndIn(TPageElement* outer)
{
    TEnded ended;
    for (; m_open != outer; m_open = m_open->parent)
        ended += m_open;
    return ended;
}
