#include "viewer/data_location.h"

#include "configuration/away_data.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "database/catalogue_edition.h"
#include "database/opened_installations.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "updates/updates_keys.h"
#include "viewer/earlier_editions.h"
#include "viewer/lists_on_server.h"
#include "viewer/own_tables.h"
#include "viewer/table_folders.h"
#include "viewer/tables_of_editions.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <QScopeGuard>

namespace {

// The user's tables may lie on a share or another disk that is away or write-protected just now. Those beside
// the catalogue are awaited by who has written there before; all others have theirs with their settings.
bool MustWait(const TArvConfig& config, const QString& catalogueFolder)
{
    if (!config.IsDatabaseLocal() || LeavesNothing(config))
        return false;
    const bool areSettingsAway = config.Storage().IsUserFileAway();
    const bool wereInPlace = WereTablesInPlace(config);
    const QString file = UserFileIn(catalogueFolder);
    if (SafeFileExists(file))
        return wereInPlace ? !CanUseInPlace(catalogueFolder) : areSettingsAway;
    const QString own = OwnTablesFolder(config);
    const bool hasOwn = SafeFileExists(UserFileIn(own)) && ReadLastUse(own).IsOf(config);
    const bool areMissing = wereInPlace || (!hasOwn && WereTablesInstalled(config));
    return areSettingsAway ||
           (areMissing &&
            IsAway(file, "!!Die Datei mit Ihren Notizen und Bestellungen ist nicht zu finden."));
}

QStringList ListInstallationsThatAreAway(const TArvConfig& config)
{
    QStringList installations = ListOpenedInstallations(config);
    installations.removeIf([](const QString& folder) { return !MayBeAway(UserFileIn(TablesOf(folder))); });
    return installations;
}

// Who has lists, notes or imported prices in a folder of his own keeps them there when the catalogue can be
// written to later. Those that he has written in another installation, or from a disc, come first when he
// has used them last, and nothing is written in this one that they don't hold.
bool HasOwnData(TArvConfig& config, const QString& catalogueFolder)
{
    const QString folder = OwnTablesFolder(config);
    if (LeavesNothing(config) || !SafeFileExists(UserFileIn(folder)))
        return false;
    const TTablesGuard takeBack(config);
    bool isInUse = false;
    try {
        isInUse = ReadLastUse(folder).IsOf(config);
        TArvDbs own(config);
        if (isInUse) {
            ChooseOwnTables(config, folder);
            OpenTables(own);
            return HasListsOrNotes(own) || HasImportedPrices(own);
        }
        config.SetLocalDatabaseDir(folder);
        OpenTables(own);
        const QString fileHere = UserFileIn(catalogueFolder);
        if (IsAsInstalled(config, fileHere))  // with lists in other installations of his, all come here
            return ListFoldersOfOwnInstallations(config).isEmpty() && HasListsOrNotes(own);
        if (ReadLastUse(folder).time < TimeText(QFileInfo(fileHere).lastModified()))
            return false;  // what they hold beyond these may have been deleted here
        config.SetLocalDatabaseDir(catalogueFolder);
        TArvDbs here(config);
        OpenTables(here);
        const QSet<QString> rowsHere = ReadListsAndNotes(here);
        const QSet<QString> ownRows = ReadListsAndNotes(own);
        return ownRows.size() > rowsHere.size() && ownRows.contains(rowsHere);
    } catch (const NqException& error) {
        LogFailure(error);
        return isInUse;  // opening it tells what is wrong with it
    }
}

// He has written in an installation at this place, but its tables are new: then it is another one.
void FollowRenamedFolders(const TArvConfig& config, const QString& userFile)
{
    try {
        FollowRenamedInstallations(
            config, [&] { return WereTablesInPlace(config) && IsAsInstalled(config, userFile); });
    } catch (const NqException& error) {  // the next start tries again
        LogFailure(error);
    }
}

// Makes the languages that the installation and the catalogue suggest the user's own choice.
void AdoptLanguages(TArvConfig& config)
{
    TUpdateGuard batch(config);
    config.SetViewerLanguage(config.GetInstallViewerLanguage());
    config.SetDocumentLanguage(config.GetDocumentLanguage());
    config.SetDatabaseLanguage(config.GetDatabaseLanguage());
    batch.Commit();
}

// Who has a damaged file deletes it, and gets the catalogue's anew. An empty one, such as a backup that was
// cut short, would count as a database without tables.
bool CopyMissingTables(const QString& catalogueFolder, const QString& localFolder)
{
    const QFileInfo file(UserFileIn(localFolder));
    const bool isMissing = !file.exists();
    if (isMissing)
        CopyUserTables(catalogueFolder, localFolder);
    else if (file.size() == 0)
        throw NqException(
            WideFormat(TranslateText("!!Die Datenbank %s kann nicht geöffnet werden."), {file.filePath()}) +
            "\r\n\r\n" +
            TranslateText(
                "!!Bitte prüfen Sie den Datenträger. Ist die Datei beschädigt, ersetzen Sie sie durch "
                "eine Sicherungskopie."));
    return isMissing;
}

struct TLocalFolder
{
    QString path;
    bool isNew = false;
    bool hasCopyOfCatalogue = false;  // since this start
    QString origin = {};              // of lists and notes that come from elsewhere
};

// Creates the folder without looking for it first, so that two viewers that start together never both take it
// for new. One that was ended before it had filled its folder leaves it to the next.
TLocalFolder MakeLocalFolder(const QString& base, bool isForThisRun)
{
    QDir().mkpath(base);
    for (int number = 1;; ++number) {
        const QString path = ToDiskPath(base + "/ARV" + QString::number(number));
        if (QDir().mkdir(path))
            return {.path = path, .isNew = true};
        if (!QFileInfo::exists(path))
            throw NqException(TranslateText("!!Der Ordner kann nicht angelegt werden:") + u' ' + path);
        if (!isForThisRun)
            return {.path = path, .isNew = !IsFilled(path)};
    }
}

// A new folder begins with the catalogue's tables, or with those that the user has written in another edition
// or installation.
void FillLocalFolder(TArvConfig& config, const QString& catalogueFolder, TLocalFolder& local,
                     bool takesEarlier)
{
    if (!local.isNew) {
        local.hasCopyOfCatalogue = config.IsDatabaseLocal() && CopyMissingTables(catalogueFolder, local.path);
        return;
    }
    auto takeBack = qScopeGuard([&] { DeleteDirectoryTree(local.path, true); });
    if (config.Storage().WasUserFileCreated())
        AdoptLanguages(config);
    const QString earlier = takesEarlier ? FindEarlierTables(config) : QString();
    CopyUserTables(earlier.isEmpty() ? catalogueFolder : earlier, local.path);
    takeBack.dismiss();
    local.origin = earlier;
    local.hasCopyOfCatalogue = earlier.isEmpty();
}

// False when they can't be read yet.
bool TakeListsAndNotes(TArvConfig& config, const QString& installation)
{
    if (!HasTablesOfUser(installation))
        return false;
    try {
        AddListsAndNotes(config, TablesOf(installation));
        return true;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

// Takes what other installations and the catalogue have brought since the last run.
void UpdateLocalFolder(TArvConfig& config, const QString& catalogueFolder, TLocalFolder& local)
{
    QStringList awaited =
        local.isNew ? ListInstallationsThatAreAway(config) : ReadLastUse(local.path).awaited;
    if (!config.IsDatabaseLocal())
        return NoteUse(config, local.path, awaited);
    const bool wereOnServer = WereListsUsedOnServer(config);
    if (!ReadLastUse(local.path).IsOf(config))  // the other catalogue may need what has gone to a server
        config.DeleteKey(keys::SentFrom.key);
    for (const QString& installation : QStringList(awaited))
        if (TakeListsAndNotes(config, installation)) {
            awaited.removeOne(installation);
            local.origin = TablesOf(installation);
        }
    NoteUse(config, local.path, awaited);
    ChooseOwnTables(config, local.path);
    RefreshTables(config, catalogueFolder, local.hasCopyOfCatalogue);
    if (wereOnServer) {
        TArvDbs own(config);
        OpenOwnTables(own);
        BeginListBesideThoseOnServer(own);
    }
}

}  // namespace

void TDataLocation::SetUpDataLocation(TArvConfig& config)
{
    const QString catalogueFolder =
        ExcludeTrailingSlash(config.GetLocalDatabaseDir(config.Read(keys::AdsTableDataFolder)));
    const bool waits = MustWait(config, catalogueFolder);
    if (!waits && config.IsDatabaseLocal())
        FollowRenamedFolders(config, UserFileIn(catalogueFolder));
    config.CdStart = waits || config.Read(keys::CdStart) ||
                     (config.IsDatabaseLocal() && (IsMedium(config) || !CanUseInPlace(catalogueFolder) ||
                                                   HasOwnData(config, catalogueFolder)));
    if (!waits && config.IsDatabaseLocal())
        FollowLoginInAllEditions(config);
    const bool hasEarlierLists = config.CdStart && SetUpOwnFolder(config, catalogueFolder, waits);
    m_followsEditions = !waits;
    if (m_followsEditions)
        FollowEarlierEditions(config, hasEarlierLists);
    if (waits || !config.IsDatabaseLocal())
        return;
    NoteTablesInPlace(config, !config.CdStart);
    DeliverWaitingTables(config);
}

bool TDataLocation::SetUpOwnFolder(TArvConfig& config, const QString& catalogueFolder, bool waits)
{
    const bool isForThisRun = !waits && LeavesNothing(config);
    TLocalFolder local;
    QString consequence = "!!Notizen und Bestellungen können nicht gespeichert werden.";
    try {
        const QString base =
            waits ? GetWaitingFolder(config) : ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()));
        // A viewer that starts beside this one must not open tables that are still being copied.
        const TFileLock lock(base + "/ARV", std::chrono::minutes(2));
        local = MakeLocalFolder(base, isForThisRun);
        FillLocalFolder(config, catalogueFolder, local, !waits && !isForThisRun);
        config.SetLocalDatabaseDir(local.path);
        if (local.hasCopyOfCatalogue || !local.origin.isEmpty())
            MarkCopiedItems(config, catalogueFolder, local.origin);
        consequence = "!!Die neuen Preise des Katalogs konnten nicht übernommen werden.";
        if (waits) {
            m_waitingTables.emplace(local.path, TFolderUse::Shared);
            RefreshTables(config, catalogueFolder, local.isNew);
        } else if (isForThisRun) {
            m_folderOfThisRun = local.path;
            if (config.IsDatabaseLocal())  // the prices of updates went with the last run
                config.Write(keys::OwnPricesWereReplaced, true);
        } else {
            UpdateLocalFolder(config, catalogueFolder, local);
        }
    } catch (const NqException& error) {
        TUserPrompts::Current().Tell(TranslateText(consequence) + "\r\n\r\n" + TranslateText(error.Text()),
                                     TPromptKind::Warning);
    }
    TellWhereTablesCameFrom(config, local.origin);  // the next viewer needn't wait for the answer
    return local.isNew && !local.origin.isEmpty();
}

void TDataLocation::NoteLists(TArvConfig& config)
{
    if (std::exchange(m_followsEditions, false))
        NoteInstallationWithLists(config);
}

void TDataLocation::DeleteLocalFilesOnExit()
{
    m_waitingTables.reset();
    DeleteLocalFiles(std::exchange(m_folderOfThisRun, {}));
}

void TDataLocation::DeleteLocalFiles(const QString& folder)
{
    if (folder.isEmpty())
        return;
    if (SafeFileExists(UserFileIn(folder)))
        DeleteDirectoryTree(folder, true);
    else
        QDir().rmdir(folder);  // an empty one, when the database never opened
}
