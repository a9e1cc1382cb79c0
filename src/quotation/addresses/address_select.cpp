/*
 * Offers the users of one type in one box and the addresses of the chosen user in another, both
 * read from the quotation database. The records are kept in the order of the box rows, so the
 * index of a box is also the index of its record. A choice in the first box leads to UserChosen,
 * which reads the addresses anew and tells the listeners. Reading again replaces the records, so a
 * pointer from GetSelectedUser or GetSelectedAddress must not be kept across it.
 */
#include "quotation/addresses/address_select.h"

#include "database/catalogue_database.h"
#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "quotation/addresses/addresses_form.h"
#include "quotation/addresses/column_box.h"

#include <QFormLayout>

namespace {

QString Joined(const QStringList& texts)
{
    // Without this, a missing street would give ", Tübingen" instead of "Tübingen".
    QStringList filled = texts;
    filled.removeAll(QString());
    return filled.join(", ");
}

// As in "Werk 2 (Hafenstraße 7, Tübingen)"
QString AddressText(const TArvRecord& address)
{
    const QString name = address.GetValue(ADDRESS::A_NAME);
    const QString place = Joined({address.GetValue(ADDRESS::A_STREET), address.GetValue(ADDRESS::A_CITY)});
    return place.isEmpty() ? name : QString(name + " (" + place + u')');
}

// The index comes from a box and is -1 when nothing is chosen, which gives nullptr. The pointer
// leads into the records passed in.
const TArvRecord* RecordAt(const TArvRecords& records, int index)
{
    return index >= 0 && index < records.Count() ? &records.GetRecord(index) : nullptr;
}

}  // namespace

TFormAddressSelect::TFormAddressSelect(TArvForm& owner, TAddressChoice mode, TUserType type)
    : TArvForm(&owner),
      m_rows(MakeTightLayout<QFormLayout>(this, Scaled(8))),
      m_user(Named("cbxCustomer", new TColumnBox({"!!Firma", "!!Name", "!!Kundennummer"}))),
      m_address(Named("cbxAddresses", new TColumnBox({"!!Kontakt", "!!Straße", "!!Ort"}))),
      m_new(MakeButton("btnAddCustomer", "!!Neu", this, &TFormAddressSelect::EditAddresses))
{
    auto* addressRow = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
    addressRow->addWidget(m_address, 1);
    addressRow->addWidget(m_new);
    m_rows->addRow("!!Name:", m_user);
    m_rows->addRow("!!Adresse:", addressRow);
    connect(m_user, &QComboBox::activated, this, &TFormAddressSelect::UserChosen);
    connect(m_address, &QComboBox::activated, this, &TFormAddressSelect::OnAddressChanged);
    SetMode(mode);
    SetUserType(type);
}

void TFormAddressSelect::SetMode(TAddressChoice mode)
{
    m_mode = mode;
    // Row 0 is the user and row 1 the address, as the constructor added them. WithNew, Existing
    // and StoredList show both, Fixed neither.
    m_rows->setRowVisible(0, mode != TAddressChoice::AddressOnly && mode != TAddressChoice::Fixed);
    m_rows->setRowVisible(1, mode != TAddressChoice::UserOnly && mode != TAddressChoice::Fixed);
    m_new->setVisible(mode == TAddressChoice::WithNew);  // the row has shown it
    if (mode == TAddressChoice::UserOnly) {              // whoever embeds it has a caption of his own
        m_rows->labelForField(m_user)->hide();
        m_rows->setHorizontalSpacing(0);
    }
}

void TFormAddressSelect::SetUserType(TUserType type)
{
    m_type = type;
    LoadUsers();
    LoadAddresses();
}

// EditAddresses asks for this enabled state, too.
void TFormAddressSelect::SetUserLocked(bool isLocked) { m_user->setEnabled(!isLocked); }

void TFormAddressSelect::LoadUsers(const QString& chosen)
{
    m_users = GetQuotationDbs().ReadRecords(USERTAB, {{USERTAB::U_TYPE, UserTypeToText(m_type)}});
    m_users.Sort({USERTAB::U_COMPANY, USERTAB::U_NAME, USERTAB::U_CUSTNO});
    m_user->ClearRows();
    for (const TArvRecord& user : m_users) {
        const QStringList names = {user.GetValue(USERTAB::U_COMPANY), user.GetValue(USERTAB::U_NAME)};
        const QString number = user.GetValue(USERTAB::U_CUSTNO);
        m_user->AddRow(Joined(names).isEmpty() ? number : Joined(names), names + QStringList(number));
    }
    // A combo box chooses its first row by itself when an empty list gets rows, so the index is
    // set in any case. That emits no "activated", and callers have to bring the addresses into
    // line themselves.
    m_user->setCurrentIndex(chosen.isEmpty() ? -1 : m_users.IndexOfValues({{USERTAB::U_ID, chosen}}));
}

void TFormAddressSelect::ReadUsersAgain()
{
    // Taken before the load, which replaces the rows it is read from. If the user is still there,
    // his addresses stay untouched and nothing is emitted.
    const QString chosen = GetSelectedUserId();
    LoadUsers(chosen);
    if (GetSelectedUserId() != chosen)  // deleted
        UserChosen();
}

void TFormAddressSelect::LoadAddresses()
{
    m_addresses.Clear();
    if (const QString user = GetSelectedUserId(); !user.isEmpty())
        m_addresses = GetQuotationDbs().ReadRecords(ADDRESS, {{ADDRESS::A_UID, user}});
    m_addresses.Sort({ADDRESS::A_STREET});
    m_address->ClearRows();
    for (const TArvRecord& address : m_addresses)
        m_address->AddRow(AddressText(address),
                          {address.GetValue(ADDRESS::A_NAME), address.GetValue(ADDRESS::A_STREET),
                           address.GetValue(ADDRESS::A_CITY)});
    m_address->setCurrentIndex(-1);
}

void TFormAddressSelect::SelectUserById(const QString& id)
{
    LoadUsers(id);
    UserChosen();
}

void TFormAddressSelect::UserChosen()
{
    // m_addresses still holds the rows from before the choice. The address is kept only if it
    // belongs to the user who is chosen now, and its id is taken before SelectAddressById clears
    // the rows.
    const TArvRecord* address = GetSelectedAddress();
    const bool isOfUser = address && address->GetValue(ADDRESS::A_UID) == GetSelectedUserId();
    SelectAddressById(isOfUser ? address->GetValue(ADDRESS::A_ID) : QString());
    // Comes after the reload, so that listeners already find the new addresses.
    emit OnUserChanged();
    if (isOfUser)
        emit OnAddressChanged();
}

void TFormAddressSelect::SelectAddressById(const QString& id)
{
    LoadAddresses();
    m_address->setCurrentIndex(id.isEmpty() ? -1 : m_addresses.IndexOfValues({{ADDRESS::A_ID, id}}));
}

const TArvRecord* TFormAddressSelect::GetSelectedUser() const
{
    return RecordAt(m_users, m_user->currentIndex());
}

const TArvRecord* TFormAddressSelect::GetSelectedAddress() const
{
    return RecordAt(m_addresses, m_address->currentIndex());
}

QString TFormAddressSelect::GetSelectedUserId() const
{
    const TArvRecord* user = GetSelectedUser();
    return user ? user->GetValue(USERTAB::U_ID) : QString();
}

QString TFormAddressSelect::GetSelectedAddressId() const
{
    const TArvRecord* address = GetSelectedAddress();
    return address ? address->GetValue(ADDRESS::A_ID) : QString();
}

// A user or an address that was added is the one that was missing. A locked user stays in any case.
void TFormAddressSelect::EditAddresses()
{
    const QString user = GetSelectedUserId();
    // A copy, as SelectUserById replaces m_addresses.
    const TArvRecords before = m_addresses;
    const QString addedUser = ::EditAddresses(*this, m_type, user);
    SelectUserById(addedUser.isEmpty() || !m_user->isEnabled() ? user : addedUser);
    QString added;
    // With A and B before and A, B and C now, C is chosen. Of several new ones, the last in the
    // order of the streets wins.
    for (const TArvRecord& present : m_addresses)
        if (const QString id = present.GetValue(ADDRESS::A_ID);
            before.IndexOfValues({{ADDRESS::A_ID, id}}) < 0)
            added = id;
    if (added.isEmpty())
        return;
    SelectAddressById(added);
    emit OnAddressChanged();
}
