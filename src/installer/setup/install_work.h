// TInstallWork: puts the files of a catalogue on the machine and keeps the user's tables. TMediumCopy copies
// them from one medium, TCdSetCopy unpacks the archive of a set of discs.
#pragma once

#include "foundation/files/file_lock.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_log.h"
#include "installer/setup/install_parameters.h"
#include "installer/setup/user_tables.h"

#include <QDeadlineTimer>

class TFileOfUser;

// What fails is recorded in the install log and in INSTERROR. Questions and error messages go through
// TUserPrompts, and so does the progress of the user's tables. Messages are let through now and then, so that
// the page paints and can be aborted.
class TInstallWork : public QObject
{
    Q_OBJECT

public:
    TInstallWork(TInstCfgList& parameters, const TArvConfig& config);

    bool Run();                                  // call it once; false when the failure pages have to follow
    void RequestAbort() { m_isAborted = true; }  // the work ends with the next block of a file
    bool IsAborted() const { return m_isAborted; }
    bool IsUpdate() const { return m_isUpdate; }
    bool HasBegun() const { return m_hasBegun; }  // else nothing has changed
    // True when the new project file is in its place. Until then, an earlier installation is unchanged.
    bool HasReplacedProject() const { return m_hasReplacedProject; }
    bool KeepsEarlierEdition() const { return m_isUpdate && IsStopped(); }
    bool HasBroughtAll() const { return m_hasBroughtAll; }  // else files of an earlier edition may lie there
    bool HasFilledDisk() const { return m_hasFilledDisk; }
    const std::optional<TLogin>& ServerLogin() const { return m_serverLogin; }  // that the tables came from

signals:
    void FileStarted(const QString& source, const QString& target);  // shortened for labels
    void FileProgress(int percent);
    void TotalProgress(int position, int maximum);

protected:
    struct TKind
    {
        bool isDovrel = false;
        bool cleansNewFolders = false;       // of the files that BACKUPLIST names, not only in an update
        bool needsControlLibraries = false;  // one that can't register itself is a failed installation
        QString abortMessage = {};
    };

    virtual TKind Kind() const = 0;
    virtual void CopyFiles() = 0;  // calls InstallFile for each file
    virtual QStringList ControlLibraries() const = 0;
    virtual QString AbortedObject() const { return {}; }

    // Where a file of the medium is installed. The user's tables go into a folder of their own.
    QString TargetOf(const QString& relativePath) const;
    // Calls write with the place where the new file waits until all are copied; it returns false when it was
    // stopped. A failure is recorded, and the work goes on with the next file unless IsStopped.
    void InstallFile(const QString& target, const std::function<bool(const TInstallTarget& place)>& write);
    // An update that can't bring its catalogue stops: the earlier one stays, and with it its projects, its
    // prices and its updates. A first installation goes on with the next file unless the disk is full.
    void GiveUp() { m_hasGivenUp = m_isUpdate || m_hasFilledDisk; }
    bool HasCatalogue() const { return !m_catalogue.path.isEmpty(); }
    bool IsStopped() const { return m_isAborted || m_hasGivenUp; }
    bool HasFailures() const { return !m_failures.IsEmpty(); }
    // For files that wait until all are copied. It goes when the work ends, and with the next one after a
    // killed one.
    QString WorkFolder() { return m_userTables->MakeWorkFolder(); }
    TCopyProgress FileProgressEvent();
    void LogFile(const QString& path) { m_installedFiles += path; }
    void LogComingFiles(const QStringList& targets);  // before the first one, in case that this is killed
    // The files are named relative to the installation folder.
    void NoteMissingDocuments(const QStringList& files) { m_incompleteDocuments += files; }
    void Fail(const QString& path, const QString& message);
    void FailToRead(const QString& path);

    TInstCfgList& m_parameters;
    const TArvConfig& m_config;

private:
    struct TWaitingFile
    {
        QString path;   // in the end
        QString place;  // until all files are there
    };

    void ReadEarlierLog();
    bool Prepare();
    void BackUpProject();
    void NoteServerOfTables();
    bool LockCatalogue();
    bool AreDisksConnected();
    bool MakeRoomForCatalogue();
    bool CheckUserFile();
    bool SaveUserTables();
    bool AreTablesOfRemovedCatalogue() const;
    bool SaveTablesOf(const QString& project, const TTableProgressEvent& progress);
    void SaveUserTablesAgain(const TTableProgressEvent& progress);
    bool ReplaceEdition();
    bool FinishUserTables();
    bool IsCatalogueWhole();
    bool ReplaceCatalogue();
    bool FinishProject();
    void CleanUp();
    void BringBackEarlierFiles();
    void RegisterControlLibraries();
    void FailToWrite(const QString& path, const NqException& error);
    void WriteLog();
    void FindPlaces();
    bool IsCatalogue(const QString& path) const;
    TWaitingFile PlaceOf(const QString& target) const;
    bool MayBelongToUser(const QString& path) const;
    bool IsOfEarlierEdition(const TMovedFile& file) const;
    bool BelongsToUser(const TMovedFile& file) const;
    bool MoveToBackup(TFileOfUser& old, const QString& path);
    void NoteEmptyFolder(const QString& path);
    void RemoveEmptyFolders(const QStringList& files) const;
    // An update is marked as unfinished before its first file replaces one of the earlier edition.
    bool NeedsMark() const { return m_isUpdate && !m_isMarkedAsUnfinished; }
    void MarkAsUnfinished();
    void LetWindowPaint();
    QString ProjectFile() const { return m_parameters.InInstallFolder("Arv.nqk"); }
    QString NewProjectFile() const;

    TKind m_kind;
    std::optional<TFileLock> m_lock;          // set when the folder is there
    std::optional<TUserTables> m_userTables;  // set while the work runs
    QString m_savedTables;                    // their folder
    std::optional<TLogin> m_serverLogin;
    bool m_putsTablesAside = false;
    QHash<QString, TWaitingFile> m_places;  // by their paths in upper case
    TWaitingFile m_catalogue;               // empty until it has come
    QStringList m_earlierFiles;             // files of the earlier installation in this folder
    QSet<QString> m_namesOfEarlierFiles;    // as NameOf gives them
    QStringList m_earlierPriceFiles;        // their checksums
    TFormerProject m_former;  // what the earlier installation had replaced, if its move to that is pending
    QList<TMovedFile> m_filesInBackup;
    QStringList m_installedFiles;
    QStringList m_incompleteDocuments;
    QStringList m_newFiles;      // those that replace none of an earlier edition
    QStringList m_emptyFolders;  // that were there before
    TInstallFailures m_failures;
    QDeadlineTimer m_pause;  // until the window may paint again
    bool m_isAborted = false;
    bool m_isUpdate = false;
    bool m_hasGivenUp = false;
    bool m_isMarkedAsUnfinished = false;
    bool m_hasBegun = false;
    bool m_hasReplacedProject = false;
    bool m_hasBroughtAll = false;
    bool m_hasFilledDisk = false;
    bool m_hasOnlyInstalledTables = false;  // the user has written nothing yet
};
