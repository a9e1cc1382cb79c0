/*
 * Leads the user through four pages to an order and stores it when the window closes with the save
 * button. ShowOrderWizard builds the window on a copy, so the caller's order changes only through
 * Edit. The constructor completes and reprices the copy, ShowOrder fills the pages from it, and
 * only then are the handlers for the discount group connected. From there the item page works on
 * an order of its own: its basket has to be fetched before m_order is repriced, and loaded again
 * afterwards. SaveToOrder collects the input from the pages.
 */
#include "quotation/wizards/order_wizard.h"

#include "configuration/config.h"
#include "foundation/system/user_name.h"
#include "foundation/text/translation.h"
#include "interface/edits/value_clicks.h"
#include "interface/forms/control_tools.h"
#include "interface/forms/form_building.h"
#include "interface/forms/message_dialogs.h"
#include "interface/forms/wizard_pages.h"
#include "interface/style/looks.h"
#include "orders/orders_keys.h"
#include "quotation/addresses/select_address.h"
#include "quotation/page_building.h"
#include "quotation/records/ordered_parts.h"
#include "quotation/wizards/item_page.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QDateTimeEdit>
#include <QFormLayout>
#include <QLineEdit>
#include <QStackedWidget>

bool ShowOrderWizard(TArvForm& owner, TOrder& order)
{
    // A closed order is shown with the prices it has, so it can be opened without a base currency.
    if (!order.IsOrderFinal() && !EnsureBaseCurrency(owner, order, TOrderMode::Order))
        return false;
    // The window has to exist before the question is asked, because the answer changes the basket
    // of its copy. If the user cancels there, the caller's order is untouched.
    TFormOrder wizard(owner, order);
    const bool isWanted = order.WasOrdered() || wizard.AskAboutOrderedParts();
    return isWanted && wizard.Edit(order);
}

// The pages given to AddPage later are made here, and MakeCommonPage makes the remaining controls.
// The save button only sets the modal result; the saving itself is done in closeEvent, which can
// still keep the window open.
TFormOrder::TFormOrder(TArvForm& owner, const TOrder& order)
    : TOrderForm(owner),
      m_pages(new TWizardPages(*this)),
      m_delivery(new TFormSelectAddress(*this, TAddressChoice::WithNew, TUserType::Customer)),
      m_supplier(new TFormSelectAddress(*this, TAddressChoice::WithNew, TUserType::Supplier)),
      m_items(new TFormEditOrderItemQuantity(*this, TOrderMode::Order)),
      m_save(MakeButton("btnSave", "!!Speichern", this, [this] { SetModalResult(ModalOk); }))
{
    SetCaption("!!Bestellung erstellen");
    m_order.CopyFrom(order);
    // The pages must be added in the order of TPage, since Step and ShowPage use its values as
    // positions.
    m_pages->AddPage("tshCommon", "!!Allgemeine Einstellungen", MakeCommonPage());
    m_pages->AddPage("tshDeliveryAddress", "!!Lieferadresse", m_delivery);
    m_pages->AddPage("tshSupplierAddress", "!!Lieferant", m_supplier);
    m_pages->AddPage("tshAmount", "!!Bestellmengen", m_items);
    m_pages->SetLastStep(*m_save);
    // Both directions go through Step, so that the delivery page is left out on the way back, too.
    connect(m_pages, &TWizardPages::BackClicked, this, [this] { Step(-1); });
    connect(m_pages, &TWizardPages::NextClicked, this, [this] { Step(1); });
    connect(m_items, &TFormEditOrderItemQuantity::PriceTyped, this, &TFormOrder::AskAboutTypedAgain);
    connect(m_items, &TFormEditOrderItemQuantity::NoticeShown, m_pages, &TWizardPages::HoldStep);
    resize(Scaled(960), Scaled(540));

    const bool isOpen = !m_order.IsOrderFinal();
    // Only an open order is completed and repriced, and this happens before ShowOrder loads the
    // item page. A closed one keeps its items and prices.
    if (isOpen) {
        if (!m_order.IsQuoteFinal())
            m_pricing.AddNewItems(m_order, TOrderMode::Quote);  // saving an order makes a quote, too
        m_order.IncludeNewItems(TOrderMode::Order);
        m_pricing.Reprice(m_order, TOrderMode::Order);
    }
    ShowOrder();
    // This stands behind ShowOrder because the customer is read from the delivery page, which
    // ShowDelivery has just filled. As the handlers are connected only now, filling the pages
    // cannot start a change of group. With a closed quote they are not connected, and the discount
    // group stays.
    if (!m_order.IsQuoteFinal()) {
        ReadDiscountGroups();
        m_storedGroup = m_order.GetDetail(order_details::DiscountGroup);
        m_groupOfCustomer = DiscountGroupOf(m_delivery->GetAddressSelect().GetSelectedUser());
        connect(m_isDirect, &QCheckBox::toggled, this, &TFormOrder::TakeGroupOfCustomer);
        connect(m_delivery, &TFormSelectAddress::OnUserChanged, this, &TFormOrder::TakeGroupOfCustomer);
    }
    m_save->setVisible(isOpen);
    // The item page is left out of the disabling. What is done there to a closed order is not
    // stored, since closeEvent saves open orders only.
    if (!isOpen)
        DisableControlsExcept(m_pages->Pages(), {m_items});
    m_pages->ShowPage(CommonPage);
}

// An empty description means that there is nothing to ask. Otherwise the buttons depend on the
// rest: with one, the user chooses between everything again and only the rest, which is the
// default; without one, between everything again and cancelling. Ordering everything again leaves
// the basket as the constructor prepared it.
bool TFormOrder::AskAboutOrderedParts()
{
    const TOrderedParts parts = FindOrderedParts(GetQuotationDbs(), m_order);
    QString question = parts.Describe();
    if (question.isEmpty())
        return true;
    const bool hasRest = parts.HasRest();
    if (hasRest)
        question += u'\n' + TranslateText("!!Welche Mengen möchten Sie bestellen?");
    const int answer =
        TMessageForm(question, TPromptKind::Confirmation, PromptNo | (hasRest ? PromptOk : PromptCancel),
                     hasRest ? PromptOk : PromptNo,
                     {{PromptNo, "!!Alles noch einmal"}, {PromptOk, "!!Nur den Rest"}})
            .ShowModal();
    if (answer == ModalOk)
        IncludeRest(parts);
    return answer != ModalCancel;
}

// Sorts the items into three groups: those already ordered are taken out, those with a rest get
// its quantity, and those left are included with the quantity they have.
void TFormOrder::IncludeRest(const TOrderedParts& parts)
{
    for (const int i : parts.ordered)
        m_order.Basket.GetItem(i).OrderCalc.SetIncluded(false);
    // With a rest of 6, the item is included, gets 6 as if the user had entered it, and is
    // calculated anew. The other two groups change only their flag.
    for (const auto& [i, quantity] : parts.rest.asKeyValueRange()) {
        m_order.Basket.GetItem(i).OrderCalc.SetIncluded(true);
        m_order.Basket.GetItem(i).OrderCalc.SetEnteredQuantity(quantity);
        m_order.CalculateItem(m_order.Basket.GetItem(i), TOrderMode::Order);
    }
    for (const int i : parts.left)
        m_order.Basket.GetItem(i).OrderCalc.SetIncluded(true);
    // SaveToOrder takes the basket from the item page. Without loading it again, the quantities
    // from before the question would be ordered.
    m_items->LoadOrder(m_order);
}

QWidget* TFormOrder::MakeCommonPage()
{
    m_number = Named("edtDispID", new QLineEdit);
    m_creator = Named("edtCreateUser", new QLineEdit);
    m_orderNumber = Named("edtOrderNumber", new QLineEdit);
    m_closed = MakeShownTime("edtCreateDateTime");
    m_comment = Named("edtComment", new QLineEdit);
    m_isDirect = Named("cbxDirectShipment", new QCheckBox("!!Direkter Versand"));
    m_dealer = new TFormAddressSelect(*this, TAddressChoice::Existing, TUserType::Dealer);
    new TValueClicks(*m_orderNumber);
    // The number is only shown; SaveToOrder does not write it back.
    m_number->setEnabled(false);

    auto* page = new QWidget;
    // The layout is kept in a member because ShowOrder hides the row of the date in it.
    m_commonRows = MakeTightLayout<QFormLayout>(page, Scaled(8));
    m_commonRows->addRow("!!ID:", m_number);
    m_commonRows->addRow("!!erzeugt von:", m_creator);
    m_commonRows->addRow("!!Bestellnummer:", m_orderNumber);
    m_commonRows->addRow("!!Erstellungsdatum:", m_closed);
    m_commonRows->addRow("!!Bemerkung:", m_comment);
    m_commonRows->addRow(MakeSectionCaption("!!Händlerdaten"));
    m_commonRows->addRow(m_dealer);
    m_commonRows->addRow(m_isDirect);
    return page;
}

void TFormOrder::Step(int direction)
{
    int page = m_pages->CurrentPage() + direction;
    // Without direct shipment the step is made twice: from page 0 forward to 2, and from page 2
    // back to 0.
    if (page == DeliveryPage && !m_isDirect->isChecked())
        page += direction;
    m_pages->ShowPage(page);
}

void TFormOrder::ShowOrder()
{
    const QString creator = m_order.GetFieldText(ORDERTAB::O_OFUSER);
    m_number->setText(m_order.GetFieldText(ORDERTAB::O_DISPID));
    m_creator->setText(creator.isEmpty() ? GetCurrentUserName() : creator);
    m_orderNumber->setText(m_order.GetDetail(order_details::OrderNumber));
    m_closed->setDateTime(m_order.GetTime(ORDERTAB::O_OFTIME));
    // An open order has no closing time to show yet.
    m_commonRows->setRowVisible(m_closed, m_order.IsOrderFinal());
    m_comment->setText(m_order.GetFieldText(ORDERTAB::O_COMMENT));
    m_isDirect->setChecked(m_order.GetFlag(ORDERTAB::O_DIRECT));
    // The first dealer is proposed for open orders only; a closed one must not appear with a
    // dealer it never had.
    ShowDealer(*m_dealer, !m_order.IsOrderFinal());
    ShowDelivery();
    ShowSupplier();
    m_items->LoadOrder(m_order);
}

void TFormOrder::ShowDelivery()
{
    if (m_order.IsOrderFinal()) {
        ShowClosedAddress(*m_delivery, TAddressKind::Delivery);
        return;
    }
    const QString customer = m_order.GetFieldText(ORDERTAB::O_UID);
    m_delivery->SelectUser(customer);
    m_delivery->SelectAddress(m_order.GetFieldText(ORDERTAB::O_DELIVID));
    // A closed quote with a customer fixes him for the order. If it has none, he can still be
    // chosen here.
    m_delivery->SetUserLocked(m_order.IsQuoteFinal() && !customer.isEmpty());
}

// An open order has three cases: recipients from the catalogue are offered as a list; otherwise,
// if the settings do not let the recipient be edited, the only one is proposed; else the page
// stays as it was made, with new addresses allowed.
void TFormOrder::ShowSupplier()
{
    if (m_order.IsOrderFinal()) {
        ShowClosedAddress(*m_supplier, TAddressKind::Recipient);
        return;
    }
    m_supplier->SelectUser(m_order.GetFieldText(ORDERTAB::O_SUPPLID));
    m_supplier->SelectAddress(m_order.GetFieldText(ORDERTAB::O_SUPPLADR));
    if (HasRecipientsOfCatalogue(GetConfig()))
        OfferStoredSuppliers();
    else if (!GetConfig().Read(keys::EditsRecipient))
        ProposeOnlySupplier();
}

void TFormOrder::OfferStoredSuppliers()
{
    m_supplier->SetBestAdressList(ReadStoredAddresses(GetConfig(), TAddressKind::Recipient));
    m_supplier->SetBestAdress(m_order.RecipientAddress);
}

void TFormOrder::ProposeOnlySupplier()
{
    const TFormAddressSelect& choice = m_supplier->GetAddressSelect();
    // Proposes only where the order names nobody and there is exactly one to choose. With two
    // suppliers the choice stays with the user.
    if (m_order.GetFieldText(ORDERTAB::O_SUPPLID).isEmpty() && choice.UserCount() == 1)
        m_supplier->SelectUser(choice.GetUserIdAt(0));
    // The count is read after the supplier has been selected, so it reflects that choice.
    if (m_order.GetFieldText(ORDERTAB::O_SUPPLADR).isEmpty() && choice.AddressCount() == 1)
        m_supplier->SelectAddress(choice.GetAddressIdAt(0));
    m_supplier->SetMode(TAddressChoice::Existing);
    // With neither a supplier nor an address to select, the address that the settings hold for new
    // orders is used.
    if (choice.UserCount() == 0 && choice.AddressCount() == 0)
        m_supplier->SetBestAdress(ReadAddressOfNewOrders(GetConfig(), TAddressKind::Recipient));
}

// The quote has the customer of a direct shipment, whether it follows the order or was there before.
void TFormOrder::TakeGroupOfCustomer()
{
    // m_order still has the customer from the opening, because the pages are written to it only
    // when saving. So going back to him, or unticking direct shipment, brings back the stored
    // group.
    const bool isOther =
        m_isDirect->isChecked() && m_delivery->GetUserId() != m_order.GetFieldText(ORDERTAB::O_UID);
    // If the order was opened with group A from its customer and a customer with group B is
    // chosen, this gives B; after unticking direct shipment it gives A again.
    const QString group = isOther ? GroupForCustomer(m_storedGroup, m_groupOfCustomer,
                                                     m_delivery->GetAddressSelect().GetSelectedUser())
                                  : m_storedGroup;
    if (group == m_order.GetDetail(order_details::DiscountGroup))
        return;
    // Fetches the quantities and prices typed so far. Otherwise LoadOrder below would replace them
    // with older ones.
    m_order.Basket.Assign(m_items->CurrentOrder().Basket);
    // Both modes are repriced, as the quote is still open and is stored along with the order.
    ChangeDiscountGroup(group, {TOrderMode::Quote, TOrderMode::Order});
    m_items->LoadOrder(m_order);
}

void TFormOrder::SaveToOrder(TOrder& order) const
{
    // Must come first: the comment set next is in a field that the quote window uses as well.
    order.KeepHeadOfQuote();
    order.SetFieldText(ORDERTAB::O_COMMENT, m_comment->text());
    order.SetDetail(order_details::OrderNumber, m_orderNumber->text());
    const QString creator = m_creator->text().trimmed();  // without one, nothing would have been ordered
    order.SetFieldText(ORDERTAB::O_OFUSER, creator.isEmpty() ? GetCurrentUserName() : creator);
    // An order made without a quote gets its creation time here; an existing one is kept.
    if (!order.GetTime(ORDERTAB::O_CTIME).isValid())
        order.SetTime(ORDERTAB::O_CTIME, QDateTime::currentDateTime());
    SaveDealer(*m_dealer, order);
    order.SetFlag(ORDERTAB::O_DIRECT, m_isDirect->isChecked());
    if (m_isDirect->isChecked()) {
        // Compares with the old customer, so it must stand before O_UID is set. Another customer
        // is billed at the delivery address; the same one keeps his billing address. Without
        // direct shipment, customer, delivery and billing stay as they are.
        if (order.GetFieldText(ORDERTAB::O_UID) != m_delivery->GetUserId()) {
            order.SetFieldText(ORDERTAB::O_BILLID, m_delivery->GetAddressId());
            order.BillAddress = m_delivery->GetBestAdress(TAddressKind::Invoice);
        }
        order.SetFieldText(ORDERTAB::O_UID, m_delivery->GetUserId());
        order.SetFieldText(ORDERTAB::O_DELIVID, m_delivery->GetAddressId());
        order.DeliveryAddress = m_delivery->GetBestAdress(TAddressKind::Delivery);
    }
    order.Basket.Assign(m_items->CurrentOrder().Basket);
    order.SetFieldText(ORDERTAB::O_SUPPLID, m_supplier->GetUserId());
    order.SetFieldText(ORDERTAB::O_SUPPLADR, m_supplier->GetAddressId());
    order.RecipientAddress = m_supplier->GetBestAdress(TAddressKind::Recipient);
}

// Saves only when the save button was used on an open order. If saving fails, the event is ignored
// and the window stays with its input; in the other cases the base class decides.
void TFormOrder::closeEvent(QCloseEvent* event)
{
    if (ModalResult() == ModalOk && !m_order.IsOrderFinal() && !Save(TOrderMode::Order))
        event->ignore();
    else
        TOrderForm::closeEvent(event);
}
