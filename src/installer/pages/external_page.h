// TInstExternDlg: runs the setup programs of others that come with a catalogue.
#pragma once

#include "installer/pages/install_page.h"

class QCheckBox;

class TInstExternDlg : public TInstBaseForm
{
    Q_OBJECT

public:
    TInstExternDlg(TArvForm& owner, TInstHost& host);

    // The page is shown alone, and the viewer starts from the medium behind it.
    void PrepareStartFromMedium();

    void Prepare() override;
    void StartWork() override;
    bool MayProceed() override;  // "Start"; the page goes on by itself
    bool Skip() override;
    bool MayClose() override { return !HasRequired(); }

private:
    void FillInstallerList();
    void UpdateButtons();
    bool HasRequired() const;
    void RunChosen();
    bool AskReboot() const;
    void GoOn();

    TExternalInstallation m_installation;
    QBoxLayout* m_list;
    QList<QCheckBox*> m_installers;
    QLabel* m_hint;
    bool m_isOpen = false;
};
