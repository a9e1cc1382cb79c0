// The dialog that chooses the assembly above from which a value is taken.
#pragma once

#include "layout_editors/property_dialog.h"
#include "layouts/text_data.h"

TPropertyDialogPtr MakeHigherLevelDialog(TPrintConfigDataFromHigherLevel& rule, const TArvConfig& config);
