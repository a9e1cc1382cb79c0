// TfrmAskForUpdatesDlg: reminds the user to look for updates.
#pragma once

#include "frame/arv_form.h"
#include "frame/page_registry.h"

class QCheckBox;

TUpdateAnswer AskForUpdates(TArvForm& owner, bool showResetOption);

class TfrmAskForUpdatesDlg : public TArvForm
{
    Q_OBJECT

public:
    TfrmAskForUpdatesDlg(TArvForm& owner, bool showResetOption);

    TUpdateAnswer Choice() const;  // valid once the dialog was closed with "OK"

protected:
    void RefreshTexts() override;

private:
    QLabel* m_info;
    QCheckBox* m_onlyResets;
};
