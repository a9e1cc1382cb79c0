// What the tables of the settings pages share.
#pragma once

#include "interface/grid/string_grid.h"

class TArvConfig;

// For a cell that shows the text in the language of the viewer. All of his languages can be entered.
TInplaceEditor MakeTextsEditor(const TArvConfig& config, TArvMultiSprache texts,
                               const std::function<void(const TArvMultiSprache&)>& take);
