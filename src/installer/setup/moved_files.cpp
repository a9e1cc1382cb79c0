#include "installer/setup/moved_files.h"

#include "foundation/files/paths.h"
#include "installer/setup/install_log.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

// His files by the paths that they had in the installation folder. Where "Backup" had one of that path
// already, its other name there follows, behind this.
const QString logMovedFiles = "MovedFiles";
const QString separator = "//";

}  // namespace

QList<TMovedFile> ReadMovedFiles(const TArvConfigXML& log, const QString& folder)
{
    QStringList entries = ReadInstallLogList(log, logMovedFiles);
    if (!log.KeyExists(logMovedFiles))  // an older log: they have the names of what has replaced them
        for (const QString& path : ReadInstalledFiles(log, folder))
            entries += QDir(folder).relativeFilePath(path);
    QList<TMovedFile> files;
    for (const QString& entry : std::as_const(entries)) {
        const QString name = entry.section(separator, 0, 0);
        const QString nameInBackup = entry.section(separator, 1);
        const QString backup =
            ToDiskPath(folder + "/Backup/" + (nameInBackup.isEmpty() ? name : nameInBackup));
        if (!entry.split(u'/').contains("..") && QFileInfo::exists(backup))
            files += {ToDiskPath(folder + u'/' + name), backup};
    }
    return files;
}

void AddMovedFiles(TArvConfigXML& log, const QString& folder, const QList<TMovedFile>& files)
{
    QList<TMovedFile> all = ReadMovedFiles(log, folder);
    for (const TMovedFile& file : files)
        if (QFileInfo::exists(file.backup) &&
            std::ranges::find(all, file.place, &TMovedFile::place) == all.end())
            all += file;
    QStringList entries;
    for (const auto& [place, backup] : std::as_const(all)) {
        const QString name = QDir(folder).relativeFilePath(place);
        const QString nameInBackup = QDir(folder + "/Backup").relativeFilePath(backup);
        entries += name == nameInBackup ? name : name + separator + nameInBackup;
    }
    WriteInstallLogList(log, logMovedFiles, entries);
}
