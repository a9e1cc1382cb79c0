/*
 * Builds the list of fields for a closed quote or order, fills in values and captions from
 * OrderData, and hands them out as one header list and one list per item. The name of a field
 * decides where its value comes from: header fields are "section.field", while basket fields also
 * carry the numbers of item, column and charge, which ParseBasketKey takes apart again. OrderData
 * must be loaded before PrepareFields, which adds all names first and fills them last. A document
 * that is neither a closed quote nor a closed order gets its number as the only default header
 * field.
 */
#include "quotation/exports/quote_export.h"

#include "database/catalogue_database.h"
#include "foundation/text/text.h"
#include "quotation/exports/order_value_names.h"

using namespace order_values;

namespace {

struct THeaderField
{
    QString name;
    // False asks for the stored form, as for dates and amounts here; formatsAll in FillFieldValues
    // overrides it.
    bool isFormatted = true;
};

QList<THeaderField> AddressFieldsOf(const QString& section)
{
    QList<THeaderField> fields;
    for (const QString& name : addressFieldsOfExports)
        fields += {section + u'.' + name};
    return fields;
}

QList<THeaderField> QuoteHeader()
{
    // The order of the fields is the order of the values in the header. There are 5 + 20 + 12 = 37
    // of them, and OrderHeader has to keep the same number.
    return QList<THeaderField>{{"MISC.O_DISPID"},
                               {"MISC.O_QFTIME", false},
                               {"Deliver.KndID"},
                               {"Deliver.Company"},
                               {"Deliver.UserName"}} +
           AddressFieldsOf("Bill") + AddressFieldsOf("Deliver") +
           QList<THeaderField>{{"MISC.DeliveryTerm"},
                               {"MISC.NamedPlace"},
                               {"MISC.TransportType"},
                               {"MISC.Validity", false},
                               {"MISC.AdditionalComments"},
                               {"MISC.O_CUSER"},
                               {"MISC.O_USEWKZ"},
                               {"MISC.AddCharge-NoTax", false},
                               {"MISC.AddCharge-Tax", false},
                               {"MISC.TOTAL-TAX", false},
                               {"MISC.AddCharge-Total", false},
                               {"MISC.TOTAL-PRICE", false}};
}

// An order has as many fields as a quote; those that it lacks are empty.
QList<THeaderField> OrderHeader()
{
    // 5 + 20 + 6 + 1 + 5 = 37 fields, as in QuoteHeader. The six empty ones put the currency in
    // the 32nd place, where a quote has MISC.O_USEWKZ, so a change to one list needs a matching
    // change in the other.
    QList<THeaderField> fields = QList<THeaderField>{{"MISC.O_DISPID"},
                                                     {"MISC.O_OFTIME", false},
                                                     {"Buyer.KndID"},
                                                     {"Buyer.Company"},
                                                     {"Buyer.UserName"}} +
                                 AddressFieldsOf("Bill") + AddressFieldsOf("Deliver");
    // Counts on through both calls, which gives ALL.Dummy0 to ALL.Dummy5 and then ALL.Dummy6 to
    // ALL.Dummy10, so no name occurs twice.
    int number = 0;
    const auto addEmptyFields = [&](int count) {
        for (; count > 0; --count)
            fields += {"ALL.Dummy" + QString::number(number++)};
    };
    addEmptyFields(6);
    fields += {"MISC.O_BASEWKZ"};
    addEmptyFields(5);
    return fields;
}

}  // namespace

const TArvConfig& TFileExportQuoteBase::QuotationConfig() const { return m_quotation.GetConfig(); }

bool TFileExportQuoteBase::IsQuoteDocument() const
{
    // Both conditions are needed: the mode says which document is asked for, the other whether
    // that document has been closed.
    return OrderData.Mode == TOrderMode::Quote && OrderData.IsQuoteFinal();
}

bool TFileExportQuoteBase::IsOrderDocument() const
{
    return OrderData.Mode == TOrderMode::Order && OrderData.IsOrderFinal();
}

// An order names the currency of its amounts where it would name the base currency.
QString TFileExportQuoteBase::ShownKey(const QString& key) const
{
    // Only the source of value and caption changes, the field keeps its name. If an order has the
    // base currency CHF and amounts in EUR, MISC.O_BASEWKZ shows EUR.
    const TOrder& order = OrderData.Order;
    if (OrderData.Mode == TOrderMode::Quote || order.GetCurrency() == order.GetFieldText(ORDERTAB::O_BASEWKZ))
        return key;
    if (key == "MISC.O_BASEWKZ")
        return "MISC.O_USEWKZ";
    return key == "MISC.O_BASELKZ" ? QString("MISC.O_USELKZ") : key;
}

QString TFileExportQuoteBase::GetValue(const QString& key, bool isFormatted) const
{
    // Keys of the header section stand for pictures, so their value is a picture file and
    // isFormatted has no effect.
    if (key.startsWith(header + u'.'))
        return OrderData.GetPictureFile(key);
    return OrderData.GetValue(m_catalogue, {.key = ShownKey(key), .isFormatted = isFormatted});
}

QString TFileExportQuoteBase::GetItemValue(int item, const QString& key, bool isFormatted) const
{
    // The item is counted among those included in the current mode, as in GetPositionCount. Its
    // keys don't go through ShownKey.
    return OrderData.GetValue(m_catalogue, {.key = key, .position = item, .isFormatted = isFormatted});
}

QString TFileExportQuoteBase::GetChargeValue(int charge, const QString& key, bool isFormatted) const
{
    return OrderData.GetValue(m_catalogue, {.key = key, .charge = charge, .isFormatted = isFormatted});
}

QString TFileExportQuoteBase::GetCaption(const QString& key) const
{
    const QString section = TextBeforeChar(key, u'.');
    const QString field = TextAfterChar(ShownKey(key), u'.');
    // Equal halves, as in "POS.POS", mean the section itself and not one of its fields.
    if (section == field)
        return OrderData.GetSectionCaption(section);
    if (section == header)
        return OrderData.GetHeaderCaption(key);
    return OrderData.GetFieldCaption(section, field, m_catalogue.GetViewerLanguage());
}

void TFileExportQuoteBase::PrepareFields(bool formatsAll)
{
    // This step comes first because it empties the list. Filling comes last because it only
    // reaches fields already in the list, including those that a derived class adds in
    // AddFormatFields.
    AddDefaultHeaderFields();
    AddBasketFields();
    AddFormatFields();
    FillFieldValues(formatsAll);
}

void TFileExportQuoteBase::AddDefaultHeaderFields()
{
    Fields.Clear();
    QList<THeaderField> fields = {{"MISC.O_DISPID"}};
    if (IsQuoteDocument())
        fields = QuoteHeader();
    else if (IsOrderDocument())
        fields = OrderHeader();
    for (const THeaderField& field : fields)
        Fields.Add({.Name = field.name, .Formatted = field.isFormatted});
}

static QString BasketFieldName(int item, int posField, const QString& key)
{
    // The -1 is the place of the charge, which these fields don't have.
    return "BASKET." + QString::number(item) + u'.' + QString::number(posField) + ".-1." + key;
}

void TFileExportQuoteBase::AddBasketFields()
{
    const QStringList posFields = OrderData.GetSectionFields(positions, TFieldListKind::All);
    for (int item = 0; item < OrderData.GetPositionCount(); ++item) {
        // Each item starts with the number of the document, so that its line can be matched to the
        // header. The -1 for the column marks it as a value of the whole order.
        Fields.Add({.Name = BasketFieldName(item, -1, "MISC.O_DISPID"), .ItemIndex = item});
        for (int i = 0; i < posFields.size(); ++i)
            Fields.Add({.Name = BasketFieldName(item, i, positions + u'.' + posFields[i]),
                        .Formatted = false,
                        .ItemIndex = item,
                        .PosFieldIndex = i});
    }
}

std::optional<TBasketKey> TFileExportQuoteBase::ParseBasketKey(const QString& name)
{
    // "BASKET.2.3.-1.POS.MAT.M_BESTNR" gives item 2, column 3, charge -1 and the key
    // "POS.MAT.M_BESTNR", whose own dots are put back by the join. Six parts are the least: the
    // prefix, three numbers, and a key of section and field.
    const QStringList parts = name.split(u'.');
    if (parts.size() < 6)
        return std::nullopt;
    const auto number = [&](int part) {
        bool isNumber = false;
        const int value = parts[part].toInt(&isNumber);
        // Text that is no number counts as -1, which means "none" to FillFieldValues.
        return isNumber ? value : -1;
    };
    return TBasketKey{number(1), number(2), number(3), parts.mid(4).join(u'.')};
}

void TFileExportQuoteBase::FillFieldValues(bool formatsAll)
{
    for (TExportField& field : Fields) {
        // This can only switch formatting on, so a later call with false leaves fields formatted
        // that an earlier one marked.
        field.Formatted |= formatsAll;
        if (field.IsHeaderField()) {
            field.Value = GetValue(field.Name, field.Formatted);
            field.Caption = GetCaption(field.Name);
        } else if (const auto basketKey = ParseBasketKey(field.Name)) {
            const auto& [item, posField, charge, key] = *basketKey;
            // The column decides before the charge, and with neither the key belongs to the whole
            // order. Items and charges get no caption here.
            if (posField != -1) {
                field.Value = GetItemValue(item, key, field.Formatted);
            } else if (charge != -1) {
                field.Value = GetChargeValue(charge, key, field.Formatted);
            } else {
                field.Value = GetValue(key, field.Formatted);
                field.Caption = GetCaption(key);
            }
        }
    }
}

void TFileExportQuoteBase::AddEgoFields()
{
    for (const QString& name : {QString("MISC.OrderNumber"), QString("Deliver.AddrId")})
        Fields.AddOrUpdate({.Name = name});
    // Fills the whole list again, not just the two added fields.
    FillFieldValues(false);
}

// The line of an order has no other place for the company of an address than its name. A quote's stands
// before.
QStringList TFileExportQuoteBase::CollectHeaderValues() const
{
    QStringList values;
    for (const TExportField& field : Fields)
        if (field.IsHeaderField()) {
            // The dot matters: "Bill.Name" matches, "Buyer.UserName" doesn't. The substitute goes
            // into the returned list only; the field itself stays empty.
            const bool isWithoutName =
                IsOrderDocument() && field.Value.isEmpty() && field.Name.endsWith(".Name");
            values += isWithoutName ? GetValue(TextBeforeChar(field.Name, u'.') + ".Company") : field.Value;
        }
    return values;
}

std::vector<QStringList> TFileExportQuoteBase::CollectBasketValues() const
{
    // Sized by the current number of items, so the mode must not change after PrepareFields: at()
    // throws for an item beyond the end.
    std::vector<QStringList> values(size_t(OrderData.GetPositionCount()));
    for (const TExportField& field : Fields)
        if (field.IsBasketField())
            values.at(size_t(field.ItemIndex)) += field.Value;
    return values;
}
