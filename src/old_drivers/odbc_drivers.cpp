#include "old_drivers/odbc_drivers.h"

void RegisterOdbcDrivers() {}
