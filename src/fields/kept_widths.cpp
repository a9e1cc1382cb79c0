#include "fields/kept_widths.h"

#include "fields/user_settings.h"
#include "interface/grid/string_grid.h"

void KeepColumnWidths(TNqStringGrid& grid, TArvUserSettings& settings, const QString& list,
                      const QStringList& fields)
{
    QList<TNqGridColumn> columns = grid.Columns();
    settings.PartsListSettings().ApplyColumns(list, fields, columns);
    grid.SetColumns(columns);
    QObject::disconnect(&grid, &TNqStringGrid::ColumnResized, &grid, nullptr);  // which knows earlier columns
    QObject::connect(&grid, &TNqStringGrid::ColumnResized, &grid, [=, &grid, &settings] {
        settings.PartsListSettings().StoreColumns(list, fields, grid.Columns());
    });
}
