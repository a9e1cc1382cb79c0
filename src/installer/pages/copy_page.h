// TCopyFileDLg: copies the files of one medium and shows how far it is. TCDCopyFileDLg copies them from a set
// of discs.
#pragma once

#include "installer/pages/install_page.h"

class TNqProgressBar;

// TCopyPanel: the file that is being copied, and two progress bars. It also asks for the discs of a set.
class TCopyPanel : public QWidget
{
    Q_OBJECT

public:
    TCopyPanel();

    void Watch(TInstallWork& copying);

private:
    TNqProgressBar* m_file;
    TNqProgressBar* m_total;
    QLabel* m_source;
    QLabel* m_target;
};

class TCopyFileDLg : public TInstBaseForm
{
    Q_OBJECT

public:
    TCopyFileDLg(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    void StartWork() override;
    void RequestAbort() override;

private:
    TCopyPanel* m_panel;
    TInstallWork* m_copying = nullptr;  // while it runs
};

class TCDCopyFileDLg : public TCopyFileDLg
{
    Q_OBJECT

public:
    TCDCopyFileDLg(TArvForm& owner, TInstHost& host);
};
