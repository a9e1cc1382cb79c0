// Where a catalogue keeps its own print layouts. Without one, the default layout serves.
#pragma once

#include <QString>

namespace keys {

inline const QString PartsListLayout = "VIEWER\\Print\\Stueckliste";
inline const QString OrderLayout = "VIEWER\\Print\\Bestell";

}  // namespace keys
