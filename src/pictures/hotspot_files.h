// The two files in which hotspots travel with a drawing. What fails is an NqException, and a file that was to
// be replaced then stays as it is.
#pragma once

#include "pictures/hotspots.h"

// The side file lies beside the drawing. It is Windows-1252 text with a hotspot a line: left, top, right and
// bottom in five columns each, the kind in one, then the key.
QString SenFileName(const QString& drawingFileName);
void ReadSenFile(const QString& fileName, THotSpotLinksArray& links);  // replaces; a missing file has no rows
// Refuses a hotspot that the columns or the code page can't hold, such as most of those of SVG drawings.
void WriteSenFile(const QString& fileName, const THotSpotLinksArray& links);
bool FitsSenFile(const THotSpotLinksArray& links);

// The XML file holds every cell as it is, in "Hotspot" elements at any depth.
void ReadHotspotXmlFile(const QString& fileName,
                        THotSpotLinksArray& links);  // appends; a missing file has none
void WriteHotspotXmlFile(const QString& fileName, const THotSpotLinksArray& links);
