// The settings of the catalogue that the editors of print layouts read.
#pragma once

#include "frame/frame_keys.h"

namespace keys {

inline const QString PartPropertyCategories = PartRelatedInfo + "\\CommonInfo\\CustomProperties";

}  // namespace keys
