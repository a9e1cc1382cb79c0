// The rows of KATALOG in which an assembly or a material is used, headers among them.
#pragma once

#include "database/hierarchies.h"
#include "database/record.h"

#include <QHash>

class TArvDbs;

TAssemblyId AssemblyOfRow(const TArvRecord& row);  // whose parts list holds it

TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const QString& material, const QString& version);
TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const TAssemblyId& assembly);
// The same for the assembly and all that hold it, up to the top, with one query for each level.
QHash<TAssemblyId, TArvRecords> ReadUsageRowsUpwards(TArvDbs& dbs, const TAssemblyId& assembly);
