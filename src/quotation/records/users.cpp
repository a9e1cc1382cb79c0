/*
 * Ties users and their addresses to the database. A user's address list is filled when he is
 * loaded, by matching the address rows to his id, and is emptied with him. Whether a user or an
 * address is in use is found by looking for the id in the columns of the order table that can name
 * it.
 */
#include "quotation/records/users.h"

#include "database/catalogue_database.h"

#include <algorithm>

static const QStringList userTypes = {"Customer", "Dealer", "Supplier"};  // in the order of TUserType

TUserType UserTypeFromText(const QString& text)
{
    // indexOf gives -1 for a text that isn't in the list, and max turns that into 0, which is
    // Customer.
    return TUserType(std::max<qsizetype>(userTypes.indexOf(text), 0));
}

QString UserTypeToText(TUserType type) { return userTypes.at(qsizetype(type)); }

static bool IsNamedByBaskets(TArvDbs& dbs, const QString& id, const QStringList& fields)
{
    // Stops at the first column in which some basket has the id.
    return std::ranges::any_of(fields, [&](const QString& field) {
        return dbs.RecordExists(ORDERTAB, {{field, id}});
    });
}

bool TAddress::IsInUse(TArvDbs& dbs) const
{
    return IsNamedByBaskets(
        dbs, GetStoredKey().at(0).value,
        {ORDERTAB::O_DEALADR, ORDERTAB::O_BILLID, ORDERTAB::O_DELIVID, ORDERTAB::O_SUPPLADR});
}

const TAddress* TAddressList::FindById(const QString& id) const
{
    const auto found = std::ranges::find_if(
        m_addresses, [&](const auto& address) { return address->GetFieldText(ADDRESS::A_ID) == id; });
    return found == m_addresses.end() ? nullptr : found->get();
}

void TAddressList::LoadForUser(TArvDbs& dbs, const QString& userId)
{
    for (const TArvRecord& row : dbs.ReadRecords(ADDRESS, {{ADDRESS::A_UID, userId}}))
        m_addresses.emplace_back(std::make_unique<TAddress>())->LoadKeysAndRecord(dbs, row);
}

void TOrderUser::Clear()
{
    Addresses.Clear();
    TArvOrderBaseDatenSatz::Clear();
}

void TOrderUser::Load(TArvDbs& dbs, const QStringList& keyValues)
{
    TArvOrderBaseDatenSatz::Load(dbs, keyValues);
    if (IsStored())
        Addresses.LoadForUser(dbs, keyValues.at(0));
}

bool TOrderUser::IsInUse(TArvDbs& dbs) const
{
    return IsNamedByBaskets(dbs, GetStoredKey().at(0).value,
                            {ORDERTAB::O_UID, ORDERTAB::O_DEALERID, ORDERTAB::O_SUPPLID});
}

void TOrderUser::KeyChangedHook(TArvDbs& dbs) { CarryKeyInto(dbs, ADDRESS, {ADDRESS::A_UID}); }

void TOrderUser::BeforeDeleteHook(TArvDbs& dbs)
{
    dbs.DeleteRecords(ADDRESS, AsKeyOf({ADDRESS::A_UID}, GetStoredKey()));
}

QString GetUserAddressEmail(TArvDbs& dbs, const QString& userId, const QString& addressId)
{
    // A user who isn't found has no addresses, so he ends at noEmailAddress too. An address that
    // exists but has an empty e-mail field gives the empty text instead.
    TOrderUser user;
    user.LoadById(dbs, userId);
    const TAddress* address = user.Addresses.FindById(addressId);
    return address ? address->GetFieldText(ADDRESS::A_EMAIL) : noEmailAddress;
}
