// The files in which price lists come: what the catalogue calls them, and what archives hold of them.
#pragma once

#include <QStringList>
#include <functional>

class TArvConfig;
class TArvDbs;
struct TArchiveEntry;

// The price file at a place that may be a folder, or the file itself; without a place, only its name
QString PriceFileIn(const TArvConfig& config, const QString& place);

using TUnpackProgress = std::function<bool(const TArchiveEntry& entry, qint64 done)>;  // false to stop it
// The price lists in the archive, unpacked into the folder in the order in which they are to be imported
QStringList UnpackPriceFile(TArvDbs& catalogue, const QString& archive, const QString& folder,
                            const TUnpackProgress& onProgress = {});
