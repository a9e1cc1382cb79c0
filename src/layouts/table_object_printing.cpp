// How a table prints its share of a page.
#include "layouts/data_object.h"
#include "layouts/layout_manager.h"
#include "layouts/table_object.h"
#include "printing/print_document.h"
#include "printing/print_frame.h"

#include <QScopedValueRollback>

// The height this table may fill on the page, and how much of it is filled so far. Rows are
// admitted while used plus their height stays within room, so used is also the y at which the next
// rows start.
struct TPrintTableObject::TShare
{
    double room = 0;
    double used = 0;
};

// The heights are measured once and carried along, so that the check for room and the placing go
// by the same numbers. PrintPieceOfRecord shortens the list and its last height afterwards; the
// sum in height is not adjusted then.
struct TPrintTableObject::TMeasuredRows
{
    std::vector<std::pair<TPrintTableObjectRow*, double>> rows;  // the shown ones, with their heights
    double height = 0;
};

void TPrintTableObject::ResetPrintState()
{
    TPrintPageObject::ResetPrintState();
    // What follows belongs to one run. A leftover kept for record 0 would hide rows of that record
    // in the next run and replace its texts.
    m_fitsNowhere = false;
    m_stuckAt.reset();
    m_leftover.reset();
}

void TPrintTableObject::GetDataState(TPrintDataState& state) const
{
    TPrintPageObject::GetDataState(state);
    state.Add(IsFirstRow(), AllRowsDone());
}

void TPrintTableObject::ApplyRowFilters(bool, TPrintTableObjectRows& rows)
{
    // This also undoes the Hidden flags that PrintPieceOfRecord and HidePrintedPieces set for an
    // earlier record.
    for (TPrintTableObjectRow* row : rows.GetRows())
        row->Hidden = false;
}

// The column page of each column; -1 for a fixed one. A column that is too wide gets a page all the same.
std::vector<int> TPrintTableObject::ColumnPages() const
{
    // Fixed columns are repeated on every column page, so their widths come off first. With an
    // area of 1000 and fixed columns of 200, 800 remain: others of 500, 300 and 400 give pages 0,
    // 0 and 1.
    double room = m_areaWidth;
    for (int column = 0; column < GetColumnCount(); ++column)
        if (const TTableColumnAttributes attributes = GetColumnAttributes(column); attributes.fixed)
            room -= attributes.width;

    std::vector<int> pages;
    int page = 0;
    double used = 0;
    for (int column = 0; column < GetColumnCount(); ++column) {
        const TTableColumnAttributes attributes = GetColumnAttributes(column);
        if (!attributes.fixed) {
            // Without the test for 0, a first column wider than the room would leave page 0 with
            // nothing but the fixed columns.
            if (used != 0 && used + attributes.width > room) {
                ++page;
                used = 0;
            }
            used += attributes.width;
        }
        pages.push_back(attributes.fixed ? -1 : page);
    }
    return pages;
}

bool TPrintTableObject::HasMoreColumnPages(int page) const
{
    return std::ranges::any_of(ColumnPages(), [&](int ofColumn) { return ofColumn > page; });
}

// PlaceRows and PrintRows skip the cells turned off here. Their texts still count when the height
// of the row is measured.
void TPrintTableObject::AssignColumnPages()
{
    const std::vector<TPrintTableObjectRow*> rows = AllRows();
    for (int column = 0; const int page : ColumnPages()) {
        for (const TPrintTableObjectRow* row : rows)
            row->GetCell(column).Visible = page < 0 || page == GetColumnPage();
        ++column;
    }
}

// The columns are dealt out by the area of the first column page. If a wider or narrower table that goes on
// from there dealt them anew, some would be left out.
void TPrintTableObject::PreparePrintPosition()
{
    TPrintPageObject::PreparePrintPosition();
    const TRecordBatch& batch = Data().GetRecordBatch(typeid(*this));
    // This must be set before AssignColumnPages, which deals the columns out by it. The batch is
    // kept under the table's class, so that another table of that class can go on from it.
    m_areaWidth = GetColumnPage() > 0 && batch.end ? batch.areaWidth : GetPrintRect().width();
    AssignColumnPages();
    PrintPosition.width = GetTableWidth(PrintPosition.width);
}

// From its top to the end of the page or band, or of the paper, beyond which margins and bands may reach
double TPrintTableObject::RoomBelow() const
{
    const double localTop = GetPrintRectLocal().top();
    const double y = std::max(PrintPosition.y, localTop);
    // The position within the parent is turned into one on the page. With an output top of 300, a
    // local top of 20 and y at 50, the table starts at 330, which leaves 2640 of a page of 2970.
    const double onPaper = Engine().GetPageHeight() - (GetOutputRect().top() - localTop + y);
    const TPrintLayoutManager* manager = GetParentLayoutManager();
    return manager ? std::min(onPaper, manager->GetAvailableHeight({.y = y})) : onPaper;
}

bool TPrintTableObject::Print()
{
    m_fitsNowhere = false;
    if (IsPrintedOnCurrentPage() && !(PrintOnlyIfDataAvailable.Value && AllRowsDone())) {
        PreparePrintPosition();
        PrintShare();
        CommitPrintPosition();
    }
    // This stands outside the condition, so temporary columns also go when the table is skipped on
    // this page.
    RemoveTemporaryColumns();
    return true;
}

void TPrintTableObject::PrintShare()
{
    const bool grows = PrintPosition.autoHeight;
    // A growing table may take its maxHeight, another one its print rectangle, but neither gets
    // more than RoomBelow(): a maxHeight of 1500 with 900 below gives 900.
    TShare share = {std::min(grows ? PrintPosition.maxHeight : GetPrintRect().height(), RoomBelow())};
    if (share.room < (grows ? PrintPosition.minHeight : 0)) {
        if (grows)
            PrintPosition.height = 0;
        // Too little room for the minimum height counts neither as printed nor as stuck:
        // m_fitsNowhere stays false and the row index does not move.
        CancelPrepare();
        return;
    }
    if (grows)
        PrintPosition.height = share.room;  // its cells are kept inside

    const int firstRow = GetRowIndex();
    // Later column pages must stop at the record where the first one stopped. On the first there
    // is no end row, and as an empty optional equals no number, only AllRowsDone() ends the loop.
    const std::optional<int> endRow =
        GetColumnPage() > 0 ? Data().GetRecordBatch(typeid(*this)).end : std::nullopt;
    const auto isAtEnd = [&] { return AllRowsDone() || GetRowIndex() == endRow; };
    bool hasRecords = false;
    bool hasEmptyRows = false;
    if (PrintHeader(share)) {
        while (!isAtEnd() && PrintRecord(share))
            hasRecords = true;
        // A piece is the last resort, when not one whole record found room. On a page that is
        // merely full, a table that does not flow over pages leaves the record whole.
        if (!hasRecords && !isAtEnd() && (FlowsOverPages() || !IsPageMerelyFull()))
            hasRecords = PrintPieceOfRecord(share);
        while (PrintAllRows.Value && isAtEnd() && PrintEmptyRecord(share))
            hasEmptyRows = true;
    }

    if (hasRecords || hasEmptyRows) {
        QRectF rect = GetOutputRect();
        rect.setHeight(share.used);
        DrawPrintFrame(Frame.Frame, rect, Engine(), Qt::white, true);
    }
    // The full room was only provisional. The height really used must be in place before Print()
    // commits the position.
    if (grows)
        PrintPosition.height = share.used;

    // The row index has moved with the printing, so isAtEnd() now tells whether data is left. A
    // merely full page doesn't count as stuck.
    m_fitsNowhere = !hasRecords && !isAtEnd() && !IsPageMerelyFull();
    if (m_fitsNowhere) {
        m_stuckAt = {GetRowIndex(), GetColumnPage()};
        Data().SetStatusText(NoRoomText());
    } else if (endRow ? isAtEnd() : hasRecords) {
        // With an end row, the column page turns only when all records up to it are out, however
        // many pages that takes. Without one, any printed record is enough.
        TurnColumnPage(firstRow);
    }
}

// Nothing is missing when a larger table, on a later page, has gone on from where this one stopped.
void TPrintTableObject::ReportLeftovers()
{
    // The exchange clears the mark while comparing it, so one stop is reported at most once. An
    // empty mark equals no pair.
    if (std::exchange(m_stuckAt, {}) == std::pair(GetRowIndex(), GetColumnPage()) && !AllRowsDone())
        Data().ReportProblem(NoRoomText());
}

QString TPrintTableObject::NoRoomText() const
{
    return TranslateText("!!Die Tabelle hat nicht genug Platz um die Daten auszugeben") + " (" +
           GetCaption() + u')';
}

// All column pages show the records that the first has held, even if they need more paper for them, or less.
void TPrintTableObject::TurnColumnPage(int firstRow)
{
    const int page = GetColumnPage();
    if (!HasMoreColumnPages(page))
        return SetColumnPage(0);
    TRecordBatch& batch = Data().GetRecordBatch(typeid(*this));
    if (page == 0 || !batch.end)
        batch = {firstRow, GetRowIndex(), m_areaWidth};
    SetColumnPage(page + 1);
    SetRowIndex(batch.first);
}

// A later page may offer more room, so waiting can help. For a maxHeight of 2000 this holds with
// 900 left below, but not with 1000.
bool TPrintTableObject::IsPageMerelyFull() const
{
    const TPrintPosition& own = PrintPosition;
    return own.autoHeight && (own.anchor == TPrintAnchor::None || own.anchor == TPrintAnchor::Top) &&
           RoomBelow() < own.maxHeight / 2;
}

bool TPrintTableObject::PrintHeader(TShare& share)
{
    ApplyRowFilters(false, Headers);
    FillRowTexts(false, Headers);
    return PrintIfRoom(Headers, share, false);
}

void TPrintTableObject::FillRecord()
{
    // The order matters: filters decide which rows are shown, texts are filled in for those, and
    // HidePrintedPieces then overrides both for a record begun earlier.
    ApplyRowFilters(true, Rows);
    FillRowTexts(true, Rows);
    HidePrintedPieces();
}

bool TPrintTableObject::PrintRecord(TShare& share)
{
    FillRecord();
    if (!PrintIfRoom(Rows, share, false) && !PrintPartsOfRecord(share))
        return false;
    // This comes after printing, because PrintMeasured tells by the leftover that RowsPrinted has
    // already run for this record.
    m_leftover.reset();
    NextRow();
    return true;
}

// As many of them as there is room for
bool TPrintTableObject::PrintPartsOfRecord(TShare& share)
{
    // A binary search: fitting is taken to fit, and tooMany is known not to, as the whole record
    // has just failed. With 8 parts of which 3 fit, it tries 4, 2 and 3, and ends with 3 and 4.
    int fitting = 0;
    int tooMany = GetRecordPartCount(true);
    if (tooMany <= 1)
        return false;
    while (tooMany - fitting > 1) {
        const int middle = (fitting + tooMany) / 2;
        SetRecordPartLimit(true, middle);
        FillRecord();
        (share.used + MeasureRows(Rows).height <= share.room ? fitting : tooMany) = middle;
    }
    if (fitting == 0) {
        RecordDoesNotFit(true);
        return false;
    }
    // The last count tried may have been one too many, so the right one is set and the texts are
    // filled again.
    SetRecordPartLimit(true, fitting);
    FillRecord();
    return PrintIfRoom(Rows, share, false);
}

// Prints those rows and lines of the record that have room. All column pages show the same records, so a
// table with several of them cuts the record off instead.
bool TPrintTableObject::PrintPieceOfRecord(TShare& share)
{
    // This relies on PrintRecord having just failed for the same record: the shown rows and their
    // texts come from its FillRecord.
    const std::vector<TPrintTableObjectRow*> shown = Rows.GetShownRows();
    if (shown.empty() || GetRecordPartCount(true) > 1)
        return false;
    TMeasuredRows piece = MeasureRows(Rows);
    double room = share.room - share.used;
    // The loop stops before the last row, so shown[whole] always exists and is the row to part.
    // Rows of 200, 300 and 400 in a room of 600 give whole = 2 and leave 100 for the third.
    size_t whole = 0;
    for (; whole + 1 < shown.size() && piece.rows[whole].second <= room; ++whole)
        room -= piece.rows[whole].second;

    TPrintTableObjectRow& parted = *shown[whole];
    // PartTexts shortens the cells' texts in place. The row is noted by its index among all rows,
    // hidden ones included, as HidePrintedPieces counts them that way.
    TLeftover leftover = {GetRowIndex(), Rows.GetChildIndex(parted), parted.PartTexts(room)};
    const bool hasRest = !leftover.texts.isEmpty();
    // A row of fixed height can't be parted. It waits for the next page, unless that has no more room either.
    const bool isBegun =
        hasRest ? parted.HasText() : parted.AutoHeight.Value || (whole == 0 && !IsPageMerelyFull());
    const bool isThrough = isBegun && !hasRest;
    if (!isBegun && whole == 0)
        return false;
    // The bool counts as 0 or 1: the parted row stays in the list only if it is begun, and then
    // takes exactly the height that is left.
    piece.rows.resize(whole + isBegun);
    if (isBegun)
        piece.rows.back().second = room;
    // PrintRows goes by the shown rows and not by the measured list, so the rows behind the piece
    // must be hidden first.
    for (size_t row = piece.rows.size(); row < shown.size(); ++row)
        shown[row]->Hidden = true;
    PrintMeasured(Rows, piece, share.used, false);
    // The share is closed even if the piece ends higher up, so no empty rows follow it.
    share.used = share.room;
    Data().CountPiece();

    const bool isDone = isThrough && whole + 1 == shown.size();
    if (!isDone && !HasMoreColumnPages(0)) {
        // A row that is through is passed over next time: a leftover at row 2 becomes one at row
        // 3, without texts to replace. The row index stays, so the next page takes up the same
        // record.
        leftover.row += isThrough;
        m_leftover = leftover;
        return true;
    }
    // With several column pages the rest is dropped and reported, and the record counts as done.
    if (!isDone)
        Data().ReportProblem(NoRoomText());
    m_leftover.reset();
    NextRow();
    return true;
}

void TPrintTableObject::HidePrintedPieces()
{
    if (m_leftover && m_leftover->record != GetRowIndex())
        m_leftover.reset();  // another table has gone on
    if (!m_leftover)
        return;
    for (int row = 0; row < m_leftover->row; ++row)
        Rows.GetRow(row).Hidden = true;
    for (int column = 0; column < m_leftover->texts.size(); ++column)
        Rows.GetCell(column, m_leftover->row).CurrentText = m_leftover->texts[column];
}

bool TPrintTableObject::PrintEmptyRecord(TShare& share)
{
    ApplyRowFilters(true, Rows);
    // If the filters hide all rows, the first is shown again, so that there is something to fill
    // the table with. Texts are cleared after that, because only shown cells are reached.
    if (Rows.GetShownRows().empty() && Rows.GetRowCount() > 0)
        Rows.GetRow(0).Hidden = false;
    ClearCellTexts(Rows);
    return PrintIfRoom(Rows, share, true);
}

bool TPrintTableObject::PrintIfRoom(TPrintTableObjectRows& rows, TShare& share, bool isEmptyPass)
{
    const TMeasuredRows measured = MeasureRows(rows);
    // Rows that fill the room exactly still fit. Empty rows without height are refused, or the
    // loop in PrintShare would never end.
    if (share.used + measured.height > share.room || (isEmptyPass && measured.height <= 0))
        return false;
    PrintMeasured(rows, measured, share.used, isEmptyPass);
    share.used += measured.height;
    return true;
}

void TPrintTableObject::PrintMeasured(TPrintTableObjectRows& rows, const TMeasuredRows& measured, double y,
                                      bool isEmptyPass)
{
    PlaceRows(measured, y);
    // The address tells data rows from headers. A leftover must not keep RowsPrinted from running
    // for the header.
    const bool isData = &rows == &Rows;
    if (!isEmptyPass && !(isData && m_leftover))  // once for a record, however many pieces it has
        RowsPrinted(isData, rows);
    PrintRows(rows, isEmptyPass);
}

void TPrintTableObject::ClearCellTexts(const TPrintTableObjectRows& rows)
{
    for (TPrintTableObjectCell* cell : rows.GetShownCells())
        cell->CurrentText.clear();
}

void TPrintTableObject::ArrangeCells(const TPrintTableObjectRows& rows) const
{
    const std::vector<TPrintTableObjectRow*> shown = rows.GetShownRows();
    double spare = std::max(0.0, GetPrintRectLocal().width() - GetTableWidth(0));
    double x = 0;
    for (int column = 0; column < GetColumnCount(); ++column) {
        const TTableColumnAttributes attributes = GetColumnAttributes(column);
        // The first visible dynamic column takes all the spare width, and later ones get none.
        // With 300 to spare, one of 400 becomes 700 wide. Columns of other column pages get a
        // width too, as their texts are measured.
        const double width = attributes.width + (attributes.dynamic ? spare : 0);
        for (const TPrintTableObjectRow* row : shown) {
            TPrintPosition& position = row->GetCell(column).Pos.Position;
            position.x = x;
            position.width = width;
        }
        if (attributes.visible) {
            x += width;
            spare -= width - attributes.width;
        }
    }
}

TPrintTableObject::TMeasuredRows TPrintTableObject::MeasureRows(const TPrintTableObjectRows& rows) const
{
    // The cells need their widths before the heights of their texts are measured.
    ArrangeCells(rows);
    TMeasuredRows measured;
    for (TPrintTableObjectRow* row : rows.GetShownRows())
        measured.height += measured.rows.emplace_back(row, row->GetEffectiveHeight()).second;
    return measured;
}

void TPrintTableObject::PlaceRows(const TMeasuredRows& measured, double y) const
{
    // The heights come from the list, so a parted row keeps its shortened one. Cells of other
    // column pages are passed over.
    for (const auto& [row, height] : measured.rows) {
        for (int column = 0; column < row->GetCellCount(); ++column) {
            TPrintTableObjectCell& cell = row->GetCell(column);
            if (!cell.Visible)
                continue;
            cell.Pos.Position.y = y;
            cell.Pos.Position.height = height;
            cell.PreparePrintPosition();
        }
        y += height;
    }
}

void TPrintTableObject::PrintRows(const TPrintTableObjectRows& rows, bool isEmptyPass) const
{
    for (TPrintTableObjectCell* cell : rows.GetShownCells()) {
        const QScopedValueRollback emptyPass(cell->EmptyPass, isEmptyPass);
        if (cell->Visible)
            cell->Print();
    }
}
