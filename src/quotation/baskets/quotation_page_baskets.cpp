// TFormQuotation: its baskets, and the quotes and orders that are made of them.
#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "foundation/containers/string_lists.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/dates.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "imports/imports_keys.h"
#include "imports/prices/price_codes.h"
#include "interface/forms/message_dialogs.h"
#include "orders/catalogue_news.h"
#include "orders/order_fields.h"
#include "orders/order_lines.h"
#include "prints/orders/order_print.h"
#include "quotation/baskets/basket_choice.h"
#include "quotation/baskets/basket_items.h"
#include "quotation/baskets/orders_grid.h"
#include "quotation/baskets/quotation_page.h"
#include "quotation/exports/export_dialog.h"
#include "quotation/exports/order_data.h"
#include "quotation/pricing/order_pricing.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/pricing/renewed_parts.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/ordered_parts.h"
#include "quotation/records/quotation_database.h"
#include "quotation/wizards/order_wizard.h"
#include "quotation/wizards/quote_wizard.h"

namespace {

// What the user may have overlooked before he closes a quote or an order
QStringList DoubtsAboutHead(const TOrder& order, TOrderMode mode)
{
    // Each check adds at most one line, and an empty list means that the head raised no doubt.
    // None of them forbids closing: ConfirmFinalize only puts the lines into its question.
    QStringList doubts;
    const auto lacks = [&](const QString& field) { return order.GetFieldText(field).isEmpty(); };
    const bool isQuote = mode == TOrderMode::Quote;
    // The address is looked at only if there is a dealer, so a missing dealer gives one line and
    // not two.
    if (lacks(ORDERTAB::O_DEALERID))
        doubts += TranslateText("!!Es ist noch kein Händler ausgewählt.");
    else if (lacks(ORDERTAB::O_DEALADR))
        doubts += TranslateText("!!Es ist noch keine Adresse des Händlers ausgewählt.");
    // A quote needs the delivery address in any case, an order only if its O_DIRECT flag is set.
    const bool goesToCustomer = isQuote || order.GetFlag(ORDERTAB::O_DIRECT);
    if (goesToCustomer && lacks(ORDERTAB::O_DELIVID))
        doubts += TranslateText("!!Es ist noch keine Lieferadresse ausgewählt.");
    // A quote without a billing address is always doubted. An order is doubted only if its O_UID
    // has a text.
    if (lacks(ORDERTAB::O_BILLID) && (isQuote || !lacks(ORDERTAB::O_UID)))  // orders name it, too
        doubts += TranslateText("!!Es ist noch keine Rechnungsadresse ausgewählt.");
    // An order is content with either a recipient address or a supplier. Only one that names a
    // supplier is asked for the supplier's address: with a filled RecipientAddress and an empty
    // O_SUPPLID, neither line appears.
    if (!isQuote && order.RecipientAddress.IsEmpty() && lacks(ORDERTAB::O_SUPPLID))
        doubts += TranslateText("!!Es ist noch kein Lieferant ausgewählt.");
    else if (!isQuote && !lacks(ORDERTAB::O_SUPPLID) && lacks(ORDERTAB::O_SUPPLADR))
        doubts += TranslateText("!!Es ist noch keine Adresse des Lieferanten ausgewählt.");
    // A missing or unreadable detail gives an invalid QDate and no doubt. The last day still
    // counts: a quote that is valid until today passes, and from tomorrow on it gets the line.
    const QDate validity = DateTimeFromCompactIso(order.GetDetail(order_details::Validity)).date();
    if (isQuote && validity.isValid() && validity < QDate::currentDate())
        doubts += WideFormat(TranslateText("!!Das Angebot ist nur bis zum %s gültig."),
                             {QLocale().toString(validity, LocalDateFormat(QLocale()))});
    return doubts;
}

// Empty if no picture is missing. ConfirmFinalize relies on that twice: to see whether there is a
// doubt at all, and to drop the text from its question.
QString DoubtAboutPictures(const QStringList& missing)
{
    return missing.isEmpty() ? QString()
                             : TranslateText("!!Dieses Bild wurde nicht gefunden. Sein Platz bleibt leer:") +
                                   "\r\n" + missing.join("\r\n");
}

// simplified() cuts the blank that stays behind the number if the part has no text, and turns line
// breaks within the text into blanks, so that each part keeps to one line of the message.
QString NameOfPart(const TBasketItem& item)
{
    return (item.GetMaterial().number + u' ' + item.GetDetail(JoinTableField(MAT, MAT::M_TEXTNR)))
        .simplified();
}

// The headline is passed untranslated and translated here. The items are indexes into the order's
// basket, so the basket must not change between finding and naming them. Without items the result
// is empty, and no headline stands alone.
QString NamePartsBelow(const QString& headline, const TOrder& order, const QList<int>& items)
{
    QStringList parts;
    for (const int i : items)
        parts += NameOfPart(order.Basket.GetItem(i));
    return parts.isEmpty() ? QString() : TranslateText(headline) + "\r\n" + FirstLines(parts);
}

// Gives indexes into the basket, in its order, and not position numbers. Items that the document
// of this mode leaves out are skipped before isWanted is called, so the tests of the callers need
// not look for them.
QList<int> FindIncluded(const TOrder& order, TOrderMode mode,
                        const std::function<bool(const TBasketItem& item)>& isWanted)
{
    QList<int> items;
    for (int i = 0; i < order.Basket.Count(); ++i)
        if (const TBasketItem& item = order.Basket.GetItem(i); item.Calc(mode).IsIncluded() && isWanted(item))
            items += i;
    return items;
}

// Parts that were replaced or blocked since they came into the basket
QString DoubtAboutParts(const TArvForm& form, const TOrder& order, TOrderMode mode)
{
    // Every included part is wanted here. The lines are built in the same order as the items, so
    // gone[i] below tells of items[i]; a line that was skipped in only one of the lists would
    // blame the wrong part.
    const QList<int> items = FindIncluded(order, mode, [](const TBasketItem&) { return true; });
    QList<TOrderLine> lines;
    for (const int i : items) {
        const TBasketItem& item = order.Basket.GetItem(i);
        lines += TOrderLine{.position = item.GetPosition()};
        lines.last().SetMaterial(item.GetMaterial());
    }
    const QList<TGonePart> gone = FindGoneParts(form.GetDbs(), form.GetDatabaseLanguage(), lines);
    QStringList parts;
    // An empty reason means that nothing has happened to the part.
    for (qsizetype i = 0; i < items.size(); ++i)
        if (!gone[i].reason.isEmpty())
            parts += NameOfPart(order.Basket.GetItem(items[i])) + ": " + gone[i].reason;
    return parts.isEmpty()
               ? QString()
               : TranslateText("!!Diese Teile haben sich im Katalog geändert:") + "\r\n" + FirstLines(parts);
}

// The mode goes into the filter as well as into the test, so a part is judged by the same
// calculation that includes it in the document.
QString DoubtAboutPrices(const TOrder& order, TOrderMode mode)
{
    const auto lacksPrice = [mode](const TBasketItem& item) { return item.Calc(mode).LacksPrice(); };
    return NamePartsBelow("!!Diese Teile haben keinen Preis:", order, FindIncluded(order, mode, lacksPrice));
}

// Parts that were ordered together came without a question.
QString DoubtAboutFields(const TArvConfig& catalogue, const TOrder& order, TOrderMode mode)
{
    // The fields and whether they need a value come from the catalogue's configuration, not from
    // that of the quotations.
    const TStuecklistenFelder fields = ReadOrderFields(catalogue);
    // One empty field is enough, so a part is named once, however many are missing. Blanks alone
    // count as empty.
    const auto lacksValue = [&](const TBasketItem& item) {
        return std::ranges::any_of(fields, [&](const TStuecklistenFeld& field) {
            return NeedsValue(catalogue, field) &&
                   item.GetFieldValue(field.GetValueKey()).trimmed().isEmpty();
        });
    };
    return NamePartsBelow("!!Bei diesen Teilen sind Pflichtfelder leer:", order,
                          FindIncluded(order, mode, lacksValue));
}

// The dealer may have deleted it since it was chosen. New parts have no tax then.
QString DoubtAboutCurrency(const TOrderPricing& pricing, const TOrder& order, TOrderMode mode)
{
    // The entry is found by the country's code, and its currency is compared then. So both a
    // deleted entry and one that now has another currency raise the doubt. Orders pass without it.
    const QString country = order.GetCountry();
    const TCurrencyRec* entry = pricing.DealerCountries.FindByCode(country);
    if (mode == TOrderMode::Order || (entry && entry->wkz == order.GetCurrency()))
        return {};
    return WideFormat(
        TranslateText("!!Die Währung %s steht nicht mehr in den Einstellungen. Bitte prüfen Sie "
                      "Preise und Steuer."),
        {order.GetCurrency() + u'/' + country});
}

// Currency and tax are chosen before the customer, and a copied quote has those of the former one. Addresses
// at home name no country. One with several currencies has an entry for each, under codes of their own and
// with the same tax.
QString DoubtAboutCountry(const TOrderPricing& pricing, const IArvConfigNat& quotation, const TOrder& order,
                          TOrderMode mode)
{
    // The country of delivery is taken from the first of three that names one: the delivery
    // address, the sender's address, the dealer's own country in the settings. A customer at home
    // therefore counts as living in the dealer's country.
    const QString chosen = order.GetCountry();
    QString country = order.DeliveryAddress.Country.trimmed();
    if (country.isEmpty())
        country = order.SenderAddress.Country.trimmed();
    if (country.isEmpty())
        country = quotation.Read(keys::DealerCountry);
    const TLandCodeRecs& entries = pricing.DealerCountries;
    // A code is like the chosen one if it is the same or if both entries have the same tax rate.
    // With 19 for both, nothing is told even if their currencies differ; with 19 and 7 the doubt
    // comes. If either entry is missing, only the same code passes.
    const auto isLikeChosen = [&](const QString& code) {
        const TCurrencyRec* entry = entries.FindByCode(code);
        const TCurrencyRec* chosenEntry = entries.FindByCode(chosen);
        return code == chosen || (entry && chosenEntry && entry->taxRate == chosenEntry->taxRate);
    };
    // Without a chosen delivery address there is nothing to compare yet. If CodesOfCountry gives
    // no code, any_of is false, so a country without an entry raises the doubt.
    if (mode == TOrderMode::Order || chosen.isEmpty() || order.GetFieldText(ORDERTAB::O_DELIVID).isEmpty() ||
        std::ranges::any_of(CodesOfCountry(country, entries), isLikeChosen))
        return {};
    return WideFormat(TranslateText("!!Die Lieferadresse ist in %s, Währung und Steuer sind die von %s."),
                      {country, chosen});
}

// The dealer's usual charges may have the tax of last year. A copied quote brings those of the former
// customer.
QString DoubtAboutCharges(const TOrderPricing& pricing, const TOrder& order, TOrderMode mode)
{
    // Without an entry there is no rate to compare with. That case isn't lost: DoubtAboutCurrency
    // reports it for quotes.
    const TCurrencyRec* chosen = pricing.DealerCountries.FindByCode(order.GetCountry());
    if (mode == TOrderMode::Order || !chosen)
        return {};
    QStringList charges;
    // Charges without an amount or without tax are left alone. At a rate of 19, a charge of 10
    // with a tax of 16 is named, one of 10 with a tax of 0 isn't.
    for (int i = 0; i < order.Charges.Count(); ++i)
        if (const TAdditionalCharge& charge = order.Charges.GetItem(i);
            charge.amount != 0 && charge.tax != 0 && charge.tax != chosen->taxRate)
            charges += charge.description;
    return charges.isEmpty()
               ? QString()
               : WideFormat(TranslateText("!!Diese Zusatzkosten haben nicht den Steuersatz von %s: %s"),
                            {chosen->land, charges.join(", ")});
}

// A price list may have brought the country, without a tax. Some quotes have none on purpose, so whoever has
// closed one for the country isn't told again. A tax that was entered since counts once the quote is saved.
QString DoubtAboutTax(const TOrderPricing& pricing, const IArvConfigNat& quotation, const TOrder& order,
                      TOrderMode mode)
{
    const QString country = order.GetCountry();
    // Three cases: no value means that the country is unknown here and nothing is told, 0 that it
    // is listed without a rate, and any other number is the rate that the parts ought to have.
    const std::optional<double> tax = pricing.DealerCountries.GetTaxOfCountry(country);
    // A tax of 0 that the user has entered himself is meant so and doesn't count as lacking.
    const auto lacksTax = [](const TBasketItem& item) {
        return item.QuoteCalc.GetItemTax() == 0 && !item.QuoteCalc.HasUserTax();
    };
    // The acceptance holds only while the rate is 0. Once the dealer enters one, parts without tax
    // are reported again, even for a country on the list.
    const bool isAccepted = tax == 0 && quotation.Read(keys::CountriesWithoutTax).contains(country);
    if (mode == TOrderMode::Order || !tax || isAccepted || FindIncluded(order, mode, lacksTax).isEmpty())
        return {};
    return WideFormat(tax == 0 ? TranslateText("!!Für %s ist kein Steuersatz festgelegt. Die Teile des "
                                               "Angebots haben keine Steuer.")
                               : TranslateText("!!Das Angebot hat noch nicht die Steuer von %s. Bitte "
                                               "bearbeiten und speichern Sie es."),
                      {country});
}

// Makes DoubtAboutTax silent for this country from now on. ConfirmFinalize calls it only after
// that doubt was shown and confirmed, and at a rate of 0 the doubt appears only for countries that
// aren't on the list, so none is added twice. For a country with a rate nothing is written.
void AcceptCountryWithoutTax(const TOrderPricing& pricing, IArvConfigNat& quotation, const TOrder& order)
{
    const QString country = order.GetCountry();
    if (pricing.DealerCountries.GetTaxOfCountry(country) == 0)
        quotation.Write(keys::CountriesWithoutTax, quotation.Read(keys::CountriesWithoutTax) << country);
}

// A new currency begins with 1, and a typed rate may be the reverse of the right one.
QString DescribeRate(const TOrder& order)
{
    // No base currency, or the same as that of the order, means that there is no rate to show.
    const QString base = order.GetFieldText(ORDERTAB::O_BASEWKZ);
    return base.isEmpty() || base == order.GetCurrency()
               ? QString()
               : WideFormat(TranslateText("!!Die Preise sind mit %s umgerechnet."),
                            {FormatRate(base, order.GetCurrency(), order.GetFactor())});
}

// The wizard shows today's prices, but only saving keeps them.
QString DoubtAboutTotal(const TOrderPricing& pricing, const TOrder& order, TOrderMode mode)
{
    // The new prices go into a copy, so that asking for the doubt changes nothing in the order
    // itself.
    TOrder today;
    today.CopyFrom(order);
    pricing.Reprice(today, mode);
    const QString total = FormatAmount(order.GetCurrency(), order.Total(mode));
    const QString totalToday = FormatAmount(today.GetCurrency(), today.Total(mode));
    // The formatted amounts are compared, not the numbers. A difference that is too small to be
    // seen raises no doubt, while another currency does.
    return total == totalToday ? QString()
                               : WideFormat(TranslateText("!!Die Summe ist %s. Mit den Preisen und "
                                                          "Einstellungen auf diesem Computer wäre sie %s."),
                                            {total, totalToday});
}

// A colleague may have changed the quote since the user saw its total.
QString DescribeTotal(const TOrderPricing& pricing, const TOrder& order, TOrderMode mode)
{
    // Unlike the doubt this is never empty: if the totals agree, the plain total is shown. So the
    // question before closing names a sum whenever the document has prices.
    const QString doubt = DoubtAboutTotal(pricing, order, mode);
    return doubt.isEmpty() ? WideFormat(TranslateText("!!Die Summe ist %s."),
                                        {FormatAmount(order.GetCurrency(), order.Total(mode))})
                           : doubt;
}

// Needs at least one part, as the first is read without a check. A single part is called by its
// catalogue text, or by its number if it has none in the database language.
QString DescribeAdded(const TArvForm& form, const QList<TBasketAddition>& parts)
{
    if (parts.size() > 1)
        return TranslateText("!!%d Teile wurden dem Warenkorb hinzugefügt")
            .replace("%d", QString::number(parts.size()));
    const QString name = form.GetDbs().GetMaterialText(form.GetDatabaseLanguage(), parts[0].material);
    return TranslateText("!!%s wurde dem Warenkorb hinzugefügt")
        .replace("%s", name.isEmpty() ? parts[0].material.number : name);
}

}  // namespace

// The user is asked about one part that he has picked in the catalogue. One that names its material comes
// from a part history or a plug-in, with its quantity.
bool TFormQuotation::AddToBasket(QList<TBasketAddition> parts)
{
    // A position without the number of its assembly can't be added. Only that part is dropped and
    // logged, the others go on.
    parts.removeIf([](const TBasketAddition& part) {
        const bool isLeftOut = part.position.assembly.number.isEmpty();
        if (isLeftOut)
            LogFailure("A plug-in has named no position for " + part.material.number);
        return isLeftOut;
    });
    // Counted after the removal above, so of two parts with one dropped, the other may still be a
    // picked one. With two parts left, or with a material number, asksUser is cleared for all.
    const bool isPicked = parts.size() == 1 && parts[0].material.number.isEmpty();
    for (TBasketAddition& part : parts)
        part.asksUser = part.asksUser && isPicked;
    // The order matters: EnsureDatabase and ChooseBasket may open dialogs. An empty list asks
    // nothing, and a basket is only asked for once the database is connected.
    if (parts.isEmpty() || !EnsureDatabase() || !m_dbs->IsConnected() || !ChooseBasket())
        return false;
    // The id is kept before WithSuccessors, which may ask the user. Parts that were confirmed for
    // one basket must not end up in another that has become the current one meanwhile.
    const QString basket = m_items->CurrentOrder().GetId();
    const QList<TBasketAddition> chosen = WithSuccessors(*this, parts);
    if (m_items->CurrentOrder().GetId() != basket)  // another viewer has deleted it while this one asked
        throw NqException("!!Datensatz wurde in der Zwischenzeit gelöscht.");
    if (chosen.isEmpty())
        return false;
    // Read before they are stored: a line that breaks behind that would look as if they weren't.
    const QString message = DescribeAdded(*this, chosen);
    const bool isAdded =
        chosen.size() == 1 ? m_items->AddCatalogueItem(chosen[0]) : m_items->AddCatalogueItems(chosen);
    if (isAdded)
        ShowStatusText(message + ": " + m_items->CurrentOrder().GetFieldText(ORDERTAB::O_DISPID));
    return isAdded;
}

// True means that m_items shows a basket that can take parts; AddToBasket reads it from there
// right afterwards. False means that the user has cancelled.
bool TFormQuotation::ChooseBasket()
{
    // While a basket is pending, the selected order is ignored and the dialog asks, even if that
    // order could take the part. A locked one leads to the dialog as well.
    const TOrder* order = m_isBasketPending ? nullptr : m_orders->GetSelectedOrder();
    if (order && !order->IsBasketLocked()) {
        m_items->ShowOrder(order);
        return true;
    }
    TFormNewCloneBasket dialog(*this);
    // Yes stands for a new basket and Ok for the one picked in the dialog. Any other answer leaves
    // the selection and the pending state as they were.
    const int answer = dialog.ShowModal();
    if (answer == ModalYes)
        NewBasket();
    else if (answer == ModalOk)
        m_orders->SelectOrder(dialog.SelectedOrderId);
    else
        return false;
    m_isBasketPending = false;
    // Above, m_items was told of its order directly. Here only the selection in m_orders has
    // changed, so this is handled before the caller reads the current order of m_items.
    OrdersSelectionChanged();
    return true;
}

void TFormQuotation::NewBasket()
{
    if (!m_dbs->IsConnected())
        return;
    m_orders->SelectOrder(CreateBasket(*m_dbs));
    m_isBasketPending = false;
}

// A copy of the selected order, for work that asks the user: another viewer may change the selection while
// the question is open.
std::unique_ptr<TOrder> TFormQuotation::CopySelectedOrder()
{
    const TOrder* order = m_orders->GetSelectedOrder();
    if (!order)
        return {};
    auto copy = std::make_unique<TOrder>();
    copy->CopyFrom(*order);
    return copy;
}

void TFormQuotation::DeleteOrder()
{
    const std::unique_ptr<TOrder> order = CopySelectedOrder();
    if (!order)
        return;
    // Whoever presses Del may have meant a part of the basket.
    const bool isClosed = order->IsQuoteFinal() || order->IsOrderFinal();
    const QString question =
        isClosed ? QString("!!Möchten Sie ein endgültiges Angebot oder eine Bestellung löschen?")
                 : TranslateText("!!Diesen Warenkorb mit allen Teilen löschen?") + u'\n' +
                       order->GetFieldText(ORDERTAB::O_DISPID);
    // An open basket without parts goes without a question. Closed documents are always asked
    // about, even empty ones, and No is the default button.
    if ((isClosed || order->Basket.Count() > 0) &&
        ShowMessageDialog(question, TPromptKind::Confirmation, PromptYes | PromptNo, PromptNo) != ModalYes)
        return;
    order->DeleteFromDataBase(*m_dbs);
    ShowStatusText({});  // it may tell of this basket
}

// The copy becomes the selected order. The selection is read directly and not through
// CopySelectedOrder, as this method asks the user nothing.
void TFormQuotation::CopyOrder()
{
    if (const TOrder* order = m_orders->GetSelectedOrder())
        m_orders->SelectOrder(order->CreateCopy(*m_dbs));
}

// The wizards calculate anew. A colleague may have saved with the prices of a newer list, and a copy may come
// from an older quote.
void TFormQuotation::TellNewTotal(const TOrder& order, TOrderMode mode)
{
    const bool isQuote = mode == TOrderMode::Quote;
    const bool isClosed = isQuote ? order.IsQuoteFinal() : order.IsOrderFinal();
    // TakeCopiedPrices and AddNewItems work on a copy, so the wizard that EditDocument opens next
    // still gets the order as it was stored.
    TOrder whole;
    whole.CopyFrom(order);
    if (isQuote)
        whole.TakeCopiedPrices();
    const bool isBegun = isQuote ? whole.GetTime(ORDERTAB::O_CTIME).isValid() : whole.WasOrdered();
    const TOrderPricing pricing(GetDbs(), *m_config);
    // Nothing is told of a closed document, of one that no wizard has made yet, or without prices:
    // there is no former total that saving could change.
    if (isClosed || !isBegun || !pricing.HasPrices(mode))
        return;
    // New items come in before DoubtAboutTotal makes its own copy, so both totals cover the same
    // parts and differ only by prices and settings.
    pricing.AddNewItems(whole, mode);
    if (const QString doubt = DoubtAboutTotal(pricing, whole, mode); !doubt.isEmpty())
        ShowInfoMessage(
            doubt + u'\n' +
            TranslateText("!!Wenn Sie speichern, gelten die Preise und Einstellungen auf diesem Computer."));
}

void TFormQuotation::EditDocument(TOrderMode mode)
{
    const std::unique_ptr<TOrder> order = CopySelectedOrder();
    if (!order)
        return;
    TellNewTotal(*order, mode);
    // The wizard may stay open for long, and the selection may move meanwhile. The saved copy is
    // shown only if its order is still selected; else the page is renewed for whatever is selected
    // now.
    const bool isSaved =
        mode == TOrderMode::Quote ? ShowQuoteWizard(*this, *order) : ShowOrderWizard(*this, *order);
    if (isSaved && m_orders->IsSelected(order->GetId()))
        ShowOrder(order.get());
    else
        OrdersSelectionChanged();
}

// Printing and exporting close what a wizard has made.
bool TFormQuotation::IsToClose(const TOrder& order) const
{
    // Depends on m_documentKind, so PrintDocument and ExportDocument set it first. An order
    // without O_CTIME isn't closed by printing or exporting, nor is one that is already final for
    // this kind of document.
    const bool isClosed = m_documentKind == TOrderMode::Quote ? order.IsQuoteFinal() : order.IsOrderFinal();
    return order.GetTime(ORDERTAB::O_CTIME).isValid() && !isClosed;
}

// A document without prices can be closed at once. Otherwise a base currency is required, and
// false stops printing or exporting before anything is closed.
bool TFormQuotation::CanClose(const TOrder& order)
{
    return !order.NeedsPrices(m_documentKind) || EnsureBaseCurrency(*this, order, m_documentKind);
}

void TFormQuotation::Close(TOrder& order) const
{
    // Works on the order it is given and leaves the storing to the caller: ConfirmFinalize writes
    // the result with UpdateInDataBase, while Print uses it on its loaded data just to make the
    // pages.
    const TOrderPricing pricing(GetDbs(), *m_config);
    pricing.AddNewItems(order, m_documentKind);
    RenewParts(GetDbs(), *m_config, order);
    if (m_documentKind == TOrderMode::Order)
        return order.MakeOrderFinal();
    // Only a quote keeps the wording of its delivery term as a detail, in the viewer's language.
    // It is set before the quote becomes final.
    order.SetDetail(order_details::DeliveryTermText,
                    pricing.LookupFields.GetDeliveryTerm(order, GetConfig().GetViewerLanguage()));
    order.MakeQuoteFinal();
}

// ModalYes lets the caller go on, whether or not there was something to close. Any other result
// stops the print or export, also the one for a missing order.
int TFormQuotation::ConfirmFinalize(TOrder* order, const QString& message, const QStringList& missingPictures)
{
    if (!order)
        return ModalCancel;
    const QString doubtAboutPictures = DoubtAboutPictures(missingPictures);
    // Nothing is to be closed, so missing pictures are only told and not asked about.
    if (!IsToClose(*order)) {
        if (!doubtAboutPictures.isEmpty())
            ShowInfoMessage(doubtAboutPictures);
        return ModalYes;
    }
    if (!CanClose(*order))
        return ModalCancel;
    const TOrderPricing pricing(GetDbs(), *m_config);
    // These are the steps with which Close begins, done early so that the doubts are about the
    // document as it will be closed. If the user says no, the changes stay in this object and
    // aren't stored.
    pricing.AddNewItems(*order, m_documentKind);
    RenewParts(GetDbs(), *m_config, *order);
    const QString doubtAboutParts = DoubtAboutParts(*this, *order, m_documentKind);
    // For a quote the head is restored in a copy. The checks of the head and of the country use
    // this copy, those of parts, prices and tax the order itself.
    TOrder document;
    document.CopyFrom(*order);
    if (m_documentKind == TOrderMode::Quote)
        document.RestoreHeadOfQuote();
    // Each doubt may be an empty text. They are all collected as they come, and the empty ones are
    // taken out in one step before the question is shown.
    QStringList question = QStringList(TranslateText(message)) + DoubtsAboutHead(document, m_documentKind);
    question += {doubtAboutPictures, doubtAboutParts};
    if (m_documentKind == TOrderMode::Order && !order->WasOrdered())  // its wizard would have asked
        question += FindOrderedParts(*m_dbs, *order).Describe();
    question += DoubtAboutFields(GetConfig(), *order, m_documentKind);
    // Stays empty if the document has no prices. Then it neither makes the question a warning nor
    // accepts a country further down.
    QString doubtAboutTax;
    if (pricing.HasPrices(m_documentKind)) {
        doubtAboutTax = DoubtAboutTax(pricing, *m_config, *order, m_documentKind);
        question +=
            {DoubtAboutCurrency(pricing, *order, m_documentKind),
             DescribeRate(*order),
             doubtAboutTax,
             DoubtAboutCountry(pricing, *m_config, document, m_documentKind),
             DoubtAboutCharges(pricing, *order, m_documentKind),
             DoubtAboutPrices(*order, m_documentKind),
             NamePartsBelow("!!Diese Teile haben heute keinen Preis mehr. Es gilt der frühere:", *order,
                            pricing.FindDelisted(*order, m_documentKind)),
             DescribeTotal(pricing, *order, m_documentKind)};
    }
    question += TranslateText("!!Wollen Sie weiter machen?");
    question.removeAll({});
    // Missing pictures, changed parts and a missing tax turn the question into a warning with No
    // as its default. Other doubts, such as a missing address or price, are listed but leave Yes
    // as the default.
    const bool isLikelyWrong =
        !doubtAboutPictures.isEmpty() || !doubtAboutParts.isEmpty() || !doubtAboutTax.isEmpty();
    const int answer = ShowMessageDialog(question.join("\r\n"),
                                         isLikelyWrong ? TPromptKind::Warning : TPromptKind::Confirmation,
                                         PromptYes | PromptNo, isLikelyWrong ? PromptNo : PromptYes);
    if (answer != ModalYes)
        return answer;
    // Stored first, accepted afterwards: if storing throws, the country isn't noted as one without
    // tax.
    Close(*order);
    order->UpdateInDataBase(*m_dbs);
    if (!doubtAboutTax.isEmpty())
        AcceptCountryWithoutTax(pricing, *m_config, *order);
    ShowOrder(order);
    return ModalYes;
}

// The way back for an export: the order is returned to the state that was copied before closing.
// It is shown only if it is still selected, so a user who has moved on isn't pulled back.
void TFormQuotation::TakeBackClosing(TOrder& before, const TOrder& closed)
{
    before.TakeBackClosing(*m_dbs, closed);
    if (m_orders->IsSelected(before.GetId()))
        ShowOrder(&before);
}

// The kind must be set before Print, since IsToClose, CanClose, Close and ConfirmFinalize all read
// it from the member.
void TFormQuotation::PrintDocument(TOrderMode mode)
{
    m_documentKind = mode;
    Print();
}

// The pages are checked as closing will make them, and made again of what it has stored.
void TFormQuotation::Print()
{
    const std::unique_ptr<TOrder> order = CopySelectedOrder();
    if (!order)
        return;
    // The pages are made of data loaded by the order's id, apart from the copy above. Closing
    // data.Order here is therefore only a preview; the field list has to be built again, as it was
    // made before the closing.
    TArvOrderData data;
    data.Mode = m_documentKind;
    data.Reader = this;
    data.Load(order->GetId(), GetConfig(), *m_dbs);
    if (IsToClose(data.Order)) {
        if (!CanClose(data.Order))
            return;
        Close(data.Order);
        data.BuildFieldList(GetConfig());
    }
    // Runs with the pictures that weren't found. It closes and stores the copied order and then
    // loads the data again; false means that the user has refused. It refers to local variables of
    // this method, so it must not be called after Print has returned.
    const auto finalize = [&](const QStringList& missingPictures) {
        if (ConfirmFinalize(order.get(),
                            "!!Der Ausdruck schließt das Angebot oder die Bestellung endgültig ab.",
                            missingPictures) != ModalYes)
            return false;
        data.Load(order->GetId(), GetConfig(), *m_dbs);
        return true;
    };
    const bool isQuote = m_documentKind == TOrderMode::Quote;
    PrintOrderDocument(*this, isQuote ? TOrderDocumentKind::Quote : TOrderDocumentKind::Order, data,
                       GetDatabaseLanguage(), {.onComplete = finalize});
}

void TFormQuotation::ExportDocument(TOrderMode mode)
{
    m_documentKind = mode;
    const std::shared_ptr<TOrder> order = CopySelectedOrder();
    if (!order)
        return;
    order->DocumentKind = mode;
    // The state before closing has to be copied now, since ConfirmFinalize changes the order
    // itself.
    const auto before = std::make_shared<TOrder>();
    before->CopyFrom(*order);
    const auto close = [&](const QStringList& missingPictures) {
        return ConfirmFinalize(order.get(),
                               "!!Der Datenexport schließt das Angebot oder die Bestellung endgültig ab.",
                               missingPictures) == ModalYes;
    };
    // Holds its own shares of both orders and only a weak pointer to the page. So it may be called
    // after this method has returned, and does nothing if the page is gone.
    const auto takeBack = [page = QPointer(this), before, order] {
        if (page)
            page->TakeBackClosing(*before, *order);
    };
    RunQuoteExportDialog(*this, *order, {close, takeBack});
}
