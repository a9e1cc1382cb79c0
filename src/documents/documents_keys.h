// The settings of the documentation.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// A document for another program is saved where the user wishes, and opened there.
inline const TConfigKey<bool> SavesExternalDocuments = {"DATABASE\\Doku\\SaveExtDoku", false};

}  // namespace keys
