// TArvOrderData: a basket as named values, for print layouts and exports.
#pragma once

#include "configuration/parts_list_description.h"
#include "quotation/records/order.h"
#include "quotation/records/users.h"

#include <map>

// Keys are "SECTION.FIELD". POS holds the columns of the items ("POS.MAT.M_BESTNR"), MISC the fields and sums
// of the order, ADDCHARGES the additional charges, and Supplier, Buyer, Bill and Deliver the addresses.
// HEADER names blocks of a document, and the dealer's logo.

// What sections and fields are listed for: texts of the document take all but charges.
enum class TFieldListKind : quint8
{
    All = 0,
    Charges = 2  // MISC and ADDCHARGES only
};

struct TOrderValueRequest
{
    QString key;
    int position = -1;  // among the items of the quote or order
    int charge = -1;
    bool isFormatted = true;  // else as it is stored; prices of items are always formatted
};

class TArvOrderData
{
public:
    TArvOrderData() = default;
    virtual ~TArvOrderData() = default;

    QStringList UsedFields;
    TOrderMode Mode = TOrderMode::Quote;  // set before Load
    TOrder Order;
    TStuecklistenFelder PositionFields;

    virtual void BuildFieldList(const TArvConfig& catalogue);
    virtual void Load(const QString& orderId, const TArvConfig& catalogue, TArvDbs& quotation);

    virtual QStringList GetSections(TFieldListKind kind) const;
    virtual QStringList GetSectionFields(const QString& section, TFieldListKind kind) const;
    virtual QString GetSectionCaption(const QString& section) const;
    virtual QString GetHeaderCaption(const QString& key) const;
    virtual QString GetFieldCaption(const QString& section, const QString& field,
                                    const QString& language) const;

    virtual QString GetValue(const TArvConfig& catalogue, const TOrderValueRequest& request) const;
    virtual QString GetPictureFile(const QString& key) const;  // of the logo
    virtual int GetPositionCount() const { return Order.Basket.CountIncluded(Mode); }
    virtual int GetChargeCount() const { return Order.Charges.Count(); }

    bool IsOrderFinal() const { return Order.IsOrderFinal(); }
    bool IsQuoteFinal() const { return Order.IsQuoteFinal(); }

    void AddUsedField(const QString& section, const QString& field);
    void ClearUsedFields() { UsedFields.clear(); }
    const TStuecklistenFeld* FindPositionField(const QString& section, const QString& key) const;
    QString GetPositionValue(const TArvConfig& catalogue, const TBasketItem& item,
                             const QString& field) const;
    QString GetChargeValue(const TArvConfig& catalogue, int index, const QString& field) const;
    QString GetMiscValue(const TArvConfig& catalogue, const TOrderValueRequest& request,
                         const QString& name) const;
    QString GetAddressValue(int section, const QString& field) const;
    static QString GetMiscCaption(const QString& name, const QString& language = {});
    static QString GetChargeFieldCaption(const QString& name, const QString& language = {});
    static QString GetAddressFieldCaption(const QString& name, const QString& language = {});

private:
    struct TParty
    {
        QString userId;
        QString addressId;
    };

    TParty PartyOf(int section) const;

    TArvDbs* m_dbs = nullptr;
    mutable std::map<QString, std::unique_ptr<TOrderUser>> m_users;  // read so far
};

inline constexpr int orderAddressSectionCount = 4;
inline constexpr int orderAddressFieldCount = 14;

// A wrong index is a std::out_of_range.
QString GetOrderAddressSectionName(int index);  // "Supplier"
QString GetOrderAddressSectionCaption(int index);
QString GetOrderAddressFieldName(int index);  // "Street"
QString GetOrderAddressFieldCaption(int index, const QString& language = {});
std::optional<int> FindOrderAddressFieldIndex(const QString& name);
int FindOrderAddressFieldIndexOrZero(const QString& name);
