/*
 * Opens a user's tables by redirecting the settings of a project and then connecting; UseUserFile
 * does this with a temporary copy, so that the server's own project stays unchanged.
 */
#include "database/transfer/user_file.h"

#include "configuration/config_keys.h"
#include "database/catalogue_database.h"
#include "foundation/files/file_tools.h"

#include <QTemporaryDir>

void OpenUserFile(TArvDbs& database, const QString& tablesFolder, const QString& emptyFolder)
{
    TArvConfig& config = database.GetConfig();
    config.Write(keys::DatabaseType, "ADSTABLE");
    config.Write(keys::AdsTableDataFolder, emptyFolder);
    config.DeleteKey(keys::AdsTablePassword);
    config.SetLocalDatabaseDir(tablesFolder);
    database.GetDataBase().Connect({}, false);
}

void UseUserFile(const QString& tablesFolder, TArvDbs& server, const std::function<void(TArvDbs& own)>& work)
{
    // Declared first so that it is destroyed last, after the configuration and the database that
    // use the folder.
    const QTemporaryDir copy;
    const QString project = copy.filePath("project.nqk");
    CopyFileIfChanged(server.GetConfig().GetProjectFileName(), project);
    // The copy must be writable even where the project is not.
    QFile::setPermissions(project, QFile::ReadOwner | QFile::WriteOwner);
    TArvConfig config;
    config.OpenProjectFile(project);
    TArvDbs own(config);
    OpenUserFile(own, tablesFolder, copy.filePath("Data"));
    work(own);
}
