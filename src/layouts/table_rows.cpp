/*
 * Keeps a table's grid as a tree of rows and cells, and supplies the flags, texts and heights for
 * printing it. Both levels rest on a node that counts only its first children: shrinking leaves
 * the rest in reserve, and growing takes them up again. Columns exist only as attributes repeated
 * in the cells, so added rows copy them from a first row. For each record, filters hide rows
 * first, texts are then taken over for the shown ones, and only after that are rows measured or
 * cut.
 */
#include "layouts/table_rows.h"

#include "foundation/text/numbers.h"
#include "layouts/table_object.h"

TPrintTableObjectCell::TPrintTableObjectCell(TPrintConfigBaseObject* owner) : TPrintTextObject(owner)
{
    Width.Visible = Matrix.Visible = DynamicSize.Visible = Fixed.Visible = false;
    Pos.Visible = PrintOnPages.Visible = Name.Visible = Name.Stored = false;
}

TTableColumnAttributes TPrintTableObjectCell::GetColumnAttributes() const
{
    // The values follow the order of the struct's fields. After the width all are bools, so a
    // swapped pair would still compile.
    return {double(Width.Value), Matrix.Value, DynamicSize.Value, Fixed.Value, Temporary, Visible};
}

void TPrintTableObjectCell::SetColumnAttributes(const TTableColumnAttributes& column)
{
    // The property holds whole numbers, so a width of 333.4 comes back as 333.
    Width.Value = RoundToNearest(column.width);
    Matrix.Value = column.matrix;
    DynamicSize.Value = column.dynamic;
    Fixed.Value = column.fixed;
    Temporary = column.temporary;
    Visible = column.visible;
}

void TPrintTableObjectCell::CopyContentFrom(const TPrintTableObjectCell& source)
{
    // CopyPropertiesFrom also brings the source's width and flags. Putting the own ones back keeps
    // the cell in line with the others of its column.
    const TTableColumnAttributes own = GetColumnAttributes();
    CopyPropertiesFrom(source);
    SetColumnAttributes(own);
}

bool TPrintTableObjectCell::Print()
{
    if (!IsPrintedOnCurrentPage())
        return true;
    PreparePrintPosition();
    WriteTextInRect(CurrentText, GetOutputRect(), EmptyPass || DeferredText, true);
    CommitPrintPosition();
    return true;
}

void TPrintCountingNode::Assign(const TPrintConfigBaseObject& source)
{
    CopyPropertiesFrom(source);
    // Children are copied only from a node of exactly the same class, which also makes the cast
    // below valid. From any other source, only properties are taken.
    if (typeid(source) != typeid(*this))
        return;
    // Taking over 2 children into a node with 5 leaves the other 3 in reserve, with their old
    // contents.
    SetCount(static_cast<const TPrintCountingNode&>(source).m_count);
    for (int index = 0; index < m_count; ++index)
        GetChild(index).Assign(source.GetChild(index));
}

void TPrintCountingNode::LoadFromConfig(const IArvConfigNat& config, const QString& path)
{
    m_count = 0;
    DeleteChildren();
    TPrintConfigBaseObject::LoadFromConfig(config, path);
    // This runs backwards, because a deletion moves the later children down. The count is then
    // taken from those that remain.
    for (int index = GetChildCount() - 1; index >= 0; --index)
        if (!IsOfChildClass(GetChild(index)))
            DeleteChild(index);
    m_count = GetChildCount();
}

void TPrintCountingNode::SaveToConfig(IArvConfigNat& config, const QString& path) const
{
    SaveClassName(config, path);
    SaveProperties(config, path);
    // Children in reserve are not written, so they don't come back after loading.
    SaveChildren(config, path, m_count);
}

QRectF TPrintCountingNode::GetDesignClipRect() const
{
    return GetOwner() ? GetOwner()->GetDesignClipRect() : TPrintConfigBaseObject::GetDesignClipRect();
}

QRectF TPrintCountingNode::GetPrintClipRect() const
{
    return GetOwner() ? GetOwner()->GetPrintClipRect() : TPrintConfigBaseObject::GetPrintClipRect();
}

void TPrintCountingNode::SetCount(int count)
{
    // Going from 5 to 3 deletes nothing, and going on to 4 brings the fourth back with its
    // contents. Only when the reserve is used up are children added. A negative count becomes 0.
    while (GetChildCount() < count)
        AddChild();
    m_count = std::max(0, count);
}

TPrintConfigBaseObject& TPrintCountingNode::Counted(int index) const
{
    // The limit is the count and not the number of children, so those in reserve can't be reached
    // by index.
    if (index >= m_count)
        throw std::out_of_range("the table has no such row or cell");
    return GetChild(index);
}

// Only the columns' attributes are copied; the texts of the cells stay. The model may be the row
// itself, which then stays as it is.
void TPrintTableObjectRow::TakeColumnsFrom(const TPrintTableObjectRow& model)
{
    SetCellCount(model.GetCellCount());
    for (int column = 0; column < GetCellCount(); ++column)
        GetCell(column).SetColumnAttributes(model.GetCell(column).GetColumnAttributes());
}

double TPrintTableObjectRow::GetEffectiveHeight() const
{
    // The set height is the minimum. With 100 set and cells of 80 and 140, an automatic row
    // becomes 140 high; without AutoHeight the loop doesn't run.
    double height = Height.Value;
    for (int column = 0; AutoHeight.Value && column < GetCellCount(); ++column)
        height = std::max(height, GetCell(column).MeasureHeight());
    return height;
}

QStringList TPrintTableObjectRow::PartTexts(double height)
{
    QStringList rest;
    for (int column = 0; AutoHeight.Value && column < GetCellCount(); ++column) {
        TPrintTableObjectCell& cell = GetCell(column);
        // Each cell adds an entry, even an empty one, so that the index in the list stays the
        // column when HidePrintedPieces puts the texts back.
        std::tie(cell.CurrentText, rest.emplace_back()) = cell.PartText(cell.CurrentText, height);
    }
    return rest.join(QString()).isEmpty() ? QStringList() : rest;
}

bool TPrintTableObjectRow::HasText() const
{
    for (int column = 0; column < GetCellCount(); ++column)
        if (!GetCell(column).CurrentText.isEmpty())
            return true;
    return false;
}

bool TPrintTableObjectRow::IsOfChildClass(const TPrintConfigBaseObject& node) const
{
    return dynamic_cast<const TPrintTableObjectCell*>(&node);
}

void TPrintTableObjectRows::SetRowCount(int count)
{
    const int before = Count();
    SetCount(count);
    const auto* table = dynamic_cast<const TPrintTableObject*>(GetOwner());
    // The data rows are the model, also for a header. If the table has none yet, it is the first
    // row here, which may be the one just added.
    const TPrintTableObjectRows& model = table && table->Rows.HasRow(0) ? table->Rows : *this;
    for (int index = before; index < count; ++index)
        GetRow(index).TakeColumnsFrom(model.GetRow(0));
}

std::vector<TPrintTableObjectRow*> TPrintTableObjectRows::GetRows() const
{
    std::vector<TPrintTableObjectRow*> rows;
    for (int index = 0; index < Count(); ++index)
        rows.push_back(&GetRow(index));
    return rows;
}

std::vector<TPrintTableObjectRow*> TPrintTableObjectRows::GetShownRows() const
{
    std::vector<TPrintTableObjectRow*> rows = GetRows();
    std::erase_if(rows, std::mem_fn(&TPrintTableObjectRow::Hidden));
    return rows;
}

std::vector<TPrintTableObjectCell*> TPrintTableObjectRows::GetShownCells() const
{
    std::vector<TPrintTableObjectCell*> cells;
    for (const TPrintTableObjectRow* row : GetShownRows())
        for (int column = 0; column < row->GetCellCount(); ++column)
            cells.push_back(&row->GetCell(column));
    return cells;
}

void TPrintTableObjectRows::InsertRow(int index)
{
    if (index < 0 || index > Count())
        return;
    SetRowCount(Count() + 1);
    // This comes before the move, since a row inserted at index 0 would itself become the model.
    NormalizeColumns();
    MoveChild(Count() - 1, index);
}

void TPrintTableObjectRows::DeleteRow(int index)
{
    if (!HasRow(index))
        return;
    // The row goes behind the counted ones and is the first in reserve. Deleting row 0 of three
    // leaves 1, 2 and then 0, of which two count; the next InsertRow brings it back with its
    // texts.
    MoveChild(index, Count() - 1);
    SetCount(Count() - 1);
}

void TPrintTableObjectRows::ExchangeRows(int a, int b)
{
    if (HasRow(a) && HasRow(b))
        SwapChildren(a, b);
}

void TPrintTableObjectRows::NormalizeColumns()
{
    for (TPrintTableObjectRow* row : GetRows())
        row->TakeColumnsFrom(GetRow(0));
}

TPrintFields TPrintTableObjectRows::GetFilterFields() const
{
    TPrintFields fields;
    for (TPrintTableObjectRow* row : GetRows())
        row->RowFilter.CollectFields(fields);
    return fields;
}

// The fields from GetFilterFields must have their values by now, as the filters decide by them.
void TPrintTableObjectRows::HideFilteredRows()
{
    for (TPrintTableObjectRow* row : GetRows())
        row->Hidden = !row->RowFilter.IsValid();
}

TPrintFields TPrintTableObjectRows::GetTextFields() const
{
    TPrintFields fields;
    // Fields of hidden rows are left out, so HideFilteredRows has to run first.
    for (TPrintTableObjectCell* cell : GetShownCells())
        cell->Text.CollectFields(fields);
    return fields;
}

void TPrintTableObjectRows::TakeOverTexts(const QStringList& userLanguages, const QString& language)
{
    for (TPrintTableObjectCell* cell : GetShownCells())
        cell->CurrentText = cell->Text.GetText(userLanguages, language);
}

bool TPrintTableObjectRows::IsOfChildClass(const TPrintConfigBaseObject& node) const
{
    return dynamic_cast<const TPrintTableObjectRow*>(&node);
}
