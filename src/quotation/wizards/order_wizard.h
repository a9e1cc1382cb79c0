// TFormOrder: makes an order to the supplier of a basket.
#pragma once

#include "quotation/wizards/order_form.h"

class QCheckBox;
class QDateTimeEdit;
class QFormLayout;
class QLineEdit;
class QPushButton;
class TFormAddressSelect;
class TFormEditOrderItemQuantity;
class TFormSelectAddress;
class TWizardPages;
struct TOrderedParts;

bool ShowOrderWizard(TArvForm& owner, TOrder& order);  // as TOrderForm::Edit

// A closed order can only be looked at.
class TFormOrder : public TOrderForm
{
    Q_OBJECT

public:
    TFormOrder(TArvForm& owner, const TOrder& order);

    bool AskAboutOrderedParts();  // of a copied basket, whose rest may be wanted; false when the user cancels

protected:
    void SaveToOrder(TOrder& order) const override;
    void closeEvent(QCloseEvent* event) override;

private:
    enum TPage
    {
        CommonPage,
        DeliveryPage,  // only where the supplier ships to the customer himself
        SupplierPage,
        ItemsPage
    };

    void IncludeRest(const TOrderedParts& parts);
    QWidget* MakeCommonPage();
    void Step(int direction);

    void ShowOrder();
    void ShowDelivery();
    void ShowSupplier();
    void OfferStoredSuppliers();
    void ProposeOnlySupplier();
    void TakeGroupOfCustomer();

    TWizardPages* m_pages;
    QFormLayout* m_commonRows = nullptr;
    QLineEdit* m_number;
    QLineEdit* m_creator;
    QLineEdit* m_orderNumber;
    QDateTimeEdit* m_closed;
    QLineEdit* m_comment;
    TFormAddressSelect* m_dealer;
    QCheckBox* m_isDirect;
    TFormSelectAddress* m_delivery;
    TFormSelectAddress* m_supplier;
    TFormEditOrderItemQuantity* m_items;
    QPushButton* m_save;

    QString m_storedGroup;      // of discounts, when the window was opened
    QString m_groupOfCustomer;  // whom the order had then
};
