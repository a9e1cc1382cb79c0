/*
 * Fits the general contact grid to the users of one type by overriding its steps: columns, query,
 * new records and notifications of changes. m_type steers them, so it has to be set before they
 * run. New users get their id here, and m_newIds remembers it, which lets GetAddedUserId find the
 * last one that was really stored. Import and export ask for a file and hand the work to the
 * functions for address files.
 */
#include "quotation/addresses/user_grid.h"

#include "database/catalogue_database.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/translation.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/waiting.h"
#include "quotation/addresses/contacts.h"
#include "quotation/baskets/order_select.h"

#include <ranges>

static const QString fileFilter = "!!Adressen(*.txt)|*.txt";

TFormUserGrid::TFormUserGrid(TArvForm& owner)
    : TFormContactGrid(owner, USERTAB, {}),
      m_import(MakeButton("btnImport", "!!Importieren...", this, &TFormUserGrid::Import)),
      m_export(MakeButton("btnExport", "!!Exportieren...", this, &TFormUserGrid::Export))
{
    // InitNewDataSet casts its record to TOrderUser and relies on this factory.
    DataSetClass = [] { return std::make_unique<TOrderUser>(); };
    NamingFields = {USERTAB::U_CUSTNO, USERTAB::U_COMPANY, USERTAB::U_NAME};
    Buttons().addWidget(m_import);
    Buttons().addWidget(m_export);
}

void TFormUserGrid::SetUserType(TUserType type)
{
    // This starts no query by itself; LoadColumns and BuildSelect read the type when they run
    // next.
    m_type = type;
    m_import->setVisible(type == TUserType::Customer);
    m_export->setVisible(type == TUserType::Customer);
}

void TFormUserGrid::SelectUser(const QString& id)
{
    TArvRecord key;
    key.SetValue(USERTAB::U_ID, id);
    GetRecordGrid().SelectRecord(key);
}

QString TFormUserGrid::GetSelectedUserId()
{
    const TArvRecord* user = GetSelectedRecord();
    return user ? user->GetValue(USERTAB::U_ID) : QString();
}

QString TFormUserGrid::GetAddedUserId() const
{
    // Ids are noted before their users are stored, so the database is asked, from the newest back.
    // If A, B and C were begun and C was cancelled, the result is B.
    for (const QString& id : m_newIds | std::views::reverse)
        if (GetDbs().RecordExists(USERTAB, {{USERTAB::U_ID, id}}))
            return id;
    return {};
}

void TFormUserGrid::DbsNotification(const TDbsNotificationInfo& change)
{
    const TArvField* type = change.record.FieldByName(USERTAB::U_TYPE);
    // A change that doesn't carry the type is passed on as well, since it may concern a user of
    // this list.
    if (!type || UserTypeFromText(type->value) == m_type)
        TFormContactGrid::DbsNotification(change);
}

void TFormUserGrid::LoadColumns()
{
    LoadTableDescription();
    Columns.Clear();
    // The id is loaded along because GetSelectedUserId reads it from the selected record.
    AddColumns({{USERTAB, USERTAB::U_ID, false},
                {USERTAB, USERTAB::U_CUSTNO, true, 10},
                {USERTAB, USERTAB::U_COMPANY, true, 22},
                {USERTAB, USERTAB::U_NAME, true, 18}});
    if (m_type == TUserType::Customer)
        AddColumn({USERTAB, USERTAB::U_DISGROUP, true, 10});
    AddColumn({USERTAB, USERTAB::U_URL, true, 15});
    Columns.SetFieldLanguage(GetDatabaseLanguage());
}

std::optional<TArvDbsQuery> TFormUserGrid::BuildSelect(TQueryMode mode, int maxRows)
{
    TOrderingSqlSelect select;
    if (mode == TQueryMode::Filtered)
        select.SelectUsersOfTypeFiltered(GetDbs(), Columns, m_type, FilterTexts);
    else if (mode == TQueryMode::Unused)
        select.SelectUsersWithoutOrders(m_type);
    else
        select.SelectUsersOfType(GetConfig(), m_type);
    select.orderBy.clear();
    // The id comes last to give users of the same company and name a fixed order; with maxRows it
    // also settles which of them are cut off.
    select.orderBy.AddFields(USERTAB, {USERTAB::U_COMPANY, USERTAB::U_NAME, USERTAB::U_ID});
    select.maxRows = maxRows;
    return GetDbs().OpenSelect(select);
}

// The first user is for whoever has searched. Another viewer may have deleted the selected one, and the next
// press of "delete" would take the first.
void TFormUserGrid::SetRefreshPending()
{
    if (GetRecordGrid().GetCurrentRow() < 0 && !GetRecordGrid().IsKeepingPlace())
        GetRecordGrid().SetCurrentRow(0);
    TFormContactGrid::SetRefreshPending();
}

void TFormUserGrid::InitNewDataSet(TArvDatenSatz& dataSet)
{
    auto& user = static_cast<TOrderUser&>(dataSet);
    // Noted at once, though the user may still cancel; GetAddedUserId sorts such ids out.
    m_newIds += NewGuidHex();
    user.SetFieldText(USERTAB::U_ID, m_newIds.last());
    // Without the type of this grid, the new user would be missing from its own query.
    user.SetUserType(m_type);
}

void TFormUserGrid::Import()
{
    if (const std::optional<QString> file =
            ShowFileDialog({.filter = TranslateText(fileFilter) + ";*.csv;*.xlsx"}))
        ImportAddresses(GetDbs(), m_type, *file);
}

void TFormUserGrid::Export()
{
    const std::optional<QString> file = ShowSaveFileDialog({.filter = fileFilter, .defaultExtension = "txt"});
    if (!file)
        return;
    // Made after the dialog, so that the user doesn't choose a file under a wait cursor. The local
    // variable holds it until the export returns or throws.
    const auto waitCursor = CreateWaitCursor();
    ExportAddresses(GetDbs(), m_type, *file);
}
