// TTableCopyObject: a cell, a row or a column of a table that was copied, to be pasted into any table.
#pragma once

#include "layouts/table_object.h"

// Rows count through the header and on through the data rows.
int GetTableRowCount(const TPrintTableObject& table);
TPrintTableObjectRow& GetTableRow(const TPrintTableObject& table, int row);

enum class TTablePart
{
    Cell,
    Row,
    Column
};

struct TTablePlace
{
    TTablePart part = TTablePart::Cell;
    int row = 0;
    int column = 0;
};

class TTableCopyObject
{
public:
    void Clear();
    void Copy(const TPrintTableObject& table, const TTablePlace& place);
    bool CanPaste(TTablePart part) const { return !m_cells.empty() && part == m_part; }
    // A row or a column is inserted at the place. Cells that one side has more than the other are left out.
    void Paste(TPrintTableObject& table, const TTablePlace& place) const;

private:
    void PasteRow(TPrintTableObject& table, int row) const;
    void PasteColumn(TPrintTableObject& table, int column) const;

    TTablePart m_part = TTablePart::Cell;
    std::vector<std::unique_ptr<TPrintTableObjectCell>> m_cells;
    std::unique_ptr<TPrintTableObjectRow> m_row;  // for its own properties
};

void DeleteTablePart(TPrintTableObject& table, const TTablePlace& place);  // a row or a column
