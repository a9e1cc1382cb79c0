/*
 * Decides whether a part can be ordered, from the flags of its position and material and from its
 * status. IsPartOrderable prepares a row for IsPositionOrderable, which reads its material and
 * asks IsMaterialOrderable and HasOrderFlags; both must agree.
 */
#include "database/order_flags.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/part_history.h"
#include "foundation/text/text.h"
#include "sql/record.h"

bool HasOrderFlags(const TArvRecord& position, const TArvRecord& material, int dataVersion,
                   bool usesFlagOfPosition)
{
    // Data from before a flag was introduced can't forbid anything by it, so each flag is tested
    // only from its own version on.
    if (dataVersion >= firstWith::PositionOrderFlags && usesFlagOfPosition &&
        !TextToBool(position.GetValue(KATALOG::K_BESTFLAG)))
        return false;
    return dataVersion < firstWith::MaterialOrderFlags || TextToBool(material.GetValue(MAT::M_BESTFLAG));
}

bool IsMaterialOrderable(const TArvConfig& config, const TArvRecord& material)
{
    // The empty position is never read, because its flag is switched off here.
    return HasOrderFlags({}, material, config.GetDataVersion(), false) &&
           !(UsesPartStatus(config) && IsOrderBlocked(material.GetValue(MAT::M_STATUS)));
}

bool IsPositionOrderable(TArvDbs& dbs, const TArvRecord& position)
{
    const TArvConfig& config = dbs.GetConfig();
    const std::optional<TArvRecord> material = dbs.ReadMaterialOfRow(position);
    return material && IsMaterialOrderable(config, *material) &&
           HasOrderFlags(position, *material, config.GetDataVersion(), config.Read(keys::OrdersWholeLists));
}

bool IsPartOrderable(TArvDbs& dbs, const TPositionKey& position, const TMaterialKey& part)
{
    // A part that stands nowhere starts from an empty row and gets its number, version and a set
    // flag below, so its material alone decides.
    TArvRecord row = dbs.ReadRecord(KATALOG, PositionKey(position)).value_or(TArvRecord());
    if (MaterialOfRow(row) != part) {  // what the position allows is about another part
        row.SetValue(KATALOG::K_MATNR, part.number);
        row.SetValue(KATALOG::K_MVER, part.version);
        row.SetBoolean(KATALOG::K_BESTFLAG, true);
    }
    return IsPositionOrderable(dbs, row);
}
