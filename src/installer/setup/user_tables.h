// TUserTables: keeps the user's notes, orders and prices when a catalogue is installed over them.
#pragma once

#include "database/catalogue_database.h"
#include "database/transfer/copied_items.h"
#include "database/transfer/table_xml.h"
#include "drivers/folder_use.h"

#include <map>
#include <set>

// The file of the user's tables stays in its place until a new one holds all its rows, and is then replaced
// in one step. So whatever ends an installation half-way, a failure, an abort or a power cut, the user has
// his notes. Until then the new files lie in a work folder in the installation. It goes with this object, or
// with the next one when the program was killed.
//
// What fails is an NqException, and has changed nothing.
class TUserTables
{
public:
    // Where the tables are on a server, the user is asked for his login once, unless it is known already.
    explicit TUserTables(const QString& installFolder, const std::optional<TLogin>& login = {})
        : m_installFolder(installFolder),
          m_login(login)
    {}
    ~TUserTables() { DeleteWorkFolder(); }

    // Tells by its own name whether a file of a medium belongs to one of these tables.
    static bool IsTableFile(const QString& path, const QStringList& tables);

    QString UserFile() const;          // of the installation
    QString ProjectOfRemoved() const;  // which the uninstaller leaves beside it, to tell whose it is
    QString MakeWorkFolder();          // an empty one, the first time
    void DeleteWorkFolder();
    void DeleteLeftWorkFolder() const;  // that of a killed installation
    QString NewUserFile() const { return m_workFolder + u'/' + NameOfUserFile(); }

    // Asks the user to close viewers that have the catalogue open; false when he doesn't. Until this object
    // goes, none can open it. Viewers that read it from a server may go on, unless the installation goes.
    bool LockCatalogueWhenClosed(const QString& projectFile, bool isRemoved = false);

    // The tables that a new edition takes over from the earlier one; prices only when the new project wants
    // that.
    static QStringList TablesToKeep(const TArvConfig& newProject);

    // Saves the user's tables and returns their folder. Empty when there are none. Attachments that an
    // earlier copy has don't come from the server again. Who leaves that may send his open lists elsewhere.
    QString BackupUserTables(const QString& projectFile, const TTableProgressEvent& progress = {},
                             bool isLeaving = false);
    // The local file, which may be from an earlier edition, counts as a copy of them.
    void ReadLocalAttachments(const QString& localProject, const TTableProgressEvent& progress = {});
    bool AreSavedFromServer() const { return m_areSavedFromServer; }  // where viewers go on writing
    const std::optional<TLogin>& ServerLogin() const { return m_login; }
    // Writes the saved tables into the new file, as the new project describes them. But no field gets less
    // room than it had, and none is dropped.
    void RestoreUserTables(const QString& projectFile, const QString& backupFolder,
                           const TTableProgressEvent& progress = {});
    void MarkShippedRows(const QString& projectFile);  // in the new file, when there was none before
    // Brings the notes and orders that the user has written to the server of the other project. What somebody
    // has changed there too stays as it is, beside them.
    void SendNewRows(const QString& localProject, const QString& serverProject);
    // The result is for MovedOrderLists.
    QStringList SendNewRows(const QString& localProject, TArvDbs& server,
                            const TTableProgressEvent& progress = {}) const;
    void NoteImportedRows(const QString& localProject, TArvDbs& server) const;  // that a new database has got
    bool CanReplaceUserFile() const;  // false when the user may not write there
    // Puts the new file in its place, if there is one. The old one goes to "Backup" when its rows may be
    // nowhere else.
    void ReplaceUserFile();
    void PutUserFileAside(const QString& folder) const;
    static void PutAside(const QString& tables, const QString& folder);  // with journals, into a new folder

private:
    bool LockCatalogue(const QString& projectFile, bool isRemoved);
    static QString NameOfUserFile();
    QString MakeFolderOfCopy();
    void BringToLocalFolder(const QString& userFile);
    void SendForgottenRows(TArvDbs& server);

    QString m_installFolder;
    QString m_workFolder;                                     // empty until it is made
    std::map<QString, std::vector<TFieldInfo>> m_oldColumns;  // by their tables
    std::map<QString, int> m_oldCounts;                       // of rows
    QHash<QByteArray, QString> m_blobFiles;                   // as TTableExportOptions has them
    int m_lastPriceUpdate = 0;
    std::vector<std::unique_ptr<TFolderUse>> m_folderUses;
    std::set<QString> m_otherUsers;  // who had the catalogue open at the last attempt to lock it
    bool m_areSavedFromServer = false;
    bool m_mayHoldOnlyRows = false;  // the user's file: the server doesn't know it
    TCopiedItems m_savedMarks;       // what is known of the server that the rows came from
    std::optional<TLogin> m_login;
};
