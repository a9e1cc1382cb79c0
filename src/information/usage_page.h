// TRelatedInfoUsage: the page of the information window that shows where a part is used.
#pragma once

#include "information/providers.h"

class TRelatedInfoUsage : public TRelatedInfoBaseExe
{
public:
    using TRelatedInfoBaseExe::TRelatedInfoBaseExe;

    void LoadVisibility(const QString& key) override;
    void SaveVisibility(const QString& key) override;

    bool ShowUsageTopDown = false;

protected:
    TRelatedInfoBaseForm* MakePageForm() override;
};
