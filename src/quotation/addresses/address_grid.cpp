#include "quotation/addresses/address_grid.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/hex_text.h"
#include "interface/forms/message_dialogs.h"
#include "quotation/baskets/order_select.h"
#include "quotation/records/users.h"

TFormAddressGrid::TFormAddressGrid(TArvForm& owner) : TFormContactGrid(owner, ADDRESS, "!!Adressen")
{
    DataSetClass = [] { return std::make_unique<TAddress>(); };
    GetRecordGrid().SetOnSearchUnused(nullptr);
    UpdateButtons();
}

void TFormAddressGrid::SetUser(const QString& id)
{
    if (std::exchange(m_user, id) == id)
        return;
    UpdateButtons();
    if (Columns.Count() > 0)
        RunQuery(LastQueryMode());
}

void TFormAddressGrid::LoadColumns()
{
    TFormContactGrid::LoadColumns();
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
    select.AddEqualsCondition(ADDRESS, ADDRESS::A_UID, m_user);
    select.maxRows = maxRows;
    return GetDbs().OpenSelect(select);
}

void TFormAddressGrid::InitNewDataSet(TArvDatenSatz& dataSet)
{
    auto& address = static_cast<TAddress&>(dataSet);
    address.SetFieldText(ADDRESS::A_ID, NewGuidHex());
    address.SetFieldText(ADDRESS::A_UID, m_user);
}

bool TFormAddressGrid::CanInsertRecord(TArvDatenSatz& dataSet)
{
    const QString user = dataSet.GetValue(ADDRESS, ADDRESS::A_UID);
    if (GetDbs().RecordExists(USERTAB, {{USERTAB::U_ID, user}}))
        return TFormContactGrid::CanInsertRecord(dataSet);
    ShowErrorMessage("!!Datensatz wurde in der Zwischenzeit gelöscht.");
    return false;
}
