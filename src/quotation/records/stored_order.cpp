/*
 * Reads a stored basket with its items, compares states of it, merges them and writes changed
 * items back. Blobs are taken out of the rows and decoded on reading, so rows and blobs are
 * compared apart. MergeOrders brings together the user's own state, the one he had loaded and the
 * one stored now. RefuseClosedChanges holds a new state against the stored one when its quote or
 * order is closed. Both compare items by position and by the value of their numbers, while
 * WriteItems goes by running number and exact text.
 */
#include "quotation/records/stored_order.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_file.h"
#include "database/catalogue_database.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/translation.h"
#include "quotation/records/order.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>

// What makes an item the same one in two states of a basket. The running number isn't part of it,
// since MergeOrders gives new ones.
QStringList PositionOf(const TArvRecord& item)
{
    return {item.GetValue(ORDERITEM::OI_KVARI), item.GetValue(ORDERITEM::OI_KVER),
            item.GetValue(ORDERITEM::OI_KLFDNR), item.GetValue(ORDERITEM::OI_MATNR),
            item.GetValue(ORDERITEM::OI_MVER)};
}

// Empties the field in the row, so that later comparisons of rows don't see the blob. The text
// holds one byte in each character, hence Latin-1. A row without the field gives an empty array.
static QByteArray TakeBlob(TArvRecord& row, const QString& field)
{
    const int index = row.IndexOfField(field);
    return index < 0 ? QByteArray() : std::exchange(row.GetField(index).value, {}).toLatin1();
}

std::vector<TStoredItem> ReadStoredItems(TArvDbs& dbs, const QString& orderId)
{
    TArvRecords rows = dbs.ReadRecordsWithBlobs(ORDERITEM, {{ORDERITEM::OI_OID, orderId}});
    // The running numbers are texts; natural order puts 10 after 9 instead of after 1.
    rows.SortByKinds({{ORDERITEM::OI_LFDNR, TSortKind::Natural}});
    std::vector<TStoredItem> items;
    for (int i = 0; i < rows.Count(); ++i) {
        // Must come before the row is moved away in the next line.
        const QString details = Utf16ToWide(TakeBlob(rows.GetRecord(i), ORDERITEM::OI_DETAILS));
        items.push_back({std::move(rows.GetRecord(i)), details});
    }
    return items;
}

// Rows that were read have one order of fields, which makes them quick to compare.
static bool HasSameValues(const TArvRecord& row, const TArvRecord& before)
{
    for (int i = 0; i < row.FieldCount(); ++i) {
        const TArvField& field = row.GetField(i);
        // When the field at this index has another name, the value is looked up by name instead.
        const bool isInPlace = i < before.FieldCount() && before.GetField(i).Name() == field.Name();
        const QString& old = isInPlace ? before.GetField(i).value : before.GetValue(field.Name());
        if (field.value != old && field.Name() != MAT::T_STAMP)
            return false;
    }
    return true;
}

// Writes just the items that are new or differ from the old ones. With 1, 2 and 3 stored and 1 and
// a changed 2 given, row 2 is replaced and row 3 deleted.
void WriteItems(TArvDbs& dbs, const QString& orderId, const std::vector<TStoredItem>& items,
                const std::vector<TStoredItem>& old)
{
    QHash<QString, const TStoredItem*> oldItems;
    for (const TStoredItem& item : old)
        oldItems.insert(item.row.GetValue(ORDERITEM::OI_LFDNR), &item);
    TArvRecords changed;
    for (const TStoredItem& item : items) {
        // Takes the item out of the hash, so that in the end the hash holds those that are gone.
        const TStoredItem* before = oldItems.take(item.row.GetValue(ORDERITEM::OI_LFDNR));
        if (before && item.details == before->details && HasSameValues(item.row, before->row))
            continue;
        TArvRecord row = item.row;
        // Sets the basket's ID whatever the row carried before, as an item may come from another
        // basket.
        row.SetValue(ORDERITEM::OI_OID, orderId);
        row.SetValue(ORDERITEM::OI_DETAILS, QString::fromLatin1(WideToUtf16(item.details)));
        changed.Add(row);
    }
    if (changed.Count() > 0)
        dbs.ReplaceRecordsWithBlobs(ORDERITEM, changed);
    for (const QString& gone : oldItems.keys())
        dbs.DeleteRecords(ORDERITEM, {{ORDERITEM::OI_OID, orderId}, {ORDERITEM::OI_LFDNR, gone}});
}

// The addresses are a configuration file of their own.

static QString AddressKey(TAddressKind kind) { return "BestellAdressen" + GetBestAdressConfigKey(kind); }

// The place name is written and read beside the address functions, under a key below that of the
// address.
static QString PlaceNameKey(TAddressKind kind) { return ChildKey(AddressKey(kind), "PlaceName"); }

static std::array<TArvBestAdress, 4> ReadAddresses(const QByteArray& data)
{
    std::array<TArvBestAdress, 4> addresses;
    // Set before the check for empty data, so that a basket without stored addresses still gets
    // four with their kinds.
    for (const TAddressKind kind : addressKinds)
        addresses.at(size_t(kind)).Kind = kind;
    if (data.isEmpty())
        return addresses;
    const QString fileName = MakeTempFileName("tmp");
    // Also removes the file when reading it throws.
    const auto removeFile = qScopeGuard([&] { QFile::remove(fileName); });
    WriteTextToFile(fileName, data);
    const TArvConfigXMLFast file(fileName);
    for (TArvBestAdress& address : addresses) {
        const TAddressKind kind = address.Kind;
        address = ReadBestAdressXml(file, AddressKey(kind));
        address.PlaceName = file.ReadString(PlaceNameKey(kind));
        // The assignment above has replaced the whole address, so its kind is set again.
        address.Kind = kind;
    }
    return addresses;
}

static QByteArray MakeAddressFile(const std::array<TArvBestAdress, 4>& addresses)
{
    const QString fileName = MakeTempFileName("tmp");
    // Declared first and therefore destroyed last, when the objects that use the file are gone.
    const auto removeFile = qScopeGuard([&] { QFile::remove(fileName); });
    TArvConfigXMLFast file(fileName);
    TUpdateGuard update(file);
    for (const TArvBestAdress& address : addresses) {
        WriteBestAdressXml(address, file, AddressKey(address.Kind));
        file.WriteString(PlaceNameKey(address.Kind), address.PlaceName);
    }
    // The changes must be in the file before it is read back below.
    update.Commit();
    QByteArray data;
    TSourceFile source(fileName);
    for (QByteArray block; source.ReadBlock(block);)
        data += block;
    return data;
}

// Gives nothing when there is no such basket. The blobs are taken before the row is moved into the
// result.
std::optional<TStoredOrder> ReadStoredOrder(TArvDbs& dbs, const QString& id)
{
    TArvRecords rows = dbs.ReadRecordsWithBlobs(ORDERTAB, {{ORDERTAB::O_ID, id}});
    if (rows.Count() == 0)
        return std::nullopt;
    TArvRecord& row = rows.GetRecord(0);
    TStoredOrder order;
    order.details = Utf16ToWide(TakeBlob(row, ORDERTAB::O_DETAILS));
    order.charges = Utf16ToWide(TakeBlob(row, ORDERTAB::O_ADDITION));
    order.addresses = ReadAddresses(TakeBlob(row, ORDERTAB::O_ADRDATA));
    order.row = std::move(row);
    order.items = ReadStoredItems(dbs, id);
    return order;
}

// The record has just the blobs that differ and is without fields when none does. The file of
// addresses is made only if they have changed.
TArvRecord ChangedBlobs(const TStoredOrder& order, const TStoredOrder& old)
{
    TArvRecord blobs;
    if (order.details != old.details)
        blobs.SetValue(ORDERTAB::O_DETAILS, QString::fromLatin1(WideToUtf16(order.details)));
    if (order.charges != old.charges)
        blobs.SetValue(ORDERTAB::O_ADDITION, QString::fromLatin1(WideToUtf16(order.charges)));
    if (order.addresses != old.addresses)
        blobs.SetValue(ORDERTAB::O_ADRDATA, QString::fromLatin1(MakeAddressFile(order.addresses)));
    return blobs;
}

namespace {

// Fields cut decimals, and an empty number is 0.
bool SameNumber(const QString& a, const QString& b)
{
    if (a == b)
        return true;
    const double x = TextToFloatWithDot(a);
    const double y = TextToFloatWithDot(b);
    // The tolerance grows with the numbers: 100 and 100.0000005 are the same, as 0.0000005 is
    // below 0.000001, but 100 and 100.01 aren't. Zero equals nothing but zero.
    return std::abs(x - y) <= 1e-8 * std::max(std::abs(x), std::abs(y));
}

bool SameModeValues(const TStoredItem& a, const TStoredItem& b, TOrderMode mode)
{
    const TOrderItemFields& fields = FieldsOf(mode);
    const auto isSame = [&](const QString& field) {
        return SameNumber(a.row.GetValue(field), b.row.GetValue(field));
    };
    // Compared as text, because an empty value means undecided and would equal 0 as a number.
    const bool isDecidedAlike = a.row.GetValue(fields.included) == b.row.GetValue(fields.included);
    return isDecidedAlike && isSame(fields.itemPrice) && isSame(fields.packagePrice) &&
           isSame(fields.itemTax) && isSame(fields.packSize) && isSame(fields.enteredQuantity) &&
           isSame(fields.quantity) && isSame(fields.packageCount) && isSame(fields.discount) &&
           isSame(fields.limit) && isSame(fields.price) && isSame(fields.userPrice);
}

// The item's details without the keys that belong to the other mode, so that a change of the order
// doesn't look like one of the quote, and the other way round.
QString DetailsIn(TOrderMode mode, const TStoredItem& item)
{
    const TOrderMode other = mode == TOrderMode::Quote ? TOrderMode::Order : TOrderMode::Quote;
    TMapStrToStr details;
    details.FromText(detailSeparator, item.details);
    for (const QString& key : CalcDetailKeys(other))
        details.Remove(key);
    return details.ToText(detailSeparator);
}

bool SameIn(TOrderMode mode, const TStoredItem& a, const TStoredItem& b)
{
    // Equal texts spare taking both apart.
    return PositionOf(a.row) == PositionOf(b.row) &&
           (a.details == b.details || DetailsIn(mode, a) == DetailsIn(mode, b)) && SameModeValues(a, b, mode);
}

// Neither the running number nor the basket's ID is compared, so an item that has merely moved is
// still the same.
bool SameItem(const TStoredItem& a, const TStoredItem& b)
{
    return a.details == b.details && SameIn(TOrderMode::Quote, a, b) && SameIn(TOrderMode::Order, a, b);
}

// The factor is left out of the comparison of texts and compared as a number instead.
bool SameOrderRow(const TStoredOrder& a, const TStoredOrder& b, const QStringList& ignored)
{
    return a.row.Equals(b.row,
                        ignored + QStringList{MAT::T_STAMP, ORDERTAB::O_SAVEPAGE, ORDERTAB::O_FACTOR}) &&
           SameNumber(a.row.GetValue(ORDERTAB::O_FACTOR), b.row.GetValue(ORDERTAB::O_FACTOR));
}

bool SameHead(const TStoredOrder& a, const TStoredOrder& b, const QStringList& ignored = {})
{
    return SameOrderRow(a, b, ignored) && a.details == b.details && a.charges == b.charges &&
           a.addresses == b.addresses;
}

QString DetailOf(const TStoredOrder& order, const QString& key)
{
    TMapStrToStr details;
    details.FromText(detailSeparator, order.details);
    return details.GetValueDefault(key, {});
}

// Currency, country, factor and discount group: what MergeOrders wants unchanged before it accepts
// an item that others have added with a quote.
bool HasSamePricing(const TStoredOrder& a, const TStoredOrder& b)
{
    return a.row.GetValue(ORDERTAB::O_USEWKZ) == b.row.GetValue(ORDERTAB::O_USEWKZ) &&
           a.row.GetValue(ORDERTAB::O_USELKZ) == b.row.GetValue(ORDERTAB::O_USELKZ) &&
           SameNumber(a.row.GetValue(ORDERTAB::O_FACTOR), b.row.GetValue(ORDERTAB::O_FACTOR)) &&
           DetailOf(a, order_details::DiscountGroup) == DetailOf(b, order_details::DiscountGroup);
}

// Others get their price when the quote is edited or closed.
bool IsQuoted(const TStoredItem& item)
{
    return !item.row.GetValue(FieldsOf(TOrderMode::Quote).included).isEmpty();
}

[[noreturn]] void Conflict()
{
    throw NqException(
        TranslateText("!!Der Warenkorb wurde inzwischen an einem anderen Arbeitsplatz geändert."));
}

// TItemsByPosition: finds the same item in several states of a basket. A position may stand there twice.
class TItemsByPosition
{
public:
    // Keeps pointers to the items, so the vector must outlive this object and stay as it is.
    explicit TItemsByPosition(const std::vector<TStoredItem>& items)
    {
        for (const TStoredItem& item : items) {
            QStringList key = PositionOf(item.row);
            // The count makes keys unique: the first item at a position gets 1 at the end of its
            // key, the second one 2. Deleting the first of two thus looks as if the second were
            // gone.
            key += QString::number(++m_counts[key]);
            m_items.insert(key, &item);
            keys += key;
        }
    }

    const TStoredItem* Find(const QStringList& key) const { return m_items.value(key); }

    QList<QStringList> keys;  // in the order of the items

private:
    QHash<QStringList, int> m_counts;
    QHash<QStringList, const TStoredItem*> m_items;
};

}  // namespace

// The items must agree in their order as well. The time of creation doesn't matter.
bool HasSameContent(const TStoredOrder& a, const TStoredOrder& b)
{
    return SameHead(a, b, {ORDERTAB::O_CTIME}) && std::ranges::equal(a.items, b.items, SameItem);
}

// Stricter than HasSameContent: the items' rows must match text by text, with their running
// numbers, and the time of creation counts.
bool IsUnchanged(const TStoredOrder& known, const TStoredOrder& stored)
{
    const auto isSame = [](const TStoredItem& a, const TStoredItem& b) {
        return a.details == b.details && HasSameValues(a.row, b.row);
    };
    return SameHead(known, stored) && std::ranges::equal(known.items, stored.items, isSame);
}

// True when a closing time that is empty in the stored state has been set in the changed one, for
// the quote or the order.
bool IsClosing(const TStoredOrder& changed, const TStoredOrder& stored)
{
    const auto isSetNow = [&](const QString& time) {
        return stored.row.GetValue(time).isEmpty() && !changed.row.GetValue(time).isEmpty();
    };
    return isSetNow(ORDERTAB::O_QFTIME) || isSetNow(ORDERTAB::O_OFTIME);
}

// Nothing means that nobody else has changed the basket, so the own state can stand as it is.
// Otherwise changes to different items are joined, and two to the same one are a conflict. If A
// and B were loaded, A was changed here and B elsewhere, where C was added too, the result is the
// own A, the other B, and C.
std::optional<TStoredOrder> MergeOrders(const TStoredOrder& mine, const TStoredOrder& loaded,
                                        const TStoredOrder& stored)
{
    if (IsUnchanged(loaded, stored))
        return std::nullopt;
    // A basket that others have changed can't be closed, even if the changes would go together.
    if (IsClosing(mine, loaded))
        Conflict();

    const TItemsByPosition own(mine.items);
    const TItemsByPosition before(loaded.items);
    const TItemsByPosition others(stored.items);
    TStoredOrder merged = mine;
    merged.items.clear();
    bool hasOwnChanges = false;  // of items that were there before
    for (const QStringList& key : own.keys) {
        const TStoredItem& item = *own.Find(key);
        const TStoredItem* old = before.Find(key);
        const TStoredItem* other = others.Find(key);
        const bool isChanged = old && !SameItem(item, *old);
        // An item that wasn't loaded counts as changed by others if they have added one at the
        // same position.
        const bool isChangedByOther = old ? !other || !SameItem(*other, *old) : other != nullptr;
        hasOwnChanges |= isChanged;
        if (isChangedByOther && (isChanged || !old))
            Conflict();
        // An item that others have deleted and that is unchanged here fits neither branch and so
        // drops out.
        if (!isChangedByOther)
            merged.items.push_back(item);
        else if (other)
            merged.items.push_back(*other);
    }
    // Items deleted here stay deleted, unless others have changed them in the meantime.
    for (const QStringList& key : before.keys) {
        const TStoredItem* other = own.Find(key) ? nullptr : others.Find(key);
        hasOwnChanges |= !own.Find(key);
        if (other && !SameItem(*other, *before.Find(key)))
            Conflict();
    }
    const bool hasSamePricing = HasSamePricing(mine, loaded);
    // What others have added goes to the end. If the pricing was changed here, an added item that
    // is already quoted would carry a price on the old basis.
    for (const QStringList& key : others.keys) {
        if (own.Find(key) || before.Find(key))
            continue;
        const TStoredItem& added = *others.Find(key);
        if (!hasSamePricing && IsQuoted(added))
            Conflict();
        merged.items.push_back(added);
    }

    // Own and added items may have the same running numbers, so they are numbered anew from 1.
    for (size_t i = 0; i < merged.items.size(); ++i)
        merged.items[i].row.SetValue(ORDERITEM::OI_LFDNR, QString::number(i + 1));

    // Currency, discounts and prices belong together, so nothing is mixed here.
    if (!SameHead(loaded, stored)) {
        // The head of the others is taken if the own head and the loaded items are unchanged here.
        // Items added here don't stand in the way.
        if (hasOwnChanges || !SameHead(mine, loaded))
            Conflict();
        merged.row = stored.row;
        merged.details = stored.details;
        merged.charges = stored.charges;
        merged.addresses = stored.addresses;
    }
    return merged;
}

// The details that a closed quote fixes. The order number isn't among them, as it may still be
// given afterwards.
static QString DetailsOfQuote(const TStoredOrder& order)
{
    TMapStrToStr details;
    details.FromText(detailSeparator, order.details);
    details.Remove(order_details::OrderNumber);
    RemoveHeadOfQuote(details);
    return details.ToText(detailSeparator);
}

// The stored state decides what is closed, so the very change that sets a closing time still
// passes. While neither is closed, everything is allowed.
void RefuseClosedChanges(const TStoredOrder& changed, const TStoredOrder& stored)
{
    // What the quote wizard may still change of a closed order, and the order wizard of a closed quote
    QStringList ofQuote = {ORDERTAB::O_CTIME,  ORDERTAB::O_CUSER,    ORDERTAB::O_QFTIME,
                           ORDERTAB::O_QFUSER, ORDERTAB::O_QDTYPCAL, ORDERTAB::O_QQUANTR};
    // A customer can still be entered as long as the closed order has none, but not exchanged.
    if (stored.row.GetValue(ORDERTAB::O_UID).isEmpty())
        ofQuote += ORDERTAB::O_UID;
    static const QStringList ofOrder = {ORDERTAB::O_COMMENT,  ORDERTAB::O_CTIME,   ORDERTAB::O_OFTIME,
                                        ORDERTAB::O_OFUSER,   ORDERTAB::O_DIRECT,  ORDERTAB::O_DEALERID,
                                        ORDERTAB::O_DEALADR,  ORDERTAB::O_SUPPLID, ORDERTAB::O_SUPPLADR,
                                        ORDERTAB::O_UID,      ORDERTAB::O_BILLID,  ORDERTAB::O_DELIVID,
                                        ORDERTAB::O_ORTYPCAL, ORDERTAB::O_OQUANTR};
    // The lists must have the same length and order, so adding, removing or moving an item is
    // refused too.
    const auto hasSameItems = [&](TOrderMode mode) {
        return std::ranges::equal(changed.items, stored.items,
                                  [mode](const auto& a, const auto& b) { return SameIn(mode, a, b); });
    };
    const bool isOrderClosed = !stored.row.GetValue(ORDERTAB::O_OFTIME).isEmpty();
    const bool isQuoteClosed = !stored.row.GetValue(ORDERTAB::O_QFTIME).isEmpty();
    // With both closed, the exceptions for either wizard no longer help: the whole head must be
    // the same.
    bool isAllowed = !isOrderClosed || !isQuoteClosed || SameHead(changed, stored);
    if (isOrderClosed)
        isAllowed &=
            SameOrderRow(changed, stored, ofQuote) && changed.addresses == stored.addresses &&
            DetailOf(changed, order_details::OrderNumber) == DetailOf(stored, order_details::OrderNumber) &&
            hasSameItems(TOrderMode::Order);
    // Addresses aren't compared here, since the order wizard may still choose them, but the
    // charges must stay.
    if (isQuoteClosed)
        isAllowed &= SameOrderRow(changed, stored, ofOrder) && changed.charges == stored.charges &&
                     DetailsOfQuote(changed) == DetailsOfQuote(stored) && hasSameItems(TOrderMode::Quote);
    if (!isAllowed)
        throw NqException(
            TranslateText("!!Das Angebot oder die Bestellung ist abgeschlossen und kann nicht mehr "
                          "geändert werden."));
}
