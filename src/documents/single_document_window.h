// TFormShowDokuSingle: one document in a window of its own, for those that no document page has.
#pragma once

#include "frame/arv_form.h"

class TArvDokuForm;

class TFormShowDokuSingle : public TArvForm
{
    Q_OBJECT

public:
    explicit TFormShowDokuSingle(TNqForm* owner);  // it deletes itself when it is closed

    // False when there is nothing to show: the user has heard why, or another program has got the file.
    bool LoadDocument(const QString& fileName, const QString& language, const QString& target);

private:
    TArvDokuForm* m_documentForm = nullptr;
};

// Each call opens another window. It belongs to the main form, and so outlives the form that has asked. While
// a modal form is open, it takes no input.
void ShowDocumentSingle(TArvForm& asker, const QString& fileName, const QString& language,
                        const QString& target, const QString& title);
