/*
 * Answers what an export asks about a quote or order, by keys made of a section, a point and a
 * field. Load comes first and depends on Mode: it reads the order, notes whether the document is
 * closed, and builds UsedFields, from which the lists of sections and fields are taken. GetValue
 * then splits a key and passes it to the method for items, charges, addresses or the miscellaneous
 * values. Addresses are read when first asked for and kept until the next Load.
 */
#include "quotation/exports/order_data.h"

#include "configuration/built_in_tables.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "frame/arv_form.h"
#include "orders/order_fields.h"
#include "quotation/exports/order_value_names.h"
#include "quotation/pricing/basket_columns.h"
#include "quotation/pricing/price_texts.h"
#include "quotation/pricing/selection_lists.h"
#include "quotation/quotation_keys.h"
#include "quotation/records/order_addresses.h"

using namespace order_values;

void TArvOrderData::AddUsedField(const QString& section, const QString& field)
{
    // Keys keep the order in which they were first added, and the lists of sections and fields
    // follow it.
    if (const QString key = section + u'.' + field; !UsedFields.contains(key))
        UsedFields += key;
}

// The fields of the maker's orders, with the price that the customer or the dealer pays: the catalogue's may
// be in another currency.
static TStuecklistenFelder ReadFieldsForPrograms(const TArvConfig& catalogue, TOrderMode mode)
{
    TStuecklistenFelder fields = ReadOrderFields(catalogue);
    // Only the key is exchanged; the field keeps its place in the list and its other settings.
    for (TStuecklistenFeld& field : fields)
        if (field.GetValueKey() == JoinTableField(PREISE, PREISE::P_PREIS))
            field.key = JoinTableField(ORDERITEM, FieldsOf(mode).itemPrice);
    return fields;
}

// Collects the columns of the items first, then registers all keys in a fixed order: items,
// charges, addresses, miscellaneous.
void TArvOrderData::BuildFieldList(const TArvConfig& catalogue)
{
    ClearUsedFields();
    PositionFields = {};
    const bool isForOrder = IsOrderFinal() && Mode == TOrderMode::Order;
    // A complete record takes only the fields stored for its own kind of document. Any other takes
    // those of the quote, and then those of the order that are still missing.
    if (!Order.IsComplete() || !isForOrder)
        PositionFields.AddMissing(ReadStoredBasketFields(catalogue, TOrderMode::Quote));
    if (!Order.IsComplete() || isForOrder)
        PositionFields.AddMissing(ReadStoredBasketFields(catalogue, TOrderMode::Order));
    // With a Reader the fallback is the columns of the printout, otherwise those of the maker's
    // orders with the price exchanged.
    if (PositionFields.Count() == 0)  // the maker has named none
        PositionFields = Reader && m_dbs ? PrintedBasketFields(catalogue, m_dbs->GetConfig(), Mode, Order)
                                         : ReadFieldsForPrograms(catalogue, Mode);

    for (const QString& field : GetOrderFieldKeys(PositionFields))
        AddUsedField(positions, field);
    for (const TNamedCaption& field : chargeFields)
        AddUsedField(charges, field.name);
    for (int section = 0; section < orderAddressSectionCount; ++section)
        for (int field = 0; field < orderAddressFieldCount; ++field)
            AddUsedField(GetOrderAddressSectionName(section), GetOrderAddressFieldName(field));
    for (const TMiscFieldValue& field : MiscFieldValues())
        AddUsedField(misc, field.name);
}

// Keeps a pointer to quotation, which therefore has to outlive the later requests for addresses
// and delivery terms. The cached addresses belong to the order loaded before and are dropped.
void TArvOrderData::Load(const QString& orderId, const TArvConfig& catalogue, TArvDbs& quotation)
{
    m_dbs = &quotation;
    m_addresses = {};
    Order.LoadById(quotation, orderId);
    // A quote also counts as closed once its order is closed. GetAddressValue decides by this
    // which address it reads.
    m_isClosed = IsOrderFinal() || (Mode == TOrderMode::Quote && IsQuoteFinal());
    if (Mode == TOrderMode::Quote) {
        Order.RestoreHeadOfQuote();
        LeaveOutOrder();
    }
    // Comes last, since it needs the loaded order and m_dbs.
    BuildFieldList(catalogue);
}

// A quote is for the customer, who isn't told where the dealer buys.
void TArvOrderData::LeaveOutOrder()
{
    // The fields of the record and RecipientAddress are both emptied, because GetAddressValue
    // passes both on when it reads an address.
    for (const QString& field : {ORDERTAB::O_SUPPLID, ORDERTAB::O_SUPPLADR, ORDERTAB::O_OFUSER})
        Order.SetFieldText(field, {});
    Order.RecipientAddress = {TAddressKind::Recipient};
    Order.SetDetail(order_details::OrderNumber, {});
}

static bool IsListed(const QString& section, TFieldListKind kind)
{
    // The miscellaneous section belongs to both lists. Charges appear only under their own kind:
    // even TFieldListKind::All leaves them out.
    return kind == TFieldListKind::Charges ? section == charges || section == misc : section != charges;
}

QStringList TArvOrderData::GetSections(TFieldListKind kind) const
{
    QStringList sections;
    for (const QString& key : UsedFields)
        if (const QString section = TextBeforeChar(key, u'.'); IsListed(section, kind))
            sections += section;
    sections.removeDuplicates();
    return sections;
}

// Empty when the section isn't listed under this kind, for example for charges with
// TFieldListKind::All.
QStringList TArvOrderData::GetSectionFields(const QString& section, TFieldListKind kind) const
{
    QStringList fields;
    for (const QString& key : UsedFields)
        if (TextBeforeChar(key, u'.') == section && IsListed(section, kind))
            fields += TextAfterChar(key, u'.');
    return fields;
}

const TStuecklistenFeld* TArvOrderData::FindPositionField(const QString& section, const QString& key) const
{
    // Relies on GetOrderFieldKeys giving the keys in the order of PositionFields, so that the
    // index of a key is also that of its field.
    const qsizetype index = section == positions ? GetOrderFieldKeys(PositionFields).indexOf(key) : -1;
    return index < 0 ? nullptr : &PositionFields.GetItem(int(index));
}

// An unknown section gives an empty text, as does a position or charge outside its list.
QString TArvOrderData::GetValue(const TArvConfig& catalogue, const TOrderValueRequest& request) const
{
    const QString section = TextBeforeChar(request.key, u'.');
    const QString field = TextAfterChar(request.key, u'.');
    if (section == positions) {
        // request.position counts only the items that are included in this kind of document, so it
        // has to be translated into an index of the whole basket.
        const int item = Order.Basket.IndexOfIncluded(Mode, request.position);
        return item < 0 ? QString()
                        : GetPositionValue(catalogue, Order.Basket.GetItem(item), field, request.isFormatted);
    }
    if (section == charges)
        return GetChargeValue(catalogue, request.charge, field);
    if (section == misc)
        return GetMiscValue(catalogue, request, field);
    for (int i = 0; i < orderAddressSectionCount; ++i)
        if (section == GetOrderAddressSectionName(i))
            return GetAddressValue(i, field);
    return {};
}

QString TArvOrderData::GetPositionValue(const TArvConfig& catalogue, const TBasketItem& item,
                                        const QString& field, bool isFormatted) const
{
    const TFieldKey name = ParseFieldKey(field);
    const TStuecklistenFeld* listed = FindPositionField(positions, field);
    // A field that isn't among PositionFields can still be asked for: a column is then made up
    // from the parts of its key alone.
    const TStuecklistenFeld column =
        listed ? *listed : TStuecklistenFeld{.key = name.key, .isUsageField = name.isFlagged};
    const QString text = Reader ? GetReadableItemText(*Reader, Order, Mode, item, column)
                                : GetItemText(catalogue, Order, Mode, item, column.GetValueKey());
    // An empty discount stays empty instead of showing a lone percent sign.
    return isFormatted && IsOrderItemDiscountField(column.key) && !text.isEmpty() ? text + " %" : text;
}

QString TArvOrderData::GetChargeValue(const TArvConfig& catalogue, int index, const QString& field) const
{
    if (index < 0 || index >= GetChargeCount())
        return {};
    const TAdditionalCharge& charge = Order.Charges.GetItem(index);
    // The fields are known by their place in chargeFields: description, amount, tax. Changing the
    // order of that table changes what is returned here. Amount and tax are formatted whatever the
    // request says.
    if (field == chargeFields[0].name)
        return charge.description;
    if (field == chargeFields[1].name)
        return FormatPriceValue(catalogue, Order.GetCurrency(), charge.amount);
    return field == chargeFields[2].name ? FormatDecimals(RoundTax(charge.tax), 1, 3) + " %" : QString();
}

// Both closing times, O_QFTIME and O_OFTIME, show when the document itself was closed.
static QString ShownTimeField(const TOrder& order, TOrderMode mode, const QString& field)
{
    // Other fields pass unchanged. For an order that is still open, on a closed quote, a request
    // for O_OFTIME gives O_QFTIME; when neither is closed, the field asked for stays.
    if (field != ORDERTAB::O_QFTIME && field != ORDERTAB::O_OFTIME)
        return field;
    if (mode == TOrderMode::Order && order.IsOrderFinal())
        return ORDERTAB::O_OFTIME;
    return order.IsQuoteFinal() ? ORDERTAB::O_QFTIME : field;
}

QString TArvOrderData::GetMiscValue(const TArvConfig& catalogue, const TOrderValueRequest& request,
                                    const QString& name) const
{
    // From here on only the exchanged field counts, for the lookup as well as for reading the
    // value.
    const QString field = ShownTimeField(Order, Mode, name);
    const TMiscFieldValue* described = FindMiscField(field);
    if (!described)
        return {};
    switch (described->kind) {
    case TMiscKind::OrderField: {
        // Currency and country are asked from the order itself and not read as stored text, which
        // may be empty.
        if (field == ORDERTAB::O_USEWKZ)  // older quotes in the base currency may lack both
            return Order.GetCurrency();
        if (field == ORDERTAB::O_USELKZ)
            return Order.GetCountry();
        const QString text = Order.GetFieldText(field);
        const bool isDate = field == ORDERTAB::O_QFTIME || field == ORDERTAB::O_OFTIME;
        return request.isFormatted && isDate ? FormatStoredDate(text) : text;
    }
    case TMiscKind::Detail: {
        const QString text = Order.GetDetail(field);
        return request.isFormatted && field == order_details::Validity ? FormatStoredDate(text) : text;
    }
    case TMiscKind::DeliveryTerm:
        return GetDeliveryTerm(catalogue);
    case TMiscKind::PositionNumber:
        // Positions count from 0, but the printed number starts at 1: position 0 gives "1".
        return QString::number(request.position + 1);
    case TMiscKind::Sum: {
        const double sum = described->sumOf(Order, Mode);
        // Unformatted, the sum is a bare number with a dot and without a currency, still rounded
        // to cents so that fractions from the calculation don't show.
        return request.isFormatted ? FormatPriceValue(catalogue, Order.GetCurrency(), sum)
                                   : FloatToTextWithDot(RoundToCents(sum));
    }
    }
    return {};
}

QString TArvOrderData::GetDeliveryTerm(const TArvConfig& catalogue) const
{
    // The terms depend on the dealer's settings, so before Load there is no database to ask and
    // the text is empty.
    return m_dbs ? ReadLookupFields(catalogue, m_dbs->GetConfig())
                       .GetDeliveryTerm(Order, catalogue.GetViewerLanguage())
                 : QString();
}

TAddressKind TArvOrderData::KindOf(int section) const
{
    // The order has to match the section numbers of GetOrderAddressSectionName. A number outside
    // the four makes at() throw.
    static constexpr std::array kinds = {TAddressKind::Recipient, TAddressKind::Sender, TAddressKind::Invoice,
                                         TAddressKind::Delivery};
    const TAddressKind kind = kinds.at(size_t(section));
    // An order that isn't shipped directly goes to the dealer.
    const bool goesToDealer = Mode == TOrderMode::Order && !Order.GetFlag(ORDERTAB::O_DIRECT);
    return kind == TAddressKind::Delivery && goesToDealer ? TAddressKind::Sender : kind;
}

QString TArvOrderData::GetAddressValue(int section, const QString& field) const
{
    const std::optional<int> index = FindOrderAddressFieldIndex(field);
    if (!index || !m_dbs)
        return {};
    const TAddressKind kind = KindOf(section);
    // The cache goes by kind and not by section: in an order that isn't shipped directly, delivery
    // and sender share one entry, and the address is read only once.
    std::optional<TArvBestAdress>& address = m_addresses.at(size_t(kind));
    // A closed document takes its address from ReadClosedAddress, an open one from
    // ReadPresentAddress. Later requests for other fields use the same address.
    if (!address)
        address = (m_isClosed ? ReadClosedAddress : ReadPresentAddress)(*m_dbs, Order.GetRecord(),
                                                                        Order.AddressOf(kind));
    // The entry of AddressValues names the member to read, so that table has to keep the order of
    // the indexes that FindOrderAddressFieldIndex gives.
    return (*address).*AddressValues().at(size_t(*index)).value;
}

bool TArvOrderData::IsNumber(const QString& key) const
{
    const TFieldKey name = ParseFieldKey(TextAfterChar(key, u'.'));
    // Outside the items only amount and tax of a charge count as numbers; the sums of the
    // miscellaneous section don't.
    if (TextBeforeChar(key, u'.') != positions)
        return key == "ADDCHARGES.AMOUNT" || key == "ADDCHARGES.TAX";
    return name.key == JoinTableField(KATALOG, KATALOG::K_MENGE) || IsOrderItemPriceField(name.key) ||
           IsOrderItemNumberField(name.key) ||
           (Reader && Reader->GetVis().GetFieldTypeByKey(name.key) == TDataType::Price);
}

// What people read leaves out the columns that tell whether an item is in the quote or the order: all that it
// shows are.
QStringList TArvOrderData::GetPositionFields() const
{
    QStringList fields = GetSectionFields(positions, TFieldListKind::All);
    // Both columns are removed whatever the Mode, since BuildFieldList may have put the fields of
    // quote and order together.
    for (const TOrderMode mode : {TOrderMode::Quote, TOrderMode::Order})
        fields.removeAll(JoinTableField(ORDERITEM, FieldsOf(mode).included));
    return fields;
}

QStringList TArvOrderData::GetDetailFields() const
{
    // A quote adds the currency to the general list, while an order replaces that list with its
    // own.
    if (Mode == TOrderMode::Quote)
        return IArvOrderData::GetDetailFields() + QStringList{ORDERTAB::O_USEWKZ};
    return {order_details::OrderNumber, ORDERTAB::O_OFTIME, ORDERTAB::O_COMMENT, ORDERTAB::O_USEWKZ};
}

// Additional charges belong to the quote only. The supplier knows the tax of an order, which has none here
// unless it was typed.
QStringList TArvOrderData::GetTotalFields() const
{
    if (Mode == TOrderMode::Quote)
        return IArvOrderData::GetTotalFields();
    // With a tax sum of 0, only the total without tax is shown; otherwise total, tax and price
    // with tax appear together.
    return Order.TaxSum(Mode) == 0 ? QStringList("TOTAL-NOTAX")
                                   : QStringList{"TOTAL-NOTAX", "TOTAL-TAX", "TOTAL-PRICE"};
}

QString TArvOrderData::GetPictureFile(const QString& key) const
{
    // The logo is the only picture known here. Its path is returned as it is set, without a check
    // that the file exists.
    return m_dbs && key == dealerLogo ? m_dbs->GetConfig().Read(keys::DealerLogo) : QString();
}
