// The settings of an installation: what is asked, where it goes, what is made.
#pragma once

#include "configuration/config_keys.h"
#include "database/database_keys.h"

namespace keys {

inline const QString InstallSection = "INSTALL";  // with the attributes "Dovrel" and "Product"
inline const TConfigKey<bool> ViewerLanguagePage = {"NOVIEWERSPRACHDLG", true};
inline const TConfigKey<bool> SyncLanguages = {"INSTALL\\SYNCSPRACHEN"};
inline const TPathKey InstalledProgram = {"INSTALL\\APPEXENAME", "ARV.EXE"};
inline const TConfigKey<QStringList> InstallModes = {"INSTALL\\INSTALLMODI", {"VOLL", "CD"}};
inline const TConfigKey<QString> InstallMode = {"INSTALL\\SELECTMODE", "VOLL"};
inline const TConfigKey<bool> InstallsAcrobat = {"INSTALL\\INSTALLACROBAT"};
inline const TConfigKey<bool> OffersAcrobat = {"INSTALL\\INSTACROBATSTART"};
inline const TConfigKey<bool> InstallsSvgViewer = {"INSTALL\\INSTALLSVG"};
inline const TConfigKey<bool> MakesDesktopLink = {"INSTALL\\MAKEDESKTOPLINK"};
inline const TConfigKey<bool> MakesLinkFile = {"INSTALL\\MAKELINKFILE"};
inline const TConfigKey<bool> MakesManualLink = {"INSTALL\\MAKEHANDBUCHLINK"};
inline const TConfigKey<bool> MakesManualGroup = {"INSTALL\\MAKEHANDBUCHGROUP"};
inline const TConfigKey<bool> ForAllUsers = {"INSTALL\\ALLUSERS", true};
inline const TConfigKey<bool> StartsAfterInstallation = {"INSTALL\\STARTAFTERINST"};

// Texts in several languages
inline const QString InstallCopyright = "INSTALL\\COPYRIGHT";
inline const QString ProgramGroup = "INSTALL\\INSTALLGROUP";
inline const QString ProgramLinkName = "INSTALL\\INSTALLICONNAME";
inline const QString UninstallLinkName = "INSTALL\\UNINSTLINKNAME";
inline const QString ManualLinkName = "INSTALL\\USERDOKULINKNAME";
inline const QString Manual = "INSTALL\\USERDOCU";

// A set of discs
inline const TConfigKey<bool> IsTemporaryCopy = {"INSTALL\\StartCDSatz"};     // the installer runs from one
inline const TConfigKey<QString> StartRootPath = {"INSTALL\\StartRootPath"};  // and this is its medium
inline const QString LargeFiles = "INSTALL\\Files2GB";  // its attribute "Count", and sub-keys File0 and so on

inline const TConfigKey<bool> KeepsOwnPrices = {"TAMSEL\\Export\\CD\\CopyPreise"};

// The start screen as the catalogue's maker wants it: a sub-key for each control, with its place as
// attributes
inline const QString StartDesign = "Custom";
inline const TConfigKey<bool> HasStartDesign = {"Custom\\InstallEnabled"};
inline const TPathKey StartDesignPicture = {"Custom\\Image"};
inline const TConfigKey<QString> StartDesignLink = {"Custom\\Url"};

// Setup programs of others
inline const QString ExternalInstallers = "INSTALL\\ExtInstaller";  // its attribute "Count", and sub-keys
inline const TConfigKey<bool> TestsAcrobatVersion = {"INSTALL\\VERSIONTEST"};
inline const TConfigKey<int> AcrobatVersion = {"INSTALL\\VERSION", -1};

}  // namespace keys
