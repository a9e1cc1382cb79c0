// TInstallRun: what one run of the installer works with, and how it begins.
#pragma once

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "foundation/text/language_libraries.h"
#include "installer/setup/external_installers.h"
#include "installer/setup/install_parameters.h"

#include <optional>

class TInstallWork;

struct TInstallRun
{
    // Activates the language libraries. From some media, none can be loaded: then they lie elsewhere.
    TInstallRun(const QString& mediumFolder, const QString& libraryFolder);
    explicit TInstallRun(const QString& mediumFolder) : TInstallRun(mediumFolder, mediumFolder) {}

    bool OpenConfiguration(const QStringList& arguments);  // false when there is none
    void ReadParameters();
    void ChangeLanguage(const QString& code);  // of the installer and of all names that the parameters hold

    TArvConfig config;
    TNqLPluginManager languages;
    TArvDbs dbs = TArvDbs(config);
    TInstCfgList parameters;
    TArvExtInstList installers;
    std::optional<TLogin> serverLogin;  // that the user has given; it is never stored
    bool hasBegun = true;               // false when it has failed before it changed anything
    bool keepsEarlierEdition = false;   // when it has failed: that one can be used as before
    bool hasMoved = true;               // false when only the move to the server has failed
};

// "ARV.NQK" beside the installer, else "Install.cfg" there. An argument that names a file wins over both.
QString FindInstallConfiguration(const QString& folder, const QStringList& arguments);

// A number among the arguments installs without asking: 0 and 9 everything, 1 only the user's files, 2 for a
// network, any other as it is configured. With 9 the progress is shown. An installation that reads its
// catalogue from a server goes on doing so.
std::optional<int> UnattendedMode(const QStringList& arguments);
constexpr int unattendedWithProgress = 9;

enum TInstallExitCode
{
    InstallationDone = 0,
    NotEnoughSpace = 1,
    InstallationFailed = 2,
    DocumentsMissing = 3  // all the rest is installed
};
// onCopying is called with the copying before it begins, so that its progress can be shown.
TInstallExitCode RunUnattended(TInstallRun& run, int mode,
                               const std::function<void(TInstallWork& copying)>& onCopying = {});

std::unique_ptr<TInstallWork> MakeCopying(TInstallRun& run);
// Makes the shortcuts and settings of the new edition. An earlier installation that was not replaced keeps
// its own.
void FinishCopying(TInstCfgList& parameters, const TArvConfig& config, const TInstallWork& copying);
