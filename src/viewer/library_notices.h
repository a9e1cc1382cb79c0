// TfrmAboutLizenz: credits the work of others that is part of the program.
#pragma once

#include "frame/arv_form.h"

class TfrmAboutLizenz : public TArvForm
{
    Q_OBJECT

public:
    explicit TfrmAboutLizenz(TArvForm* owner);

protected:
    void mousePressEvent(QMouseEvent*) override { SetModalResult(ModalOk); }
};
