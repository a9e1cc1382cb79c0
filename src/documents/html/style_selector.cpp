/*
 * Reads a selector such as "ul > li.note" and tells which elements it fits. Read goes through the
 * text piece by piece and makes a part for each element named, which also keeps its relation to
 * the part before it; the rank grows along the way. Fits then compares the parts from the last to
 * the first, moving through parent and previous in the tree of elements. ":is", ":not" and ":has"
 * hold selectors of their own, so reading and fitting call themselves for these. An unreadable
 * text gives no selector, while one with a piece that can't be checked is kept but marked as not
 * whole.
 */
#include "documents/html/style_selector.h"

#include "documents/html/html_tag.h"
#include "documents/html/style_declarations.h"

#include <QRegularExpression>

namespace {

// Far enough apart that 255 classes still count less than one id: "a.b#c" has the rank 0x10101.
constexpr int rankOfId = 0x10000, rankOfClass = 0x100, rankOfName = 1;

// The numbers of the groups in the pattern of Pieces(), so a group added there moves all those
// behind it here.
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
    AnyCase,
    Colons,
    PseudoClass,
    Arguments
};

const QRegularExpression& Pieces()
{
    static const QRegularExpression pieces = [] {
        // Relations come before blanks, else the blank in "a > b" would count as a relation of its
        // own. The three ways to write an attribute's value share one number through "(?|", and
        // the arguments call their own group again to take in nested brackets.
        const QString pattern =
            R"re(\s*+([>+~])\s*+|(\s++)|(\*|WORD)|\.(WORD)|#(WORD)|)re"
            R"re(\[\s*+(WORD)\s*+(?:([~|^$*]?=)\s*+(?|"([^"]*+)"|'([^']*+)'|(WORD))\s*+([is]\s*+)?)?\]|)re"
            R"re((::?)(WORD)(\((?:[^()]++|(?-1))*+\))?)re";
        return QRegularExpression(QString(pattern).replace("WORD", R"((?:[\w-]|[^\x00-\x7F]|\\[^\n])++)"));
    }();
    return pieces;
}

// These four may also be written with a single colon, and would be taken for classes of state
// otherwise.
bool IsPseudoElement(const QString& colons, const QString& name)
{
    return colons == "::" || QStringList{"before", "after", "first-line", "first-letter"}.contains(name);
}

}  // namespace

// The text should be trimmed, as a blank at its start would be read as a relation to an ancestor.
std::optional<TStyleSelector> TStyleSelector::Read(const QString& text)
{
    TStyleSelector selector;
    selector.m_parts += TPart();
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : Pieces().globalMatch(text)) {
        const QString pseudoClass = found.captured(PseudoClass).toLower();
        // A gap since the last piece is something the pattern doesn't know. Nothing may follow a
        // pseudo-element either. Both make the whole selector unreadable.
        if (found.capturedStart() != end || selector.IsForGenerated())
            return {};
        end = found.capturedEnd();
        const auto word = [&](TPiece piece) { return found.captured(piece).remove(u'\\'); };
        TPart& part = selector.m_parts.last();
        if (found.hasCaptured(Relation) || found.hasCaptured(Blank)) {
            const QChar relation = found.hasCaptured(Blank) ? u' ' : found.capturedView(Relation).front();
            // "a ~ b" is kept as "b" alone. The relation of the first part is never looked at, so
            // Fits doesn't meet this one, but the selector fits more than it says and is not
            // whole.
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
            // "p::before" becomes a child of "p" with the name ":before", like the elements that
            // stand for generated content.
            selector.m_parts += TPart{.relation = u'>', .name = generatedMark + pseudoClass};
            selector.m_rank += rankOfName;
        } else {
            // Counted ahead for classes, attributes and pseudo-classes alike; ReadChoice takes it
            // back where the arguments decide the rank.
            selector.m_rank += rankOfClass;
            if (found.hasCaptured(Class))
                part.classes += word(Class);
            else if (found.hasCaptured(Attribute))
                part.attributes += {word(Attribute), word(AttributeRelation), word(AttributeValue),
                                    found.captured(AnyCase).startsWith(u'i')};
            else if (!selector.ReadPseudoClass(pseudoClass, found.captured(Arguments)))
                selector.m_isWhole = false;
        }
    }
    // Text behind the last piece, or no piece at all, gives nothing.
    return end > 0 && end == text.size() ? std::optional(selector) : std::nullopt;
}

bool TStyleSelector::ReadPseudoClass(const QString& name, const QString& arguments)
{
    TPart& part = m_parts.last();
    if (name == "root")
        part.name = "html";
    else if (name == "link" || name == "any-link")
        part.attributes += {"href", {}, {}};
    else if (name.startsWith("only-"))
        part.orders +=
            {{.isOfName = name == "only-of-type"}, {.isFromEnd = true, .isOfName = name == "only-of-type"}};
    else if (const std::optional<TOrder> order = ReadOrder(name, arguments))
        part.orders += *order;
    else
        return ReadChoice(name, arguments);
    return true;
}

// Gives nothing for other names and for formulas it can't read, such as "(2n of .a)". ReadChoice
// then refuses them too, and the selector is not whole.
std::optional<TStyleSelector::TOrder> TStyleSelector::ReadOrder(const QString& name, const QString& arguments)
{
    static const QRegularExpression kind("^(first|last|nth|nth-last)-(child|of-type)$");
    static const QRegularExpression formula(R"(^\((?:([+-]?\d*+)n)?([+-]?\d++)?\)$)");
    const QRegularExpressionMatch found = kind.match(name);
    if (!found.hasMatch())
        return {};
    TOrder order = {.isFromEnd = found.captured(1).endsWith("last"),
                    .isOfName = found.captured(2) == "of-type"};
    if (!name.startsWith("nth"))
        return order;
    const QString plain = QString(arguments).remove(u' ').toLower();
    const QRegularExpressionMatch numbers = formula.match(plain == "(odd)"    ? "(2n+1)"
                                                          : plain == "(even)" ? "(2n)"
                                                                              : plain);
    if (!numbers.hasMatch())
        return {};
    const QString step = numbers.captured(1);
    // "n" and "+n" mean a step of 1, "-n" one of -1. "(-n+3)" gives the step -1 and the start 3,
    // "(2n)" the step 2 and the start 0.
    if (numbers.hasCaptured(1))
        order.step = step.isEmpty() || step == "+" ? 1 : step == "-" ? -1 : step.toInt();
    order.start = numbers.captured(2).toInt();
    return order;
}

bool TStyleSelector::ReadChoice(const QString& name, QString arguments)
{
    static const QHash<QString, TChoice::TKind> kinds = {
        {"is", TChoice::Is}, {"where", TChoice::Is}, {"not", TChoice::Not}, {"has", TChoice::Has}};
    // Fewer than two characters means that there are no brackets to cut off.
    if (!kinds.contains(name) || arguments.size() < 2)
        return false;
    TChoice choice = {kinds[name], {}};
    arguments = arguments.sliced(1, arguments.size() - 2).trimmed();
    if (choice.kind == TChoice::Has && arguments.startsWith(u'>')) {
        choice.kind = TChoice::HasChild;
        arguments = arguments.sliced(1);
    }
    int rank = 0;
    for (qsizetype start = 0; start < arguments.size();) {
        const qsizetype end = FindStyleMark(arguments, start, u",");
        const std::optional<TStyleSelector> selector = Read(arguments.sliced(start, end - start).trimmed());
        // A selector that is not whole fits too much, and within ":not" it would then leave out
        // too much, so one of them spoils the choice.
        if (!selector || !selector->IsWhole())
            return false;
        choice.selectors += *selector;
        rank = std::max(rank, selector->Rank());
        start = end + 1;
    }
    m_parts.last().choices += choice;
    // The highest rank among the arguments replaces that of a class, which Read has added before:
    // ":is(#a, b)" counts 0x10000 in all, and ":where" nothing.
    m_rank += (name == "where" ? 0 : rank) - rankOfClass;
    return true;
}

bool TStyleSelector::IsForGenerated() const { return m_parts.last().name.startsWith(generatedMark); }

// The name to file the selector under: the id of its last part, else its first class, its name or
// "*". An element that it fits has this key among its own, so other selectors needn't be tried.
// For generated content the key is that of the element around it with the mark behind:
// "p.note::before" gives ".note:before".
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
    // For "div > p a" the nearest "p" around the "a" is tried first. If its parent is no "div",
    // the search goes on from that "p" to the next one outside. Only the latest ancestor has to be
    // remembered, because an earlier one chosen farther out would leave fewer elements to look
    // through.
    for (qsizetype part = m_parts.size() - 1; part > 0; --part) {
        const QChar relation = m_parts[part].relation;
        if (relation != u' ') {
            place = relation == u'>' ? place->parent : place->previous;
            if (place && FitsPart(m_parts[part - 1], *place))
                continue;
            if (!ancestor)
                return false;
            place = ancestor;
            part = partOfAncestor + 1;
        }
        do
            place = place->parent;
        while (place && !FitsPart(m_parts[part - 1], *place));
        if (!place)
            return false;
        ancestor = place;
        partOfAncestor = part - 1;
    }
    return true;
}

// The root, which only holds the page, has no parent and fits nothing. This also comes before
// FitsOrder, which relies on a parent. An empty name fits any element.
bool TStyleSelector::FitsPart(const TPart& part, const TPageElement& element)
{
    const auto isOfElement = [&](const QString& name) { return element.classes.contains(name); };
    const auto isInTag = [&](const TAttribute& attribute) { return FitsAttribute(attribute, element.tag); };
    return element.parent && (part.name.isEmpty() || part.name == element.name) &&
           std::ranges::all_of(part.ids, [&](const QString& id) { return id == element.id; }) &&
           std::ranges::all_of(part.classes, isOfElement) && std::ranges::all_of(part.attributes, isInTag) &&
           std::ranges::all_of(part.orders, [&](const TOrder& order) { return FitsOrder(order, element); }) &&
           std::ranges::all_of(part.choices,
                               [&](const TChoice& choice) { return FitsChoice(choice, element); });
}

bool TStyleSelector::FitsOrder(const TOrder& order, const TPageElement& element)
{
    // The last child is known only when the page has been read once, so places from the end are
    // wrong before that. The second of five children is the fourth from there: 5 - 2 + 1.
    const TPageElement* last = element.parent->lastChild;
    int place = order.isFromEnd ? last->place - element.place + 1 : element.place;
    if (order.isOfName) {
        place = 1;
        // Counts those of the same name before the element, or from the last one back to it, where
        // the loop stops.
        for (const TPageElement* other = order.isFromEnd ? last : element.previous;
             other && other != &element; other = other->previous)
            place += other->name == element.name ? 1 : 0;
    }
    const int distance = place - order.start;
    // For "2n+1" the fifth place has the distance 4, two steps, and fits. For "-n+3" the second
    // has -1, which is one step of -1, while the fourth has 1 and would need a negative count.
    return order.step == 0 ? distance == 0 : distance % order.step == 0 && distance / order.step >= 0;
}

bool TStyleSelector::FitsChoice(const TChoice& choice, const TPageElement& element)
{
    // Without selectors nothing is found, so an empty ":is()" fits no element and an empty
    // ":not()" each.
    const bool isFound = std::ranges::any_of(choice.selectors, [&](const TStyleSelector& selector) {
        return choice.kind == TChoice::Has || choice.kind == TChoice::HasChild
                   ? selector.FitsWithin(element, choice.kind == TChoice::Has)
                   : selector.Fits(element);
    });
    return isFound != (choice.kind == TChoice::Not);
}

// With isDeep it goes down into the children as well. TPageElements limits the depth of the tree,
// and with it that of these calls.
bool TStyleSelector::FitsWithin(const TPageElement& element, bool isDeep) const
{
    for (const TPageElement* child = element.lastChild; child; child = child->previous)
        if (Fits(*child) || (isDeep && FitsWithin(*child, true)))
            return true;
    return false;
}

bool TStyleSelector::FitsAttribute(const TAttribute& attribute, const QString& tag)
{
    if (attribute.relation.isEmpty())
        return HasAttribute(tag, attribute.name);
    const auto comparable = [&](const QString& text) { return attribute.isAnyCase ? text.toLower() : text; };
    const QString wanted = comparable(attribute.value);
    const QString value = comparable(AttributeOf(tag, attribute.name));
    // The first character decides, and "=" is left for the default.
    switch (attribute.relation.front().unicode()) {
    case u'~':
        return value.split(u' ').contains(wanted);
    case u'|':
        // "en" fits "en" and "en-US", but not "english".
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
