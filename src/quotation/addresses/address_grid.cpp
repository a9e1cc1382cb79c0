/*
 * Lists and edits the addresses of one customer, on top of the general contact grid. SetUser()
 * chooses the customer, whose id then limits the queries and is written into new addresses. After
 * a refresh the grid scrolls sideways if a row would otherwise look empty.
 */
#include "quotation/addresses/address_grid.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/hex_text.h"
#include "interface/forms/message_dialogs.h"
#include "interface/grid/string_grid.h"
#include "quotation/baskets/order_select.h"
#include "quotation/records/users.h"

#include <QHeaderView>
#include <QScrollBar>

TFormAddressGrid::TFormAddressGrid(TArvForm& owner) : TFormContactGrid(owner, ADDRESS, "!!Adressen")
{
    DataSetClass = [] { return std::make_unique<TAddress>(); };
    GetRecordGrid().SetOnSearchUnused(nullptr);
    UpdateButtons();
}

void TFormAddressGrid::SetUser(const QString& id)
{
    // exchange() returns the former id, so choosing the same customer again runs no query.
    if (std::exchange(m_user, id) == id)
        return;
    UpdateButtons();
    // Before the columns are loaded there is nothing to select; the id is kept for the first
    // query.
    if (Columns.Count() > 0)
        RunQuery(LastQueryMode());
}

void TFormAddressGrid::LoadColumns()
{
    TFormContactGrid::LoadColumns();
    // Empties Columns, which is refilled below without the time stamp. The two ids stay in as
    // hidden columns.
    const TEditFelder configured = std::exchange(Columns, {});
    for (TEditFeld column : configured) {
        const QString field = column.GetFieldName();
        if (field == MAT::T_STAMP)
            continue;
        column.isVisible = field != ADDRESS::A_ID && field != ADDRESS::A_UID;
        column.width = std::max(column.width, 30);
        Columns.AddFeld(column);
    }
}

std::optional<TArvDbsQuery> TFormAddressGrid::BuildSelect(TQueryMode mode, int maxRows)
{
    const QStringList filters = mode == TQueryMode::Filtered ? FilterTexts : QStringList();
    TOrderingSqlSelect select;
    select.SelectTableKeysFiltered(ADDRESS, GetDbs(), filters, Columns);
    // Applies in both modes, so a filter searches only this customer's addresses.
    select.AddEqualsCondition(ADDRESS, ADDRESS::A_UID, m_user);
    select.maxRows = maxRows;
    return GetDbs().OpenSelect(select);
}

void TFormAddressGrid::SetRefreshPending()
{
    if (GetRecordGrid().RowCount() == 1 && !GetRecordGrid().IsKeepingPlace())
        GetRecordGrid().SetCurrentRow(0);
    TFormContactGrid::SetRefreshPending();
    QMetaObject::invokeMethod(this, &TFormAddressGrid::ShowFilledColumns,
                              Qt::QueuedConnection);  // a page gets its size after its first query
}

// Imported addresses often have no name, and the street is too far to the right: the row would look empty.
void TFormAddressGrid::ShowFilledColumns()
{
    TNqStringGrid& grid = GetRecordGrid().Grid();
    // Tests the left edge alone: a column that begins left of the view doesn't count, even if part
    // of it shows.
    const auto isInView = [&grid](int column) {
        const int left = grid.columnViewportPosition(column);
        return left >= 0 && left < grid.viewport()->width();
    };
    for (TNqGridItem* row : grid.Items()) {
        const TArvRecord* address = GetRecordGrid().GetItemRecord(*row);
        QList<int> filled;
        for (int column = 0; address && column < grid.Columns().size(); ++column)
            if (const TEditFeld& field = GetRecordGrid().HeaderInfos()[size_t(column)];
                field.isVisible && field.GetFieldName() != ADDRESS::A_ADRESSID &&
                !field.GetRecordValue(*address).isEmpty())
                filled += column;
        // The first row with all its filled columns out of view decides the position, and the
        // search ends there. Rows without a record or content are passed over.
        if (!filled.isEmpty() && std::ranges::none_of(filled, isInView)) {
            grid.horizontalScrollBar()->setValue(grid.header()->sectionPosition(filled[0]));
            return;
        }
    }
}

void TFormAddressGrid::InitNewDataSet(TArvDatenSatz& dataSet)
{
    // The cast relies on DataSetClass, which the constructor sets to create a TAddress.
    auto& address = static_cast<TAddress&>(dataSet);
    address.SetFieldText(ADDRESS::A_ID, NewGuidHex());
    address.SetFieldText(ADDRESS::A_UID, m_user);
}

bool TFormAddressGrid::CanInsertRecord(TArvDatenSatz& dataSet)
{
    const QString user = dataSet.GetValue(ADDRESS, ADDRESS::A_UID);
    // The customer may have been deleted while the form was open, and the address would then
    // belong to nobody.
    if (GetDbs().RecordExists(USERTAB, {{USERTAB::U_ID, user}}))
        return TFormContactGrid::CanInsertRecord(dataSet);
    ShowErrorMessage("!!Datensatz wurde in der Zwischenzeit gelöscht.");
    return false;
}
