/*
 * Reads a selector of a style sheet into parts and tests whether it fits an element of the page.
 * Each part holds what one element must have, and the relation that links it to the part on its
 * left. Read fills the parts and the rank; Key then gives a word to file the selector under, and
 * Fits walks the parts against the tree of elements.
 */
#include "documents/style_selector.h"

#include "documents/html_tag.h"

#include <QRegularExpression>

namespace {

// The steps of 256 let one class outweigh up to 255 names: "div.note#top" has 0x10101.
constexpr int rankOfId = 0x10000, rankOfClass = 0x100, rankOfName = 1;

// The numbers of the groups in the pattern below. A group added there moves all that follow.
enum TPiece
{
    Relation = 1,
    Blank,
    Name,
    Class,
    Id,
    Attribute,
    AttributeRelation,
    AttributeValue,
    Colons,
    PseudoClass
};

const QRegularExpression& Pieces()
{
    static const QRegularExpression pieces = [] {
        // A relation is tried before a blank, else the blank in "a > b" would count as a relation
        // of its own. The branch (?|...) gives the three ways to write a value the same group.
        // Possessive quantifiers keep long texts from being tried over and over.
        const QString pattern =
            R"re(\s*+([>+~])\s*+|(\s++)|(\*|WORD)|\.(WORD)|#(WORD)|)re"
            R"re(\[\s*+(WORD)\s*+(?:([~|^$*]?=)\s*+(?|"([^"]*+)"|'([^']*+)'|(WORD))\s*+)?\]|)re"
            R"re((::?)(WORD)(?:\((?:[^()]|\([^()]*+\))*+\))?)re";
        return QRegularExpression(QString(pattern).replace("WORD", R"((?:[\w-]|[^\x00-\x7F]|\\[^\n])++)"));
    }();
    return pieces;
}

// These four may also be written with one colon; with two, any name counts.
bool IsPseudoElement(const QString& colons, const QString& name)
{
    return colons == "::" || QStringList{"before", "after", "first-line", "first-letter"}.contains(name);
}

}  // namespace

std::optional<TStyleSelector> TStyleSelector::Read(const QString& text)
{
    TStyleSelector selector;
    selector.m_parts += TPart();
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : Pieces().globalMatch(text)) {
        const QString pseudoClass = found.captured(PseudoClass).toLower();
        // Pieces must follow each other without a gap, and nothing may stand behind a generated
        // element.
        if (found.capturedStart() != end || selector.IsForGenerated())
            return {};
        end = found.capturedEnd();
        const auto word = [&](TPiece piece) { return found.captured(piece).remove(u'\\'); };
        TPart& part = selector.m_parts.last();
        if (found.hasCaptured(Relation) || found.hasCaptured(Blank)) {
            const QChar relation = found.hasCaptured(Blank) ? u' ' : found.capturedView(Relation).front();
            // What stands to the left is dropped, so "h1 ~ p" fits each p. m_isWhole tells that
            // the selector was read in part.
            if (relation == u'~') {
                selector.m_parts.clear();
                selector.m_isWhole = false;
            }
            selector.m_parts += TPart{.relation = relation};
        } else if (found.hasCaptured(Name)) {
            part.name = word(Name) == "*" ? QString() : word(Name).toLower();
            selector.m_rank += part.name.isEmpty() ? 0 : rankOfName;
        } else if (found.hasCaptured(Id)) {
            part.ids += word(Id);
            selector.m_rank += rankOfId;
        } else if (IsPseudoElement(found.captured(Colons), pseudoClass)) {
            // "p::before" becomes "p > :before", with the generated element as a child.
            selector.m_parts += TPart{.relation = u'>', .name = generatedMark + pseudoClass};
            selector.m_rank += rankOfName;
        } else {
            selector.m_rank += rankOfClass;
            if (found.hasCaptured(Class))
                part.classes += word(Class);
            else if (found.hasCaptured(Attribute))
                part.attributes += {word(Attribute), word(AttributeRelation), word(AttributeValue)};
            else if (pseudoClass == "link")
                part.attributes += {"href", {}, {}};
            else
                selector.m_isWhole = false;
        }
    }
    return end > 0 && end == text.size() ? std::optional(selector) : std::nullopt;
}

bool TStyleSelector::IsForGenerated() const { return m_parts.last().name.startsWith(generatedMark); }

// The narrowest word of the last real part: "p.note#top" gives "#top", "p.note::before" gives
// ".note:before", and a part without any of them "*".
QString TStyleSelector::Key() const
{
    const TPart& part = IsForGenerated() ? m_parts[m_parts.size() - 2] : m_parts.last();
    const QString generated = IsForGenerated() ? m_parts.last().name : QString();
    if (!part.ids.isEmpty())
        return u'#' + part.ids.first() + generated;
    if (!part.classes.isEmpty())
        return u'.' + part.classes.first() + generated;
    return (part.name.isEmpty() ? "*" : part.name) + generated;
}

// From right to left. An ancestor that leads nowhere gives way to the next one that fits.
bool TStyleSelector::Fits(const TPageElement& element) const
{
    if (!FitsPart(m_parts.last(), element))
        return false;
    const TPageElement* place = &element;
    const TPageElement* ancestor = nullptr;
    qsizetype partOfAncestor = 0;
    for (qsizetype part = m_parts.size() - 1; part > 0; --part) {
        const QChar relation = m_parts[part].relation;
        if (relation != u' ') {
            place = relation == u'>' ? place->parent : place->previous;
            if (place && FitsPart(m_parts[part - 1], *place))
                continue;
            if (!ancestor)
                return false;
            // Back to the last ancestor that was found by a blank, to climb on from there. Take
            // "ul > li b" and a b in an li of an ol, which lies in an li of a ul: the inner li has
            // the wrong parent, so the search goes on to the outer one, whose parent fits.
            place = ancestor;
            part = partOfAncestor + 1;
        }
        do
            place = place->parent;
        while (place && !FitsPart(m_parts[part - 1], *place));
        // Final, because each ancestor was the nearest that fits: one further up would leave fewer
        // to search.
        if (!place)
            return false;
        ancestor = place;
        partOfAncestor = part - 1;
    }
    return true;
}

bool TStyleSelector::FitsPart(const TPart& part, const TPageElement& element)
{
    const auto isOfElement = [&](const QString& name) { return element.classes.contains(name); };
    const auto isInTag = [&](const TAttribute& attribute) { return FitsAttribute(attribute, element.tag); };
    return (part.name.isEmpty() || part.name == element.name) &&
           std::ranges::all_of(part.ids, [&](const QString& id) { return id == element.id; }) &&
           std::ranges::all_of(part.classes, isOfElement) && std::ranges::all_of(part.attributes, isInTag);
}

bool TStyleSelector::FitsAttribute(const TAttribute& attribute, const QString& tag)
{
    const QString& wanted = attribute.value;
    if (attribute.relation.isEmpty())
        return HasAttribute(tag, attribute.name);
    const QString value = AttributeOf(tag, attribute.name);
    // One sign tells the relations apart, and a plain "=" falls to the default. With "|=", "en"
    // fits "en" and "en-GB" but not "english".
    switch (attribute.relation.front().unicode()) {
    case u'~':
        return value.split(u' ').contains(wanted);
    case u'|':
        return value == wanted || value.startsWith(wanted + u'-');
    case u'^':
        return value.startsWith(wanted);
    case u'$':
        return value.endsWith(wanted);
    case u'*':
        return value.contains(wanted);
    default:
        return value == wanted;
    }
}
