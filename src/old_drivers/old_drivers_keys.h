// The settings of the engines of earlier catalogues, each with its type and its value while none is stored.
#pragma once

#include "configuration/key_tree.h"

namespace keys {

// Older projects have one folder for all tables; connecting moves it into the two below it.
inline const TPathKey ApolloFolder = {"DATABASE\\Apollo\\Verzeichnis"};
inline const TPathKey ApolloDataFolder = {"DATABASE\\Apollo\\Verzeichnis\\Data"};
inline const TConfigKey<QString> ApolloCoding = {"DATABASE\\Apollo\\PersistStringType", "pstUTF8String"};
inline const TConfigKey<bool> ApolloHexConvert = {"DATABASE\\Apollo\\HEXConvert"};

}  // namespace keys
