/*
 * Looks at the old place first, and searches the assembly for the same number and version only
 * when another part or none stands there.
 */
#include "database/moved_positions.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"

#include <algorithm>

std::optional<TPositionKey> FindPositionNow(TArvDbs& dbs, const TPositionKey& position,
                                            const TMaterialKey& part)
{
    // Without a number the part can't be recognised elsewhere, so its position is returned
    // unchecked.
    if (part.number.isEmpty())
        return position;
    const auto there = dbs.ReadRecord(KATALOG, PositionKey(position));
    if (there && MaterialOfRow(*there) == part)
        return position;
    const TArvRecords moved = dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, position.assembly.number},
                                                        {KATALOG::K_VER, position.assembly.version},
                                                        {KATALOG::K_MATNR, part.number},
                                                        {KATALOG::K_MVER, part.version}});
    // If the part was at 12 and is now at 9 and 20, the distances are 3 and 8: it's 9.
    const auto distance = [&](const TArvRecord& row) {
        return std::abs(row.GetValue(KATALOG::K_LFDNR).toInt() - position.runningNumber.toInt());
    };
    const auto nearest = std::ranges::min_element(moved, {}, distance);
    return nearest == moved.end() ? std::nullopt : std::optional(PositionOfRow(*nearest));
}
