/*
 * Keeps the grid of a table regular while columns and rows are added, deleted, loaded or copied. A
 * column is no object of its own but the cells at one index in all header and data rows. Inserting
 * and deleting therefore rearrange the cells of each row and end in SetColumnCount, which evens
 * out the rows and calls ColumnsChanged.
 */
#include "layouts/table_object.h"

#include "layouts/layout_editors.h"

TPrintTableObject::TPrintTableObject(TPrintConfigBaseObject* owner) : TPrintPageObject(owner)
{
    Name.Visible = Align.Visible = false;
    Pos.Position.height = 2000;
    Pos.Position.allowsAutoHeight = true;
    Rows.SetRowCount(1);
    Rows.GetRow(0).SetCellCount(3);
    Headers.SetRowCount(1);
}

std::vector<TPrintTableObjectRow*> TPrintTableObject::AllRows() const
{
    std::vector<TPrintTableObjectRow*> rows = Headers.GetRows();
    std::ranges::copy(Rows.GetRows(), std::back_inserter(rows));
    return rows;
}

// Cells that come back, and those of a stored table, need not agree on their column's attributes.
void TPrintTableObject::SetColumnCount(int count)
{
    for (TPrintTableObjectRow* row : AllRows())
        row->SetCellCount(count);
    // The first data row is the model: where rows disagree, its attributes replace those of the
    // header and of the lower rows.
    for (int column = 0; column < count; ++column)
        for (const TPrintTableObjectRow* row : AllRows())
            row->GetCell(column).SetColumnAttributes(GetColumnAttributes(column));
    ColumnsChanged();
}

TTableColumnAttributes TPrintTableObject::GetColumnAttributes(int column) const
{
    return Rows.GetRowCount() > 0 ? Rows.GetCell(column, 0).GetColumnAttributes() : TTableColumnAttributes();
}

void TPrintTableObject::SetColumnAttributes(int column, const TTableColumnAttributes& attributes)
{
    for (const TPrintTableObjectRow* row : AllRows())
        row->GetCell(column).SetColumnAttributes(attributes);
    ColumnsChanged();
}

void TPrintTableObject::InsertColumn(int column)
{
    const int last = GetColumnCount();
    for (TPrintTableObjectRow* row : AllRows()) {
        // The new cell is added at the end and then moved into place: with three columns and an
        // insertion at 1, cell 3 moves to 1.
        row->SetCellCount(last + 1);
        row->MoveChild(last, std::clamp(column, 0, last));
    }
    SetColumnCount(last + 1);
}

void TPrintTableObject::DeleteColumn(int column)
{
    const int last = GetColumnCount() - 1;
    if (column < 0 || column > last || last == 0)
        return;
    // The column goes to the end of each row, because SetColumnCount cuts there.
    for (TPrintTableObjectRow* row : AllRows())
        row->MoveChild(column, last);
    SetColumnCount(last);
}

void TPrintTableObject::ExchangeColumns(int a, int b)
{
    if (std::max(a, b) >= GetColumnCount())
        return;
    for (TPrintTableObjectRow* row : AllRows())
        row->SwapChildren(a, b);
}

void TPrintTableObject::RemoveTemporaryColumns()
{
    // Runs backwards because a deletion moves the following columns down by one; going upwards
    // would skip the neighbour of a deleted column.
    for (int column = GetColumnCount() - 1; column >= 0; --column)
        if (GetColumnAttributes(column).temporary)
            DeleteColumn(column);
}

double TPrintTableObject::GetTableWidth(double placedWidth) const
{
    double width = 0;
    bool isDynamic = false;
    for (int column = 0; column < GetColumnCount(); ++column) {
        if (const TTableColumnAttributes attributes = GetColumnAttributes(column); attributes.visible) {
            width += attributes.width;
            isDynamic |= attributes.dynamic;
        }
    }
    // Visible widths of 50 and 70 give 120. With a dynamic column and a place of 180 the table
    // takes 180, but in a place of 100 it stays at 120.
    return isDynamic ? std::max(width, placedWidth) : width;
}

void TPrintTableObject::InsertRow(int index)
{
    // With one header row, index 2 is data row 1. An index behind the last data row inserts
    // nothing.
    const int dataRow = index - Headers.GetRowCount();
    if (dataRow < 0)
        Headers.InsertRow(index);
    else if (dataRow < Rows.GetRowCount())
        Rows.InsertRow(dataRow);
}

void TPrintTableObject::DeleteRow(int index)
{
    const int dataRow = index - Headers.GetRowCount();
    if (dataRow < 0)
        Headers.DeleteRow(index);
    else if (Rows.GetRowCount() > 1)
        Rows.DeleteRow(dataRow);
}

// A column that is wider than the table was designed keeps its width, and its texts are measured by that.
QRectF TPrintTableObject::GetDesignClipRect() const
{
    QRectF rect = GetDesignRect();
    rect.setWidth(std::max(rect.width(), GetTableWidth(0)));
    return rect;
}

void TPrintTableObject::Assign(const TPrintConfigBaseObject& source)
{
    CopyPropertiesFrom(source);
    if (const auto* table = dynamic_cast<const TPrintTableObject*>(&source)) {
        Headers.Assign(table->Headers);
        Rows.Assign(table->Rows);
        // The rows were copied without SetColumnCount, so the call that it would make is made
        // here.
        ColumnsChanged();
    }
}

void TPrintTableObject::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    LoadProperties(config, path);
    Headers.LoadFromConfig(config, ChildKey(path, "Headers"));
    Rows.LoadFromConfig(config, ChildKey(path, "Rows"));
    // The columns are read from the first data row, so one must exist before they are counted.
    Rows.SetRowCount(std::max(1, Rows.GetRowCount()));
    // Needed even when the count stays the same, since it brings stored rows of unequal length to
    // one number of cells.
    SetColumnCount(std::max(1, GetColumnCount()));
}

void TPrintTableObject::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    TUpdateGuard update(config);
    SaveClassName(config, path);
    SaveProperties(config, path);
    Headers.SaveToConfig(config, ChildKey(path, "Headers"));
    Rows.SaveToConfig(config, ChildKey(path, "Rows"));
    update.Commit();
}

QWidget* TPrintTableObject::CreateEditor(QWidget* parent)
{
    return CreateNodeEditor(typeid(TPrintTableObject), *this, parent);
}
