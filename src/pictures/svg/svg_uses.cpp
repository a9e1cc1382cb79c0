/*
 * Finds the "use" elements that show given elements, directly or through other "use" elements, and
 * tells the tree where their targets appear. TUses first gathers ids, style sheets and the
 * concerned elements. GiveToUses then works through a growing list: a target takes the look of one
 * "use", other looks get copies, and the new addresses are written at the end. Visit instead goes
 * down from "use" to target and places a target just for the time of its visit.
 */
#include "pictures/svg/svg_uses.h"

#include "foundation/system/failure_log.h"
#include "pictures/svg/svg_tree.h"

#include <QSet>

namespace {

using TElements = QSet<const TXmlNode*>;
constexpr int deepest = 20;  // of "use" elements that show others

TXmlNode EmptyLike(const TXmlNode& element)
{
    constexpr qsizetype longest = 1000;  // no rule asks for pictures and curves
    TXmlNode result(element.name);
    for (const TAttribute& attribute : element.attributes)
        if (attribute.value.size() < longest)
            result.attributes += attribute;
    return result;
}

class TUses
{
public:
    TUses(TSvgTree& tree, const QList<const TXmlNode*>& elements);
    void GiveToUses();
    bool Visit(TXmlNode& holder, const TVisitPlaced& visit);

private:
    TXmlNode* TargetOf(const TXmlNode& use) const;
    void AddWithHolders(TElements& elements, const TXmlNode& element) const;
    QList<TXmlNode*> UsesIn(TXmlNode& holder);
    bool CanShow(const TXmlNode& target, const TXmlNode& use) const;
    QString LookOf(const TXmlNode& target, const TXmlNode& place);
    void Show(TXmlNode& use);
    void ShowIn(TXmlNode& element, const TXmlNode& use);
    TXmlNode& AddPlaceLike(const TXmlNode& element);
    QString AddCopy(const TXmlNode& target, const TXmlNode& use);
    TXmlNode Copy(const TXmlNode& element);
    TXmlNode CopyWithId(const TXmlNode& target, const QString& id);

    TSvgTree& m_tree;
    QString m_css;
    QHash<QString, TXmlNode*> m_elementsById;
    TElements m_concerned;  // elements that have to differ, and what holds them, also through "use"
    TElements m_shown;      // definitions that have the look of a "use", and what holds them
    QList<TXmlNode*> m_uses;
    QHash<QString, QString> m_copies;                   // their ids, by their looks
    QHash<const TXmlNode*, const TXmlNode*> m_targets;  // by their copies
    QList<std::pair<TXmlNode*, QString>> m_addresses;   // written last: the "use" may be copied, too
    int m_copyCount = 0;
    int m_room = 50'000;  // for copied nodes: a few "use" elements can show each other a million times
};

TUses::TUses(TSvgTree& tree, const QList<const TXmlNode*>& elements) : m_tree(tree)
{
    QList<const TXmlNode*> uses;
    for (TXmlNode* element : tree.Top().Descendants()) {
        if (const QString id = element->GetAttribute("id"); !id.isEmpty() && !m_elementsById.contains(id))
            m_elementsById[id] = element;
        if (element->name == "style")
            m_css += element->TextContent();
        if (element->name == "use")
            uses += element;
    }
    for (const TXmlNode* element : elements)
        AddWithHolders(m_concerned, *element);
    qsizetype known = 0;
    // Goes on while the last round has added something: a "use" that shows a concerned element is
    // concerned itself, and so is what shows that "use".
    for (int depth = 0; depth < deepest && std::exchange(known, m_concerned.size()) != m_concerned.size();
         ++depth)
        for (const TXmlNode* use : std::as_const(uses))
            if (m_concerned.contains(TargetOf(*use)))
                AddWithHolders(m_concerned, *use);
}

// Whatever is in the set has its holders there as well, so the way up can end at the first one
// already known.
void TUses::AddWithHolders(TElements& elements, const TXmlNode& element) const
{
    for (const TXmlNode* holder = &element; holder && !elements.contains(holder);
         holder = m_tree.Parent(*holder))
        elements += holder;
}

// Null when no element has this id. As m_concerned holds no null, the "use" elements that pass
// UsesIn have a target, and Show and Visit can dereference it.
TXmlNode* TUses::TargetOf(const TXmlNode& use) const
{
    const QString address = use.FindAttribute("href").value_or(use.GetAttribute("xlink:href"));
    return m_elementsById.value(address.trimmed().mid(1));
}

QList<TXmlNode*> TUses::UsesIn(TXmlNode& holder)
{
    QList<TXmlNode*> uses;
    std::vector<TXmlNode*> elements = holder.Descendants();
    // A target may be a "use" itself, so the holder is looked at, too.
    elements.push_back(&holder);
    for (TXmlNode* element : elements)
        if (element->name == "use" && m_concerned.contains(TargetOf(*element)) &&
            m_tree.StyleOf(*element).isDisplayed)
            uses += element;
    return uses;
}

// False in damaged drawings, whose "use" elements show each other.
bool TUses::CanShow(const TXmlNode& target, const TXmlNode& use) const
{
    int depth = 0;
    // Counts the "use" elements on the way up and gives up beyond 20. A copy stands for its
    // original here, so that a circle is also found through copies.
    for (const TXmlNode* above = &use; above; above = m_tree.Around(*above)) {
        depth += above->name == "use";
        if (depth > deepest || m_targets.value(above, above) == &target)
            return false;
    }
    return true;
}

QString TUses::LookOf(const TXmlNode& target, const TXmlNode& place)
{
    const TSvgTextStyle& style = m_tree.StyleOf(place);
    const double area = std::abs(m_tree.ToViewport(place).determinant());
    constexpr double stepsInTenfold = 25;  // nobody sees a smaller difference
    // The logarithm makes steps of equal ratio, about 10 % of the area: 4 gives 15.05 and 4.1
    // gives 15.3, both "15", while 4.2 gives 15.6 and so "16".
    QStringList look = {target.GetAttribute("id"), QString::number(std::log10(area) * stepsInTenfold, 'f', 0),
                        QString::number(style.fontSize), style.strokeWidth, style.dashes};
    if (target.name == "symbol" || target.name == "svg")
        look += {place.GetAttribute("width"), place.GetAttribute("height")};
    return look.join(u'\n');
}

void TUses::ShowIn(TXmlNode& element, const TXmlNode& use)
{
    // The tree has to place the element first, since UsesIn asks whether its parts are displayed.
    m_tree.ShowIn(element, &use);
    m_uses += UsesIn(element);
}

// A definition that isn't displayed and has no look yet takes that of this "use", without a copy.
// Otherwise, the "use" keeps its address if the target already looks the same where it is, or else
// gets a copy, shared by those with the same look.
void TUses::Show(TXmlNode& use)
{
    TXmlNode& target = *TargetOf(use);
    if (!CanShow(target, use))
        return;
    const bool isDisplayed = m_tree.StyleOf(target).isDisplayed;
    if (!isDisplayed && !m_shown.contains(&target)) {
        AddWithHolders(m_shown, target);
        ShowIn(target, use);
        return;
    }
    const QString look = LookOf(target, use);
    if (isDisplayed && LookOf(target, *m_tree.Around(target)) == look)
        return;
    // For a new look, this stays empty once the room is used up, and the "use" goes on showing the
    // original. AddCopy doesn't touch m_copies, so the reference remains valid.
    QString& id = m_copies[look];
    if (id.isEmpty() && m_room > 0)
        id = AddCopy(target, use);
    if (!id.isEmpty())
        m_addresses.emplace_back(&use, id);
}

TXmlNode TUses::Copy(const TXmlNode& element)
{
    --m_room;
    TXmlNode copy(element.kind, element.text);
    copy.name = element.name;
    copy.attributes = element.attributes;
    if (element.name != "style" && element.name != "defs")  // those of the original go on
        for (const TXmlNode& child : element.children)
            copy.children.push_back(Copy(child));
    return copy;
}

TXmlNode TUses::CopyWithId(const TXmlNode& target, const QString& id)
{
    TXmlNode copy = Copy(target);
    // With a rule for "#wheel", the copy keeps this id inside a new "g", which gets the new one. A
    // symbol stays outermost with its attributes, and an inner "g" with the old id takes its
    // content. A mere "#wheels" matches, too, but costs no more than an extra group.
    if (const QString oldId = target.GetAttribute("id"); m_css.contains(u'#' + oldId)) {
        TXmlNode holder("g");  // has the new one; rules find the old one in it, or in a symbol's content
        if (target.name == "symbol" || target.name == "svg") {
            holder.name = std::exchange(copy.name, "g");
            holder.attributes = std::exchange(copy.attributes, {{"id", oldId}});
        }
        holder.children.push_back(std::move(copy));
        copy = std::move(holder);
    }
    copy.SetAttribute("id", id);
    return copy;
}

// An element like this one, but empty, in others like those around it: the same rules of style sheets match.
TXmlNode& TUses::AddPlaceLike(const TXmlNode& element)
{
    if (&element == &m_tree.Top())
        return m_tree.Add(TXmlNode("defs"), m_tree.Top().children.front());
    // Recurs up to the top: for a "g" in the root "svg", this makes a new "defs" in the root, in
    // it an empty "svg", and in that an empty "g".
    return m_tree.Add(EmptyLike(element), AddPlaceLike(*m_tree.Parent(element)));
}

QString TUses::AddCopy(const TXmlNode& target, const TXmlNode& use)
{
    QString id;
    do
        id = QString("copy-for-use-%1").arg(++m_copyCount);
    while (m_elementsById.contains(id));
    TXmlNode& place = AddPlaceLike(*m_tree.Parent(target));
    const TXmlNode* before = m_tree.PreviousSibling(target);
    while (before && before->kind != TXmlNode::Element)
        before = m_tree.PreviousSibling(*before);
    if (before)  // for rules such as "g + g" and ":first-child"
        m_tree.Add(EmptyLike(*before), place);
    TXmlNode& copy = m_tree.Add(CopyWithId(target, id), place);
    m_targets[&copy] = &target;
    ShowIn(copy, use);
    return id;
}

void TUses::GiveToUses()
{
    m_uses = UsesIn(m_tree.Top());
    for (qsizetype i = 0; i < m_uses.size(); ++i)  // what they show may have more
        Show(*m_uses[i]);
    for (const auto& [use, id] : std::as_const(m_addresses))
        use->SetAttribute("href", u'#' + id);
    if (m_room <= 0)
        LogFailure("A drawing places too many parts for all their lines to have the right width.");
}

// Goes depth first: a target is placed, visited, searched for further "use" elements and set free
// again, even when the visitor has ended the walk. Otherwise, the tree would go on measuring it at
// this "use".
bool TUses::Visit(TXmlNode& holder, const TVisitPlaced& visit)
{
    for (const TXmlNode* use : UsesIn(holder)) {
        TXmlNode& target = *TargetOf(*use);
        if (!CanShow(target, *use))
            continue;
        m_tree.ShowIn(target, use);
        const bool goesOn = visit(target) && Visit(target, visit);
        m_tree.ShowIn(target, nullptr);
        if (!goesOn)
            return false;
    }
    return true;
}

}  // namespace

void GiveCopiesToUses(TSvgTree& tree, const QList<const TXmlNode*>& elements)
{
    TUses(tree, elements).GiveToUses();
}

bool VisitPlaced(TSvgTree& tree, const QList<const TXmlNode*>& elements, const TVisitPlaced& visit)
{
    return TUses(tree, elements).Visit(tree.Top(), visit);
}
