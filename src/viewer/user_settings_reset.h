// TFromUpdateUserCfg: lets the user go back to the settings that the catalogue came with.
#pragma once

#include "frame/arv_form.h"

class QCheckBox;

bool ShowUserSettingsReset(TArvForm& mainWindow);  // false when the user cancels

class TFromUpdateUserCfg : public TArvForm
{
    Q_OBJECT

public:
    explicit TFromUpdateUserCfg(TArvForm* owner);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void ResetSettings();

    QCheckBox* m_columns;
    QCheckBox* m_others;
};
