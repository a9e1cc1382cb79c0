#include "viewer/own_tables.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "database/catalogue_edition.h"
#include "database/installed_tables.h"
#include "database/last_prices.h"
#include "database/position_notes.h"
#include "database/price_marks.h"
#include "database/transfer/edition_rows.h"
#include "database/transfer/sent_rows.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/user_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/user_name.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "orders/order_store.h"
#include "sql/block_reader.h"
#include "updates/update_database.h"
#include "updates/update_folder.h"
#include "viewer/lists_on_server.h"
#include "viewer/viewer_keys.h"
#include "viewer/waiting_tables.h"

#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <algorithm>
#include <functional>
#include <unistd.h>

namespace {

const QStringList listsAndNotes = {BEST_H, BESTELL, NOTIZ};

// The file that has the user's prices; their mark lies beside it.
QString PriceFile(const TArvConfig& config)
{
    const QString separate = config.GetPriceFile();
    return separate.isEmpty() ? UserFileIn(config.GetLocalDatabaseDir()) : ToDiskPath(separate);
}

QString PriceMarkIn(const QString& folder) { return ToDiskPath(folder + "/PREISE.mark"); }

QString PriceMarkFile(const TArvConfig& config) { return PriceMarkIn(QFileInfo(PriceFile(config)).path()); }

QString TextOfRow(const TArvDbsQuery& rows)
{
    QString text;
    for (int column = 0; column < rows.Columns().size(); ++column)
        text += rows.ReadQueryFieldByIndex(column) + u'\t';
    return text;
}

int NumberOfPrices(const QByteArray& fingerprint) { return fingerprint.left(7).toInt(nullptr, 16) + 1; }

void CopyPrices(TArvDbs& from, TArvDbs& to)
{
    to.CopyTableFrom(from, PREISE);
    for (const TPriceMark mark : {TPriceMark::Catalogue, TPriceMark::Update})
        WritePriceMark(to, mark, ReadPriceMark(from, mark));
}

// Somebody has changed prices for all who share the installation, and the user has installed others for
// himself. Of each price, the later one counts. One that was loaded for all may have been taken back since.
void TakeNewerPrices(TArvDbs& shipped, TArvDbs& own)
{
    const QStringList keyFields = own.GetConfig().GetDataBaseDescription()->GetPrimaryKeyFields(PREISE);
    const auto keyOf = [&](const TArvRecord& price) {
        QStringList key;
        for (const QString& field : keyFields)
            key += price.GetValue(field);
        return key;
    };
    QHash<QStringList, QString> ownStamps;
    for (TArvDbsQuery rows = own.OpenTable(PREISE); !rows.Eof(); rows.Next()) {
        const TArvRecord price = rows.ReadQueryRecord();
        ownStamps[keyOf(price)] = price.GetValue(PREISE::T_STAMP);
    }
    const QSet<QString> ofAll =
        FindStampsOfCommonLoads(own, QSet<QString>(ownStamps.cbegin(), ownStamps.cend()));
    const TPriceSources sources(own);
    const auto isLater = [&](const QString& stamp, const QString& ownStamp) {
        return ownStamp < stamp && sources.Of(stamp) != TPriceSource::Catalogue;
    };
    TArvRecords newer;
    for (TArvDbsQuery rows = shipped.OpenTable(PREISE); !rows.Eof(); rows.Next()) {
        const TArvRecord price = rows.ReadQueryRecord();
        const auto stamp = ownStamps.constFind(keyOf(price));
        if (stamp == ownStamps.cend() || isLater(price.GetValue(PREISE::T_STAMP), *stamp) ||
            ofAll.contains(*stamp))
            newer.Add(price);
    }
    const QScopedValueRollback keepStamps(own.ImportMode, true);
    TArvTransaction transaction(own);
    own.ReplaceRecordsWithBlobs(PREISE, newer);
    transaction.Commit();
}

// Whether the user has installed or loaded some over the catalogue that is there. One that has come since
// replaces them.
bool HasOwnPrices(TArvConfig& config, TArvDbs& own, int numberOfCatalogue)
{
    return numberOfCatalogue != 0 && own.FieldExists(PREISE, PREISE::T_STAMP) &&
           NumberOfPrices(FingerprintOfPrices(own)) != numberOfCatalogue &&
           HasCatalogueOfUpdates(config, own);
}

// An edition begins with the prices that it has shared so far: a catalogue without any gets them by import.
void MakePriceFile(TArvConfig& config, const QString& priceFile, const QString& dateOfShared)
{
    TArvDbs shared(config);
    OpenTables(shared);
    config.SetPriceFile(priceFile);
    config.Write(keys::DateOfPrices, dateOfShared);
    if (!shared.TableExists(PREISE))
        return;
    TArvDbs separate(config);
    OpenTables(separate);
    CopyPrices(shared, separate);
}

// The user may have gone to the server by another installation since the shipped tables were copied there.
// Then his own are the newer ones, and only get what they lack. Returns the new numbers of his lists.
QHash<QString, QString> TakeCopyOfServer(TArvDbs& shipped, const TCopiedItems& copied, TArvDbs& own,
                                         TCopiedItems sent)
{
    if (sent.AreFromServer() && sent.HasStateOf(copied))
        return {};
    if (!copied.IsNewerThan(sent)) {
        sent.AddFrom(copied, AddRowsOfServer(shipped, own));
        sent.Write(own);
        return {};
    }
    if (sent.Origin() == copied.Origin())
        DeleteRowsGoneFrom(shipped, own, sent);
    const TSeenItems taken = TakeRowsOfServer(shipped, own, sent);
    copied.TakenBy(sent, taken.items).Write(own);
    return taken.listNumbers;
}

void EmptyListsAndNotes(TArvDbs& own)
{
    TArvTransaction transaction(own);
    for (const QString& table : listsAndNotes)
        if (own.TableExists(table))
            own.EmptyTable(table);
    TCopiedItems().Write(own);  // else these rows would count as deleted by the user
    transaction.Commit();
}

// Others may have written beside an installed catalogue, such as the administrator. On a disc, all is the
// maker's.
bool BelongsToOthers(const TArvConfig& config, const QString& catalogueFolder)
{
    return !GetInstallationTime(config).isEmpty() && !WereTablesInPlace(config) &&
           QFileInfo(UserFileIn(catalogueFolder)).ownerId() != geteuid();
}

// A note of the maker's that somebody has corrected there is still needed. An order list that somebody has
// gone on with is his order. Marks of what is gone would tell a server that this user has deleted it.
void KeepOnlyInstalledItems(TArvDbs& copy)
{
    TCopiedItems installed = TCopiedItems::Read(copy);
    if (installed.Origin().isEmpty())  // older installers haven't marked theirs
        return;
    const auto isInstalled = [&](const TUserItemKind& kind, const TArvKey& key) {
        return kind.tables.first() == NOTIZ ? installed.Has(key)
                                            : installed.HasSame(key, ReadUserItem(copy, kind, key));
    };
    TArvTransaction transaction(copy);
    for (const TUserItemKind& kind : UserItemKinds())
        for (const TArvRecord& head : copy.ReadAllRecords(kind.tables.first())) {
            const TArvKey key = KeyOfStoredRow(copy, kind.tables.first(), head);
            if (!isInstalled(kind, key))
                for (const QString& table : kind.tables)
                    copy.DeleteRecords(table, key);
        }
    installed.Forget(installed.MarksOfMissing(TCopiedItems(installed.Origin(), copy)));
    installed.Write(copy);
    transaction.Commit();
}

void MarkInstalledItems(TArvDbs& copy, const QString& catalogueFolder)
{
    if (BelongsToOthers(copy.GetConfig(), catalogueFolder))
        KeepOnlyInstalledItems(copy);
    TCopiedItems::OfInstalled(copy).Write(copy);
}

QHash<QString, QString> TakeListsAndNotes(TArvDbs& shipped, const QString& catalogueFolder, TArvDbs& own,
                                          bool areOutdated)
{
    const TCopiedItems sent = TCopiedItems::Read(own);
    const TCopiedItems copied = TCopiedItems::Read(shipped);
    if (copied.AreFromServer() &&
        (sent.Origin() == copied.Origin() || (!areOutdated && HasListsOrNotes(own))))
        return TakeCopyOfServer(shipped, copied, own, sent);
    if (areOutdated)
        EmptyListsAndNotes(own);
    if (HasListsOrNotes(own))
        return {};
    for (const QString& table : listsAndNotes)
        if (shipped.TableExists(table))
            own.CopyTableFrom(shipped, table);
    copied.Write(own);
    MarkInstalledItems(own, catalogueFolder);
    return {};
}

void AddTables(TArvConfig& config, const QString& fromFolder,
               const std::function<void(TArvDbs& added, TArvDbs& own)>& add)
{
    TArvDbs own(config);
    OpenOwnTables(own);
    TTablesOfOther added(config, fromFolder);
    for (const QString& table : listsAndNotes)
        MakeRoomForRowsOf(added.Dbs(), own, table);
    add(added.Dbs(), own);
    added.KeepReceipts();
}

QString InstallationOf(const TArvConfig& config)
{
    return QFileInfo(ToDiskPath(config.GetProjectFileName())).path();
}

QString UninstallLogIn(const QString& installation) { return installation + "/Uninstall.log"; }

}  // namespace

QString OwnTablesFolder(const TArvConfig& config)
{
    return ToDiskPath(ExcludeTrailingSlash(config.GetUserDataDir()) + "/ARV1");
}

QString UserFileIn(const QString& folder) { return ToDiskPath(folder + u'/' + userTablesFileName); }

bool WereTablesInstalled(const TArvConfig& config)
{
    const QString log = UninstallLogIn(InstallationOf(config));
    return SafeFileExists(log) && HasInstalledTables(TArvConfigXML(log));
}

bool IsAsInstalled(const TArvConfig& config, const QString& userFile)
{
    return IsAsInstalled(InstallationOf(config), userFile);
}

bool IsAsInstalled(const QString& installation, const QString& userFile)
{
    const QString log = UninstallLogIn(installation);
    return SafeFileExists(log) && AreTablesAsInstalled(TArvConfigXML(log), userFile);
}

// With their journals, which belong to them, and with what is known of the prices.
void CopyUserTables(const QString& fromFolder, const QString& localFolder)
{
    const TFoundFiles found =
        SearchFiles(fromFolder, userTablesFileName + u'*', TSearchMode::RelativePathsInFolder);
    if (!found.unreadableFolders.isEmpty())
        throw NqException(WideFormat(TranslateText("!!Datei %s kann nicht gelesen werden"), {fromFolder}));
    for (const QString& name : found.files) {
        const QString copy = localFolder + u'/' + name;
        CopyFileIfChanged(fromFolder + u'/' + name, copy);
        QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    }
    if (const QString mark = PriceMarkIn(fromFolder); SafeFileExists(mark))
        CopyFileIfChanged(mark, PriceMarkIn(localFolder));
}

void MarkCopiedItems(TArvConfig& config, const QString& catalogueFolder, const QString& earlier)
{
    if (!config.IsDatabaseLocal() || !SafeFileExists(UserFileIn(config.GetLocalDatabaseDir())))
        return;
    if (earlier.isEmpty()) {
        TArvDbs copy(config);
        OpenTables(copy);
        MarkInstalledItems(copy, catalogueFolder);
        WritePriceMark(copy, TPriceMark::Update, 0);  // the user himself has installed none there
        return;
    }
    try {
        AddTables(config, earlier, NoteCopyOfEarlierEdition);
    } catch (const NqException& error) {  // lists may come twice where both editions meet, but none is lost
        LogFailure(error);
    }
}

void DropListsAndNotes(TArvConfig& config)
{
    TArvDbs own(config);
    OpenTables(own);
    EmptyListsAndNotes(own);
}

// Of two that have the same number, the new one gets another.
void AddListsAndNotes(TArvConfig& config, const QString& fromFolder, const TTableProgressEvent& onProgress)
{
    AddTables(config, fromFolder,
              [&](TArvDbs& added, TArvDbs& own) { TakeRowsOfEarlierEdition(added, own, onProgress); });
}

bool AddRowsWrittenSince(TArvConfig& config, const QString& fromFolder, const TTableProgressEvent& onProgress)
{
    bool areNew = false;
    AddTables(config, fromFolder,
              [&](TArvDbs& added, TArvDbs& own) { areNew = TakeRowsWrittenSince(added, own, onProgress); });
    return areNew;
}

void AddWrittenRows(TArvConfig& config, const QString& fromFolder)
{
    AddTables(config, fromFolder,
              [](TArvDbs& added, TArvDbs& own) { SendUserRows(added, own, TCopiedItems::Read(added)); });
}

void AddWaitingTables(TArvConfig& config, const QString& fromFolder)
{
    AddTables(config, fromFolder, [](TArvDbs& added, TArvDbs& own) {
        SendWaitingRows(added, own);
        if (own.GetConfig().GetPriceFile().isEmpty() && HasImportedPrices(added))
            CopyPrices(added, own);
    });
}

void ChooseOwnTables(TArvConfig& config, const QString& localFolder)
{
    config.SetLocalDatabaseDir(localFolder);
    const QString dateOfShared = config.Read(keys::DateOfPrices);
    ChooseUpdateFolder(config);
    const QString folder = config.GetUpdateDir();
    if (ToDiskPath(folder) == ToDiskPath(config.GetUserDataDir()))
        return;
    const QString priceFile = folder + "/PREISE.adt";
    if (QFileInfo(ToDiskPath(priceFile)).size() > 0)
        config.SetPriceFile(priceFile);
    else
        MakePriceFile(config, priceFile, dateOfShared);
}

void OpenTables(TArvDbs& database)
{
    database.CreateDriver(database.GetConfig().GetDatabaseType());
    database.GetDataBase().Connect({}, false);
}

void OpenOwnTables(TArvDbs& database)
{
    OpenTables(database);
    for (const QString& table : listsAndNotes)
        if (!ConvertTable(database, table, false))
            throw NqException(
                WideFormat(TranslateText("!!Die Datenbank %s kann nicht geöffnet werden."), {table}));
}

TTablesOfOther::TTablesOfOther(TArvConfig& config, const QString& folder) : m_takeBack(config), m_dbs(config)
{
    config.SetLocalDatabaseDir(folder);
    OpenTables(m_dbs);
    const auto description = config.GetDataBaseDescription();
    if (std::ranges::none_of(listsAndNotes, [&](const QString& table) {
            return description->HasTable(table) && !TableMatchesDescription(m_dbs, table);
        }))
        return;
    m_copy = std::make_unique<QTemporaryDir>(GetWritableTempDir() + "/tables");
    CopyUserTables(folder, m_copy->path());
    config.SetLocalDatabaseDir(m_copy->path());
    m_converted = std::make_unique<TArvDbs>(config);
    OpenOwnTables(*m_converted);
}

void TTablesOfOther::KeepReceipts()
{
    try {
        if (m_converted)
            TCopiedItems::Read(*m_converted).Write(m_dbs);
    } catch (const NqException& error) {  // the user may not write there any more
        LogFailure(error);
    }
}

bool HasListsOrNotes(TArvDbs& database)
{
    return std::ranges::any_of(listsAndNotes, [&](const QString& table) {
        return database.TableExists(table) && !database.IsTableEmpty(table);
    });
}

bool AwaitsListsOfUser(TArvDbs& database)
{
    const TCopiedItems items = TCopiedItems::Read(database);
    if (!items.HasTakenFromUser())
        return !HasListsOrNotes(database) || !HasChanged(database);
    return !database.GetConfig().CdStart && !items.HasUserOfThisComputer();
}

QSet<QString> ReadListsAndNotes(TArvDbs& database)
{
    QSet<QString> found;
    for (const QString& table : listsAndNotes)
        if (database.TableExists(table))
            for (TArvDbsQuery rows = database.OpenTable(table); !rows.Eof(); rows.Next())
                found += table + TextOfRow(rows);
    return found;
}

bool HaveGoneToServer(TArvDbs& tables) { return TCopiedItems::Read(tables).HaveGoneToServer(); }

bool HasChanged(TArvDbs& copy)
{
    const TCopiedItems copied = TCopiedItems::Read(copy);
    return copied.AreFromServer() || !copied.HaveAllOf(copy);
}

bool NamesAssembliesOf(TArvDbs& catalogue, TArvDbs& lists)
{
    if (!lists.TableExists(BESTELL))
        return true;
    QSet<QString> assemblies;
    for (TArvDbsQuery rows = lists.OpenTable(BESTELL); !rows.Eof(); rows.Next())
        assemblies += rows.ReadQueryField(BESTELL::B_KVARI);
    assemblies -= QString();
    return assemblies.isEmpty() || std::ranges::any_of(assemblies, [&](const QString& number) {
               return catalogue.RecordExists(KATALOG, {{KATALOG::K_VARI, number}});
           });
}

bool HasImportedPrices(TArvDbs& own)
{
    const QString mark = PriceMarkFile(own.GetConfig());
    return SafeFileExists(mark) && TSourceFile(mark).readAll() != FingerprintOfPrices(own);
}

void RememberPartsOfNotes(TArvDbs& dbs)
{
    const TArvConfig& config = dbs.GetConfig();
    const TArvRecords notes = ReadNotesWithoutPart(dbs);
    // Who only looks leaves nothing behind.
    if (notes.Count() > 0 &&
        !(config.IsDatabaseLocal() && IsAsInstalled(config, UserFileIn(config.GetLocalDatabaseDir()))))
        RememberParts(dbs, notes);
}

// Prices share their file with the notes, so its date says little about them. A mark beside the user's copy
// has the date of the catalogue's file as it was last seen, and the fingerprint of its prices: those that the
// user has imported stay until the catalogue, or another edition in its place, really brings others.
//
// Lists and notes come along when the user has none here: he may have written them in the catalogue's file
// while he was allowed to. When the catalogue was on a server meanwhile, the file has what he wrote there.
void RefreshTables(TArvConfig& config, const QString& catalogueFolder, bool isNewCopy)
{
    const QFileInfo mark(PriceMarkFile(config));
    const QByteArray marked = mark.exists() ? TSourceFile(mark.filePath()).readAll() : QByteArray();
    const int number = ReadPriceMarkOfFile(PriceFile(config), TPriceMark::Catalogue);
    const QDateTime date = QFileInfo(UserFileIn(catalogueFolder)).lastModified();
    // An edition that is installed later may be older, and some file systems count in steps of two seconds.
    const int step = mark.lastModified().time().msec() == 0 ? 2000 : 1;
    const bool isSameFile = mark.exists() && std::abs(date.msecsTo(mark.lastModified())) <= step;
    const bool areOutdated = !isNewCopy && AreFromBeforeServer(config, config.GetLocalDatabaseDir());
    if (!date.isValid() || (isSameFile && number == NumberOfPrices(marked) && !areOutdated))
        return;
    const QString localFolder = config.GetLocalDatabaseDir();
    if (areOutdated)  // the server may be gone
        CopyUserTables(localFolder, localFolder + "/Backup/BEST_H" +
                                        QDateTime::currentDateTime().toString("_yyyyMMdd_HHmmss_zzz"));
    const QString separatePrices = config.GetPriceFile();
    const TTablesGuard backToLocal(config);
    TArvDbs local(config);
    OpenTables(local);
    config.SetLocalDatabaseDir(catalogueFolder);
    TArvDbs shipped(config);
    OpenTables(shipped);
    const QByteArray fingerprint = FingerprintOfPrices(shipped);
    const bool isKnown =
        number == 0 ? mark.exists() && marked == fingerprint : number == NumberOfPrices(fingerprint);
    const bool areCopied = isNewCopy && separatePrices.isEmpty();
    const bool isToTake = !areCopied && !isKnown && !fingerprint.isEmpty();
    if (isNewCopy || isToTake)
        config.Write(keys::OwnPricesWereReplaced, true);
    if (isToTake && HasOwnPrices(config, local, number)) {
        TakeNewerPrices(shipped, local);
    } else if (isToTake) {
        local.CopyTableFrom(shipped, PREISE);
        WritePriceMark(local, TPriceMark::Update, 0);
    }
    if (!isNewCopy) {
        const QHash<QString, QString> newNumbers =
            TakeListsAndNotes(shipped, catalogueFolder, local, areOutdated);
        config.SetLocalDatabaseDir(localFolder);
        TOrderStore(local, GetCurrentUserName()).FollowNumbers(newNumbers);
    }
    WritePriceMark(local, TPriceMark::Catalogue, NumberOfPrices(fingerprint));
    TTargetFile newMark(mark.filePath());
    newMark.Write(fingerprint);
    newMark.SetFileDate(date);
    newMark.Commit();
}
