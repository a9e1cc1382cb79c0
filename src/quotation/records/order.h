// TOrder: a basket with all that belongs to it. It becomes a quote, and then an order.
#pragma once

#include "orders/addresses.h"
#include "quotation/records/additional_charges.h"
#include "quotation/records/basket.h"

struct TStoredOrder;

namespace order_details {  // the keys of TOrder::Details

inline const QString DeliveryTerm = "DeliveryTerm";          // a code of the selection list
inline const QString DeliveryTermText = "DeliveryTermText";  // what it meant when the quote was saved
inline const QString NamedPlace = "NamedPlace";
inline const QString PaymentTerm = "PaymentTerm";
inline const QString TransportType = "TransportType";
inline const QString Validity = "Validity";  // yyyymmdd, with a time behind it
inline const QString AdditionalComments = "AdditionalComments";
inline const QString DiscountGroup = "DiscountGroup";
inline const QString NewDiscountGroup = "NewDiscountGroup";  // its name since a quote was closed
inline const QString OrderNumber = "OrderNumber";
inline const QString TaxRounding = "TaxRounding";  // see TOrder::TaxOfItems
// A copy of a quote or order: its items that aren't included were struck out there. In other baskets, nobody
// has decided about them before there is a quote.
inline const QString KeepsStruckItems = "KeepsStruckItems";
inline const QString OfQuote = "Quote.";  // begins the keys of TOrder::KeepHeadOfQuote

}  // namespace order_details

void RemoveHeadOfQuote(TMapStrToStr& details);  // see TOrder::KeepHeadOfQuote

// What state it is in follows from its fields:
//     open basket    O_CTIME is empty
//     quote          the quote wizard has set O_CTIME
//     closed quote   printing or exporting it has set O_QFTIME
//     order          the order wizard has set O_OFUSER; the quote may still be open
//     closed order   printing or exporting it has set O_OFTIME
//
// InsertIntoDataBase, UpdateInDataBase and Save write the row, the items and the rest in one transaction;
// after an error, database and object are as they were. Two viewers may work on one basket: what the other
// one has stored since this was loaded is taken over, and an NqException tells when both have changed the
// same. So does one when something closed would change. Behind a TUnansweredCommit, the next save finds out
// whether the last one was stored.
class TOrder : public TArvOrderBaseDatenSatz
{
public:
    TOrder() : TArvOrderBaseDatenSatz(ORDERTAB) {}

    TMapStrToStr Details;
    TBasket Basket;
    TAdditionalCharges Charges;
    TArvBestAdress RecipientAddress = {TAddressKind::Recipient};
    TArvBestAdress SenderAddress = {TAddressKind::Sender};
    TArvBestAdress BillAddress = {TAddressKind::Invoice};
    TArvBestAdress DeliveryAddress = {TAddressKind::Delivery};
    TOrderMode DocumentKind = TOrderMode::Quote;  // what is printed or exported; not stored

    const TArvBestAdress& AddressOf(TAddressKind kind) const;
    QString GetId() const { return GetFieldText(ORDERTAB::O_ID); }
    void SetId(const QString& id);  // also that of its items
    QString GetDetail(const QString& key) const { return Details.GetValueDefault(key, {}); }
    void SetDetail(const QString& key, const QString& value);  // an empty value removes the key

    bool IsQuoteFinal() const { return !GetFieldText(ORDERTAB::O_QFTIME).isEmpty(); }
    bool IsOrderFinal() const { return !GetFieldText(ORDERTAB::O_OFTIME).isEmpty(); }
    // No items come or go. The other document can still be edited when only one of them is closed.
    bool IsBasketLocked() const { return IsQuoteFinal() || IsOrderFinal(); }
    // Whether this column of an item may change in the quote or order wizard, as far as closing is concerned.
    bool CanEditField(TOrderMode mode, const QString& key) const;
    bool WasOrdered() const { return !GetFieldText(ORDERTAB::O_OFUSER).isEmpty(); }  // by the order wizard
    bool WasQuoted() const;  // by the quote wizard, or closed; an order that was made first has no quote
    // The caller saves it then. Items that the user took out of the order stay out.
    void MakeQuoteFinal();
    void MakeOrderFinal();
    // For an order that was copied before it was closed: it is stored as it was then.
    void TakeBackClosing(TArvDbs& dbs, const TOrder& closed);

    // New items are those that the user hasn't seen in the quote or order yet. They belong to it, and need a
    // price there. An order takes their quantities from the quote.
    bool WasPriced(TOrderMode mode) const;    // not while there is no base currency
    bool NeedsPrices(TOrderMode mode) const;  // for new items, or for all
    void IncludeNewItems(TOrderMode mode);
    // A copy has the prices of its original until it is a quote itself. This makes it one with these prices.
    // Other baskets stay as they are.
    void TakeCopiedPrices();
    bool IsPartOf(TOrderMode mode, const TBasketItem& item) const;  // included, or will be when it is closed
    // After a change in the quote: the order follows, unless its quantity is another one on purpose.
    void CarryQuantityIntoOrder(TBasketItem& item, double oldQuantity) const;
    // Before an edited quote is saved: what has left it isn't ordered either. The order decides about these
    // items again, so that they come back with the quote.
    void CarryRemovalsIntoOrder();

    // An order has a comment of its own, which the customer doesn't read. That of a closed quote may get
    // other addresses, too, and the quote keeps its own. The first is called before such a change, the second
    // on a copy that shows the quote.
    void KeepHeadOfQuote();
    void RestoreHeadOfQuote();
    // A quote may also be edited after its order was made. What was typed for the quote then moves to where
    // that keeps it, and the order gets its own back: the comment, and once it is closed, the whole head.
    void MoveHeadToQuote();

    double GetFactor() const;     // from the base currency to that of the amounts; 1 when none is stored
    QString GetCurrency() const;  // of all amounts, in quote and order
    QString GetCountry() const;   // of that currency
    TCalculationRules GetCalculationRules(TOrderMode mode) const;
    void CalculateItem(TBasketItem& item, TOrderMode mode, const QString& changedField = {}) const;
    void CalculateItems(TOrderMode mode);

    // Additional charges belong to the quote only.
    double NetSum(TOrderMode mode) const;
    double TaxSum(TOrderMode mode) const;
    // The tax of one rate is rounded once, for items and charges together. Documents also show both parts:
    // that of the charges is rounded for itself, and the items have the rest. Quotes that were closed when
    // both were rounded apart keep their totals.
    double TaxOfItems(TOrderMode mode) const;
    double Total(TOrderMode mode) const;

    void LoadById(TArvDbs& dbs, const QString& id) { Load(dbs, {id}); }
    void CopyFrom(const TOrder& order) { AssignFrom(order); }
    void TakeUnanswered(const TOrder& copy) { m_unanswered = copy.m_unanswered; }  // a save of the copy
    bool HasContentOf(const TOrder& order) const;  // saving either would store the same
    QString CreateCopy(TArvDbs& dbs) const;        // an open basket, as it stands here; gives its O_ID

    void Clear() override;
    void AssignFrom(const TArvDatenSatz& other) override;
    void Load(TArvDbs& dbs, const QStringList& keyValues) override;
    void InsertIntoDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    void UpdateInDataBase(TArvDbs& dbs, QStringList* warnings = nullptr) override;
    bool ExportRow(TArvDbs& dbs, TFileExporter& exporter) const override;

protected:
    void KeyChangedHook(TArvDbs& dbs) override;
    void BeforeDeleteHook(TArvDbs& dbs) override;

private:
    bool WasMade(TOrderMode mode) const;
    bool IsStruck(const TBasketItem& item) const;
    bool StaysOutOfCopies(const TBasketItem& item) const;  // the quote decides, where there is one
    bool IsRefused(TOrderMode mode, const TBasketItem& item) const;
    void StoreHeadOfQuote();
    void MoveCommentToQuote();
    static void TakeQuantitiesOfQuote(TBasketItem& item);
    TStoredOrder AsStored() const;
    void TakeRest(const TStoredOrder& order);  // all but row and items
    void Write(TArvDbs& dbs, const std::function<void()>& write);
    void Update(TArvDbs& dbs, QStringList* warnings, bool mayReopen);

    std::shared_ptr<const TStoredOrder> m_stored;      // as it was loaded or saved; none for a new one
    std::shared_ptr<const TStoredOrder> m_unanswered;  // as it is stored if the last save has worked
};

QString NextOrderDisplayNumber(TArvDbs& dbs);  // "000001" for the first
QString CreateBasket(TArvDbs& dbs);            // stores a new, empty one and gives its O_ID
