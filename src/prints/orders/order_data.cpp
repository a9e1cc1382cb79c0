/*
 * Turns the values of an order into blocks of text with one field to a line, and names the fields
 * that stand above and below the positions unless an implementation overrides the lists. Both text
 * functions ask the order for each value, and for a caption in the viewer's language where needed.
 * Empty entries are dropped at the end, so an order without values gives an empty text.
 */
#include "prints/orders/order_data.h"

#include "configuration/config.h"

namespace {

// An empty value takes its caption with it, so that Joined can drop the whole entry.
QString Labelled(const QString& caption, const QString& value)
{
    return value.isEmpty() ? QString() : QString(caption + ": " + value);
}

// Works on its own copy of the list. Without the removal, a missing zip before "Berlin" would
// leave a leading space.
QString Joined(QStringList texts, const QString& separator)
{
    texts.removeAll(QString());
    return texts.join(separator);
}

}  // namespace

QStringList IArvOrderData::GetDetailFields() const
{
    return {"OrderNumber",   "O_QFTIME",    "O_COMMENT", "DeliveryTerm",      "NamedPlace",
            "TransportType", "PaymentTerm", "Validity",  "AdditionalComments"};
}

QStringList IArvOrderData::GetTotalFields() const
{
    return {"ITEMSUM-NoTax", "AddCharge-NoTax", "TOTAL-NOTAX", "TOTAL-TAX", "TOTAL-PRICE"};
}

QString GetOrderAddressText(const IArvOrderData& order, const TArvConfig& catalogue, const QString& section)
{
    const auto value = [&](const QString& field) {
        return order.GetValue(catalogue, {section + u'.' + field});
    };
    const auto labelled = [&](const QString& field) {
        return Labelled(order.GetFieldCaption(section, field, catalogue.GetViewerLanguage()), value(field));
    };
    QStringList lines = {value("Company"),  value("Name"),     value("UserName"),
                         value("Contact"),  value("Street"),   Joined({value("Zip"), value("City")}, " "),
                         value("Country"),  labelled("Phone"), labelled("Fax"),
                         value("Email"),    value("Url"),      labelled("KndID"),
                         labelled("AddrId")};
    // The first of equal lines stays in its place. Labelled lines are compared with their
    // captions, so the same number as phone and as fax stays twice if the captions differ.
    lines.removeDuplicates();  // the user may be the company
    return Joined(lines, "\n");
}

QString GetOrderDetailsText(const IArvOrderData& order, const TArvConfig& catalogue)
{
    QStringList lines;
    for (const QString& field : order.GetDetailFields())
        lines += Labelled(order.GetFieldCaption("MISC", field, catalogue.GetViewerLanguage()),
                          order.GetValue(catalogue, {"MISC." + field}));
    return Joined(lines, "\n");
}
