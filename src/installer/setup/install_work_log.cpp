#include "installer/setup/install_work.h"

#include "configuration/config.h"
#include "database/installed_tables.h"
#include "foundation/files/file_tools.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "installer/setup/file_copy.h"

#include <QFileInfo>

// Who removes a half installation, or goes on with another edition, learns that these aren't the user's.
void TInstallWork::LogComingFiles(const QStringList& targets)
{
    const QString fileName = m_parameters.InstallLogFile();
    if (SafeFileExists(fileName) && !OpenInstallLog(fileName, Qt::CaseInsensitive))
        return;
    const QSet<QString> earlier(m_earlierFiles.begin(), m_earlierFiles.end());
    QStringList files = m_earlierFiles + m_installedFiles;
    QSet<QString> folders;
    for (const QString& path : targets) {
        if (!earlier.contains(path) && !SafeFileExists(path))
            files += path;
        if (IsCatalogue(path))
            files += PlaceOf(path).place;
        folders += QFileInfo(path).path();
    }
    for (const QString& folder : std::as_const(folders))
        files += folder + u'/' + newFileName;
    try {
        TArvConfigXML log(fileName);
        AddMovedFiles(log, m_parameters.InstallFolder(), {});  // an older log tells them by its files
        WriteInstallLogList(log, logFiles, files);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

// The user may have edited documents that a new one has replaced, so they count as his.
bool TInstallWork::BelongsToUser(const TMovedFile& file) const
{
    return !IsOfEarlierEdition(file) || (!MayBePriceFile(file.place) && SafeFileExists(file.place));
}

// Files that earlier installations have left here are listed in this one's log too, so that they are
// uninstalled with it.
void TInstallWork::WriteLog()
{
    QList<TMovedFile> filesOfUser;
    for (const TMovedFile& file : std::as_const(m_filesInBackup))
        if (BelongsToUser(file))
            filesOfUser += file;
        else if (SafeFileExists(file.backup))
            LogFile(file.backup);
    const QString fileName = m_parameters.InstallLogFile();
    try {
        if (SafeFileExists(fileName) && !OpenInstallLog(fileName, Qt::CaseInsensitive))
            QFile::remove(fileName);
        TArvConfigXML log(fileName);
        const QSet<QString> written(m_installedFiles.begin(), m_installedFiles.end());
        QStringList files =
            m_hasBegun ? m_earlierFiles : ReadInstalledFiles(log, m_parameters.InstallFolder());
        // Where nothing was installed, a disk may be away that has them.
        files.removeIf([&](const QString& path) {
            return written.contains(path) || (!written.isEmpty() && !SafeFileExists(path));
        });
        AddMovedFiles(log, m_parameters.InstallFolder(), filesOfUser);
        WriteInstallLogList(log, logFiles, files + m_installedFiles);
        QStringList priceFiles = ReadInstallLogList(log, logPriceFiles);
        for (const QString& path : std::as_const(m_installedFiles))
            if (MayBePriceFile(path))
                priceFiles += ChecksumOfFile(path);
        priceFiles.removeDuplicates();
        WriteInstallLogList(log, logPriceFiles, priceFiles);
        if (m_hasBegun && m_earlierFiles.isEmpty())  // else an earlier installation may have left some
            WriteInstallLogList(log, logEmptyFolders, m_emptyFolders);
        m_failures.Write(log);
        if (m_hasOnlyInstalledTables)
            NoteInstalledTables(log, m_userTables->UserFile());
    } catch (const NqException& error) {
        LogFailure(error);
    }
}
