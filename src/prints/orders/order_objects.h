// What stands on the pages of an order: the tables of its positions, its charges and its head, and the logo.
#pragma once

#include "layouts/drawing_object.h"
#include "layouts/table_object.h"
#include "prints/orders/order_print_data.h"

class TPrintOrderTable : public TPrintTableObject
{
public:
    explicit TPrintOrderTable(TPrintConfigBaseObject* owner = nullptr);

    bool AllRowsDone() const override { return Cursor().index >= RecordCount(); }
    bool IsFirstRow() const override { return Cursor().index == 0; }
    void NextRow() override { ++Cursor().index; }
    int GetRowIndex() const override { return Cursor().index; }
    void SetRowIndex(int index) override { Cursor().index = index; }
    int GetColumnPage() const override { return Cursor().columnPage; }
    void SetColumnPage(int page) override { Cursor().columnPage = page; }

    void ApplyRowFilters(bool isData, TPrintTableObjectRows& rows) override;
    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override;
    void RowsPrinted(bool, TPrintTableObjectRows&) override {}
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;

protected:
    using TCursor = TPrintDataObjectBestell::TCursor;
    virtual TCursor& Cursor() const = 0;
    virtual int RecordCount() const = 0;
    TPrintDataObjectBestell& Order() const { return DataAs<TPrintDataObjectBestell>(*this); }
};

class TPrintViewerBestellLstObject : public TPrintOrderTable
{
public:
    using TPrintOrderTable::TPrintOrderTable;

    QString GetCaption() const override { return TranslateText("!!Bestellpositionen"); }

protected:
    TCursor& Cursor() const override { return Order().Position; }
    int RecordCount() const override { return Order().GetOrder().GetPositionCount(); }
};

// The table of additional charges. It prints nothing before all positions are printed.
class TPrintViewerBestellQuoteAddCharges : public TPrintOrderTable
{
public:
    using TPrintOrderTable::TPrintOrderTable;

    void GetDataState(TPrintDataState& state) const override;
    bool Print() override;
    QString GetCaption() const override { return TranslateText("!!Zusatzkosten"); }
    TFieldContext GetFieldContext() const override { return TFieldContext::Charges; }

protected:
    TCursor& Cursor() const override { return Order().Charge; }
    int RecordCount() const override { return Order().GetOrder().GetChargeCount(); }
};

// The table of an order's head, above its positions, or of its sums, below them. It prints once, without the
// rows that have no text. The head may go on over pages; the sums keep together.
class TPrintOrderHeadObject : public TPrintOrderTable
{
public:
    using TPrintOrderTable::TPrintOrderTable;

    void FillRowTexts(bool isData, TPrintTableObjectRows& rows) override;
    void GetDataState(TPrintDataState&) const override {}  // it is no list
    void ResetPrintState() override;
    bool FlowsOverPages() const override { return !Order().AllPositionsDone(); }
    QString GetCaption() const override { return TranslateText("!!Angaben"); }

protected:
    TCursor& Cursor() const override { return m_cursor; }
    int RecordCount() const override { return 1; }

private:
    mutable TCursor m_cursor;
};

class TPrintQuoteIconObject : public TPrintDrawingObject
{
public:
    using TPrintDrawingObject::TPrintDrawingObject;

    QString GetFileName() const override;
    bool Print() override;
    QString GetCaption() const override { return CaptionWithName("!!Firmenlogo"); }
    bool AcceptsParent(TPrintConfigBaseObject& parent) const override;
};
