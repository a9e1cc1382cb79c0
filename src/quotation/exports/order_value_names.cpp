/*
 * Keeps the tables that tie the names of order values to their captions and, for sums and address
 * fields, to the way the value is read. The caption methods of TArvOrderData and the free address
 * functions are lookups in these tables. Captions are kept as "!!" texts and go through
 * TranslateText at each call, so the language is chosen by the caller and not when a table is
 * built. Captions of unknown names fall back to the first row of a table, whereas FindMiscField
 * and FindOrderAddressFieldIndex report that nothing was found.
 */
#include "quotation/exports/order_value_names.h"

#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/exports/order_data.h"

#include <algorithm>

namespace order_values {

namespace {

// The place in this array is the index that GetOrderAddressSectionName and
// GetOrderAddressSectionCaption take, so a new order of the rows changes what a number means. The
// size has to agree with orderAddressSectionCount.
const std::array<TNamedCaption, 4> addressSections = {{{"Supplier", "!!Lieferant"},
                                                       {"Buyer", "!!Händler"},
                                                       {"Bill", "!!Rechnungsadresse"},
                                                       {"Deliver", "!!Lieferadresse"}}};

// The names are what stands behind the dot of a key: "HEADER.DEALER-LOGO" is looked up as
// "DEALER-LOGO".
const std::array<TNamedCaption, 6> headers = {{{"HEADER-INFO", "!!Zusatzinformationen"},
                                               {"HEADER-TOTALS", "!!Summen"},
                                               {"HEADER-ADDCHARGES", "!!Zusatzkosten"},
                                               {"HEADER-ADRESS", "!!Adressen"},
                                               {"HEADER-BASKET", "!!Warenkorb"},
                                               {"DEALER-LOGO", "!!Firmenlogo"}}};

// An unknown name gets the caption of the first row.
template <typename TRows>
QString CaptionOf(const TRows& rows, const QString& name, const QString& language = {})
{
    // Names must match exactly, including case. The fallback reads the first row, so a table must
    // not be empty; an unknown charge field, for example, is captioned "!!Text".
    const auto found = std::ranges::find_if(rows, [&](const auto& row) { return row.name == name; });
    return TranslateText((found == rows.end() ? *rows.begin() : *found).caption, language);
}

// Additional charges count for the quote only. For an order the sums are taken from a
// default-constructed object, which fits GetChargeCount, where an order has no charges.
TAdditionalCharges ChargesOf(const TOrder& order, TOrderMode mode)
{
    return mode == TOrderMode::Quote ? order.Charges : TAdditionalCharges();
}

}  // namespace

// Rows without a kind are fields of ORDERTAB. Only rows of kind Sum have a sumOf, in the others it
// is null, so check the kind before calling it. The first row also supplies the caption for
// unknown names in GetMiscCaption.
const std::vector<TMiscFieldValue>& MiscFieldValues()
{
    using enum TMiscKind;
    // Built once, at the first call, and constant from then on, which is why pointers to its rows
    // stay valid until the program ends.
    static const std::vector<TMiscFieldValue> fields = {
        {ORDERTAB::O_DISPID, "!!Angebotsnummer"},
        {ORDERTAB::O_COMMENT, "!!Kommentar"},
        {ORDERTAB::O_CTIME, "!!Erstellungsdatum"},
        {ORDERTAB::O_CUSER, "!!Ersteller"},
        {ORDERTAB::O_QFTIME, "!!Erstellungsdatum Angebot"},
        {ORDERTAB::O_QFUSER, "!!Ersteller Angebot"},
        {ORDERTAB::O_OFTIME, "!!Erstellungsdatum Bestellung"},
        {ORDERTAB::O_OFUSER, "!!Ersteller Bestellung"},
        {ORDERTAB::O_BASEWKZ, "!!Basiswährung"},
        {ORDERTAB::O_BASELKZ, "!!Basis-Länderkennzeichen"},
        {ORDERTAB::O_USEWKZ, "!!Verwendete Währung"},
        {ORDERTAB::O_USELKZ, "!!Verwendetes Länderkennzeichen"},
        {ORDERTAB::O_FACTOR, "!!Umrechnungsfaktor"},
        {order_details::DeliveryTerm, "!!Lieferbedingungen", DeliveryTerm},
        {order_details::NamedPlace, "!!Bestimmungsort", Detail},
        {order_details::PaymentTerm, "!!Zahlungsbedingungen", Detail},
        {order_details::Validity, "!!Angebot gültig bis", Detail},
        {order_details::TransportType, "!!Versandart", Detail},
        {order_details::AdditionalComments, "!!Zusatzvereinbarungen", Detail},
        {order_details::DiscountGroup, "!!Rabatt-Gruppe:", Detail},
        {order_details::OrderNumber, "!!Bestellnummer", Detail},
        {"POS-NO", "!!Bestellpositionsnummer", PositionNumber},
        {"ITEMSUM-NoTax", "!!Zwischensumme Warenkorbeinträge", Sum,
         [](const TOrder& order, TOrderMode mode) { return order.Basket.Sum(mode); }},
        {"ITEMSUM-Tax", "!!Steuer Warenkorbeinträge", Sum,
         [](const TOrder& order, TOrderMode mode) { return order.TaxOfItems(mode); }},
        {"ITEMSUM-Total", "!!Summe Warenkorbeinträge", Sum,
         [](const TOrder& order, TOrderMode mode) {
             // Net sum and tax have to be taken for the same mode, as the items of a quote and of
             // its order can differ.
             return order.Basket.Sum(mode) + order.TaxOfItems(mode);
         }},
        {"AddCharge-NoTax", "!!Zwischensumme Zusatzkosten", Sum,
         [](const TOrder& order, TOrderMode mode) { return ChargesOf(order, mode).NetSum(); }},
        {"AddCharge-Tax", "!!Steuer Zusatzkosten", Sum,
         [](const TOrder& order, TOrderMode mode) { return ChargesOf(order, mode).TaxSum(); }},
        {"AddCharge-Total", "!!Summe Zusatzkosten", Sum,
         [](const TOrder& order, TOrderMode mode) { return ChargesOf(order, mode).Total(); }},
        {"TOTAL-NOTAX", "!!Summe vor Steuer", Sum,
         [](const TOrder& order, TOrderMode mode) { return order.NetSum(mode); }},
        {"TOTAL-TAX", "!!Steuer", Sum,
         [](const TOrder& order, TOrderMode mode) { return order.TaxSum(mode); }},
        {"TOTAL-PRICE", "!!Gesamtsumme", Sum,
         [](const TOrder& order, TOrderMode mode) { return order.Total(mode); }}};
    return fields;
}

const TMiscFieldValue* FindMiscField(const QString& name)
{
    // The result points into the static table: the caller doesn't own it and may keep it.
    const auto found = std::ranges::find(MiscFieldValues(), name, &TMiscFieldValue::name);
    return found == MiscFieldValues().end() ? nullptr : &*found;
}

const std::array<TAddressValue, 14>& AddressValues()
{
    // The position is the public field index, from 0 for "KndID" to 13 for "AddrId", and must
    // agree with orderAddressFieldCount. Take care with the members: "Name" reads PlaceName,
    // "UserName" reads Name2, and TArvBestAdress::Name belongs to "Company".
    static const std::array<TAddressValue, 14> values = {
        {{"KndID", "!!Kundennummer", &TArvBestAdress::KndID},
         {"Name", "!!Name", &TArvBestAdress::PlaceName},
         {"UserName", "!!Benutzer", &TArvBestAdress::Name2},
         {"Contact", "!!Kontakt / Abteilung", &TArvBestAdress::Contact},
         {"Street", "!!Straße / Postfach", &TArvBestAdress::Street},
         {"Zip", "!!PLZ", &TArvBestAdress::Zip},
         {"City", "!!Ort", &TArvBestAdress::City},
         {"Country", "!!Country", &TArvBestAdress::Country},
         {"Phone", "!!Telefon", &TArvBestAdress::Phone},
         {"Fax", "!!Fax", &TArvBestAdress::Fax},
         {"Email", "!!E-Mail", &TArvBestAdress::Email},
         {"Url", "!!URL", &TArvBestAdress::Url},
         {"Company", "!!Firma", &TArvBestAdress::Name},
         {"AddrId", "!!Kunden-ID", &TArvBestAdress::AdressId}}};
    return values;
}

QString FormatStoredDate(const QString& text)
{
    // Only the first eight characters count, so "20240305143000" is read as "20240305" and shown
    // as 5 March 2024 in the date format of the default locale.
    const QLocale locale;
    return locale.toString(YYYYMMDDToDate(text.left(8)).date(), LocalDateFormat(locale));
}

}  // namespace order_values

using namespace order_values;

// A negative index turns into a huge size_t, so at() throws for it just as for one beyond the end.
QString GetOrderAddressSectionName(int index) { return addressSections.at(size_t(index)).name; }

QString GetOrderAddressSectionCaption(int index)
{
    return TranslateText(addressSections.at(size_t(index)).caption);
}

QString GetOrderAddressFieldName(int index) { return AddressValues().at(size_t(index)).name; }

QString GetOrderAddressFieldCaption(int index, const QString& language)
{
    return TranslateText(AddressValues().at(size_t(index)).caption, language);
}

std::optional<int> FindOrderAddressFieldIndex(const QString& name)
{
    const auto found = std::ranges::find(AddressValues(), name, &TAddressValue::name);
    // The distance from the start is the index: "Street" is the fifth row and gives 4.
    return found == AddressValues().end() ? std::nullopt
                                          : std::optional(int(found - AddressValues().begin()));
}

int FindOrderAddressFieldIndexOrZero(const QString& name)
{
    // 0 is also the index of "KndID", so this result can't tell an unknown name from that field.
    // Use FindOrderAddressFieldIndex where the difference matters.
    return FindOrderAddressFieldIndex(name).value_or(0);
}

QString TArvOrderData::GetMiscCaption(const QString& name, const QString& language)
{
    return CaptionOf(MiscFieldValues(), name, language);
}

QString TArvOrderData::GetChargeFieldCaption(const QString& name, const QString& language)
{
    return CaptionOf(chargeFields, name, language);
}

QString TArvOrderData::GetAddressFieldCaption(const QString& name, const QString& language)
{
    return CaptionOf(AddressValues(), name, language);
}

QString TArvOrderData::GetHeaderCaption(const QString& key) const
{
    return CaptionOf(headers, TextAfterChar(key, u'.'));
}

QString TArvOrderData::GetSectionCaption(const QString& section) const
{
    if (section == positions)
        return TranslateText("!!Bestellpositionen");
    if (section == misc)
        return TranslateText("!!sonstige Bestellfelder");
    if (section == charges)
        return TranslateText("!!Zusatzkosten");
    // The name is checked first because CaptionOf would give an unknown section the caption of
    // "Supplier". GetFieldCaption relies on the empty text to recognise sections that don't exist.
    const bool isAddress =
        std::ranges::find(addressSections, section, &TNamedCaption::name) != addressSections.end();
    return isAddress ? CaptionOf(addressSections, section) : QString();
}

QString TArvOrderData::GetFieldCaption(const QString& section, const QString& field,
                                       const QString& language) const
{
    // Columns of the parts list bring their own captions, so they are tried before the tables.
    if (const TStuecklistenFeld* column = FindPositionField(section, field))
        return column->GetCaption(language);
    if (section == misc)
        return GetMiscCaption(field, language);
    if (section == charges)
        return GetChargeFieldCaption(field, language);
    // What is left is either an address section or has no caption. Without the test for positions,
    // an unknown column of "POS" would be captioned like an address field, since that section has
    // a caption too.
    return GetSectionCaption(section).isEmpty() || section == positions
               ? QString()
               : GetAddressFieldCaption(field, language);
}
