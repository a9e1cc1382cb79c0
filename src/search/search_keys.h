// The settings that the search reads itself. The main window hands it the others.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

inline const QString SearchFields = "DATABASE\\Suchfelder";  // a list of columns

// What the page remembers, below the user's settings for the catalogue
inline const QString SearchPageState = "\\Search";

}  // namespace keys
