// TfrmListEditConfig: the settings page with the lists from which terms of a quote are chosen.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/pricing/selection_lists.h"

class QComboBox;
class QPushButton;
class TNqStringGrid;

class TfrmListEditConfig : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TfrmListEditConfig(TArvForm& owner);

    void LoadSettings() override;
    void WriteSettings() override;
    void RefreshTexts() override;

private:
    TLookupField* List();  // that is chosen, if there are any
    void ShowList();
    void UpdateButtons();

    QString TextOfCell(int row, int column);
    TInplaceEditor EditorOf(int row, int column);
    bool TakeKey(int row, const QString& key);
    void AddValue();
    void DeleteValue();

    TLookupFields m_lists;
    TLookupFields m_loaded;

    QComboBox* m_choice;
    TNqStringGrid* m_grid;
    QPushButton* m_new;
    QPushButton* m_delete;
};
