// What the assembly tree shows, without a window: the assemblies below one, and the ways down to one.
#pragma once

#include "frame/places.h"

#include <vector>

class TArvDbs;

struct TSubAssembly
{
    TAssemblyKey assembly;
    QString runningNumber;  // of its position in the parts list above
    bool isFromUpdate = false;
};

// By the sort field of the assembly's level, whose texts are in the language; then by running number.
std::vector<TSubAssembly> ReadSubAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly,
                                            const QString& language, bool useFilter);
bool HasSubAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly);  // that the display filter lets through

// From one of the starts down to the target, both included; empty when there is no way.
TAssemblyPath FindShortestWay(TArvDbs& dbs, const QList<TAssemblyKey>& starts, const TAssemblyKey& target,
                              bool useFilter);
