#include "information/part_chains.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"

namespace {

bool IsSet(const std::optional<TArvRecord>& row, const QString& flag)
{
    return row && TextToBool(row->GetValue(flag));
}

std::optional<TArvRecord> ReadMaterial(TArvDbs& dbs, const THistoryItemData& item)
{
    return dbs.ReadRecord(MAT, {{MAT::M_MATNR, item.material}, {MAT::M_VER, item.version}});
}

bool IsStartPartOrderable(TArvDbs& dbs, const TRelInfoPart& part, const std::optional<TArvRecord>& material)
{
    const int dataVersion = dbs.GetConfig().GetDataVersion();
    if (dataVersion < 16 || !IsSet(material, MAT::M_BESTFLAG))
        return false;
    const TArvKey position = {{KATALOG::K_VARI, part.assembly},
                              {KATALOG::K_VER, part.assemblyVersion},
                              {KATALOG::K_LFDNR, part.runningNumber}};
    return dataVersion < 30 || IsSet(dbs.ReadRecord(KATALOG, position), KATALOG::K_BESTFLAG);
}

struct TChainReader
{
    TArvDbs& dbs;
    QStringList from;  // the fields of HISTORY with number and version
    QStringList to;
    bool ordersByHistory;
    QList<QStringList> path = {};

    void AddHistoryLevel(THistoryItemData& parent)
    {
        for (const TArvRecord& row :
             dbs.ReadRecords(HISTORY, {{from[0], parent.material}, {from[1], parent.version}})) {
            THistoryItemData item = {row.GetValue(to[0]), row.GetValue(to[1]), row};
            const QStringList part = {item.material, item.version};
            item.isRecursion = path.contains(part);
            if (!item.isRecursion) {
                item.materialRow = ReadMaterial(dbs, item);
                item.isOrderable = ordersByHistory ? IsSet(row, HISTORY::H_BESTFLAG)
                                                   : IsSet(item.materialRow, MAT::M_BESTFLAG);
                path.append(part);
                AddHistoryLevel(item);
                path.removeLast();
            }
            parent.next.push_back(std::move(item));
        }
    }
};

}  // namespace

THistoryItemData ReadPartChains(TArvDbs& dbs, const TRelInfoPart& part, bool newer, bool ordersByHistory)
{
    THistoryItemData root = {part.material, part.materialVersion};
    root.materialRow = ReadMaterial(dbs, root);
    root.isOrderable = IsStartPartOrderable(dbs, part, root.materialRow);
    TChainReader reader = {dbs,
                           {HISTORY::H_MATNR_A, HISTORY::H_MVER_A},
                           {HISTORY::H_MATNR_N, HISTORY::H_MVER_N},
                           ordersByHistory && dbs.GetConfig().GetDataVersion() >= 36};
    if (!newer)
        std::swap(reader.from, reader.to);
    reader.AddHistoryLevel(root);
    return root;
}

QString GetHistoryText(TArvDbs& dbs, const THistoryItemData& item, const TStuecklistenFeld& field,
                       const QString& language)
{
    const QString table = field.GetTableName();
    const QString name = field.GetFieldName();
    const std::optional<TArvRecord>& row = table == MAT ? item.materialRow : item.historyRow;
    if (!row || (table != MAT && table != HISTORY))
        return table == MAT && name == MAT::M_MATNR ? item.material : QString("---");
    if (dbs.GetConfig().GetDataBaseDescription()->IsMultiLanguageField(table, name))
        return dbs.GetTableFieldText(table, name, language, row->GetValue(name));
    return row->GetValue(name);
}

TArvRecord MakeOrderPosition(const TRelInfoPart& part, const QString& quantity)
{
    TArvRecord position;
    position.SetValue(KATALOG::K_VARI, part.assembly);
    position.SetValue(KATALOG::K_VER, part.assemblyVersion);
    position.SetValue(KATALOG::K_LFDNR, part.runningNumber);
    position.SetValue(KATALOG::K_MATNR, part.material);
    position.SetValue(KATALOG::K_MVER, part.materialVersion);
    position.SetValue(KATALOG::K_MENGE, quantity);
    return position;
}

TArvRecords CollectOrderParts(TArvDbs& dbs, const TRelInfoPart& part,
                              const QList<const THistoryItemData*>& chosen)
{
    const TArvRecords rows =
        dbs.ReadRecords(KATALOG, {{KATALOG::K_VARI, part.assembly}, {KATALOG::K_VER, part.assemblyVersion}});
    TArvRecords positions;
    for (const THistoryItemData* item : chosen) {
        TRelInfoPart ordered = part;
        QString quantity = "1";
        if (item->historyRow) {
            ordered.material = item->material;
            ordered.materialVersion = item->version;
            const int own =
                rows.IndexOfValues({{KATALOG::K_MATNR, item->material}, {KATALOG::K_MVER, item->version}});
            if (own >= 0)
                ordered.runningNumber = rows.GetRecord(own).GetValue(KATALOG::K_LFDNR);
            if (dbs.GetConfig().GetDataVersion() >= 36)
                quantity = item->historyRow->GetValue(HISTORY::H_MENGE);
            else
                quantity = own < 0 ? QString() : rows.GetRecord(own).GetValue(KATALOG::K_MENGE);
        }
        positions.Add(MakeOrderPosition(ordered, quantity));
    }
    return positions;
}
