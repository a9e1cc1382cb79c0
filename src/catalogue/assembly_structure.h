// What the assembly tree shows, without a window: the assemblies below one, and the ways down to one.
#pragma once

#include "database/places.h"

#include <optional>
#include <vector>

class TArvDbs;

struct TSubAssembly
{
    TAssemblyKey assembly;
    QString runningNumber;  // of its position in the parts list above
    bool isFromUpdate = false;
};

struct TAssemblyLabel
{
    QString caption;
    QString level;
};

// Sorted by the sort field of the assembly's level, whose texts are in the language; then by running number.
std::vector<TSubAssembly> ReadSubAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly,
                                            const QString& language, bool useFilter);

// Of some dozen assemblies, gives those with sub-assemblies that the display filter lets through. Like
// ReadLabels, it needs the same few queries for any number of assemblies: on a slow line each query counts.
QList<TAssemblyKey> KeepThoseWithSubAssemblies(TArvDbs& dbs, QList<TAssemblyKey> assemblies);
// None for an assembly without a header.
std::vector<std::optional<TAssemblyLabel>> ReadLabels(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies,
                                                      const QString& language);

// From one of the starts down to the target, both included; empty when there is no way.
TAssemblyPath FindShortestWay(TArvDbs& dbs, const QList<TAssemblyKey>& starts, const TAssemblyKey& target,
                              bool useFilter);
