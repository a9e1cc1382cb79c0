// The pages of the information window that show forms of the documentation: a part's documents, and notes.
#pragma once

#include "information/providers.h"

// The page's configuration key is a switch of the viewer, not a section with settings.
class TRelatedInfoDokuLinks : public TRelatedInfoBaseExe
{
public:
    using TRelatedInfoBaseExe::TRelatedInfoBaseExe;

    void LoadVisibility(const QString& key) override;
    void SaveVisibility(const QString& key) override;
    bool HasContent() override;

protected:
    TRelatedInfoBaseForm* MakePageForm() override;
};

class TRelatedInfoNotiz : public TRelatedInfoBaseExe
{
public:
    using TRelatedInfoBaseExe::TRelatedInfoBaseExe;

protected:
    TRelatedInfoBaseForm* MakePageForm() override;
};
