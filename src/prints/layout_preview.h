// Prints through a layout and shows the pages in the preview, from which the user prints them on paper.
#pragma once

#include <QString>

class TNqVPEngine;
class TPrintConfigBase;

// Both functions want a layout that has its pages and its data.
void PrintLayout(TPrintConfigBase& layout, const QString& title, TNqVPEngine& document);
void ShowLayoutPreview(TPrintConfigBase& layout, const QString& title);
