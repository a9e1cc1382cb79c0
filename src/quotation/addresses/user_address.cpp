/*
 * Builds a form of line edits from one table, and moves an address between its fields and the
 * edits by the same table. m_edits has the order of the table, so one index serves both. m_address
 * keeps the address as it was set, including fields without an edit, such as Kind; GetBestAdress
 * lays the typed texts over a copy of it. The setters for a user and a place read the form, change
 * their part and write the whole back.
 */
#include "quotation/addresses/user_address.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "quotation/records/order_addresses.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

struct TAddressEdit
{
    QString name;
    QString caption;  // none: in the row of the one before
    // A pointer to the member, so that one loop can read or write whichever field the entry names.
    QString TArvBestAdress::*value;
};

const std::vector<TAddressEdit>& AddressEdits()
{
    // The first entry needs a caption, because the constructor makes a row at a caption and puts
    // edits without one into the last row made.
    static const std::vector<TAddressEdit> edits = {
        {"edtCustNo", "!!Kundennummer", &TArvBestAdress::KndID},
        {"edtCompany", "!!Firma", &TArvBestAdress::Name},
        {"edtName", "!!Name", &TArvBestAdress::Name2},
        {"edtAddressName", "!!Name", &TArvBestAdress::PlaceName},
        {"edtContact", "!!Kontakt / Abteilung", &TArvBestAdress::Contact},
        {"edtStreet", "!!Straße", &TArvBestAdress::Street},
        {"edtZipCode", "!!PLZ / Ort / Land", &TArvBestAdress::Zip},
        {"edtCity", {}, &TArvBestAdress::City},
        {"edtCountry", {}, &TArvBestAdress::Country},
        {"edtPhone", "!!Telefon / Fax", &TArvBestAdress::Phone},
        {"edtFax", {}, &TArvBestAdress::Fax},
        {"edtEMail", "!!E-Mail", &TArvBestAdress::Email},
        {"edtAdressId", "!!Adress-ID", &TArvBestAdress::AdressId}};
    return edits;
}

constexpr int rowsOfFirstColumn = 5;

}  // namespace

TFormUserAddress::TFormUserAddress(TArvForm& owner) : TArvForm(&owner)
{
    auto* columns = MakeTightLayout<QHBoxLayout>(this, Scaled(24));
    QFormLayout* column = nullptr;
    QHBoxLayout* row = nullptr;
    int rowCount = 0;
    for (const TAddressEdit& edit : AddressEdits()) {
        if (!edit.caption.isEmpty()) {
            // Captions are counted, not edits. A new column starts at 0 and at 5, so the ten
            // captions make two columns of five rows, the second from "Straße" on.
            if (rowCount++ % rowsOfFirstColumn == 0)
                columns->addLayout(column = MakeTightLayout<QFormLayout>(nullptr, Scaled(8)), 1);
            row = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
            column->addRow(edit.caption, row);
        }
        m_edits.push_back(Named(edit.name, new QLineEdit));
        // The city gets a stretch of 2 beside 1 each for postcode and country, about half of their
        // row.
        row->addWidget(m_edits.back(), edit.name == u"edtCity" ? 2 : 1);
    }
}

void TFormUserAddress::SetUserRecord(const TArvRecord* user)
{
    // Starting from the form keeps what TakeUser leaves alone, typed text included.
    TArvBestAdress address = GetBestAdress();
    TakeUser(address, user);
    SetBestAdress(address);
}

void TFormUserAddress::SetAddressRecord(const TArvRecord* place)
{
    TArvBestAdress address = GetBestAdress();
    TakePlace(address, place);
    SetBestAdress(address);
}

void TFormUserAddress::SetBestAdress(const TArvBestAdress& address)
{
    m_address = address;
    for (size_t i = 0; i < m_edits.size(); ++i) {
        m_edits[i]->setText(address.*AddressEdits()[i].value);
        m_edits[i]->setCursorPosition(0);  // of one that is longer than its field
    }
}

TArvBestAdress TFormUserAddress::GetBestAdress() const
{
    // Starts from the address that was set, or the fields without an edit would come back empty.
    TArvBestAdress address = m_address;
    for (size_t i = 0; i < m_edits.size(); ++i)
        address.*AddressEdits()[i].value = m_edits[i]->text();
    return address;
}

void TFormUserAddress::SetReadOnly(bool isReadOnly)
{
    for (QLineEdit* edit : m_edits)
        edit->setReadOnly(isReadOnly);
}
