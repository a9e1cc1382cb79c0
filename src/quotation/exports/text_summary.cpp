/*
 * Builds a quote or an order as lines of plain text. BuildTextSummary puts the document together
 * from top to bottom; FieldLine, AddressBlock and TableLines make its parts and look up captions
 * and values by keys such as "MISC.O_DISPID". Tabs set values and table cells apart, so the text
 * lines up where tab stops are eight characters wide. A document that is neither an order nor a
 * quote gets at most the line of the catalogue.
 */
#include "configuration/config.h"
#include "configuration/config_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "quotation/exports/order_value_names.h"
#include "quotation/exports/quote_export.h"

using namespace order_values;

static const QString ruler(73, u'-');

// Values stand in one column, with a tab every eight characters.
QString TFileExportQuoteBase::FieldLine(const QString& key) const
{
    // With a caption of up to 31 characters, colon included, the value starts at column 32: 5
    // characters get four tabs, 10 get three and 24 get one. A longer caption still gets one tab,
    // which keeps it apart from its value, but the value then stands further right.
    const QString caption = GetCaption(key) + u':';
    const qsizetype tabs = std::max<qsizetype>(3 - caption.size() / 8, 0) + 1;
    return caption + QString(tabs, u'\t') + GetValue(key);
}

QStringList TFileExportQuoteBase::AddressBlock(const QString& section) const
{
    QStringList lines = {ruler, GetCaption(section + u'.' + section), ruler};
    // An address may be named "Warehouse West". Above a quote's addresses, its customer stands anyway.
    const QString company = GetValue(section + ".Company");
    if (IsOrderDocument() && !company.isEmpty() && company != GetValue(section + ".Name"))
        lines += FieldLine(section + ".Company");
    for (const QString& field : addressFieldsOfExports)
        if (field != "AddrId")
            lines += FieldLine(section + u'.' + field);
    return lines;
}

QStringList TFileExportQuoteBase::TableLines(const QString& section, int rowCount,
                                             const QString& separator) const
{
    // Items have lookups of their own; a section other than positions is read as charges. The rows
    // are counted from 0 to rowCount without a check here, so the caller must pass the count that
    // belongs to the section.
    const bool hasItems = section == positions;
    const QStringList fields = hasItems ? OrderData.GetPositionFields()
                                        : OrderData.GetSectionFields(section, TFieldListKind::Charges);
    QString captions;
    for (const QString& field : fields)
        captions += GetCaption(section + u'.' + field) + separator;
    QStringList lines = {captions, {}};
    for (int row = 0; row < rowCount; ++row) {
        QString line;
        for (const QString& field : fields) {
            const QString key = section + u'.' + field;
            line += (hasItems ? GetItemValue(row, key) : GetChargeValue(row, key)) + separator;
        }
        lines += line;
    }
    return lines;
}

static QString CatalogueLine(const TArvConfig& catalogue)
{
    // Further identifiers go on lines of their own, two tabs in. They all stay in one entry of the
    // result, which may therefore contain line breaks.
    QStringList identifiers = {catalogue.GetCatalogIdentifier()};
    identifiers += catalogue.Read(keys::AuxiliaryIdentifiers);
    return TranslateText("!!CD-Kennung:") + u'\t' + identifiers.join("\r\n\t\t");
}

QStringList TFileExportQuoteBase::BuildTextSummary() const
{
    QStringList lines;
    // Besides keys, a list may hold an empty string for a blank line and the ruler for a rule.
    const auto addFields = [&](const QStringList& keys) {
        for (const QString& key : keys)
            lines += key.isEmpty() ? QString() : key == ruler ? ruler : FieldLine(key);
    };
    const auto addTitle = [&](const QString& title) { lines += {ruler, TranslateText(title), ruler}; };
    const auto addParties = [&](const QString& customer) {
        addFields({"", customer + ".KndID", customer + ".Company", customer + ".UserName"});
        lines += AddressBlock("Deliver") + AddressBlock("Bill");
    };
    // Ends with the heading of the totals, so the sums have to be added right after the call.
    const auto addBasket = [&] {
        addTitle("!!Warenkorb");
        lines += TableLines(positions, OrderData.GetPositionCount(), "\t");
        addTitle("!!Summe");
    };

    if (m_catalogue.Read(keys::ShowsCatalogIdentifier))
        lines += CatalogueLine(m_catalogue);
    if (IsOrderDocument()) {
        lines += {TranslateText("!!Bestellung"), ruler};
        addFields({"MISC.O_DISPID", "MISC.OrderNumber", "MISC.O_OFTIME", "MISC.O_CUSER", "MISC.O_COMMENT"});
        addParties("Buyer");  // the supplier's customer, also when the parts go to somebody else
        addBasket();
        addFields({"MISC.O_BASEWKZ", "MISC.O_BASELKZ", "MISC.ITEMSUM-NoTax", ruler, "MISC.TOTAL-PRICE"});
    } else if (IsQuoteDocument()) {
        lines += {TranslateText("!!Angebot"), ruler};
        addFields({"MISC.O_DISPID", "MISC.O_QFTIME", "MISC.O_CUSER", "MISC.O_COMMENT"});
        addParties("Deliver");
        addTitle("!!Zusatzinformationen");
        addFields({"MISC.DeliveryTerm", "MISC.NamedPlace", "MISC.PaymentTerm", "MISC.TransportType",
                   "MISC.Validity", "MISC.AdditionalComments"});
        addBasket();
        addFields({"MISC.O_USEWKZ", "MISC.ITEMSUM-NoTax"});
        addTitle("!!Zusatzkosten");
        lines += TableLines(charges, OrderData.GetChargeCount(), "\t\t");
        addFields({"", "MISC.AddCharge-NoTax", "MISC.AddCharge-Tax", ruler, "MISC.AddCharge-Total", ruler,
                   "MISC.TOTAL-TAX", ruler, "MISC.TOTAL-PRICE"});
    }
    return lines;
}
