/*
 * Copies the demo catalogue for a test and opens it there.
 */
#include "support/demo_copy.h"

#include "drivers/drivers.h"
#include "sql/driver_registry.h"

#include <filesystem>

TDemoCopy::TDemoCopy()
{
    std::filesystem::copy(ORVANE_TEST_DEMO_DIR, folder.path().toStdString(),
                          std::filesystem::copy_options::recursive);
}

TOpenDemo::TOpenDemo()
{
    // Several demos may open in one program; the drivers are registered once.
    if (!FindDriver("ADSTABLE"))
        RegisterDrivers();
    config.OpenProjectFile(ProjectFile());
    dbs.SetConnected(true);
}
