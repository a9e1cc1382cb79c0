// TBasketItemCalcData: the quote's or the order's values of a basket item, and how they follow from each
// other.
#pragma once

#include "quotation/records/order_record.h"

class TBasketItem;

enum class TDiscountType : quint8
{
    dtcPosPrice,  // applies to the price of the position
    dtcItemPrice  // is part of the price of a piece already
};

QString DiscountTypeCalcToText(TDiscountType type);
TDiscountType DiscountTypeCalcFromText(const QString& text);  // dtcItemPrice, unless the text names the other

enum class TRoundingMode : quint8
{
    Nearest,  // a half to the even number
    Down,
    Up,
    TowardZero
};

double RoundWithMode(TRoundingMode mode, double number);
double RoundToCents(double amount);
// A tax in percent as a quote can store it, in five characters: 8.875, but 14.98.
double RoundTax(double percent);

struct TOrderItemFields  // of ORDERITEM, for one mode
{
    QString included;
    QString itemPrice;
    QString packagePrice;
    QString itemTax;
    QString packSize;
    QString enteredQuantity;
    QString quantity;
    QString packageCount;
    QString discount;
    QString limit;
    QString price;
    QString userPrice;
};

const TOrderItemFields& FieldsOf(TOrderMode mode);
QStringList CalcDetailKeys(TOrderMode mode);  // of what the details of an item keep about its prices

struct TCalculationRules  // TOrder::GetCalculationRules gives those of a basket
{
    bool roundsToPackages = false;
    TDiscountType discountType = TDiscountType::dtcPosPrice;
};

struct TPriceCurrency
{
    double factor = 1;  // from the base currency
    QString code = {};  // older quotes keep none
};

class TBasketItemCalcData
{
public:
    TBasketItemCalcData(TBasketItem& item, TOrderMode mode);

    bool IsIncluded() const { return GetFlag(m_fields.included); }
    void SetIncluded(bool flag) { Set(m_fields.included, BoolToText(flag)); }
    bool IsUndecided() const { return GetText(m_fields.included).isEmpty(); }  // TOrder::IncludeNewItems
    void SetUndecided() { Set(m_fields.included, {}); }
    bool HasQuantity() const { return !GetText(m_fields.quantity).isEmpty(); }

    bool WasPriced() const { return !GetText(m_fields.itemPrice).isEmpty(); }  // also with 0
    double GetItemPrice() const { return GetNumber(m_fields.itemPrice); }
    void SetItemPrice(double price) { SetNumber(m_fields.itemPrice, price); }
    double GetPackagePrice() const { return GetNumber(m_fields.packagePrice); }
    void SetPackagePrice(double price) { SetNumber(m_fields.packagePrice, price); }
    double GetItemTax() const;  // in percent
    void SetItemTax(double tax);
    qint64 GetPackSize() const { return GetText(m_fields.packSize).toLongLong(); }
    void SetPackSize(qint64 size) { Set(m_fields.packSize, QString::number(size)); }
    double GetEnteredQuantity() const { return GetNumber(m_fields.enteredQuantity); }
    void SetEnteredQuantity(double quantity) { SetNumber(m_fields.enteredQuantity, quantity); }
    double GetQuantity() const { return GetNumber(m_fields.quantity); }  // up to whole packages, where wanted
    void SetQuantity(double quantity) { SetNumber(m_fields.quantity, quantity); }
    double GetPackageCount() const { return GetNumber(m_fields.packageCount); }
    void SetPackageCount(double count) { SetNumber(m_fields.packageCount, count); }
    double GetDiscount() const { return GetNumber(m_fields.discount); }  // in percent; -10 takes a tenth off
    void SetDiscount(double discount) { ChangeNumber(m_fields.discount, discount); }
    double GetLimit() const { return GetNumber(m_fields.limit); }  // up to this price there is no discount
    void SetLimit(double limit) { ChangeNumber(m_fields.limit, limit); }
    double GetPrice() const { return GetNumber(m_fields.price); }  // of the position
    void SetPrice(double price) { SetNumber(m_fields.price, price); }
    // The catalogue tells no price, and nobody has typed one. It counts as 0.
    bool LacksPrice() const { return GetItemPrice() == 0 && !HasUserPrice() && GetDiscount() > -100; }
    // A price was typed, so the catalogue's doesn't count. Set for each one that is typed.
    bool HasUserPrice() const { return GetFlag(m_fields.userPrice); }
    void SetUserPrice(bool flag);
    // Whether that of a package was typed, and not that of a piece. Unknown for older quotes.
    std::optional<bool> IsPackagePriceTyped() const;
    // The same, but keeps the price from before the first typed one, with the factor of its currency. The end
    // puts it back and gives that factor, or none when no price was kept.
    void BeginUserPrice(double factor);
    std::optional<double> EndUserPrice();
    // Conversions round: each begins with what was typed. The first one keeps that, with its currency; the
    // others put it back. Gives that currency.
    TPriceCurrency RestoreTypedPrice(const TPriceCurrency& before);
    // Factors start from the base currency. With another one, those of the kept prices change by this ratio.
    void ChangeBaseCurrency(double ratio);
    // What was typed stays, whatever the dealer's table says.
    bool HasUserDiscount() const;
    bool HasUserLimit() const;
    void SetUserDiscount(bool flag);
    void SetUserLimit();  // the discount counts as typed, too
    // The material category that the discount is for, as the catalogue told it last. None when it never did.
    std::optional<QString> GetCategory() const;
    void SetCategory(const QString& category);
    // The order of a closed quote has the part's number of its own time.
    QString GetOrderNumber() const;
    void SetOwnOrderNumber(const QString& number);
    bool HasUserTax() const;  // typed, so the country's doesn't count
    void SetUserTax(bool flag);

    // Up to its limit, a position has its full price, and a typed price includes no discount.
    bool HasDiscount(const TCalculationRules& rules) const;

    void Clear();  // as of a new item
    // Takes prices, discount, limit and quantities over from another item, or from the other mode of this
    // one.
    void CopyCalcValues(const TBasketItemCalcData& other);
    // Computes quantity and price anew. First, the values that depend on the changed field ("TABLE.FIELD" of
    // either mode) follow it; without one, the number of packages follows the quantity that was entered.
    void Calculate(const TCalculationRules& rules, const QString& changedField = {});

private:
    QString GetText(const QString& field) const;
    double GetNumber(const QString& field) const { return TextToFloatWithDot(GetText(field)); }
    bool GetFlag(const QString& field) const { return TextToBool(GetText(field)); }
    void Set(const QString& field, const QString& text);
    void SetNumber(const QString& field, double number);
    void ChangeNumber(const QString& field, double number)  // an empty text, which is 0, stays
    {
        if (number != GetNumber(field))
            SetNumber(field, number);
    }
    void SetMark(const QString& detail, bool flag);
    void KeepPrice(const QString& detail, const TPriceCurrency& currency);
    std::optional<TPriceCurrency> RestorePrice(const QString& detail);
    void FollowChange(const QString& changedField);

    TBasketItem& m_item;
    const TOrderItemFields& m_fields;
    const QString m_userDiscount;
    const QString m_userTax;
    const QString m_exactTax;    // which the field has no room for, such as 14.975
    const QString m_typedPrice;  // before it was converted
    const QString m_priceBefore;
    const QString m_typedField;  // see IsPackagePriceTyped
    const QString m_category;
    const QString m_orderNumber;  // of the order alone, see GetOrderNumber
};

// Items of an old database may lack the number and the price of their packages.
void FixImportedOrderItem(const QString& table, TArvRecord& record);
