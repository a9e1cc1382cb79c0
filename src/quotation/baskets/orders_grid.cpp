/*
 * Lists the orders with fields of their customers mixed into the rows. BuildSelect yields only
 * keys; ReadRecordsAhead then fetches orders and customers in bulk, and LoadRecord merges the two
 * into one row. FormatCellValue and DrawCheckCell turn the stored times into dates and check
 * boxes. A whole order is loaded only for the selected row, by GetSelectedOrder.
 */
#include "quotation/baskets/orders_grid.h"

#include "database/catalogue_database.h"
#include "foundation/text/dates.h"
#include "interface/grid/grid_tools.h"
#include "quotation/baskets/order_select.h"
#include "sql/many_keys.h"

#include <QScrollBar>

namespace {

// Positions in the finished column list, so they must follow each change in LoadColumns. That
// first puts the quote time at 5 and the order time at 7; the check box columns inserted at 1 and
// 2 then move them to 7 and 9.
enum TColumn
{
    IdColumn,
    QuoteClosedColumn,  // check boxes
    OrderClosedColumn,
    QuoteTimeColumn = 7,
    OrderTimeColumn = 9
};

bool IsCheckBox(int column) { return column == QuoteClosedColumn || column == OrderClosedColumn; }

}  // namespace

TFormOrders::TFormOrders(TArvForm& owner) : TOrderArvGridForm(owner)
{
    TableName = ORDERTAB;
    DataSetClass = [] { return std::make_unique<TOrder>(); };
    TFormArvRecordGrid& grid = GetRecordGrid();
    grid.EmbedInto(this);
    grid.findChild<QWidget*>("Toolbar")->hide();  // the windows around it have buttons
    grid.SetOnSearchUnused(nullptr);
    // The list has no commands of its own. TFormQuotation sets its handlers for new and delete
    // after this constructor has run.
    grid.SetOnEdit(nullptr);
    grid.SetOnNew(nullptr);
    grid.SetOnDelete(nullptr);
    grid.OnCellTextNeeded = std::bind_front(&TFormOrders::FormatCellValue, this);
    grid.OnDrawItem = std::bind_front(&TFormOrders::DrawCheckCell, this);
    SetMultiSelect(false);
    setFocusProxy(&grid);
    // The list begins at its end, where the newest baskets are, whenever it gets its size. None is selected:
    // "Delete" would take it.
    TNqStringGrid& rows = grid.Grid();  // still gets a range when this form has gone
    QScrollBar* bar = rows.verticalScrollBar();
    // "end" is the maximum of the range before, so the list follows its end only while it is
    // there. A first range up to 40 moves the bar from 0 to 40; when the range grows to 60, a bar
    // at 40 moves on, but one at 25 stays.
    connect(bar, &QScrollBar::rangeChanged, &rows, [&rows, bar, end = 0](int, int maximum) mutable {
        if (bar->value() >= end && !rows.GetSelectedItem())
            bar->setValue(maximum);
        end = maximum;
    });
}

TOrder* TFormOrders::GetSelectedOrder()
{
    const TArvRecord* row = GetSelectedRecord();
    m_order.Clear();
    if (!row)
        return nullptr;
    m_order.LoadById(GetDbs(), row->GetValue(ORDERTAB::O_ID));
    // The row may have been deleted since the list was read; then nothing is loaded, and there is
    // no order to return.
    return m_order.IsStored() ? &m_order : nullptr;
}

bool TFormOrders::IsSelected(const QString& id) const
{
    // Both sides are negative when the id isn't listed and no row is current, so without the first
    // test such an id could count as selected.
    return HasSelection() && GetRecordGrid().IndexOfKeys({id}) == GetRecordGrid().GetCurrentRow();
}

void TFormOrders::SelectOrder(const QString& id)
{
    TArvRecord key;
    key.SetValue(ORDERTAB::O_ID, id);
    if (GetRecordGrid().IndexOfKeys({id}) < 0)  // it is new, or the filter hides it
        return Reload(&key);
    GetRecordGrid().SelectRecord(key);
    SelectionChanged();
}

// The rows show their customers, so all are read again after one of these has changed.
void TFormOrders::DbsNotification(const TDbsNotificationInfo& change)
{
    // The second call reports a made-up update of the order table. It names no key, because one
    // customer can have several baskets.
    TOrderArvGridForm::DbsNotification(change);
    if (change.table == USERTAB && change.Kind == TChange::AfterUpdate)
        TOrderArvGridForm::DbsNotification({TChange::AfterUpdate, ORDERTAB});
}

void TFormOrders::LoadColumns()
{
    LoadTableDescription();
    Columns.Clear();
    AddColumns({{ORDERTAB, ORDERTAB::O_ID, false},
                {ORDERTAB, ORDERTAB::O_DISPID, true, 10},
                {USERTAB, USERTAB::U_COMPANY, true, 20},
                {USERTAB, USERTAB::U_NAME, true, 20},
                {ORDERTAB, ORDERTAB::O_COMMENT, true, 30},
                {ORDERTAB, ORDERTAB::O_QFTIME, true, 18},
                {ORDERTAB, ORDERTAB::O_QFUSER, true, 15},
                {ORDERTAB, ORDERTAB::O_OFTIME, true, 18},
                {ORDERTAB, ORDERTAB::O_OFUSER, true, 18}});
    const QStringList languages = GetViewerConfig().GetViewerLanguages();
    // Both check boxes use the fields of the time columns again; only whether the time is empty
    // matters to them.
    AddColumn({ORDERTAB, ORDERTAB::O_QFTIME, true, 5}, "Q", languages, QuoteClosedColumn);
    AddColumn({ORDERTAB, ORDERTAB::O_OFTIME, true, 5}, "O", languages, OrderClosedColumn);
    Columns.SetFieldLanguage(GetDatabaseLanguage());
}

std::optional<TArvDbsQuery> TFormOrders::BuildSelect(TQueryMode mode, int maxRows)
{
    TOrderingSqlSelect select;
    if (mode == TQueryMode::Filtered)
        select.SelectOrdersFiltered(GetDbs(), Columns, FilterTexts);
    else
        select.SelectOrders(GetConfig());
    // With a limit, the sort order is turned round so that the cut drops the lowest numbers: of
    // orders 1 to 250, a limit of 100 keeps 151 to 250. The count is that of the whole table, so a
    // filtered list is turned round too, even when few rows match.
    if (maxRows > 0 && GetDbs().GetTableRecordCount(ORDERTAB) >= maxRows)  // the newest are needed
        for (TSqlOrderByField& field : select.orderBy)
            field.direction = TSqlDirection::Descending;
    select.maxRows = maxRows;
    return GetDbs().OpenSelect(select);
}

void TFormOrders::ReadRecordsAhead(const QList<QStringList>& keys)
{
    TOrderArvGridForm::ReadRecordsAhead(keys);
    std::vector<TArvKey> customers;
    // The base's LoadRecord is called on purpose: the one of this class would read each customer
    // singly, which is what reading ahead is to spare.
    for (const QStringList& order : keys)
        if (const auto row = TOrderArvGridForm::LoadRecord(order))
            if (const QString customer = row->GetValue(ORDERTAB::O_UID); !customer.isEmpty())
                customers.push_back({{USERTAB::U_ID, customer}});
    ReadAhead(GetDbs(), USERTAB, std::move(customers));
}

std::optional<TArvRecord> TFormOrders::LoadRecord(const QStringList& keys)
{
    std::optional<TArvRecord> row = TOrderArvGridForm::LoadRecord(keys);
    if (!row)
        return row;
    const QString customer = row->GetValue(ORDERTAB::O_UID);
    // Stays empty when the order has no customer or the customer's row is missing; the user
    // columns are then blank, and the order is still listed.
    TArvRecord user;
    if (!customer.isEmpty())
        user = GetDbs().ReadRecord(USERTAB, {{USERTAB::U_ID, customer}}).value_or(user);
    for (const TEditFeld& column : Columns)
        if (column.GetTableName() == USERTAB)
            row->SetValue(column.GetFieldName(), user.GetValue(column.GetFieldName()));
    return row;
}

// Times are stored in a form that nobody would type.
bool TFormOrders::IsColumnVisible(const TEditFeld& column) const
{
    const QString field = column.GetFieldName();
    return field != ORDERTAB::O_CTIME && field != ORDERTAB::O_QFTIME && field != ORDERTAB::O_OFTIME;
}

void TFormOrders::FormatCellValue(TNqGridItem&, int column, QString& text) const
{
    // The text is the stored time, which would otherwise appear together with the box. In the time
    // columns, a text that is no valid time stays as it is.
    if (IsCheckBox(column))
        text.clear();
    else if (column == QuoteTimeColumn || column == OrderTimeColumn)
        if (const QDateTime time = DateTimeFromCompactIso(text); time.isValid())
            text = FormatDateTime(time);
}

void TFormOrders::DrawCheckCell(QPainter& painter, const QRect& cell, TNqGridItem& row, int column) const
{
    if (!IsCheckBox(column))
        return;
    const TArvRecord* order = GetRecordGrid().GetItemRecord(row);
    const QString time = column == QuoteClosedColumn ? ORDERTAB::O_QFTIME : ORDERTAB::O_OFTIME;
    // A row without a record gets no box at all, rather than an empty one that would say "not
    // closed".
    if (order)
        DrawCheckBox(!order->GetValue(time).isEmpty(), painter, cell);
}
