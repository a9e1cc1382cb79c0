/*
 * Collects positions from KATALOG by the number and version of their material, either for one
 * material or price at a time or for all materials that match search values. Header rows are
 * dropped and no position is added twice; PositionText serves as the identity of a row for that.
 * Results can then be narrowed to what is reachable from one assembly.
 */
#include "database/position_lists.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/usage_rows.h"
#include "database/where_used.h"
#include "foundation/containers/black_white_cache.h"

#include <QSet>

// The key is taken by place and not by field name: first the number, then the version. That lets
// materials and prices share this function.
static void AddPositions(TArvDbs& dbs, TArvRecords& positions, const TArvKey& material, bool append)
{
    TArvRecords rows = ReadMaterialUsageRows(dbs, {material[0].value, material[1].value});
    if (!append)
        positions.Clear();
    // A search comes here for each material that it has found, and most positions are of other ones.
    QSet<QString> known;
    // Only positions with the same number can equal a new row, so the others are skipped. Those
    // without the field can't be told apart and are taken in as well.
    for (const TArvRecord& position : positions)
        if (const TArvField* number = position.FieldByName(KATALOG::K_MATNR);
            !number || number->value == material[0].value)
            known += PositionText(position);
    rows.DeleteIf(
        [&](const TArvRecord& row) { return IsAssemblyHeaderRow(row) || known.contains(PositionText(row)); });
    positions.AppendCopies(rows);
}

// Plain fields are searched in MAT itself. Multi-language ones take a detour: the text is looked
// up in SPRACHE, and its number then leads to the materials.
static TArvRecords FindMaterials(TArvDbs& dbs, const TStuecklistenFelder& fields, const QStringList& values)
{
    TArvKey patterns;
    std::optional<TArvRecords> byText;  // once a text is searched
    for (int i = 0; i < fields.Count(); ++i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        if (field.GetTableName() != MAT || values.value(i).isEmpty())
            continue;
        if (!field.isMultiLanguage) {
            patterns.push_back({field.GetFieldName(), values[i]});
            continue;
        }
        if (!byText)
            byText.emplace();
        // The field's key belongs to the search, so that the same words stored for another field
        // don't count.
        const TArvKey text = {{SPRACHE::S_SPRACH, field.language},
                              {SPRACHE::S_FELD, field.key},
                              {SPRACHE::S_BENENN, values[i]}};
        for (const TArvRecord& row : dbs.ReadRecordsLikeBySelect(SPRACHE, text, true))
            byText->AppendCopies(
                dbs.ReadRecords(MAT, {{field.GetFieldName(), row.GetValue(SPRACHE::S_TEXTNR)}}));
    }
    // An empty result stands too: if the text isn't found, a matching number in another field
    // doesn't bring the material back.
    if (byText)
        return *byText;
    // Without any search value every material matches.
    return patterns.empty() ? dbs.ReadAllRecords(MAT) : dbs.ReadRecordsLike(MAT, patterns);
}

int IndexOfPositionRecord(const TArvRecord& position, const TArvRecords& positions)
{
    return positions.IndexOfValues(position.GetValues({KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_LFDNR}));
}

void AddPositionsOfMaterial(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& material, bool append)
{
    // AddPositions relies on this order of the two fields.
    AddPositions(dbs, positions, material.GetValues({MAT::M_MATNR, MAT::M_VER}), append);
}

void AddPositionsOfPrice(TArvDbs& dbs, TArvRecords& positions, const TArvRecord& price, bool append)
{
    AddPositions(dbs, positions, price.GetValues({PREISE::P_MATNR, PREISE::P_MVER}), append);
}

TArvRecords FilterPositionsUnderAssembly(TArvDbs& dbs, const TArvRecords& positions,
                                         const TAssemblyKey& assembly)
{
    // An assembly without rows has nothing below it, which spares the search for each position.
    if (dbs.ReadPartsList(assembly, false, false).rows.Count() == 0)
        return {};
    // One cache serves all rows, as many positions share their assembly.
    TBlackWhiteCache2Strings cache;
    TArvRecords below = positions;
    below.DeleteIf([&](const TArvRecord& row) {
        return !IsAssemblyReachable(dbs, assembly, AssemblyOfRow(row), cache, true);
    });
    return below;
}

TArvRecords LookupTextNumbers(TArvDbs& dbs, const TStuecklistenFelder& fields, const QStringList& values)
{
    TArvRecords positions;
    // Without an update database there is nothing that it could bring, and the materials aren't
    // searched at all.
    if (!dbs.IsUpdateDataBaseActive())
        return positions;
    for (const TArvRecord& material : FindMaterials(dbs, fields, values))
        positions.AppendCopies(
            dbs.ReadUpdateRecords(KATALOG, {{KATALOG::K_MATNR, material.GetValue(MAT::M_MATNR)},
                                            {KATALOG::K_MVER, material.GetValue(MAT::M_VER)}}));
    QSet<QString> known;  // several texts may have found one material
    positions.DeleteIf([&](const TArvRecord& row) {
        const qsizetype before = known.size();
        known += PositionText(row);
        // If the set hasn't grown, the position was there before, and this row is a repetition.
        return IsAssemblyHeaderRow(row) || known.size() == before;
    });
    return positions;
}
