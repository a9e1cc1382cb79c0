// What happens to a drawing file on its way into the pool, and the settings for 3D drawings.
#pragma once

#include "database/drawing_key.h"
#include "foundation/containers/string_maps.h"
#include "pictures/link_source.h"

#include <functional>
#include <optional>

class TArvDbs;
class THotSpotLinksArray;

TLinkSource ReadXvlLinkFieldSettings(const TArvConfig& config);
// Sets "FilePassword", "AccessControlUser" and "AccessControlPassword".
void ReadXvlSecuritySettings(const TArvConfig& config, TMapStrToStr& properties);

// Both functions give the file to store: the given one, or a temporary one with its extension, which the
// caller deletes. None when it is refused or cannot be read; the messages tell why, and what was converted. A
// photo with hotspots, in its side file or elsewhere, is not turned upright.
std::optional<QString> ConvertDrawingForImport(const QString& fileName, const QString& displayName,
                                               QStringList* messages = nullptr,
                                               bool hasHotspots = false);  // raster pictures
std::optional<QString> PrepareDrawingFile(const QString& fileName, const QString& displayName,
                                          QStringList* messages = nullptr, bool hasHotspots = false);

// Stores the file in the drawing's row of the pool, which must be there. False when the old drawing stays.
bool ImportDrawingFileEx(TArvDbs& dbs, const TDrawingKey& drawing, const QString& fileName,
                         QStringList* messages = nullptr, bool hasHotspots = false);
inline bool ImportDrawingFile(TArvDbs& dbs, const TDrawingKey& drawing, const QString& fileName,
                              QStringList* messages = nullptr)
{
    return ImportDrawingFileEx(dbs, {drawing.number, drawing.version}, fileName, messages);
}

// SVG and 3D drawings hold their hotspots themselves, and only their views can find them: a program that has
// the views registers their reader. All other hotspots come from the side file.
using TEmbeddedHotspotReader = std::function<void(const QString& fileName, THotSpotLinksArray& links,
                                                  const TLinkSource& source, const TMapStrToStr& properties)>;
void RegisterEmbeddedHotspotReader(TEmbeddedHotspotReader reader);
THotSpotLinksArray ReadHotspotsOfDrawing(const TArvConfig& config, const QString& fileName);
