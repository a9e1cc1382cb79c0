#include "database/transfer/user_file.h"

#include "configuration/config_keys.h"
#include "database/catalogue_database.h"

void OpenUserFile(TArvDbs& database, const QString& tablesFolder, const QString& emptyFolder)
{
    TArvConfig& config = database.GetConfig();
    config.Write(keys::DatabaseType, "ADSTABLE");
    config.Write(keys::AdsTableDataFolder, emptyFolder);
    config.DeleteKey(keys::AdsTablePassword);
    config.SetLocalDatabaseDir(tablesFolder);
    database.GetDataBase().Connect({}, false);
}
