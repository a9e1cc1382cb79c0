// TForm_InstDebug: lists all parameters of the installation, for support. Its texts are English everywhere.
#pragma once

#include "frame/arv_form.h"

class TInstCfgList;
class TNqStringGrid;

class TForm_InstDebug : public TArvForm
{
    Q_OBJECT

public:
    TForm_InstDebug(TArvForm& owner, const TInstCfgList& parameters);

private:
    void Save();

    TNqStringGrid* m_list;
};
