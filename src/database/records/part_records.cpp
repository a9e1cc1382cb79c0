/*
 * Carries a new key of a part into the positions and document links that refer to it, and tells
 * whether any still do. Document links are considered only from a certain data version on.
 */
#include "database/records/part_records.h"

#include "configuration/data_versions.h"
#include "database/catalogue_database.h"
#include "database/document_links.h"

static bool LinksFollowParts(const TArvDbs& dbs)
{
    return dbs.GetConfig().GetDataVersion() >= firstWith::MovingLinks;
}

void TMaterial::KeyChangedHook(TArvDbs& dbs)
{
    CarryKeyInto(dbs, KATALOG, {KATALOG::K_MATNR, KATALOG::K_MVER});
    if (LinksFollowParts(dbs))
        CarryKeyInto(dbs, DOKULINK, {DOKULINK::D_MATNR, DOKULINK::D_MVER});
}

bool TMaterial::IsInUse(TArvDbs& dbs) const
{
    // Positions refer to the stored key until an edited one has been saved.
    const TArvKey key = AsKeyOf({KATALOG::K_MATNR, KATALOG::K_MVER}, GetStoredKey());
    TDokuLinkKnotenList links;
    if (LinksFollowParts(dbs))
        links.LoadForMaterial(dbs, {key[0].value, key[1].value});
    return links.Count() > 0 || dbs.ReadRecord(KATALOG, key).has_value();
}

QStringList TMaterial::FillFieldValues(TArvDbs& dbs, const TStuecklistenFelder& columns) const
{
    return ValuesForColumns(dbs, columns, {&GetRecord()});
}
