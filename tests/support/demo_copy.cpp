#include "support/demo_copy.h"

#include "database/driver_registry.h"
#include "drivers/drivers.h"

#include <filesystem>

TDemoCopy::TDemoCopy()
{
    std::filesystem::copy(ORVANE_TEST_DEMO_DIR, folder.path().toStdString(),
                          std::filesystem::copy_options::recursive);
}

TOpenDemo::TOpenDemo()
{
    if (!FindDriver("ADSTABLE"))
        RegisterDrivers();
    config.OpenProjectFile(ProjectFile());
    dbs.SetConnected(true);
}
