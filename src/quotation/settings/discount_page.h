// TFormConfigRabatt: the settings page with the discounts, a row for each material category and columns for
// each group of customers.
#pragma once

#include "frame/data_forms.h"
#include "interface/edits/inplace_editor.h"
#include "quotation/pricing/discounts.h"
#include "quotation/records/order_record.h"

class QCheckBox;
class QLineEdit;
class QMenu;
class QPushButton;
class TEmptyNotice;
class TGroupHeader;
class TNqStringGrid;

// A host edits the catalogue's table. The dealer has a copy of his own from the first time on that the page
// is stored; its categories are the catalogue's, which also tells whether he may change anything.
class TFormConfigRabatt : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormConfigRabatt(TArvForm& owner);

    void SetKind(TOrderMode kind);  // before the settings are loaded; those of quotes at first
    TOrderMode GetKind() const { return m_kind; }

    void LoadSettings() override;
    void WriteSettings() override;
    void RefreshTexts() override;

private:
    TOrderMode m_kind = TOrderMode::Quote;
};
