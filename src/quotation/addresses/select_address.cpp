/*
 * Joins a choice of an address to a display of it. The address comes from the quotation database,
 * through m_select, or from a combo box with a given list; a stack shows one of the two. Signals
 * of m_select run through ShowUser and ShowAddress, which fill m_display and pass the ids on.
 * GetBestAdress reads the address back from m_display, so the result is what is shown, whichever
 * source it came from.
 */
#include "quotation/addresses/select_address.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "quotation/addresses/column_box.h"
#include "quotation/addresses/user_address.h"

#include <QFormLayout>
#include <QShowEvent>
#include <QStackedWidget>

TFormSelectAddress::TFormSelectAddress(TArvForm& owner, TAddressChoice mode, TUserType type)
    : TArvForm(&owner),
      m_select(new TFormAddressSelect(*this, mode, type)),
      m_display(new TFormUserAddress(*this)),
      m_sources(new QStackedWidget),
      m_stored(Named("cbxStoredAddresses", new TColumnBox({"!!Firma", "!!Name", "!!Ort"})))
{
    auto* stored = new QWidget;
    MakeTightLayout<QFormLayout>(stored, Scaled(8))->addRow("!!Name:", m_stored);
    m_sources->addWidget(m_select);
    m_sources->addWidget(stored);
    m_sources->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    m_display->SetReadOnly(true);

    auto* layout = MakeTightLayout<QVBoxLayout>(this, Scaled(16));
    layout->addWidget(m_sources);
    layout->addWidget(MakeHairline());
    layout->addWidget(m_display);
    layout->addStretch();
    connect(m_select, &TFormAddressSelect::OnUserChanged, this, &TFormSelectAddress::ShowUser);
    connect(m_select, &TFormAddressSelect::OnAddressChanged, this, &TFormSelectAddress::ShowAddress);
    // activated comes when the user picks a row, not from setCurrentIndex, so the setters below
    // can move the index without overwriting the display.
    connect(m_stored, &QComboBox::activated, this, [this](int index) {
        // This has to come first: if the selection reports the change, ShowUser clears the
        // display.
        m_select->SelectUserById({});  // the address is nobody's in the quotation database
        const TArvBestAdress* chosen = m_addresses.GetItem(index);
        m_display->SetBestAdress(chosen ? *chosen : TArvBestAdress());
    });
}

void TFormSelectAddress::SetMode(TAddressChoice mode)
{
    m_select->SetMode(mode);
    // The page numbers follow the order of addWidget in the constructor. Fixed hides the whole
    // stack and leaves the display alone.
    m_sources->setCurrentIndex(mode == TAddressChoice::StoredList ? 1 : 0);
    m_sources->setVisible(mode != TAddressChoice::Fixed);
}

// Colleagues may have added customers while the user was at the page before.
void TFormSelectAddress::showEvent(QShowEvent* event)
{
    TArvForm::showEvent(event);
    // Spontaneous events come from the window system, as when a minimized window is restored, and
    // need no new query.
    if (!event->spontaneous() &&
        (GetMode() == TAddressChoice::WithNew || GetMode() == TAddressChoice::Existing))
        m_select->ReadUsersAgain();
}

void TFormSelectAddress::SelectAddress(const QString& id)
{
    m_select->SelectAddressById(id);
    // Called directly, so that display and signal don't depend on whether the selection reports a
    // change.
    ShowAddress();
}

void TFormSelectAddress::ShowUser()
{
    // SetUserRecord merges the user into what is displayed. Without Clear, the place of the user
    // before would stay beside the new name.
    m_display->Clear();
    m_display->SetUserRecord(m_select->GetSelectedUser());
    emit OnUserChanged(GetUserId());
}

void TFormSelectAddress::ShowAddress()
{
    m_display->SetAddressRecord(m_select->GetSelectedAddress());
    emit OnAddressChanged(GetAddressId());
}

TArvBestAdress TFormSelectAddress::GetBestAdress(TAddressKind kind) const
{
    TArvBestAdress address = m_display->GetBestAdress();
    address.Kind = kind;
    return address;
}

void TFormSelectAddress::SetBestAdress(const TArvBestAdress& address)
{
    if (GetMode() != TAddressChoice::StoredList)
        SetMode(TAddressChoice::Fixed);
    // The search uses a copy without PlaceName, while the display below gets the address with it.
    TArvBestAdress listed = address;
    listed.PlaceName.clear();  // closing an order has added it
    m_stored->setCurrentIndex(m_addresses.IndexOf(listed));
    m_display->SetBestAdress(address);
}

void TFormSelectAddress::SetBestAdressList(const TBestAdressRecords& addresses)
{
    SetMode(TAddressChoice::StoredList);
    // m_addresses and the rows of the box keep the same order, since the index of a picked row is
    // looked up in m_addresses.
    m_addresses.Assign(addresses);
    m_stored->ClearRows();
    for (const TArvBestAdress& address : m_addresses) {
        // Name "Holz", Name2 "Lager" and City "Ulm" give "Holz, Lager (Ulm)"; empty parts drop out
        // with their punctuation.
        QString shown = address.Name;
        if (!address.Name2.isEmpty())
            shown += ", " + address.Name2;
        if (!address.City.isEmpty())
            shown += " (" + address.City + u')';
        m_stored->AddRow(shown, {address.Name, address.Name2, address.City});
    }
    // A combo box selects the first row that it gets, but the display doesn't show that address
    // yet.
    m_stored->setCurrentIndex(-1);
}
