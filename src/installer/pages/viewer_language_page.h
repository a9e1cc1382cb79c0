// TViewerSpracheDLG: the language in which the viewer will start, also for a user who has started it before.
#pragma once

#include "installer/pages/install_page.h"

class QComboBox;

class TViewerSpracheDLG : public TInstBaseForm
{
    Q_OBJECT

public:
    TViewerSpracheDLG(TArvForm& owner, TInstHost& host);

    void Prepare() override;

private:
    void ChooseLanguage();

    TNqLPluginManager m_viewerLanguages;  // not those of the installer
    QComboBox* m_language;
    QLabel* m_flag;
};
