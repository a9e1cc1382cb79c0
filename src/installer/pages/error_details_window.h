// TFinst_ErrorDetails: lists what has failed in an installation, and saves that for the maker of the
// catalogue.
#pragma once

#include "frame/arv_form.h"

class QPlainTextEdit;
class TInstCfgList;

class TFinst_ErrorDetails : public TArvForm
{
    Q_OBJECT

public:
    TFinst_ErrorDetails(TArvForm& owner, const TInstCfgList& parameters);

private:
    void Save();

    const TInstCfgList& m_parameters;
    QPlainTextEdit* m_memo;
};
