/*
 * Copies, pastes and deletes parts of a table, with header and data rows counted as one sequence.
 * Copy fills m_cells with cell objects of its own, in row or column order, and notes the kind of
 * part; Paste goes ahead only for the same kind. For a row, m_row holds the row's own properties
 * besides its cells.
 */
#include "layout_editors/tables/table_clipboard.h"

int GetTableRowCount(const TPrintTableObject& table)
{
    return table.Headers.GetRowCount() + table.Rows.GetRowCount();
}

TPrintTableObjectRow& GetTableRow(const TPrintTableObject& table, int row)
{
    const int headers = table.Headers.GetRowCount();
    // With 2 header rows, row 1 is the second header row and row 3 is data row 1, counted from 0.
    return row < headers ? table.Headers.GetRow(row) : table.Rows.GetRow(row - headers);
}

void TTableCopyObject::Clear()
{
    m_cells.clear();
    m_part = TTablePart::Cell;
}

void TTableCopyObject::Copy(const TPrintTableObject& table, const TTablePlace& place)
{
    Clear();
    m_part = place.part;
    const auto add = [this](const TPrintTableObjectCell& cell) {
        auto copy = std::make_unique<TPrintTableObjectCell>();
        copy->CopyPropertiesFrom(cell);
        m_cells.push_back(std::move(copy));
    };
    // Handled before place.row is looked up, as a column's place needs no valid row.
    if (place.part == TTablePart::Column) {
        for (int row = 0; row < GetTableRowCount(table); ++row)
            add(GetTableRow(table, row).GetCell(place.column));
        return;
    }
    const TPrintTableObjectRow& row = GetTableRow(table, place.row);
    if (place.part == TTablePart::Cell) {
        add(row.GetCell(place.column));
        return;
    }
    for (int column = 0; column < row.GetCellCount(); ++column)
        add(row.GetCell(column));
    m_row = std::make_unique<TPrintTableObjectRow>();
    m_row->CopyPropertiesFrom(row);
}

void TTableCopyObject::Paste(TPrintTableObject& table, const TTablePlace& place) const
{
    // Past this check m_cells is not empty, so front() can be used below.
    if (!CanPaste(place.part))
        return;
    if (place.part == TTablePart::Row)
        PasteRow(table, place.row);
    else if (place.part == TTablePart::Column)
        PasteColumn(table, place.column);
    else
        GetTableRow(table, place.row).GetCell(place.column).CopyContentFrom(*m_cells.front());
}

void TTableCopyObject::PasteRow(TPrintTableObject& table, int row) const
{
    table.InsertRow(row);
    TPrintTableObjectRow& inserted = GetTableRow(table, row);
    inserted.CopyPropertiesFrom(*m_row);
    // With 3 copied cells and a row of 5, the last 2 keep what InsertRow gave them; with 5 copied
    // and a row of 3, the last 2 copies go unused.
    for (int column = 0; column < std::min(inserted.GetCellCount(), int(m_cells.size())); ++column)
        inserted.GetCell(column).CopyContentFrom(*m_cells[size_t(column)]);
}

// The column is as wide in the rows for which there was nothing to paste.
void TTableCopyObject::PasteColumn(TPrintTableObject& table, int column) const
{
    table.InsertColumn(column);
    for (int row = 0; row < std::min(GetTableRowCount(table), int(m_cells.size())); ++row)
        GetTableRow(table, row).GetCell(column).CopyPropertiesFrom(*m_cells[size_t(row)]);
    table.SetColumnAttributes(column, m_cells.front()->GetColumnAttributes());
}

void DeleteTablePart(TPrintTableObject& table, const TTablePlace& place)
{
    // For a single cell neither branch applies, and the table stays as it is.
    if (place.part == TTablePart::Row)
        table.DeleteRow(place.row);
    else if (place.part == TTablePart::Column)
        table.DeleteColumn(place.column);
}
