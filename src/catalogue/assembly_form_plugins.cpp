/*
 * Lets plugins add information to the rows of the parts list and to the current drawing. What a
 * plugin is asked about is described by a TItemInfoSubject, of kind "K" for a row and "I" for a
 * drawing. A plugin is known by its index, which must lie below GetItemInfoPluginCount. It is
 * queried first, and its icon or its information follows only if it agrees.
 */
#include "catalogue/assembly_form.h"
#include "catalogue/drawing_list_form.h"
#include "database/catalogue_database.h"
#include "frame/plugin_manager.h"
#include "interface/grid/string_grid.h"

int TFormStdStueckListe::GetItemInfoPluginCount() const
{
    // Zero without a plugin manager, so loops up to this count never touch the manager. The icon
    // and display methods do not check for it themselves.
    return HasApiPluginManager() ? GetApiPluginManager().GetItemInfoPluginCount() : 0;
}

QString TFormStdStueckListe::GetRowMaterialText(int index) const
{
    if (!Grid().Model().IsValidRow(index))
        return {};
    const TStueckRow& row = Grid().Model().Row(index);
    const int column = TextNumberColumn();
    // The text column of the list is preferred; the database is asked only if there is none.
    return column >= 0 ? row.GetCellText(column)
                       : GetDbs().GetMaterialText(GetDatabaseLanguage(), row.material);
}

TItemInfoSubject TFormStdStueckListe::SubjectOfRow(int row) const
{
    return {"K", PartOfRow(row), GetRowMaterialText(row)};
}

bool TFormStdStueckListe::QueryItemInfo(int plugin, int row) const
{
    // The row is checked first, because SubjectOfRow would read it from the model.
    return Grid().Model().IsValidRow(row) && GetApiPluginManager().QueryItemInfo(plugin, SubjectOfRow(row));
}

QIcon TFormStdStueckListe::GetItemInfoIcon(int plugin, int row) const
{
    return GetApiPluginManager().GetItemInfoIcon(plugin, SubjectOfRow(row));
}

void TFormStdStueckListe::ShowRowItemInfo(int plugin, int row)
{
    const TNqStringGrid& list = Grid().GridListe();
    // The information opens at the lower right corner of the row's icon cell, converted to screen
    // coordinates.
    const QRect cell = list.visualRect(list.model()->index(row, ColumnIcons));
    GetApiPluginManager().ShowItemInfo(plugin, list.viewport()->mapToGlobal(cell.bottomRight()),
                                       SubjectOfRow(row));
}

std::optional<TItemInfoSubject> TFormStdStueckListe::SubjectOfDrawing() const
{
    const TImageData* sheet = CurrentSheet();
    // An ID or a version alone is enough; a sheet with neither has no drawing to ask about.
    if (!sheet || (sheet->ImageId.isEmpty() && sheet->ImageVersion.isEmpty()))
        return std::nullopt;
    return TItemInfoSubject{.kind = "I", .drawing = {sheet->ImageId, sheet->ImageVersion}};
}

void TFormStdStueckListe::ShowDrawingPluginButtons()
{
    // Removing the old buttons first keeps repeated calls from adding them twice. Without a
    // drawing none come back.
    Grid().HidePluginButtons();
    const std::optional<TItemInfoSubject> drawing = SubjectOfDrawing();
    for (int plugin = 0; drawing && plugin < GetItemInfoPluginCount(); ++plugin)
        if (GetApiPluginManager().QueryItemInfo(plugin, *drawing))
            if (const QIcon icon = GetApiPluginManager().GetItemInfoIcon(plugin, *drawing); !icon.isNull())
                Grid().AddPluginButton(icon, {}, plugin);
}

void TFormStdStueckListe::DrawingPluginButtonClicked(int plugin)
{
    const std::optional<TItemInfoSubject> drawing = SubjectOfDrawing();
    // Asked again, because the plugin's answer may have changed since the button was made.
    if (drawing && plugin < GetItemInfoPluginCount() && GetApiPluginManager().QueryItemInfo(plugin, *drawing))
        GetApiPluginManager().ShowItemInfo(plugin, Grid().DrawingPanel().mapToGlobal(QPoint(20, 20)),
                                           *drawing);
}
