// The objects of a layout that print the drawings and the parts list of an assembly. The layouts of parts
// lists and of whole catalogues derive theirs from them.
#pragma once

#include "layouts/drawing_object.h"
#include "layouts/table_object.h"
#include "prints/assembly_data.h"

// Prints the next drawing on each page.
class TPrintAssemblyDrawing : public TPrintDrawingObject
{
public:
    using TPrintDrawingObject::TPrintDrawingObject;

    QString GetFileName() const override { return m_fileName; }
    void GetDataState(TPrintDataState& state) const override;
    void PrepareData() override;
    bool Print() override;
    bool HasPendingPictures() const override { return !Assembly().AllDrawingsDone(); }
    QString GetCaption() const override { return CaptionWithName("!!Baugruppenzeichnung"); }

private:
    TPrintDataObjectBaseStkListen& Assembly() const { return DataAs<TPrintDataObjectBaseStkListen>(*this); }

    QString m_fileName;
};

class TPrintAssemblyTable : public TPrintTableObject
{
public:
    using TPrintTableObject::TPrintTableObject;

    bool AllRowsDone() const override { return Assembly().AllRowsDone(); }
    bool IsFirstRow() const override { return Assembly().IsFirstRow(); }
    void NextRow() override { Assembly().NextRow(); }
    int GetRowIndex() const override { return Assembly().GetRowIndex(); }
    void SetRowIndex(int index) override { Assembly().SetRowIndex(index); }
    int GetColumnPage() const override { return Assembly().ColumnPage; }
    void SetColumnPage(int page) override { Assembly().ColumnPage = page; }

    void ApplyRowFilters(bool isData, TPrintTableObjectRows& rows) override;
    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override;
    void RowsPrinted(bool, TPrintTableObjectRows&) override {}

    QString GetCaption() const override { return TranslateText("!!Stückliste"); }

protected:
    TPrintDataObjectBaseStkListen& Assembly() const { return DataAs<TPrintDataObjectBaseStkListen>(*this); }
    const TArvRecord* RecordOf(bool isData) const  // the header shows the assembly itself
    {
        return isData ? Assembly().GetRowRecord() : Assembly().GetAssemblyRecord();
    }
};
