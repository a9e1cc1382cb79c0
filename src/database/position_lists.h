// Finds the positions that use given materials and prices, for the search. A position is a row of KATALOG
// that is no header. A record that lacks its key fields is a std::out_of_range.
#pragma once

#include "database/hierarchies.h"
#include "sql/record.h"

class TArvDbs;
class TStuecklistenFelder;

int IndexOfPositionRecord(const TArvRecord& position, const TArvRecords& positions);  // -1 when absent
inline bool RecordInRecords(const TArvRecord& position, const TArvRecords& positions)
{
    return IndexOfPositionRecord(position, positions) >= 0;
}

// Both functions add the positions that the list doesn't have yet.
void AddPositionsOfMaterial(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& material, bool append);
void AddPositionsOfPrice(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& price, bool append);

// Keeps the positions that the assembly's tree shows: those of the assembly itself, and those of assemblies
// below it that the display filter leaves a way to.
TArvRecords FilterPositionsUnderAssembly(TArvDbs& dbs, const TArvRecords& positions,
                                         const TAssemblyKey& assembly);

// The positions that the update database brings for the materials that match the search values, one for each
// field. Where texts are searched, they alone decide.
TArvRecords LookupTextNumbers(TArvDbs& dbs, const TStuecklistenFelder& fields, const QStringList& values);
