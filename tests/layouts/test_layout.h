// The least that a layout needs for a run: a root, data with rows and drawings, and objects that print them.
#pragma once

#include "layouts/data_object.h"
#include "layouts/drawing_object.h"
#include "layouts/layout_classes.h"
#include "layouts/layout_root.h"
#include "layouts/layout_section.h"
#include "layouts/table_object.h"
#include "printing/print_document.h"

// Answers what a layout asks of its root with fixed values; the choice of a database field yields
// nothing instead of asking the user.
struct TTestRoot : TPrintConfigBase
{
    using TPrintConfigBase::TPrintConfigBase;

    TPrintContext GetLayoutType() const override { return TPrintContext::PartsList; }
    QString SelectDatabaseFieldFor(const QStringList&, const QString&, TFieldContext) override { return {}; }
};

// Holds the cursors that the printing objects below move forward. Objects of one run share them,
// so a list can be continued by another object on the next page.
struct TTestPrintData : TPrintDataObjectBase
{
    using TPrintDataObjectBase::TPrintDataObjectBase;

    int rowCount = 0;
    // Counted from 0, it names the next record to print and equals rowCount when all are done.
    // Texts show it plus 1.
    int row = 0;
    QStringList drawings;
    int drawing = 0;
    int columnPage = 0;
    QString language = "DE";
    // Of variables and database fields; else their name with the row's number
    std::function<QString(const QString& name)> valueOf;

    // Resets the same three cursors that GetCursors lists, which lets one run object print several
    // times.
    void BeginPrint() override { row = drawing = columnPage = 0; }
    QList<int> GetCursors() const override { return {row, drawing, columnPage}; }
    void FillFields(const TPrintFields& fields) override
    {
        for (TPrintPropertyTextDataField* field : fields)
            field->Value = field->Kind == TTextDataKind::FixedText  ? field->Name
                           : field->Kind == TTextDataKind::Function ? GetPlaceholderValue(field->Name)
                           : valueOf                                ? valueOf(field->Name)
                                                                    : field->Name + QString::number(row + 1);
    }
    QString GetPlaceholderValue(const QString& name) override
    {
        // Any other name gives an empty text, so the total for "AllPages" does not come from here.
        return name == "Page" ? GetPageNumberText(GetCurrentPage()) : QString();
    }
    QString GetLanguage() const override { return language; }
    QString GetPluginFieldValue(const QString& table, const QString& field) override
    {
        return GetVariable(table + u'/' + field);
    }
    // Gives an empty name if there are no drawings, as value() tolerates an index past the end.
    QString GetMainAssemblyDrawingFile() override { return drawings.value(0); }
    int GetDrawingCount() const override { return int(drawings.size()); }
    QStringList GetPrintLanguages() const override { return {"EN"}; }
    QString ResolveLanguage(const QString&) const override { return language; }
};

struct TTestText : TPrintTextObject  // prints its name
{
    using TPrintTextObject::TPrintTextObject;

    QString GetText() const override { return Name.Value; }
};

struct TTestRows : TPrintTextObject  // prints a row's number for each full 100 of its height
{
    using TPrintTextObject::TPrintTextObject;

    // The cast holds only for objects in a layout whose data object is a TTestPrintData, as
    // TTestPrintRun sets it.
    TTestPrintData& Rows() const { return static_cast<TTestPrintData&>(Data()); }
    QString GetText() const override { return QString::number(Rows().row + 1); }
    bool HasPendingRows() const override { return Rows().row < Rows().rowCount; }
    void GetDataState(TPrintDataState& state) const override
    {
        // The first argument is true until a row is printed, the second when none is left. With a
        // rowCount of 0 both are true at once.
        state.Add(Rows().row == 0, !HasPendingRows());
    }

    bool Print() override
    {
        if (!IsPrintedOnCurrentPage())
            return true;
        // Has to come before GetOutputRect, whose rectangle the rows are then written into.
        PreparePrintPosition();
        const QRectF rect = GetOutputRect();
        double used = 0;
        // A height of 250 takes two rows: used goes from 0 to 200, and a third would need 300. The
        // row cursor moves along, so the next call goes on with the first row left over.
        for (; HasPendingRows() && used + 100 <= rect.height(); used += 100, ++Rows().row)
            WriteTextAt(GetText(), {rect.left(), rect.top() + used, rect.width(), 100}, false);
        // Set before the position is committed, so that it counts with the height used, 200 in
        // that example, and not with the full 250.
        PrintPosition.height = used;
        CommitPrintPosition();
        return true;
    }
};

// Leaves the printing to the base class and only connects it with the cursors in the data object.
struct TTestTable : TPrintTableObject
{
    using TPrintTableObject::TPrintTableObject;

    TTestPrintData& Records() const { return static_cast<TTestPrintData&>(Data()); }
    bool AllRowsDone() const override { return Records().row >= Records().rowCount; }
    bool IsFirstRow() const override { return Records().row == 0; }
    void NextRow() override { ++Records().row; }
    int GetRowIndex() const override { return Records().row; }
    // Lets the table go back to an earlier record, which it needs to print the same records again
    // for the next column page.
    void SetRowIndex(int index) override { Records().row = index; }
    int GetColumnPage() const override { return Records().columnPage; }
    void SetColumnPage(int page) override { Records().columnPage = page; }
    void RowsPrinted(bool, TPrintTableObjectRows&) override {}

    void ApplyRowFilters(bool, TPrintTableObjectRows& rows) override
    {
        // The values have to be filled in before the rows are hidden, since the filters compare
        // them for the current record.
        Data().FillFields(rows.GetFilterFields());
        rows.HideFilteredRows();
    }

    void FillRowTexts(bool, TPrintTableObjectRows& rows) override
    {
        // Fields first, then texts: a cell's text is put together from the values its fields have
        // at that moment.
        Data().FillFields(rows.GetTextFields());
        rows.TakeOverTexts({}, Data().GetLanguage());
    }
};

struct TTestDrawings : TPrintDrawingObject  // prints one drawing a page
{
    using TPrintDrawingObject::TPrintDrawingObject;

    TCropSpec crop;

    TTestPrintData& Sheets() const { return static_cast<TTestPrintData&>(Data()); }
    QString GetFileName() const override { return Sheets().drawings.value(Sheets().drawing); }
    TCropSpec GetCropSpec() const override { return crop; }
    void GetDataState(TPrintDataState& state) const override
    {
        state.Add(Sheets().drawing == 0, !HasPendingPictures());
    }
    bool HasPendingPictures() const override { return Sheets().drawing < Sheets().drawings.size(); }
    void PrepareData() override { AnnounceDrawing(GetFileName()); }

    bool Print() override
    {
        // The cursor moves on only afterwards, because GetFileName reads it while the drawing is
        // printed.
        TPrintDrawingObject::Print();
        ++Sheets().drawing;
        return true;
    }
};

// Without an anchor the object stays at the rectangle given. A docked one gets its place from the
// room that is left, and the rectangle supplies little more than its size.
template <typename TObject>
TObject& AddAt(TPrintConfigBaseObject& parent, const QRectF& rect, TPrintAnchor anchor = TPrintAnchor::None)
{
    auto& object = parent.Add<TObject>();
    object.Pos.Position.SetRect(rect);
    object.Pos.Position.anchor = anchor;
    return object;
}

inline TTestText& AddText(TPrintConfigBaseObject& parent, const QString& text,
                          const QRectF& rect = {0, 0, 1000, 100})
{
    auto& object = AddAt<TTestText>(parent, rect);
    // The text goes into the name, which is what TTestText prints.
    object.Name.Value = text;
    return object;
}

struct TTestPrintRun
{
    // Layouts that are loaded from a config contain objects of these classes, so they are
    // registered before a test can store or load one. Data and engine are set on the root, where
    // the objects below it find them.
    explicit TTestPrintRun(const TArvSession& session = {}) : data(session)
    {
        RegisterPrintClasses();
        RegisterPrintClass<TTestText>();
        RegisterPrintClass<TTestTable>();
        root.SetDataObject(data);
        root.SetEngine(document);
    }

    TPrintPage& AddPage(const QString& name, TPrintSection* into = nullptr)  // it shows its name
    {
        auto& page = (into ? *into : section).Add<TPrintPage>();
        page.Name.Value = name;
        AddText(page, name);
        return page;
    }

    template <typename TObject>
    std::vector<TObject> ObjectsOn(int page) const
    {
        // Returns copies in the order of the page, so tests can pick a text by its index and keep
        // it after the next run.
        std::vector<TObject> objects;
        for (const TVPEObject& object : document.GetPageObjects(page))
            if (const auto* wanted = std::get_if<TObject>(&object))
                objects.push_back(*wanted);
        return objects;
    }
    std::vector<TVPEWideStringTextObject> TextsOn(int page) const
    {
        return ObjectsOn<TVPEWideStringTextObject>(page);
    }

    QString Print()  // the texts of all pages: "A 1 2|A 3|B"
    {
        // Opens the document anew for each run, so a second Print returns only its own pages.
        document.OpenDocument();
        root.Print();
        QStringList pages;
        for (int page = 1; page <= document.GetPageCount(); ++page) {
            QStringList texts;
            // Line breaks and repeated blanks become single blanks: "line1\r\nline2" is returned
            // as "line1 line2". A cell with several lines therefore counts as several words.
            for (const TVPEWideStringTextObject& text : TextsOn(page))
                texts << text.text.simplified().remove("!!");
            pages << texts.join(u' ');
        }
        return pages.join(u'|');
    }

    // The order of the members matters: section is created in root and has to follow it, and root
    // is destroyed before the data and the document it refers to.
    TNqVPEngine document;
    TTestPrintData data;
    TTestRoot root;
    TPrintSection& section = root.Add<TPrintSection>();
};
