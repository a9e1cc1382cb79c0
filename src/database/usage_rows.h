// The rows of KATALOG in which an assembly or a material is used, headers among them.
#pragma once

#include "database/hierarchies.h"
#include "sql/record.h"

#include <QHash>
#include <QSet>

class TArvDbs;

TAssemblyId AssemblyOfRow(const TArvRecord& row);  // whose parts list holds it

TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const QString& material, const QString& version);
TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const TAssemblyId& assembly);
// The same for a material that is used very often, in steps: the numbers of the assemblies that may have it,
// sorted; then its rows in some of them.
QStringList ListAssembliesWithMaterial(TArvDbs& dbs, const QString& material, const QString& version);
TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const QString& material, const QString& version,
                                  const QStringList& assemblies);
TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const QSet<TAssemblyId>& assemblies);
// The rows of the assembly and of all that hold it, up to the top, with one query for each level.
QHash<TAssemblyId, TArvRecords> ReadUsageRowsUpwards(TArvDbs& dbs, const TAssemblyId& assembly);
