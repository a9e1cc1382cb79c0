// TViewerOptionenDLG: shows what the user has chosen, and asks what only an installation beside its medium
// needs.
#pragma once

#include "installer/pages/install_page.h"

class QCheckBox;
class QFormLayout;
class QRadioButton;

class TViewerOptionenDLG : public TInstBaseForm
{
    Q_OBJECT

public:
    TViewerOptionenDLG(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    void StoreChoices() override;

private:
    QWidget* MakeCdPanel();
    QLabel* AddValue(const QString& caption);
    void ShowChoices();
    void CopyModeChanged();

    QFormLayout* m_values;
    QLabel* m_language;
    QLabel* m_mode;
    QLabel* m_cdSet;
    QLabel* m_acrobat;
    QLabel* m_svg;
    QWidget* m_cdPanel;
    QRadioButton* m_onlyProgram;
    QRadioButton* m_onlyData;
    QCheckBox* m_selectsProject;
};
