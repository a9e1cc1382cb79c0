#include "updates/update_folder.h"

#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"

#include <QFileInfo>
#include <algorithm>

namespace {

// Names the folder of the installation whose updates lie here.
QString OwnerFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

QString InstallationOf(const TArvConfig& catalogue)
{
    return QFileInfo(catalogue.GetProjectFileName()).canonicalPath();
}

// A disc or a server that is away for now leaves a folder where the user can't write.
bool IsGone(const QString& installation)
{
    return ListFolder(installation, "*.nqk").isEmpty() &&
           CanWriteInDirectory(NearestExistingFolder(installation));
}

// Empty when nobody has used the folder yet, and for updates of older programs.
QString OwnerOf(const QString& folder)
{
    const QString file = OwnerFileIn(folder);
    return SafeFileExists(file) ? Utf8ToWide(TSourceFile(file).readAll()) : QString();
}

bool MayTakeOver(const TArvConfig& catalogue, const QString& folder)
{
    if (const QString owner = OwnerOf(folder); !owner.isEmpty())
        return IsGone(owner);
    const QString projectFile = ToDiskPath(folder + u'/' + updateProjectName);
    TArvConfig project;
    return !SafeFileExists(projectFile) || !project.OpenProjectFile(projectFile) ||
           project.Read(keys::CatalogueEdition) == GetCatalogueEdition(catalogue);
}

QString FindFolder(const TArvConfig& catalogue)
{
    const QString base = ToDiskPath(ExcludeTrailingSlash(catalogue.GetUserDataDir()));
    QStringList folders = {base};
    while (QFileInfo::exists(folders.last()))
        folders += base + "/Updates" + QString::number(folders.size() + 1);
    const auto own = std::ranges::find(folders, InstallationOf(catalogue), OwnerOf);
    return own != folders.end() ? *own : *std::ranges::find_if(folders, [&](const QString& folder) {
        return MayTakeOver(catalogue, folder);
    });
}

// The list of the installed updates stands among the user's settings, which several catalogues may share. It
// is that of the first one; the others have a file of their own for it.
void ChooseList(TArvConfig& catalogue, const QString& folder)
{
    if (catalogue.Read(keys::FolderOfInstalledUpdates).isEmpty())
        catalogue.Write(keys::FolderOfInstalledUpdates, folder);
    const QString file = folder + "/Updates.cfg";
    if (catalogue.Read(keys::FolderOfInstalledUpdates) != folder &&
        catalogue.Storage().GetFileNameForKey(keys::InstalledUpdates.key) != file &&
        !catalogue.Storage().MountFile({keys::InstalledUpdates.key, keys::InstalledPriceUpdates.key,
                                        keys::CatalogueOfInstalledUpdates.key, keys::UpdatedCatalogue.key,
                                        keys::UpdateIsNew.key},
                                       file))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + file);
}

}  // namespace

void ChooseUpdateFolder(TArvConfig& catalogue)
{
    const QString settingsFolder = catalogue.Storage().GetUserConfigDir();
    QDir().mkpath(settingsFolder);
    const TFileLock lock(settingsFolder + "/Updates", std::chrono::seconds(10));  // others may start now too
    const QString folder = FindFolder(catalogue);
    QDir().mkpath(folder);
    if (const QString installation = InstallationOf(catalogue); OwnerOf(folder) != installation)
        WriteTextToFile(OwnerFileIn(folder), installation.toUtf8());
    ChooseList(catalogue, folder);
    catalogue.SetUpdateDir(folder);
}
