// TPartsListModel: the rows and columns of a parts list, their order, and which row a hotspot stands for.
#pragma once

#include "catalogue/parts_list_row.h"
#include "fields/column_descriptions.h"

#include <functional>
#include <memory>

class TPartsListModel
{
public:
    // Rows. A wrong number is a std::out_of_range. A row stays where it is in memory until it is removed.
    int RowCount() const { return int(m_rows.size()); }
    bool IsValidRow(int row) const { return row >= 0 && row < RowCount(); }
    TStueckRow& Row(int row) { return *m_rows.at(size_t(row)); }
    const TStueckRow& Row(int row) const { return *m_rows.at(size_t(row)); }
    TStueckRow& AddRow(TStueckRow row = {});
    void SetRowCount(int count);
    void ClearRows() { SetRowCount(0); }
    void Reset();                         // the level and its columns too
    std::function<void()> OnRowsRemoved;  // for the form that shows them

    QString GetCellText(int column, int row) const { return Row(row).GetCellText(column); }
    void SetCellText(int column, int row, const QString& text) { Row(row).SetCellText(column, text); }
    QString GetDisplayText(int column, int row) const { return Row(row).GetDisplayText(column); }
    void SetDisplayText(int column, int row, const QString& text) { Row(row).SetDisplayText(column, text); }
    int LineCount(int row) const;  // of its tallest visible cell

    // The icons of a row. Where row or icon is missing: "", -1 and false.
    QString IconName(int row, int icon) const { return IconOf(row, icon).name; }
    int IconPluginIndex(int row, int icon) const { return IconOf(row, icon).pluginIndex; }
    bool IsPartIcon(int row, int icon) const { return IconOf(row, icon).IsPartIcon(); }

    // Columns, numbered as TStueckColumn tells
    QString levelName;
    TColDescriptions columns;
    int ColumnCount() const { return columns.Count(); }
    void SetColumnCount(int count) { columns.SetCount(count); }
    void ClearColumnDescriptions();

    // Sorting. Rows that are equal in all keys keep their order.
    void SortRows();
    void MakeFirstSortKey(int column);  // the one that is first already turns round
    int FirstSortKey() const;           // -1: none

    // Hotspots. Keys and sheets are compared exactly; a row that is missing has neither.
    int hotspotKeyColumn = ColumnIcons;
    int sheetColumn = -1;
    QString currentSheetId;
    void SetCurrentSheetId(const QString& id) { currentSheetId = id; }
    bool HasSheetColumn() const { return sheetColumn >= 0; }
    QString GetRowHotspotKey(int row) const { return CellOrEmpty(hotspotKeyColumn, row); }
    QString GetRowSheetId(int row) const { return CellOrEmpty(sheetColumn, row); }
    bool BelongsToCurrentSheet(int row) const;        // also when it names no sheet
    int IndexOfHotspotKey(const QString& key) const;  // the first row of the current sheet; or -1
    const TStueckRow* FindRowByHotspotKey(const QString& key) const;
    QStringList HotspotKeysOf(const QList<int>& rows) const;  // of those that belong to the current sheet

private:
    TImagePosRec IconOf(int row, int icon) const;
    QString CellOrEmpty(int column, int row) const { return IsValidRow(row) ? GetCellText(column, row) : ""; }
    std::vector<int> SortKeys() const;

    std::vector<std::unique_ptr<TStueckRow>> m_rows;
};
