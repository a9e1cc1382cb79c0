// TArvViewerForm: the base of what the main window shows as a page. THistoryObject: a place where the user
// was.
#pragma once

#include "frame/arv_form.h"

#include <any>

struct THistoryObject
{
    int PageIndex = 0;  // of the main window, and of the user page on its first one
    int ItemIndex = 0;
    bool Valid = false;
    std::any Data;  // the page's own position
};

class TArvViewerForm : public TArvForm
{
    Q_OBJECT

public:
    using TArvForm::TArvForm;

    // For a page that keeps its own position in the history
    virtual void FillHistoryEntry(THistoryObject&) {}
    virtual bool GoToHistoryEntry(const THistoryObject&) { return true; }  // false: the place is gone
    virtual bool SameHistoryEntry(const THistoryObject&, const THistoryObject&) const { return true; }
};
