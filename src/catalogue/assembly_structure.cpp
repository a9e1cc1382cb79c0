/*
 * Answers questions about the assembly tree from KATALOG rows: what lies directly below an
 * assembly, which assemblies hold others, how they are labelled and by what way one is reached.
 * The rows below an assembly come from one select where CanSelect allows it, otherwise from the
 * parts list functions of TArvDbs; both give TSortedRow, so the sorting doesn't care which was
 * used. The test OpensAnotherAssembly has a counterpart in SQL inside ReadHolders, and the two
 * must change together. No state is kept here between calls.
 */
#include "catalogue/assembly_structure.h"

#include "configuration/built_in_tables.h"
#include "configuration/data_versions.h"
#include "configuration/parts_list_description_io.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "database/lookups.h"
#include "database/node_captions.h"
#include "database/parts_list_select.h"
#include "database/usage_rows.h"
#include "sql/many_keys.h"

namespace {

struct TSortedRow
{
    TArvRecord row;
    QString sortText;
};

// A header row names its own assembly as the item. Without the second test, an assembly would
// count as its own sub-assembly.
bool OpensAnotherAssembly(const TArvRecord& row)
{
    return IsSubAssemblyRow(row) && !IsAssemblyHeaderRow(row);
}

// Gives the sort field of the assembly's level, or none.
TStuecklistenFelder GetSortFields(TArvDbs& dbs, const TAssemblyKey& assembly)
{
    const auto description = dbs.GetConfig().GetStuecklistenDescription();
    const TEbenenDaten* level = description->GetLevel(dbs.GetAssemblyLevel(assembly));
    TStuecklistenFelder fields;
    // A level without a description or a sort field leaves the list empty; the sort texts are then
    // empty too, and the running number alone decides the order.
    if (level && !level->sortField.isEmpty())
        fields.Add({.key = level->sortField});
    UpdateFelderFromDescription(fields, *dbs.GetConfig().GetDataBaseDescription());
    return fields;
}

std::vector<TSortedRow> ReadRowByRow(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                                     const TStuecklistenFelder& sortFields, bool useFilter)
{
    TArvRecords items = dbs.ReadPartsList(assembly, false, useFilter).rows;
    items.DeleteIf([](const TArvRecord& row) { return !IsSubAssemblyRow(row); });
    // Each position points into items, so items must not change before the texts have been read.
    std::vector<TPartsListPosition> positions;
    for (const TArvRecord& row : items)
        positions.push_back({{assembly, row.GetValue(KATALOG::K_LFDNR)}, &row});
    const std::vector<QStringList> sortTexts = dbs.GetPartsListTexts(language, sortFields, positions);
    std::vector<TSortedRow> rows;
    // rows.size() is the index of the current row, as it is read before the row is added: 2 for
    // the third. value(0) gives an empty text where there is no sort field.
    for (const TArvRecord& row : items)
        rows.push_back({row, sortTexts[rows.size()].value(0)});
    return rows;
}

// Matches the rows in the parts lists of the given assemblies that have something in K_SACH.
// Callers see to it that the list holds at least one assembly.
TSqlCondition NamesAnItemIn(const QList<TAssemblyKey>& assemblies)
{
    std::vector<TArvKey> keys;
    for (const TAssemblyKey& assembly : assemblies)
        keys.push_back(PartsListKey(assembly));
    TSqlCondition condition;
    condition.AddCondition(EqualsAnyKey(KATALOG, keys));
    condition.AddValueCondition({KATALOG, KATALOG::K_SACH}, "<>", QString());
    return condition;
}

std::vector<TSortedRow> ReadBySelect(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies,
                                     const QString& language, const TStuecklistenFelder& sortFields,
                                     bool useFilter)
{
    TStuecklistenFelder fields = sortFields;
    TPartsListSqlSelect select;
    select.BuildPartsListSelect(dbs, {}, language, GetCurrentPriceChoice(dbs), fields, false);
    // Replaces the condition from the build, which was given an empty assembly. It must therefore
    // follow the build, and it lets one select serve many assemblies.
    select.where = NamesAnItemIn(assemblies);
    // The first column holds the sort text only if the sort field still leads the list with which
    // the select was built. Otherwise the text stays empty, rather than taking over the value of
    // some other field.
    const bool hasSortText = sortFields.Count() > 0 && fields.GetItem(0).key == sortFields.GetItem(0).key;
    const TArvFilter* filter = useFilter && dbs.IsFilterActive() ? &dbs.GetFilter() : nullptr;

    std::vector<TSortedRow> rows;
    for (TArvDbsQuery query = dbs.OpenSelect(select); !query.Eof(); query.Next()) {
        TArvRecord row = ReadQueryRowIntoRecord(query, KATALOG, fields);
        // A position passes only if both its KATALOG part and its MAT part do. Both are taken from
        // the same query row, so the filter needs no query of its own here.
        if (filter && !(filter->RecordPasses(KATALOG, row) &&
                        filter->RecordPasses(MAT, ReadQueryRowIntoRecord(query, MAT, fields))))
            continue;
        if (OpensAnotherAssembly(row))
            rows.push_back({std::move(row), hasSortText ? query.ReadQueryFieldByIndex(0) : QString()});
    }
    return rows;
}

// A select sees the main database only, and finds no texts below data version 2.
bool CanSelect(TArvDbs& dbs)
{
    return !dbs.IsUpdateDataBaseActive() && dbs.GetConfig().GetDataVersion() >= firstWith::TextsByField;
}

// Where no row has to be looked at, an assembly is one row of the answer, however many it holds.
QList<TAssemblyKey> ReadHolders(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies)
{
    // May name an assembly once for each of its rows; the caller gathers them in a set.
    QList<TAssemblyKey> holders;
    if (!CanSelect(dbs)) {
        TArvRecords rows = dbs.ReadRecordsWhere(KATALOG, NamesAnItemIn(assemblies));
        rows.DeleteIf(std::not_fn(OpensAnotherAssembly));
        dbs.FilterPositions(rows);
        std::ranges::transform(rows, std::back_inserter(holders), AssemblyOfRow);
        return holders;
    }
    if (dbs.IsFilterActive() || dbs.MaySkipRows()) {
        for (const auto& [row, sortText] : ReadBySelect(dbs, assemblies, {}, {}, true))
            holders += AssemblyOfRow(row);
        return holders;
    }
    // The SQL form of "no header": item or version differs from that of the assembly. In assembly
    // A version 1, a row for A version 1 fails both comparisons, while A version 2 passes by the
    // second, which is why they are joined by Or.
    TSqlCondition isNoHeader;
    isNoHeader.AddFieldCondition({KATALOG, KATALOG::K_SACH}, "<>", {KATALOG, KATALOG::K_VARI});
    isNoHeader.AddFieldCondition({KATALOG, KATALOG::K_SVER}, "<>", {KATALOG, KATALOG::K_VER},
                                 TSqlConnector::Or);
    TSqlSelect select;
    select.distinct = true;
    select.mainTable = KATALOG;
    select.selectList.AddFields(KATALOG, {KATALOG::K_VARI, KATALOG::K_VER, KATALOG::K_ART});
    select.where = NamesAnItemIn(assemblies);
    select.where.AddCondition(isNoHeader);
    // K_ART is part of the distinct list, so an assembly comes once for each of its K_ART values,
    // and counts as a holder only by the row where that value is empty.
    for (TArvDbsQuery query = dbs.OpenSelect(select); !query.Eof(); query.Next())
        if (query.ReadQueryFieldByIndex(2).isEmpty())
            holders += TAssemblyKey{query.ReadQueryFieldByIndex(0), query.ReadQueryFieldByIndex(1)};
    return holders;
}

std::vector<TSortedRow> ReadRows(TArvDbs& dbs, const TAssemblyKey& assembly, const QString& language,
                                 const TStuecklistenFelder& sortFields, bool useFilter)
{
    return CanSelect(dbs) ? ReadBySelect(dbs, {assembly}, language, sortFields, useFilter)
                          : ReadRowByRow(dbs, assembly, language, sortFields, useFilter);
}

}  // namespace

std::vector<TSubAssembly> ReadSubAssemblies(TArvDbs& dbs, const TAssemblyKey& assembly,
                                            const QString& language, bool useFilter)
{
    std::vector<TSortedRow> rows = ReadRows(dbs, assembly, language, GetSortFields(dbs, assembly), useFilter);
    SortRows(rows, [](const TSortedRow& sorted) {
        return std::vector{TSortValue(sorted.sortText, TSortKind::Natural),
                           TSortValue(sorted.row.GetValue(KATALOG::K_LFDNR), TSortKind::Natural)};
    });
    // An assembly that stands at two positions is listed twice, each time with its own running
    // number.
    std::vector<TSubAssembly> found;
    for (const auto& [row, sortText] : rows)
        found.push_back({{row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)},
                         row.GetValue(KATALOG::K_LFDNR),
                         row.IsFromUpdate()});
    return found;
}

QList<TAssemblyKey> KeepThoseWithSubAssemblies(TArvDbs& dbs, QList<TAssemblyKey> assemblies)
{
    if (assemblies.isEmpty())
        return {};
    // Both the keys read from the rows and those asked for go through this form. Converting only
    // one side could drop assemblies that do have sub-assemblies.
    const auto comparable = [](const TAssemblyKey& assembly) {
        return QStringList{ComparableKeyValue(assembly.number), ComparableKeyValue(assembly.version)};
    };
    QSet<QStringList> holders;
    for (const TAssemblyKey& holder : ReadHolders(dbs, assemblies))
        holders += comparable(holder);
    assemblies.removeIf(
        [&](const TAssemblyKey& assembly) { return !holders.contains(comparable(assembly)); });
    return assemblies;
}

std::vector<std::optional<TAssemblyLabel>> ReadLabels(TArvDbs& dbs, const QList<TAssemblyKey>& assemblies,
                                                      const QString& language)
{
    std::vector<TArvKey> keys;
    for (const TAssemblyKey& assembly : assemblies)
        keys.push_back(AssemblyHeaderKey(assembly));
    const auto headers = ReadRecordOfEach(dbs, KATALOG, keys);
    // Captions are asked only for the headers that exist, in their order. The loop below takes the
    // next caption just where there is a header, which puts the gaps back: headers A, none, C give
    // captions a, c and labels a, none, c.
    std::vector<TArvRecord> found;
    for (const std::optional<TArvRecord>& header : headers)
        if (header)
            found.push_back(*header);
    QStringList captions = GetNodeCaptions(dbs, found, language);
    std::vector<std::optional<TAssemblyLabel>> labels(headers.size());
    for (size_t i = 0; i < headers.size(); ++i)
        if (headers[i])
            labels[i] = {captions.takeFirst(), headers[i]->GetValue(KATALOG::K_EBENE)};
    return labels;
}

// Upwards and breadth first: an assembly is used in few others, but holds many.
TAssemblyPath FindShortestWay(TArvDbs& dbs, const QList<TAssemblyKey>& starts, const TAssemblyKey& target,
                              bool useFilter)
{
    if (starts.contains(target))
        return {target};
    // Maps an assembly to the rows in which it is used, read once for all steps upwards. An
    // assembly without an entry gives no rows, which ends its branch.
    QHash<TAssemblyKey, TArvRecords> usages = ReadUsageRowsUpwards(dbs, target);
    // The ways wait in order of length, each beginning with the highest assembly reached so far.
    // If C is used in B and D, and B in the start A, the list goes from {C} to {B, C}, {D, C}, and
    // then {A, B, C} is returned.
    QList<TAssemblyPath> ways = {{target}};
    while (!ways.isEmpty()) {
        const TAssemblyPath way = ways.takeFirst();
        TArvRecords rows = usages.take(way.first());  // so each is passed once
        rows.DeleteIf(std::not_fn(OpensAnotherAssembly));
        if (useFilter)
            dbs.FilterPositions(rows);
        for (const TArvRecord& row : rows) {
            const TAssemblyKey holder = AssemblyOfRow(row);
            // Since shorter ways are taken first, the first one to touch a start is a shortest
            // one; among equals the order of the rows decides.
            ways += TAssemblyPath{holder} + way;
            if (starts.contains(holder))
                return ways.last();
        }
    }
    return {};
}
