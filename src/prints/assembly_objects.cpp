/*
 * Connects a layout's drawing and table objects to the cursors and field values of the assembly
 * data, which they share and advance while printing.
 */
#include "prints/assembly_objects.h"

void TPrintAssemblyDrawing::GetDataState(TPrintDataState& state) const
{
    TPrintDrawingObject::GetDataState(state);
    state.Add(Assembly().IsFirstDrawing(), Assembly().AllDrawingsDone());
}

void TPrintAssemblyDrawing::PrepareData()
{
    TPrintDrawingObject::PrepareData();
    if (HasPendingPictures())
        AnnounceDrawing(Assembly().GetDrawingFile());
}

bool TPrintAssemblyDrawing::Print()
{
    if (!IsPrintedOnCurrentPage() || !HasPendingPictures())
        return false;
    m_fileName = Assembly().GetDrawingFile();
    // Advanced before the base class prints, because GetPositionRecord takes the sheet before the
    // cursor for the texts about an unmatched drawing.
    Assembly().NextDrawing();
    TPrintDrawingObject::Print();
    return true;
}

void TPrintAssemblyTable::ApplyRowFilters(bool isData, TPrintTableObjectRows& rows)
{
    // The filter fields need this record's values before rows can be hidden by them.
    Assembly().FillRecordFields(RecordOf(isData), rows.GetFilterFields());
    rows.HideFilteredRows();
}

void TPrintAssemblyTable::FillRowTexts(bool isData, TPrintTableObjectRows& rows)
{
    Assembly().FillRecordFields(RecordOf(isData), rows.GetTextFields());
    rows.TakeOverTexts(Data().GetPrintLanguages(), Data().GetLanguage());
}
