/*
 * Holds the nodes in linked lists and notes the parent and list position of each, so that moving a
 * node is a splice and pointers to it stay valid. Styles are worked out on demand, from the
 * outside in, and cached with the style sheet and the character boxes until ForgetMeasures.
 */
#include "pictures/svg/svg_tree.h"

#include "pictures/svg/svg_labels.h"

#include <stdexcept>

TSvgTree::TSvgTree(TXmlNode root)
{
    m_top.children.push_back(std::move(root));
    NotePlaces(m_top);
}

void TSvgTree::NoteNodes()
{
    ForgetMeasures();
    m_places.clear();
    m_uses.clear();
    NotePlaces(m_top);
}

TXmlNode& TSvgTree::Add(TXmlNode node, TXmlNode& parent)
{
    TXmlNode& added = parent.children.emplace_back(std::move(node));
    m_places.insert(&added, {&parent, std::prev(parent.children.end())});
    NotePlaces(added);
    return added;
}

void TSvgTree::ShowIn(TXmlNode& element, const TXmlNode* use)
{
    if (use)
        m_uses[&element] = use;
    else
        m_uses.remove(&element);
    // Descendants inherit from the element, so their cached styles are outdated as well. The style
    // sheet stays, as its rules have not changed.
    std::vector<TXmlNode*> changed = element.Descendants();
    changed.push_back(&element);
    for (const TXmlNode* node : changed) {
        m_styles.erase(node);
        m_characterBoxes.remove(node);
    }
}

const TXmlNode* TSvgTree::Around(const TXmlNode& node) const { return m_uses.value(&node, Parent(node)); }

void TSvgTree::NotePlaces(TXmlNode& parent)
{
    for (auto child = parent.children.begin(); child != parent.children.end(); ++child) {
        m_places.insert(&*child, {&parent, child});
        NotePlaces(*child);
    }
}

TXmlNode* TSvgTree::PreviousSibling(const TXmlNode& node) const
{
    // A node that is unknown or taken out has no parent here, and so no siblings.
    const TPlace place = m_places.value(&node);
    return place.parent && &place.parent->children.front() != &node ? &*std::prev(place.position) : nullptr;
}

TXmlNode* TSvgTree::NextSibling(const TXmlNode& node) const
{
    const TPlace place = m_places.value(&node);
    return place.parent && &place.parent->children.back() != &node ? &*std::next(place.position) : nullptr;
}

TXmlNode& TSvgTree::Create(TXmlNode node)
{
    m_loose.push_front(std::move(node));
    m_places.insert(&m_loose.front(), {nullptr, m_loose.begin()});
    return m_loose.front();
}

void TSvgTree::Move(TXmlNode& node, TXmlNode* parent, const TXmlNode* before)
{
    if (!m_places.contains(&node) || (before && Parent(*before) != parent))
        throw std::logic_error("The SVG node belongs elsewhere.");
    for (const TXmlNode* above = parent; above; above = Parent(*above))
        if (above == &node)
            throw std::logic_error("An SVG node cannot hold itself.");
    const auto childrenOf = [this](TXmlNode * holder) -> auto&
    {
        return holder ? holder->children : m_loose;
    };
    // Taken before the splice. A splice keeps the node's address and its iterator, so only the
    // parent in its place has to change.
    const auto position = before ? m_places.value(before).position : childrenOf(parent).end();
    TPlace& place = m_places[&node];
    childrenOf(parent).splice(position, childrenOf(place.parent), place.position);
    place.parent = parent;
    ForgetMeasures();
}

void TSvgTree::ForgetMeasures()
{
    // Font metrics are kept, as they depend on the font alone.
    m_styleSheet.reset();
    m_styles.clear();
    m_characterBoxes.clear();
}

// The reference holds while other styles are added, since a std::map doesn't move its entries, but
// not beyond ForgetMeasures, or ShowIn for this node or one above it.
const TSvgTextStyle& TSvgTree::StyleOf(const TXmlNode& node)
{
    if (const auto known = m_styles.find(&node); known != m_styles.end())
        return known->second;
    if (!m_styleSheet) {
        QString css = HtmlStyleSheet();
        for (const TXmlNode* element : m_top.Descendants())
            if (element->name == "style")
                css += element->TextContent();
        m_styleSheet.emplace().AddRules(css);
    }
    const TXmlNode* around = Around(node);
    // Inherits from the "use" that shows the node, if any, while selectors are matched against its
    // real parents.
    TSvgTextStyle style = m_styleSheet->Apply(node, around ? StyleOf(*around) : TSvgTextStyle(),
                                              [this](const TXmlNode& child) { return Parent(child); });
    static const QStringList patterns = {"defs", "symbol", "marker", "pattern", "mask", "clipPath"};
    if (patterns.contains(node.name) && !m_uses.contains(&node))
        style.isDisplayed = false;  // not where they stand
    return m_styles[&node] = style;
}
