/*
 * Computes quantity, packages and price of a basket item, for its quote or its order, and
 * remembers which values were typed. FieldsOf chooses the columns for a mode, so the same code
 * serves both. What has no column of its own goes into the item's details, under the name of a
 * column of that mode. Calculate first lets dependent values follow the edited one, then settles
 * the quantity, and takes the price from that. Typed prices are kept as text through conversions,
 * so that rounding doesn't add up.
 */
#include "quotation/records/item_calculation.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "foundation/text/field_keys.h"
#include "quotation/records/basket.h"

#include <cmath>

static const QString positionPriceName = "dtcPosPrice";

QString DiscountTypeCalcToText(TDiscountType type)
{
    return type == TDiscountType::dtcItemPrice ? QString("dtcItemPrice") : positionPriceName;
}

TDiscountType DiscountTypeCalcFromText(const QString& text)
{
    return text == positionPriceName ? TDiscountType::dtcPosPrice : TDiscountType::dtcItemPrice;
}

double RoundWithMode(TRoundingMode mode, double number)
{
    switch (mode) {
    // Uses the rounding mode of the floating-point environment, which by default takes a half to
    // the even number: 2.5 gives 2, and 3.5 gives 4.
    case TRoundingMode::Nearest:
        return std::nearbyint(number);
    case TRoundingMode::Down:
        return std::floor(number);
    case TRoundingMode::Up:
        return std::ceil(number);
    // Differs from Down below zero: -1.5 gives -1 here, and -2 there.
    case TRoundingMode::TowardZero:
        return std::trunc(number);
    }
    return number;
}

double RoundToCents(double amount) { return RoundMoney(amount, 2); }

// Keeps three decimals: 14.9754 becomes 149.754, in cents 149.75, and so 14.975. SetItemTax
// shortens it further where the field needs it.
double RoundTax(double percent) { return RoundToCents(percent * 10) / 10; }

const TOrderItemFields& FieldsOf(TOrderMode mode)
{
    // The values go by position, so they must stand in the order of the members of
    // TOrderItemFields. Being static, both sets outlive the items that hold a reference to them.
    static const TOrderItemFields quote = {
        ORDERITEM::OI_ISQUOTE,   ORDERITEM::OI_QITEMPRICE, ORDERITEM::OI_QUOIPRICE, ORDERITEM::OI_QITEMTAX,
        ORDERITEM::OI_QPACKSIZE, ORDERITEM::OI_QQUANTU,    ORDERITEM::OI_QQUANT,    ORDERITEM::OI_QQUANTUOI,
        ORDERITEM::OI_QDISCOUNT, ORDERITEM::OI_QLIMIT,     ORDERITEM::OI_QPRICE,    ORDERITEM::OI_QUPRICE};
    static const TOrderItemFields order = {
        ORDERITEM::OI_ISORDER,   ORDERITEM::OI_OITEMPRICE, ORDERITEM::OI_OUOIPRICE, ORDERITEM::OI_OITEMTAX,
        ORDERITEM::OI_OPACKSIZE, ORDERITEM::OI_OQUANTU,    ORDERITEM::OI_OQUANT,    ORDERITEM::OI_OQUANTUOI,
        ORDERITEM::OI_ODISCOUNT, ORDERITEM::OI_OLIMIT,     ORDERITEM::OI_OPRICE,    ORDERITEM::OI_OUPRICE};
    return mode == TOrderMode::Quote ? quote : order;
}

// Each key is the name of a column that differs between the modes, so the details of quote and
// order don't collide. The column needn't fit the meaning: the exact tax lies under that of the
// package size. m_fields must be declared before the keys, since they are built from it.
TBasketItemCalcData::TBasketItemCalcData(TBasketItem& item, TOrderMode mode)
    : m_item(item),
      m_fields(FieldsOf(mode)),
      m_userDiscount(JoinTableField(ORDERITEM, m_fields.discount)),
      m_userTax(JoinTableField(ORDERITEM, m_fields.itemTax)),
      m_exactTax(JoinTableField(ORDERITEM, m_fields.packSize)),
      m_typedPrice(JoinTableField(ORDERITEM, m_fields.userPrice)),
      m_priceBefore(JoinTableField(ORDERITEM, m_fields.itemPrice)),
      m_typedField(JoinTableField(ORDERITEM, m_fields.packagePrice)),
      m_category(JoinTableField(ORDERITEM, m_fields.limit)),
      m_orderNumber(JoinTableField(ORDERITEM, m_fields.included))
{}

QString TBasketItemCalcData::GetText(const QString& field) const { return m_item.GetFieldText(field); }

void TBasketItemCalcData::Set(const QString& field, const QString& text) { m_item.SetFieldText(field, text); }

void TBasketItemCalcData::SetNumber(const QString& field, double number) { m_item.SetNumber(field, number); }

// The exact tax counts while it rounds to what the field has: 14.975 for a stored 14.98. If the
// field has been written by other means since, the detail is out of date and the field wins.
double TBasketItemCalcData::GetItemTax() const
{
    const double stored = GetNumber(m_fields.itemTax);
    const double exact = TextToFloatWithDot(m_item.GetDetail(m_exactTax));
    return RoundToCents(exact) == stored ? exact : stored;
}

void TBasketItemCalcData::SetItemTax(double tax)
{
    // Below 10, three decimals fit the field, so 8.875 is stored as it is. From 10 on it gets
    // cents, and the detail keeps the rest. A detail that is no longer needed must go.
    const double exact = RoundTax(tax);
    const double stored = exact < 10 ? exact : RoundToCents(exact);
    SetNumber(m_fields.itemTax, stored);
    if (stored == exact)
        m_item.Details.Remove(m_exactTax);
    else
        m_item.SetDetail(m_exactTax, FloatToTextWithDot(exact));
}

QStringList CalcDetailKeys(TOrderMode mode)
{
    // These must be the same columns from which the constructor builds its keys. A key that is
    // added there belongs here, too.
    const TOrderItemFields& fields = FieldsOf(mode);
    QStringList keys;
    for (const QString& field : {fields.discount, fields.itemTax, fields.packSize, fields.userPrice,
                                 fields.itemPrice, fields.packagePrice, fields.limit, fields.included})
        keys += JoinTableField(ORDERITEM, field);
    return keys;
}

void TBasketItemCalcData::SetUserPrice(bool flag)
{
    Set(m_fields.userPrice, BoolToText(flag));
    // The price kept for conversions belongs to the earlier typing. Without it, the next
    // RestoreTypedPrice keeps the present one.
    m_item.Details.Remove(m_typedPrice);
}

std::optional<bool> TBasketItemCalcData::IsPackagePriceTyped() const
{
    const QString typed = m_item.GetDetail(m_typedField);
    return typed.isEmpty() ? std::nullopt : std::optional(TextToBool(typed));
}

void TBasketItemCalcData::KeepPrice(const QString& detail, const TPriceCurrency& currency)
{
    // Gives "12.5 125 1.1 USD": piece, package, factor and, if known, currency. An empty price
    // leaves an empty part, so the others stay in their places.
    QStringList present = {GetText(m_fields.itemPrice), GetText(m_fields.packagePrice),
                           FloatToTextWithDot(currency.factor)};
    if (!currency.code.isEmpty())
        present += currency.code;
    m_item.SetDetail(detail, present.join(u' '));
}

std::optional<TPriceCurrency> TBasketItemCalcData::RestorePrice(const QString& detail)
{
    const QStringList kept = m_item.GetDetail(detail).split(u' ');
    // A missing detail splits into a single empty part, so it ends here and the fields stay as
    // they are.
    if (kept.size() < 3)
        return std::nullopt;
    Set(m_fields.itemPrice, kept[0]);
    Set(m_fields.packagePrice, kept[1]);
    return TPriceCurrency{TextToFloatWithDot(kept[2]), kept.value(3)};
}

TPriceCurrency TBasketItemCalcData::RestoreTypedPrice(const TPriceCurrency& before)
{
    if (const std::optional<TPriceCurrency> typed = RestorePrice(m_typedPrice))
        return *typed;
    KeepPrice(m_typedPrice, before);
    return before;
}

void TBasketItemCalcData::ChangeBaseCurrency(double ratio)
{
    for (const QString& detail : {m_typedPrice, m_priceBefore}) {
        QStringList kept = m_item.GetDetail(detail).split(u' ');
        if (kept.size() < 3)
            continue;
        // Only the factor changes, since the prices are still in the currency they were typed in:
        // with a ratio of 0.5, "10 100 1.2" becomes "10 100 0.6".
        kept[2] = FloatToTextWithDot(TextToFloatWithDot(kept[2]) * ratio);
        m_item.SetDetail(detail, kept.join(u' '));
    }
}

void TBasketItemCalcData::BeginUserPrice(double factor)
{
    // Asked before the flag is set, or the price from before would not be kept. A second typed
    // price leaves the kept one alone.
    if (!HasUserPrice())
        KeepPrice(m_priceBefore, {factor});
    SetUserPrice(true);
}

std::optional<double> TBasketItemCalcData::EndUserPrice()
{
    // Must be read before its detail is removed. When none was kept, the typed price stays in the
    // fields, but no longer counts as typed.
    const std::optional<TPriceCurrency> before = RestorePrice(m_priceBefore);
    m_item.Details.Remove(m_priceBefore);
    m_item.Details.Remove(m_typedField);
    SetUserPrice(false);
    return before ? std::optional(before->factor) : std::nullopt;
}

bool TBasketItemCalcData::HasUserDiscount() const { return !m_item.GetDetail(m_userDiscount).isEmpty(); }

// The mark has always stood for both.
static const QString markOfDiscountAlone = "%";

// One detail has three states: missing, when nothing was typed; "%" for the discount alone; other
// text for the limit as well.
bool TBasketItemCalcData::HasUserLimit() const
{
    return HasUserDiscount() && m_item.GetDetail(m_userDiscount) != markOfDiscountAlone;
}

void TBasketItemCalcData::SetUserDiscount(bool flag)
{
    // Taking the mark away takes that of the limit, too. Setting it must not replace one that
    // already stands for both.
    if (!flag)
        m_item.Details.Remove(m_userDiscount);
    else if (!HasUserDiscount())
        m_item.SetDetail(m_userDiscount, markOfDiscountAlone);
}

void TBasketItemCalcData::SetUserLimit() { SetMark(m_userDiscount, true); }

std::optional<QString> TBasketItemCalcData::GetCategory() const
{
    return m_item.Details.TryGetValue(m_category);
}

void TBasketItemCalcData::SetCategory(const QString& category) { m_item.SetDetail(m_category, category); }

QString TBasketItemCalcData::GetOrderNumber() const
{
    const QString own = m_item.GetDetail(m_orderNumber);
    return own.isEmpty() ? m_item.GetDetail(JoinTableField(MAT, MAT::M_BESTNR)) : own;
}

void TBasketItemCalcData::SetOwnOrderNumber(const QString& number)
{
    m_item.SetDetail(m_orderNumber, number);
}

bool TBasketItemCalcData::HasUserTax() const { return !m_item.GetDetail(m_userTax).isEmpty(); }

void TBasketItemCalcData::SetUserTax(bool flag) { SetMark(m_userTax, flag); }

void TBasketItemCalcData::SetMark(const QString& detail, bool flag)
{
    if (flag)
        m_item.SetDetail(detail, BoolToText(true));
    else
        m_item.Details.Remove(detail);
}

void TBasketItemCalcData::Clear()
{
    SetUserDiscount(false);
    SetUserTax(false);
    m_item.Details.Remove(m_orderNumber);
    // Puts a kept price back into the fields, so it has to run before they are emptied. The
    // emptied flag then makes the item undecided, not excluded.
    EndUserPrice();
    for (const QString& field :
         {m_fields.included, m_fields.itemPrice, m_fields.packagePrice, m_fields.itemTax, m_fields.packSize,
          m_fields.enteredQuantity, m_fields.quantity, m_fields.packageCount, m_fields.discount,
          m_fields.limit, m_fields.price, m_fields.userPrice})
        Set(field, {});
}

void TBasketItemCalcData::CopyCalcValues(const TBasketItemCalcData& other)
{
    // Each side finds the column by its own mode, so a quote's values can go into an order. Texts
    // are copied, so what was empty stays empty. Package price and package count are left out.
    for (QString TOrderItemFields::*field :
         {&TOrderItemFields::itemPrice, &TOrderItemFields::discount, &TOrderItemFields::limit,
          &TOrderItemFields::price, &TOrderItemFields::enteredQuantity, &TOrderItemFields::quantity})
        Set(m_fields.*field, other.GetText(other.m_fields.*field));
}

bool TBasketItemCalcData::HasDiscount(const TCalculationRules& rules) const
{
    if (GetDiscount() == 0)
        return false;
    // With dtcItemPrice, the price of a piece includes the discount unless it was typed. Otherwise
    // the full price must exceed the limit: with a limit of 100, 5 pieces at 20 get none, and 6
    // do. Comparing cents keeps tiny remainders from deciding, and the absolute value lets
    // negative quantities qualify.
    return rules.discountType == TDiscountType::dtcItemPrice
               ? !HasUserPrice()
               : RoundToCents(std::abs(GetQuantity() * GetItemPrice())) > RoundToCents(GetLimit());
}

void TBasketItemCalcData::Calculate(const TCalculationRules& rules, const QString& changedField)
{
    // Has to come first, as an edited number of packages changes the entered quantity that is used
    // below.
    FollowChange(changedField);
    const double packSize = double(GetPackSize());
    if (rules.roundsToPackages && packSize > 1) {
        // 25 pieces in packages of 10 are 2.5 packages, so 3 are taken and the quantity is 30. The
        // entered quantity stays 25, so another calculation starts from that again.
        const double packages = RoundWithMode(TRoundingMode::Up, GetEnteredQuantity() / packSize);
        SetQuantity(packages * packSize);
        SetPackageCount(packages);
    } else {
        SetQuantity(GetEnteredQuantity());
    }

    double price = IsIncluded() ? GetQuantity() * GetItemPrice() : 0;
    // HasDiscount looks at the quantity, which must be set by now. At -10 percent, 30 pieces at 2
    // cost 54 instead of 60.
    if (rules.discountType == TDiscountType::dtcPosPrice && HasDiscount(rules))
        price *= 1 + GetDiscount() / 100;
    SetPrice(price);
}

void TBasketItemCalcData::FollowChange(const QString& changedField)
{
    // An empty or zero package size counts as 1, which also avoids dividing by zero.
    const double packSize = GetPackSize() < 1 ? 1 : double(GetPackSize());
    const TTableField changed = SplitTableField(changedField);
    const auto isChanged = [&](QString TOrderItemFields::*field) {
        return changed.table == ORDERITEM && (changed.field == FieldsOf(TOrderMode::Quote).*field ||
                                              changed.field == FieldsOf(TOrderMode::Order).*field);
    };
    // One side of each pair follows the other: 3 packages of 10 make 30 pieces, and a package at
    // 50 makes a piece cost 5. A change of another field leaves these values alone.
    if (changedField.isEmpty() || isChanged(&TOrderItemFields::enteredQuantity))
        SetPackageCount(GetEnteredQuantity() / packSize);
    else if (isChanged(&TOrderItemFields::packageCount))
        SetEnteredQuantity(GetPackageCount() * packSize);
    else if (isChanged(&TOrderItemFields::itemPrice))
        SetPackagePrice(GetItemPrice() * packSize);
    else if (isChanged(&TOrderItemFields::packagePrice))
        SetItemPrice(GetPackagePrice() / packSize);
    if (isChanged(&TOrderItemFields::itemPrice) || isChanged(&TOrderItemFields::packagePrice))
        m_item.SetDetail(m_typedField, BoolToText(isChanged(&TOrderItemFields::packagePrice)));
}

void FixImportedOrderItem(const QString& table, TArvRecord& record)
{
    if (table != ORDERITEM)
        return;
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
        const TOrderItemFields& fields = FieldsOf(mode);
        const auto number = [&](const QString& field) { return TextToFloatWithDot(record.GetValue(field)); };
        const double packSize = double(record.GetValue(fields.packSize).toLongLong());
        // Only empty fields are filled. 30 pieces at 2, in packages of 10, get 3 packages at 20
        // each. With a size of 1, the price of the package stays empty.
        if (packSize > 0 && record.GetValue(fields.packageCount).isEmpty())
            record.SetFloat(fields.packageCount, number(fields.quantity) / packSize);
        if (packSize > 1 && record.GetValue(fields.packagePrice).isEmpty())
            record.SetFloat(fields.packagePrice, number(fields.itemPrice) * packSize);
    }
}
