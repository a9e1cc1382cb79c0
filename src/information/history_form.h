// TRelatedInfoHistoryForm: the trees of a part's newer and older parts, as a page or as a dialog.
#pragma once

#include "configuration/parts_list_description.h"
#include "foundation/containers/string_table.h"
#include "frame/related_info.h"
#include "information/part_chains.h"

class QPushButton;
class QTabWidget;
class TNqGridItem;
struct TNqGridColumn;
class TNqStringGrid;
class TRelatedInfoHistory;

class TRelatedInfoHistoryForm : public TRelatedInfoBaseForm
{
    Q_OBJECT

public:
    explicit TRelatedInfoHistoryForm(TRelatedInfoHistory& provider);

    void ShowProvider() override;
    TArvRecords ChosenParts() const;

private:
    enum TSheet
    {
        NewerSheet,
        OlderSheet
    };

    TNqStringGrid* MakeTree(TSheet sheet);
    QWidget* MakeNewerSheet();
    void ArrangeAsPage();
    void ArrangeAsDialog();

    QString DescribeSituation() const;
    bool IsPrice(const TStuecklistenFeld& field) const;
    QList<TNqGridColumn> MakeColumns(const THistoryItemData& chains) const;
    void FillHistoryTree(TSheet sheet);
    void AddItem(TNqStringGrid& tree, const THistoryItemData& data, TNqGridItem* parent);
    T2DStringArray HintOf(TNqGridItem& item) const;
    QList<const THistoryItemData*> ChoosableSelection() const;
    void UpdateOrderButton();

    TRelatedInfoHistory& m_history;
    TStuecklistenFelder m_fields;
    std::array<THistoryItemData, 2> m_chains;  // by sheet; the rows point into them
    std::array<TNqStringGrid*, 2> m_trees;
    QTabWidget* m_sheets;
    QPushButton* m_order = nullptr;
    QLabel* m_situation = nullptr;  // these two in the dialog only
    QLabel* m_task = nullptr;
};
