/*
 * Builds the addresses of a basket from database rows. The kind of an address selects two columns
 * of the order row, one with the id of a user and one with that of a place. ReadPresentAddress
 * follows these ids and falls back on what the basket holds; ReadClosedAddress compares that
 * result with the stored text to decide which of them counts. RefuseDeletedParties checks the same
 * columns before changed ids are stored.
 */
#include "quotation/records/order_addresses.h"

#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/text/translation.h"
#include "quotation/records/quotation_tables.h"

namespace {

struct TAddressColumn
{
    QString name;
    QString TArvBestAdress::*value;
};

// A null row empties the listed members; those not listed, such as Kind, keep their values.
void TakeColumns(TArvBestAdress& address, const QList<TAddressColumn>& columns, const TArvRecord* row)
{
    for (const TAddressColumn& column : columns)
        address.*column.value = row ? row->GetValue(column.name) : QString();
}

struct TPartyFields  // of ORDERTAB
{
    QString user;
    QString place;
};

const TPartyFields& PartyOf(TAddressKind kind)
{
    // The kind is the index, so the entries must stay in the order of the values of TAddressKind.
    // The last two share O_UID: bill and delivery address belong to one customer and differ only
    // in their place.
    static const std::array<TPartyFields, 4> parties = {{{ORDERTAB::O_SUPPLID, ORDERTAB::O_SUPPLADR},
                                                         {ORDERTAB::O_DEALERID, ORDERTAB::O_DEALADR},
                                                         {ORDERTAB::O_UID, ORDERTAB::O_BILLID},
                                                         {ORDERTAB::O_UID, ORDERTAB::O_DELIVID}}};
    return parties.at(size_t(kind));
}

// The list of suppliers has the name of the place behind that of the company.
TArvBestAdress WithNameOfPlace(TArvBestAdress address)
{
    // With Name "A" and Name2 "B", a recipient gets the place name "B", any other kind "A". A
    // place name that is already there stays.
    const bool hasOwnName = address.Kind == TAddressKind::Recipient && !address.Name2.isEmpty();
    if (address.PlaceName.isEmpty())
        address.PlaceName = hasOwnName ? address.Name2 : address.Name;
    return address;
}

}  // namespace

void TakeUser(TArvBestAdress& address, const TArvRecord* user)
{
    static const QList<TAddressColumn> columns = {{USERTAB::U_CUSTNO, &TArvBestAdress::KndID},
                                                  {USERTAB::U_COMPANY, &TArvBestAdress::Name},
                                                  {USERTAB::U_NAME, &TArvBestAdress::Name2},
                                                  {USERTAB::U_URL, &TArvBestAdress::Url}};
    TakeColumns(address, columns, user);
}

void TakePlace(TArvBestAdress& address, const TArvRecord* place)
{
    static const QList<TAddressColumn> columns = {
        {ADDRESS::A_NAME, &TArvBestAdress::PlaceName}, {ADDRESS::A_CONTACT, &TArvBestAdress::Contact},
        {ADDRESS::A_STREET, &TArvBestAdress::Street},  {ADDRESS::A_ZIPCODE, &TArvBestAdress::Zip},
        {ADDRESS::A_CITY, &TArvBestAdress::City},      {ADDRESS::A_COUNTRY, &TArvBestAdress::Country},
        {ADDRESS::A_PHONE, &TArvBestAdress::Phone},    {ADDRESS::A_FAX, &TArvBestAdress::Fax},
        {ADDRESS::A_EMAIL, &TArvBestAdress::Email},    {ADDRESS::A_ADRESSID, &TArvBestAdress::AdressId}};
    TakeColumns(address, columns, place);
}

TArvBestAdress ReadPresentAddress(TArvDbs& dbs, const TArvRecord& order, const TArvBestAdress& inBasket)
{
    const QString userId = order.GetValue(PartyOf(inBasket.Kind).user);
    const QString placeId = order.GetValue(PartyOf(inBasket.Kind).place);
    std::optional<TArvRecord> user;
    std::optional<TArvRecord> place;
    if (!userId.isEmpty())
        user = dbs.ReadRecord(USERTAB, {{USERTAB::U_ID, userId}});
    // Asking for A_UID too means that a place of another user isn't found, even if its id exists.
    if (user && !placeId.isEmpty())
        place = dbs.ReadRecord(ADDRESS, {{ADDRESS::A_ID, placeId}, {ADDRESS::A_UID, userId}});
    const bool isUserAlone = user && placeId.isEmpty();  // no address has been chosen for him
    // The basket's own text stays if there is no user id, if the user's row is gone, or if a place
    // id leads to no row. Behind this line user has a value, since place is only read once the
    // user was found.
    if (!place && !isUserAlone)
        return WithNameOfPlace(inBasket);
    TArvBestAdress address = {inBasket.Kind};
    TakeUser(address, &*user);
    TakePlace(address, place ? &*place : nullptr);
    return address;
}

TArvBestAdress ReadClosedAddress(TArvDbs& dbs, const TArvRecord& order, const TArvBestAdress& inBasket)
{
    const TArvBestAdress present = ReadPresentAddress(dbs, order, inBasket);
    // Baskets of earlier versions have neither the name of the place nor the web address.
    TArvBestAdress asEarlier = present;
    asEarlier.PlaceName.clear();
    asEarlier.Url.clear();
    // If the stored text differs from the rows only by lacking these two fields, the rows can
    // supply them. With any other difference, say a street changed since closing, the stored text
    // wins.
    return inBasket.IsEmpty() || inBasket == asEarlier ? present : WithNameOfPlace(inBasket);
}

void RefuseDeletedParties(TArvDbs& dbs, const TArvRecord& order, const TArvRecord& stored)
{
    // An id that is the same as in the stored row passes even if its row is gone, so a basket
    // whose customer was deleted later can still be saved.
    const auto isGone = [&](const QString& field, const QString& table, const QString& key) {
        const QString id = order.GetValue(field);
        return !id.isEmpty() && id != stored.GetValue(field) && !dbs.RecordExists(table, {{key, id}});
    };
    for (const TAddressKind kind : addressKinds)
        if (isGone(PartyOf(kind).user, USERTAB, USERTAB::U_ID) ||
            isGone(PartyOf(kind).place, ADDRESS, ADDRESS::A_ID))
            throw NqException(TranslateText("!!Die gewählte Adresse wurde inzwischen gelöscht."));
}
