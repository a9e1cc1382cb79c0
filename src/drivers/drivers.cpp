/*
 * Enters the database engines in the driver registry, as records with a type name, texts, a test
 * for the client and a function that makes the engine's object from a TArvConfig. Test and
 * function are lambdas, so they run when they are called through the record and not while it is
 * put together.
 */
#include "drivers/drivers.h"

#include "drivers/local_engine.h"
#include "drivers/mysql_engine.h"
#include "drivers/odbc.h"
#include "drivers/odbc_driver.h"
#include "drivers/oracle_engine.h"
#include "drivers/sql_server_engine.h"
#include "sql/driver_registry.h"

void RegisterDrivers()
{
    RegisterOdbcDriver();
    // This engine works through Qt's SQLite driver, so that is what the test asks for.
    RegisterDriver({
        .name = "ADSTABLE",
        .caption = "!!AdvanceDatabase",
        .unavailableText = "!!ADS-DLL's nicht (in aktueller Version) gefunden",
        .isLocal = true,
        .isClientAvailable = [] { return QSqlDatabase::isDriverAvailable("QSQLITE"); },
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDataBaseADSTable>(config); },
    });
    RegisterDriver({
        .name = TSqlServerSettings::typeName,
        .caption = "!!Microsoft SQL-Server über ADO",
        .unavailableText = "!!ADO-Schnittstelle Version >= 2.5 nicht installiert",
        .isClientAvailable = [] { return !FindSqlServerDriver().isEmpty(); },
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDatabaseADOMSSQL>(config); },
    });
    // This replaces a value from outside and holds for the whole process. It has to come before
    // anything loads the client.
    qputenv("NLS_LANG", "AMERICAN_AMERICA.UTF8");  // Oracle's client reads it when it is loaded
    RegisterDriver({
        .name = TOracleSettings::typeName,
        .caption = "!!Oracle SQL Direkt",
        .unavailableText = "!!Net8-Client nicht installiert",
        .isClientAvailable = [] { return !FindOracleDriver().isEmpty(); },
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDatabaseSQLOracleNative>(config); },
    });
    RegisterDriver({
        .name = TMySqlSettings::typeName,
        .caption = "!!MySQL Direkt",
        .unavailableText = "!!Passende libmySQL.dll nicht gefunden",
        .isClientAvailable = [] { return QSqlDatabase::isDriverAvailable("QMYSQL"); },
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDataBaseMySQLDAC>(config); },
    });
}
