// TUserTables: keeps the user's notes, orders and prices when a catalogue is installed over them.
#pragma once

#include "database/catalogue_database.h"
#include "database/transfer/table_xml.h"
#include "drivers/folder_use.h"

#include <map>

// The installed file of the user's tables stays in its place and in use until a new one holds all its rows,
// and is then replaced in one step. So whatever ends an installation half-way, a failure, an abort or a power
// cut, the user has his notes. The new file and the saved tables lie in a work folder in the installation,
// which goes with this object or with the next installation.
//
// What fails is an NqException.
class TUserTables
{
public:
    explicit TUserTables(const QString& installFolder);
    ~TUserTables();

    // Files that belong to the user's tables, by their own names, wherever a medium has them.
    static bool IsUserTableFile(const QString& path, const QStringList& tables);

    QString UserFile() const;  // of the installation
    bool Exist() const;
    // False while a viewer has the installed catalogue open. No viewer can open it as long as this lives.
    bool LockCatalogue(const QString& projectFile);

    // The saved tables' folder, empty when the project or its tables aren't there.
    QString BackupUserTables(const QString& projectFile, const TTableProgressEvent& progress = {});

    QString NewUserFile() const;  // where the installation puts the new file first
    // Into the new file, by the new project. Fields keep the room that they had, and fields that the new
    // project no longer knows stay. Saved prices come back only when the project wants that.
    void RestoreUserTables(const QString& projectFile, const QString& backupFolder,
                           const TTableProgressEvent& progress = {});
    void ReplaceUserFile();                              // by the new one, if there is one
    void PutUserFileAside(const QString& backupFolder);  // when the user goes on without saved tables

    const QString& WorkFolder() const { return m_workFolder; }  // made on demand, in the installation

private:
    TArvDataBaseDescription DescribeWithOldRoom(const TArvConfig& config) const;

    QString m_installFolder;
    QString m_workFolder;
    std::map<QString, std::vector<TFieldInfo>> m_oldColumns;
    std::map<QString, int> m_oldCounts;  // of rows
    std::vector<std::unique_ptr<TFolderUse>> m_folderUses;
};
