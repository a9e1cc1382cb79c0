// TModelGear: hotspots and the parts that show them.
#include "foundation/text/patterns.h"
#include "imaging/detail_windows.h"
#include "imaging/model_gear.h"
#include "interface/forms/waiting.h"

namespace {

// The extInfo of a hotspot: "XVL1:" or "XVL2:", "Path=…" and "Value=…", with carriage returns between them.
std::optional<QString> ReadInfoEntry(const QString& extInfo, const QString& name)
{
    // From "XVL1:\rPath=Pump\rValue=P10", the name "Path" gives "Pump": the 4 letters and the
    // equals sign are cut off. A line "Path=" gives an empty string, a missing line nullopt, and
    // Shows can tell the two apart.
    for (const QString& line : extInfo.split(u'\r'))
        if (line.startsWith(name + u'=', Qt::CaseInsensitive))
            return line.mid(name.size() + 1);
    return std::nullopt;
}

}  // namespace

// Lists the parts on first need and keeps them until ForgetModel. An empty list counts as not
// built, so a model without parts is asked again at each call.
bool TModelGear::BuildPartList()
{
    if (!m_parts.isEmpty())
        return true;
    if (!m_player || !WaitWhileBusy())
        return false;
    m_parts = ListParts();
    return true;
}

QString TModelGear::GetLinkValue(const TListedPart& part) const
{
    const TLinkSource& source = options.linkSource;
    return source.regEx.isEmpty() ? part.rawValue
                                  : RegExMatchGroup(source.regEx, part.rawValue, source.regExGroup);
}

void TModelGear::LoadLinks(THotSpotLinksArray& links)
{
    // Emptied first, so that the caller gets no old rows when there is no model.
    links = {};
    if (!BuildPartList())
        return;
    const QString kind = UsesCustomProperty() ? "XVL2:" : "XVL1:";
    for (int index = 0; index < m_parts.size(); ++index) {
        const TListedPart& part = m_parts.at(index);
        const QString place = QString::number(index);
        // A part without a key gets no row but keeps its number: if the second of three has none,
        // the rows carry the places 0 and 2.
        if (const QString key = GetLinkValue(part); !key.isEmpty())
            links.AddHotspotRow(key, {}, kind + "\rPath=" + part.storedPath + "\rValue=" + part.rawValue, "N",
                                place, place, place, place);
    }
}

int TModelGear::AddLink(const TGearLink& link)
{
    if (!IsLoaded() || !BuildPartList())
        return 0;
    const int index = TNqImageView::AddLink(link);
    // The map stores the address of the link that the base class holds, as the argument may not
    // outlive the call.
    const TGearLink& added = GetLink(index);
    const auto isTwin = [&](const TLinkData& pair) {
        return pair.link->key == added.key && pair.link->extInfo == added.extInfo;
    };
    // A link with the same key and extInfo is already tied to its parts. Tying them again would
    // put each part into m_selected twice when both links are selected.
    if (std::ranges::any_of(std::as_const(m_linkMap), isTwin))
        return index;
    const TLinkInfo info = {ReadInfoEntry(added.extInfo, "Path"),
                            ReadInfoEntry(added.extInfo, "Value").value_or("")};
    for (const TListedPart& part : std::as_const(m_parts))
        if (Shows(part, added, info))
            m_linkMap.append({part.part, &added});
    return index;
}

void TModelGear::ClearLinks()
{
    // The map and m_currentLink point into the links of the base class, so they are emptied before
    // those go.
    m_linkMap.clear();
    m_selected.clear();
    m_currentLink = nullptr;
    TNqImageView::ClearLinks();
}

const TGearLink* TModelGear::LinkOfPart(TModelPart part) const
{
    // If several hotspots show the same part, the one added first answers for it.
    const auto found = std::ranges::find(m_linkMap, part, &TLinkData::part);
    return found == m_linkMap.end() ? nullptr : found->link;
}

void TModelGear::SetCurrentLink(const TGearLink* link)
{
    m_currentLink = link;
    UpdateLinkHint();
}

void TModelGear::SelectLinksByList(const QStringList& keys)
{
    // Also after a pick: else the row that was chosen before it would count as marked still.
    TNqImageView::SelectLinksByList(keys);
    // The call that answers a pick ends here, so it does not disturb the selection which the pick
    // has just made in the model.
    if (m_selecting || !IsLoaded())
        return;
    const auto waitCursor = CreateWaitCursor();
    if (!WaitWhileBusy())
        return;
    m_currentLink = nullptr;
    m_selected.clear();
    // The selected flags come from the base class call above. One hotspot may stand for several
    // parts, and all of them are collected.
    for (const auto& [part, link] : std::as_const(m_linkMap))
        if (link->selected)
            m_selected << part;
    m_selecting = true;
    SelectInModel(m_selected);
    m_selecting = false;
    // For an empty selection UpdateDetailWindow would turn to the picked part, so the window is
    // given the empty list directly.
    if (m_detailWindow && m_selected.isEmpty())
        m_detailWindow->ShowNamedParts({});
    else
        UpdateDetailWindow();
}

void TModelGear::ReportPick(const TGearLink* link)
{
    // Without a selection from the parts list, UpdateDetailWindow shows the part just picked.
    m_selected.clear();
    UpdateDetailWindow();
    const QPointer self(this);
    // Resets the flag also when the receiver throws, but leaves it alone if the gear has been
    // deleted.
    const auto endPick = qScopeGuard([&] {
        if (self)
            m_selecting = false;
    });
    m_selecting = true;
    ReportClick(link, false);
}

bool TModelGear::IsPartVisible(const QString& key) const
{
    const auto found = std::ranges::find(m_linkMap, FindLinkByKey(key), &TLinkData::link);
    // A key without a mapped part counts as visible. An entry in the map implies a player, since
    // ClosePlayer empties the map through ForgetModel.
    return found == m_linkMap.end() || m_player->IsPartVisible(found->part);
}

void TModelGear::SetPartVisible(const QString& key, bool visible)
{
    if (!IsLoaded() || !BuildPartList())
        return;
    // Goes through the listed parts instead of the map, so it reaches every listed part with this
    // key, even those without a hotspot.
    for (const TListedPart& part : std::as_const(m_parts))
        if (GetLinkValue(part) == key)
            m_player->SetPartVisible(part.part, visible);
}
