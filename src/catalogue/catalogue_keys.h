// The settings that the catalogue page reads itself. The main window hands it the others.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Where several parts share the number of a callout
inline const TConfigKey<bool> AskForOrderPosition = {"DATABASE\\Bestellung\\BestellDlgPos", true};

}  // namespace keys
