// The settings that the connection to the database reads, each with its type and its value while none is
// stored.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

inline const TConfigKey<bool> UpdateIsNew = {"USER\\Update\\isNew", true};  // loaded, but not taken over yet

}  // namespace keys
