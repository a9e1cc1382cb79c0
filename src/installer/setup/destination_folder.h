// Where an installation goes: the folders that the user chooses.
#pragma once

#include "installer/setup/install_parameters.h"

bool CanCreateFolder(const QString& folder);  // leaves nothing behind

// Stores the folder in the parameter: INSTDIR, or that of the user's own data. The parameter's flag tells
// whether the folder existed. False when it doesn't exist and can't be created.
bool CheckFolder(TInstCfgList& parameters, const TInstParam& param, const QString& folder);

// True when the installation folder is that of the medium, whose files would be copied onto themselves.
bool IsOnMedium(const TInstCfgList& parameters);
inline const QString isOnMedium =
    "!!Der Katalog kann nicht in den Ordner installiert werden, aus dem er kommt.";

// "INSTALL.INI" on the medium may name the installation folder.
void TakeFolderOfMedium(TInstCfgList& parameters);
