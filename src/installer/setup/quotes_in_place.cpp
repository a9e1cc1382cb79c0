/*
 * Finds the settings files that lead to quotes in the installed catalogue's data folder, and moves
 * these quotes elsewhere. MoveQuotesAside copies the file, leads each of the settings to the copy
 * and removes the original last. If a step before that throws, both old and new settings still
 * lead to a complete file.
 */
#include "installer/setup/quotes_in_place.h"

#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "drivers/catalogue_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_parameters.h"

#include <QFileInfo>

namespace {

QString FileInPlace(const TInstCfgList& parameters)
{
    return parameters.InInstallFolder("DATA/" + catalogueFileName);
}

QString FreeFolderBeside(const QString& settingsFile)
{
    // For "/a/shop.ovo" this is "/a/shop", or "/a/shop (2)" if that exists, then "(3)" and so on.
    const QFileInfo file(settingsFile);
    const QString name = file.path() + u'/' + file.completeBaseName();
    QString folder = name;
    for (int number = 2; QFileInfo::exists(folder); ++number)
        folder = name + " (" + QString::number(number) + u')';
    return folder;
}

void LeadTo(const QString& settingsFile, const QString& folder)
{
    TArvConfig settings;
    settings.OpenProjectFile(settingsFile);
    TUpdateGuard batch(settings);
    settings.Write(keys::AdsTableDataFolder, folder);
    settings.Write(keys::AdsTableLocalFolder, folder);
    batch.Commit();
}

}  // namespace

QStringList ListSettingsOfQuotesInPlace(const TInstCfgList& parameters)
{
    if (!SafeFileExists(parameters.InstallLogFile()) || !HoldsQuotes(FileInPlace(parameters)))
        return {};
    // Canonical paths make a folder reached through a symbolic link equal to the same folder named
    // directly.
    const QString place = QFileInfo(FileInPlace(parameters)).dir().canonicalPath();
    QStringList files = ListFiles(parameters.InstallFolder(), "*.ovo");
    // Drops settings that can't be opened, that use a server or that lead to another folder.
    files.removeIf([&](const QString& file) {
        TArvConfig settings;
        return !settings.OpenProjectFile(file) || !settings.IsDatabaseLocal() ||
               QDir(ToDiskPath(settings.Read(keys::AdsTableDataFolder))).canonicalPath() != place;
    });
    return files;
}

void MoveQuotesAside(const TInstCfgList& parameters)
{
    const QStringList settings = ListSettingsOfQuotesInPlace(parameters);
    if (settings.isEmpty())
        return;
    const QString file = FileInPlace(parameters);
    // Named after the first settings file, but shared by all of them.
    const QString folder = FreeFolderBeside(settings.first());
    CopyInstalledFile(file, folder + u'/' + catalogueFileName);
    SyncToDisk(folder + u'/' + catalogueFileName);
    for (const QString& settingsFile : settings)
        LeadTo(settingsFile, folder);
    QFile::remove(file);
}
