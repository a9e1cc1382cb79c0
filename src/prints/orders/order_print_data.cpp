/*
 * Answers the fields of an order layout with values of one order. FillFields sorts the fields by
 * kind and sends the ordinary ones to GetValue, which makes whole blocks itself and passes other
 * keys to the order together with the current position and charge. The tables move these two
 * cursors, so the same key gives another value on the next row.
 */
#include "prints/orders/order_print_data.h"

#include "frame/plugin_manager.h"
#include "prints/print_fields.h"

// Only a reference to the order is kept, so the order must outlive this object.
TPrintDataObjectBestell::TPrintDataObjectBestell(const TArvSession& session, const IArvOrderData& order,
                                                 TOrderDocumentKind kind, const QString& language)
    : TPrintDataObjectBase(session),
      m_order(order),
      m_kind(kind),
      m_language(language)
{}

QString TPrintDataObjectBestell::GetValue(const QString& key) const
{
    const auto [section, field] = SplitTableField(key);
    // The part after the section decides: "Buyer.ADDRESS" is the address block of Buyer, and
    // "Buyer.M" would go on to the order as a plain key.
    if (field == u"ADDRESS")
        return GetOrderAddressText(m_order, GetConfig(), section);
    // The caption depends on the address, so that no heading stands above an empty block.
    if (field == u"CAPTION")
        return GetOrderAddressText(m_order, GetConfig(), section).isEmpty()
                   ? QString()
                   : m_order.GetSectionCaption(section);
    if (field == u"DETAILS")
        return GetOrderDetailsText(m_order, GetConfig());
    const QString value = m_order.GetValue(GetConfig(), {key, Position.index, Charge.index});
    // Only numbers of positions get the dash. An empty text column stays empty, and so does a
    // missing sum in MISC.
    return value.isEmpty() && section == u"POS" && m_order.IsNumber(key) ? missingNumber : value;
}

QString TPrintDataObjectBestell::NoticeOfMissingPicture(const QString& fileName)
{
    // A picture that is missing on several pages is listed once.
    if (!m_missingPictures.contains(fileName))
        m_missingPictures += fileName;
    return {};
}

void TPrintDataObjectBestell::FillFields(const TPrintFields& fields)
{
    for (TPrintPropertyTextDataField* field : fields) {
        if (field->Kind == TTextDataKind::Function)
            field->Value = GetPlaceholderValue(field->Name);
        else if (field->Kind == TTextDataKind::Variable)
            field->Value = GetVariable(field->Name);
        else if (field->Kind == TTextDataKind::FixedText)
            field->Value = field->Name;
        else if (const auto plugin = SplitBracketedField(field->Name))
            field->Value = GetPluginFieldValue(plugin->table, plugin->field);
        else
            field->Value = GetValue(field->Name).replace(u'\n', "\r\n");
    }
}

QString TPrintDataObjectBestell::GetPluginFieldValue(const QString& table, const QString& field)
{
    // Without a plugin manager, or without an answer from it, the field is empty.
    if (!GetPluginManager())
        return {};
    return GetPluginManager()
        ->FindPrintFieldValue({.table = table,
                               .field = field,
                               .record = {},
                               .recordTable = {},
                               .printContext = int(TPrintContext::Order),
                               .language = m_language})
        .value_or(QString());
}
