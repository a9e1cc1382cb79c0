// The languages of an installation: that of the installer, and that in which the viewer will start.
#pragma once

#include "installer/setup/install_parameters.h"

class TArvConfig;
class TNqLPluginManager;

// The languages in this list parameter for which there is a language library.
QStringList ListOfferedLanguages(const TInstCfgList& parameters, const TInstParam& list,
                                 const TNqLPluginManager& languages);
void ChooseInstallLanguage(TInstCfgList& parameters, const QString& code);  // the viewer's may follow
void TakeLanguageOfMedium(TInstCfgList& parameters);                        // "INSTALL.INI" may name one

// A user who has started the catalogue before keeps his language, unless he chooses another one in the
// wizard.
void ProposeLanguageOfUser(TInstCfgList& parameters, const TArvConfig& config);
void StoreLanguageOfUser(const TInstCfgList& parameters, TArvConfig& config);  // after the installation
