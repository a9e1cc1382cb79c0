/*
 * Registers three engines that work over ODBC data sources. Each is registered under the type name
 * that its settings section also carries, so one name leads to both.
 */
#include "old_drivers/odbc_drivers.h"

#include "old_drivers/odbc_engines.h"
#include "sql/driver_registry.h"

// The creating lambda captures nothing: the engine's type reaches it as the template argument,
// which needs a constructor that takes a TArvConfig&.
template <typename TEngine>
static void RegisterOdbcDriver(const QString& name, const QString& caption)
{
    RegisterDriver({
        .name = name,
        .caption = caption,
        .captionSuffix = " (ODBC)",
        .unavailableText = "!!BDE Version 5.x nicht installiert",
        .isClientAvailable = [] { return QSqlDatabase::isDriverAvailable("QODBC"); },
        .create = [](TArvConfig& config) { return std::make_unique<TEngine>(config); },
    });
}

void RegisterOdbcDrivers()
{
    RegisterOdbcDriver<TArvDbsDatabaseSQLMSQL>(TOdbcSettings::sqlServer, "!!Microsoft SQL-Server");
    RegisterOdbcDriver<TArvDbsDatabaseSQLOracle>(TOdbcSettings::oracle, "!!Oracle SQL");
    RegisterOdbcDriver<TArvDbsDatabaseSQLMySql>(TOdbcSettings::mySql, "!!MySQL");
}
