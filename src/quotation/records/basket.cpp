/*
 * Holds the items of a basket in memory, answers for their values by field key, and reads and
 * writes them with their order. An item consists of its ORDERITEM record, the details about the
 * part, and one calculator each for quote and order. The details are no part of the base record,
 * so clearing, copying, loading and storing handle them in a step of their own. TBasket owns the
 * items, and their order in its list gives the numbers under which they are stored.
 */
#include "quotation/records/basket.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/text/field_keys.h"
#include "quotation/records/stored_order.h"

#include <algorithm>

namespace {

// The field of ORDERITEM that keeps this value of the part or its position; empty when none does. Values of
// the assembly are kept as details.
QString ItemFieldOf(const QString& key)
{
    static const QHash<QString, QString> fields = {
        {JoinTableField(KATALOG, KATALOG::K_VARI), ORDERITEM::OI_KVARI},
        {JoinTableField(KATALOG, KATALOG::K_VER), ORDERITEM::OI_KVER},
        {JoinTableField(KATALOG, KATALOG::K_LFDNR), ORDERITEM::OI_KLFDNR},
        {JoinTableField(MAT, MAT::M_MATNR), ORDERITEM::OI_MATNR},
        {JoinTableField(MAT, MAT::M_VER), ORDERITEM::OI_MVER}};
    // Any field of ORDERITEM itself is taken by its name; a field of another table counts only if
    // it is listed above.
    const TTableField name = SplitTableField(ParseFieldKey(key).key);
    return name.table == ORDERITEM ? name.field : fields.value(key);
}

bool IsQuantity(const QString& key) { return key == JoinTableField(KATALOG, KATALOG::K_MENGE); }

}  // namespace

QString TBasketItem::GetFieldValue(const QString& key) const
{
    // SetFieldValue and HasFieldValue choose the place in the same order: record, quantity,
    // details. A change to one has to be made in all three.
    if (const QString field = ItemFieldOf(key); !field.isEmpty())
        return GetValue(ORDERITEM, field);
    if (IsQuantity(key))
        return FloatToTextWithDot(QuoteCalc.GetQuantity());
    // Items of earlier programs have one text for all languages.
    return Details.TryGetValue(key).value_or(GetDetail(key.section(u'@', 0, 0)));
}

void TBasketItem::SetFieldValue(const QString& key, const QString& value)
{
    if (const QString field = ItemFieldOf(key); !field.isEmpty())
        SetFieldText(field, value);
    else if (IsQuantity(key))
        QuoteCalc.SetQuantity(TextToFloatWithDot(value));
    else
        SetDetail(key, value);
}

bool TBasketItem::HasFieldValue(const QString& key) const
{
    return !ItemFieldOf(key).isEmpty() || IsQuantity(key) || Details.TryGetValue(key);
}

TPositionKey TBasketItem::GetPosition() const
{
    return {{GetFieldText(ORDERITEM::OI_KVARI), GetFieldText(ORDERITEM::OI_KVER)},
            GetFieldText(ORDERITEM::OI_KLFDNR)};
}

TMaterialKey TBasketItem::GetMaterial() const
{
    return {GetFieldText(ORDERITEM::OI_MATNR), GetFieldText(ORDERITEM::OI_MVER)};
}

bool TBasketItem::HasNoCatalogueKey() const
{
    return AllEmptyW({GetFieldText(ORDERITEM::OI_KVARI), GetFieldText(ORDERITEM::OI_KVER),
                      GetFieldText(ORDERITEM::OI_KLFDNR)});
}

void TBasketItem::Clear()
{
    Details.Clear();
    TArvOrderBaseDatenSatz::Clear();
}

void TBasketItem::AssignFrom(const TArvDatenSatz& other)
{
    TArvOrderBaseDatenSatz::AssignFrom(other);
    // Another kind of record has no details to give, hence the cast.
    if (const auto* item = dynamic_cast<const TBasketItem*>(&other))
        Details = item->Details;
}

// The calculators are built with their own item, so their values are copied over instead of the
// calculators themselves.
void TBasketItem::CopyFrom(const TBasketItem& item)
{
    AssignFrom(item);
    QuoteCalc.CopyCalcValues(item.QuoteCalc);
    OrderCalc.CopyCalcValues(item.OrderCalc);
}

void TBasketItem::Load(TArvDbs& dbs, const QStringList& keyValues)
{
    TArvOrderBaseDatenSatz::Load(dbs, keyValues);
    // Without a stored row there are no details to read.
    if (!IsStored())
        return;
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
        const TOrderItemFields& fields = FieldsOf(mode);
        for (const QString& field : {fields.itemPrice, fields.enteredQuantity, fields.quantity,
                                     fields.discount, fields.limit, fields.price})
            SetNumber(field, GetNumber(field));
    }
    Details.FromText(detailSeparator, dbs.ReadBlobAsText(ORDERITEM, GetKey(), ORDERITEM::OI_DETAILS));
}

void TBasketItem::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TBasketItem(), [&] {
        TArvOrderBaseDatenSatz::InsertIntoDataBase(dbs, warnings);
        // The details are addressed by the key of the row, so the row has to be inserted first.
        dbs.WriteBlobFromText(ORDERITEM, GetKey(), ORDERITEM::OI_DETAILS, Details.ToText(detailSeparator));
    });
}

void TBasketItem::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings)
{
    WriteAsOne(dbs, TBasketItem(), [&] {
        TArvOrderBaseDatenSatz::UpdateInDataBase(dbs, warnings);
        dbs.WriteBlobFromText(ORDERITEM, GetKey(), ORDERITEM::OI_DETAILS, Details.ToText(detailSeparator));
    });
}

// The list holds pointers, so the returned reference stays valid while the basket grows, until the
// item is deleted.
TBasketItem& TBasket::Add(std::unique_ptr<TBasketItem> item)
{
    return *m_items.emplace_back(std::move(item));
}

TBasketItem& TBasket::AddNew(TArvDbs& dbs)
{
    TBasketItem& item = Add(std::make_unique<TBasketItem>());
    item.InitEmpty(dbs);
    return item;
}

void TBasket::Assign(const TBasket& other)
{
    // Clear would destroy the items that are about to be copied.
    if (&other == this)
        return;
    Clear();
    for (const auto& item : other.m_items)
        Add(std::make_unique<TBasketItem>()).CopyFrom(*item);
}

int TBasket::CountIncluded(TOrderMode mode) const
{
    return int(
        std::ranges::count_if(m_items, [&](const auto& item) { return item->Calc(mode).IsIncluded(); }));
}

// The position counts from 0 among the included items only. With items 0, 2 and 3 included,
// position 1 gives index 2.
int TBasket::IndexOfIncluded(TOrderMode mode, int position) const
{
    for (int i = 0; i < Count(); ++i)
        if (GetItem(i).Calc(mode).IsIncluded() && position-- == 0)
            return i;
    return -1;
}

// All five texts have to be equal, in the order in which PositionOf lists them. Of several equal
// items the first is found.
int TBasket::Find(const TPositionKey& position, const TMaterialKey& material) const
{
    const auto& [assembly, runningNumber] = position;
    const QStringList wanted = {assembly.number, assembly.version, runningNumber, material.number,
                                material.version};
    const auto found = std::ranges::find_if(
        m_items, [&](const auto& item) { return PositionOf(item->GetRecord()) == wanted; });
    return found == m_items.end() ? -1 : int(found - m_items.begin());
}

void TBasket::SetOrderId(const QString& id)
{
    for (const auto& item : m_items)
        item->SetFieldText(ORDERITEM::OI_OID, id);
}

void TBasket::Number(const QString& orderId)
{
    SetOrderId(orderId);
    for (int i = 0; i < Count(); ++i)
        GetItem(i).SetFieldText(ORDERITEM::OI_LFDNR, QString::number(i + 1));
}

// The sum of the prices as they are shown, or a document wouldn't add up.
double TBasket::Sum(TOrderMode mode) const
{
    double sum = 0;
    for (const auto& item : m_items)
        sum += RoundToCents(item->Calc(mode).GetPrice());
    return sum;
}

double TBasket::NetAt(TOrderMode mode, double tax) const
{
    double sum = 0;
    // The comparison is exact, so a tax that hasn't been through RoundTax may match no item.
    for (const auto& item : m_items)
        if (RoundTax(item->Calc(mode).GetItemTax()) == tax)
            sum += RoundToCents(item->Calc(mode).GetPrice());
    return sum;
}

// Prices are rounded one by one, the tax only at the end. Two items of 1.07 at 7 percent give
// 0.0749 each and 0.1498 together, so 0.15 and not 0.14.
double TBasket::TaxSum(TOrderMode mode) const
{
    double sum = 0;
    for (const auto& item : m_items)
        sum += RoundToCents(item->Calc(mode).GetPrice()) * item->Calc(mode).GetItemTax() / 100;
    return RoundToCents(sum);
}

void TBasket::Load(TArvDbs& dbs, const QString& orderId) { AddStored(dbs, ReadStoredItems(dbs, orderId)); }

void TBasket::AddStored(TArvDbs& dbs, const std::vector<TStoredItem>& items)
{
    for (const TStoredItem& stored : items) {
        TBasketItem& item = Add(std::make_unique<TBasketItem>());
        item.LoadKeysAndRecord(dbs, stored.row);
        // The details came along with the row, so they aren't read from the database again for
        // each item.
        item.Details.FromText(detailSeparator, stored.details);
    }
}

void TBasket::Save(TArvDbs& dbs, const QString& orderId)
{
    TArvTransaction transaction(dbs, {ORDERITEM});
    // This has to come before AsStored, which copies the records with the order id and the numbers
    // set here.
    Number(orderId);
    WriteItems(dbs, orderId, AsStored(), ReadStoredItems(dbs, orderId));
    transaction.Commit();
    // Only after the commit: if writing throws, the items don't pass for saved.
    for (const auto& item : m_items)
        item->MarkUnchanged();
}

std::vector<TStoredItem> TBasket::AsStored() const
{
    std::vector<TStoredItem> items;
    // The text has to use the separator with which AddStored and TBasketItem::Load take it apart.
    for (const auto& item : m_items)
        items.push_back({item->GetRecord(), item->Details.ToText(detailSeparator)});
    return items;
}
