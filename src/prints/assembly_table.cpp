/*
 * Fills a table's filter and text fields from the assembly data, then lets the rows hide
 * themselves or take over the texts.
 */
#include "prints/assembly_table.h"

void TPrintAssemblyTable::ApplyRowFilters(bool isData, TPrintTableObjectRows& rows)
{
    Assembly().FillRecordFields(RecordOf(isData), rows.GetFilterFields());
    rows.HideFilteredRows();
}

void TPrintAssemblyTable::FillRowTexts(bool isData, TPrintTableObjectRows& rows)
{
    Assembly().FillRecordFields(RecordOf(isData), rows.GetTextFields());
    rows.TakeOverTexts(Data().GetPrintLanguages(), Data().GetLanguage());
}
