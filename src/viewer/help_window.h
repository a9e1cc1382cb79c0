// THelpWindow: the viewer's help, in the language of the interface.
#pragma once

#include "frame/arv_form.h"

class QTextBrowser;

constexpr int helpContents = 1;

// The help pages are resources: help/ARV<language>/<context>.html.
class THelpWindow : public TArvForm
{
    Q_OBJECT

public:
    explicit THelpWindow(TArvForm* owner);

    void ShowTopic(int context);  // the contents for one that has no page; usable beside a modal dialog
    bool MayKeepFocus() const override { return true; }

protected:
    void RefreshTexts() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QTextBrowser* m_page;
    QAction* m_contents;
    int m_context = helpContents;
};
