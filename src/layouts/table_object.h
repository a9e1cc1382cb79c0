// TPrintTableObject: a table on a page. It prints its header, and then its data rows for one record after
// the other, as long as there is room. Where the records come from is the matter of a derived class.
//
// Columns that are not fixed and do not fit side by side make several column pages: the records that filled
// one page are printed again with the next columns, before the following records have their turn.
//
// Implemented in a file a duty: table_object.cpp, table_object_printing.cpp.
#pragma once

#include "layouts/table_rows.h"

#include <optional>

class TPrintTableObject : public TPrintPageObject
{
public:
    explicit TPrintTableObject(TPrintConfigBaseObject* owner = nullptr);  // three columns, a row of each kind

    TPrintPropertyFrame Frame{"Frame", this, "!!Rahmen"};
    TPrintPropertyFont Font{"Font", this, "!!Schriftart"};
    TPrintPropertyBool PrintOnlyIfDataAvailable{"PrintOnlyIfDataAvailable", this,
                                                "!!Nur drucken falls Daten anliegen"};
    TPrintPropertyBool PrintAllRows{"PrintAllRows", this, "!!Druckbereich mit leeren Zeilen auffüllen"};

    // The only children of a table, which it keeps for life
    TPrintTableObjectRows& Headers = Add<TPrintTableObjectRows>();
    TPrintTableObjectRows& Rows = Add<TPrintTableObjectRows>();

    // Columns are read from the first data row and written to all rows. The last one is never deleted.
    int GetColumnCount() const { return Rows.GetColumnCount(); }
    void SetColumnCount(int count);
    TTableColumnAttributes GetColumnAttributes(int column) const;
    void SetColumnAttributes(int column, const TTableColumnAttributes& attributes);
    void InsertColumn(int column);
    void DeleteColumn(int column);
    void ExchangeColumns(int a, int b);
    void RemoveTemporaryColumns();
    double GetTableWidth(double placedWidth) const;  // of the visible columns; a dynamic one fills the place
    virtual void ColumnsChanged() {}
    virtual bool OffersMatrixColumns() const { return false; }

    // Rows count through the header and on through the data rows, of which the last is never deleted.
    void InsertRow(int index);
    void DeleteRow(int index);

    // The records. The data object keeps the place and the column page, and names both among its cursors.
    virtual bool AllRowsDone() const = 0;
    virtual bool IsFirstRow() const = 0;
    virtual void NextRow() = 0;
    virtual int GetRowIndex() const = 0;
    virtual void SetRowIndex(int index) = 0;
    virtual int GetColumnPage() const = 0;  // from 0
    virtual void SetColumnPage(int page) = 0;
    virtual bool HasMoreColumnPages(int page) const;

    // A record that is higher than the room that is left can be printed in parts. The limit holds for the
    // next FillRowTexts; after NextRow, the data go on with the parts that are left.
    virtual int GetRecordPartCount(bool /*isData*/) const { return 1; }
    virtual void SetRecordPartLimit(bool /*isData*/, int /*parts*/) {}
    virtual void RecordDoesNotFit(bool /*isData*/) {}  // not even one part
    // A record that has no room waits for the next page, and only one that is higher than a page begins at
    // once and goes on there. When this is true, every record does.
    virtual bool FlowsOverPages() const { return false; }

    // The table calls these three one after the other, for its header (isData is false) and for each record.
    // ApplyRowFilters is also asked for the empty rows behind the last record.
    virtual void ApplyRowFilters(bool isData, TPrintTableObjectRows& rows);  // here it shows them all
    virtual void FillRowTexts(bool isData,
                              TPrintTableObjectRows& rows) = 0;              // every shown cell's CurrentText
    virtual void RowsPrinted(bool isData, TPrintTableObjectRows& rows) = 0;  // the cells know their places

    void ResetPrintState() override;
    void GetDataState(TPrintDataState& state) const override;
    void PreparePrintPosition() override;
    bool Print() override;
    void PrintCurrentRecord() override { RemoveTemporaryColumns(); }
    void ReportLeftovers() override;
    bool HasPendingRows() const override { return !AllRowsDone() && !m_fitsNowhere; }

    QPointF GetDesignOrigin() const override { return GetDesignRect().topLeft(); }
    QPointF GetPrintOrigin() const override { return GetPrintRect().topLeft(); }
    QRectF GetDesignClipRect() const override;
    QRectF GetPrintClipRect() const override { return GetPrintRect(); }

    void Assign(const TPrintConfigBaseObject& source) override;
    void LoadFromConfig(const IArvConfigNat& config, const QString& path) override;
    void SaveToConfig(IArvConfigNat& config, const QString& path) const override;
    QWidget* CreateEditor(QWidget* parent) override;

private:
    struct TShare;
    struct TMeasuredRows;

    std::vector<TPrintTableObjectRow*> AllRows() const;
    std::vector<int> ColumnPages() const;
    void AssignColumnPages();
    double RoomBelow() const;

    void PrintShare();
    bool PrintHeader(TShare& share);
    void FillRecord();
    bool PrintRecord(TShare& share);
    bool PrintPartsOfRecord(TShare& share);
    bool PrintPieceOfRecord(TShare& share);
    void HidePrintedPieces();
    bool PrintEmptyRecord(TShare& share);
    bool PrintIfRoom(TPrintTableObjectRows& rows, TShare& share, bool isEmptyPass);
    void PrintMeasured(TPrintTableObjectRows& rows, const TMeasuredRows& measured, double y,
                       bool isEmptyPass);
    void ClearCellTexts(const TPrintTableObjectRows& rows);
    void ArrangeCells(const TPrintTableObjectRows& rows) const;
    TMeasuredRows MeasureRows(const TPrintTableObjectRows& rows) const;
    void PlaceRows(const TMeasuredRows& measured, double y) const;
    void PrintRows(const TPrintTableObjectRows& rows, bool isEmptyPass) const;
    void TurnColumnPage(int firstRow);
    bool IsPageMerelyFull() const;
    QString NoRoomText() const;

    double m_areaWidth = 0;                        // in which the columns of a column page must fit
    bool m_fitsNowhere = false;                    // it had its full room, and could not print a record
    std::optional<std::pair<int, int>> m_stuckAt;  // that record, and the column page

    struct TLeftover  // of a record whose first pieces are on earlier pages
    {
        int record;
        int row;            // of Rows; those above it are through
        QStringList texts;  // what is left of its cells
    };
    std::optional<TLeftover> m_leftover;
};

inline void SetTableColumnCount(TPrintTableObject& table, int count) { table.SetColumnCount(count); }
