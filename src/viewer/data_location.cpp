#include "viewer/data_location.h"

#include "configuration/away_data.h"
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/transfer/table_conversion.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "updates/update_database.h"
#include "updates/update_folder.h"
#include "updates/updates_keys.h"
#include "viewer/own_tables.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <QRegularExpression>
#include <QScopeGuard>
#include <algorithm>
#include <functional>
#include <unistd.h>

namespace {

// An installed catalogue that the user can't write in is no reason to delete his notes and orders.
bool LeavesNothing(const TArvConfig& config)
{
    return config.ReadBool(keys::DeleteLocalFiles.key, config.Read(keys::CdStart));
}

bool CanUseInPlace(const QString& folder)
{
    return CanWriteInDirectory(folder) && !IsFileWriteProtected(UserFileIn(folder));
}

// The project that last used a folder of the user's, and when: a copy of his home may have other dates.
struct TLastUse
{
    QString project;  // empty in a folder that was made before they were noted
    QString time;
    QStringList awaited;  // the user's own installations that were away when the folder was begun

    bool IsOf(const TArvConfig& config) const
    {
        return project.isEmpty() || project == config.GetProjectFileName();
    }
};

QString TimeText(const QDateTime& time) { return time.toUTC().toString(Qt::ISODateWithMs); }

// The same time as installations note theirs, in digits alone
QString InstallationTimeText(const QString& time) { return QString(time).remove(QRegularExpression("\\D")); }

QString LastUseFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

TLastUse ReadLastUse(const QString& folder)
{
    const QString file = LastUseFileIn(folder);
    const QStringList lines =
        SafeFileExists(file) ? QString::fromUtf8(TSourceFile(file).readAll()).split(u'\n') : QStringList();
    return {lines.value(0), lines.value(1, TimeText(QFileInfo(UserFileIn(folder)).lastModified())),
            lines.mid(2)};
}

void NoteUse(const TArvConfig& config, const QString& folder, const QStringList& awaited)
{
    const QStringList use = {config.GetProjectFileName(), TimeText(QDateTime::currentDateTime())};
    WriteTextToFile(LastUseFileIn(folder), (use + awaited).join(u'\n').toUtf8());
}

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

// Editions of one installation may have different identifiers, and then each has a folder of its own for the
// same user.
QStringList ListFoldersOfEditions(const TArvConfig& config,
                                  const std::function<bool(const TLastUse& use)>& isWanted)
{
    const QString base = config.Storage().GetUserConfigDir();
    QStringList folders;
    for (const QString& name : ListFolder(base, "*", QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString folder = base + u'/' + name + "/ARV1";
        if (isWanted(ReadLastUse(folder)) && SafeFileExists(UserFileIn(folder)))
            folders += folder;
    }
    return folders;
}

QString TablesOf(const QString& installation) { return installation + "/LOCAL"; }

// True when the user has written beside the catalogue. What he shares with colleagues belongs to one of them,
// or to the administrator, and stays where they find it.
bool HasTablesOfUser(const QString& installation)
{
    const QString folder = TablesOf(installation);
    const QString file = UserFileIn(folder);
    return SafeFileExists(file) && QFileInfo(file).ownerId() == geteuid() && CanUseInPlace(folder) &&
           !IsAsInstalled(installation, file);
}

// They outlive their uninstaller.
QStringList ListFoldersOfOwnInstallations(const TArvConfig& config)
{
    QStringList folders;
    for (const QString& installation : ListOpenedInstallations(config))
        if (HasTablesOfUser(installation))
            folders += TablesOf(installation);
    return folders;
}

QStringList ListInstallationsThatAreAway(const TArvConfig& config)
{
    QStringList installations = ListOpenedInstallations(config);
    installations.removeIf([](const QString& folder) { return !MayBeAway(UserFileIn(TablesOf(folder))); });
    return installations;
}

// None when they can't be read
std::optional<bool> AskTables(TArvConfig& config, const QString& folder,
                              const std::function<bool(TArvDbs& tables)>& ask)
{
    try {
        return ask(TTablesOfOther(config, folder).Dbs());
    } catch (const NqException& error) {
        LogFailure(error);
        return std::nullopt;
    }
}

std::optional<bool> BelongToCatalogue(TArvConfig& config, const QString& folder)
{
    return AskTables(config, folder, NamesAssembliesOfCatalogue);
}

// Also when he has shared them with colleagues. What he can't even read now was his when he opened it.
bool HasWrittenIn(const QString& installation)
{
    const QFileInfo file(UserFileIn(TablesOf(installation)));
    return HasTablesOfUser(installation) ||
           (file.exists() && (!file.isReadable() || (WereTablesInPlace(installation) &&
                                                     !IsAsInstalled(installation, file.filePath()))));
}

// Wherever the user has written them
QStringList ListTablesIn(const QString& userDataFolder)
{
    QStringList folders;
    for (const QString& installation : ListOpenedInstallations(userDataFolder))
        if (HasWrittenIn(installation))
            folders += TablesOf(installation);
    if (const QString own = userDataFolder + "/ARV1"; SafeFileExists(UserFileIn(own)))
        folders += own;
    return folders;
}

// The last ones first. A look at the edition's disc has left a copy of its tables, which comes behind them.
QStringList ListTablesOf(TArvConfig& config, const TEditionData& edition)
{
    QStringList folders = ListTablesIn(edition.folder);
    const auto lastUse = [&](const QString& folder) {
        const bool isWritten = folders.size() == 1 || AskTables(config, folder, HasChanged).value_or(true);
        return std::pair(isWritten, ReadLastUse(folder).time);
    };
    std::ranges::stable_sort(folders, std::greater(), lastUse);
    return folders;
}

// Of editions that he has used since the last installation: from their discs, or as he did before
QStringList ListTablesUsedSince(TArvConfig& config, const QList<TEditionData>& editions,
                                const QString& lastInstallation, bool ofDiscs)
{
    QStringList folders;
    for (const TEditionData& edition : editions)
        if (edition.installationTime.isEmpty() == ofDiscs)
            for (const QString& folder : ListTablesOf(config, edition))
                if (InstallationTimeText(ReadLastUse(folder).time) > lastInstallation &&
                    BelongToCatalogue(config, folder).value_or(false))
                    folders += folder;
    return folders;
}

struct TOtherTables
{
    QString folder = {};  // of the edition before; empty when there is none
    bool canBeRead = true;
    QStringList fromDiscs = {};    // see ListTablesUsedSince
    QStringList fromEarlier = {};  // of editions that were installed before that one
};

// A damaged file, or one with the rights of somebody else, may be put right: older ones must not take its
// place.
TOtherTables FindTablesOfOtherEditions(TArvConfig& config)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    if (!config.Read(keys::AwaitsListsOfOtherEdition))  // later ones have theirs from here
        editions.removeIf([time = GetInstallationTime(config)](const TEditionData& edition) {
            return edition.installationTime >= time;
        });
    for (qsizetype i = 0; i < editions.size(); ++i)
        for (const QString& folder : ListTablesOf(config, editions[i]))
            if (const std::optional<bool> areTheseMeant = BelongToCatalogue(config, folder);
                areTheseMeant.value_or(true)) {
                const auto listUsedSince = [&](bool ofDiscs) {
                    return ListTablesUsedSince(config, editions.mid(i + 1), editions[i].installationTime,
                                               ofDiscs);
                };
                return {folder, areTheseMeant.has_value(), listUsedSince(true), listUsedSince(false)};
            }
    return {};
}

// The next edition may have the same name and settings, and another folder. Who writes beside the catalogue
// has his lists in that of the last one, which he has opened last.
QStringList ListTablesBeside(const TArvConfig& config)
{
    const auto fileIn = [](const QString& folder) {
        return QFileInfo(UserFileIn(folder)).canonicalFilePath();
    };
    const QString own = fileIn(config.GetLocalDatabaseDir());
    QStringList folders;
    for (const QString& installation : ListOpenedInstallations(config)) {
        if (fileIn(TablesOf(installation)) == own)
            break;  // later ones follow
        if (HasWrittenIn(installation))
            folders.prepend(TablesOf(installation));
    }
    if (const QString home = OwnTablesFolder(config); SafeFileExists(UserFileIn(home)))
        folders += home;
    return folders;
}

TOtherTables FindTablesBeside(TArvConfig& config)
{
    QStringList folders = ListTablesBeside(config);
    const auto isWritten = [](TArvDbs& tables) {
        return HasChanged(tables) && NamesAssembliesOfCatalogue(tables);
    };
    folders.removeIf(
        [&](const QString& folder) { return !AskTables(config, folder, isWritten).value_or(false); });
    return folders.isEmpty() ? TOtherTables() : TOtherTables{folders[0], true, {}, folders.mid(1)};
}

// The tables that the user has written last; none for a catalogue that nobody has installed.
QString FindEarlierTables(TArvConfig& config)
{
    if (GetInstallationTime(config).isEmpty())
        return {};
    QStringList folders =
        ListFoldersOfOwnInstallations(config) +
        ListFoldersOfEditions(config, [&](const TLastUse& use) { return use.IsOf(config); });
    // This installation may have been moved since, or lie elsewhere on a new computer. Another catalogue that
    // is gone looks the same, but for what was ordered from it.
    if (folders.isEmpty()) {
        folders =
            ListFoldersOfEditions(config, [](const TLastUse& use) { return !SafeFileExists(use.project); });
        folders.removeIf(
            [&](const QString& folder) { return !BelongToCatalogue(config, folder).value_or(false); });
    }
    const auto newest =
        std::ranges::max_element(folders, {}, [](const QString& folder) { return ReadLastUse(folder).time; });
    if (newest != folders.end())
        return *newest;
    const TOtherTables other = FindTablesOfOtherEditions(config);
    return other.canBeRead ? other.folder : QString();
}

// The user's own installation of the next edition may lie beside that of the last one, or he has looked at
// its disc before it was installed. False when some lists have not come along yet: there was no room, or
// somebody is to put their file right.
// When this one has begun with earlier lists, only those from discs are missing.
bool TakeListsOfOtherEditions(TArvConfig& config, bool hasEarlierLists)
{
    const QString file = UserFileIn(config.GetLocalDatabaseDir());
    try {
        TOtherTables other = config.CdStart ? TOtherTables() : FindTablesBeside(config);
        if (other.folder.isEmpty())
            other = FindTablesOfOtherEditions(config);
        if (!hasEarlierLists && !other.canBeRead)
            return !AwaitsReadable(
                UserFileIn(other.folder),
                "!!Notizen und Bestelllisten der vorigen Ausgabe können nicht gelesen werden.");
        if (!hasEarlierLists && !other.folder.isEmpty()) {
            // Colleagues who share these tables may start, too.
            const TFileLock lock(config.GetLocalDatabaseDir() + "/EDITIONS", std::chrono::minutes(2));
            // Those of the disc are among his, unless he has changed or deleted them.
            if (IsAsInstalled(config, file) ||
                !AskTables(config, config.GetLocalDatabaseDir(), HasChanged).value_or(true))
                DropListsAndNotes(config);
            const auto prompt = TUserPrompts::Current().StartProgress(
                "!!Notizen und Bestelllisten werden übernommen.", false);
            AddListsAndNotes(config, other.folder, ShowIn(*prompt));
        }
        for (const QString& folder : other.fromEarlier)
            AddRowsWrittenSince(config, folder);
        for (const QString& folder : other.fromDiscs)
            AddWrittenRows(config, folder);
        if (!hasEarlierLists && config.Read(keys::AwaitsListsOfOtherEdition))
            TellLoadedPricesReplaced(config);  // they have stayed there
        return true;
    } catch (const NqException& error) {
        TUserPrompts::Current().Tell(
            TranslateText("!!Notizen und Bestelllisten der vorigen Ausgabe konnten nicht alle übernommen "
                          "werden. Beim nächsten Start versucht das Programm es noch einmal.") +
                "\r\n\r\n" + TranslateText(error.Text()),
            TPromptKind::Warning);
        return false;
    }
}

// The program may have been tried on a new computer before the user's data were copied there.
bool AwaitsListsOfOtherEdition(TArvConfig& config)
{
    if (config.Read(keys::AwaitsListsOfOtherEdition) || !config.IsDatabaseLocal() || LeavesNothing(config))
        return config.Read(keys::AwaitsListsOfOtherEdition);
    const QString installation = config.GetProjectFileName() + u'/' + GetInstallationTime(config);
    if (config.Read(keys::InstallationWithLists) == installation)
        return false;
    try {
        TArvDbs own(config);
        OpenOwnTables(own);
        if (AwaitsListsOfUser(own) || IsAsInstalled(config, UserFileIn(config.GetLocalDatabaseDir())))
            return true;
        config.Write(keys::InstallationWithLists, installation);
        return false;
    } catch (const NqException& error) {
        LogFailure(error);
        return false;
    }
}

// He may have looked at this edition, and gone on in the one before for a while. Nothing else is told of what
// has changed there, so that is asked when its file has changed since.
void TakeRowsWrittenInEarlierEditions(TArvConfig& config)
{
    const QString installationTime = GetInstallationTime(config);
    const QString installation = config.GetProjectFileName() + u'/' + installationTime;
    const QStringList look = config.Read(keys::LookAtEarlierLists);
    QStringList folders = config.CdStart ? QStringList() : ListTablesBeside(config);
    for (const TEditionData& edition :
         ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier()))
        if (!edition.installationTime.isEmpty() && edition.installationTime < installationTime)
            folders += ListTablesIn(edition.folder);
    folders.removeIf([&](const QString& folder) {
        return look.value(0) == installation &&
               TimeText(QFileInfo(UserFileIn(folder)).lastModified()) <= look.value(1);
    });
    if (folders.isEmpty())
        return;
    bool areAllRead = true;
    for (const QString& folder : std::as_const(folders))
        try {
            AddRowsWrittenSince(config, folder);
        } catch (const NqException& error) {  // the next start tries again
            LogFailure(error);
            areAllRead = false;
        }
    if (areAllRead)
        config.Write(keys::LookAtEarlierLists, {installation, TimeText(QDateTime::currentDateTime())});
}

void FollowEarlierEditions(TArvConfig& config, bool hasEarlierLists)
{
    const bool keepsLists = config.IsDatabaseLocal() && !LeavesNothing(config);
    if (!AwaitsListsOfOtherEdition(config)) {
        if (keepsLists)
            TakeRowsWrittenInEarlierEditions(config);
    } else if (!keepsLists || TakeListsOfOtherEditions(config, hasEarlierLists)) {
        config.DeleteKey(keys::AwaitsListsOfOtherEdition.key);
    }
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
        if (IsAsInstalled(config, fileHere))
            return HasListsOrNotes(own);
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

// Makes the languages that the installation and the catalogue suggest the user's own choice.
void AdoptLanguages(TArvConfig& config)
{
    TUpdateGuard batch(config);
    config.SetViewerLanguage(config.GetInstallViewerLanguage());
    config.SetDocumentLanguage(config.GetDocumentLanguage());
    config.SetDatabaseLanguage(config.GetDatabaseLanguage());
    batch.Commit();
}

// The user's own installation stays in use beside this one, and nothing but the names tells them apart.
void TellWhereTablesCameFrom(const TArvConfig& config, const QString& earlier)
{
    const QString installation = QFileInfo(earlier).path();
    if (!earlier.isEmpty() && ListFoldersOfOwnInstallations(config).contains(earlier) &&
        !ListFolder(installation, "*.nqk").isEmpty())
        TUserPrompts::Current().Tell(
            TranslateText("!!Ihre Notizen und Bestelllisten sind aus Ihrer eigenen Installation übernommen "
                          "worden. Bitte arbeiten Sie von jetzt an hier weiter: Was Sie dort noch schreiben, "
                          "erscheint hier nicht. Auch Aktualisierungen installieren Sie bitte hier.") +
                "\r\n\r\n" + installation,
            TPromptKind::Information);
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
            return {.path = path,
                    .isNew = !SafeFileExists(UserFileIn(path)) && !SafeFileExists(LastUseFileIn(path))};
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
}

}  // namespace

void TDataLocation::SetUpDataLocation(TArvConfig& config)
{
    const QString catalogueFolder =
        ExcludeTrailingSlash(config.GetLocalDatabaseDir(config.Read(keys::AdsTableDataFolder)));
    const bool waits = MustWait(config, catalogueFolder);
    config.CdStart = waits || config.Read(keys::CdStart) ||
                     (config.IsDatabaseLocal() &&
                      (!CanUseInPlace(catalogueFolder) || HasOwnData(config, catalogueFolder)));
    const bool hasEarlierLists = config.CdStart && SetUpOwnFolder(config, catalogueFolder, waits);
    if (!waits && !GetInstallationTime(config).isEmpty())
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
            MarkCopiedItems(config, local.origin);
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
