// The servers that earlier catalogues reached over an ODBC data source: "MSQL", "Oracle" and "MySQL".
#pragma once

void RegisterOdbcDrivers();
