// The settings of the user's view and of the icons for assemblies and parts.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// How the catalogue wants to be seen, and how the user has arranged it
inline const QString CatalogueViewSection = "VIEWER\\UserSettings";
inline const QString UserViewSection = "USER\\UserSettings";
inline const TConfigKey<bool> TreeIsOffered = {"VIEWER\\MitTree", true};
inline const TConfigKey<bool> PartsListBelow = {"VIEWER\\StuecklisteUnten"};

// A named picture, or with the attribute IsStandard = false a file
inline const QString DefaultAssemblyIcon = "TAMSEL\\DefaultIcons\\Baugruppe";
inline const QString DefaultPartIcon = "TAMSEL\\DefaultIcons\\Bauteil";

}  // namespace keys
