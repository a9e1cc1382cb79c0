// TFormDlgEinstieg: lets the user pick the device whose catalogue is to open.
#pragma once

#include "frame/arv_form.h"

class QPushButton;
class TArvStructTreeView;

class TFormDlgEinstieg : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormDlgEinstieg(TArvForm* owner);

    void Load(const TStructureNode& root);
    bool IsAutoSelect() const;  // there is only one
    bool Choose();              // modally, unless there is only one; false when the user cancels
    QString GetSelectedNode() const;
    QString GetSelectedVersion() const;

    void DisplayFilterChanged(TArvForm&) override { Reload(); }

protected:
    void RefreshTexts() override;

private:
    void Reload();
    void UpdateFilterBox();

    TArvStructTreeView* m_tree;
    QLabel* m_logo;
    QLabel* m_heading;
    QLabel* m_filterState;
    QPushButton* m_filter;
    QPushButton* m_ok;
    std::optional<TStructureNode> m_root;
};
