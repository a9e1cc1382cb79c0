// The languages of an installation: that of the installer, and that in which the viewer will start.
#pragma once

#include "installer/setup/install_parameters.h"

class TNqLPluginManager;

// The languages in this list parameter for which there is a language library.
QStringList ListOfferedLanguages(const TInstCfgList& parameters, const TInstParam& list,
                                 const TNqLPluginManager& languages);
void ChooseInstallLanguage(TInstCfgList& parameters, const QString& code);  // the viewer's may follow
void TakeLanguageOfMedium(TInstCfgList& parameters);                        // "INSTALL.INI" may name one
