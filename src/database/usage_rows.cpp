/*
 * Reads the KATALOG rows that use given assemblies or materials, from the stored data and, when
 * active, from the update database laid over it. Single keys go through TArvDbs::ReadRecords; sets
 * of keys are read in blocks, and the two databases are merged here. ReadUsageRowsUpwards repeats
 * the read for a set of assemblies level by level, until no new holder turns up.
 */
#include "database/usage_rows.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "sql/many_keys.h"

namespace {

constexpr int valuesInQuery = 1000;  // servers take about twice as many parameters

TSqlSelect SelectAnyOf(const QString& field, const QStringList& values, const TSqlCondition& condition)
{
    TSqlSelect select;
    select.mainTable = KATALOG;
    select.where = condition;
    select.where.AddCondition(EqualsAnyOf({KATALOG, field}, values));
    return select;
}

TArvRecords ReadStoredRows(TArvDbsNat& database, const QString& field, QStringList values,
                           const TSqlCondition& condition = {})
{
    // A value that stood in two blocks would bring its rows twice. With 2500 different values, the
    // loop makes blocks of 1000, 1000 and 500; with none, it makes no query.
    values.removeDuplicates();
    TArvRecords rows;
    for (qsizetype first = 0; first < values.size(); first += valuesInQuery)
        rows.AppendCopies(TArvDbsNat::ReadRows(
            database.OpenSelect(SelectAnyOf(field, values.mid(first, valuesInQuery), condition))));
    return rows;
}

// Removes the stored rows whose position also has a row in the update database. It looks at all
// updates of the assemblies concerned, not just at those with the wanted field value: an update
// may have changed that very field, and the old row must go all the same.
void DropReplacedRows(TArvDbsNat& updates, TArvRecords& rows)
{
    QStringList assemblies;
    for (const TArvRecord& row : rows)
        assemblies += row.GetValue(KATALOG::K_VARI);
    QSet<QString> replaced;
    for (const TArvRecord& update : ReadStoredRows(updates, KATALOG::K_VARI, assemblies))
        replaced += PositionText(update);
    rows.DeleteIf([&](const TArvRecord& row) { return replaced.contains(PositionText(row)); });
}

// As TArvDbs::ReadRecords, but for many values in few queries.
TArvRecords ReadCurrentRows(TArvDbs& dbs, const QString& field, const QStringList& values,
                            const TSqlCondition& condition = {})
{
    TArvRecords rows = ReadStoredRows(dbs, field, values, condition);
    if (dbs.IsUpdateDataBaseActive()) {
        // This must come before the updates are added, as they have the same positions and would
        // be removed too.
        DropReplacedRows(*dbs.GetUpdateDataBase(), rows);
        for (const TArvRecord& update : ReadStoredRows(*dbs.GetUpdateDataBase(), field, values, condition))
            rows.GetRecord(rows.Add(update)).SetFromUpdate(true);
    }
    // Updates that mark a deletion have already displaced their stored rows, so they can go now.
    // Filtering them out earlier would bring the deleted positions back.
    rows.DeleteIf(std::mem_fn(&TArvRecord::IsDeleted));
    return rows;
}

TAssemblyKey ItemOfRow(const TArvRecord& row)
{
    return {row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)};
}

}  // namespace

TArvKey AssemblyUsesKey(const TAssemblyKey& assembly)
{
    return {{KATALOG::K_SACH, assembly.number}, {KATALOG::K_SVER, assembly.version}};
}

TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const TMaterialKey& material)
{
    return dbs.ReadRecords(KATALOG, MaterialUsesKey(material));
}

TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    return dbs.ReadRecords(KATALOG, AssemblyUsesKey(assembly));
}

QStringList ListAssembliesWithMaterial(TArvDbs& dbs, const TMaterialKey& material)
{
    TSqlSelect select;
    select.mainTable = KATALOG;
    select.selectList.AddField(KATALOG, KATALOG::K_VARI);
    select.where.AddValueCondition({KATALOG, KATALOG::K_MATNR}, "=", material.number);
    select.where.AddValueCondition({KATALOG, KATALOG::K_MVER}, "=", material.version);
    QStringList assemblies;
    const auto readFrom = [&](TArvDbsNat& database) {
        for (TArvDbsQuery query = database.OpenSelect(select); !query.Eof(); query.Next())
            assemblies += query.ReadQueryFieldByIndex(0);
    };
    // Both databases are asked without merging, so an assembly may be listed although an update
    // took the material out of it. Reading its rows afterwards settles that.
    readFrom(dbs);
    if (dbs.IsUpdateDataBaseActive())
        readFrom(*dbs.GetUpdateDataBase());
    assemblies.sort();
    // Only equal neighbours are removed, which is why the list is sorted first.
    assemblies.erase(std::ranges::unique(assemblies).begin(), assemblies.end());
    return assemblies;
}

TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const TMaterialKey& material, const QStringList& assemblies)
{
    // With "=", the engine would take the index of the materials and pass all uses in every step.
    TSqlCondition notAnother;
    notAnother.AddValueCondition({KATALOG, KATALOG::K_MATNR}, "<>", material.number);
    // Not "<>" matches the same rows as "=", also for null, which passes neither.
    notAnother.ToggleNot();
    TSqlCondition condition;
    condition.AddCondition(notAnother);
    condition.AddValueCondition({KATALOG, KATALOG::K_MVER}, "=", material.version);
    return ReadCurrentRows(dbs, KATALOG::K_VARI, assemblies, condition);
}

TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const QSet<TAssemblyKey>& assemblies)
{
    if (assemblies.size() == 1 && !assemblies.begin()->IsEmpty())
        return ReadAssemblyUsageRows(dbs, *assemblies.begin());
    QStringList numbers;
    for (const TAssemblyKey& assembly : assemblies)
        if (!assembly.IsEmpty())  // what all parts without a K_SACH would be found by
            numbers += assembly.number;
    // The query knows only numbers, so it may bring other versions: for A version 1, it also finds
    // A version 2. The rows are therefore compared with the full keys below.
    TArvRecords rows = ReadCurrentRows(dbs, KATALOG::K_SACH, numbers);
    rows.DeleteIf([&](const TArvRecord& row) {
        const TAssemblyKey item = ItemOfRow(row);
        return item.IsEmpty() || !assemblies.contains(item);
    });
    return rows;
}

QHash<TAssemblyKey, TArvRecords> ReadUsageRowsUpwards(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    // Each assembly that is met gets an entry, even if it has no rows, so callers may look up any
    // holder without checking. The entries also end cycles, since a holder that has one is not put
    // in the next level again.
    QHash<TAssemblyKey, TArvRecords> usages = {{assembly, {}}};
    QSet<TAssemblyKey> level = {assembly};
    while (!level.isEmpty()) {
        QSet<TAssemblyKey> nextLevel;
        for (const TArvRecord& row : ReadAssemblyUsageRows(dbs, level)) {
            usages[ItemOfRow(row)].Add(row);
            if (const TAssemblyKey holder = AssemblyOfRow(row); !usages.contains(holder)) {
                usages.insert(holder, {});
                if (!IsCatalogueRoot(holder))  // which nothing holds
                    nextLevel += holder;
            }
        }
        level = std::move(nextLevel);
    }
    return usages;
}
