/*
 * Keeps a quote and the order that follows from it in one record, with details, charges, addresses
 * and basket. Load remembers what it read in m_stored. Saving goes through Write, and Update
 * compares this object, m_stored and the present database, so that changes from elsewhere are
 * merged. Closing sets user and time; once the order has a head of its own, that of the quote is
 * kept among the details. An item's flag for either mode may be yes, no or undecided, and much of
 * the code depends on telling the last two apart.
 */
#include "quotation/records/order.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/system/user_name.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/translation.h"
#include "quotation/exports/file_exporter.h"
#include "quotation/records/order_addresses.h"
#include "quotation/records/stored_order.h"
#include "quotation/records/users.h"

const TArvBestAdress& TOrder::AddressOf(TAddressKind kind) const
{
    // The addresses must stand in the order of TAddressKind, as they do in AsStored and TakeRest.
    // An unknown kind throws.
    return *std::array{&RecipientAddress, &SenderAddress, &BillAddress, &DeliveryAddress}.at(size_t(kind));
}

void TOrder::SetId(const QString& id)
{
    SetFieldText(ORDERTAB::O_ID, id);
    Basket.SetOrderId(id);
}

void TOrder::SetDetail(const QString& key, const QString& value)
{
    // An empty value removes the key. The head of the quote is written with Details.SetValue
    // instead, because there an empty text is something to keep.
    if (value.isEmpty())
        Details.Remove(key);
    else
        Details.SetValue(key, value);
}

// The order wizard sets the time of the quote as well, but only a quote has a validity.
bool TOrder::WasQuoted() const { return IsQuoteFinal() || !GetDetail(order_details::Validity).isEmpty(); }

bool TOrder::CanEditField(TOrderMode mode, const QString& key) const
{
    const bool isQuote = mode == TOrderMode::Quote;
    if (isQuote ? IsQuoteFinal() : IsOrderFinal())
        return false;
    // In a locked basket, the item columns of this mode can still be edited. The flag for
    // inclusion needs its own test: OI_ISQUOTE doesn't start with OI_Q, nor OI_ISORDER with OI_O.
    return !IsBasketLocked() || key.startsWith(ORDERITEM + (isQuote ? ".OI_Q" : ".OI_O")) ||
           key.endsWith(FieldsOf(mode).included);
}

static const QString taxedTogether = "together";

void TOrder::MakeQuoteFinal()
{
    SetFieldText(ORDERTAB::O_QFUSER, GetCurrentUserName());
    SetTime(ORDERTAB::O_QFTIME, QDateTime::currentDateTime());
    // TaxOfItems looks for this mark. A closed quote without it gets the tax of its basket as it
    // is.
    SetDetail(order_details::TaxRounding, taxedTogether);
    // Once there is an order, its quantities may differ from the quote's and must not be
    // overwritten.
    if (!WasOrdered())
        for (int i = 0; i < Basket.Count(); ++i)
            TakeQuantitiesOfQuote(Basket.GetItem(i));
}

void TOrder::TakeQuantitiesOfQuote(TBasketItem& item)
{
    // Copies the entered and the final quantity. Packages and price of the order don't follow
    // until the item is calculated for it.
    item.SetFieldText(ORDERITEM::OI_OQUANTU, item.GetFieldText(ORDERITEM::OI_QQUANTU));
    item.SetFieldText(ORDERITEM::OI_OQUANT, item.GetFieldText(ORDERITEM::OI_QQUANT));
}

void TOrder::MakeOrderFinal()
{
    // After IncludeNewItems, the items still undecided are those the customer refused. Closing
    // settles them as not included. An order that is closed already isn't decided again.
    if (!IsOrderFinal()) {
        IncludeNewItems(TOrderMode::Order);
        for (int i = 0; i < Basket.Count(); ++i)
            if (TBasketItemCalcData& ordered = Basket.GetItem(i).OrderCalc; ordered.IsUndecided())
                ordered.SetIncluded(false);
    }
    KeepHeadOfQuote();  // the order gets the addresses of today
    SetFieldText(ORDERTAB::O_OFUSER, GetCurrentUserName());
    SetTime(ORDERTAB::O_OFTIME, QDateTime::currentDateTime());
}

bool TOrder::WasMade(TOrderMode mode) const
{
    return mode == TOrderMode::Quote ? GetTime(ORDERTAB::O_CTIME).isValid() : WasOrdered();
}

bool TOrder::WasPriced(TOrderMode mode) const
{
    return WasMade(mode) && !GetFieldText(ORDERTAB::O_BASEWKZ).isEmpty();
}

bool TOrder::NeedsPrices(TOrderMode mode) const
{
    // An empty basket needs none, even if it was never priced.
    for (int i = 0; i < Basket.Count(); ++i)
        if (!WasPriced(mode) || Basket.GetItem(i).Calc(mode).IsUndecided())
            return true;
    return false;
}

bool TOrder::IsStruck(const TBasketItem& item) const  // out of the quote
{
    // An excluded item counts as struck once the quote was made. Before that, the flag has a
    // meaning only in a copy, which CreateCopy marks with KeepsStruckItems.
    return (WasMade(TOrderMode::Quote) || !GetDetail(order_details::KeepsStruckItems).isEmpty()) &&
           !item.QuoteCalc.IsIncluded() && !item.QuoteCalc.IsUndecided();
}

bool TOrder::StaysOutOfCopies(const TBasketItem& item) const
{
    // An order that never had a quote is judged by what was ordered, any other basket by what was
    // struck from the quote.
    return WasOrdered() && !WasQuoted() ? !IsPartOf(TOrderMode::Order, item) : IsStruck(item);
}

bool TOrder::IsRefused(TOrderMode mode, const TBasketItem& item) const  // by the customer
{
    return mode == TOrderMode::Order && IsStruck(item);
}

// What the customer refuses stays undecided in the order, for the day when he wants it after all.
void TOrder::IncludeNewItems(TOrderMode mode)
{
    for (int i = 0; i < Basket.Count(); ++i) {
        TBasketItem& item = Basket.GetItem(i);
        // Until the quote or order is made, earlier flags don't count, and every item is decided
        // anew. The exception is an item that a copy brought along as struck: it must stay out of
        // the new quote.
        if (!WasMade(mode) && !(mode == TOrderMode::Quote && IsStruck(item)))
            item.Calc(mode).SetUndecided();
        if (item.Calc(mode).IsUndecided() && !IsRefused(mode, item))
            item.Calc(mode).SetIncluded(true);
        // Items that were added after the quote was closed, for example, have no quantity in the
        // order yet.
        if (mode == TOrderMode::Order && !item.OrderCalc.HasQuantity())
            TakeQuantitiesOfQuote(item);
    }
}

void TOrder::TakeCopiedPrices()
{
    // Without a base currency, no prices came along that could be taken.
    if (WasMade(TOrderMode::Quote) || GetFieldText(ORDERTAB::O_BASEWKZ).isEmpty())
        return;
    SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
    // Items without a price stay undecided, so NeedsPrices still reports them although the quote
    // now counts as made.
    for (int i = 0; i < Basket.Count(); ++i)
        if (TBasketItemCalcData& item = Basket.GetItem(i).QuoteCalc; item.IsUndecided() && item.WasPriced())
            item.SetIncluded(true);
    CalculateItems(TOrderMode::Quote);
}

bool TOrder::IsPartOf(TOrderMode mode, const TBasketItem& item) const
{
    // An item added after the quote or order was made is undecided, and belongs to it until
    // somebody excludes it. One that the customer refused doesn't.
    return item.Calc(mode).IsIncluded() ||
           (item.Calc(mode).IsUndecided() && WasMade(mode) && !IsRefused(mode, item));
}

void TOrder::CarryQuantityIntoOrder(TBasketItem& item, double oldQuantity) const
{
    // The order follows the quote only as long as both had the same quantity. When the quote goes
    // from 5 to 8, an order of 5 becomes 8, but one of 3 stays. The item must have its new
    // quantity already, and the caller passes the one from before.
    const double quantity = item.QuoteCalc.GetEnteredQuantity();
    TBasketItemCalcData& ordered = item.OrderCalc;
    if (IsOrderFinal() || quantity == oldQuantity || !ordered.HasQuantity() ||
        ordered.GetEnteredQuantity() != oldQuantity)
        return;
    ordered.SetEnteredQuantity(quantity);
    CalculateItem(item, TOrderMode::Order);
}

void TOrder::CarryRemovalsIntoOrder()
{
    if (!m_stored || IsOrderFinal())
        return;
    // Shows which items the quote included when it was last loaded or saved, by their running
    // number. A new item isn't found, which gives false, so it is passed over below.
    QHash<QString, bool> wasQuoted;
    for (const TStoredItem& stored : m_stored->items)
        wasQuoted[stored.row.GetValue(ORDERITEM::OI_LFDNR)] =
            TextToBool(stored.row.GetValue(ORDERITEM::OI_ISQUOTE));
    for (int i = 0; i < Basket.Count(); ++i) {
        TBasketItem& item = Basket.GetItem(i);
        if (!wasQuoted.value(item.GetFieldText(ORDERITEM::OI_LFDNR)) || item.QuoteCalc.IsIncluded() ||
            !item.OrderCalc.IsIncluded())
            continue;
        // Undecided rather than excluded, so the item can come back into the order when it returns
        // to the quote. The calculation then sets its price in the order to 0.
        item.OrderCalc.SetUndecided();
        CalculateItem(item, TOrderMode::Order);
    }
}

static const QStringList& FieldsOfHead()
{
    // Storing, restoring and moving the head all go through this list, so a field added here takes
    // part in each of them.
    static const QStringList fields = {ORDERTAB::O_COMMENT, ORDERTAB::O_DEALERID, ORDERTAB::O_DEALADR,
                                       ORDERTAB::O_UID,     ORDERTAB::O_BILLID,   ORDERTAB::O_DELIVID};
    return fields;
}

// Each field of an address with its key among the details
static std::vector<TAddressField> AddressFieldsOfHead(const TArvBestAdress& address)
{
    // A copy, since the shared list must keep its plain names. The kind of the address becomes
    // part of each key, or the three addresses would overwrite each other.
    std::vector<TAddressField> fields(AddressFields().begin(), AddressFields().end());
    fields.push_back({"PlaceName", &TArvBestAdress::PlaceName});
    for (TAddressField& field : fields)
        field.name = order_details::OfQuote + GetBestAdressTypeName(address.Kind) + u'.' + field.name;
    return fields;
}

static const QString commentOfQuote = order_details::OfQuote + ORDERTAB::O_COMMENT;

void TOrder::KeepHeadOfQuote()
{
    // While the quote is open, only its comment is set apart. Once it is closed, the whole head is
    // kept. A comment that is there already stays.
    if (IsQuoteFinal())
        StoreHeadOfQuote();
    else if (!Details.TryGetValue(commentOfQuote))
        Details.SetValue(commentOfQuote, GetFieldText(ORDERTAB::O_COMMENT));
}

void TOrder::StoreHeadOfQuote()  // unless there is one
{
    // Tests for the key and not for text, so a value that was kept empty isn't replaced by a later
    // one.
    const auto keep = [this](const QString& key, const QString& value) {
        if (!Details.TryGetValue(key))
            Details.SetValue(key, value);
    };
    for (const QString& field : FieldsOfHead())
        keep(order_details::OfQuote + field, GetFieldText(field));
    for (const TArvBestAdress* address : {&SenderAddress, &BillAddress, &DeliveryAddress})
        for (const TAddressField& field : AddressFieldsOfHead(*address))
            keep(field.name, address->*field.value);
}

void TOrder::MoveCommentToQuote()
{
    if (!Details.TryGetValue(commentOfQuote))
        return;
    // The comment that is in the row now was meant for the quote, so it goes there, and the row
    // gets the order's back from m_stored. The caller must have made sure that there is one.
    Details.SetValue(commentOfQuote, GetFieldText(ORDERTAB::O_COMMENT));
    SetFieldText(ORDERTAB::O_COMMENT, m_stored->row.GetValue(ORDERTAB::O_COMMENT));
}

// An order without a customer gets that of its quote, by whom the list of baskets is searched.
void TOrder::MoveHeadToQuote()
{
    if (!m_stored)
        return;
    // An open order has no head of its own yet, except for the comment.
    if (!IsOrderFinal())
        return MoveCommentToQuote();
    // StoreHeadOfQuote doesn't replace what is kept, so the old head has to go first. Then the
    // present values become the quote's, and the row and addresses go back to those of the stored
    // order.
    RemoveHeadOfQuote(Details);
    StoreHeadOfQuote();
    for (const QString& field : FieldsOfHead())
        if (const QString ofOrder = m_stored->row.GetValue(field);
            field != ORDERTAB::O_UID || !ofOrder.isEmpty())
            SetFieldText(field, ofOrder);
    for (TArvBestAdress* address : {&SenderAddress, &BillAddress, &DeliveryAddress})
        *address = m_stored->addresses.at(size_t(address->Kind));
}

void RemoveHeadOfQuote(TMapStrToStr& details)
{
    // Runs backwards, so that deleting an entry doesn't shift those still to be looked at.
    for (int i = details.Count() - 1; i >= 0; --i)
        if (details.GetKey(i).startsWith(order_details::OfQuote))
            details.DeleteAt(i);
}

void TOrder::RestoreHeadOfQuote()
{
    // What wasn't kept stays as it is. That matters when only the comment was set apart.
    for (const QString& field : FieldsOfHead())
        if (const auto kept = Details.TryGetValue(order_details::OfQuote + field))
            SetFieldText(field, *kept);
    for (TArvBestAdress* address : {&SenderAddress, &BillAddress, &DeliveryAddress})
        for (const TAddressField& field : AddressFieldsOfHead(*address))
            if (const auto kept = Details.TryGetValue(field.name))
                address->*field.value = *kept;
}

double TOrder::GetFactor() const
{
    const double factor = GetNumber(ORDERTAB::O_FACTOR);
    // Without a factor, prices are in the base currency.
    return factor == 0 ? 1 : factor;
}

QString TOrder::GetCurrency() const
{
    const QString used = GetFieldText(ORDERTAB::O_USEWKZ);
    return used.isEmpty() ? GetFieldText(ORDERTAB::O_BASEWKZ) : used;
}

QString TOrder::GetCountry() const
{
    // The currency decides, so that country and currency come from the same pair of columns.
    const bool isInBase = GetFieldText(ORDERTAB::O_USEWKZ).isEmpty();
    return GetFieldText(isInBase ? ORDERTAB::O_BASELKZ : ORDERTAB::O_USELKZ);
}

TCalculationRules TOrder::GetCalculationRules(TOrderMode mode) const
{
    if (mode == TOrderMode::Quote)
        return {GetFlag(ORDERTAB::O_QQUANTR), DiscountTypeCalcFromText(GetFieldText(ORDERTAB::O_QDTYPCAL))};
    return {GetFlag(ORDERTAB::O_OQUANTR), DiscountTypeCalcFromText(GetFieldText(ORDERTAB::O_ORTYPCAL))};
}

void TOrder::CalculateItem(TBasketItem& item, TOrderMode mode, const QString& changedField) const
{
    item.Calc(mode).Calculate(GetCalculationRules(mode), changedField);
}

void TOrder::CalculateItems(TOrderMode mode)
{
    for (int i = 0; i < Basket.Count(); ++i)
        if (mode == TOrderMode::Quote || Basket.GetItem(i).OrderCalc.HasQuantity())  // else the quote has it
            CalculateItem(Basket.GetItem(i), mode);
}

double TOrder::NetSum(TOrderMode mode) const
{
    return Basket.Sum(mode) + (mode == TOrderMode::Quote ? Charges.NetSum() : 0);
}

double TOrder::TaxSum(TOrderMode mode) const
{
    return TaxOfItems(mode) + (mode == TOrderMode::Quote ? Charges.TaxSum() : 0);
}

double TOrder::TaxOfItems(TOrderMode mode) const
{
    // An order has no charges that could be taxed together with its items.
    if (mode == TOrderMode::Order ||
        (IsQuoteFinal() && GetDetail(order_details::TaxRounding) != taxedTogether))
        return Basket.TaxSum(mode);
    const auto taxOf = [](double net, double rate) { return RoundToCents(net * rate / 100); };
    // Tax is rounded once per rate, on items and charges together. With 10.02 of each at 20
    // percent, either alone has 2.00 tax, but 20.04 has 4.01. The result is 2.00 - 2.00 + 4.01 -
    // 2.00 = 2.01. TaxSum adds the 2.00 of the charges again and gets 4.01, so the odd cent falls
    // to the items.
    double tax = Basket.TaxSum(mode) - Charges.TaxSum();
    for (const auto& [rate, charged] : Charges.NetByTax()) {
        const double sold = Basket.NetAt(mode, rate);
        tax += taxOf(sold + charged, rate) - taxOf(sold, rate);
    }
    return RoundToCents(tax);
}

double TOrder::Total(TOrderMode mode) const
{
    return Basket.Sum(mode) + TaxOfItems(mode) + (mode == TOrderMode::Quote ? Charges.Total() : 0);
}

void TOrder::Clear()
{
    // An empty stored order resets details, charges and addresses, and TakeRest gives the
    // addresses their kinds again.
    TakeRest({});
    Basket.Clear();
    m_stored.reset();
    m_unanswered.reset();
    TArvOrderBaseDatenSatz::Clear();
}

void TOrder::AssignFrom(const TArvDatenSatz& other)
{
    TArvOrderBaseDatenSatz::AssignFrom(other);
    // A record of another class brings only its row. Everything else here stays as it was,
    // m_stored included.
    const auto* order = dynamic_cast<const TOrder*>(&other);
    if (!order)
        return;
    Details = order->Details;
    Basket.Assign(order->Basket);
    Charges = order->Charges;
    RecipientAddress = order->RecipientAddress;
    SenderAddress = order->SenderAddress;
    BillAddress = order->BillAddress;
    DeliveryAddress = order->DeliveryAddress;
    DocumentKind = order->DocumentKind;
    // Both objects share the stored state from here on. That works because saving puts a new one
    // in its place and doesn't change the old.
    m_stored = order->m_stored;
    m_unanswered = order->m_unanswered;
}

TStoredOrder TOrder::AsStored() const
{
    return {GetRecord(),
            Details.ToText(detailSeparator),
            Charges.ToText(detailSeparator),
            {RecipientAddress, SenderAddress, BillAddress, DeliveryAddress},
            Basket.AsStored()};
}

bool TOrder::HasContentOf(const TOrder& order) const { return HasSameContent(AsStored(), order.AsStored()); }

void TOrder::TakeRest(const TStoredOrder& order)
{
    Details.FromText(detailSeparator, order.details);
    Charges.FromText(detailSeparator, order.charges);
    const std::array targets = {&RecipientAddress, &SenderAddress, &BillAddress, &DeliveryAddress};
    for (const TAddressKind kind : addressKinds) {
        *targets.at(size_t(kind)) = order.addresses.at(size_t(kind));
        // The source may be an empty order whose addresses don't have their kinds yet.
        targets.at(size_t(kind))->Kind = kind;
    }
}

void TOrder::Load(TArvDbs& dbs, const QStringList& keyValues)
{
    TArvTransaction sameState(dbs);  // of the row and its items
    std::optional<TStoredOrder> stored = ReadStoredOrder(dbs, keyValues.value(0));
    sameState.Commit();
    if (!stored) {
        TArvOrderBaseDatenSatz::Load(dbs, keyValues);  // tells that there is none
        return;
    }
    LoadKeysAndRecord(dbs, stored->row);
    TakeRest(*stored);
    Basket.AddStored(dbs, stored->items);
    // Comes last, since it moves the data away that the lines above read. Update needs it to tell
    // the user's changes from those made elsewhere.
    m_stored = std::make_shared<TStoredOrder>(std::move(*stored));
}

// Until all is written, only the row changes here, and it is put back.
void TOrder::Write(TArvDbs& dbs, const std::function<void()>& write)
{
    // The row is changed while writing. If that fails, the object must have its old values again,
    // so that saving can be repeated.
    TArvOrderBaseDatenSatz oldRow;
    oldRow.AssignFrom(*this);
    try {
        TArvTransaction transaction(dbs, {ORDERTAB, ORDERITEM});
        write();
        // Read before the commit and kept if that throws. When the commit did go through and only
        // its answer was lost, Update recognizes its own data by this.
        m_unanswered = std::make_shared<TStoredOrder>(ReadStoredOrder(dbs, GetId()).value());
        transaction.Commit();
        m_stored = std::exchange(m_unanswered, {});
    } catch (...) {
        TArvOrderBaseDatenSatz::AssignFrom(oldRow);
        throw;
    }
}

void TOrder::InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings)
{
    // The items need their numbers before AsStored takes them for writing.
    Basket.Number(GetId());
    Write(dbs, [&] {
        TArvOrderBaseDatenSatz::InsertIntoDataBase(dbs, warnings);
        // Stands for a database that has nothing yet, so that ChangedBlobs gives what this order
        // really contains. Its addresses get the kinds that those of the order have.
        TStoredOrder nothing;
        for (const TAddressKind kind : addressKinds)
            nothing.addresses.at(size_t(kind)).Kind = kind;
        const TStoredOrder order = AsStored();
        if (const TArvRecord blobs = ChangedBlobs(order, nothing); blobs.FieldCount() > 0)
            dbs.UpdateRecordWithBlobs(ORDERTAB, GetKey(), blobs, warnings);
        WriteItems(dbs, GetId(), order.items, {});
    });
}

void TOrder::UpdateInDataBase(TArvDbs& dbs, QStringList* warnings) { Update(dbs, warnings, false); }

void TOrder::TakeBackClosing(TArvDbs& dbs, const TOrder& closed)
{
    // This object has the state from before the closing. Measured against the closed one, going
    // back counts as the user's own change, and mayReopen lets it through.
    m_stored = closed.m_stored;
    Update(dbs, nullptr, true);
}

void TOrder::Update(TArvDbs& dbs, QStringList* warnings, bool mayReopen)
{
    // Comparing such an order's empty basket with the stored items would look as if all of them
    // had been removed.
    if (IsStored() && !m_stored)
        throw std::logic_error("An order that was made of its row alone would lose its items");
    Basket.Number(GetId());
    bool hasNews = false;  // that this object doesn't have yet
    Write(dbs, [&] {
        // Looks for the key under which the row was stored, as the one in the fields may have been
        // changed.
        const std::optional<TStoredOrder> stored = ReadStoredOrder(dbs, GetStoredKey().at(0).value);
        if (!stored || !m_stored)
            throw NqException(TranslateText("!!Datensatz wurde in der Zwischenzeit gelöscht."));
        // An earlier attempt was saved after all, though its commit reported an error. Without
        // this, its changes would be taken for somebody else's.
        if (m_unanswered && IsUnchanged(*m_unanswered, *stored))
            m_stored = m_unanswered;
        TStoredOrder changed = AsStored();
        // Three states meet here: this object, what it was loaded with, and what is stored now.
        // The merged row goes into this object at once, to be written from there. The rest waits
        // in "changed" until the commit has succeeded.
        if (std::optional<TStoredOrder> merged = MergeOrders(changed, *m_stored, *stored)) {
            hasNews = true;
            changed = std::move(*merged);
            for (int i = 0; i < changed.row.FieldCount(); ++i)
                SetValueSilently(changed.row.GetField(i).Name(), changed.row.GetField(i).value);
        }
        const bool hasClosedOrder = !stored->row.GetValue(ORDERTAB::O_OFTIME).isEmpty();
        if (IsClosing(changed, *stored) && !hasClosedOrder) {  // which keeps its addresses
            // The addresses read here are only in "changed", so this object has to take them over
            // after saving.
            hasNews = true;
            for (TArvBestAdress& address : changed.addresses)
                address = ReadPresentAddress(dbs, changed.row, address);
        }
        // These checks come after merging, since they must see exactly what is going to be
        // written.
        if (!mayReopen)
            RefuseClosedChanges(changed, *stored);
        RefuseDeletedParties(dbs, changed.row, stored->row);
        MarkSaved(UpdateStoredRow(dbs, ChangedBlobs(changed, *stored), warnings));
        WriteItems(dbs, GetId(), changed.items, stored->items);
    });
    if (!hasNews)
        return;
    // Write has just replaced m_stored by what was read back, so it includes the changes from
    // elsewhere.
    TakeRest(*m_stored);
    Basket.Clear();
    Basket.AddStored(dbs, m_stored->items);
}

void TOrder::KeyChangedHook(TArvDbs& dbs) { CarryKeyInto(dbs, ORDERITEM, {ORDERITEM::OI_OID}); }

// The highest number on a paper whose quote or order has been deleted: its customer still has that. Read and
// written as a row, since ReadKeyValue asks for the version of the catalogue's data.
static const QString lastDeleted = "LastDeletedOrder";

static qint64 ReadLastDeleted(TArvDbs& dbs)
{
    // A missing table or row gives 0, below every number that was given out.
    const auto row = dbs.TableExists(KEYVALUE) ? dbs.ReadRecord(KEYVALUE, {{KEYVALUE::KV_KEY, lastDeleted}})
                                               : std::nullopt;
    return row ? row->GetValue(KEYVALUE::KV_VALUE).toLongLong() : 0;
}

void TOrder::BeforeDeleteHook(TArvDbs& dbs)
{
    const QString number = GetFieldText(ORDERTAB::O_DISPID);
    // An open quote may give its number back, as it was on no final paper. The remembered number
    // only rises: after 120, deleting 115 changes nothing.
    if ((IsQuoteFinal() || IsOrderFinal()) && dbs.TableExists(KEYVALUE) &&
        number.toLongLong() > ReadLastDeleted(dbs)) {
        TArvRecord row;
        row.SetValue(KEYVALUE::KV_KEY, lastDeleted);
        row.SetValue(KEYVALUE::KV_VALUE, number);
        // Deleting first lets the insertion work whether or not there was a row before.
        dbs.DeleteRecords(KEYVALUE, {{KEYVALUE::KV_KEY, lastDeleted}});
        dbs.InsertRecord(KEYVALUE, row);
    }
    dbs.DeleteRecords(ORDERITEM, AsKeyOf({ORDERITEM::OI_OID}, GetStoredKey()));
}

static void InsertWithNextNumber(TArvDbs& dbs, TOrder& order)
{
    // Finding the number and inserting the row belong together. Otherwise, somebody else could
    // take the same number in between.
    TArvTransaction transaction(dbs, {ORDERTAB});
    order.SetId(NewGuidHex());
    order.SetFieldText(ORDERTAB::O_DISPID, NextOrderDisplayNumber(dbs));
    order.SetFieldText(ORDERTAB::O_CUSER, GetCurrentUserName());
    order.InsertIntoDataBase(dbs);
    transaction.Commit();
}

QString TOrder::CreateCopy(TArvDbs& dbs) const
{
    TOrder copy;
    copy.CopyFrom(*this);
    copy.SetFieldText(ORDERTAB::O_BASEID, GetId());
    copy.SetFieldText(ORDERTAB::O_SAVEPAGE, "0");
    // Without these times, the copy is an open quote that has yet to be made.
    for (const QString& field :
         {ORDERTAB::O_CTIME, ORDERTAB::O_QFUSER, ORDERTAB::O_QFTIME, ORDERTAB::O_OFUSER, ORDERTAB::O_OFTIME})
        copy.SetFieldText(field, {});
    for (const QString& detail :
         {order_details::Validity, order_details::OrderNumber, order_details::TaxRounding})
        copy.SetDetail(detail, {});
    // The copy continues the quote, so it gets the quote's head and not the order's. This must
    // happen before RemoveHeadOfQuote, which deletes the source.
    copy.RestoreHeadOfQuote();
    // The group was renamed after the quote was closed, see RenameDiscountGroups. The copy has the
    // new name right away.
    if (const QString group = copy.GetDetail(order_details::NewDiscountGroup); !group.isEmpty())
        copy.SetDetail(order_details::DiscountGroup, group);
    copy.SetDetail(order_details::NewDiscountGroup, {});
    RemoveHeadOfQuote(copy.Details);
    // The copy has no time of its own quote, so IsStruck would ignore the flags set below without
    // this mark.
    copy.SetDetail(order_details::KeepsStruckItems, BoolToText(true));
    for (int i = 0; i < copy.Basket.Count(); ++i) {
        TBasketItem& item = copy.Basket.GetItem(i);
        // Without a quote, what was typed is in the order.
        if (!WasQuoted() && item.OrderCalc.IsIncluded() && item.OrderCalc.HasQuantity()) {
            item.QuoteCalc.SetEnteredQuantity(item.OrderCalc.GetEnteredQuantity());
            copy.CalculateItem(item, TOrderMode::Quote);
        }
        // Everything is open again except what stays out. That is asked of the original, because
        // the copy has already lost the times that decide it.
        item.QuoteCalc.SetUndecided();
        if (StaysOutOfCopies(Basket.GetItem(i)))
            item.QuoteCalc.SetIncluded(false);
        // Comes after the order's quantity has been used above.
        item.OrderCalc.Clear();
    }
    InsertWithNextNumber(dbs, copy);
    return copy.GetId();
}

QString CreateBasket(TArvDbs& dbs)
{
    TOrder order;
    order.InitEmpty(dbs);
    InsertWithNextNumber(dbs, order);
    return order.GetId();
}

QString NextOrderDisplayNumber(TArvDbs& dbs)
{
    TSqlSelect numbers;
    numbers.mainTable = ORDERTAB;
    numbers.selectList.AddField(ORDERTAB, ORDERTAB::O_DISPID);
    // Starts with the highest number on a deleted paper, so that none is given out twice. Texts
    // are compared as numbers: 000041 leads to 000042. Numbers with more than six digits aren't
    // cut.
    qint64 highest = ReadLastDeleted(dbs);
    for (TArvDbsQuery query = dbs.OpenSelect(numbers); !query.Eof(); query.Next())
        highest = std::max(highest, query.ReadQueryFieldByIndex(0).toLongLong());
    return QString::number(highest + 1).rightJustified(6, u'0');
}

bool TOrder::ExportRow(TArvDbs& dbs, TFileExporter& exporter) const
{
    TOrderUser customer;
    customer.LoadById(dbs, GetFieldText(ORDERTAB::O_UID));
    const auto addAddress = [&](const QString& id) {
        // An address that isn't found still gives nine empty values, or the columns after it would
        // shift.
        const TAddress* address = customer.Addresses.FindById(id);
        for (const QString& field :
             {ADDRESS::A_NAME, ADDRESS::A_CONTACT, ADDRESS::A_STREET, ADDRESS::A_ZIPCODE, ADDRESS::A_CITY,
              ADDRESS::A_COUNTRY, ADDRESS::A_FAX, ADDRESS::A_PHONE, ADDRESS::A_EMAIL})
            exporter.AddValue(address ? address->GetFieldText(field) : QString());
    };

    // The order of these calls is that of the columns, 35 in a line. A value that is missing has
    // to be added as an empty one.
    exporter.AddValue(GetFieldText(ORDERTAB::O_DISPID));
    exporter.AddValue(GetFieldText(ORDERTAB::O_QFTIME));
    for (const QString& field : {USERTAB::U_CUSTNO, USERTAB::U_COMPANY, USERTAB::U_NAME})
        exporter.AddValue(customer.GetFieldText(field));
    addAddress(GetFieldText(ORDERTAB::O_BILLID));
    addAddress(GetFieldText(ORDERTAB::O_DELIVID));
    for (const QString& detail :
         {order_details::DeliveryTerm, order_details::NamedPlace, order_details::TransportType,
          order_details::Validity, order_details::AdditionalComments})
        exporter.AddValue(GetDetail(detail));
    exporter.AddValue(GetFieldText(ORDERTAB::O_CUSER));
    exporter.AddValue("GBP");
    for (int i = 0; i < 5; ++i)
        exporter.AddValue({});
    exporter.WriteLine();
    return true;
}
