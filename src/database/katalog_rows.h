// What a row of KATALOG stands for. Each is a position in the parts list of the assembly (K_VARI, K_VER), but
// for one row of each assembly, its header, which describes the assembly itself.
#pragma once

#include "database/places.h"
#include "sql/record.h"

// The assembly above all others. It has no version and need not have a header.
inline const QString catalogueRoot = "0";
inline bool IsCatalogueRoot(const TAssemblyKey& assembly) { return assembly == TAssemblyKey{catalogueRoot}; }

bool IsAssemblyHeaderRow(const TArvRecord& row);  // std::out_of_range when it lacks one of the four keys

// The position opens the assembly (K_SACH, K_SVER). A part may have a K_SACH too, but it has a K_ART.
bool IsSubAssemblyRow(const TArvRecord& row);

TAssemblyKey AssemblyOfRow(const TArvRecord& row);  // whose parts list holds it
TPositionKey PositionOfRow(const TArvRecord& row);
TMaterialKey MaterialOfRow(const TArvRecord& row);
QString PositionText(const TArvRecord& row);  // its key as one text, for sets

TArvKey PartsListKey(const TAssemblyKey& assembly);  // of all its rows
TArvKey AssemblyHeaderKey(const TAssemblyKey& assembly);
TArvKey PositionKey(const TPositionKey& position);
TArvKey MaterialUsesKey(const TMaterialKey& material);  // of the positions that have it
