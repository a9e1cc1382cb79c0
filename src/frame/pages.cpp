#include "frame/pages.h"

#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"

QList<TBasketAddition> AdditionsOf(const TArvRecords& positions, bool resolvesHistory)
{
    QList<TBasketAddition> parts;
    for (const TArvRecord& position : positions)
        parts += {.position = PositionOfRow(position),
                  .resolvesHistory = resolvesHistory,
                  .quantity = position.GetValue(KATALOG::K_MENGE),
                  .material = MaterialOfRow(position)};
    return parts;
}
