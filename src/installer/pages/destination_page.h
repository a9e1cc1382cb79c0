// TSelectDestDLg: the folder of the installation, and that of the user's own data.
#pragma once

#include "installer/pages/install_page.h"

class QLineEdit;

class TSelectDestDLg : public TInstBaseForm
{
    Q_OBJECT

public:
    TSelectDestDLg(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    bool MayProceed() override;
    void RefreshTexts() override;

private:
    QLineEdit* AddFolder(QLabel& caption, const QString& name, QWidget& area);
    void BrowseFolder(QLineEdit& edit);
    bool CanUse(const TInstParam& param, QLineEdit& edit, const QString& complaint);

    bool m_hasProposed = false;  // the folder of an earlier edition: what the user enters then stays
    QLabel* m_explanation;
    QLabel* m_rights;
    QLineEdit* m_folder;
    QWidget* m_localArea;
    QLabel* m_localCaption;
    QLineEdit* m_localFolder;
};
