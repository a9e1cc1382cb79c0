/*
 * Finds the folders with lists and notes that the user has written in other editions of a
 * catalogue, and picks those to take over. Candidates come from opened installations, from the
 * user's data folders and from waiting tables; AskTables then opens them one at a time and answers
 * yes, no or nothing when they can't be read. What a caller makes of "nothing" differs and
 * matters: some searches drop such a folder, others stop at it. Where several folders remain, the
 * time of last use that ReadLastUse gives decides between them.
 */
#include "viewer/tables_of_editions.h"

#include "configuration/config.h"
#include "configuration/config_file.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/opened_installations.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "viewer/own_tables.h"
#include "viewer/table_folders.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

// Installations note their time in digits alone.
QString InstallationTimeText(const QString& time) { return QString(time).remove(QRegularExpression("\\D")); }

// Editions of one installation may have different identifiers, and then each has a folder of its own for the
// same user.
QStringList ListFoldersOfEditions(const TArvConfig& config,
                                  const std::function<bool(const TLastUse& use)>& isWanted)
{
    const QString base = config.Storage().GetUserConfigDir();
    QStringList folders;
    for (const QString& name : ListFolder(base, "*", QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString folder = base + u'/' + name + "/ARV1";
        // A folder without a mark has an empty project, which TLastUse::IsOf accepts, so the check
        // for the user file is what keeps out subfolders that hold no tables.
        if (isWanted(ReadLastUse(folder)) && SafeFileExists(UserFileIn(folder)))
            folders += folder;
    }
    return folders;
}

QString FileIn(const QString& tablesFolder)
{
    // The canonical path resolves symbolic links, so one file reached by two paths compares equal.
    // It is empty for a file that doesn't exist.
    return QFileInfo(UserFileIn(tablesFolder)).canonicalFilePath();
}

// An edition that this one has replaced in its place has left them its lists and notes.
QStringList WithoutOwnTables(const TArvConfig& config, QStringList folders)
{
    if (config.IsDatabaseLocal())
        folders.removeIf([own = FileIn(config.GetLocalDatabaseDir())](const QString& folder) {
            return FileIn(folder) == own;
        });
    return folders;
}

// The last ones first. A look at the edition's disc has left a copy of its tables, which comes behind them.
QStringList ListTablesOf(TArvConfig& config, const TEditionData& edition)
{
    QStringList folders = WithoutOwnTables(config, ListTablesIn(edition.folder));
    // The pair sorts by change first and by time second, both descending: tables changed in 2023
    // come before an unchanged copy used in 2024. Unreadable tables count as written, so that they
    // aren't pushed behind mere copies. A single folder needs no order and isn't opened.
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

QList<TEditionData> ListEarlierEditions(const TArvConfig& config)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    // Editions used from disc are dropped, and so are those installed at the same time as this one
    // or later, unless they have been removed: a removed edition stays in the list whatever its
    // time.
    editions.removeIf([time = TimeOfEdition(config)](const TEditionData& edition) {
        return edition.installationTime.isEmpty() ||
               (edition.installationTime >= time && !IsEditionRemoved(edition.folder));
    });
    return editions;
}

// Empty when the user works with a catalogue on the disk
QString ProjectOnServer(const TEditionData& edition)
{
    try {
        const QString file = FindFileIgnoringCase(QFileInfo(edition.folder).path() + userFileName);
        if (file.isEmpty() || !CanBeParsed(file))
            return {};
        const TArvConfigXMLFast settingsFile(file);
        const IArvConfigNat& settings = settingsFile;
        const QString project = InPresentHome(settings.Read(keys::LastEditionOnServer).value(0));
        // The project counts only if it still exists, opens and has a database that isn't local.
        // In all other cases the result is empty, and the caller goes on to the tables on the
        // disk.
        TArvConfig config;
        if (SafeFileExists(project) && config.OpenProjectFile(project) && !config.IsDatabaseLocal())
            return project;
    } catch (const NqException& error) {  // his tables may still be readable
        LogFailure(error);
    }
    return {};
}

}  // namespace

QString TimeOfEdition(const TArvConfig& config)
{
    return TimeOfEdition(ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir())),
                         GetCatalogueEdition(config), GetInstallationTime(config));
}

std::optional<bool> AskTables(TArvConfig& config, const QString& folder,
                              const std::function<bool(TArvDbs& tables)>& ask)
{
    try {
        // The opened tables are a temporary that lives until ask has returned, so ask must not
        // keep a reference to them. An NqException from opening or from ask itself is logged and
        // becomes "no answer"; other exceptions pass through.
        return ask(TTablesOfOther(config, folder).Dbs());
    } catch (const NqException& error) {
        LogFailure(error);
        return std::nullopt;
    }
}

std::optional<bool> BelongToCatalogue(TArvConfig& config, const QString& folder)
{
    return AskTables(config, folder, [](TArvDbs& tables) { return NamesAssembliesOf(tables, tables); });
}

QStringList ListTablesIn(const QString& userDataFolder)
{
    QStringList folders;
    for (const QString& installation : ListOpenedInstallations(userDataFolder))
        if (HasWrittenIn(installation))
            folders += TablesOf(installation);
    // The folder in the user's data comes after those of the installations.
    if (const QString own = userDataFolder + "/ARV1"; SafeFileExists(UserFileIn(own)))
        folders += own;
    return folders;
}

QStringList ListTablesBeside(const TArvConfig& config)
{
    const QString own = FileIn(config.GetLocalDatabaseDir());
    const QFileInfo ownInstallation(QFileInfo(ToDiskPath(config.GetProjectFileName())).path());
    // With a local database an installation is this one if its user file is the same file. With a
    // server there is no local file to compare, so the folder of the project file decides.
    const auto isOwn = [&](const QString& installation) {
        return config.IsDatabaseLocal() ? FileIn(TablesOf(installation)) == own
                                        : QFileInfo(installation) == ownInstallation;
    };
    QStringList folders;
    for (const QString& installation : ListInstallationsBefore(config, isOwn))
        if (HasWrittenIn(installation))
            folders += TablesOf(installation);
    if (const QString home = OwnTablesFolder(config); SafeFileExists(UserFileIn(home)))
        folders += home;
    return WithoutOwnTables(config, folders);
}

TOtherTables FindTablesBeside(TArvConfig& config)
{
    QStringList folders = ListTablesBeside(config);
    const auto isWritten = [](TArvDbs& tables) {
        return HasChanged(tables) && NamesAssembliesOf(tables, tables);
    };
    // Unreadable tables are dropped here, which is why the result can state that its folder can be
    // read. The first folder left is the one to take over and the others follow as earlier ones:
    // if A is unchanged and B and C are written, the folder is B and fromEarlier holds C.
    folders.removeIf(
        [&](const QString& folder) { return !AskTables(config, folder, isWritten).value_or(false); });
    return folders.isEmpty() ? TOtherTables() : TOtherTables{folders[0], true, {}, folders.mid(1)};
}

QStringList ListTablesThatWait(TArvConfig& config)
{
    QStringList installations = ListInstallationsBefore(config);
    for (const TEditionData& edition : ListEarlierEditions(config))
        installations += ListOpenedInstallations(edition.folder);
    QStringList folders;
    for (const QString& installation : std::as_const(installations))
        folders += ListWaitingTables(installation);
    // Waiting tables without changes have nothing to take over; those that can't be read are
    // dropped as well.
    folders.removeIf(
        [&](const QString& folder) { return !AskTables(config, folder, HasChanged).value_or(false); });
    return folders;
}

QStringList ListTablesOfEarlierEditions(TArvConfig& config, bool alsoBeside)
{
    QStringList folders = alsoBeside ? ListTablesBeside(config) : QStringList();
    for (const TEditionData& edition : ListEarlierEditions(config))
        folders += WithoutOwnTables(config, ListTablesIn(edition.folder));
    return folders + ListTablesThatWait(config);
}

bool HaveMovedToServer(const QString& tablesFolder)
{
    const QString installation = QFileInfo(tablesFolder).path();
    // The project noted at the last use may lie outside the installation, so it is tried along
    // with the project files found there. One that opens with a database that isn't local is
    // enough.
    QStringList projects = {ReadLastUse(tablesFolder).project};
    for (const QString& name : ListFolder(installation, "*.nqk"))
        projects += installation + u'/' + name;
    return std::ranges::any_of(projects, [](const QString& project) {
        TArvConfig config;
        return SafeFileExists(project) && config.OpenProjectFile(project) && !config.IsDatabaseLocal();
    });
}

// A damaged file, or one with the rights of somebody else, may be put right: older ones must not take its
// place.
TOtherTables FindTablesOfOtherEditions(TArvConfig& config, bool alsoOnServers)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    // An empty installation time sorts before any other, so editions used from disc stay in the
    // list as long as this edition has a time itself.
    if (!config.Read(keys::AwaitsListsOfOtherEdition))  // later ones have theirs from here
        editions.removeIf([time = TimeOfEdition(config)](const TEditionData& edition) {
            return edition.installationTime >= time;
        });
    for (qsizetype i = 0; i < editions.size(); ++i) {
        const QString installed = editions[i].installationTime;
        const auto listUsedSince = [&](bool ofDiscs) {
            // Only editions behind the current one in the list are searched, so those already
            // passed over don't come back as additions.
            return ListTablesUsedSince(config, editions.mid(i + 1), installed, ofDiscs);
        };
        // A project on a server goes before local tables of the same edition. The folder then
        // stays empty, and readable local tables of this catalogue are handed over with those from
        // discs.
        if (const QString project = alsoOnServers ? ProjectOnServer(editions[i]) : QString();
            !project.isEmpty()) {
            QStringList own = ListTablesOf(config, editions[i]);  // he may have gone on there in an outage
            own.removeIf(
                [&](const QString& folder) { return !BelongToCatalogue(config, folder).value_or(false); });
            return {.fromDiscs = own + listUsedSince(true),
                    .fromEarlier = listUsedSince(false),
                    .projectOnServer = project};
        }
        // Only a clear "no" leads on to the next folder. If the first tables belong to another
        // catalogue and the second can't be read, the search ends at the second with canBeRead
        // false, and no older folder takes its place.
        for (const QString& folder : ListTablesOf(config, editions[i]))
            if (const std::optional<bool> areTheseMeant = BelongToCatalogue(config, folder);
                areTheseMeant.value_or(true)) {
                // Without an installation time there is no date to compare with, so all earlier
                // disc editions with a noted use are listed, as earlier tables and not as
                // additions from discs.
                if (installed.isEmpty())  // each disc has begun with the lists of the one before
                    return {folder, areTheseMeant.has_value(), {}, listUsedSince(true)};
                return {folder, areTheseMeant.has_value(), listUsedSince(true), listUsedSince(false)};
            }
    }
    return {};
}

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
        // A missing project is weak evidence, so these folders must also prove by their contents
        // that they belong to this catalogue. The candidates above are taken without opening them.
        folders.removeIf(
            [&](const QString& folder) { return !BelongToCatalogue(config, folder).value_or(false); });
    }
    // Of equal times the first wins, which puts the user's installations before the folders in his
    // home. For an empty list the result is end(), which must not be dereferenced.
    const auto newest =
        std::ranges::max_element(folders, {}, [](const QString& folder) { return ReadLastUse(folder).time; });
    if (newest != folders.end())
        return *newest;
    const TOtherTables other = FindTablesOfOtherEditions(config);
    // The caller gets only a path and couldn't tell that the tables are unreadable, so these count
    // as not found.
    return other.canBeRead ? other.folder : QString();
}
