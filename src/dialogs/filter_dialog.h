// TFormSetViewerFilter: lets the user switch display filters on and off, and choose their values.
#pragma once

#include "database/display_filter.h"
#include "frame/arv_form.h"

class QScrollArea;

// The dialog works on its own copy of the filters, and saves it when it closes at the latest.
class TFormSetViewerFilter : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormSetViewerFilter(TArvForm* owner, TArvConfig* config = nullptr);  // none: the session's
    ~TFormSetViewerFilter() override;

    void SetConfig(TArvConfig& config);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void FillDialog();
    void FilterChanged();
    void SaveChanges();

    TArvConfig* m_config;
    TArvFilter m_filter;
    TArvFilter m_saved;  // as m_filter was then, or loaded
    QScrollArea* m_panels;
};
