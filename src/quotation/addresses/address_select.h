// TFormAddressSelect: chooses a customer, dealer or supplier of the quotation database, and one of his
// addresses.
#pragma once

#include "frame/arv_form.h"
#include "quotation/records/users.h"

class QFormLayout;
class QPushButton;
class TColumnBox;

enum class TAddressChoice : quint8
{
    WithNew,      // new ones can be entered
    Existing,     // only those that there are
    UserOnly,     // of those that there are
    AddressOnly,  // of a user that is chosen elsewhere
    Fixed,        // nothing can be chosen
    StoredList    // the addresses of the order list, see TFormSelectAddress
};

class TFormAddressSelect : public TArvForm
{
    Q_OBJECT

public:
    TFormAddressSelect(TArvForm& owner, TAddressChoice mode, TUserType type);

    void SetMode(TAddressChoice mode);
    TAddressChoice GetMode() const { return m_mode; }
    void SetUserType(TUserType type);  // reads the users
    void SetUserLocked(bool isLocked);

    void ReadUsersAgain();  // who is chosen stays so
    // Both operations read the rows anew. An unknown id leaves nothing chosen.
    void SelectUserById(const QString& id);     // and tells it; only who was chosen before keeps his address
    void SelectAddressById(const QString& id);  // of the chosen user
    // The rows of the chosen user and address; none when nothing is chosen
    const TArvRecord* GetSelectedUser() const;
    const TArvRecord* GetSelectedAddress() const;
    QString GetSelectedUserId() const;
    QString GetSelectedAddressId() const;

    int UserCount() const { return m_users.Count(); }
    int AddressCount() const { return m_addresses.Count(); }
    QString GetUserIdAt(int index) const { return m_users.GetRecord(index).GetValue(USERTAB::U_ID); }
    QString GetAddressIdAt(int index) const { return m_addresses.GetRecord(index).GetValue(ADDRESS::A_ID); }

signals:
    void OnUserChanged();
    void OnAddressChanged();

private:
    void LoadUsers(const QString& chosen = {});
    void LoadAddresses();
    void UserChosen();
    void EditAddresses();

    TAddressChoice m_mode = TAddressChoice::WithNew;
    TUserType m_type = TUserType::Customer;
    TArvRecords m_users;
    TArvRecords m_addresses;
    QFormLayout* m_rows;
    TColumnBox* m_user;
    TColumnBox* m_address;
    QPushButton* m_new;
};
