// TArvBestAdress: an address of an order. TBestAdressRecords: a list of them.
#pragma once

#include <QString>
#include <array>
#include <optional>
#include <vector>

class IArvConfigNat;

enum class TAddressKind : quint8
{
    Recipient,
    Sender,
    Invoice,
    Delivery
};

inline constexpr std::array addressKinds = {TAddressKind::Recipient, TAddressKind::Sender,
                                            TAddressKind::Invoice, TAddressKind::Delivery};

struct TArvBestAdress
{
    TAddressKind Kind = TAddressKind::Recipient;
    QString KndID = {};  // the customer's number
    QString Name = {};
    QString Name2 = {};
    QString Contact = {};
    QString Street = {};
    QString Zip = {};
    QString City = {};
    QString Country = {};
    QString Phone = {};
    QString Fax = {};
    QString Email = {};
    QString Url = {};
    QString AdressId = {};
    QString PlaceName = {};  // in the quotation system only, where a customer has several places

    bool IsEmpty() const { return *this == TArvBestAdress{Kind}; }
    bool operator==(const TArvBestAdress&) const = default;
};

struct TAddressField
{
    QString name;
    QString TArvBestAdress::*value;
};

const std::array<TAddressField, 13>& AddressFields();  // in the order in which they are stored

inline void AssignBestAdress(TArvBestAdress& target, const TArvBestAdress& source) { target = source; }
QString DescribeAddress(const TArvBestAdress& address);  // in one line, with the town
QString GetBestAdressTypeName(TAddressKind kind);        // in keys and files: "Empfänger"
QString GetBestAdressConfigKey(TAddressKind kind);       // "\EMPFAENGER"
QString GetBestAdressCaption(TAddressKind kind);         // a "!!" text

// An address in a configuration: the numbered values "Feld1" to "Feld13" below the key
TArvBestAdress ReadBestAdressConfig(const IArvConfigNat& config, TAddressKind kind, const QString& key);
void WriteBestAdressConfig(const TArvBestAdress& address, IArvConfigNat& config, const QString& key);
// An address in an order file: its kind is the attribute "type", and its values have their names
TArvBestAdress ReadBestAdressXml(const IArvConfigNat& config, const QString& key);
void WriteBestAdressXml(const TArvBestAdress& address, IArvConfigNat& config, const QString& key);

class TBestAdressRecords
{
public:
    void LoadFromConfig(const IArvConfigNat& config, const QString& key);
    void SaveToConfig(IArvConfigNat& config, const QString& key) const;

    int Count() const { return int(m_addresses.size()); }
    const TArvBestAdress* GetItem(int index) const;    // none for -1
    int IndexOf(const TArvBestAdress& address) const;  // -1 when none is equal
    void Assign(const TBestAdressRecords& source) { *this = source; }
    const TArvBestAdress* FindSame(const TArvBestAdress& address) const;  // with the same names and town
    void Put(const TArvBestAdress& address);                              // in place of that
    void Remove(const TArvBestAdress& address);
    auto begin() const { return m_addresses.begin(); }
    auto end() const { return m_addresses.end(); }

private:
    std::vector<TArvBestAdress> m_addresses;
};

// The user's addresses
TBestAdressRecords ReadStoredAddresses(const IArvConfigNat& config, TAddressKind kind);
TArvBestAdress ReadAddressOfNewOrders(const IArvConfigNat& config, TAddressKind kind);
// Orders go to those recipients only that came with the catalogue.
bool HasRecipientsOfCatalogue(const IArvConfigNat& config);
// Where the catalogue names the recipients of orders, its next edition may give one another address. None
// when it no longer has that one. Where the user may type it, it stays.
std::optional<TArvBestAdress> FindRecipientInCatalogue(const IArvConfigNat& config,
                                                       const TArvBestAdress& recipient);
// New orders begin with the stored address from now on, unless the catalogue names their only recipient. The
// address that it replaces is removed. An empty one isn't listed, and new orders begin without any. The
// catalogue's own recipients stay as they are.
void StoreAddress(IArvConfigNat& config, const TArvBestAdress& address, const TArvBestAdress& replaced = {});
// Stores it only where the user has none of its kind, and tells whether it did.
bool StoreFirstAddress(IArvConfigNat& config, const TArvBestAdress& address);
