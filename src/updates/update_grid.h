// TUpdateGrid: the updates of one catalogue, of which the user chooses some.
#pragma once

#include "interface/grid/string_grid.h"
#include "updates/update_list.h"

class TArvConfig;

class TUpdateGrid : public TNqStringGrid
{
    Q_OBJECT

public:
    TUpdateGrid();

    bool IsLocked = false;  // while updates are being installed, the choice stays as it is

    void ShowUpdates(const TArvUpdates& updates, const TArvConfig& config,
                     const QList<TArvUpdateItem>& olderThanCatalogue = {});
    // Marks the installed updates. When all have to be installed in order, the others are chosen for good,
    // but for those that can't follow.
    void ApplyDoneMarks(const TArvConfig& config);

    bool HasNewUpdates() const;
    QList<TArvUpdateItem> ChosenUpdates() const;  // without knowledge, which brings no files
    bool IsOnlyKnowledgeChosen() const;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct TRow
    {
        TArvUpdateItem update;
        bool isOlderThanCatalogue = false;
        bool isInstalled = false;
        bool isForced = false;
        bool isChecked = false;

        bool HasCheckBox() const { return update.Available && !isInstalled; }
    };

    void SetUpColumns();
    int FindFirstToInstall(bool hasToBeNew) const;  // -1 when there is none
    void ToggleRow(TNqGridItem& item);
    void ToggleSelectedRows();
};
