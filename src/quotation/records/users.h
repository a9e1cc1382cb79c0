// TOrderUser: a customer, dealer or supplier. TAddress: one of his addresses.
#pragma once

#include "quotation/records/order_record.h"
#include "quotation/records/quotation_tables.h"

enum class TUserType : quint8
{
    Customer,
    Dealer,
    Supplier
};

TUserType UserTypeFromText(const QString& text);  // whoever is neither dealer nor supplier is a customer
QString UserTypeToText(TUserType type);

class TAddress : public TArvOrderBaseDatenSatz
{
public:
    TAddress() : TArvOrderBaseDatenSatz(ADDRESS) {}

    bool IsInUse(TArvDbs& dbs) const override;  // by a basket
};

class TAddressList
{
public:
    int Count() const { return int(m_addresses.size()); }
    const TAddress& GetItem(int index) const { return *m_addresses.at(size_t(index)); }
    TAddress& GetItem(int index) { return *m_addresses.at(size_t(index)); }
    const TAddress* FindById(const QString& id) const;  // none when absent
    void LoadForUser(TArvDbs& dbs, const QString& userId);
    void Clear() { m_addresses.clear(); }

private:
    std::vector<std::unique_ptr<TAddress>> m_addresses;
};

// A user is deleted with his addresses, and they follow when his U_ID changes.
class TOrderUser : public TArvOrderBaseDatenSatz
{
public:
    TOrderUser() : TArvOrderBaseDatenSatz(USERTAB) {}

    TAddressList Addresses;  // as they were stored when he was loaded; a copy of him has none

    void SetUserType(TUserType type) { SetFieldText(USERTAB::U_TYPE, UserTypeToText(type)); }
    void LoadById(TArvDbs& dbs, const QString& id) { Load(dbs, {id}); }

    void Clear() override;
    void Load(TArvDbs& dbs, const QStringList& keyValues) override;
    bool IsInUse(TArvDbs& dbs) const override;  // by a basket

protected:
    void KeyChangedHook(TArvDbs& dbs) override;
    void BeforeDeleteHook(TArvDbs& dbs) override;
};

// The e-mail address that belongs to an address of a user. Where the address is missing, it is
// noEmailAddress, to which nothing may be sent.
inline const QString noEmailAddress = "no-reply@example.invalid";
QString GetUserAddressEmail(TArvDbs& dbs, const QString& userId, const QString& addressId);
