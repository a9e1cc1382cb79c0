// Prints through a layout and shows the pages in the preview, from which the user prints them on paper.
#pragma once

#include <QString>

class TPrintConfigBase;

// The layout has its pages and its data.
void ShowLayoutPreview(TPrintConfigBase& layout, const QString& title);
