#include "database/moved_positions.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"

std::optional<TPositionKey> FindPositionNow(TArvDbs& dbs, const TPositionKey& position,
                                            const TMaterialKey& part)
{
    if (part.number.isEmpty())
        return position;
    const auto there = dbs.ReadRecord(KATALOG, PositionKey(position));
    if (there && MaterialOfRow(*there) == part)
        return position;
    const auto moved = dbs.ReadRecord(KATALOG, {{KATALOG::K_VARI, position.assembly.number},
                                                {KATALOG::K_VER, position.assembly.version},
                                                {KATALOG::K_MATNR, part.number},
                                                {KATALOG::K_MVER, part.version}});
    return moved ? std::optional(PositionOfRow(*moved)) : std::nullopt;
}
