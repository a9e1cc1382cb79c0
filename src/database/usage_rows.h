// The rows of KATALOG in which an assembly or a material is used, headers among them.
#pragma once

#include "database/places.h"
#include "sql/record.h"

#include <QHash>
#include <QSet>

class TArvDbs;

TArvKey AssemblyUsesKey(const TAssemblyKey& assembly);
TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const TMaterialKey& material);
TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const TAssemblyKey& assembly);
// The same for a material that is used very often, in steps: the numbers of the assemblies that may have it,
// sorted; then its rows in some of them.
QStringList ListAssembliesWithMaterial(TArvDbs& dbs, const TMaterialKey& material);
TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const TMaterialKey& material, const QStringList& assemblies);
TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const QSet<TAssemblyKey>& assemblies);
// The rows of the assembly and of all that hold it, up to the top, with one query for each level.
QHash<TAssemblyKey, TArvRecords> ReadUsageRowsUpwards(TArvDbs& dbs, const TAssemblyKey& assembly);
