// The links and anchors of a PDF document that Chromium has printed.
#pragma once

#include "documents/html_messages.h"

// Reads them, and cuts what is below the anchor named "end" from the last sheet. False when it is damaged.
bool ReadLinks(TBrowserPage& page, const QString& end);
