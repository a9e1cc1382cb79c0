/*
 * Carries the user's notes, orders and prices over an installation in three stages that must come
 * in this order. BackupUserTables exports the old tables as XML into a work folder,
 * RestoreUserTables imports them into a new file in that folder, and ReplaceUserFile renames it
 * over the old one. The first stage leaves old columns, row counts, marks and the login in
 * members, and the later ones rely on them. TOpenUserTables opens the tables for all this work, on
 * a server or in a file. Before that, LockCatalogueWhenClosed can keep viewers out, and with a
 * server SendNewRows and NoteImportedRows deal with the rows of the local file.
 */
#include "installer/setup/user_tables.h"

#include "configuration/built_in_tables.h"
#include "configuration/config.h"
#include "configuration/data_versions.h"
#include "database/price_marks.h"
#include "database/shipped_prices.h"
#include "database/transfer/sent_rows.h"
#include "database/transfer/table_conversion.h"
#include "database/transfer/user_file.h"
#include "drivers/local_engine.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/destination_folder.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/installer_keys.h"
#include "old_drivers/apollo_engine.h"

#include <QDateTime>
#include <QFileInfo>
#include <QTemporaryDir>
#include <algorithm>

namespace {

// BackupUserTables saves all of these, whatever the new project wants. TablesToKeep starts from
// the same list and decides what comes back.
const QStringList savedTables = {NOTIZ, BEST_H, BESTELL, PREISE};

void OpenProject(TArvConfig& config, const QString& projectFile)
{
    if (!config.OpenProjectFile(projectFile))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + projectFile);
}

// A relative folder counts from the project file, and the copy lies elsewhere.
void KeepApolloFolders(TArvConfig& copy, const QString& projectFile)
{
    TArvConfig project;
    OpenProject(project, projectFile);
    TApolloFolders::Read(project).Write(copy);
}

// BackupUserTables stores this number and RestoreUserTables hands it to CheckNoRowIsLost, so it
// must be that of the rows that are really there.
int CountRows(TArvDbs& dbs, const QString& table)
{
    // Engines of earlier catalogues may count deleted rows too.
    return dbs.IsNativeDatabaseTypeEx() ? dbs.GetTableRecordCount(table)
                                        : dbs.GetDataBase().OpenTable(table, {}, 0).GetQueryRecordCount();
}

// TOpenUserTables: the user's tables, on a server or in their file.
class TOpenUserTables
{
public:
    TOpenUserTables(const QString& projectFile, const QString& tablesFolder,
                    const std::optional<TLogin>& login = {})
    {
        // The project is opened from a copy in a temporary folder. Changes to config, such as the
        // folders of old tables, therefore don't concern the installed file, which is only read.
        const QString copy = m_folder.filePath("project.nqk");
        CopyInstalledFile(projectFile, copy);
        OpenProject(config, copy);
        if (config.GetDatabaseType() == "APOLLO")
            KeepApolloFolders(config, projectFile);
        // With a server the constructor ends in this branch and tablesFolder isn't used. That's
        // why SendNewRows may pass an empty one.
        if (!config.IsDatabaseLocal()) {
            if (login)
                dbs.LoginAs(*login);
            else
                dbs.Reconnect();  // with the stored login, if there is one
            if (!dbs.IsConnected())
                throw NqException("!!Die Datenbank kann nicht geöffnet werden.");
            return;
        }
        OpenUserFile(dbs, tablesFolder, m_folder.filePath("Data"));
    }

private:
    // Must stay declared before config and dbs. Members are destroyed in reverse order, so dbs
    // goes before the folder in which its project and data lie.
    QTemporaryDir m_folder{GetWritableTempDir() + "/tables"};

public:
    TArvConfig config;
    // Built from config, so it has to come after it. Both exist before the body of the constructor
    // reads the project.
    TArvDbs dbs = TArvDbs(config);
};

// Whose an order is, and of which document's version a note tells: when the old table doesn't say it, the new
// one doesn't either, and the viewer finds it out at its next start. It has the user and the documents.
void KeepOlderForm(const TArvConfig& project, const std::vector<TFieldInfo>& columns,
                   TArvDataBaseTable& table)
{
    // Each field goes with the data version that brought it.
    const std::pair<QString, int> fieldsOfKeys[] = {{BEST_H::B_USER, firstWith::OrderUsers},
                                                    {NOTIZ::N_DVER, firstWith::DocumentVersions}};
    for (const auto& [field, version] : fieldsOfKeys) {
        const int position = table.fields.IndexOf(field);
        // Nothing to do when the new table lacks the field, or when the old one had it already and
        // its values can be taken over.
        if (position < 0 || std::ranges::find(columns, field, &TFieldInfo::name) != columns.end())
            continue;
        // Indexes of the new version may use the field that goes here, so they are replaced by
        // those of the version before it. If a field came with version 7, the table gets the
        // indexes of version 6.
        table.fields.Delete(position);
        table.builtInIndexes =
            project.BuildDataBaseDescription(version - 1).FindTable(table.Name())->builtInIndexes;
    }
}

// Where the project says that the user's file is, which may differ from the fixed place that
// UserFile gives. The project is opened in its own folder here, not as a copy.
QString ConfiguredUserFile(const QString& projectFile)
{
    TArvConfig config;
    OpenProject(config, projectFile);
    const QString folder = config.GetLocalDatabaseDir(config.Read(keys::AdsTableDataFolder));
    return ToDiskPath(folder + u'/' + userTablesFileName);
}

// RenameOver gives 0 when it succeeds. Another value is the error, and becomes an exception that
// names the target.
void Rename(const QString& from, const QString& to)
{
    if (const int error = RenameOver(from, to))
        ThrowNotWritten(to, error);
}

// The name is fixed, so that a later run finds and deletes what a killed one has left. Lying
// inside the installation, the new file normally needs only a rename to get to its place, not a
// copy.
QString PlaceOfWorkFolder(const QString& installFolder) { return installFolder + "/~Update"; }

// Finds files beside the given one whose names continue it with a hyphen: for "a.db" that is
// "a.db-journal", but not "a.db" itself.
QStringList JournalsOf(const QString& file)
{
    const QFileInfo info(file);
    QStringList paths;
    for (const QString& name : ListFolder(info.path(), info.fileName() + "-*"))
        paths += info.path() + u'/' + name;
    return paths;
}

}  // namespace

void TUserTables::DeleteWorkFolder()
{
    // The member is emptied before the folder is deleted. A second call, such as that of the
    // destructor, does nothing then, and MakeWorkFolder would make a new folder.
    if (!m_workFolder.isEmpty())
        DeleteDirectoryTree(std::exchange(m_workFolder, {}), true);
}

bool TUserTables::IsTableFile(const QString& path, const QStringList& tables)
{
    // Digits at the end are cut off, so for a table T both "T.ADT" and "T12.NTX" match. A name in
    // the list must not end in a digit itself, or it would not be found.
    QString name = WideUpperCase(ExtractFileNameWithoutExt(path, true));
    while (!name.isEmpty() && name.back().isDigit())  // that of an index
        name.chop(1);
    return tables.contains(name, Qt::CaseInsensitive) &&
           IsExtensionInList(ExtractExtNoDot(path), {u"ADT", u"ADM", u"ADI", u"DBF", u"DBT", u"NTX", u"CDX"});
}

QString TUserTables::NameOfUserFile() { return userTablesFileName; }

QString TUserTables::UserFile() const { return ToDiskPath(m_installFolder + "/LOCAL/" + userTablesFileName); }

QString TUserTables::ProjectOfRemoved() const { return ToDiskPath(m_installFolder + "/LOCAL/Arv.nqk"); }

void TUserTables::DeleteLeftWorkFolder() const
{
    DeleteDirectoryTree(PlaceOfWorkFolder(m_installFolder), true);
}

QString TUserTables::MakeWorkFolder()
{
    if (m_workFolder.isEmpty()) {
        const QString folder = PlaceOfWorkFolder(m_installFolder);
        DeleteLeftWorkFolder();
        if (!MakeInstalledFolder(folder))
            ThrowNotWritten(folder, errno);
        // Set only when the folder exists. After a failure it stays empty, and the destructor has
        // nothing to delete.
        m_workFolder = folder;
    }
    return m_workFolder;
}

// Locks all folders or none. The locks stay in m_folderUses until this object goes.
bool TUserTables::LockCatalogue(const QString& projectFile, bool isRemoved)
{
    QStringList folders = {ToDiskPath(m_installFolder + "/DATA")};
    if (isRemoved)
        folders += ToDiskPath(m_installFolder);
    // A project that is missing or can't be read only adds no folder. The others are locked all
    // the same.
    if (TArvConfig config; SafeFileExists(projectFile) && config.OpenProjectFile(projectFile))
        folders += ToDiskPath(config.Read(keys::AdsTableDataFolder));
    // Links are resolved, so that a folder reached by two paths counts once and isn't asked for
    // exclusively a second time.
    for (QString& folder : folders)
        folder = QFileInfo(folder).canonicalFilePath();  // empty for a missing one
    folders.removeDuplicates();
    folders.removeAll({});
    m_otherUsers.clear();
    bool isOpen = false;
    // The loop goes on after a refusal, to collect the users of all the folders for the message.
    for (const QString& folder : folders) {
        m_folderUses.push_back(std::make_unique<TFolderUse>(folder, TFolderUse::Exclusive));
        if (m_folderUses.back()->IsRefused()) {
            isOpen = true;
            m_otherUsers.merge(m_folderUses.back()->OtherUsers());
        }
    }
    // One refusal gives back the locks already taken, so the next attempt starts from nothing.
    if (isOpen)
        m_folderUses.clear();
    return !isOpen;
}

bool TUserTables::LockCatalogueWhenClosed(const QString& projectFile, bool isRemoved)
{
    while (!LockCatalogue(projectFile, isRemoved)) {
        QString text =
            TranslateText("!!Der installierte Katalog ist noch geöffnet. Bitte beenden Sie den Viewer.");
        if (!m_otherUsers.empty())
            text += u'\n' + WideFormat(TranslateText("!!Andere Benutzer dieses Computers, die ihn geöffnet "
                                                     "haben: %s"),
                                       {QStringList(m_otherUsers.begin(), m_otherUsers.end()).join(", ")});
        // Any answer but Retry ends the loop, and no folder is locked then.
        if (TUserPrompts::Current().Ask(text, TPromptKind::Warning, PromptRetry | PromptCancel,
                                        PromptRetry) != PromptRetry)
            return false;
    }
    return true;
}

QStringList TUserTables::TablesToKeep(const TArvConfig& newProject)
{
    QStringList tables = savedTables;
    // Prices need both: the project must want them, and its data version must be at least that of
    // the currencies. Otherwise RestoreUserTables leaves them out.
    if (!newProject.Read(keys::KeepsOwnPrices) || newProject.GetDataVersion() < firstWith::Currencies)
        tables.removeAll(PREISE);
    return tables;
}

QString TUserTables::BackupUserTables(const QString& projectFile, const TTableProgressEvent& progress,
                                      bool isLeaving)
{
    if (!SafeFileExists(projectFile))
        return {};
    TArvConfig config;
    OpenProject(config, projectFile);
    m_areSavedFromServer = !config.IsDatabaseLocal();
    m_mayHoldOnlyRows = false;
    if (!m_areSavedFromServer) {
        // The project of a medium leads to the medium's own tables.
        if (IsInside(m_installFolder, projectFile))
            BringToLocalFolder(ConfiguredUserFile(projectFile));
        if (!SafeFileExists(UserFile()))
            return {};
    }

    const QString folder = MakeFolderOfCopy();
    TOpenUserTables tables(projectFile, QFileInfo(UserFile()).path(), m_login);
    if (m_areSavedFromServer) {
        // Kept for the later connections, so that the user isn't asked again.
        m_login = tables.dbs.GetLogin();
        SendForgottenRows(tables.dbs);
    }
    // Collected here and moved to the members only when every table is exported. A failure or an
    // abort leaves the values of an earlier copy, which still fit its folder.
    decltype(m_oldColumns) columns;
    decltype(m_oldCounts) counts;
    for (const QString& table : savedTables) {
        // A table that the old data lacks gets no entry, so RestoreUserTables neither widens its
        // fields nor checks its rows.
        if (!tables.dbs.TableExists(table))
            continue;
        columns[table] = tables.dbs.GetDataBase().GetColumns(table);
        counts[table] = CountRows(tables.dbs, table);
        if (!ExportTableToXml(tables.dbs, table, folder,
                              {.description = DescriptionWithRoom(tables.dbs, table),
                               .progress = progress,
                               .blobFiles = &m_blobFiles}))
            throw NqException("!!Fehler oder Abbruch durch Benutzer");
    }
    // Prices don't count as the user's rows. With 0 notes, 0 orders and 5000 prices on the server,
    // while the local file may hold the only rows, the installation stops here; a single note lets
    // it go on.
    const auto isOfUser = [](const auto& table) { return table.first != PREISE && table.second > 0; };
    if (m_mayHoldOnlyRows && std::ranges::none_of(counts, isOfUser))  // the database has been made anew
        throw NqException("!!Auf dem Server sind keine Notizen und Bestelllisten mehr.");
    m_oldColumns = std::move(columns);
    m_oldCounts = std::move(counts);
    // Rows from a server start with empty marks, which RestoreUserTables completes by AddAll.
    // Those from the local file bring the marks they have.
    m_savedMarks = m_areSavedFromServer ? TCopiedItems() : TCopiedItems::Read(tables.dbs);
    if (!m_areSavedFromServer)
        m_lastPriceUpdate = ReadPriceMark(tables.dbs, TPriceMark::Update);
    else if (tables.dbs.IsNativeDatabaseTypeEx())
        m_savedMarks.LeaveReceipt(tables.dbs);
    // Comes after all exports, so that a copy that fails isn't noted on the server as leaving it.
    if (isLeaving && m_areSavedFromServer && tables.dbs.IsNativeDatabaseTypeEx())
        NoteLeaving(tables.dbs);
    return folder;
}

void TUserTables::SendForgottenRows(TArvDbs& server)
{
    // Assumes the worst first. If something below throws, the flag stays true, and ReplaceUserFile
    // puts the old file into "Backup" instead of overwriting it.
    m_mayHoldOnlyRows = SafeFileExists(UserFile()) && server.IsNativeDatabaseTypeEx();
    if (!m_mayHoldOnlyRows)
        return;
    try {
        // The leading colons call the free function; without them the name would mean this method.
        // Afterwards an empty file holds nothing to lose. One with marks of a server counts as
        // known if this server knows them, another one only if its marks cover all its rows.
        UseUserFile(QFileInfo(UserFile()).path(), server, [&](TArvDbs& own) {
            ::SendForgottenRows(own, server, TFileOf::Installation);
            const TCopiedItems items = TCopiedItems::Read(own);
            const bool isEmpty = own.IsTableEmpty(NOTIZ) && own.IsTableEmpty(BEST_H);
            m_mayHoldOnlyRows =
                !isEmpty && (items.AreFromServer() ? !items.AreKnownTo(server) : !items.HaveAllOf(own));
        });
    } catch (const NqException& error) {
        // Only logged, since the tables on the server can still be saved. The flag set above
        // remembers the doubt.
        LogFailure(error);
    }
}

void TUserTables::ReadLocalAttachments(const QString& localProject, const TTableProgressEvent& progress)
{
    if (!SafeFileExists(UserFile()))
        return;
    try {
        // The export serves only to fill m_blobFiles, and its folder isn't returned. It helps only
        // when it runs before BackupUserTables, which passes the same m_blobFiles to its own
        // exports.
        TOpenUserTables tables(localProject, QFileInfo(UserFile()).path());
        ExportTableToXml(tables.dbs, NOTIZ, MakeFolderOfCopy(),
                         {.description = DescriptionWithRoom(tables.dbs, NOTIZ),
                          .progress = progress,
                          .blobFiles = &m_blobFiles});
    } catch (const NqException& error) {  // they come from the server then
        LogFailure(error);
    }
}

// Each copy has a folder of its own, so that an earlier one stays whole when this one fails.
QString TUserTables::MakeFolderOfCopy()
{
    const QString folder = MakeRandomFileName(MakeWorkFolder(), "tables");
    if (!MakeInstalledFolder(folder))
        ThrowNotWritten(folder, errno);
    return folder;
}

// Earlier installations may have the user's file in another folder. From now on it lies in the local folder.
void TUserTables::BringToLocalFolder(const QString& userFile)
{
    const QString place = UserFile();
    // When the file is in its place already, copying would put it onto itself. A missing place has
    // an empty canonical path and so differs from an existing file.
    if (!SafeFileExists(userFile) ||
        QFileInfo(userFile).canonicalFilePath() == QFileInfo(place).canonicalFilePath())
        return;
    // The file found there moves away with its journals, which would otherwise lie beside a file
    // they don't belong to.
    if (SafeFileExists(place))
        PutUserFileAside(m_installFolder + "/Backup");
    // The journal comes first: without it, the file may be one that was never valid.
    for (const QString& journal : JournalsOf(userFile))
        CopyInstalledFile(journal, place + journal.mid(userFile.size()));
    // A copy, so the earlier file stays where it was.
    CopyInstalledFile(userFile, place);
}

void TUserTables::RestoreUserTables(const QString& projectFile, const QString& backupFolder,
                                    const TTableProgressEvent& progress)
{
    if (!SafeFileExists(projectFile) || backupFolder.isEmpty())
        return;
    // A new file in the work folder has come with the catalogue. Without one, a copy of the user's
    // present file is filled instead.
    const bool areShipped = SafeFileExists(NewUserFile());
    if (!areShipped && SafeFileExists(UserFile()))
        CopyInstalledFile(UserFile(), NewUserFile());

    // Opens the file in the work folder. The user's own one isn't touched before ReplaceUserFile.
    TOpenUserTables tables(projectFile, m_workFolder);
    if (!tables.config.IsDatabaseLocal())
        return;  // no installation has touched the old rows
    auto description = std::make_shared<TArvDataBaseDescription>(tables.config.BuildDataBaseDescription());
    for (const auto& [name, columns] : m_oldColumns)
        if (TArvDataBaseTable* table = description->tables.Find(name)) {
            KeepOlderForm(tables.config, columns, *table);
            MakeRoomFor(columns, *table);
        }
    const TTableImportOptions options = {.description = description, .progress = progress};
    tables.dbs.ImportMode = true;  // rows keep their time stamps
    const QStringList kept = TablesToKeep(tables.config);
    for (const QString& table : kept) {
        ImportTableFromXml(tables.dbs, table, backupFolder, options);
        // Throwing here is still harmless for the user, as his old file is in its place.
        if (const auto oldCount = m_oldCounts.find(table); oldCount != m_oldCounts.end())
            CheckNoRowIsLost(tables.dbs, table, oldCount->second);
    }
    if (kept.contains(PREISE))
        WritePriceMark(tables.dbs, TPriceMark::Update, m_lastPriceUpdate);
    // The shipped prices are marked only when they stay in the file. With own prices kept, or
    // without a shipped file, the mark of the catalogue is 0.
    if (areShipped && !kept.contains(PREISE))
        MarkShippedPrices(tables.dbs);
    else
        WritePriceMark(tables.dbs, TPriceMark::Catalogue, 0);
    // The imported rows all came from the server, so they are marked as known there. This has to
    // follow the import, which puts them into the file.
    if (m_areSavedFromServer)
        m_savedMarks.AddAll(tables.dbs);
    m_savedMarks.Write(tables.dbs);
}

void TUserTables::MarkShippedRows(const QString& projectFile)
{
    if (!SafeFileExists(projectFile) || !SafeFileExists(NewUserFile()))
        return;
    if (TOpenUserTables tables(projectFile, m_workFolder); tables.config.IsDatabaseLocal()) {
        TCopiedItems::OfInstalled(tables.dbs).Write(tables.dbs);
        MarkShippedPrices(tables.dbs);
    }
}

void TUserTables::SendNewRows(const QString& localProject, const QString& serverProject)
{
    TOpenUserTables server(serverProject, {}, m_login);
    m_login = server.dbs.GetLogin();
    // Does the work with the open connection. The list of moved orders that it returns isn't
    // needed here.
    SendNewRows(localProject, server.dbs);
}

QStringList TUserTables::SendNewRows(const QString& localProject, TArvDbs& server,
                                     const TTableProgressEvent& progress) const
{
    TOpenUserTables local(localProject, QFileInfo(UserFile()).path());
    const TArrival arrival = SendUserRows(local.dbs, server, TFileOf::Installation, progress);
    QStringList moved;
    // One line for each list that got another number: the old one, a tab and the new one, as
    // "A12", tab, "A40".
    for (const auto& [list, number] : arrival.listNumbers.asKeyValueRange())
        moved += list + u'\t' + number;
    return moved;
}

void TUserTables::NoteImportedRows(const QString& localProject, TArvDbs& server) const
{
    TOpenUserTables local(localProject, QFileInfo(UserFile()).path());
    if (local.config.IsDatabaseLocal())  // tables of an older type aren't used again
        NoteImportedUserRows(local.dbs, server);
}

bool TUserTables::CanReplaceUserFile() const
{
    const QFileInfo file(UserFile());
    // A rename needs rights to the folder, and on many systems none to the file. So a
    // write-protected file has to be asked for by itself, or it would be replaced all the same.
    if (file.exists() && !file.permission(QFile::WriteOwner))
        return false;
    // Without the folder, what counts is whether it can be made.
    return file.dir().exists() ? CanWriteInDirectory(file.path()) : CanCreateFolder(file.path());
}

void TUserTables::ReplaceUserFile()
{
    // Nothing to do when no new file was made, as when the tables stay on a server.
    if (m_workFolder.isEmpty() || !SafeFileExists(NewUserFile()))
        return;
    const QString place = UserFile();
    if (!CanReplaceUserFile())
        ThrowNotWritten(place, EACCES);
    // A journal that has stayed would be played back into the new file.
    if (!JournalsOf(place).isEmpty() || !JournalsOf(NewUserFile()).isEmpty())
        ThrowNotWritten(place, EBUSY);
    MakeInstalledFolder(QFileInfo(place).path());
    // The contents must be on the disk before the rename. Otherwise a power cut could leave the
    // name of the user's file on an unfinished one.
    SyncToDisk(NewUserFile());
    // Must come before the rename, which would overwrite the old file. The flag is cleared, so
    // this happens once for each copy.
    if (std::exchange(m_mayHoldOnlyRows, false))
        PutUserFileAside(m_installFolder + "/Backup");
    Rename(NewUserFile(), place);
    SyncToDisk(place);
}

void TUserTables::PutUserFileAside(const QString& folder) const { PutAside(UserFile(), folder); }

void TUserTables::PutAside(const QString& tables, const QString& folder)
{
    if (!SafeFileExists(tables))
        return;
    // The time goes down to milliseconds, so that files put aside one after another get folders of
    // their own.
    const QString newFolder = ToDiskPath(folder) + u'/' + QFileInfo(tables).completeBaseName() +
                              QDateTime::currentDateTime().toString("_yyyyMMdd_HHmmss_zzz");
    if (!MakeInstalledFolder(newFolder))
        ThrowNotWritten(newFolder, errno);
    // The journals go along under their old names, since a journal belongs to its file by name.
    for (const QString& path : QStringList(tables) + JournalsOf(tables))
        Rename(path, newFolder + u'/' + QFileInfo(path).fileName());
}
