/*
 * Gives "use" elements copies of their own where one shared definition can't suit all sizes and
 * styles. The constructor finds what contains an element that has to differ, directly or through
 * further "use" elements. GiveToUses then groups the uses by their looks: the first of a look
 * carries a copy in its own "defs", and the others refer to it. The tree changes only after the
 * copies are made. Limits on depth and on copied nodes keep circular or huge drawings from growing
 * without end.
 */
#include "pictures/svg/svg_copies.h"

#include "foundation/system/failure_log.h"
#include "pictures/svg/svg_tree.h"

#include <QSet>

namespace {

constexpr int deepest = 20;              // of "use" elements that show others
using TWithin = QList<const TXmlNode*>;  // the elements that are being copied, from the outside in

class TCopies
{
public:
    TCopies(TSvgTree& tree, const QList<const TXmlNode*>& elements);
    void GiveToUses();

private:
    const TXmlNode* TargetOf(const TXmlNode& use) const;
    void NoteHolders(const TXmlNode& element);
    QString LookOf(const TXmlNode& use);
    TXmlNode Copy(const TXmlNode& element, const TWithin& within);
    // The definitions to put into the "use", which then refers to them.
    TXmlNode MakeDefinitions(TXmlNode& use, const TXmlNode& target, const TWithin& within = {});

    TSvgTree& m_tree;
    QHash<QString, const TXmlNode*> m_elementsById;
    QList<TXmlNode*> m_uses;
    QSet<const TXmlNode*> m_holders;  // of the elements that have to differ, also through "use"
    int m_copyCount = 0;
    int m_room = 50'000;  // for copied nodes: a few "use" elements can show each other a million times
};

TCopies::TCopies(TSvgTree& tree, const QList<const TXmlNode*>& elements) : m_tree(tree)
{
    for (TXmlNode* element : tree.Top().Descendants()) {
        // Of several elements with the same id, the first counts.
        if (const QString id = element->GetAttribute("id"); !id.isEmpty() && !m_elementsById.contains(id))
            m_elementsById[id] = element;
        if (element->name == "use")
            m_uses += element;
    }
    for (const TXmlNode* element : elements)
        NoteHolders(*element);
    qsizetype known = 0;
    // A use of a holder makes its own ancestors holders, too, so this repeats until a pass adds
    // nothing. If B uses A and C uses B, C may be found only in the second pass.
    for (int depth = 0; depth < deepest && std::exchange(known, m_holders.size()) != m_holders.size();
         ++depth)
        for (const TXmlNode* use : std::as_const(m_uses))
            if (m_holders.contains(TargetOf(*use)))
                NoteHolders(*use);
}

void TCopies::NoteHolders(const TXmlNode& element)
{
    // Stops at a known holder, since its ancestors are noted already.
    for (const TXmlNode* holder = &element; holder && !m_holders.contains(holder);
         holder = m_tree.Parent(*holder))
        m_holders += holder;
}

const TXmlNode* TCopies::TargetOf(const TXmlNode& use) const
{
    // Drops the "#", so "#a" finds the id "a". A missing target gives null, which is never among
    // the holders.
    const QString address = use.FindAttribute("href").value_or(use.GetAttribute("xlink:href"));
    return m_elementsById.value(address.trimmed().mid(1));
}

// Uses with equal results can share a copy. The target has to exist. Areas are compared in steps
// of about 10 percent: an area factor of 4 gives 15, and one of 100 gives 50.
QString TCopies::LookOf(const TXmlNode& use)
{
    const TSvgTextStyle& style = m_tree.StyleOf(use);
    const double area = std::abs(m_tree.ToViewport(use).determinant());
    constexpr double stepsInTenfold = 25;  // nobody sees a smaller difference
    return QStringList{TargetOf(use)->GetAttribute("id"),
                       use.GetAttribute("width"),
                       use.GetAttribute("height"),
                       QString::number(std::log10(area) * stepsInTenfold, 'f', 0),
                       QString::number(style.fontSize),
                       style.strokeWidth,
                       style.dashes}
        .join(u'\n');
}

TXmlNode TCopies::Copy(const TXmlNode& element, const TWithin& within)
{
    // Children are copied even when the room is used up. Only new definitions stop then, so the
    // count can fall below 0.
    --m_room;
    TXmlNode copy(element.kind, element.text);
    copy.name = element.name;
    copy.attributes = element.attributes;
    for (const TXmlNode& child : element.children)
        if (child.name != "style" && child.name != "defs")  // those of the original go on
            copy.children.push_back(Copy(child, within));
    const TXmlNode* target = element.name == "use" ? TargetOf(element) : nullptr;
    // A target that is being copied already would contain itself without end.
    if (m_holders.contains(target) && !within.contains(target) && within.size() < deepest && m_room > 0)
        copy.children.push_back(MakeDefinitions(copy, *target, within));
    return copy;
}

TXmlNode TCopies::MakeDefinitions(TXmlNode& use, const TXmlNode& target, const TWithin& within)
{
    TXmlNode content = Copy(target, within + TWithin{&target});
    TXmlNode holder("g");  // has the new name: style sheets may know the old one
    // A symbol is shown only when a "use" refers to it directly, so the holder takes over its name
    // and attributes, and the content becomes a "g" with the old id.
    if (target.name == "symbol" || target.name == "svg") {
        holder.name = std::exchange(content.name, "g");
        holder.attributes = std::exchange(content.attributes, {{"id", target.GetAttribute("id")}});
        for (const QString& side : QStringList{"width", "height"})
            if (const std::optional<QString> length = use.FindAttribute(side))
                holder.SetAttribute(side, *length);
    }
    const QString id = QString("copy-for-use-%1").arg(++m_copyCount);
    holder.SetAttribute("id", id);
    holder.children.push_back(std::move(content));
    use.SetAttribute("href", u'#' + id);
    TXmlNode definitions("defs");
    definitions.children.push_back(std::move(holder));
    return definitions;
}

void TCopies::GiveToUses()
{
    QHash<QString, QString> addresses;                    // of the copies, by their looks
    std::vector<std::pair<TXmlNode*, TXmlNode>> changed;  // only then: they may lie in what others copy
    for (TXmlNode* use : std::as_const(m_uses)) {
        const TXmlNode* target = TargetOf(*use);
        if (!m_holders.contains(target) || !m_tree.StyleOf(*use).isDisplayed)
            continue;
        // For three uses that differ only in their scales of 1, 1 and 2, the first gets a copy,
        // the second its address, and the third another copy.
        QString& address = addresses[LookOf(*use)];
        TXmlNode copy = *use;
        if (!address.isEmpty()) {
            copy.SetAttribute("href", address);
        } else if (m_room > 0) {
            copy.children.push_back(MakeDefinitions(copy, *target));
            address = copy.GetAttribute("href");
        }
        changed.emplace_back(use, std::move(copy));
    }
    if (changed.empty())
        return;
    for (auto& [use, copy] : changed)
        *use = std::move(copy);
    if (m_room <= 0)
        LogFailure("A drawing places too many parts for all their lines to have the right width.");
    // The assignments above have replaced nodes, so the tree has to register them anew.
    m_tree.NoteNodes();
}

}  // namespace

void GiveCopiesToUses(TSvgTree& tree, const QList<const TXmlNode*>& elements)
{
    TCopies(tree, elements).GiveToUses();
}
