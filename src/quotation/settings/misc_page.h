// TFormQuoteMiscConfig: the settings page with the logo of the dealer, which stands on quotes and orders.
#pragma once

#include "frame/data_forms.h"

class QLabel;
class TNqFileNameEdit;

class TFormQuoteMiscConfig : public TTamselOptForm
{
    Q_OBJECT

public:
    explicit TFormQuoteMiscConfig(TArvForm& owner);

    void LoadSettings() override;
    void WriteSettings() override;

private:
    void ShowLogo();  // nothing for a file that is no picture

    QLabel* m_logo;
    TNqFileNameEdit* m_file;
    QString m_loaded;
};
