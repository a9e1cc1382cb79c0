#include "viewer/earlier_editions.h"

#include "configuration/away_data.h"
#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/config_file.h"
#include "configuration/edition_settings.h"
#include "configuration/editions.h"
#include "database/catalogue_edition.h"
#include "database/opened_installations.h"
#include "database/transfer/copied_items.h"
#include "database/transfer/table_conversion.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/moved_home.h"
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
#include "viewer/lists_on_server.h"
#include "viewer/own_tables.h"
#include "viewer/table_folders.h"
#include "viewer/tables_of_editions.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <algorithm>
#include <unistd.h>

namespace {

const QString cannotBeRead = "!!Notizen und Bestelllisten der vorigen Ausgabe können nicht gelesen werden.";
const QString folderIsGone =
    "!!Notizen und Bestelllisten der vorigen Ausgabe fehlen hier, denn ihr Ordner ist nicht mehr da. Wenn er "
    "im Papierkorb liegt, stellen Sie ihn bitte wieder her: Beim nächsten Start werden sie übernommen.";
const QString folderIsReplaced =
    "!!Notizen und Bestelllisten der vorigen Ausgabe fehlen hier, denn an der Stelle ihres Ordners liegt "
    "jetzt ein neuer. Wenn der alte im Papierkorb liegt, legen Sie ihn bitte unter einem anderen Namen neben "
    "den neuen: Beim nächsten Start werden sie übernommen.";
const QString takingOver = "!!Notizen und Bestelllisten werden übernommen.";

// As the settings note it
QString NameOfInstallation(const TArvConfig& config)
{
    return config.GetProjectFileName() + u'/' + GetInstallationTime(config);
}

QString StateOf(const QString& folder)
{
    return TimeText(QFileInfo(UserFileIn(folder)).lastModified()) + u' ' + folder;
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
        // Who can't write beside this catalogue has begun with those that were there by then.
        const bool looksBeside =
            !config.CdStart || (!hasEarlierLists && !GetInstallationTime(config).isEmpty());
        TOtherTables other = looksBeside ? FindTablesBeside(config) : TOtherTables();
        if (other.folder.isEmpty())
            other = FindTablesOfOtherEditions(config, !hasEarlierLists);
        if (!other.projectOnServer.isEmpty() && !ReadServer(config, other))
            return false;
        if (!hasEarlierLists && !other.canBeRead)
            return !AwaitsReadable(UserFileIn(other.folder), cannotBeRead);
        const QStringList waiting = ListTablesThatWait(config);
        if (!hasEarlierLists && other.folder.isEmpty())
            other.folder = waiting.value(0);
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
        for (const QString& folder : waiting)
            AddListsAndNotes(config, folder);
        if (!hasEarlierLists && config.Read(keys::AwaitsListsOfOtherEdition) &&
            config.Read(keys::PricesWereLoaded))
            TellLoadedPricesReplaced(config);  // they have stayed there
        if (!hasEarlierLists && config.CdStart)
            TellWhereTablesCameFrom(config, other.folder);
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

// Also when another installation has come into a new folder of the same name
bool HasLostFolder(const QString& project, const QString& time)
{
    const QString installation = QFileInfo(project).path();
    if (!QFileInfo::exists(installation))
        return !MayBeAway(installation);
    TArvConfig present;
    return SafeFileExists(project) && present.OpenProjectFile(project) && present.IsDatabaseLocal() &&
           GetInstallationTime(present) != time &&
           IsAsInstalled(installation, UserFileIn(TablesOf(installation)));
}

// Whoever throws the last edition away before he has opened this one may still find it in the wastebasket.
void TellTablesGone(TArvConfig& config)
{
    const QString noted = config.Read(keys::InstallationWithLists);
    const QString project = ToDiskPath(InPresentHome(noted.section(u'/', 0, -2)));
    const QString time = noted.section(u'/', -1);
    const QString installation = QFileInfo(project).path();
    if (project.isEmpty() || !WereTablesInPlace(installation) || !HasLostFolder(project, time) ||
        !FindRenamedFolder(installation, time).isEmpty())
        return;
    config.DeleteKey(keys::InstallationWithLists.key);  // he is told once
    TUserPrompts::Current().Tell(
        TranslateText(QFileInfo::exists(installation) ? folderIsReplaced : folderIsGone) + "\r\n\r\n" +
            installation,
        TPromptKind::Warning);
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
        // What was begun on a disc, or on another computer, has nothing of his own installations yet.
        const bool hasBegunElsewhere = config.CdStart && !TCopiedItems::Read(own).HasTakenFromUser();
        if (hasBegunElsewhere || AwaitsListsOfUser(own) ||
            IsAsInstalled(config, UserFileIn(config.GetLocalDatabaseDir())))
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
//
// Where he can't write beside the catalogue, he is told to go on here: his own installations are asked once.
//
// False when some couldn't be read.
bool TakeRowsWrittenInEarlierEditions(TArvConfig& config)
{
    const QString installation = NameOfInstallation(config);
    const QStringList seen = config.Read(keys::LookAtEarlierLists);
    const QStringList shared = config.Read(keys::SharedWithOwnLists);
    const bool takesOwnOnce = config.CdStart && !shared.contains(installation);
    QStringList present = {installation};
    QString origin;
    bool areAllRead = true;
    std::unique_ptr<TProgressPrompt> prompt;
    for (const QString& folder : ListTablesOfEarlierEditions(config, !config.CdStart || takesOwnOnce))
        try {
            present += StateOf(folder);
            if (seen.value(0) == installation && seen.contains(present.last()))
                continue;
            if (!prompt)
                prompt = TUserPrompts::Current().StartProgress(takingOver, false);
            if (AddRowsWrittenSince(config, folder, ShowIn(*prompt)) && origin.isEmpty())
                origin = folder;
        } catch (const NqException& error) {  // the next start tries again
            LogFailure(error);
            areAllRead = false;
        }
    prompt.reset();
    if (areAllRead && present != seen)
        config.Write(keys::LookAtEarlierLists, present);
    if (!takesOwnOnce)
        return areAllRead;
    if (areAllRead)
        config.Write(keys::SharedWithOwnLists, shared + QStringList{installation});
    TellWhereTablesCameFrom(config, origin);
    return areAllRead;
}

// Colleagues who share these tables may go over first, and take his lists along.
bool HasOpenedLaterEdition(const TArvConfig& config)
{
    const auto isLater = [time = TimeOfEdition(config)](const TEditionData& edition) {
        return edition.installationTime > time && !IsEditionRemoved(edition.folder);
    };
    return ListOpenedInstallations(config).size() > ListInstallationsBefore(config).size() + 1 ||
           std::ranges::any_of(
               ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier()),
               isLater);
}

TCopiedItems ReadOwnItems(TArvConfig& config)
{
    TArvDbs own(config);
    OpenTables(own);
    return TCopiedItems::Read(own);
}

// Those that haven't changed since they went elsewhere
void NoteLists(TArvConfig& config, const TItemMarks& marks,
               const std::function<void(TArvDbs& own, const QStringList& ids)>& note)
{
    if (marks.isEmpty())
        return;
    TArvDbs own(config);
    OpenOwnTables(own);
    QStringList ids;
    for (const TArvRecord& head : own.ReadOrderRecords(true, GetCurrentUserName(), {})) {
        const TArvKey key = KeyOfStoredRow(own, BEST_H, head);
        if (marks.contains(MarkOf(key, ReadUserItem(own, UserItemKinds().back(), key))))
            ids += head.GetValue(BEST_H::B_SATZID);
    }
    note(own, ids);
}

// This edition may have replaced one whose lists had gone to another, which is an earlier one now. False when
// that is gone: they may have been sent there. Older programs have noted that they went from a replaced
// edition to this one, in the same file.
bool KnowsWhereListsWent(TArvConfig& config, const TCopiedItems& here)
{
    QStringList copies = here.Left().Copies().keys();
    const auto removeTaken = [&copies](const TCopiedItems& items) {
        copies.removeIf([&](const QString& copy) { return items.Taken(UserItemKinds().back()).Has(copy); });
    };
    removeTaken(here);
    for (const QString& folder : ListTablesOfEarlierEditions(config))
        AskTables(config, folder, [&](TArvDbs& tables) {
            removeTaken(TCopiedItems::Read(tables));
            return true;
        });
    return copies.isEmpty();
}

// A server or a later edition has them as well.
void NoteListsElsewhere(TArvConfig& config, bool knowsEarlierEditions)
{
    try {
        const TCopiedItems items = ReadOwnItems(config);
        if (items.MayBeUsedOnServer())
            NoteLists(config, items.Marks(), NoteUsedElsewhere);
        if (HasOpenedLaterEdition(config))
            NoteLists(config, items.Left().ItemsMet({}), NoteTakenByLaterEdition);
        else if (knowsEarlierEditions && !config.Read(keys::OrdersInLaterEdition).isEmpty() &&
                 KnowsWhereListsWent(config, items))
            ForgetLaterEdition(config);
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

// Editions may share a folder; the user is asked once about the lists of a former name there.
void FollowLogin(TArvConfig& config, const TEditionData& edition, QSet<QString>& asked)
{
    const QString file = FindFileIgnoringCase(QFileInfo(edition.folder).path() + userFileName);
    if (file.isEmpty() || !CanBeParsed(file))
        return;
    TArvConfigXMLFast settingsFile(file);
    IArvConfigNat& settings = settingsFile;
    const QString former = settings.Read(keys::OwnerOfOrders), login = GetCurrentUserName();
    if (former.isEmpty() || former == login)
        return;
    // The settings don't know yet where this catalogue lies on the new computer.
    const QStringList folders = ListTablesIn(edition.folder) + QStringList{config.GetLocalDatabaseDir()};
    bool isDecided = true;
    for (const QString& folder : folders) {
        const QFileInfo stored(UserFileIn(folder));
        const QString question = former + u'\t' + stored.canonicalFilePath();
        if (stored.ownerId() != geteuid() || asked.contains(question))
            continue;
        asked += question;
        const TTablesGuard takeBack(config);
        config.SetLocalDatabaseDir(folder);
        TArvDbs tables(config);
        OpenTables(tables);
        if (tables.FieldExists(BEST_H, BEST_H::B_USER))
            isDecided &= TOrderStore(tables, login).TakeListsOf(former);
    }
    if (isDecided)
        settings.Write(keys::OwnerOfOrders, login);
}

}  // namespace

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

void FollowLoginInAllEditions(TArvConfig& config)
{
    QList<TEditionData> editions =
        ListDataOfOtherEditions(config.Storage().GetUserConfigDir(), config.GetCatalogIdentifier());
    editions += {ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()))};
    QSet<QString> asked;
    for (const TEditionData& edition : std::as_const(editions))
        try {
            FollowLogin(config, edition, asked);
        } catch (const NqException& error) {  // the next start tries again
            LogFailure(error);
        }
}

void NoteInstallationWithLists(TArvConfig& config)
{
    if (!GetInstallationTime(config).isEmpty())
        AwaitsListsOfOtherEdition(config);
}

void FollowEarlierEditions(TArvConfig& config, bool hasEarlierLists)
{
    if (GetInstallationTime(config).isEmpty() && !FollowsDiscs(config))
        return;
    const bool keepsLists = config.IsDatabaseLocal() && !LeavesNothing(config);
    if (AwaitsListsOfOtherEdition(config)) {
        if (keepsLists && !TakeListsOfOtherEditions(config, hasEarlierLists))
            return;
        config.DeleteKey(keys::AwaitsListsOfOtherEdition.key);
        if (keepsLists)
            TellTablesGone(config);
    }
    if (!keepsLists || GetInstallationTime(config).isEmpty())
        return;
    NoteListsElsewhere(config, TakeRowsWrittenInEarlierEditions(config));
}

void SendListsOfEarlierEditions(TArvDbs& server)
{
    TArvConfig& config = server.GetConfig();
    if (config.IsDatabaseLocal() || GetInstallationTime(config).isEmpty())
        return;
    const QString installation = NameOfInstallation(config);
    const QStringList seen = config.Read(keys::LookAtEarlierLists);
    QStringList present = {installation};
    std::unique_ptr<TProgressPrompt> prompt;
    for (const QString& folder : ListTablesOfEarlierEditions(config)) {
        if (HaveMovedToServer(folder))
            break;  // and with them what was written before
        if (seen.value(0) != installation || !seen.contains(StateOf(folder))) {
            if (!prompt)
                prompt = TUserPrompts::Current().StartProgress(takingOver, false);
            SendEarlierTables(server, folder, present.size() == 1, ShowIn(*prompt));
        }
        present += StateOf(folder);  // it has got its receipt
    }
    if (present != seen)
        config.Write(keys::LookAtEarlierLists, present);
}
