// The pages that install what documents and SVG drawings are shown with, where that is missing.
#pragma once

#include "installer/pages/install_page.h"
#include "installer/setup/add_on_setup.h"

struct TAddOnTexts
{
    QString caption;
    QString info;
    QString explanation;
    QString waiting;
    QString alreadyWorks;
    QString installed;
    QString failed;
};

class TAddOnPage : public TInstBaseForm
{
    Q_OBJECT

public:
    TAddOnPage(TArvForm& owner, TInstHost& host, std::unique_ptr<TAddOnSetup> setup,
               const TAddOnTexts& texts);

    void Prepare() override;
    void StartWork() override;  // runs the setup, only the first time
    void RequestAbort() override { m_setup->RequestAbort(); }

private:
    void ShowResult(TAddOnResult result);

    const std::unique_ptr<TAddOnSetup> m_setup;
    const TAddOnTexts m_texts;
    QLabel* m_result;
    QLabel* m_next;
    bool m_hasRun = false;
};

class TInstAcrobatDlg : public TAddOnPage
{
    Q_OBJECT

public:
    TInstAcrobatDlg(TArvForm& owner, TInstHost& host);
};

class TInstSVGDlg : public TAddOnPage
{
    Q_OBJECT

public:
    TInstSVGDlg(TArvForm& owner, TInstHost& host);
};
