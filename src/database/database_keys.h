// The settings that the database library reads, each with its type and its value while none is stored.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

inline const TConfigKey<bool> UpdateIsNew = {"USER\\Update\\isNew", true};  // loaded, but not taken over yet
inline const TConfigKey<bool> CreateOnDelete = {"DATABASE\\CreateOnDelete", true};

// The display filter
inline const QString FilterSection = "DATABASE\\SNRFilter";
inline const TConfigKey<bool> FilterAutosaveCd = {"DATABASE\\SNRFilter\\AutosaveCD", true};
inline const TConfigKey<bool> CdStart = {"VIEWER\\CD-Start"};

}  // namespace keys
