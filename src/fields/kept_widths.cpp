/*
 * Brings the kept widths to the screen, then stores each change that the user makes. Both
 * functions can be called again, since they drop the earlier connection first. The handlers refer
 * to the settings, which must therefore outlive the widget.
 */
#include "fields/kept_widths.h"

#include "fields/user_settings.h"
#include "interface/grid/string_grid.h"

#include <QScreen>
#include <QSplitter>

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

void KeepTreeWidth(QSplitter& splitter, TArvUserSettings& settings, const QString& key, int usualWidth)
{
    const int kept = settings.GetInt(key);
    // Nothing kept, or 0, gives the usual width. A kept width of 2500 becomes 1920 on a screen
    // that is 1920 wide.
    const int width = std::min(kept > 0 ? kept : usualWidth, splitter.screen()->geometry().width());
    splitter.setSizes({width, 1});  // the page takes the rest
    QObject::disconnect(&splitter, &QSplitter::splitterMoved, &splitter, nullptr);
    QObject::connect(&splitter, &QSplitter::splitterMoved, &splitter,
                     [=, &splitter, &settings] { settings.SetInt(key, splitter.sizes().first()); });
}
