// What a row of KATALOG stands for. Each is a position in the parts list of the assembly (K_VARI, K_VER), but
// for one row of each assembly, its header, which describes the assembly itself.
#pragma once

#include "sql/record.h"

// The assembly above all others. It has no version and need not have a header.
inline const QString catalogueRoot = "0";
inline bool IsCatalogueRoot(const QString& assembly, const QString& version)
{
    return assembly == catalogueRoot && version.isEmpty();
}

bool IsAssemblyHeaderRow(const TArvRecord& row);  // std::out_of_range when it lacks one of the four keys

// The position opens the assembly (K_SACH, K_SVER). A part may have a K_SACH too, but it has a K_ART.
bool IsSubAssemblyRow(const TArvRecord& row);

QString PositionText(const TArvRecord& row);  // its key as one text, for sets

TArvKey PartsListKey(const QString& assembly, const QString& version);  // of all its rows
TArvKey AssemblyHeaderKey(const QString& assembly, const QString& version);
TArvKey PositionKey(const QString& assembly, const QString& version, const QString& runningNumber);
