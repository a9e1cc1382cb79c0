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
    TAddOnPage(TArvForm& owner, TInstHost& host, const TAddOnTexts& texts);

    void Prepare() override;
    void StartWork() override;  // once
    void RequestAbort() override;

protected:
    virtual std::unique_ptr<TAddOnSetup> MakeSetup() = 0;
    virtual bool MustEnd(const TAddOnSetup&) const { return false; }

private:
    void ShowResult(TAddOnResult result);

    TAddOnTexts m_texts;
    QLabel* m_result;
    QLabel* m_next;
    TAddOnSetup* m_setup = nullptr;  // while it runs
    bool m_hasRun = false;
};

class TInstAcrobatDlg : public TAddOnPage
{
    Q_OBJECT

public:
    TInstAcrobatDlg(TArvForm& owner, TInstHost& host);

protected:
    std::unique_ptr<TAddOnSetup> MakeSetup() override;
    bool MustEnd(const TAddOnSetup& setup) const override;
};

class TInstSVGDlg : public TAddOnPage
{
    Q_OBJECT

public:
    TInstSVGDlg(TArvForm& owner, TInstHost& host);

protected:
    std::unique_ptr<TAddOnSetup> MakeSetup() override;
};
