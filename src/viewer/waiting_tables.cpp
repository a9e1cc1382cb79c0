/*
 * Keeps what a user writes while his tables are out of reach, and adds it to them later. A
 * registry value for each project file notes whether he last wrote in place; the waiting folder is
 * derived from the project's name, so it needs no note of its own. Both DeliverWaitingTables pass
 * through Deliver, which locks the folder, has the tables added and then deletes them.
 */
#include "viewer/waiting_tables.h"

#include "configuration/config.h"
#include "drivers/folder_use.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/system/registry.h"
#include "viewer/lists_on_server.h"
#include "viewer/own_tables.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QStandardPaths>

namespace {

const QString placesKey = "SOFTWARE\\Tellmar\\Viewer\\TablesInPlace";

// The first 32 of the hash's 64 hex digits name the folder, which keeps separators and long paths
// out of the name. The same project spelt another way gets another folder.
QString WaitingFolderOf(const QString& project)
{
    const QByteArray name = QCryptographicHash::hash(project.toUtf8(), QCryptographicHash::Sha256).toHex();
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/orvane/waiting/" +
           QString::fromLatin1(name.left(32));
}

QString TablesIn(const QString& waitingFolder) { return waitingFolder + "/ARV1"; }

// Those in whose place he has last written. Their folder may be gone.
QStringList ListProjectsInPlace(const QString& installation)
{
    // This is empty if the folder no longer exists. The places are then compared as text,
    // otherwise with their links resolved.
    const QString folder = QFileInfo(installation).canonicalFilePath();
    QStringList projects = ListRegistryValues(TRegistryRoot::CurrentUser, placesKey);
    projects.removeIf([&](const QString& project) {
        const QFileInfo place(QFileInfo(ToDiskPath(project)).path());
        const bool isThere =
            folder.isEmpty() ? place.filePath() == installation : place.canonicalFilePath() == folder;
        return !isThere || ReadRegistryDword(TRegistryRoot::CurrentUser, placesKey, project) != 1u;
    });
    return projects;
}

}  // namespace

QString GetWaitingFolder(const TArvConfig& config) { return WaitingFolderOf(config.GetProjectFileName()); }

bool WereTablesInPlace(const TArvConfig& config)
{
    return ReadRegistryDword(TRegistryRoot::CurrentUser, placesKey, config.GetProjectFileName()) == 1u;
}

bool WereTablesInPlace(const QString& installation) { return !ListProjectsInPlace(installation).isEmpty(); }

// A folder counts if it holds the user's file, the same test by which Deliver decides whether
// there is anything to add.
QStringList ListWaitingTables(const QString& installation)
{
    QStringList folders;
    for (const QString& project : ListProjectsInPlace(installation))
        if (const QString tables = TablesIn(WaitingFolderOf(project)); SafeFileExists(UserFileIn(tables)))
            folders += tables;
    return folders;
}

// Writes just where the answer changes. A registry that fails is logged and doesn't stop the
// caller.
void NoteTablesInPlace(const TArvConfig& config, bool areInPlace)
{
    try {
        if (areInPlace != WereTablesInPlace(config))
            WriteRegistryDword(TRegistryRoot::CurrentUser, placesKey, config.GetProjectFileName(),
                               areInPlace);
    } catch (const NqException& error) {
        LogFailure(error);
    }
}

static void Deliver(const TArvConfig& config, const std::function<void(const QString& folder)>& add)
{
    const QString base = GetWaitingFolder(config);
    const QString tables = TablesIn(base);
    if (!SafeFileExists(UserFileIn(tables)))
        return;
    try {
        // The lock lies beside the folder of the tables, not in it, so deleting the tables leaves
        // it alone.
        const TFileLock lock(base + "/ARV", std::chrono::minutes(2));
        const TFolderUse use(tables, TFolderUse::Exclusive);
        if (use.IsRefused())  // another viewer still writes there
            return;
        add(tables);
        // Reached only if add didn't throw. After a failure the tables stay where they are.
        DeleteDirectoryTree(tables, true);
    } catch (const NqException& error) {  // the next start tries again
        LogFailure("What was written while notes and orders were away can't be added to them", error);
    }
}

void DeliverWaitingTables(TArvConfig& config)
{
    Deliver(config, [&](const QString& folder) { AddWaitingTables(config, folder); });
}

// Does nothing for a local database, whose waiting tables go through the overload for a
// configuration.
void DeliverWaitingTables(TArvDbs& server)
{
    if (!server.GetConfig().IsDatabaseLocal())
        Deliver(server.GetConfig(), [&](const QString& folder) { AddWaitingTables(server, folder); });
}
