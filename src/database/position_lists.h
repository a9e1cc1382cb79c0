// From the materials and prices that a search has found to the positions that use them. A position is a row
// of KATALOG that is no header. A record that lacks its key fields is a std::out_of_range.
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

// These add the positions that are not there yet.
void AddPositionsOfMaterial(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& material, bool append);
void AddPositionsOfPrice(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& price, bool append);

// Those that lie in the assembly, or below it on a way that the display filter leaves.
TArvRecords FilterPositionsUnderAssembly(TArvDbs& dbs, const TArvRecords& positions,
                                         const TAssemblyKey& assembly);

// The positions that the update database brings for the materials that match the search values, one for each
// field. Where texts are searched, they alone decide.
TArvRecords LookupTextNumbers(TArvDbs& dbs, const TStuecklistenFelder& fields, const QStringList& values);
