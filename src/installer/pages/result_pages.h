// The last page of the installer: TInstgoodDLg when all went well, else TInstBadDLg.
#pragma once

#include "installer/pages/install_page.h"

class QCheckBox;

class TInstgoodDLg : public TInstBaseForm
{
    Q_OBJECT

public:
    TInstgoodDLg(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    void StartWork() override;

private:
    QCheckBox* m_startsProgram;
    QLabel* m_result;
    QLabel* m_place;
    QLabel* m_medium;
    QLabel* m_incompleteDocuments;
};

class TInstBadDLg : public TInstBaseForm
{
    Q_OBJECT

public:
    TInstBadDLg(TArvForm& owner, TInstHost& host);

    void Prepare() override;

private:
    QLabel* m_result;
    QLabel* m_reason;
    QLabel* m_explanation;
    QLabel* m_place;
};
