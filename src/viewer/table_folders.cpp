/*
 * Tells whose tables a folder holds and whether they have been used, and keeps a small mark file
 * beside them that notes the last use. NoteUse writes the mark and ReadLastUse takes it apart
 * again, so both must agree on the order of its lines. Folders in installations are judged by
 * owner, write access and difference from what was installed.
 */
#include "viewer/table_folders.h"

#include "database/database_keys.h"
#include "database/opened_installations.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/moved_home.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "viewer/own_tables.h"
#include "viewer/waiting_tables.h"

#include <QDateTime>
#include <QFileInfo>
#include <unistd.h>

bool LeavesNothing(const TArvConfig& config)
{
    return config.ReadBool(keys::DeleteLocalFiles.key, config.Read(keys::CdStart));
}

bool CanUseInPlace(const QString& folder)
{
    return CanWriteInDirectory(folder) && !IsFileWriteProtected(UserFileIn(folder));
}

// UTC and a fixed number of digits let callers compare these texts as plain strings:
// 2024-03-05T09:00:00.000Z sorts before 2024-03-05T10:00:00.000Z.
QString TimeText(const QDateTime& time) { return time.toUTC().toString(Qt::ISODateWithMs); }

static QString LastUseFileIn(const QString& folder) { return ToDiskPath(folder + "/CATALOGUE.mark"); }

bool IsFilled(const QString& folder)
{
    return SafeFileExists(UserFileIn(folder)) || SafeFileExists(LastUseFileIn(folder));
}

TLastUse ReadLastUse(const QString& folder)
{
    const QString file = LastUseFileIn(folder);
    const QStringList lines =
        SafeFileExists(file) ? QString::fromUtf8(TSourceFile(file).readAll()).split(u'\n') : QStringList();
    // The first line is the project, the second the time, and the rest are the awaited
    // installations. Without a mark the list is empty, so the project is empty too and the time is
    // the modification date of the user file.
    return {InPresentHome(lines.value(0)),
            lines.value(1, TimeText(QFileInfo(UserFileIn(folder)).lastModified())),
            InPresentHome(lines.mid(2))};
}

void NoteUse(const TArvConfig& config, const QString& folder, const QStringList& awaited)
{
    const QStringList use = {config.GetProjectFileName(), TimeText(QDateTime::currentDateTime())};
    WriteTextToFile(LastUseFileIn(folder), (use + awaited).join(u'\n').toUtf8());
}

QString TablesOf(const QString& installation) { return installation + "/LOCAL"; }

bool HasTablesOfUser(const QString& installation)
{
    const QString folder = TablesOf(installation);
    const QString file = UserFileIn(folder);
    return SafeFileExists(file) && QFileInfo(file).ownerId() == geteuid() && CanUseInPlace(folder) &&
           !IsAsInstalled(installation, file);
}

bool HasWrittenIn(const QString& installation)
{
    const QFileInfo file(UserFileIn(TablesOf(installation)));
    // In the second branch an unreadable file counts at once, while a readable one must have been
    // in place and differ from the installed one.
    return HasTablesOfUser(installation) ||
           (file.exists() && (!file.isReadable() || (WereTablesInPlace(installation) &&
                                                     !IsAsInstalled(installation, file.filePath()))));
}

QStringList ListFoldersOfOwnInstallations(const TArvConfig& config)
{
    QStringList folders;
    for (const QString& installation : ListOpenedInstallations(config))
        if (HasTablesOfUser(installation))
            folders += TablesOf(installation);
    return folders;
}
