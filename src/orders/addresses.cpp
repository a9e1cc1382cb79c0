/*
 * Keeps addresses in the configuration in two forms: single ones as numbered values, lists with a
 * sub key for each address and named values in it. AddressFields drives both forms, for reading as
 * for writing. The settings ChoosesRecipient and EditsRecipient decide whether a recipient is
 * looked up in the stored list, taken from a single entry or accepted as it is. StoreAddress
 * writes the list, the entry for new orders and the last choice under the same conditions, so a
 * change to these rules concerns the reading functions too.
 */
#include "orders/addresses.h"

#include "orders/orders_keys.h"

namespace {

struct TKindNames
{
    const char* type;
    const char* key;
    const char* caption;
};

const TKindNames& NamesOf(TAddressKind kind)
{
    // The enum's value is the index, so the rows must follow the order of TAddressKind. The first
    // two columns become part of stored paths and attributes: changing them would cut off what is
    // already stored.
    static constexpr std::array<TKindNames, 4> names = {{{"Empfänger", "\\EMPFAENGER", "!!Empfänger"},
                                                         {"Absender", "\\ABSENDER", "!!Absender"},
                                                         {"Rechnung", "\\RECHNUNG", "!!Rechnungsadresse"},
                                                         {"Lieferung", "\\LIEFER", "!!Lieferadresse"}}};
    return names.at(size_t(kind));
}

QString NumberedKey(const QString& key, const QString& name, int number)
{
    return ChildKey(key, name + QString::number(number));
}

}  // namespace

const std::array<TAddressField, 13>& AddressFields()
{
    // The position is part of the stored format: the numbered form saves the first field as
    // "Feld1" and the last as "Feld13". A field inserted in between would shift all later ones in
    // existing configurations. The names matter in the same way for the form with named values.
    static const std::array<TAddressField, 13> fields = {{{"KndID", &TArvBestAdress::KndID},
                                                          {"Name", &TArvBestAdress::Name},
                                                          {"Name2", &TArvBestAdress::Name2},
                                                          {"Contact", &TArvBestAdress::Contact},
                                                          {"Street", &TArvBestAdress::Street},
                                                          {"Zip", &TArvBestAdress::Zip},
                                                          {"City", &TArvBestAdress::City},
                                                          {"Country", &TArvBestAdress::Country},
                                                          {"Phone", &TArvBestAdress::Phone},
                                                          {"Fax", &TArvBestAdress::Fax},
                                                          {"Email", &TArvBestAdress::Email},
                                                          {"Url", &TArvBestAdress::Url},
                                                          {"AdressId", &TArvBestAdress::AdressId}}};
    return fields;
}

QString DescribeAddress(const TArvBestAdress& address)
{
    QStringList names = {address.Name, address.Name2, address.Contact, address.City};
    // An empty text equals a null QString, so this drops both and no stray commas remain.
    names.removeAll(QString());
    return names.join(", ");
}

QString GetBestAdressTypeName(TAddressKind kind) { return QString::fromUtf8(NamesOf(kind).type); }

QString GetBestAdressConfigKey(TAddressKind kind) { return QString::fromUtf8(NamesOf(kind).key); }

QString GetBestAdressCaption(TAddressKind kind) { return QString::fromUtf8(NamesOf(kind).caption); }

TArvBestAdress ReadBestAdressConfig(const IArvConfigNat& config, TAddressKind kind, const QString& key)
{
    // The numbered form doesn't store the kind; the caller has to know it.
    TArvBestAdress address = {kind};
    int number = 0;
    for (const TAddressField& field : AddressFields())
        address.*field.value = config.ReadString(NumberedKey(key, "Feld", ++number));
    return address;
}

void WriteBestAdressConfig(const TArvBestAdress& address, IArvConfigNat& config, const QString& key)
{
    TUpdateGuard update(config);
    int number = 0;
    for (const TAddressField& field : AddressFields())
        config.WriteString(NumberedKey(key, "Feld", ++number), address.*field.value);
    update.Commit();
}

TArvBestAdress ReadBestAdressXml(const IArvConfigNat& config, const QString& key)
{
    TArvBestAdress address;
    // With a missing or unknown type, the address keeps the kind that it has by default.
    for (const TAddressKind kind : addressKinds)
        if (config.ReadAttribute(key, "type") == GetBestAdressTypeName(kind))
            address.Kind = kind;
    for (const TAddressField& field : AddressFields())
        address.*field.value = config.ReadString(ChildKey(key, field.name));
    return address;
}

void WriteBestAdressXml(const TArvBestAdress& address, IArvConfigNat& config, const QString& key)
{
    TUpdateGuard update(config);
    config.WriteAttribute(key, "type", GetBestAdressTypeName(address.Kind));
    for (const TAddressField& field : AddressFields())
        config.WriteString(ChildKey(key, field.name), address.*field.value);
    update.Commit();
}

void TBestAdressRecords::LoadFromConfig(const IArvConfigNat& config, const QString& key)
{
    m_addresses.clear();
    // The smaller number wins: a Count of 5 with 3 sub keys reads ADRESS0 to ADRESS2. A negative
    // Count gives an empty list.
    const qsizetype count =
        std::min<qsizetype>(config.ReadAttributeInt(key, "Count"), config.ReadSubKeyNames(key).size());
    for (int i = 0; i < count; ++i)
        m_addresses.push_back(ReadBestAdressXml(config, NumberedKey(key, "ADRESS", i)));
}

void TBestAdressRecords::SaveToConfig(IArvConfigNat& config, const QString& key) const
{
    TUpdateGuard update(config);
    // Without this, a list that has shrunk from 5 addresses to 3 would leave ADRESS3 and ADRESS4
    // behind.
    config.DeleteKey(key);
    config.WriteAttributeInt(key, "Count", Count());
    for (int i = 0; i < Count(); ++i)
        WriteBestAdressXml(*GetItem(i), config, NumberedKey(key, "ADRESS", i));
    update.Commit();
}

const TArvBestAdress* TBestAdressRecords::GetItem(int index) const
{
    // Only -1 stands for "none"; any other index out of range throws. The pointer leads into the
    // vector, so it is good only until the list changes.
    return index == -1 ? nullptr : &m_addresses.at(size_t(index));
}

int TBestAdressRecords::IndexOf(const TArvBestAdress& address) const
{
    // Compares whole addresses, unlike FindSame, which is content with three fields.
    const auto found = std::ranges::find(m_addresses, address);
    return found == end() ? -1 : int(found - begin());
}

const TArvBestAdress* TBestAdressRecords::FindSame(const TArvBestAdress& address) const
{
    // Both names and the city identify an address. Street, contact, phone and the rest may differ,
    // so that an edited address still finds its older self.
    const auto same = std::ranges::find_if(m_addresses, [&](const TArvBestAdress& other) {
        return other.Name == address.Name && other.Name2 == address.Name2 && other.City == address.City;
    });
    return same == end() ? nullptr : &*same;
}

void TBestAdressRecords::Put(const TArvBestAdress& address)
{
    // A replaced address keeps its place. That matters for the first one, which
    // ReadAddressOfNewOrders uses as its fallback.
    if (const TArvBestAdress* same = FindSame(address))
        m_addresses[size_t(same - m_addresses.data())] = address;
    else
        m_addresses.push_back(address);
}

// Takes out every equal address; one that differs in a compared field stays, even if FindSame
// would find it.
void TBestAdressRecords::Remove(const TArvBestAdress& address) { std::erase(m_addresses, address); }

TBestAdressRecords ReadStoredAddresses(const IArvConfigNat& config, TAddressKind kind)
{
    TBestAdressRecords stored;
    stored.LoadFromConfig(config, keys::StoredAddresses + GetBestAdressTypeName(kind));
    return stored;
}

TArvBestAdress ReadAddressOfNewOrders(const IArvConfigNat& config, TAddressKind kind)
{
    // Only recipients can come from a list here. For other kinds the list stays empty, so the
    // lookups below find nothing and the entry for new orders decides.
    const bool isOffered = kind == TAddressKind::Recipient && config.Read(keys::ChoosesRecipient);
    const TBestAdressRecords offered = isOffered ? ReadStoredAddresses(config, kind) : TBestAdressRecords();
    // The last choice only serves to find the address: what is returned is the list's version,
    // with any details changed there since.
    if (!config.Read(keys::EditsRecipient))
        if (const TArvBestAdress* chosen =
                offered.FindSame(ReadBestAdressConfig(config, kind, keys::ChosenRecipient)))
            return *chosen;
    const TArvBestAdress address =
        ReadBestAdressConfig(config, kind, keys::AddressesOfNewOrders + GetBestAdressConfigKey(kind));
    // With no entry of its own, a new order gets the first address on offer, or an empty one if
    // there is none.
    return address.IsEmpty() && offered.Count() > 0 ? *offered.GetItem(0) : address;
}

bool HasRecipientsOfCatalogue(const IArvConfigNat& config)
{
    return config.Read(keys::ChoosesRecipient) && !config.Read(keys::EditsRecipient);
}

std::optional<TArvBestAdress> FindRecipientInCatalogue(const IArvConfigNat& config,
                                                       const TArvBestAdress& recipient)
{
    using TValues = std::vector<QString TArvBestAdress::*>;
    // From the strongest sign to the weakest. Each is tried only if the ones before it found no
    // address or several.
    static const std::vector<TValues> signs = {
        {&TArvBestAdress::Email},
        {&TArvBestAdress::Name, &TArvBestAdress::Name2, &TArvBestAdress::Contact, &TArvBestAdress::City},
        {&TArvBestAdress::Name, &TArvBestAdress::Name2, &TArvBestAdress::City},
        {&TArvBestAdress::Name, &TArvBestAdress::Name2}};
    const TArvBestAdress first = ReadAddressOfNewOrders(config, TAddressKind::Recipient);
    // Where recipients may be edited, or none is preset, any recipient is acceptable and stays as
    // it is.
    if (config.Read(keys::EditsRecipient) || first.IsEmpty())
        return recipient;
    // Neither editing nor choosing is allowed, so the preset recipient replaces the given one.
    if (!config.Read(keys::ChoosesRecipient))
        return first;
    const TBestAdressRecords offered = ReadStoredAddresses(config, TAddressKind::Recipient);
    if (recipient == first || offered.IndexOf(recipient) >= 0)
        return recipient;
    for (const TValues& values : signs) {
        std::vector<TArvBestAdress> same;
        std::ranges::copy_if(offered, std::back_inserter(same), [&](const TArvBestAdress& address) {
            // The first value must not be empty, or all addresses without an e-mail would match a
            // recipient without one.
            return !(address.*values[0]).isEmpty() && std::ranges::all_of(values, [&](auto value) {
                return address.*value == recipient.*value;
            });
        });
        // Two addresses sharing an e-mail are ambiguous, so the names, contact and city are
        // compared next; if only one of the whole list fits, it is taken.
        if (same.size() == 1)
            return same[0];
    }
    // No sign was unique: the caller has to deal with a recipient that the catalogue doesn't
    // offer.
    return {};
}

void StoreAddress(IArvConfigNat& config, const TArvBestAdress& address, const TArvBestAdress& replaced)
{
    TUpdateGuard update(config);
    // When the recipients belong to the catalogue, their list is left alone and only the choice is
    // stored below.
    if (address.Kind != TAddressKind::Recipient || !HasRecipientsOfCatalogue(config)) {
        TBestAdressRecords stored = ReadStoredAddresses(config, address.Kind);
        // Removing comes first: the other way round, an address saved unchanged would be put in
        // and then taken out again. With an empty address, the removal is all that happens to the
        // list.
        stored.Remove(replaced);
        if (!address.IsEmpty())
            stored.Put(address);
        stored.SaveToConfig(config, keys::StoredAddresses + GetBestAdressTypeName(address.Kind));
    }
    // A recipient becomes the entry for new orders only if it may be edited; other kinds always
    // do.
    if (address.Kind != TAddressKind::Recipient || config.Read(keys::EditsRecipient))
        WriteBestAdressConfig(address, config,
                              keys::AddressesOfNewOrders + GetBestAdressConfigKey(address.Kind));
    // Stored in any case, since ReadAddressOfNewOrders looks for this choice when recipients can't
    // be edited.
    if (address.Kind == TAddressKind::Recipient)
        WriteBestAdressConfig(address, config, keys::ChosenRecipient);
    update.Commit();
}

bool StoreFirstAddress(IArvConfigNat& config, const TArvBestAdress& address)
{
    // Both places must be empty: an address preset for new orders counts as well as a stored one,
    // and neither is overwritten.
    const bool isFirst = !address.IsEmpty() && ReadStoredAddresses(config, address.Kind).Count() == 0 &&
                         ReadAddressOfNewOrders(config, address.Kind).IsEmpty();
    if (isFirst)
        StoreAddress(config, address);
    return isFirst;
}
