/*
 * Tells which rows can be ordered and which compete for the same callout, and turns chosen rows
 * into records for an order.
 */
#include "catalogue/row_ordering.h"

#include "catalogue/parts_list_model.h"
#include "configuration/built_in_tables.h"
#include "database/katalog_rows.h"
#include "database/order_flags.h"

bool IsRowOrderable(const TStueckRow& row) { return row.isOrderable && !IsOrderBlocked(row.status); }

QList<int> CollectSamePositionRows(const TPartsListModel& model, int row)
{
    // The row itself must be orderable, and at least one other has to share its key and sheet. If
    // only the rows 3 and 5 do, asking for either gives {3, 5}; if row 5 isn't orderable, both get
    // an empty list.
    const QString position = model.GetRowHotspotKey(row);
    if (model.hotspotKeyColumn < ColumnFirstField || position.isEmpty())
        return {};
    QList<int> rows;
    for (int other = 0; other < model.RowCount(); ++other)
        if (model.Row(other).isOrderable && model.GetRowHotspotKey(other) == position &&
            model.GetRowSheetId(other) == model.GetRowSheetId(row))
            rows += other;
    return rows.size() > 1 && rows.contains(row) ? rows : QList<int>();
}

TArvRecords PositionsOfRows(const TPartsListModel& model, const QList<int>& rows)
{
    TArvRecords positions;
    for (const int index : rows) {
        const TStueckRow& row = model.Row(index);
        TArvRecord position;
        for (const auto& [name, value] : PositionKey(row.position))
            position.SetValue(name, value);
        position.SetValue(KATALOG::K_MATNR, row.material.number);
        position.SetValue(KATALOG::K_MVER, row.material.version);
        positions.Add(position);
    }
    return positions;
}
