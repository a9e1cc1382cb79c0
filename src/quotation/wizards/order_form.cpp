/*
 * Holds what the order windows share: a copy of the order, the exchange of dealer and addresses
 * with their pages, repricing for another discount group, and saving. Input reaches the order
 * through SaveToOrder, which EnteredOrder applies to a fresh copy, so comparing or saving does not
 * disturb m_order. Save replaces m_order only after the database has taken the copy, and Edit
 * hands the result to its caller only if a Save has succeeded.
 */
#include "quotation/wizards/order_form.h"

#include "configuration/config.h"
#include "database/catalogue_database.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "interface/forms/message_dialogs.h"
#include "quotation/addresses/select_address.h"
#include "quotation/pricing/discounts.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/discount_groups.h"
#include "quotation/records/order_addresses.h"
#include "quotation/settings/settings_window.h"
#include "sql/many_keys.h"

bool EnsureBaseCurrency(TArvForm& owner, const TOrder& order, TOrderMode mode)
{
    if (TOrderPricing(owner.GetDbs(), owner.GetQuotationConfig()).CanPrice(order, mode))
        return true;
    const QString complaint =
        TranslateText("!!Es wurden keine Grundeinstellungen in der Preiskonfiguration durchgeführt.") +
        "\r\n" + TranslateText("!!Bitte legen Sie einen Standard in den Länderkennungen und Währungskürzel");
    if (ShowMessageWithExtraButton(complaint, "!!Einstellungen", TPromptKind::Error) == ModalNo)
        ShowBaseCurrencies(owner);
    // Also false after a visit to the settings: prices are not checked again here, so the caller
    // has to start anew.
    return false;
}

TOrderForm::TOrderForm(TArvForm& owner) : TArvForm(&owner), m_pricing(GetDbs(), GetQuotationConfig())
{
    HelpContext = quotationHelpContext;
}

void TOrderForm::ShowDealer(TFormAddressSelect& dealer, bool proposesFirst) const
{
    QString user = m_order.GetFieldText(ORDERTAB::O_DEALERID);
    // A proposal fills only a gap; an id stored in the order is kept. The user is selected before
    // the addresses are counted, so the proposed address is read with him already chosen.
    if (proposesFirst && user.isEmpty() && dealer.UserCount() > 0)
        user = dealer.GetUserIdAt(0);
    dealer.SelectUserById(user);
    QString address = m_order.GetFieldText(ORDERTAB::O_DEALADR);
    if (proposesFirst && address.isEmpty() && dealer.AddressCount() > 0)
        address = dealer.GetAddressIdAt(0);
    dealer.SelectAddressById(address);
}

void TOrderForm::SaveDealer(const TFormAddressSelect& dealer, TOrder& order)
{
    order.SetFieldText(ORDERTAB::O_DEALERID, dealer.GetSelectedUserId());
    order.SetFieldText(ORDERTAB::O_DEALADR, dealer.GetSelectedAddressId());
    // The ids are written in any case, but without a selected user the sender's address in the
    // order stays as it was.
    if (!dealer.GetSelectedUser())
        return;
    TakeUser(order.SenderAddress, dealer.GetSelectedUser());
    TakePlace(order.SenderAddress, dealer.GetSelectedAddress());
}

void TOrderForm::ShowClosedAddress(TFormSelectAddress& page, TAddressKind kind) const
{
    page.SetBestAdress(ReadClosedAddress(GetQuotationDbs(), m_order.GetRecord(), m_order.AddressOf(kind)));
}

void TOrderForm::ReadDiscountGroups()
{
    // The names come from the discounts for quotes, even if orders are repriced with the group
    // later.
    m_discountGroups =
        ReadDiscounts(GetConfig(), GetQuotationConfig(), keys::KeysOf(TOrderMode::Quote).discounts)
            .GetGroupNames();
}

QString TOrderForm::DiscountGroupOf(const TArvRecord* customer) const
{
    return customer ? FindDiscountGroup(m_discountGroups, customer->GetValue(USERTAB::U_DISGROUP))
                    : QString();
}

QString TOrderForm::GroupForCustomer(const QString& group, const QString& ofPrevious,
                                     const TArvRecord* customer) const
{
    // The customer's own group wins. If he has none, a group B stays when the previous customer
    // had A, because it was chosen apart from him. A itself came with the previous customer and
    // gives way to an empty group.
    const QString own = DiscountGroupOf(customer);
    return own.isEmpty() && group != ofPrevious ? group : own;
}

static bool HasSamePrices(const TOrder& a, const TOrder& b, const QList<TOrderMode>& modes)
{
    // Items are compared by position, so b needs at least the items of a in the same order.
    // ChangeDiscountGroup ensures that by copying one order from the other.
    for (int i = 0; i < a.Basket.Count(); ++i)
        for (const TOrderMode mode : modes) {
            const TBasketItemCalcData& first = a.Basket.GetItem(i).Calc(mode);
            const TBasketItemCalcData& second = b.Basket.GetItem(i).Calc(mode);
            if (first.GetDiscount() != second.GetDiscount() || first.GetLimit() != second.GetLimit() ||
                first.GetItemPrice() != second.GetItemPrice())
                return false;
        }
    return true;
}

// The higher limit of another group would take a typed discount away.
static void KeepLowerLimits(TOrder& order, const TOrder& ofGroup)
{
    for (int i = 0; i < order.Basket.Count(); ++i)
        for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order}) {
            TBasketItemCalcData& item = order.Basket.GetItem(i).Calc(mode);
            // With a typed discount, a limit of 5 here and 20 in the group, 5 < 20 makes the 5 the
            // user's own, so that repricing leaves it alone. A typed discount of 0 has nothing to
            // lose.
            if (item.HasUserDiscount() && item.GetDiscount() != 0 &&
                item.GetLimit() < ofGroup.Basket.GetItem(i).Calc(mode).GetLimit())
                item.SetUserLimit();
        }
}

void TOrderForm::ChangeDiscountGroup(const QString& group, const QList<TOrderMode>& modes,
                                     bool isOtherCustomer)
{
    // Set before the copy is made, so both orders are repriced with the new group. The copy shows
    // what would apply without typed discounts and, for another customer, without typed prices.
    m_order.SetDetail(order_details::DiscountGroup, group);
    TOrder untyped;
    untyped.CopyFrom(m_order);
    for (int i = 0; i < untyped.Basket.Count(); ++i)
        for (const TOrderMode mode : modes)
            untyped.Basket.GetItem(i).Calc(mode).SetUserDiscount(false);
    for (const TOrderMode mode : modes) {
        m_pricing.Reprice(untyped, mode);
        if (isOtherCustomer)
            ResetTypedPrices(untyped, mode);
    }
    // Belongs between the two repricings: the copy has the new limits by now, while m_order still
    // has the old ones to compare with.
    KeepLowerLimits(m_order, untyped);
    for (const TOrderMode mode : modes)
        m_pricing.Reprice(m_order, mode);
    // The user is asked only if his answer makes a difference, as equal prices end the condition
    // before KeepsTyped is called.
    if (!HasSamePrices(m_order, untyped, modes) && !KeepsTyped(isOtherCustomer))
        m_order.CopyFrom(untyped);
}

// Where nobody knows another price, the typed one stays.
void TOrderForm::ResetTypedPrices(TOrder& order, TOrderMode mode) const
{
    const TKeepRows keep(GetDbs());
    for (int i = 0; i < order.Basket.Count(); ++i) {
        TBasketItem& item = order.Basket.GetItem(i);
        if (!item.Calc(mode).HasUserPrice())
            continue;
        // ResetPrice works on the item in place, so the typed state is saved first and put back if
        // no price is found or the price is 0.
        TBasketItem typed;
        typed.AssignFrom(item);
        if (!m_pricing.ResetPrice(order, i, mode) || item.Calc(mode).GetItemPrice() == 0)
            item.AssignFrom(typed);
    }
}

// Asks once: what was typed until then stays, whichever groups and customers follow.
bool TOrderForm::KeepsTyped(bool isOtherCustomer)
{
    const QString question =
        isOtherCustomer ? QString("!!Die Preise oder Rabatte haben Sie für einen anderen Kunden eingegeben. "
                                  "Sollen sie neu berechnet werden?")
                        : "!!Jetzt gelten andere Rabatte, als Sie eingegeben haben. Sollen sie neu berechnet "
                          "werden?";
    // Only a decision to keep is remembered. After a recalculation the member is still false, so
    // values typed later lead to a new question. Any result other than ModalYes counts as keeping.
    if (!m_keepsTyped)
        m_keepsTyped =
            TMessageForm(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo,
                         {{PromptYes, "!!Neu berechnen"},
                          {PromptNo, isOtherCustomer ? QString("!!Behalten") : "!!Rabatte behalten"}})
                .ShowModal() != ModalYes;
    return m_keepsTyped;
}

bool TOrderForm::Edit(TOrder& order)
{
    // Taken before the window is shown and through the same SaveToOrder as later, so values that
    // the pages fill in themselves don't pass for input.
    m_enteredAtFirst = EnteredOrder();
    ShowModal();
    if (m_isSaved)
        order.CopyFrom(m_order);
    return m_isSaved;
}

std::unique_ptr<TOrder> TOrderForm::EnteredOrder() const
{
    auto order = std::make_unique<TOrder>();
    order->CopyFrom(m_order);
    SaveToOrder(*order);
    return order;
}

bool TOrderForm::HasUnstoredInput() const
{
    // Without a first state, as before Edit, there is no input to lose and the answer is false.
    return m_enteredAtFirst && !EnteredOrder()->HasContentOf(*m_enteredAtFirst);
}

// Saving has merged what a colleague has changed since the window opened. Closing will add the parts that he
// has put into the basket.
void TOrderForm::TellOthersChanges(const TOrder& entered, const TOrder& saved, TOrderMode mode) const
{
    if (saved.HasContentOf(entered))
        return;
    // The new items are added to a copy, only to work out the sum; saved itself stays unchanged.
    TOrder whole;
    whole.CopyFrom(saved);
    m_pricing.AddNewItems(whole, mode);
    const QString total = FormatAmount(whole.GetCurrency(), whole.Total(mode));
    const QString enteredTotal = FormatAmount(entered.GetCurrency(), entered.Total(mode));
    QString message =
        TranslateText("!!Der Warenkorb wurde inzwischen auch an einem anderen Arbeitsplatz geändert. Beide "
                      "Änderungen sind gespeichert.");
    // The formatted texts are compared, so a difference too small to be shown doesn't lead to a
    // sentence with two equal sums.
    if (total != enteredTotal)
        message +=
            u'\n' + WideFormat(TranslateText("!!Die Summe ist jetzt %s statt %s."), {total, enteredTotal});
    ShowInfoMessage(message);
}

bool TOrderForm::Save(TOrderMode mode)
{
    const std::unique_ptr<TOrder> changed = EnteredOrder();
    // Saving can merge others' changes into the order it is given. This second copy keeps what the
    // user entered, for TellOthersChanges to compare.
    TOrder entered;
    entered.CopyFrom(*changed);
    try {
        if (!changed->Save(GetQuotationDbs()))
            return false;
    } catch (const NqException& error) {
        // After an exception m_order is not replaced by the copy; it gets only what TakeUnanswered
        // carries over.
        m_order.TakeUnanswered(*changed);
        ShowErrorMessage(DescribeUnstored(error));
        return false;
    }
    // From here on m_order includes the merged changes, so later input builds on what is stored.
    m_order.CopyFrom(*changed);
    m_isSaved = true;
    TellOthersChanges(entered, m_order, mode);
    return true;
}
