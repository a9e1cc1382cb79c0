// The cells and rows of a table (table_object.h). A column is no object: it is the same cell of every row,
// and each of those carries its attributes.
#pragma once

#include "layouts/row_filter.h"
#include "layouts/text_object.h"

struct TTableColumnAttributes
{
    double width = 500;
    bool matrix = false;   // it stands for the quantities of a family of products
    bool dynamic = false;  // it takes the width that the others leave
    bool fixed = true;     // it is on every column page
    // For the run only
    bool temporary = false;  // it goes when the table has printed on a page
    bool visible = true;     // it is on the current column page
};

class TPrintTableObjectCell : public TPrintTextObject
{
public:
    explicit TPrintTableObjectCell(TPrintConfigBaseObject* owner = nullptr);

    TPrintPropertyInteger Width{"Width", this, "!!Weite", 500};
    TPrintPropertyTextData Text{"Text", this, "!!Text", PartsListTableNames()};
    TPrintPropertyBool Matrix{"Matrix", this, "!!Spalte für Mengenstückliste"};
    TPrintPropertyBool DynamicSize{"DynamicSize", this, "!!Spalte dynamisch vergrößern"};
    TPrintPropertyBool Fixed{"Fixed", this, "!!Fixe Spalte", true};

    QString CurrentText;        // a mixed string
    bool DeferredText = false;  // an after-print job writes it
    bool EmptyPass = false;     // its row only fills the table up
    bool Visible = true;
    bool Temporary = false;

    TTableColumnAttributes GetColumnAttributes() const;
    void SetColumnAttributes(const TTableColumnAttributes& column);
    void CopyContentFrom(const TPrintTableObjectCell& source);  // all but the column's attributes

    QString GetText() const override { return CurrentText; }
    bool Print() override;
    bool AcceptsParent(TPrintConfigBaseObject&) const override { return false; }
};

// A node of whose children, all of one class, only the first count. The others keep their contents, and are
// the first to come back.
class TPrintCountingNode : public TPrintConfigBaseObject
{
public:
    using TPrintConfigBaseObject::TPrintConfigBaseObject;

    void Assign(const TPrintConfigBaseObject& source) override;
    void LoadFromConfig(const IArvConfigNat& config,
                        const QString& path) override;  // in place of its children
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    bool AcceptsParent(TPrintConfigBaseObject&) const override { return false; }
    QRectF GetDesignClipRect() const override;  // the table's
    QRectF GetPrintClipRect() const override;

protected:
    int Count() const { return m_count; }
    void SetCount(int count);
    TPrintConfigBaseObject& Counted(int index) const;  // else std::out_of_range

    virtual void AddChild() = 0;
    virtual bool IsOfChildClass(const TPrintConfigBaseObject& node) const = 0;

private:
    int m_count = 0;
};

class TPrintTableObjectRow : public TPrintCountingNode
{
public:
    using TPrintCountingNode::TPrintCountingNode;

    TPrintPropertyInteger Height{"Height", this, "!!Höhe", 100};
    TPrintPropertyRowFilter RowFilter{"RowFilter", this, "!!Zeilenfilter"};
    TPrintPropertyBool AutoHeight{"AutoHeight", this, "!!Höhe automatisch anpassen", true};

    bool Hidden = false;  // for the current record

    int GetCellCount() const { return Count(); }
    void SetCellCount(int count) { SetCount(count); }
    TPrintTableObjectCell& GetCell(int column) const
    {
        return static_cast<TPrintTableObjectCell&>(Counted(column));
    }
    void TakeColumnsFrom(const TPrintTableObjectRow& model);  // their number and attributes

    // The height on the page. With AutoHeight, a row grows with its texts, also those of other column pages,
    // so that it is as high on all of them.
    double GetEffectiveHeight() const;
    // Cuts the texts of the cells to what has room in that height, and gives the rest of each; an empty list
    // when there is no rest. A row without AutoHeight never has one.
    QStringList PartTexts(double height);
    bool HasText() const;  // in one of its cells

protected:
    void AddChild() override { Add<TPrintTableObjectCell>(); }
    bool IsOfChildClass(const TPrintConfigBaseObject& node) const override;
};

// The header of a table, or what it prints for each record.
class TPrintTableObjectRows : public TPrintCountingNode
{
public:
    using TPrintCountingNode::TPrintCountingNode;

    int GetRowCount() const { return Count(); }
    void SetRowCount(int count);  // rows that are added have the table's columns
    TPrintTableObjectRow& GetRow(int index) const
    {
        return static_cast<TPrintTableObjectRow&>(Counted(index));
    }
    TPrintTableObjectCell& GetCell(int column, int row) const { return GetRow(row).GetCell(column); }
    int GetColumnCount() const { return Count() > 0 ? GetRow(0).GetCellCount() : 1; }
    int GetRowHeight(int index) const { return GetRow(index).Height.Value; }
    std::vector<TPrintTableObjectRow*> GetRows() const;
    std::vector<TPrintTableObjectRow*> GetShownRows() const;
    std::vector<TPrintTableObjectCell*> GetShownCells() const;  // of those rows, in all columns

    // An index without a row changes nothing; InsertRow also takes the one behind the last.
    void InsertRow(int index);
    void DeleteRow(int index);
    void ExchangeRows(int a, int b);
    void NormalizeColumns();  // all rows get those of the first

    // For a table's ApplyRowFilters and FillRowTexts: get the fields, have them filled, take the values over.
    TPrintFields GetFilterFields() const;
    void HideFilteredRows();
    TPrintFields GetTextFields() const;
    void TakeOverTexts(const QStringList& userLanguages, const QString& language);

protected:
    void AddChild() override { Add<TPrintTableObjectRow>(); }
    bool IsOfChildClass(const TPrintConfigBaseObject& node) const override;

private:
    bool HasRow(int index) const { return index >= 0 && index < Count(); }
};

inline void SetTableRowHeight(TPrintTableObjectRows& rows, int index, int height)
{
    rows.GetRow(index).Height.Value = height;
}
