// What the libraries of the viewer have to enter before it starts.
#pragma once

#include "frame/page_registry.h"

TPageRegistry RegisterViewerParts();  // engines, dialogs, drawing views; and the pages, which it gives
