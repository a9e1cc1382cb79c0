// Where an installation goes: the folders that the user chooses.
#pragma once

#include "configuration/config.h"
#include "installer/setup/install_parameters.h"

bool CanCreateFolder(const QString& folder);  // leaves nothing behind

// Stores the folder in the parameter: INSTDIR, or that of the user's own data. The parameter's flag tells
// whether the folder existed. False when it doesn't exist and can't be created.
bool CheckFolder(TInstCfgList& parameters, const TInstParam& param, const QString& folder);

// Tells why the catalogue must not be installed into its folder, whose files it would replace: those of the
// medium, or the user's quotes. Empty when it may.
QString ComplaintAboutContents(const TInstCfgList& parameters);

struct TInstalledCatalogue
{
    QString description = {};  // its name and folder; empty when there is none
    bool isOther = false;      // by its identifier and its name: no other edition
    QString edition = {};
    bool mayReplace = false;  // this user, who may write there
    QString folder = {};
};
TInstalledCatalogue FindInstalledCatalogue(const TInstCfgList& parameters, const TArvConfig& medium,
                                           const QString& folder);
inline const QString isInstalledElsewhere =
    "!!Auf diesem Computer ist der Katalog schon in einem anderen Verzeichnis installiert.";
// In any folder. The administrator may have installed an edition for all users, or the user has moved his own
// by hand, which menus don't know.
TInstalledCatalogue FindNewestInstalled(const TInstCfgList& parameters, const TArvConfig& medium);
// The same, but one that the user may replace comes before all others.
TInstalledCatalogue FindInstalledToReplace(const TInstCfgList& parameters, const TArvConfig& medium);
// The name of the mode to begin with: that of the installation in the folder, so that it goes on working as
// it did, unless the medium wants another one than "VOLL".
QString SuggestInstallMode(const TInstCfgList& parameters, const TArvConfig& medium);
// As database/catalogue_edition.h has it, of the medium's catalogue, which may be installed already. A user
// who keeps his prices never gets those of the medium.
QString ReadAgeOfEdition(const TInstCfgList& parameters, const TArvConfig& medium, const QString& dataFolder);
// Names both when the medium would replace a newer edition by an older one; else it is empty.
QString DescribeNewerEdition(const TInstCfgList& parameters, const TArvConfig& medium,
                             const TInstalledCatalogue& installed);
// What the wizard asks before it replaces another catalogue or a newer edition, or puts an older one beside
// that; else it is empty.
QString QuestionBeforeInstalling(const TInstCfgList& parameters, const TArvConfig& medium,
                                 const TInstalledCatalogue& installed);

// "INSTALL.INI" on the medium may name the installation folder. False when it doesn't.
bool TakeFolderOfMedium(TInstCfgList& parameters);
// That of the newest edition that this user may replace, so that he goes on with one. False when it is the
// configured folder, or when there is none.
bool TakeFolderOfInstallation(TInstCfgList& parameters, const TArvConfig& medium);
