// What the configuration says about the pages of the main window.
#pragma once

#include "frame/pages.h"

TCataloguePageSettings ReadCataloguePageSettings(const TArvConfig& config, const TArvUserSettings& user);
