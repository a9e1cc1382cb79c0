// Where an installation goes: the folders that the user chooses.
#pragma once

#include "installer/setup/install_parameters.h"

bool CanCreateFolder(const QString& folder);  // leaves nothing behind

// Stores the folder in INSTDIR or in the parameter of the user's own data. The flag tells whether it was
// there. False when it is neither there nor can be made.
bool CheckFolder(TInstCfgList& parameters, const TInstParam& param, const QString& folder);

// "INSTALL.INI" on the medium may name the installation folder.
void TakeFolderOfMedium(TInstCfgList& parameters);
