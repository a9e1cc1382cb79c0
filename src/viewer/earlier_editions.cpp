#include "viewer/earlier_editions.h"

#include "configuration/away_data.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_file.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/transfer/copied_items.h"
#include "database/transfer/table_conversion.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"
#include "orders/orders_keys.h"
#include "sql/block_reader.h"
#include "updates/update_database.h"
#include "updates/update_folder.h"
#include "viewer/lists_on_server.h"
#include "viewer/own_tables.h"
#include "viewer/table_folders.h"
#include "viewer/viewer_keys.h"

#include <QRegularExpression>
#include <algorithm>
#include <functional>
#include <unistd.h>

namespace {

const QString cannotBeRead = "!!Notizen und Bestelllisten der vorigen Ausgabe können nicht gelesen werden.";
const QString takingOver = "!!Notizen und Bestelllisten werden übernommen.";

// Installations note their time in digits alone.
QString InstallationTimeText(const QString& time) { return QString(time).remove(QRegularExpression("\\D")); }

// As the settings note it
QString NameOfInstallation(const TArvConfig& config)
{
    return config.GetProjectFileName() + u'/' + GetInstallationTime(config);
}

QString TimeOfEdition(const TArvConfig& config)
{
    return TimeOfEdition(ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir())),
                         GetInstallationTime(config));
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
    QString projectOnServer = {};  // in place of the folder, until that is a copy of the server's
    std::shared_ptr<QTemporaryDir> copyOfServer = {};
};

// Empty when the user works with a catalogue on the disk
QString ProjectOnServer(const TEditionData& edition)
{
    try {
        const QString file = FindFileIgnoringCase(QFileInfo(edition.folder).path() + userFileName);
        if (file.isEmpty() || !CanBeParsed(file))
            return {};
        const TArvConfigXMLFast settingsFile(file);
        const IArvConfigNat& settings = settingsFile;
        const QString project = settings.Read(keys::LastEditionOnServer).value(0);
        TArvConfig config;
        if (SafeFileExists(project) && config.OpenProjectFile(project) && !config.IsDatabaseLocal())
            return project;
    } catch (const NqException& error) {  // his tables may still be readable
        LogFailure(error);
    }
    return {};
}

// A damaged file, or one with the rights of somebody else, may be put right: older ones must not take its
// place.
TOtherTables FindTablesOfOtherEditions(TArvConfig& config, bool alsoOnServers = true)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    if (!config.Read(keys::AwaitsListsOfOtherEdition))  // later ones have theirs from here
        editions.removeIf([time = TimeOfEdition(config)](const TEditionData& edition) {
            return edition.installationTime >= time;
        });
    for (qsizetype i = 0; i < editions.size(); ++i) {
        const QString installed = editions[i].installationTime;
        const auto listUsedSince = [&](bool ofDiscs) {
            return ListTablesUsedSince(config, editions.mid(i + 1), installed, ofDiscs);
        };
        if (const QString project = alsoOnServers ? ProjectOnServer(editions[i]) : QString();
            !project.isEmpty()) {
            QStringList own = ListTablesOf(config, editions[i]);  // he may have gone on there in an outage
            own.removeIf(
                [&](const QString& folder) { return !BelongToCatalogue(config, folder).value_or(false); });
            return {.fromDiscs = own + listUsedSince(true),
                    .fromEarlier = listUsedSince(false),
                    .projectOnServer = project};
        }
        for (const QString& folder : ListTablesOf(config, editions[i]))
            if (const std::optional<bool> areTheseMeant = BelongToCatalogue(config, folder);
                areTheseMeant.value_or(true)) {
                if (installed.isEmpty())  // each disc has begun with the lists of the one before
                    return {folder, areTheseMeant.has_value(), {}, listUsedSince(true)};
                return {folder, areTheseMeant.has_value(), listUsedSince(true), listUsedSince(false)};
            }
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

// False when the server doesn't answer, and the user awaits it.
bool ReadServer(TArvConfig& config, TOtherTables& other)
{
    try {
        const auto prompt = TUserPrompts::Current().StartProgress(takingOver, false);
        other.copyOfServer = CopyTablesOfServer(config, other.projectOnServer);
        other.folder = other.copyOfServer->path();
    } catch (const NqException& error) {
        if (AwaitsServer(TranslateText(error.Text()), cannotBeRead))
            return false;
    }
    config.Write(keys::InstallationWithLists, NameOfInstallation(config));  // also when there are none
    if (!other.copyOfServer || !BelongToCatalogue(config, other.folder).value_or(true))
        other = FindTablesOfOtherEditions(config, false);
    return true;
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
            other = FindTablesOfOtherEditions(config, !hasEarlierLists);
        if (!other.projectOnServer.isEmpty() && !ReadServer(config, other))
            return false;
        if (!hasEarlierLists && !other.canBeRead)
            return !AwaitsReadable(UserFileIn(other.folder), cannotBeRead);
        if (!hasEarlierLists && !other.folder.isEmpty()) {
            // Colleagues who share these tables may start, too.
            const TFileLock lock(config.GetLocalDatabaseDir() + "/EDITIONS", std::chrono::minutes(2));
            // Those of the disc are among his, unless he has changed or deleted them.
            if (IsAsInstalled(config, file) ||
                !AskTables(config, config.GetLocalDatabaseDir(), HasChanged).value_or(true))
                DropListsAndNotes(config);
            const auto prompt = TUserPrompts::Current().StartProgress(takingOver, false);
            AddListsAndNotes(config, other.folder, ShowIn(*prompt));
        }
        // A copy of the earlier file may have got the server's last state since.
        const QString taken = hasEarlierLists ? config.GetLocalDatabaseDir() : other.folder;
        const bool areOnServer = !other.copyOfServer && !other.folder.isEmpty() &&
                                 AskTables(config, taken, HaveGoneToServer).value_or(false);
        for (const QString& folder : other.fromEarlier)
            AddRowsWrittenSince(config, folder);
        for (const QString& folder : other.fromDiscs)
            AddWrittenRows(config, folder);
        if (!hasEarlierLists && config.Read(keys::AwaitsListsOfOtherEdition))
            TellLoadedPricesReplaced(config);  // they have stayed there
        if (areOnServer) {
            TArvDbs own(config);
            OpenOwnTables(own);
            BeginListBesideThoseOnServer(own);
        }
        if (other.copyOfServer && AskTables(config, other.folder, HasListsOrNotes).value_or(false))
            TUserPrompts::Current().Tell(
                "!!Ihre Notizen und Bestelllisten sind vom Server der vorigen Ausgabe übernommen worden. "
                "Bitte arbeiten Sie von jetzt an hier weiter: Was dort noch geschrieben oder gesendet wird, "
                "erscheint hier nicht.",
                TPromptKind::Information);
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
    const QString installation = NameOfInstallation(config);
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
// has changed there, so that is asked when its file isn't the one that was last seen. A copy from another
// computer may be older than that look.
void TakeRowsWrittenInEarlierEditions(TArvConfig& config)
{
    const QString time = TimeOfEdition(config);
    const QString installation = NameOfInstallation(config);
    QStringList folders = config.CdStart ? QStringList() : ListTablesBeside(config);
    for (const TEditionData& edition :
         ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier()))
        if (!edition.installationTime.isEmpty() && edition.installationTime < time)
            folders += ListTablesIn(edition.folder);
    const QStringList seen = config.Read(keys::LookAtEarlierLists);
    QStringList present = {installation};
    bool areAllRead = true;
    for (const QString& folder : std::as_const(folders))
        try {
            present += TimeText(QFileInfo(UserFileIn(folder)).lastModified()) + u' ' + folder;
            if (seen.value(0) != installation || !seen.contains(present.last()))
                AddRowsWrittenSince(config, folder);
        } catch (const NqException& error) {  // the next start tries again
            LogFailure(error);
            areAllRead = false;
        }
    if (areAllRead && present != seen)
        config.Write(keys::LookAtEarlierLists, present);
}

// Colleagues who share these tables may go over first, and take his lists along.
bool HasOpenedLaterEdition(const TArvConfig& config)
{
    const auto isLater = [time = TimeOfEdition(config)](const TEditionData& edition) {
        return edition.installationTime > time;
    };
    return ListOpenedInstallations(config).size() > 1 ||
           std::ranges::any_of(
               ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier()),
               isLater);
}

// They are those that haven't changed here since.
void NoteListsOfLaterEdition(TArvConfig& config)
{
    if (!HasOpenedLaterEdition(config))
        return;
    try {
        TArvDbs own(config);
        OpenOwnTables(own);
        const TItemMarks taken = TCopiedItems::Read(own).Left().ItemsMet({});
        QStringList ids;
        for (const TArvRecord& head : own.ReadOrderRecords(true, GetCurrentUserName(), {})) {
            const TArvKey key = KeyOfStoredRow(own, BEST_H, head);
            if (taken.contains(MarkOf(key, ReadUserItem(own, UserItemKinds().back(), key))))
                ids += head.GetValue(BEST_H::B_SATZID);
        }
        NoteUsedElsewhere(own, ids);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

// Whoever starts each edition from its disc goes on there. Others may only look at one, and install it later.
bool FollowsDiscs(const TArvConfig& config)
{
    const QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    return config.CdStart && config.Read(keys::AwaitsListsOfOtherEdition) &&
           std::ranges::all_of(editions, &QString::isEmpty, &TEditionData::installationTime);
}

void FollowLogin(TArvConfig& config, const TEditionData& edition)
{
    const QString file = FindFileIgnoringCase(QFileInfo(edition.folder).path() + userFileName);
    if (file.isEmpty() || !CanBeParsed(file))
        return;
    TArvConfigXMLFast settingsFile(file);
    IArvConfigNat& settings = settingsFile;
    const QString former = settings.Read(keys::OwnerOfOrders), login = GetCurrentUserName();
    if (former.isEmpty() || former == login)
        return;
    for (const QString& folder : ListTablesIn(edition.folder))
        if (QFileInfo(UserFileIn(folder)).ownerId() == geteuid()) {
            const TTablesGuard takeBack(config);
            config.SetLocalDatabaseDir(folder);
            TArvDbs tables(config);
            OpenTables(tables);
            if (tables.FieldExists(BEST_H, BEST_H::B_USER))
                TOrderStore(tables, login).TakeListsOf(former);
        }
    settings.Write(keys::OwnerOfOrders, login);
}

}  // namespace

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

void FollowLoginInAllEditions(TArvConfig& config)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    editions += {ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()))};
    for (const TEditionData& edition : std::as_const(editions))
        try {
            FollowLogin(config, edition);
        } catch (const NqException& error) {  // the next start tries again
            LogFailure(error);
        }
}

void FollowEarlierEditions(TArvConfig& config, bool hasEarlierLists)
{
    if (GetInstallationTime(config).isEmpty() && !FollowsDiscs(config))
        return;
    const bool keepsLists = config.IsDatabaseLocal() && !LeavesNothing(config);
    if (!AwaitsListsOfOtherEdition(config)) {
        if (keepsLists) {
            TakeRowsWrittenInEarlierEditions(config);
            NoteListsOfLaterEdition(config);
        }
    } else if (!keepsLists || TakeListsOfOtherEditions(config, hasEarlierLists)) {
        config.DeleteKey(keys::AwaitsListsOfOtherEdition.key);
    }
}
