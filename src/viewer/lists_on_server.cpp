/*
 * Carries the user's notes and order lists between his user file on the disk and the database on
 * the server. Two settings steer it: SentTables holds the identity of the server's tables, a blank
 * and the time of the file when it was sent, and SentFrom the project that sent it. SendOwnTables
 * writes both, and the functions that ask whether lists have gone to the server compare them with
 * the file as it is now. So a file written since counts as not sent. Messages to the user come
 * from here, too.
 */
#include "viewer/lists_on_server.h"

#include "configuration/config.h"
#include "database/notes.h"
#include "database/transfer/edition_rows.h"
#include "database/transfer/user_computers.h"
#include "database/transfer/user_file.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "foundation/system/user_prompts.h"
#include "orders/lists_elsewhere.h"
#include "orders/order_store.h"
#include "sql/block_reader.h"
#include "sql/stored_login.h"
#include "viewer/own_tables.h"
#include "viewer/table_folders.h"
#include "viewer/viewer_keys.h"

#include <algorithm>
#include <functional>

namespace {

// Measures the attachments stored in the first database against the largest blob that the second
// one takes. When none is too large, the description is empty and the user sees nothing.
void TellOfLargeAttachments(TArvDbs& own, TArvDbs& server)
{
    const qint64 largest = server.GetDataBase().GetMaxBlobSize();
    if (const QString text = DescribeLargeAttachments(ListStoredAttachments(own), largest); !text.isEmpty())
        TUserPrompts::Current().Tell(text, TPromptKind::Warning);
}

QString DateOf(const QString& userFile)
{
    // The text is compared as a whole later, so it is in UTC: a change of time zone or summer time
    // must not make an unchanged file look new. Milliseconds tell apart two writes within a
    // second.
    return QFileInfo(userFile).lastModified().toUTC().toString(Qt::ISODateWithMs);
}

// Lists that only a backup still had may have been ordered since: new parts mustn't go into them.
void KeepCurrentList(TOrderStore& lists, const QString& current)
{
    // A known current list becomes current again. Without one, a new list is begun if there are
    // lists at all; a user who has none gets none.
    if (!current.isEmpty())
        lists.NoteCurrent(current);
    else if (!lists.ReadHeads().isEmpty())
        lists.NoteCurrent(lists.Insert(lists.MakeNew()));
}

// The lists in that folder have been sent, and haven't changed since.
bool HaveGoneToServer(const TArvConfig& config, const QString& folder)
{
    // Compares just the end of the setting, since the identity in front of it can't be known
    // without a connection. With "S T" stored, a file of time T matches, whichever server S was.
    return !config.Read(keys::SentFrom).isEmpty() &&
           config.Read(keys::SentTables).endsWith(u' ' + DateOf(UserFileIn(folder)));
}

}  // namespace

std::unique_ptr<QTemporaryDir> CopyTablesOfServer(TArvConfig& next, const QString& projectOfEarlier)
{
    TArvConfig earlier;
    earlier.OpenProjectFile(projectOfEarlier);
    TArvDbs server(earlier);
    const std::optional<TLogin> login = ReadLoginInfo(earlier, earlier.GetDatabaseType());
    if (!server.GetDataBase().Connect(login.value_or(TLogin()), !login))
        throw NqException("!!Die Datenbank kann nicht geöffnet werden.");

    // The caller owns the folder: it is deleted from the disk, with the copy in it, as soon as the
    // returned pointer goes.
    auto folder = std::make_unique<QTemporaryDir>(GetWritableTempDir() + "/tables");
    if (!folder->isValid())
        throw NqException(folder->errorString());
    CopyUserTables(next.GetLocalDatabaseDir(), folder->path());
    const TTablesGuard takeBack(next);
    next.SetLocalDatabaseDir(folder->path());
    // The copied file brings its own lists and notes along. They go first, so that what the copy
    // holds afterwards is what the server had.
    DropListsAndNotes(next);
    TArvDbs copy(next);
    OpenOwnTables(copy);
    copy.ImportMode = true;  // rows keep their time stamps
    copy.ReplaceRecordsWithBlobs(NOTIZ, server.ReadRecordsWithBlobs(NOTIZ, {}));
    // Notes are taken over from everybody, but lists and their rows by user name, as other users'
    // lists may lie in the same tables.
    for (const QString& table : {BEST_H, BESTELL})
        copy.ReplaceRecordsWithBlobs(
            table, server.ReadRecordsWithBlobs(table, {{BEST_H::B_USER, GetCurrentUserName()}}));
    // Stands after the copying, so that an error while reading leaves the server without a note
    // that the tables have left.
    NoteLeaving(server);
    // The server knows them again by these, should the next edition move there.
    TCopiedItems::OfServer(server, copy).Write(copy);
    return folder;
}

bool AreFromBeforeServer(const TArvConfig& config, const QString& folder)
{
    // The same project has sent them, so it was on a server itself. WereListsUsedOnServer asks for
    // the opposite, a different project, with a local database.
    return config.Read(keys::SentFrom) == config.GetProjectFileName() && HaveGoneToServer(config, folder);
}

void AddWaitingTables(TArvDbs& server, const QString& fromFolder)
{
    UseUserFile(fromFolder, server, [&](TArvDbs& added) {
        try {
            SendWaitingRows(added, server);
        } catch (const NqException&) {  // all of them go on waiting
            // The user hears of attachments that are too large before the caller gets the error,
            // which is passed on unchanged.
            TellOfLargeAttachments(added, server);
            throw;
        }
    });
}

void SendEarlierTables(TArvDbs& server, const QString& folder, bool areLast,
                       const TTableProgressEvent& onProgress)
{
    UseUserFile(folder, server, [&](TArvDbs& own) {
        TTablesOfOther tables(own.GetConfig(), folder);
        TArvDbs& earlier = tables.Dbs();
        if (!NamesAssembliesOf(server, earlier))
            return;
        if (SendRowsOfEarlierEdition(earlier, server, areLast, onProgress).hasLeftOut)
            TellOfLargeAttachments(earlier, server);
        // Reached after the rows have been sent. An error, or an edition whose assemblies don't
        // match, leaves no receipts behind.
        tables.KeepReceipts();
    });
}

bool WereListsUsedOnServer(const TArvConfig& config)
{
    return config.IsDatabaseLocal() && config.Read(keys::SentFrom) != config.GetProjectFileName() &&
           HaveGoneToServer(config, config.GetLocalDatabaseDir());
}

void BeginListBesideThoseOnServer(TArvDbs& own)
{
    TOrderStore lists(own, GetCurrentUserName());
    QStringList ids;
    for (const TOrderList& list : lists.ReadHeads())
        ids += list.id;
    NoteUsedElsewhere(own, ids);
    // No current list is passed on purpose: if there are lists, this begins a new one, and new
    // parts don't mix with rows that may have been sent already.
    KeepCurrentList(lists, {});
    // Not before: an error above lets the next start try again.
    own.GetConfig().DeleteKey(keys::SentFrom.key);
    if (!ids.isEmpty())
        TUserPrompts::Current().Tell(
            "!!Ihre Bestelllisten liegen auf dem Server. Hier sind sie so, wie sie dorthin gingen: Was "
            "seitdem gesendet wurde, steht noch offen da. Neue Teile kommen deshalb in eine neue Liste.",
            TPromptKind::Information);
}

void SendOwnTables(TArvDbs& server)
{
    TArvConfig& config = server.GetConfig();
    const QString folder = OwnTablesFolder(config);
    const QFileInfo file(UserFileIn(folder));
    if (config.IsDatabaseLocal() || !file.exists())
        return;
    const QString origin = IdentifyUserTables(server);
    // Worked out anew at each call, because using the file may change its time; what gets stored
    // is the time after sending. Example: server A got the file at T, so "A T" is stored. After a
    // move to B the state is "B T", which differs, but the project and the time T still match, and
    // nothing is sent twice.
    const auto state = [&] { return origin + u' ' + DateOf(file.filePath()); };
    // The next server has got them from the last one, or is a new beginning.
    if (config.Read(keys::SentTables) != state() && !AreFromBeforeServer(config, folder)) {
        const TFileLock lock(folder, std::chrono::minutes(2));  // another viewer may start at the same time
        TOrderStore lists(server, GetCurrentUserName());
        // Read before the rows arrive, so that the user's choice from before can be restored if
        // they turn out to come from a backup.
        const QString current = lists.ReadCurrent();
        TArrival arrival;
        UseUserFile(folder, server, [&](TArvDbs& own) {
            arrival = SendUserRows(own, server, TFileOf::User);
            if (arrival.hasLeftOut)
                TellOfLargeAttachments(own, server);
        });
        if (!arrival.hasLeftOut)  // else the next start tries again
            config.Write(keys::SentTables, state());
        if (arrival.isFromBackup)
            KeepCurrentList(lists, current);
        else
            lists.FollowNumbers(arrival.listNumbers);
    }
    // Must follow the check above, which needs the earlier value. It is written even if nothing
    // had to be sent, but not after an error.
    config.Write(keys::SentFrom, config.GetProjectFileName());
}

// What the catalogue has brought is there again, and nobody misses an empty list.
static bool LacksItemsOf(TArvDbs& own, TArvDbs& server)
{
    // The first table of a kind holds the heads, the last one the entries. An item without entries
    // is passed over; any other counts as lacking if its checksum on the server differs, so a
    // changed item counts like a missing one. The search ends at the first hit.
    return std::ranges::any_of(UserItemKinds(), [&](const TUserItemKind& kind) {
        const QString& table = kind.tables.first();
        return std::ranges::any_of(own.ReadAllRecords(table), [&](const TArvRecord& head) {
            const TArvKey key = KeyOfStoredRow(own, table, head);
            const TUserItem item = ReadUserItem(own, kind, key);
            return item.at(kind.tables.last()).Count() > 0 &&
                   ChecksumOf(ReadUserItem(server, kind, key)) != ChecksumOf(item);
        });
    });
}

// Asks until the user decides, and never while the file is locked.
static void OfferTablesToNewDatabase(TArvDbs& server, const QString& folder)
{
    TArvConfig& config = server.GetConfig();
    const QString database = IdentifyUserTables(server);
    if (config.Read(keys::DatabaseWithoutTables) == database)
        return;
    bool lacksItems = false;
    UseUserFile(folder, server, [&](TArvDbs& own) { lacksItems = LacksItemsOf(own, server); });
    const TPromptButton answer =
        lacksItems
            ? TUserPrompts::Current().Ask(
                  "!!Die Datenbank auf dem Server ist neu. Ihr fehlen Notizen und Bestelllisten, die von "
                  "diesem Computer gekommen waren. Listen, die inzwischen gesendet wurden, stünden dort "
                  "wieder offen. Möchten Sie die Notizen und Listen wieder dorthin bringen?",
                  TPromptKind::Confirmation, PromptYes | PromptNo | PromptCancel, PromptYes)
            : PromptNo;
    // No is remembered for this database, and so is the case that nothing is lacking, where no
    // question is asked. Cancel isn't, so the question comes again.
    if (answer == PromptNo)
        config.Write(keys::DatabaseWithoutTables, database);
    if (answer != PromptYes)
        return;
    const TFileLock lock(folder, std::chrono::minutes(2));
    UseUserFile(folder, server, [&](TArvDbs& own) {
        if (!TCopiedItems::Read(own).AreKnownTo(server))  // else another viewer was quicker
            SendRowsAgain(own, server, TFileOf::Installation);
    });
}

void SendForgottenTables(TArvDbs& server)
{
    const TArvConfig& config = server.GetConfig();
    if (config.IsDatabaseLocal())
        return;
    const QString installed = TablesOf(QFileInfo(ToDiskPath(config.GetProjectFileName())).path());
    bool wasForgetful = false, isNew = false;
    const auto send = [&](const QString& folder, TFileOf owner) {
        // Passes over a folder without a user file, or one that can't be used where it is.
        if (!SafeFileExists(UserFileIn(folder)) || !CanUseInPlace(folder))
            return;
        const TFileLock lock(folder, std::chrono::minutes(2));
        UseUserFile(folder, server, [&](TArvDbs& own) {
            const TServerState state = SendForgottenRows(own, server, owner);
            // Collected over both folders, so that the user gets one message at most.
            wasForgetful |= state == TServerState::FromBackup;
            isNew |= state == TServerState::OtherDatabase && owner == TFileOf::Installation;
        });
    };
    send(installed, TFileOf::Installation);
    send(OwnTablesFolder(config), TFileOf::User);
    if (wasForgetful)
        TUserPrompts::Current().Tell(
            "!!Der Server hat einen älteren Stand als bisher, wohl aus einer Sicherung. Notizen und "
            "Bestelllisten, die von diesem Computer gekommen waren, sind jetzt wieder dort. Was inzwischen "
            "gesendet wurde, kann noch offen dastehen.",
            TPromptKind::Information);
    // The lock taken while sending has been released by now. The offer locks the same folder
    // again.
    if (isNew)
        OfferTablesToNewDatabase(server, installed);
}

void FollowMovedLists(TArvDbs& server)
{
    TArvConfig& config = server.GetConfig();
    const QString installation = config.Read(keys::InstallationTime);
    if (config.IsDatabaseLocal() || config.Read(keys::FollowedInstallation) == installation)
        return;
    const QString user = GetCurrentUserName();
    QHash<QString, QString> numbers;
    // An entry is user, old number and new number, separated by tabs: for the current user, "3"
    // and "7" behind his name make list 3 be followed as 7. Entries of other users are skipped,
    // and of two for the same old number the later one counts.
    for (const QString& list : config.Read(keys::MovedOrderLists))
        if (list.section(u'\t', 0, 0) == user)
            numbers[list.section(u'\t', 1, 1)] = list.section(u'\t', 2);
    TOrderStore(server, user).FollowNumbers(numbers);
    // Noted last: if following fails, the next start repeats it. Once noted, it isn't done again
    // until the installation time changes.
    config.Write(keys::FollowedInstallation, installation);
}
