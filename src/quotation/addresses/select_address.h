// TFormSelectAddress: a page on which a party of an order is chosen and shown.
#pragma once

#include "orders/addresses.h"
#include "quotation/addresses/address_select.h"

class QStackedWidget;
class TFormUserAddress;

class TFormSelectAddress : public TArvForm
{
    Q_OBJECT

public:
    TFormSelectAddress(TArvForm& owner, TAddressChoice mode, TUserType type);

    // With StoredList it offers those of SetBestAdressList, else those of the quotation database.
    void SetMode(TAddressChoice mode);
    TAddressChoice GetMode() const { return m_select->GetMode(); }
    void SetUserType(TUserType type) { m_select->SetUserType(type); }
    void SetUserLocked(bool isLocked) { m_select->SetUserLocked(isLocked); }
    void SelectUser(const QString& id) { m_select->SelectUserById(id); }
    void SelectAddress(const QString& id);
    QString GetUserId() const { return m_select->GetSelectedUserId(); }
    QString GetAddressId() const { return m_select->GetSelectedAddressId(); }
    TFormAddressSelect& GetAddressSelect() const { return *m_select; }

    TArvBestAdress GetBestAdress(TAddressKind kind) const;  // that is shown
    void SetBestAdress(const TArvBestAdress& address);      // it can't be changed, unless the list has it
    void SetBestAdressList(const TBestAdressRecords& addresses);

signals:
    void OnUserChanged(const QString& id);  // empty for none
    void OnAddressChanged(const QString& id);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void ShowUser();
    void ShowAddress();

    TFormAddressSelect* m_select;
    TFormUserAddress* m_display;
    TBestAdressRecords m_addresses;
    QStackedWidget* m_sources;
    TColumnBox* m_stored;
};
