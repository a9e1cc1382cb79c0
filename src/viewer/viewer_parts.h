// RegisterViewerParts: enters what the libraries offer, before the viewer starts.
#pragma once

#include "frame/page_registry.h"

TPageRegistry RegisterViewerParts();  // enters engines, dialogs and drawing views, and returns the pages
