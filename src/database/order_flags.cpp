#include "database/order_flags.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/part_history.h"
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

bool IsPositionOrderable(TArvDbs& dbs, const TArvRecord& position)
{
    const TArvConfig& config = dbs.GetConfig();
    const std::optional<TArvRecord> material = dbs.ReadMaterialOfRow(position);
    return material &&
           HasOrderFlags(position, *material, config.GetDataVersion(), config.Read(keys::OrdersWholeLists)) &&
           !(UsesPartStatus(config) && IsOrderBlocked(material->GetValue(MAT::M_STATUS)));
}
