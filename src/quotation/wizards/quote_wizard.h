// TFormQuote: makes a quote of a basket: for whom, on which terms, and at which prices.
#pragma once

#include "quotation/wizards/order_form.h"

class QCheckBox;
class QComboBox;
class QDateTimeEdit;
class QLineEdit;
class QPushButton;
class TFormAdditionalCharges;
class TFormAddressSelect;
class TFormEditOrderItemQuantity;
class TFormSelectAddress;
class TWizardPages;

bool ShowQuoteWizard(TArvForm& owner, TOrder& order);  // as TOrderForm::Edit

// A closed quote can only be looked at.
class TFormQuote : public TOrderForm
{
    Q_OBJECT

public:
    // The order comes in as const; what the user enters goes out through SaveToOrder, into
    // whichever order its caller passes.
    TFormQuote(TArvForm& owner, const TOrder& order);

protected:
    void SaveToOrder(TOrder& order) const override;
    // Qt calls this for close() as well as for the window's own close button; an ignored event
    // keeps the window open.
    void closeEvent(QCloseEvent* event) override;

private:
    QWidget* MakeCommonPage();
    QWidget* MakeDeliveryPage();
    QWidget* MakeBillingPage();
    QWidget* MakeTermsPage();

    void ShowOrder();
    void ShowAddresses();
    void ShowDiscountGroups();
    void ShowTerms();
    void ShowItemsAndCharges();

    void DeliveryUserChanged(const QString& id);
    void DeliveryAddressChanged(const QString& id);
    void SameBillingClicked(bool isSame);
    void ApplyDiscounts(bool isOtherCustomer);
    void CurrencyChanged();

    // None of these pointers has an initial value, so the constructor must set one before a Show
    // function or a handler reads it.
    TWizardPages* m_pages;
    QLineEdit* m_number;
    QLineEdit* m_creator;
    QDateTimeEdit* m_created;
    QLineEdit* m_comment;
    QComboBox* m_currency;
    // The dealer has a TFormAddressSelect, delivery and billing a TFormSelectAddress: two types
    // whose names differ just in the order of words.
    TFormAddressSelect* m_dealer;
    TFormSelectAddress* m_delivery;
    QComboBox* m_discountGroup;
    TFormSelectAddress* m_billing;
    QCheckBox* m_sameBilling;
    QComboBox* m_deliveryTerm;
    QLineEdit* m_namedPlace;
    QLineEdit* m_paymentTerm;
    QComboBox* m_transport;
    QDateTimeEdit* m_validity;
    QLineEdit* m_remarks;
    TFormEditOrderItemQuantity* m_items;
    TFormAdditionalCharges* m_charges;
    QPushButton* m_save;
};
