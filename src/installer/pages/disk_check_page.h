// TVolCheckDLG: shows whether the installation fits on its disk, and whether it updates an earlier one.
#pragma once

#include "installer/pages/install_page.h"
#include "interface/style/looks.h"

#include <optional>

struct TPlaceWarning;

class TVolCheckDLG : public TInstBaseForm
{
    Q_OBJECT

public:
    TVolCheckDLG(TArvForm& owner, TInstHost& host);

    void Prepare() override;
    void StartWork() override;
    bool MayProceed() override;

private:
    bool CheckSystem();  // true when the installation can begin
    void ShowWarning(const std::optional<TPlaceWarning>& warning);
    void ShowResult(const QString& headline, TTextKind kind, const QStringList& explanations);

    QStringList m_questions;  // empty when there is none
    QLabel* m_drive;
    QLabel* m_free;
    QLabel* m_needed;
    QLabel* m_warning;
    QLabel* m_reason;
    QLabel* m_headline;
    QList<QLabel*> m_explanations;
};
