/*
 * Leads the user through six pages to a quote and stores it when the window closes with the save
 * button. The constructor copies the order, brings back the head of the quote, reprices an open
 * one and fills the pages through ShowOrder. The delivery page leads: its customer is passed on to
 * the billing page and can change the discount group, which reprices the basket. The item page
 * works on an order of its own, so a change of group or currency first fetches its basket, then
 * reprices m_order and loads the page again. SaveToOrder collects the input and finally moves the
 * head to the quote.
 */
#include "quotation/wizards/quote_wizard.h"

#include "configuration/config.h"
#include "foundation/text/dates.h"
#include "foundation/text/translation.h"
#include "interface/edits/date_edit.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "quotation/addresses/select_address.h"
#include "quotation/page_building.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/discount_groups.h"
#include "quotation/settings/charges_page.h"
#include "quotation/wizards/item_page.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QFormLayout>
#include <QLineEdit>
#include <QStackedWidget>

bool ShowQuoteWizard(TArvForm& owner, TOrder& order)
{
    // The window is built only when there is a base currency, as its constructor already reprices.
    return EnsureBaseCurrency(owner, order, TOrderMode::Quote) && TFormQuote(owner, order).Edit(order);
}

// Selects the text, adding it first if the box lacks it, so that a stored value stays visible when
// the list no longer has it. An empty text leaves the selection alone. Upper and lower case count:
// "Bahn" does not find "bahn" and gets its own entry.
static void SelectOrAdd(QComboBox& box, const QString& text)
{
    if (text.isEmpty())
        return;
    if (box.findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive) < 0)
        box.addItem(text);
    box.setCurrentIndex(box.findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive));
}

static void TellMissingGroup(const QString& group)
{
    // The name is put in after translating, so the text to be looked up is the same for every
    // group.
    ShowInfoMessage(
        TranslateText("!!Die Rabattgruppe „%s“ gibt es nicht mehr. Das Angebot ist jetzt ohne Rabattgruppe.")
            .replace("%s", group));
}

// Unlike in the order window, the handlers are connected while the pages are being made, before
// ShowOrder fills them. They therefore also run during the filling and have to cope with pages
// that are only partly filled.
TFormQuote::TFormQuote(TArvForm& owner, const TOrder& order)
    : TOrderForm(owner),
      m_pages(new TWizardPages(*this)),
      m_items(new TFormEditOrderItemQuantity(*this, TOrderMode::Quote)),
      m_charges(new TFormAdditionalCharges(*this)),
      m_save(MakeButton("btnSave", "!!Speichern", this, [this] { SetModalResult(ModalOk); }))
{
    SetCaption("!!Angebot erstellen");
    m_order.CopyFrom(order);
    // Undoes the MoveHeadToQuote of the last saving, and must run before ShowOrder reads the
    // fields of the head.
    m_order.RestoreHeadOfQuote();
    // SaveToOrder stores the position of the current page. With another order of pages, stored
    // quotes would open on the wrong one.
    m_pages->AddPage("tshCommon", "!!Allgemeine Einstellungen", MakeCommonPage());
    m_pages->AddPage("tshDeliveryAddress", "!!Lieferadresse", MakeDeliveryPage());
    m_pages->AddPage("tshBillingAddress", "!!Rechnungsadresse", MakeBillingPage());
    m_pages->AddPage("tshTermsAndComments", "!!Lieferbedingungen &&  Hinweise", MakeTermsPage());
    m_pages->AddPage("tshAmount", "!!Angebotsmengen", m_items);
    m_pages->AddPage("tshAdditionalCharges", "!!Zusatzkosten", m_charges);
    m_pages->SetLastStep(*m_save);
    connect(m_pages, &TWizardPages::BackClicked, this,
            [this] { m_pages->ShowPage(m_pages->CurrentPage() - 1); });
    connect(m_pages, &TWizardPages::NextClicked, this,
            [this] { m_pages->ShowPage(m_pages->CurrentPage() + 1); });
    connect(m_items, &TFormEditOrderItemQuantity::PriceTyped, this, &TFormQuote::AskAboutTypedAgain);
    connect(m_items, &TFormEditOrderItemQuantity::NoticeShown, m_pages, &TWizardPages::HoldStep);
    resize(Scaled(960), Scaled(540));

    const bool isOpen = !m_order.IsQuoteFinal();
    // A closed quote keeps its items and prices; an open one is repriced before its pages are
    // filled.
    if (isOpen) {
        m_order.IncludeNewItems(TOrderMode::Quote);
        m_pricing.Reprice(m_order, TOrderMode::Quote);
    }
    ShowOrder();
    m_save->setVisible(isOpen);
    if (!isOpen)
        DisableControlsExcept(m_pages->Pages(), {m_items});
    // An open quote continues on the page where it was saved. A missing number gives 0, and one
    // beyond the last page is limited: with six pages, 9 becomes 5. A closed quote starts on the
    // first page.
    m_pages->ShowPage(
        isOpen ? std::clamp(m_order.GetFieldText(ORDERTAB::O_SAVEPAGE).toInt(), 0, m_pages->Count() - 1) : 0);
}

QWidget* TFormQuote::MakeCommonPage()
{
    m_number = Named("edtDispID", new QLineEdit);
    m_creator = Named("edtCreateUser", new QLineEdit);
    m_created = MakeShownTime("edtCreateDateTime");
    m_comment = Named("edtComment", new QLineEdit);
    m_currency = Named("cbxQuoteCurrency", new QComboBox);
    m_dealer = new TFormAddressSelect(*this, TAddressChoice::Existing, TUserType::Dealer);
    m_number->setEnabled(false);
    // The signal activated comes only from a choice by the user. Filling the box in ShowOrder
    // therefore converts nothing.
    connect(m_currency, &QComboBox::activated, this, &TFormQuote::CurrencyChanged);

    auto* page = new QWidget;
    auto* rows = MakeTightLayout<QFormLayout>(page, Scaled(8));
    rows->addRow("!!ID:", m_number);
    rows->addRow("!!erzeugt von:", m_creator);
    rows->addRow("!!Erstellungsdatum:", m_created);
    rows->addRow("!!Bemerkung:", m_comment);
    rows->addRow("!!Währung:", m_currency);
    rows->addRow(MakeSectionCaption("!!Händlerdaten"));
    rows->addRow(m_dealer);
    return page;
}

// The handlers connected here use the billing page, which is made after this one. That works
// because no customer is selected before ShowOrder.
QWidget* TFormQuote::MakeDeliveryPage()
{
    m_delivery = new TFormSelectAddress(*this, TAddressChoice::WithNew, TUserType::Customer);
    m_discountGroup = Named("cbxRabattGroup", new QComboBox);
    connect(m_delivery, &TFormSelectAddress::OnUserChanged, this, &TFormQuote::DeliveryUserChanged);
    connect(m_delivery, &TFormSelectAddress::OnAddressChanged, this, &TFormQuote::DeliveryAddressChanged);
    // As activated is not sent for setCurrentIndex, DeliveryUserChanged can set the group and then
    // call ApplyDiscounts itself without repricing twice.
    connect(m_discountGroup, &QComboBox::activated, this, [this] { ApplyDiscounts(false); });

    auto* discount = MakeTightLayout<QFormLayout>(nullptr, Scaled(8));
    discount->addRow("!!Rabatt-Gruppe:", m_discountGroup);
    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(16));
    layout->addWidget(m_delivery, 1);
    layout->addLayout(discount);
    return page;
}

// Only the address is chosen here; the customer comes from the delivery page through
// DeliveryUserChanged.
QWidget* TFormQuote::MakeBillingPage()
{
    m_billing = new TFormSelectAddress(*this, TAddressChoice::AddressOnly, TUserType::Customer);
    m_sameBilling = Named("cbxSameBilling", new QCheckBox("!!gleiche Adresse verwenden"));
    // The signal toggled is also sent when the code changes the tick, so ShowAddresses locks the
    // billing page just as a click does.
    connect(m_sameBilling, &QCheckBox::toggled, this, &TFormQuote::SameBillingClicked);

    auto* page = new QWidget;
    auto* layout = MakeTightLayout<QVBoxLayout>(page, Scaled(16));
    layout->addWidget(m_sameBilling);
    layout->addWidget(m_billing, 1);
    return page;
}

QWidget* TFormQuote::MakeTermsPage()
{
    const QString language = GetConfig().GetViewerLanguage();
    m_deliveryTerm = Named("cbxDelivery", new QComboBox);
    m_namedPlace = Named("edtNamedPlace", new QLineEdit);
    m_paymentTerm = Named("edtPaymentTerms", new QLineEdit);
    m_transport = Named("cbxTransportType", new QComboBox);
    m_validity = Named("edtValidity", new TNqDateEdit);
    m_remarks = Named("edtAdditionalComment", new QLineEdit);
    m_pricing.LookupFields.FillCombo(*m_deliveryTerm, order_details::DeliveryTerm, language);
    m_pricing.LookupFields.FillCombo(*m_transport, order_details::TransportType, language);
    // The user may type a transport type that is not in the list. The selection is removed so that
    // a new quote does not start with the first entry.
    m_transport->setEditable(true);
    m_transport->setCurrentIndex(-1);

    auto* page = new QWidget;
    auto* rows = MakeTightLayout<QFormLayout>(page, Scaled(8));
    rows->addRow("!!Lieferbedingungen:", m_deliveryTerm);
    rows->addRow("!!Bestimmungsort", m_namedPlace);
    rows->addRow("!!Zahlungsbedingungen:", m_paymentTerm);
    rows->addRow("!!Versandart:", m_transport);
    rows->addRow("!!Angebot gültig bis:", m_validity);
    rows->addRow("!!Zusatzvereinbarungen:", m_remarks);
    return page;
}

void TFormQuote::ShowOrder()
{
    const QDateTime created = m_order.GetTime(ORDERTAB::O_CTIME);
    m_number->setText(m_order.GetFieldText(ORDERTAB::O_DISPID));
    // A quote without a creation time is new: it shows the current time, and the first dealer is
    // proposed below.
    m_created->setDateTime(created.isValid() ? created : QDateTime::currentDateTime());
    m_comment->setText(m_order.GetFieldText(ORDERTAB::O_COMMENT));
    m_creator->setText(m_order.GetFieldText(ORDERTAB::O_CUSER));
    ShowDealer(*m_dealer, !created.isValid());
    ShowAddresses();
    ShowDiscountGroups();  // behind the customer, whose own group would replace the stored one
    m_currency->setEnabled(!m_order.IsOrderFinal());  // it has the same
    FillCurrencyCombo(*m_currency, m_pricing.DealerCountries, m_order.GetCurrency(), m_order.GetCountry());
    ShowTerms();
    ShowItemsAndCharges();
    // The charges are set here and not in ShowItemsAndCharges, because that also runs after a
    // change of currency and would put the stored charges over those entered since.
    m_charges->SetCharges(m_order.Charges);
}

void TFormQuote::ShowAddresses()
{
    if (m_order.IsQuoteFinal()) {
        ShowClosedAddress(*m_billing, TAddressKind::Invoice);
        ShowClosedAddress(*m_delivery, TAddressKind::Delivery);
        return;
    }
    const QString billing = m_order.GetFieldText(ORDERTAB::O_BILLID);
    const QString delivery = m_order.GetFieldText(ORDERTAB::O_DELIVID);
    const QString customer = m_order.GetFieldText(ORDERTAB::O_UID);
    m_delivery->SelectUser(customer);
    m_billing->SelectUser(customer);
    // Two empty addresses do not count as the same: 7 and 7 set the tick, none and none do not.
    // Changing the tick calls SameBillingClicked, which sets the billing address, so the stored
    // addresses are selected only after it.
    m_sameBilling->setChecked(!billing.isEmpty() && billing == delivery);
    m_billing->SelectAddress(billing);
    m_delivery->SelectAddress(delivery);
}

void TFormQuote::ShowDiscountGroups()
{
    ReadDiscountGroups();
    m_discountGroup->clear();
    // The blank first entry stands for no group.
    m_discountGroup->addItem(QString());
    m_discountGroup->addItems(m_discountGroups);
    const QString group = m_order.GetDetail(order_details::DiscountGroup);
    const bool isBegun = !m_order.GetFieldText(ORDERTAB::O_SAVEPAGE).isEmpty();  // orders have no page
    // A closed quote shows its stored group even if that is gone. An open one keeps a group that
    // still exists. An empty group is kept only if the quote has been saved before, as the user
    // may have wanted none; without a stored page, the group of the customer is taken below.
    if (m_order.IsQuoteFinal() || (m_discountGroup->findText(group) >= 0 && (isBegun || !group.isEmpty()))) {
        SelectOrAdd(*m_discountGroup, group);
        return;
    }
    // The copy of a closed quote has the name that the group had then. The customer knows today's. He may
    // also have come with the order, before there was a quote.
    const QString ofCustomer = DiscountGroupOf(m_delivery->GetAddressSelect().GetSelectedUser());
    // The group is put into the order and the prices are calculated anew, as the constructor has
    // priced with the old one.
    m_order.SetDetail(order_details::DiscountGroup, ofCustomer);
    m_pricing.Reprice(m_order, TOrderMode::Quote);
    SelectOrAdd(*m_discountGroup, ofCustomer);
    // The user is told only when a stored group was lost and the customer brings no other.
    if (ofCustomer.isEmpty() && !group.isEmpty())
        TellMissingGroup(group);
}

void TFormQuote::ShowTerms()
{
    m_deliveryTerm->setCurrentIndex(m_pricing.LookupFields.IndexOfValue(
        order_details::DeliveryTerm, m_order.GetDetail(order_details::DeliveryTerm)));
    // The text of the term is added when the quote is closed or the list no longer has the value,
    // so that the box does not stay empty.
    if (m_order.IsQuoteFinal() || m_deliveryTerm->currentIndex() < 0)  // it may have been deleted since
        SelectOrAdd(*m_deliveryTerm,
                    m_pricing.LookupFields.GetDeliveryTerm(m_order, GetConfig().GetViewerLanguage()));
    m_namedPlace->setText(m_order.GetDetail(order_details::NamedPlace));
    m_paymentTerm->setText(m_order.GetDetail(order_details::PaymentTerm));
    SelectOrAdd(*m_transport, m_order.GetDetail(order_details::TransportType));
    const QDateTime validity = DateTimeFromCompactIso(m_order.GetDetail(order_details::Validity));
    // Without a readable stored date, the quote is proposed as valid for 14 days from now.
    m_validity->setDateTime(validity.isValid() ? validity : QDateTime::currentDateTime().addDays(14));
    m_remarks->setText(m_order.GetDetail(order_details::AdditionalComments));
}

// The charges on the page are converted.
void TFormQuote::ShowItemsAndCharges()
{
    m_items->LoadOrder(m_order);
    m_charges->SetCurrency(m_order.GetCurrency(), m_pricing.GetTax(m_order));
    m_charges->SetConversionFactor(m_pricing.GetFactorOfSettings(m_order));
}

void TFormQuote::DeliveryUserChanged(const QString& id)
{
    // The billing page still has the previous customer at this point. Both values must be read
    // before SelectUser replaces him.
    const QString previousId = m_billing->GetUserId();
    const QString previousGroup = DiscountGroupOf(m_billing->GetAddressSelect().GetSelectedUser());
    m_billing->SelectUser(id);
    const TArvRecord* customer = m_delivery->GetAddressSelect().GetSelectedUser();
    // Goes on for the same customer if his group has changed, since the prices depend on it.
    if (id == previousId && DiscountGroupOf(customer) == previousGroup)
        return;
    const QString shown = m_discountGroup->currentText();
    const QString group = GroupForCustomer(shown, previousGroup, customer);
    if (group != shown)
        m_discountGroup->setCurrentIndex(m_discountGroup->findText(group));
    // Another customer means a change from one to another: from 12 to 15 is one, while the first
    // choice or removing the customer is not. Only then may the user also be asked about typed
    // prices.
    const bool isOther = !previousId.isEmpty() && !id.isEmpty() && id != previousId;
    // Another customer with the same group still needs this call because of the typed prices.
    if (group != shown || isOther)
        ApplyDiscounts(isOther);
    const QString typed = customer ? customer->GetValue(USERTAB::U_DISGROUP).trimmed() : QString();
    // More than one entry means that there are groups besides the blank one. While the window
    // opens the box is still empty, so nothing is told here; ShowDiscountGroups does it then.
    const bool hasGroups = m_discountGroup->count() > 1;  // which it gets last when it opens
    if (hasGroups && !typed.isEmpty() && m_discountGroup->currentText().isEmpty())
        TellMissingGroup(typed);
}

void TFormQuote::DeliveryAddressChanged(const QString& id)
{
    // While the tick is set, the billing address follows the delivery address.
    if (m_sameBilling->isChecked())
        m_billing->SelectAddress(id);
}

void TFormQuote::SameBillingClicked(bool isSame)
{
    m_billing->setEnabled(!isSame);
    // Removing the tick clears the billing address, so the user has to choose one instead of
    // keeping the copied one unnoticed.
    m_billing->SelectAddress(isSame ? m_delivery->GetAddressId() : QString());
}

void TFormQuote::ApplyDiscounts(bool isOtherCustomer)
{
    if (m_order.IsQuoteFinal())
        return;
    // Fetches what was typed on the item page, which LoadOrder below would otherwise overwrite.
    m_order.Basket.Assign(m_items->CurrentOrder().Basket);
    // Only the quote is repriced here, whereas the order window passes both modes.
    ChangeDiscountGroup(m_discountGroup->currentText(), {TOrderMode::Quote}, isOtherCustomer);
    m_items->LoadOrder(m_order);
}

void TFormQuote::CurrencyChanged()
{
    // The position in the box is used as the position in DealerCountries, from which ShowOrder
    // filled it. The two must keep the same order.
    const TCurrencyRec* chosen = m_pricing.DealerCountries.GetItem(m_currency->currentIndex());
    m_order.Basket.Assign(m_items->CurrentOrder().Basket);
    // The marks for typed taxes have to go before the conversion, which otherwise would meet them
    // still set.
    for (int i = 0; i < m_order.Basket.Count(); ++i)
        m_order.Basket.GetItem(i).QuoteCalc.SetUserTax(false);  // another country has another one
    m_pricing.ChangeCurrency(m_order, chosen ? chosen->wkz : QString(), chosen ? chosen->land : QString());
    ShowItemsAndCharges();
}

void TFormQuote::SaveToOrder(TOrder& order) const
{
    // Besides the page to continue on, this marks the quote as begun, by which ShowDiscountGroups
    // recognises that an empty group was chosen.
    order.SetFieldText(ORDERTAB::O_SAVEPAGE, QString::number(m_pages->CurrentPage()));
    order.SetFieldText(ORDERTAB::O_COMMENT, m_comment->text());
    order.SetTime(ORDERTAB::O_CTIME, m_created->dateTime());
    order.SetFieldText(ORDERTAB::O_CUSER, m_creator->text());
    order.SetDetail(order_details::DiscountGroup, m_discountGroup->currentText());
    SaveDealer(*m_dealer, order);
    // The customer can be taken from the billing page because DeliveryUserChanged keeps it at the
    // one of the delivery page.
    order.SetFieldText(ORDERTAB::O_UID, m_billing->GetUserId());
    order.SetFieldText(ORDERTAB::O_DELIVID, m_delivery->GetAddressId());
    order.SetFieldText(ORDERTAB::O_BILLID, m_billing->GetAddressId());
    order.DeliveryAddress = m_delivery->GetBestAdress(TAddressKind::Delivery);
    order.BillAddress = m_billing->GetBestAdress(TAddressKind::Invoice);
    order.Basket.Assign(m_items->CurrentOrder().Basket);
    // Must follow the assignment of the basket, as it works on the items that the user has left in
    // it.
    order.CarryRemovalsIntoOrder();
    order.Charges = m_charges->GetCharges();

    // The term is stored twice: by its value name, with which ShowTerms finds the entry again, and
    // below by the text the user saw.
    order.SetDetail(
        order_details::DeliveryTerm,
        m_pricing.LookupFields.GetValueName(order_details::DeliveryTerm, m_deliveryTerm->currentIndex()));
    order.SetDetail(order_details::DeliveryTermText, m_deliveryTerm->currentText());
    order.SetDetail(order_details::NamedPlace, m_namedPlace->text());
    order.SetDetail(order_details::PaymentTerm, m_paymentTerm->text());
    order.SetDetail(order_details::TransportType, m_transport->currentText());
    order.SetDetail(order_details::Validity, DateTimeToCompactIso(m_validity->dateTime()));
    order.SetDetail(order_details::AdditionalComments, m_remarks->text());
    // Comes last, so that the head fields set above are moved too. The constructor brings them
    // back with RestoreHeadOfQuote.
    order.MoveHeadToQuote();
}

// Saves only an open quote that was closed with the save button. If that fails, the window stays
// open with its input.
void TFormQuote::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk && !m_order.IsQuoteFinal() && !Save(TOrderMode::Quote))
        event->ignore();
    else
        TOrderForm::closeEvent(event);
}
