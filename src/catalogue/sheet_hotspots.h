// Which rows of LINKS become hotspots of a sheet, and what their hints say.
#pragma once

#include "configuration/parts_list_description.h"
#include "database/drawing_key.h"
#include "database/places.h"

#include <functional>
#include <optional>

class TArvDbs;
class TPartsListModel;
class TVisObject;

inline const QString assemblyLinkKind = "G";  // of a hotspot whose key is "number||version" of an assembly
TAssemblyKey AssemblyOfLinkKey(const QString& key);

struct TSheetHotspot
{
    TArvRecord link;
    QString hint;  // HTML
    bool opensAssembly;
};

struct THotspotSource
{
    TDrawingKey drawing;
    TStuecklistenFelder fields;  // of the rows; hints show those that are "in links"
    QString language;
    // Comes first for a link to an assembly, which then need not exist.
    std::function<std::optional<QString>(const TArvRecord& link)> AskForHint = {};
};

// Only those that lie somewhere and lead somewhere: to a row of the current sheet, or to an assembly.
std::vector<TSheetHotspot> ReadSheetHotspots(TArvDbs& dbs, const TVisObject& vis, const TPartsListModel& rows,
                                             const THotspotSource& source);
