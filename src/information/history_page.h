// TRelatedInfoHistory: the page with a part's successors and predecessors, and the dialogs for choosing them.
#pragma once

#include "configuration/parts_list_description.h"
#include "information/providers.h"

// Fills the list with what is to be ordered for the position: itself, or, when its part has successors, those
// that the user chooses, as many as take the place of the quantity (none: that of the position). The result
// is the dialog's; unless it is ModalOk, the list is empty. The records have K_VARI, K_VER, K_LFDNR, K_MATNR,
// K_MVER and K_MENGE. A successor that is the only one may be taken without a question.
int ChooseOrderPartsByHistory(TArvForm& owner, const TPositionKey& position, const TMaterialKey& material,
                              const QString& quantity, TArvRecords& chosen, bool asksForOnlyOne = true);
// For a number that the catalogue no longer has. False when there is nothing to choose, or the user cancels.
bool ChooseHistoryParts(TArvForm& owner, const TMaterialKey& material, bool older, TArvRecords& chosen);

class TRelatedInfoHistory : public TRelatedInfoBaseExe
{
public:
    using TRelatedInfoBaseExe::TRelatedInfoBaseExe;

    void LoadVisibility(const QString& key) override;
    void SaveVisibility(const QString& key) override;
    bool HasContent() override { return HasChains(true) || HasChains(false); }
    bool HasChains(bool newer) const;
    TArvRecords GetChosenParts() const;

    bool IsPage = true;        // else a dialog
    bool IsForSearch = false;  // of a number that the catalogue no longer has; nothing is ordered
    bool ShowOlderParts = true;
    bool ShowNewerParts = false;
    bool BestHistory = false;
    bool HistoryBackChainUnique = false;
    TStuecklistenFelder DetailFields;

protected:
    TRelatedInfoBaseForm* MakePageForm() override;

private:
    QList<std::pair<QString, bool*>> Options();  // with their names
};
