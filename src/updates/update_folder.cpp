#include "updates/update_folder.h"

#include "configuration/config_file.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/database_keys.h"
#include "database/opened_installations.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "updates/update_database.h"
#include "updates/updates_keys.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <functional>

namespace {

// An installation over an earlier edition leaves a copy of that one's project.
bool HasReplaced(const TArvConfig& catalogue, const QString& edition)
{
    const QString folder = QFileInfo(catalogue.GetProjectFileName()).path();
    return !edition.isEmpty() && std::ranges::any_of(ListFolder(folder, "*.~wk"), [&](const QString& name) {
        TArvConfig earlier;
        return earlier.OpenProjectFile(folder + u'/' + name) &&
               IsSameEdition(earlier.Read(keys::CatalogueEdition), edition);
    });
}

// The computers that share a user's home may get the next edition one after the other, all in the same place.
bool IsOnNewerComputer(const TOpenedInstallation& owner, const TArvConfig& catalogue)
{
    return IsNewerEdition(owner.edition, GetCatalogueEdition(catalogue)) &&
           !HasReplaced(catalogue, owner.edition);
}

bool MayTakeOver(const TArvConfig& catalogue, const QString& folder)
{
    if (const TOpenedInstallation owner = GetOwnerOfUpdates(folder); !owner.folder.isEmpty())
        return owner.IsGone();
    const QString projectFile = ToDiskPath(folder + u'/' + updateProjectName);
    TArvConfig project;
    if (!SafeFileExists(projectFile) || !project.OpenProjectFile(projectFile))
        return true;
    const QString edition = project.Read(keys::CatalogueEdition);
    return IsSameEdition(edition, GetCatalogueEdition(catalogue)) || HasReplaced(catalogue, edition);
}

QString FindFolder(const TArvConfig& catalogue)
{
    const QStringList folders = ListUpdateFolders(catalogue);
    const TOpenedInstallation own = GetInstallation(catalogue);
    const std::function<bool(const QString&)> rules[] = {
        [&](const QString& folder) {
            const TOpenedInstallation owner = GetOwnerOfUpdates(folder);
            return owner.edition == own.edition && owner.time == own.time &&
                   IsSameFolder(owner.folder, own.folder);
        },
        [&](const QString& folder) {
            const TOpenedInstallation owner = GetOwnerOfUpdates(folder);
            return owner.folder == own.folder && IsSameEdition(owner.edition, own.edition);
        },
        [&](const QString& folder) {
            const TOpenedInstallation owner = GetOwnerOfUpdates(folder);
            return owner.folder == own.folder && !IsOnNewerComputer(owner, catalogue);
        },
        [&](const QString& folder) {  // the installation was moved
            const TOpenedInstallation owner = GetOwnerOfUpdates(folder);
            return owner.edition == own.edition && owner.time == own.time && !owner.HasCatalogue();
        },
        [&](const QString& folder) {  // it lies elsewhere on a new computer, or was started from its disc
            const TOpenedInstallation owner = GetOwnerOfUpdates(folder);
            const bool wasDisc = owner.time.isEmpty() && !own.time.isEmpty();
            return !own.edition.isEmpty() && IsSameEdition(owner.edition, own.edition) &&
                   (wasDisc || !owner.HasCatalogue());
        },
        [&](const QString& folder) { return MayTakeOver(catalogue, folder); }};
    for (const auto& fits : rules)
        if (const auto found = std::ranges::find_if(folders, fits); found != folders.end())
            return *found;
    return folders.last();  // a new one
}

QString ListFileIn(const QString& folder) { return ToDiskPath(folder + "/Updates.cfg"); }

QString FolderOfLastInstallation(const TArvConfig& catalogue, const QString& ownFolder)
{
    QStringList folders = ListUpdateFolders(catalogue);
    folders.removeAll(ownFolder);
    return *std::ranges::max_element(folders, {},
                                     [](const QString& folder) { return GetOwnerOfUpdates(folder).time; });
}

// The next edition may lie beside the last one, or have another identifier. Its user is told what becomes of
// the prices that he has loaded.
void HandOnLoadedPrices(const IArvConfigNat& last, const QString& identifier, const QString& nextFile)
{
    if (!last.Read(keys::PricesWereLoaded))
        return;
    TArvConfigXMLFast nextList(nextFile);
    IArvConfigNat& next = nextList;
    TUpdateGuard batch(next);
    next.Write(keys::PricesWereLoaded, true);
    next.Write(keys::OwnLoadedPrices, last.Read(keys::OwnLoadedPrices));
    next.Write(keys::StampsOfLoadedPrices, last.Read(keys::StampsOfLoadedPrices));
    next.Write(keys::UpdatedCatalogue, {identifier, last.Read(keys::UpdatedCatalogue).value(1)});
    batch.Commit();
}

// The list of the installed updates stands among the user's settings, which several catalogues may share. It
// is that of the first one; the others have a file of their own for it. All this may move with the user's
// home, so the folder is told from that of the settings.
void ChooseList(TArvConfig& catalogue, const QString& folder)
{
    const QDir settings(catalogue.Storage().GetUserConfigDir());
    const QString place = settings.relativeFilePath(folder);
    const QString listed = catalogue.Read(keys::FolderOfInstalledUpdates);
    const QStringList owner = catalogue.Read(keys::UpdatedCatalogue);
    const bool isOfThisCatalogue = owner.isEmpty() || owner.constFirst() == catalogue.GetCatalogIdentifier();
    // A list without its folder, as older programs have left it, tells about the first one of its catalogue.
    if (isOfThisCatalogue && (listed.isEmpty() || !settings.exists(listed)))
        catalogue.Write(keys::FolderOfInstalledUpdates,
                        settings.relativeFilePath(ListUpdateFolders(catalogue).constFirst()));
    const QString file = ListFileIn(folder);
    const bool hasOwnFile = catalogue.Read(keys::FolderOfInstalledUpdates) != place;
    if (hasOwnFile && !SafeFileExists(file)) {
        const QString lastFile = ListFileIn(FolderOfLastInstallation(catalogue, folder));
        if (SafeFileExists(lastFile) && CanBeParsed(lastFile))
            HandOnLoadedPrices(TArvConfigXMLFast(lastFile), catalogue.GetCatalogIdentifier(), file);
        else if (AreEditionsOfOne({settings.dirName(), catalogue.GetCatalogIdentifier()},
                                  {settings.dirName(), owner.value(0)}))
            HandOnLoadedPrices(catalogue, catalogue.GetCatalogIdentifier(), file);
    }
    if (hasOwnFile && catalogue.Storage().GetFileNameForKey(keys::InstalledUpdates.key) != file &&
        !catalogue.Storage().MountFile(
            {keys::InstalledUpdates.key, keys::InstalledPriceUpdates.key, keys::DateOfPrices.key,
             keys::DatesOfPriceUpdates.key, keys::PricesWereLoaded.key, keys::RowsOfLoadedPrices.key,
             keys::OwnLoadedPrices.key, keys::StampsOfLoadedPrices.key, keys::CatalogueOfInstalledUpdates.key,
             keys::UpdatedCatalogue.key, keys::UpdateIsNew.key, keys::ToldMissingFiles.key,
             keys::PricedParts.key, keys::RowsOfInstalledUpdates.key, keys::PriceListsBehindLoaded.key},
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
    NoteOwnerOfUpdates(catalogue, folder);
    TUpdateGuard batch(catalogue);  // reads the settings again, where they may just have chosen a list
    ChooseList(catalogue, folder);
    batch.Commit();
    catalogue.SetUpdateDir(folder);
}
