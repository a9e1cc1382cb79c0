/*
 * Reads the successors or predecessors of a part from the HISTORY table into a tree, finds what
 * can be ordered in it and makes order positions of the chosen items. ReadPartChains stores in
 * each item whether it can be ordered and how many pieces replace one of the part asked about; the
 * search functions and CollectOrderParts rely on these values. The searches return pointers into
 * the tree, so it must outlive them and stay unchanged.
 */
#include "information/part_chains.h"

#include "configuration/built_in_tables.h"
#include "configuration/parts_list_description.h"
#include "database/catalogue_database.h"
#include "database/database_keys.h"
#include "database/katalog_rows.h"
#include "database/order_flags.h"
#include "database/part_history.h"

#include <cmath>
#include <numeric>

namespace {

std::optional<TArvRecord> ReadMaterial(TArvDbs& dbs, const TMaterialKey& material)
{
    return dbs.ReadRecord(MAT, {{MAT::M_MATNR, material.number}, {MAT::M_VER, material.version}});
}

// H_MENGE new parts replace one old part. Earlier data versions lack the field.
double NewPartsForOld(const TArvRecord& row)
{
    const double count = TextToFloatWithDot(row.GetValue(HISTORY::H_MENGE));
    // Anything not above 0 counts as 1, so the division for predecessors never meets a zero.
    return count > 0 ? count : 1;
}

// Looks rows up by the from fields and takes the next part from the to fields; swapping the two
// reverses the direction. path holds the items on the way down to the current one.
struct TChainReader
{
    TArvDbs& dbs;
    bool newer;
    QStringList from = {HISTORY::H_MATNR_A, HISTORY::H_MVER_A};
    QStringList to = {HISTORY::H_MATNR_N, HISTORY::H_MVER_N};
    QList<TMaterialKey> path = {};

    void AddHistoryLevel(THistoryItemData& parent)
    {
        for (const TArvRecord& row : dbs.ReadRecords(
                 HISTORY, {{from[0], parent.material.number}, {from[1], parent.material.version}})) {
            THistoryItemData item = {{row.GetValue(to[0]), row.GetValue(to[1])}, row};
            item.isRecursion = path.contains(item.material);
            // A repeated part is kept as a leaf, so that it can be shown, but it isn't read
            // further, or the recursion would not end. It stays not orderable and so is never
            // counted.
            if (!item.isRecursion) {
                // Factors multiply along the chain: with 2 and then 3 new for one old, the second
                // successor has 1 * 2 * 3 = 6. For predecessors, the same steps give 1 / 3 / 2, a
                // sixth.
                item.perPiece =
                    newer ? parent.perPiece * NewPartsForOld(row) : parent.perPiece / NewPartsForOld(row);
                item.materialRow = ReadMaterial(dbs, item.material);
                item.isOrderable = IsOrderableInHistory(dbs.GetConfig(), row, item.materialRow);
                path.append(item.material);
                AddHistoryLevel(item);
                // Taken off again, so the same part in a neighbouring branch isn't a recursion.
                path.removeLast();
            }
            parent.next.push_back(std::move(item));
        }
    }
};

}  // namespace

THistoryItemData ReadPartChains(TArvDbs& dbs, const TRelInfoPart& part, bool newer)
{
    THistoryItemData root = {part.material};
    root.materialRow = ReadMaterial(dbs, root.material);
    // The part itself is judged by its position, its successors and predecessors by their history
    // rows.
    root.isOrderable = IsPartOrderable(dbs, part.position, part.material);
    TChainReader reader = {dbs, newer};
    if (!newer)
        std::swap(reader.from, reader.to);
    reader.AddHistoryLevel(root);
    return root;
}

// Counts the item and everything below it. A part that stands in two branches counts twice.
static int CountOrderable(const THistoryItemData& chains)
{
    return std::transform_reduce(chains.next.begin(), chains.next.end(), int(chains.isOrderable), std::plus(),
                                 CountOrderable);
}

// The count includes the item itself, so 1 means that nothing below it can be ordered.
bool IsLatestSuccessor(const THistoryItemData& item) { return item.isOrderable && CountOrderable(item) == 1; }

// In a chain A, B, C where only A and B can be ordered, the result is B: A has a count of 2, and C
// can't be ordered.
QList<const THistoryItemData*> FindLatestSuccessors(const THistoryItemData& chains)
{
    QList<const THistoryItemData*> latest;
    if (IsLatestSuccessor(chains))
        latest += &chains;
    for (const THistoryItemData& next : chains.next)
        latest += FindLatestSuccessors(next);
    return latest;
}

const THistoryItemData* FindOnlyOrderable(const THistoryItemData& chains)
{
    // With a count of 1 the list has exactly one entry. With 0 or several there is no single
    // answer, and the result is null.
    return CountOrderable(chains) == 1 ? FindLatestSuccessors(chains).value(0) : nullptr;
}

bool IsOfferedForOlder(TArvDbs& dbs, const THistoryItemData& predecessors)
{
    const auto isOffered = [&](const THistoryItemData& newer) {
        return newer.isOrderable && newer.material == predecessors.material;
    };
    // Only the direct successors of each direct predecessor are compared. CheckPartHistory goes
    // first and saves reading chains where there are none.
    return std::ranges::any_of(predecessors.next, [&](const THistoryItemData& older) {
        return CheckPartHistory(dbs, older.material, false, true) &&
               std::ranges::any_of(ReadPartChains(dbs, {.material = older.material}, true).next, isOffered);
    });
}

// The item must have a materialRow, which is dereferenced unchecked; both callers test it first.
static QString GetPriceText(TArvDbs& dbs, const THistoryItemData& item, const TStuecklistenFeld& field)
{
    TStuecklistenFelder price;
    price.Add(field);
    return dbs.GetPartsListRowTexts({}, price, {{}, nullptr, &*item.materialRow}).value(0);
}

QString GetHistoryText(TArvDbs& dbs, const THistoryItemData& item, const TStuecklistenFeld& field,
                       const QString& language)
{
    const QString table = field.GetTableName();
    const QString name = field.GetFieldName();
    if (table == PREISE && item.materialRow)
        return GetPriceText(dbs, item, field);
    const std::optional<TArvRecord>& row = table == MAT ? item.materialRow : item.historyRow;
    // Dashes stand for a missing row or a table that has no row here, such as prices without a
    // material row. The part number is known even then, from the item's key.
    if (!row || (table != MAT && table != HISTORY))
        return table == MAT && name == MAT::M_MATNR ? item.material.number : QString("---");
    if (dbs.GetConfig().GetDataBaseDescription()->IsMultiLanguageField(table, name))
        return dbs.GetTableFieldText(table, name, language, row->GetValue(name));
    return row->GetValue(name);
}

bool HavePrices(TArvDbs& dbs, const THistoryItemData& chains, const TStuecklistenFeld& field)
{
    // Stops at the first price found, as each one costs a query.
    return (chains.materialRow && !GetPriceText(dbs, chains, field).isEmpty()) ||
           std::ranges::any_of(chains.next,
                               [&](const THistoryItemData& next) { return HavePrices(dbs, next, field); });
}

TArvRecord MakeOrderPosition(const TRelInfoPart& part)
{
    TArvRecord position;
    position.SetValue(KATALOG::K_VARI, part.position.assembly.number);
    position.SetValue(KATALOG::K_VER, part.position.assembly.version);
    position.SetValue(KATALOG::K_LFDNR, part.position.runningNumber);
    position.SetValue(KATALOG::K_MATNR, part.material.number);
    position.SetValue(KATALOG::K_MVER, part.material.version);
    position.SetValue(KATALOG::K_MENGE, part.quantity);
    return position;
}

static double QuantityOf(const TArvConfig& config, const TRelInfoPart& part, const TArvRecords& partsList)
{
    // With the setting for one piece, the parts list isn't consulted; a quantity given with the
    // part still counts.
    const int row =
        config.Read(keys::OrdersOnePiece) ? -1 : partsList.IndexOfValues(PositionKey(part.position));
    const QString listed = row < 0 ? QString() : partsList.GetRecord(row).GetValue(KATALOG::K_MENGE);
    // The part's own quantity goes before that of the parts list: "0" and "4" give 4, and if
    // neither is above 0, the result is 1.
    for (const QString& text : {part.quantity, listed})
        if (const double quantity = TextToFloatWithDot(text); quantity > 0)
            return quantity;
    return 1;
}

// Pieces stay whole: three new ones, of which two replace an old one, are two old ones.
static double QuantityInPlaceOf(double quantity, const THistoryItemData& item)
{
    const double exact = quantity * item.perPiece;
    // The small deduction keeps rounding noise from adding a piece: 2.0000000004 gives 2, not 3. A
    // quantity that isn't whole, such as 2.5 metres at 0.5, stays exact at 1.25.
    return quantity == std::floor(quantity) ? std::ceil(exact - 1e-6) : exact;
}

TArvRecords CollectOrderParts(TArvDbs& dbs, const TRelInfoPart& part,
                              const QList<const THistoryItemData*>& chosen)
{
    const TArvRecords rows = dbs.ReadRecords(KATALOG, PartsListKey(part.position.assembly));
    const double quantity = QuantityOf(dbs.GetConfig(), part, rows);
    TArvRecords positions;
    for (const THistoryItemData* item : chosen) {
        TRelInfoPart ordered = part;
        ordered.material = item->material;
        ordered.quantity = FloatToTextWithDot(QuantityInPlaceOf(quantity, *item));
        // The part itself has no history row and keeps the position asked for, even if the list
        // has it elsewhere too.
        const int own = item->historyRow ? rows.IndexOfValues(MaterialUsesKey(item->material)) : -1;
        if (own >= 0)
            ordered.position.runningNumber = rows.GetRecord(own).GetValue(KATALOG::K_LFDNR);
        positions.Add(MakeOrderPosition(ordered));
    }
    return positions;
}
