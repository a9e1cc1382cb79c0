/*
 * Offers the successors or predecessors of a part for choosing, in a modal dialog or as a page of
 * the information window. The two entry functions empty the caller's list, then ask
 * CheckPartHistory, so that no dialog opens where there is nothing to show. The dialog is the
 * page's own provider class with other flags, and its result is read from the form after it has
 * closed.
 */
#include "information/history_page.h"

#include "configuration/config.h"
#include "configuration/parts_list_description_io.h"
#include "database/database_keys.h"
#include "database/part_history.h"
#include "information/history_form.h"
#include "information/information_keys.h"
#include "information/part_chains.h"
#include "interface/forms/waiting.h"

static int ShowHistoryDialog(TArvForm& owner, const TRelInfoPart& part, bool older, bool isForSearch,
                             TArvRecords& chosen)
{
    const auto arrow = CreateWaitCursor(Qt::ArrowCursor);  // the caller may be busy
    TRelatedInfoHistory history(owner);
    history.LoadVisibility(keys::PartHistory);
    history.SetPartRequest(part);
    // Set after LoadVisibility, which would put the stored options over these. A dialog shows one
    // direction only.
    history.ShowOlderParts = older;
    history.ShowNewerParts = !older;
    history.IsPage = false;
    history.IsForSearch = isForSearch;
    const int result = history.ShowPageModal();
    if (result == ModalOk)
        chosen = history.GetChosenParts();
    return result;
}

static TArvRecords FindOnlyOrderPart(TArvDbs& dbs, const TRelInfoPart& part)
{
    const THistoryItemData chains = ReadPartChains(dbs, part, true);
    // Points into chains, which must live until the parts are collected.
    const THistoryItemData* only = FindOnlyOrderable(chains);
    return only ? CollectOrderParts(dbs, part, {only}) : TArvRecords();
}

int ChooseOrderPartsByHistory(TArvForm& owner, const TPositionKey& position, const TMaterialKey& material,
                              const QString& quantity, TArvRecords& chosen, bool asksForOnlyOne)
{
    chosen.Clear();
    const TRelInfoPart part = {.position = position, .material = material, .quantity = quantity};
    if (CheckPartHistory(owner.GetDbs(), material, false, true)) {
        if (!asksForOnlyOne)
            chosen = FindOnlyOrderPart(owner.GetDbs(), part);
        // The list is still empty when asksForOnlyOne is set, or when none or several parts of the
        // chain can be ordered; then the user decides.
        return chosen.Count() > 0 ? int(ModalOk) : ShowHistoryDialog(owner, part, false, false, chosen);
    }
    chosen.Add(MakeOrderPosition(part));
    return ModalOk;
}

bool ChooseHistoryParts(TArvForm& owner, const TMaterialKey& material, bool older, TArvRecords& chosen)
{
    chosen.Clear();
    return CheckPartHistory(owner.GetDbs(), material, older, !older) &&
           ShowHistoryDialog(owner, {.material = material}, older, true, chosen) == ModalOk;
}

// Loading and saving share this table. The names are part of the stored keys, so a renamed entry
// no longer finds its old setting.
QList<std::pair<QString, bool*>> TRelatedInfoHistory::Options()
{
    return {{"ShowOlderParts", &ShowOlderParts},
            {"ShowNewerParts", &ShowNewerParts},
            {"BestHistory", &BestHistory},
            {"HistoryBackChainUnique", &HistoryBackChainUnique}};
}

void TRelatedInfoHistory::LoadVisibility(const QString& key)
{
    TRelatedInfoBaseExe::LoadVisibility(key);
    // The present value goes along as the fallback, so the initial values in the class act as
    // defaults.
    for (const auto& [name, option] : Options())
        *option = GetConfig().ReadBool(key + keys::HistoryOptions + name, *option);
    DetailFields = GetConfig().ReadStuecklistenFelder(key + keys::HistoryColumns);
}

void TRelatedInfoHistory::SaveVisibility(const QString& key)
{
    TRelatedInfoBaseExe::SaveVisibility(key);
    for (const auto& [name, option] : Options())
        GetConfig().WriteBool(key + keys::HistoryOptions + name, *option);
    WriteStuecklistenFelder(GetConfig(), key + keys::HistoryColumns, DetailFields);
}

// A direction that is switched off isn't asked for: with newer set and ShowNewerParts off, both
// flags go out as false.
bool TRelatedInfoHistory::HasChains(bool newer) const
{
    return CheckPartHistory(GetDbs(), Request().part.material, !newer && ShowOlderParts,
                            newer && ShowNewerParts);
}

TArvRecords TRelatedInfoHistory::GetChosenParts() const
{
    // The cast gives null while there is no form, and the result is then an empty list.
    const auto* form = qobject_cast<TRelatedInfoHistoryForm*>(m_pageForm);
    return form ? form->ChosenParts() : TArvRecords();
}

TRelatedInfoBaseForm* TRelatedInfoHistory::MakePageForm() { return new TRelatedInfoHistoryForm(*this); }
