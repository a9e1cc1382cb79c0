#include "database/usage_rows.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/many_keys.h"

#include <QSet>

namespace {

constexpr int valuesInQuery = 1000;  // servers take about twice as many parameters

TSqlSelect SelectAnyOf(const QString& field, const QStringList& values)
{
    TSqlSelect select;
    select.mainTable = KATALOG;
    select.where = EqualsAnyOf({KATALOG, field}, values);
    return select;
}

TArvRecords ReadStoredRows(TArvDbsNat& database, const QString& field, QStringList values)
{
    values.removeDuplicates();
    TArvRecords rows;
    for (qsizetype first = 0; first < values.size(); first += valuesInQuery)
        rows.AppendCopies(
            TArvDbsNat::ReadRows(database.OpenSelect(SelectAnyOf(field, values.mid(first, valuesInQuery)))));
    return rows;
}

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
TArvRecords ReadCurrentRows(TArvDbs& dbs, const QString& field, const QStringList& values)
{
    TArvRecords rows = ReadStoredRows(dbs, field, values);
    if (dbs.IsUpdateDataBaseActive()) {
        DropReplacedRows(*dbs.GetUpdateDataBase(), rows);
        for (const TArvRecord& update : ReadStoredRows(*dbs.GetUpdateDataBase(), field, values))
            rows.GetRecord(rows.Add(update)).SetFromUpdate(true);
    }
    rows.DeleteIf(std::mem_fn(&TArvRecord::IsDeleted));
    return rows;
}

}  // namespace

TAssemblyId AssemblyOfRow(const TArvRecord& row)
{
    return {row.GetField(KATALOG::K_VARI).value, row.GetField(KATALOG::K_VER).value};
}

TArvRecords ReadMaterialUsageRows(TArvDbs& dbs, const QString& material, const QString& version)
{
    return dbs.ReadRecords(KATALOG, {{KATALOG::K_MATNR, material}, {KATALOG::K_MVER, version}});
}

TArvRecords ReadAssemblyUsageRows(TArvDbs& dbs, const TAssemblyId& assembly)
{
    return dbs.ReadRecords(KATALOG,
                           {{KATALOG::K_SACH, assembly.number}, {KATALOG::K_SVER, assembly.version}});
}

QHash<TAssemblyId, TArvRecords> ReadUsageRowsUpwards(TArvDbs& dbs, const TAssemblyId& assembly)
{
    QHash<TAssemblyId, TArvRecords> usages = {{assembly, {}}};
    QSet<TAssemblyId> level = {assembly};
    while (!level.isEmpty()) {
        level.remove({});  // what all parts without a K_SACH would be found by
        QStringList numbers;
        for (const TAssemblyId& item : std::as_const(level))
            numbers += item.number;
        QSet<TAssemblyId> nextLevel;
        for (const TArvRecord& row : ReadCurrentRows(dbs, KATALOG::K_SACH, numbers)) {
            const TAssemblyId item = {row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)};
            if (!level.contains(item))
                continue;
            usages[item].Add(row);
            if (const TAssemblyId holder = AssemblyOfRow(row); !usages.contains(holder)) {
                usages.insert(holder, {});
                nextLevel += holder;
            }
        }
        level = std::move(nextLevel);
    }
    return usages;
}
