// TFormInfoPanel: searches in the parts list that is shown, with a value for each of its visible fields.
#pragma once

#include "database/places.h"
#include "frame/arv_form.h"
#include "interface/edits/inplace_editor.h"

class QPushButton;
class TFormZeichnungStueckliste;
class TNqGridItem;
class TNqStringGrid;
class TStuecklistenFelder;

class TFormInfoPanel : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormInfoPanel(TArvForm& owner);

    void Prepare(const TAssemblyKey& assembly, TFormZeichnungStueckliste& list);
    void Reset();

protected:
    void showEvent(QShowEvent* event) override;

private:
    void FillSearchGrid(const TStuecklistenFelder& fields);
    TInplaceEditor MakeEditor(TNqGridItem& row);
    void Search(bool goesOn);
    void TellNothingFound(const QStringList& patterns);
    TNqGridItem* FindFieldWith(const QString& value) const;  // in any row of the list
    void SetFound(bool isFound);

    TNqStringGrid* m_grid;
    QPushButton* m_start;
    QPushButton* m_next;
    TFormZeichnungStueckliste* m_list = nullptr;
};
