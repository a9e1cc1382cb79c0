// The configuration of an installation, and the parameters that come from it.
#pragma once

#include "installer/setup/install_parameters.h"

class TArvConfig;

// A partial read leaves out what the user may have changed on the pages.
void ReadInstallConfig(TInstCfgList& parameters, const TArvConfig& config, bool isPartial);
void ApplyInstallLanguage(const TArvConfig& config);  // "!!" texts are translated into it from now on
void SetViewerLanguagePageParam(TInstCfgList& parameters, const TArvConfig& config);

// An installation folder as its configuration or "INSTALL.INI" has it: below the folder of all programs,
// unless it is an absolute path of this system.
QString FolderNamedByMedium(const TInstCfgList& parameters, QString folder);

// When the installation is done: the installed program, or the one on the medium where only data was
// installed.
QString ProgramToStart(const TInstCfgList& parameters, const TArvConfig& config);

// Fills the list with all folders below baseFolder, each as "prefix\NAME" in upper case, and the extra
// entries behind them. joinedText gets the whole list, unless that is empty.
void CollectFolderList(const QString& baseFolder, const QString& prefix, QStringList& list,
                       QString& joinedText, const QStringList& extraEntries = {});
// Compares without regard to case. When no entry would be left, all stay.
QString RemoveListEntriesContaining(const QString& needle, const QString& list);
// Adds the names of the matching files, in upper case. Subfolders are not searched.
void AddMatchingFileNames(QStringList& list, const QString& folder, const QString& mask);

// True for the edition of the program that edits tables, which is always installed as a whole.
bool IsDovrel(const TArvConfig& config);
bool IsCdSet(const TArvConfig& config);
QString ReadInstallMode(const TArvConfig& config);  // the name of the one that the medium suggests
