// TArvOrderData: a basket as named values, for print layouts and exports.
#pragma once

#include "configuration/parts_list_description.h"
#include "prints/orders/order_data.h"
#include "quotation/records/order.h"

class TArvForm;

// Has a value for every key that IArvOrderData describes. Values of items are formatted for people, also when
// the stored form is asked for.
class TArvOrderData : public IArvOrderData
{
public:
    QStringList UsedFields;
    TOrderMode Mode = TOrderMode::Quote;  // set before Load
    TOrder Order;
    TStuecklistenFelder PositionFields;
    // For documents that people read: the form that knows how the catalogue's values look. Without it, they
    // are as they are stored.
    const TArvForm* Reader = nullptr;

    virtual void BuildFieldList(const TArvConfig& catalogue);
    virtual void Load(const QString& orderId, const TArvConfig& catalogue, TArvDbs& quotation);

    QStringList GetSections(TFieldListKind kind) const override;
    QStringList GetSectionFields(const QString& section, TFieldListKind kind) const override;
    QString GetSectionCaption(const QString& section) const override;
    QString GetHeaderCaption(const QString& key) const override;
    QString GetFieldCaption(const QString& section, const QString& field,
                            const QString& language) const override;

    QString GetValue(const TArvConfig& catalogue, const TOrderValueRequest& request) const override;
    bool IsNumber(const QString& key) const override;
    QString GetPictureFile(const QString& key) const override;
    int GetPositionCount() const override { return Order.Basket.CountIncluded(Mode); }
    // What the customer pays beside the items is no business of the supplier, who gets the order.
    int GetChargeCount() const override { return Mode == TOrderMode::Quote ? Order.Charges.Count() : 0; }
    QStringList GetPositionFields() const override;
    QStringList GetDetailFields() const override;
    QStringList GetTotalFields() const override;

    bool IsOrderFinal() const { return Order.IsOrderFinal(); }
    bool IsQuoteFinal() const { return Order.IsQuoteFinal(); }

    void AddUsedField(const QString& section, const QString& field);
    void ClearUsedFields() { UsedFields.clear(); }
    const TStuecklistenFeld* FindPositionField(const QString& section, const QString& key) const;
    QString GetPositionValue(const TArvConfig& catalogue, const TBasketItem& item, const QString& field,
                             bool isFormatted) const;
    QString GetChargeValue(const TArvConfig& catalogue, int index, const QString& field) const;
    QString GetMiscValue(const TArvConfig& catalogue, const TOrderValueRequest& request,
                         const QString& name) const;
    QString GetAddressValue(int section, const QString& field) const;
    static QString GetMiscCaption(const QString& name, const QString& language = {});
    static QString GetChargeFieldCaption(const QString& name, const QString& language = {});
    static QString GetAddressFieldCaption(const QString& name, const QString& language = {});

private:
    void LeaveOutOrder();
    TAddressKind KindOf(int section) const;
    QString GetDeliveryTerm(const TArvConfig& catalogue) const;

    TArvDbs* m_dbs = nullptr;
    bool m_isClosed = false;                                           // when it was loaded
    mutable std::array<std::optional<TArvBestAdress>, 4> m_addresses;  // by TAddressKind; read so far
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
