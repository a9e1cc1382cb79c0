#include "quotation/addresses/user_address.h"

#include "interface/forms/form_building.h"
#include "interface/style/looks.h"
#include "quotation/records/quotation_tables.h"
#include "sql/record.h"

#include <QFormLayout>
#include <QLineEdit>

namespace {

struct TAddressEdit
{
    QString name;
    QString caption;  // none: in the row of the one before
    QString userField;
    QString addressField;
    QString TArvBestAdress::*value = nullptr;
};

const std::vector<TAddressEdit>& AddressEdits()
{
    static const std::vector<TAddressEdit> edits = {
        {"edtCustNo", "!!Kundennummer", USERTAB::U_CUSTNO, {}, &TArvBestAdress::KndID},
        {"edtCompany", "!!Firma", USERTAB::U_COMPANY, {}, &TArvBestAdress::Name},
        {"edtName", "!!Name", USERTAB::U_NAME, {}, &TArvBestAdress::Name2},
        {"edtAddressName", "!!Name", {}, ADDRESS::A_NAME},
        {"edtContact", "!!Kontakt / Abteilung", {}, ADDRESS::A_CONTACT, &TArvBestAdress::Contact},
        {"edtStreet", "!!Straße", {}, ADDRESS::A_STREET, &TArvBestAdress::Street},
        {"edtZipCode", "!!PLZ / Ort / Land", {}, ADDRESS::A_ZIPCODE, &TArvBestAdress::Zip},
        {"edtCity", {}, {}, ADDRESS::A_CITY, &TArvBestAdress::City},
        {"edtCountry", {}, {}, ADDRESS::A_COUNTRY, &TArvBestAdress::Country},
        {"edtPhone", "!!Telefon / Fax", {}, ADDRESS::A_PHONE, &TArvBestAdress::Phone},
        {"edtFax", {}, {}, ADDRESS::A_FAX, &TArvBestAdress::Fax},
        {"edtEMail", "!!E-Mail", {}, ADDRESS::A_EMAIL, &TArvBestAdress::Email},
        {"edtAdressId", "!!Adress-ID", {}, ADDRESS::A_ADRESSID, &TArvBestAdress::AdressId}};
    return edits;
}

constexpr int rowsOfFirstColumn = 5;

void ShowStart(QLineEdit& edit, const QString& text)  // of one that is longer than its field
{
    edit.setText(text);
    edit.setCursorPosition(0);
}

}  // namespace

TArvBestAdress MakeOrderAddress(TAddressKind kind, const TArvRecord* user, const TArvRecord* address)
{
    TArvBestAdress made = {kind};
    for (const TAddressEdit& edit : AddressEdits()) {
        const TArvRecord* row = edit.userField.isEmpty() ? address : user;
        if (edit.value && row)
            made.*edit.value = row->GetValue(edit.userField.isEmpty() ? edit.addressField : edit.userField);
    }
    return made;
}

TFormUserAddress::TFormUserAddress(TArvForm& owner) : TArvForm(&owner)
{
    auto* columns = MakeTightLayout<QHBoxLayout>(this, Scaled(24));
    QFormLayout* column = nullptr;
    QHBoxLayout* row = nullptr;
    int rowCount = 0;
    for (const TAddressEdit& edit : AddressEdits()) {
        if (!edit.caption.isEmpty()) {
            if (rowCount++ % rowsOfFirstColumn == 0)
                columns->addLayout(column = MakeTightLayout<QFormLayout>(nullptr, Scaled(8)), 1);
            row = MakeTightLayout<QHBoxLayout>(nullptr, Scaled(8));
            column->addRow(edit.caption, row);
        }
        m_edits.push_back(Named(edit.name, new QLineEdit));
        row->addWidget(m_edits.back(), edit.name == u"edtCity" ? 2 : 1);
    }
}

void TFormUserAddress::SetUserRecord(const TArvRecord* user)
{
    for (size_t i = 0; i < m_edits.size(); ++i)
        if (const QString& field = AddressEdits()[i].userField; !field.isEmpty())
            ShowStart(*m_edits[i], user ? user->GetValue(field) : QString());
}

void TFormUserAddress::SetAddressRecord(const TArvRecord* address)
{
    for (size_t i = 0; i < m_edits.size(); ++i)
        if (const QString& field = AddressEdits()[i].addressField; !field.isEmpty())
            ShowStart(*m_edits[i], address ? address->GetValue(field) : QString());
}

void TFormUserAddress::Clear()
{
    SetUserRecord(nullptr);
    SetAddressRecord(nullptr);
}

void TFormUserAddress::SetBestAdress(const TArvBestAdress& address)
{
    m_address = address;
    for (size_t i = 0; i < m_edits.size(); ++i)
        ShowStart(*m_edits[i], AddressEdits()[i].value ? address.*AddressEdits()[i].value : QString());
}

TArvBestAdress TFormUserAddress::GetBestAdress() const
{
    TArvBestAdress address = m_address;
    for (size_t i = 0; i < m_edits.size(); ++i)
        if (AddressEdits()[i].value)
            address.*AddressEdits()[i].value = m_edits[i]->text();
    return address;
}

void TFormUserAddress::SetReadOnly(bool isReadOnly)
{
    for (QLineEdit* edit : m_edits)
        edit->setReadOnly(isReadOnly);
}
