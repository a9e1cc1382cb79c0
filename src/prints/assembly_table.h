// TPrintAssemblyTable: the base of the tables that print the parts list of the run's assembly.
#pragma once

#include "layouts/table_object.h"
#include "prints/assembly_data.h"

// Keeps no cursor of its own: each query and step goes to the assembly data object, so whatever
// else uses that object sees the same state.
class TPrintAssemblyTable : public TPrintTableObject
{
public:
    using TPrintTableObject::TPrintTableObject;

    bool AllRowsDone() const override { return Assembly().AllDrawingsDone(); }
    bool IsFirstRow() const override { return Assembly().IsFirstDrawing(); }
    void NextRow() override { Assembly().NextDrawing(); }
    int GetRowIndex() const override { return Assembly().GetDrawingIndex(); }
    void SetRowIndex(int index) override { Assembly().SetDrawingIndex(index); }
    // The column page also lives in the data object, where it is one of the values GetCursors
    // returns.
    int GetColumnPage() const override { return Assembly().ColumnPage; }
    void SetColumnPage(int page) override { Assembly().ColumnPage = page; }

    void ApplyRowFilters(bool isData, TPrintTableObjectRows& rows) override;
    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override;
    void RowsPrinted(bool, TPrintTableObjectRows&) override {}

    QString GetCaption() const override { return TranslateText("!!Stückliste"); }

protected:
    TPrintDataObjectBaseStkListen& Assembly() const
    {
        // The cast is unchecked, so such a table may only be used in a layout whose data object
        // derives from TPrintDataObjectBaseStkListen.
        return static_cast<TPrintDataObjectBaseStkListen&>(Data());
    }
    const TArvRecord* RecordOf(bool isData) const  // the header shows the assembly itself
    {
        return isData ? Assembly().GetDrawingRecord() : Assembly().GetAssemblyRecord();
    }
};
