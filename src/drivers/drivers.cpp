#include "drivers/drivers.h"

#include "database/driver_registry.h"
#include "drivers/local_engine.h"

void RegisterDrivers()
{
    RegisterDriver({
        .name = "ADSTABLE",
        .caption = "!!AdvanceDatabase",
        .unavailableText = "!!ADS-DLL's nicht (in aktueller Version) gefunden",
        .isLocal = true,
        .isClientAvailable = [] { return QSqlDatabase::isDriverAvailable("QSQLITE"); },
        .create = [](TArvConfig& config) { return std::make_unique<TArvDbsDataBaseADSTable>(config); },
    });
}
