// TOrderForm: the base of the windows that edit a copy of one quote or order.
#pragma once

#include "frame/arv_form.h"
#include "quotation/pricing/order_pricing.h"

class TFormAddressSelect;
class TFormSelectAddress;

// Without a base currency no part has a price. The user is told so, and the result is false.
bool EnsureBaseCurrency(TArvForm& owner, const TOrder& order, TOrderMode mode);

class TOrderForm : public TArvForm
{
    Q_OBJECT

public:
    const TOrder& CurrentOrder() const { return m_order; }
    // Runs the form as a dialog. True when it was saved; the order is then as it is stored.
    bool Edit(TOrder& order);

protected:
    explicit TOrderForm(TArvForm& owner);

    // Chooses the dealer of the order, or, if wanted, the first dealer for an order that has none yet.
    void ShowDealer(TFormAddressSelect& dealer, bool proposesFirst) const;
    static void SaveDealer(const TFormAddressSelect& dealer, TOrder& order);
    void ShowClosedAddress(TFormSelectAddress& page, TAddressKind kind) const;  // as the document prints it

    void ReadDiscountGroups();  // of quotes
    QString DiscountGroupOf(const TArvRecord* customer) const;
    // A customer brings his group, and takes it with him. One that the dealer has chosen stays until a
    // customer comes who has his own.
    QString GroupForCustomer(const QString& group, const QString& ofPrevious,
                             const TArvRecord* customer) const;

    // Reprices the order with the discounts of this group. The user is asked when he has typed others; for
    // another customer, also about typed prices.
    void ChangeDiscountGroup(const QString& group, const QList<TOrderMode>& modes,
                             bool isOtherCustomer = false);
    void AskAboutTypedAgain() { m_keepsTyped = false; }  // when the user has typed another one

    // Puts what the user has entered into the order.
    virtual void SaveToOrder(TOrder&) const {}
    // After an error, which the user is told, the window goes on with what it shows.
    bool Save(TOrderMode mode);

    bool HasUnstoredInput() const override;

    const TOrderPricing m_pricing;
    QStringList m_discountGroups;
    TOrder m_order;

private:
    std::unique_ptr<TOrder> EnteredOrder() const;
    void ResetTypedPrices(TOrder& order, TOrderMode mode) const;
    bool KeepsTyped(bool isOtherCustomer);
    void TellOthersChanges(const TOrder& entered, const TOrder& saved, TOrderMode mode) const;

    std::unique_ptr<const TOrder> m_enteredAtFirst;  // none while it is a page of another form
    bool m_isSaved = false;
    bool m_keepsTyped = false;  // the user has said so
};
