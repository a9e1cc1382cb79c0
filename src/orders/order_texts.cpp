#include "orders/order_texts.h"

#include "configuration/built_in_tables.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "orders/order_fields.h"
#include "printing/simple_printer.h"

namespace {

QString Joined(QStringList texts, const QString& separator)
{
    texts.removeAll(QString());
    return texts.join(separator);
}

QString Labelled(const QString& caption, const QString& value)
{
    return value.isEmpty() ? QString() : QString(TranslateText(caption) + ": " + value);
}

QString TextOf(const TArvBestAdress& address)
{
    return Joined({address.Name, address.Name2, address.Contact, address.Street,
                   Joined({address.Zip, address.City}, " "), address.Country,
                   Labelled("!!Telefon", address.Phone), Labelled("!!Fax", address.Fax), address.Email,
                   address.Url, Labelled("!!Kundennummer", address.KndID),
                   Labelled("!!Adress-ID", address.AdressId)},
                  "\n");
}

}  // namespace

std::vector<TOrderColumn> MakeOrderColumns(const TArvForm& form, const TStuecklistenFelder& fields)
{
    const TArvConfig& config = form.GetConfig();
    const QStringList keys = GetOrderFieldKeys(fields);
    std::vector<TOrderColumn> columns;
    for (int i = 0; i < fields.Count(); ++i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(field.key);
        const QString caption = field.caption.GetText(config.GetViewerLanguage());
        columns.push_back({keys[i], field,
                           caption.isEmpty() ? config.GetFieldCaptionByKey(field.key) : caption,
                           keys[i] == quantityKey || type == TDataType::Price, type == TDataType::Boolean});
    }
    return columns;
}

QString GetOrderValueText(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values)
{
    const QString value = values.Get(column.key);
    if (column.isBoolean)
        return TranslateText(TextToBool(value) ? QString("!!Ja") : "!!Nein");
    if (column.key == quantityKey || value.isEmpty())
        return FormatQuantity(value);
    const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(column.field.key);
    if (type == TDataType::Price) {
        // The user may have chosen another currency since.
        const QString currency = values.Get(currencyKey);
        if (!currency.isEmpty() && currency != GetCurrentCurrency(form.GetConfig()))
            return currency + u' ' + LocalizeDecimalText(value);
        return form.GetVis().FormatPriceValue(column.field.GetTableName(), column.field.GetFieldName(),
                                              value);
    }
    if (type == TDataType::Enumeration) {
        TArvDbs& dbs = form.GetDbs();
        const QString text =
            dbs.GetEnumText(dbs.GetEnumNameOfField(column.field.key), value, form.GetDatabaseLanguage());
        return text.isEmpty() ? value : text;
    }
    return value;
}

TOrderTexts::TOrderTexts(const TArvForm& form, const TOrderList& order, const TStuecklistenFelder& fields)
    : m_form(form),
      m_order(order),
      m_columns(MakeOrderColumns(form, fields))
{
    std::erase_if(m_columns, [](const TOrderColumn& column) { return !column.field.isVisible; });
}

QString TOrderTexts::Title() const
{
    const bool isInquiry = m_order.head.Get(BEST_H::B_ART) == orderKindInquiry;
    return Joined({TranslateText(isInquiry ? QString("!!Anfrage") : "!!Bestellung"),
                   m_order.head.Get(BEST_H::B_BETREFF)},
                  ": ");
}

// Empty when a line has no number there, or another currency: half a sum would pass for the whole.
QString TOrderTexts::TotalOf(const TOrderColumn& column) const
{
    const bool isQuantity = column.key == quantityKey;
    const bool isPrice = column.isNumber && !isQuantity;
    const auto currencyOf = [this](const TOrderLine& line) {
        const QString currency = line.values.Get(currencyKey);
        return currency.isEmpty() ? GetCurrentCurrency(m_form.GetConfig()) : currency;
    };
    double sum = 0;
    for (const TOrderLine& line : m_order.lines) {
        const std::optional<double> value = TryTextToFloatWithDot(line.values.Get(column.key));
        if (!value || (isPrice && currencyOf(line) != currencyOf(m_order.lines.first())))
            return {};
        sum += isQuantity ? *value : *value * line.Quantity();
    }
    if (!isPrice)
        return FormatQuantity(FloatToTextWithDot(sum));
    TOrderValues total = m_order.lines.first().values;
    total.Set(column.key, FloatToTextWithDot(sum));
    return GetOrderValueText(m_form, column, total);
}

QStringList TOrderTexts::Totals() const
{
    QStringList totals;
    for (const TOrderColumn& column : m_columns)
        if (column.field.isAccumulated && !m_order.lines.isEmpty())
            totals += Labelled(TranslateText("!!Summe") + " (" + column.caption + u')', TotalOf(column));
    totals.removeAll(QString());
    return totals;
}

QStringList TOrderTexts::Captions() const
{
    QStringList captions = {TranslateText("!!Nr.")};
    for (const TOrderColumn& column : m_columns)
        captions += column.caption;
    return captions;
}

T2DStringArray TOrderTexts::Table() const
{
    T2DStringArray table;
    for (const TOrderLine& line : m_order.lines) {
        QStringList texts = {QString::number(table.RowCount() + 1)};
        for (const TOrderColumn& column : m_columns)
            texts += GetOrderValueText(m_form, column, line.values);
        table.AddRow(texts);
    }
    return table;
}

QStringList TOrderTexts::Details() const
{
    const TOrderValues& head = m_order.head;
    return QStringList{Labelled("!!Datum", head.Get(BEST_H::B_DATUM)),
                       Labelled("!!Versandart", head.Get(BEST_H::B_VERSAND)),
                       Labelled("!!Bemerkung", head.Get(BEST_H::B_BEMERK))} +
           Totals();
}

// Each line is a paragraph: columns would fall apart in the font of a mail program.
QString TOrderTexts::AsPlainText() const
{
    QStringList paragraphs = {Title(), Joined(Details(), "\n")};
    for (const TAddressKind kind : addressKinds)
        if (const QString text = TextOf(m_order.Address(kind)); !text.isEmpty())
            paragraphs += TranslateText(GetBestAdressCaption(kind)) + ":\n" + text;
    const QStringList captions = Captions();
    const T2DStringArray table = Table();
    for (int row = 0; row < table.RowCount(); ++row) {
        QStringList lines = {captions[0] + u' ' + table.GetCell(0, row)};
        for (int column = 1; column < table.ColCount(); ++column)
            lines += Labelled(captions[column], table.GetCell(column, row));
        paragraphs += Joined(lines, "\n    ");
    }
    return Joined(paragraphs, "\n\n") + u'\n';
}

T2DStringArray TOrderTexts::Prepare(TNqSimplePrinter& printer) const
{
    printer.Title = Title();
    printer.FooterText =
        Joined({m_order.Address(TAddressKind::Sender).Name, m_order.head.Get(BEST_H::B_DATUM)}, ", ");
    printer.Head.clear();
    QList<TPrintHeadBlock> blocks;
    for (const TAddressKind kind : addressKinds)
        if (const QString text = TextOf(m_order.Address(kind)); !text.isEmpty())
            blocks += TPrintHeadBlock{TranslateText(GetBestAdressCaption(kind)), text};
    for (qsizetype i = 0; i < blocks.size(); i += 2)
        printer.Head.append(blocks.mid(i, 2));
    if (const QString details = Joined(Details(), "\n"); !details.isEmpty())
        printer.Head.append(QList<TPrintHeadBlock>{{TranslateText("!!Angaben"), details}});

    const QStringList captions = Captions();
    printer.SetColumnCount(int(captions.size()));
    for (int i = 0; i < captions.size(); ++i) {
        const bool isNumber = i == 0 || m_columns[size_t(i - 1)].isNumber;
        const TMixedStringAlign align = isNumber ? TMixedStringAlign::End : TMixedStringAlign::Start;
        printer.SetColumnCaption(i, captions[i]);
        printer.SetCellAlignment(i, align);
        printer.SetHeaderAlignment(i, align);
    }
    const T2DStringArray table = Table();
    printer.MeasureColumnWidths(table);
    return table;
}
