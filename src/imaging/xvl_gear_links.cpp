// The XVL gear: groups as hotspots, the selection, and what the mouse picks.
#include "imaging/xvl_gear.h"

namespace {

// Copies of a group are named "Bolt M8 %2".
QString WithoutPercentSuffix(const QString& name)
{
    // The character before the sign goes too: in "Bolt M8 %2" the sign is at 8, and the first 7
    // characters remain. With a sign at 0 or 1 nothing would be left, so the name stays whole.
    const qsizetype percent = name.indexOf(u'%');
    return percent >= 2 ? name.left(percent - 1) : name;
}

bool DropLastName(QStringList& path, const QString& name)
{
    if (!path.endsWith(name))
        return false;
    path.removeLast();
    return true;
}

}  // namespace

bool TNqXvlGearBase::UsesCustomProperty() const
{
    return !options.linkSource.section.isEmpty() && !options.linkSource.key.isEmpty();
}

QString TNqXvlGearBase::GetLinkValueRaw(TModelPart group) const
{
    return UsesCustomProperty()
               ? Xvl().CustomProperty(group, options.linkSource.section, options.linkSource.key)
               : WithoutPercentSuffix(Xvl().Name(group));
}

TModelGear::TListedParts TNqXvlGearBase::ListParts() const
{
    TListedParts list;
    ListGroups(Xvl().TopGroups(), {}, options.linkSource.importLevel, list);
    return list;
}

void TNqXvlGearBase::ListGroups(const TModelParts& groups, const QString& parentPath, int level,
                                TListedParts& list) const
{
    // With an import level of 1, a single top group keeps the level at 1, so its children are
    // listed as well; if there are several of them, the level falls to 0 and the descent ends
    // there. Groups are listed before the level is asked, so the top ones appear in any case.
    if (groups.size() > 1)  // a chain of single groups takes no level
        --level;
    for (const TModelPart group : groups) {
        const QString path = AppendToModelPath(parentPath, Xvl().Name(group));
        list.append({group, path, path, GetLinkValueRaw(group)});
        if (level > 0)
            ListGroups(Xvl().Children(group), path, level, list);
    }
}

bool TNqXvlGearBase::Shows(const TListedPart& part, const TGearLink& link, const TLinkInfo& info) const
{
    // Without further data a link means all groups of that name, wherever they are, and copies
    // such as "Bolt M8 %2" too. With it, the path must be the same.
    if (link.extInfo.isEmpty())
        return WithoutPercentSuffix(Xvl().Name(part.part)) == link.key;
    if (part.path != info.path)
        return false;
    // A custom property keeps its percent sign.
    return info.value.isEmpty()
               ? part.rawValue == link.key
               : part.rawValue == info.value || part.rawValue == WithoutPercentSuffix(info.value);
}

void TNqXvlGearBase::SelectLinksByList(const QStringList& keys)
{
    // When the selection already matches, nothing is selected anew, and the pick with its path
    // survives.
    if (!SelectionMatchesList(keys))
        TModelGear::SelectLinksByList(keys);
}

void TNqXvlGearBase::SelectInModel(const TModelParts& parts)
{
    m_pickedObject = 0;
    m_pickPath.clear();
    // Redrawing must be turned on again at the end, so no return may come in between.
    Xvl().SetRedraw(false);
    Xvl().ClearSelection();
    for (const TModelPart part : parts)
        Xvl().Select(part, {});
    if (!parts.isEmpty() && GetDisplayMode() & dmFocusSelected)
        FocusSelectedPart(true);
    Xvl().SetRedraw(true);
}

void TNqXvlGearBase::Pick(TModelPart shell)
{
    if (!IsLoaded())
        return;
    if (!m_animation.isEmpty())
        Xvl().ResetPick(m_animation);
    QStringList path = SplitModelPath(Xvl().PickPath());
    // The path is cut behind the shell's last occurrence, since the searches below compare names
    // with its end.
    if (const qsizetype own = path.lastIndexOf(Xvl().Name(shell)); own >= 0)
        path.resize(own + 1);
    m_pickedObject = FindNamedAncestor(shell, path);
    m_pickPath = path.join(u'\n');

    // Shortens the path, so m_pickPath has to be taken before.
    const TModelPart linked = FindLinkedAncestor(m_pickedObject, path);
    const bool selectsComplete = GetDisplayMode().testFlag(dmSelectComplete);
    if (selectsComplete && linked) {
        // The search has usually dropped the name of the group it found; the player needs it at
        // the end of the path.
        if (const QString name = Xvl().Name(linked); !path.endsWith(name))
            path << name;
        m_pickedObject = linked;
        m_pickPath = path.join(u'\n');
    }
    Xvl().ClearSelection();
    Xvl().Select(m_pickedObject, selectsComplete && !linked ? QString() : m_pickPath);

    const TGearLink* link = LinkOfPart(linked);
    // A pick without a hotspot keeps the current link but is still reported, with null.
    if (link)
        SetCurrentLink(link);
    ReportPick(link);
}

// The topmost one when none has a name.
TModelPart TNqXvlGearBase::FindNamedAncestor(TModelPart part, const QStringList& path) const
{
    while (Xvl().Name(part).isEmpty()) {
        const TModelParts parents = Xvl().Parents(part);
        if (parents.isEmpty())
            break;
        // A group used in several places has several parents; the one that ends the path is where
        // the user clicked. Without a match the last parent is taken.
        const auto onPath = std::ranges::find_if(
            parents, [&](TModelPart parent) { return path.endsWith(Xvl().Name(parent)); });
        part = onPath == parents.end() ? parents.last() : *onPath;
    }
    return part;
}

// The part itself, or the nearest one above it on the path, that has a hotspot. The path loses the names that
// the search has passed.
TModelPart TNqXvlGearBase::FindLinkedAncestor(TModelPart part, QStringList& path) const
{
    if (LinkOfPart(part))
        return part;
    DropLastName(path, Xvl().Name(part));
    // All parents of a shell are tried. Those of a group must be the next name on the path, so
    // that a hotspot in another branch isn't found. The result is 0 when none has one.
    for (const TModelPart parent : Xvl().Parents(part))
        if (Xvl().IsShell(part) || DropLastName(path, Xvl().Name(parent)))
            if (const TModelPart linked = FindLinkedAncestor(parent, path))
                return linked;
    return 0;
}

// There is no path here, so the search ends at a group that is used in several others.
void TNqXvlGearBase::Hover(TModelPart shell)
{
    TModelPart part = shell;
    while (part && !LinkOfPart(part)) {
        const TModelParts parents = Xvl().Parents(part);
        part = parents.size() == 1 ? parents.first() : 0;
    }
    SetCurrentLink(LinkOfPart(part));
}

bool TNqXvlGearBase::HideSelectedParts()
{
    ShowPickedObject(false);
    return true;
}

void TNqXvlGearBase::ShowSelectedParts() { ShowPickedObject(true); }

void TNqXvlGearBase::ShowPickedObject(bool visible)
{
    // Acts on the last pick, not on a selection made by a list, which clears the pick.
    if (!IsLoaded() || !m_pickedObject)
        return;
    Xvl().ShowPart(m_pickedObject, Xvl().IsShell(m_pickedObject) ? QString() : m_pickPath, visible);
    if (visible)
        Xvl().Select(m_pickedObject, {});
}
