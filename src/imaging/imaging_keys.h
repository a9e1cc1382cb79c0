// The settings that the drawing views read, each with its type and its value while none is stored.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

inline const TConfigKey<QString> ImageFitMode = {"VIEWER\\XVLViewer\\ImageFitMode", "ifmAlways"};
inline const TConfigKey<bool> MayExportDrawings = {"DATABASE\\Doku\\SaveExtDoku", true};  // copy and save

}  // namespace keys
