// TUninstallation: removes an installation by its install log.
#pragma once

#include "configuration/xml_file.h"
#include "foundation/files/special_folders.h"
#include "installer/setup/install_parameters.h"

#include <memory>

class TUserTables;

// The four steps come in this order. What can't be removed stays, and is among the leftovers; so do notes and
// orders, which a new installation finds again. Files of the user that had to make room for installed ones
// come back. The uninstaller and its log go last: whoever ends it half-way can start it again.
class TUninstallation
{
public:
    explicit TUninstallation(const QString& programFolder);  // of the uninstaller
    ~TUninstallation();

    bool HasLog() const { return m_log != nullptr; }           // else there is nothing to uninstall
    bool IsCopy() const { return m_isCopy; }                   // of an installation that is still there
    const QString& ApplicationName() const { return m_name; }  // may be empty
    const QString& Folder() const { return m_folder; }

    bool HasRights() const;  // else nothing could be removed, or not the menu of all users
    // False while a viewer has the catalogue open and the user doesn't close it. Else none can open it any
    // more.
    bool LockCatalogueWhenClosed();

    // For an installation that stays: removes the data that it reads from the medium now.
    void RemoveFilesOnMedium(const TInstCfgList& parameters);

    void RemoveFiles();
    void RemoveShortcuts();
    void RemoveRegistryEntry();
    void RemoveFolders();  // with the log, the project and the uninstaller

    // What remains, but for the uninstaller and for notes, orders and quotes that are kept: files of the
    // installation that couldn't be removed, and files that others have put into its folder.
    QStringList Leftovers() const { return RemainingFiles(true); }
    QStringList OtherFiles() const { return RemainingFiles(false); }
    bool HasKeptNotes() const { return !m_keptNotes.isEmpty(); }
    bool HasKeptQuotes() const;
    // Those in the folder were from before the catalogue moved there. They are put into "Backup".
    bool HasNotesOnServer() const { return m_hasNotesOnServer; }
    bool IsForAllUsers() const { return m_isForAllUsers; }  // each has his notes and orders in his home

private:
    void FindInstalledFiles();
    void RemoveFile(const QString& path);
    QStringList RemainingFiles() const;
    QStringList RemainingFiles(bool areInstalled) const;
    TSpecialFolder MenuFolder() const;
    void KeepProjectBesideNotes();
    void PutAside(const QString& tables) const;
    bool HoldsNotesOrOrders(const QString& path) const;
    bool IsOwnPriceFile(const QString& path) const;
    bool HasOwnPrices(const QString& priceFile) const;
    bool BelongsToUser(const QString& path) const;
    QList<TMovedFile> FindMovedFiles() const;
    void RemoveShortcut(const QString& key, const QString& folder);

    QString m_folder;
    QString m_name;
    QStringList m_files;           // all files in the program folder
    QStringList m_filesElsewhere;  // behind links, where others may use them too
    QStringList m_keptNotes;       // the files of notes and orders
    QStringList m_notRemoved;
    bool m_isForAllUsers = false;
    bool m_isCopy = false;
    bool m_hasNotesOnServer = false;
    std::unique_ptr<TArvConfigXML> m_log;
    std::unique_ptr<TUserTables> m_lock;
};
