/*
 * Registers the engines of earlier catalogues in one call: first those over ODBC, then the local
 * Apollo engine, which reports itself as available without checking for a client.
 */
#include "old_drivers/old_drivers.h"

#include "old_drivers/apollo_engine.h"
#include "old_drivers/odbc_drivers.h"
#include "sql/driver_registry.h"

void RegisterOldDrivers()
{
    RegisterOdbcDrivers();
    RegisterDriver({
        .name = "APOLLO",
        .caption = "!!Apollodatenbank",
        .unavailableText = "!!Apollo-DLL's nicht gefunden oder nicht ladbar",
        .isLocal = true,
        .isClientAvailable = [] { return true; },  // it needs nothing else
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDataBaseApollo>(config); },
    });
}
