#include "database/order_flags.h"

#include "configuration/built_in_tables.h"
#include "foundation/text/text.h"
#include "sql/record.h"

bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition)
{
    if (dataVersion >= 30 && usesFlagOfPosition && !TextToBool(position.GetValue(KATALOG::K_BESTFLAG)))
        return false;
    return dataVersion < 16 || TextToBool(material.GetValue(MAT::M_BESTFLAG));
}
