#include "database/order_flags.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "foundation/text/text.h"
#include "sql/record.h"

bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition)
{
    if (dataVersion >= firstWith::PositionOrderFlags && usesFlagOfPosition &&
        !TextToBool(position.GetValue(KATALOG::K_BESTFLAG)))
        return false;
    return dataVersion < firstWith::MaterialOrderFlags || TextToBool(material.GetValue(MAT::M_BESTFLAG));
}
