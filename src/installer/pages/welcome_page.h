// TWelcomeDlg: greets the user.
#pragma once

#include "installer/pages/install_page.h"

class TWelcomeDlg : public TInstBaseForm
{
    Q_OBJECT

public:
    TWelcomeDlg(TArvForm& owner, TInstHost& host);

    void Prepare() override { m_host.SetButtonState(TInstButtonState::AllVisible); }
};
