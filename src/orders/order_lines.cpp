/*
 * Lays out and fills the grids of order lines, builds the menu of a line, and replaces parts that
 * are about to be added by those chosen from their history. SetOrderGridColumns makes the columns
 * and ShowOrderLines then fills the rows, so both need the same order columns and the same number
 * of flags, in the same order. Where a line or an addition lacks something, the catalogue row at
 * its position is read. Nothing is kept here between calls.
 */
#include "orders/order_lines.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "database/katalog_rows.h"
#include "fields/kept_widths.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "frame/frame_keys.h"
#include "information/history_page.h"
#include "interface/forms/control_tools.h"
#include "interface/grid/grid_texts.h"
#include "interface/grid/string_grid.h"
#include "interface/style/looks.h"
#include "orders/order_fields.h"

#include <QMenu>

namespace {

// A position without a catalogue row gives a default record, so callers don't have to test for a
// missing one.
TArvRecord RowAt(TArvDbs& dbs, const TPositionKey& position)
{
    return dbs.ReadRecord(KATALOG, PositionKey(position)).value_or(TArvRecord());
}

QList<TNqGridColumn> MakeGridColumns(const std::vector<TOrderColumn>& columns, const QFont& font,
                                     const QStringList& flagCaptions)
{
    const int charWidth = GetFontCharWidth(font);
    // The line number takes column 0, the flags come next and the order columns last.
    // ShowOrderLines builds its texts in this order.
    QList<TNqGridColumn> grid = {{.caption = "!!Nr.", .width = Scaled(56), .kind = TNqFieldKind::Number}};
    for (const QString& caption : flagCaptions)
        grid += TNqGridColumn{.caption = caption, .width = Scaled(48), .kind = TNqFieldKind::Boolean};
    // A field of width 6 with a caption of 10 characters gets 10 character widths plus the margin,
    // so the caption counts as much as the values.
    for (const TOrderColumn& column : columns)
        grid += TNqGridColumn{.caption = column.caption,
                              .width = charWidth * std::max(column.field.width, int(column.caption.size())) +
                                       Scaled(16),
                              .kind = column.isNumber ? TNqFieldKind::Number : TNqFieldKind::Text};
    // The number column is there even without any others, so there is an element to dereference.
    // Of several equally wide columns the first one stretches.
    std::ranges::max_element(grid, {}, &TNqGridColumn::width)->stretches = true;
    return grid;
}

void RequestInfo(TArvForm& page, const QString& infoPage, const TOrderLine& line)
{
    // The item comes from the catalogue row, but the material from the line: for a successor, the
    // position is that of the part which it replaces.
    const TArvRecord row = RowAt(page.GetDbs(), line.position);
    page.RequestPartRelatedInfo(infoPage,
                                {.position = line.position,
                                 .item = {row.GetValue(KATALOG::K_SACH), row.GetValue(KATALOG::K_SVER)},
                                 .material = line.Material()});
}

QString CellText(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values)
{
    const TStuecklistenFeld& field = column.field;
    return column.isNumber ? GetOrderValueText(form, column, values)
                           : form.GetVis().GetCellText(field.GetTableName(), field.GetFieldName(),
                                                       values.Get(column.key), form.GetDatabaseLanguage());
}

}  // namespace

QList<TBasketAddition> WithSuccessors(TArvForm& owner, const QList<TBasketAddition>& additions,
                                      bool asksForOnlyOne)
{
    QList<TBasketAddition> resolved;
    for (TBasketAddition addition : additions) {
        if (!addition.resolvesHistory) {
            resolved += addition;
            continue;
        }
        if (addition.material.number.isEmpty())
            addition.material = MaterialOfRow(RowAt(owner.GetDbs(), addition.position));
        TArvRecords chosen;
        // One cancelled question drops the whole result, even what is already resolved: when the
        // third of three additions is cancelled, none is returned.
        if (ChooseOrderPartsByHistory(owner, addition.position, addition.material, addition.quantity, chosen,
                                      asksForOnlyOne) != ModalOk)
            return {};
        // One addition can turn into several parts. They take over asksUser from the addition that
        // they stand for.
        for (TBasketAddition& part : AdditionsOf(chosen, false)) {
            part.asksUser = addition.asksUser;
            resolved += part;
        }
    }
    return resolved;
}

void SetOrderGridColumns(TNqStringGrid& grid, TArvForm& form, const QString& name,
                         const std::vector<TOrderColumn>& columns, const QStringList& flagCaptions)
{
    QStringList keys;
    for (const TOrderColumn& column : columns)
        keys += column.key;
    grid.SetColumns(MakeGridColumns(columns, form.font(), flagCaptions));
    KeepColumnWidths(grid, form.GetUserSettings(), name, keys);
}

void ShowOrderLines(TNqStringGrid& grid, const TArvForm& form, const std::vector<TOrderColumn>& columns,
                    const QList<TOrderGridRow>& rows)
{
    // Must be asked before the row count is set, since it decides below whether the first row gets
    // selected.
    const bool wasEmpty = grid.RowCount() == 0;
    grid.SetRowCount(int(rows.size()));
    for (int row = 0; row < rows.size(); ++row) {
        QStringList texts = {QString::number(row + 1)};
        for (const bool flag : rows[row].flags)
            texts += BoolToText(flag);
        // The value with the most line breaks sets the height of the row: "a\nb" beside "c" has
        // one break and makes two lines.
        qsizetype lineBreaks = 0;
        for (const TOrderColumn& column : columns) {
            texts += CellText(form, column, rows[row].values);
            lineBreaks = std::max(lineBreaks, rows[row].values.Get(column.key).count(u'\n'));
        }
        for (int column = 0; column < texts.size(); ++column)
            grid.Row(row).SetText(column, texts[column]);
        grid.Row(row).SetLineCount(int(lineBreaks) + 1);
    }
    grid.ShowWholeNumbers();
    // Where another viewer has deleted the selected line, none is selected until the user does it.
    if (wasEmpty && !rows.isEmpty())
        grid.SelectRow(0);
}

void ShowOrderLineMenu(TArvForm& page, const TPageHost& host, const TNqStringGrid& grid, const QPoint& point,
                       const TOrderLine& chosen)
{
    // The menu entries work on this completed line. Those for related information stay disabled if
    // it still has no material number.
    const TOrderLine line = WithMaterial(page.GetDbs(), page.GetDatabaseLanguage(), chosen);
    const QPoint onScreen = grid.viewport()->mapToGlobal(point);
    const auto addInfo = [&](QMenu& menu, const QString& caption, const QString& infoPage) {
        menu.addAction(TranslateText(caption), [&page, infoPage, line] { RequestInfo(page, infoPage, line); })
            ->setEnabled(!line.Material().number.isEmpty());
    };
    QMenu menu;
    if (host.HasRelatedInfo())
        addInfo(menu, "!!Zusatzinformationen", {});
    if (host.IsRelatedInfoPageVisible(keys::PartRelatedInfo, keys::UsagePage))
        addInfo(menu, "!!Verwendung", keys::UsagePage);
    menu.addSeparator();
    menu.addAction(TranslateText("!!Bestellliste kopieren"),
                   [&grid] { CopyAllRowsToClipboard(grid, true, true); });
    menu.addAction(TranslateText("!!Kopieren"),
                   [&grid, onScreen] { CopyGridCellAtPoint(grid, onScreen, true); });
    menu.exec(onScreen);
}
