// TfrmListEditConfig: the settings page with the lists from which terms of a quote are chosen.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/pricing/selection_lists.h"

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
    TLookupFields m_lists;
};
