// TFormOrderItems: the items of the basket that the quotation page shows.
#pragma once

#include "frame/pages.h"
#include "orders/order_texts.h"
#include "quotation/records/order.h"

class QPushButton;
class TEmptyNotice;
class TNqStringGrid;

// The page changes a copy of the basket, and stores that before it shows it: after an error, basket and page
// are as they were. While a dialog is open, another viewer may change the basket.
class TFormOrderItems : public TArvForm
{
    Q_OBJECT

public:
    TFormOrderItems(TArvForm& owner, const TPageHost& host);

    const TOrder& CurrentOrder() const { return m_order; }
    void ShowOrder(const TOrder* order);  // none empties the page
    void LoadOrder(const QString& id);
    void Clear() { ShowOrder(nullptr); }

    // Parts that are in the basket already get a higher quantity. False when nothing was added: the basket is
    // locked, the user has cancelled, or was told why. Several are stored together, and none of them asks.
    bool AddCatalogueItem(const TBasketAddition& part);
    bool AddCatalogueItems(const QList<TBasketAddition>& parts);

    void RefreshTexts() override;

private:
    using TChange = std::function<void(TOrder& order)>;

    void BuildColumns();
    void ShowItems();
    void UpdateButtons();
    bool HasEditableItem() const;

    TOrderLine LineOf(const TBasketItem& item) const;
    // The items keep what the catalogue said when they came in, or when their quote was saved last.
    QList<TOrderLine> LinesOfToday(const TBasket& basket) const;
    // Those that quotes are calculated from, whatever price list the catalogue shows
    void TakePricesOfQuotes(QList<TOrderLine>& lines) const;
    QList<TOrderLine> MakeLines(const QList<TBasketAddition>& parts) const;
    TOrderLine AskedLineOf(const TBasketItem& item) const;  // its quantity isn't up to whole packages
    void PutIntoBasket(TOrder& order, const TLineChange& change) const;
    void StoreOrder(TOrder& changed, const TChange& change);
    bool TryToSave(const TChange& change);  // tells the user why not
    bool AskAndSave(const QString& caption, const TLineChange& change);
    void TellOtherQuantityOfOrder(const TOrderLine& before) const;

    void EditItem();
    void DeleteItem();

    const TPageHost& m_host;
    TOrder m_order;
    TStuecklistenFelder m_fields;       // the columns behind "Q" and "O"
    TStuecklistenFelder m_extraFields;  // stored too, for quotes and orders
    std::vector<TOrderColumn> m_columns;

    TNqStringGrid* m_grid;
    TEmptyNotice* m_emptyNotice;
    QPushButton* m_edit;
    QPushButton* m_delete;
};
