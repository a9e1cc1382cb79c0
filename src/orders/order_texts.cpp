/*
 * Turns an order list into the captions, values and sums that prints and mails show.
 * MakeOrderColumns joins each field with its key, caption and type, and TOrderTexts keeps the
 * visible ones. A print asks for sections, then for their fields, and gets each text from
 * GetValue; AsPlainText puts the whole list together by itself. Both ways format the values of a
 * line with GetOrderValueText and get sums from KnownTotalOf, which tries one sum first and then
 * one for each price list. A sum that can't be whole is left empty or says what is lacking.
 */
#include "orders/order_texts.h"

#include "configuration/built_in_tables.h"
#include "configuration/config_keys.h"
#include "configuration/prices.h"
#include "database/catalogue_database.h"
#include "fields/vis_object.h"
#include "foundation/text/field_keys.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "frame/arv_form.h"
#include "orders/order_fields.h"

namespace {

// Empty texts go first, or their separators would stay: "A", "" and "B" become "A, B" with a
// comma, not "A, , B".
QString Joined(QStringList texts, const QString& separator)
{
    texts.removeAll(QString());
    return texts.join(separator);
}

// Without a value there is no caption either. The empty result is dropped by Joined or by Totals.
QString Labelled(const QString& caption, const QString& value)
{
    return value.isEmpty() ? QString() : QString(TranslateText(caption) + ": " + value);
}

// The fields of the head, by their names in prints
struct THeadValue
{
    QString name;
    QString field;
    QString caption;
};

// The order here is the order in which GetSectionFields lists them. The captions are kept
// untranslated, because GetFieldCaption may be asked for any language.
const std::array<THeadValue, 4>& HeadValues()
{
    static const std::array<THeadValue, 4> values = {{{"O_DISPID", BEST_H::B_BETREFF, "!!Betreff"},
                                                      {"O_OFTIME", BEST_H::B_DATUM, "!!Datum"},
                                                      {"TransportType", BEST_H::B_VERSAND, "!!Versandart"},
                                                      {"O_COMMENT", BEST_H::B_BEMERK, "!!Bemerkung"}}};
    return values;
}

// The pointer to a member lets one table serve all kinds of addresses: GetValue applies it to the
// address that the section names.
struct TAddressValue
{
    QString name;
    QString TArvBestAdress::*value;
    QString caption;
};

// The names on the left are those that prints use, and they differ from the members: "Company"
// reads Name, while "Name" reads Name2.
const std::array<TAddressValue, 13>& AddressValues()
{
    static const std::array<TAddressValue, 13> values = {
        {{"Company", &TArvBestAdress::Name, "!!Firma"},
         {"Name", &TArvBestAdress::Name2, "!!Name"},
         {"Contact", &TArvBestAdress::Contact, "!!Kontakt / Abteilung"},
         {"Street", &TArvBestAdress::Street, "!!Straße"},
         {"Zip", &TArvBestAdress::Zip, "!!PLZ"},
         {"City", &TArvBestAdress::City, "!!Ort"},
         {"Country", &TArvBestAdress::Country, "!!Land"},
         {"Phone", &TArvBestAdress::Phone, "!!Telefon"},
         {"Fax", &TArvBestAdress::Fax, "!!Fax"},
         {"Email", &TArvBestAdress::Email, "!!E-Mail"},
         {"Url", &TArvBestAdress::Url, "!!URL"},
         {"KndID", &TArvBestAdress::KndID, "!!Kundennummer"},
         {"AddrId", &TArvBestAdress::AdressId, "!!Adress-ID"}}};
    return values;
}

// GetTotalFields puts it on, GetFieldCaption and GetMiscValue cut it off again to find the column.
const QString sumPrefix = "SUM-";  // before the key of the column

// The place in orderAddressSections is the place in addressKinds, so both must keep the same
// order. None for other sections, by which the callers tell those from addresses.
std::optional<TAddressKind> KindOfSection(const QString& section)
{
    const auto found = std::ranges::find(orderAddressSections, section);
    if (found == orderAddressSections.end())
        return {};
    return addressKinds[size_t(found - orderAddressSections.begin())];
}

}  // namespace

std::vector<TOrderColumn> MakeOrderColumns(const TArvForm& form, const TStuecklistenFelder& fields)
{
    const TArvConfig& config = form.GetConfig();
    // Parallel to the fields: keys[i] belongs to item i.
    const QStringList keys = GetOrderFieldKeys(fields);
    std::vector<TOrderColumn> columns;
    for (int i = 0; i < fields.Count(); ++i) {
        const TStuecklistenFeld& field = fields.GetItem(i);
        const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(field.key);
        // The quantity counts as a number whatever its type. Other columns do so only as prices;
        // one whose type isn't found is neither a number nor a Boolean.
        columns.push_back({keys[i], field, config.GetFieldCaption(field),
                           keys[i] == quantityKey || type == TDataType::Price, type == TDataType::Boolean});
    }
    return columns;
}

static QString FixedCurrencyOf(const TArvConfig& config, const TOrderColumn& column)
{
    return GetFixedPriceCurrency(config.GetDataBaseDescription()->GetPriceSettings(column.field.key), config);
}

// The order of the steps matters: a fixed currency of the column beats the one stored with the
// line, and the current one is only the last resort.
std::optional<QString> FindOrderCurrency(const TArvConfig& config, const TOrderColumn& column,
                                         const TOrderValues& values)
{
    if (const QString fixed = FixedCurrencyOf(config, column); !fixed.isEmpty())
        return fixed;
    if (const QString stored = values.Get(currencyKey); !stored.isEmpty())
        return stored;
    // With several currencies in the price list, a line that has none stored could be in any of
    // them. None is returned rather than a guess, and TotalOf then refuses to add up several
    // lines.
    if (column.field.GetTableName() == PREISE && config.Read(keys::Currencies).size() > 1)
        return std::nullopt;
    return GetCurrentCurrency(config);
}

static bool IsPriceOnRequest(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values)
{
    return form.GetVis().IsPriceOnRequest(column.field.GetTableName(), column.field.GetFieldName(),
                                          values.Get(column.key));
}

QString GetPrintedText(const TArvForm& form, const QString& fieldKey, const QString& value)
{
    const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(fieldKey);
    if (type == TDataType::Boolean)
        return TranslateText(TextToBool(value) ? QString("!!Ja") : "!!Nein");
    if (type != TDataType::Enumeration)
        return value;
    TArvDbs& dbs = form.GetDbs();
    const QString text = dbs.GetEnumText(dbs.GetEnumNameOfField(fieldKey), value, form.GetDatabaseLanguage());
    // A value that has no text in this language is shown as it is stored, rather than not at all.
    return text.isEmpty() ? value : text;
}

QString GetOrderValueText(const TArvForm& form, const TOrderColumn& column, const TOrderValues& values)
{
    const QString value = values.Get(column.key);
    // An empty Boolean goes on, as GetPrintedText has a word for it. Other empty values end here
    // and never reach the price formatting.
    if (column.key == quantityKey || (value.isEmpty() && !column.isBoolean))
        return FormatQuantity(value);
    const std::optional<TDataType> type = form.GetVis().GetFieldTypeByKey(column.field.key);
    if (type == TDataType::Price) {
        // The user may have chosen another currency since. Only prices in a fixed one are converted into it.
        const std::optional<QString> currency = FindOrderCurrency(form.GetConfig(), column, values);
        // An unknown currency is unequal to any current one, so it comes in here, too, and is
        // passed on as an empty text. Prices on request are left to FormatPriceValue.
        if (currency != GetCurrentCurrency(form.GetConfig()) &&
            FixedCurrencyOf(form.GetConfig(), column).isEmpty() && !IsPriceOnRequest(form, column, values))
            return form.GetVis().FormatPriceInCurrency(column.field.GetTableName(),
                                                       column.field.GetFieldName(), value,
                                                       currency.value_or(QString()));
        return form.GetVis().FormatPriceValue(column.field.GetTableName(), column.field.GetFieldName(),
                                              value);
    }
    return GetPrintedText(form, column.field.key, value);
}

TOrderTexts::TOrderTexts(const TArvForm& form, const TOrderList& order, const TStuecklistenFelder& fields)
    : m_form(form),
      m_order(order),
      m_columns(MakeOrderColumns(form, fields))
{
    // Hidden columns are dropped once, here. So they are missing from sections, sums and the plain
    // text alike, and FindColumn doesn't know them.
    std::erase_if(m_columns, [](const TOrderColumn& column) { return !column.field.isVisible; });
}

QString TOrderTexts::Title() const
{
    const bool hasSubject = !m_order.head.Get(BEST_H::B_BETREFF).isEmpty();
    // With the subject "Schrauben" this gives "Bestellung: Schrauben", without one "Bestellung
    // 12". A list that has no number yet is just "Bestellung", since Joined drops the empty name.
    return Joined({TranslateText(m_order.IsInquiry() ? QString("!!Anfrage") : "!!Bestellung"), Name()},
                  hasSubject ? QString(": ") : " ");
}

// Where there is no subject, the number tells the list from others.
QString TOrderTexts::Name() const
{
    const QString subject = m_order.head.Get(BEST_H::B_BETREFF);
    // The way through the number drops leading zeros: "0012" is shown as "12".
    return subject.isEmpty() && !m_order.id.isEmpty() ? QString::number(m_order.id.toInt()) : subject;
}

// Every part has a price in the price list, or in the first price column of an order without that. Any other,
// a deposit for example, is only for some.
bool TOrderTexts::HasPriceOfEachPart(const TOrderColumn& column) const
{
    const auto isPrice = [](const TOrderColumn& other) { return other.isNumber && other.key != quantityKey; };
    const auto isListPrice = [&](const TOrderColumn& other) {
        return isPrice(other) && other.field.GetTableName() == PREISE;
    };
    // One visible column of the price list is enough to rule out all price columns from elsewhere.
    if (std::ranges::any_of(m_columns, isListPrice))
        return isListPrice(column);
    const auto first = std::ranges::find_if(m_columns, isPrice);
    return first != m_columns.end() && first->key == column.key;
}

// Empty for columns outside the price list, so that a country never keeps their lines apart.
static QString CountryOf(const TOrderColumn& column, const TOrderLine& line)
{
    return column.field.GetTableName() == PREISE ? StoredPriceCountry(line.values.Get(priceCountryKey))
                                                 : QString();
}

// Typed prices have no country, nor have those of older lists. They count with the first line that names one.
static const TOrderLine& FirstOfPriceList(const TOrderColumn& column, const QList<TOrderLine>& lines)
{
    // The lines must not be empty, as first() needs one; the callers see to that. The result
    // refers into the list and is good only while that stays unchanged.
    const auto named = std::ranges::find_if(
        lines, [&](const TOrderLine& line) { return !CountryOf(column, line).isEmpty(); });
    return named == lines.end() ? lines.first() : *named;
}

// Not the same both ways: a line without a country fits any first line of its currency, but a line
// with one doesn't fit a first line without. So the first has to come from FirstOfPriceList. Two
// unknown currencies count as equal.
bool TOrderTexts::HaveSamePriceList(const TOrderColumn& column, const TOrderLine& line,
                                    const TOrderLine& first) const
{
    const TArvConfig& config = m_form.GetConfig();
    const QString country = CountryOf(column, line);
    return FindOrderCurrency(config, column, line.values) ==
               FindOrderCurrency(config, column, first.values) &&
           (country.isEmpty() || country == CountryOf(column, first));
}

// Empty when a line has no number there, such as a price on request, or when the price lists differ or the
// currency is unknown: half a sum would pass for the whole. The supplier bills each line in whole cents, so
// these add up.
QString TOrderTexts::TotalOf(const TOrderColumn& column, const QList<TOrderLine>& lines) const
{
    const bool isQuantity = column.key == quantityKey;
    const bool isPrice = column.isNumber && !isQuantity;
    const TOrderLine& first = FirstOfPriceList(column, lines);
    const std::optional<QString> currency = FindOrderCurrency(m_form.GetConfig(), column, first.values);
    // A single line may have an unknown currency, since nothing is mixed by adding up one price.
    if (isPrice && lines.size() > 1 && !currency)
        return {};
    const int decimals =
        GetPriceDecimals(currency.value_or(QString()),
                         m_form.GetConfig().GetDataBaseDescription()->GetPriceSettings(column.field.key));
    double sum = 0;
    for (const TOrderLine& line : lines) {
        const QString text = line.values.Get(column.key);
        // A missing deposit is skipped. A missing price that each part should have goes on to the
        // check below, where it makes the whole sum empty.
        if (text.isEmpty() && isPrice && !HasPriceOfEachPart(column))
            continue;
        const std::optional<double> value =
            TryTextToFloatWithDot(isPrice ? StripCurrency(text, m_form.GetConfig()) : text);
        if (!value || (isPrice && (IsPriceOnRequest(m_form, column, line.values) ||
                                   !HaveSamePriceList(column, line, first))))
            return {};
        // Prices are for one piece, quantities are added as they are. With two decimals, two lines
        // of 3 pieces at 0.125 make 0.38 each and 0.76 together; rounding only at the end would
        // give 0.75.
        const double ofLine = isQuantity ? *value : *value * line.Quantity();
        sum += isPrice ? RoundMoney(ofLine, decimals) : ofLine;
    }
    if (!isPrice)
        return FormatQuantity(sum);
    // The sum borrows the values of the first line, so that it is formatted with the same currency
    // and price list as the prices it comes from.
    TOrderValues total = first.values;
    total.Set(column.key, FloatToTextWithDot(sum));
    return GetOrderValueText(m_form, column, total);
}

// Side by side: nobody bills the sum of prices from several lists.
QString TOrderTexts::TotalsOfPriceLists(const TOrderColumn& column, QList<TOrderLine> lines) const
{
    QStringList totals;
    // Each round takes out the lines that share a price list with the first. That line always fits
    // itself, so the list gets shorter and the loop ends.
    while (!lines.isEmpty()) {
        // A copy, because the partition moves the lines about and a reference would then show
        // another one.
        const TOrderLine first = FirstOfPriceList(column, lines);
        const auto others = std::stable_partition(lines.begin(), lines.end(), [&](const TOrderLine& line) {
            return HaveSamePriceList(column, line, first);
        });
        const QString total = TotalOf(column, QList<TOrderLine>(lines.begin(), others));
        const bool isOnly = totals.isEmpty() && others == lines.end();
        // A single price list gives its plain sum, without a country. With several, one group
        // without a sum or currency empties the whole text, as the rest would look complete.
        if (isOnly || total.isEmpty() || !FindOrderCurrency(m_form.GetConfig(), column, first.values))
            return isOnly ? total : QString();
        const QString country = CountryOf(column, first);
        QString named = country.isEmpty() ? total : QString(total + " (" + country + u')');
        // The spaces within a sum must not break, so that a line can only wrap around the " + "
        // between two sums.
        totals += named.replace(u' ', QChar::Nbsp);  // each is one word
        lines.erase(lines.begin(), others);
    }
    return totals.join(" + ");
}

// Names the parts that have no price yet, if only they keep the sum from being whole.
QString TOrderTexts::KnownTotalOf(const TOrderColumn& column) const
{
    const QString total = TotalOf(column, m_order.lines);
    // For a deposit or the quantity, an empty sum is final: a missing value there doesn't mean a
    // part without a price.
    if (!total.isEmpty() || !HasPriceOfEachPart(column))
        return total;
    QList<TOrderLine> priced = m_order.lines;
    // Works on a copy, and counts what it takes out: lines whose price can't be read as a number
    // and those with a price on request.
    const qsizetype unpriced = priced.removeIf([&](const TOrderLine& line) {
        const QString price = StripCurrency(line.values.Get(column.key), m_form.GetConfig());
        return !TryTextToFloatWithDot(price) || IsPriceOnRequest(m_form, column, line.values);
    });
    const QString known = TotalsOfPriceLists(column, priced);
    // With 2 of 5 parts unpriced, the sum of the other 3 is followed by "+ 2 ohne Preis". When
    // none were taken out, only different price lists stood in the way, and their sums are enough.
    // When no part has a price, nothing is shown.
    return known.isEmpty() || unpriced == 0
               ? known
               : WideFormat(TranslateText("!!%s + %s ohne Preis"), {known, QString::number(unpriced)});
}

QStringList TOrderTexts::Totals() const
{
    QStringList totals;
    // The lines are checked because TotalOf needs a first one.
    for (const TOrderColumn& column : m_columns)
        if (column.field.isAccumulated && !m_order.lines.isEmpty())
            totals += Labelled(TranslateText("!!Summe") + " (" + column.caption + u')', KnownTotalOf(column));
    totals.removeAll(QString());
    return totals;
}

// Each line is a paragraph: columns would fall apart in the font of a mail program.
QString TOrderTexts::AsPlainText() const
{
    const TArvConfig& config = m_form.GetConfig();
    QStringList paragraphs = {Title(),
                              Joined(QStringList(GetOrderDetailsText(*this, config)) + Totals(), "\n")};
    // An address without any text gets no heading either.
    for (const QString& section : orderAddressSections)
        if (const QString text = GetOrderAddressText(*this, config, section); !text.isEmpty())
            paragraphs += GetSectionCaption(section) + ":\n" + text;
    for (int position = 0; position < GetPositionCount(); ++position) {
        QStringList lines = {TranslateText("!!Nr.") + u' ' + QString::number(position + 1)};
        for (const TOrderColumn& column : m_columns)
            lines +=
                Labelled(column.caption, GetOrderValueText(m_form, column, m_order.lines[position].values));
        // The indent is part of the separator, so the number stands at the margin and the values
        // below it are set in.
        paragraphs += Joined(lines, "\n    ");
    }
    return Joined(paragraphs, "\n\n") + u'\n';
}

QStringList TOrderTexts::GetSections(TFieldListKind kind) const
{
    // Positions and addresses are offered only when all fields are asked for.
    QStringList sections = {"MISC"};
    if (kind == TFieldListKind::All)
        sections +=
            QStringList("POS") + QStringList(orderAddressSections.begin(), orderAddressSections.end());
    return sections;
}

QStringList TOrderTexts::GetSectionFields(const QString& section, TFieldListKind kind) const
{
    QStringList fields;
    // A section that this kind doesn't offer has no fields, even if it exists for another kind.
    if (!GetSections(kind).contains(section))
        return fields;
    if (section == u"POS") {
        for (const TOrderColumn& column : m_columns)
            fields += column.key;
    } else if (section == u"MISC") {
        for (const THeadValue& value : HeadValues())
            fields += value.name;
        // These aren't in HeadValues, as they are worked out in GetMiscValue and not read from the
        // head.
        fields += QStringList("POS-NO") + GetTotalFields();
    } else {
        for (const TAddressValue& value : AddressValues())
            fields += value.name;
    }
    return fields;
}

QString TOrderTexts::GetSectionCaption(const QString& section) const
{
    if (const auto kind = KindOfSection(section))
        return TranslateText(GetBestAdressCaption(*kind));
    return TranslateText(section == u"POS" ? QString("!!Bestellpositionen") : "!!Angaben");
}

QString TOrderTexts::GetFieldCaption(const QString& section, const QString& field,
                                     const QString& language) const
{
    // Serves both tables, since their entries have a name and a caption alike. An unknown name
    // gives an empty caption.
    const auto captionIn = [&](const auto& values) {
        const auto found =
            std::ranges::find_if(values, [&](const auto& value) { return value.name == field; });
        return found == values.end() ? QString() : TranslateText(found->caption, language);
    };
    if (KindOfSection(section))
        return captionIn(AddressValues());
    const bool isSum = field.startsWith(sumPrefix);
    // Columns are looked up before the names of the head, with the prefix cut off for a sum.
    if (const TOrderColumn* column = FindColumn(isSum ? field.sliced(sumPrefix.size()) : field))
        return isSum ? QString(TranslateText("!!Summe", language) + " (" + column->caption + u')')
                     : column->caption;
    return field == u"POS-NO" ? TranslateText("!!Nr.", language) : captionIn(HeadValues());
}

QString TOrderTexts::GetValue(const TArvConfig&, const TOrderValueRequest& request) const
{
    const auto [section, field] = SplitTableField(request.key);
    if (const auto kind = KindOfSection(section)) {
        const auto value = std::ranges::find(AddressValues(), field, &TAddressValue::name);
        return value == AddressValues().end() ? QString() : m_order.Address(*kind).*value->value;
    }
    if (section == u"MISC")
        return GetMiscValue(field, request.position);
    const TOrderColumn* column = FindColumn(field);
    // Whatever is neither an address nor "MISC" is read as a column of a line. An unknown column
    // or a position outside 0 to count - 1 gives an empty text.
    if (!column || request.position < 0 || request.position >= GetPositionCount())
        return {};
    const TOrderValues& values = m_order.lines[request.position].values;
    return request.isFormatted ? GetOrderValueText(m_form, *column, values) : values.Get(column->key);
}

QString TOrderTexts::GetMiscValue(const QString& field, int position) const
{
    if (field == u"POS-NO")
        return QString::number(position + 1);
    // Has to come before the search in HeadValues, which would give the bare subject and so
    // nothing for a list that is known by its number.
    if (field == u"O_DISPID")
        return Name();
    if (field.startsWith(sumPrefix)) {
        const TOrderColumn* column = FindColumn(field.sliced(sumPrefix.size()));
        // KnownTotalOf must not be called for a list without lines, just as in Totals.
        return column && GetPositionCount() > 0 ? KnownTotalOf(*column) : QString();
    }
    const auto value = std::ranges::find(HeadValues(), field, &THeadValue::name);
    return value == HeadValues().end() ? QString() : m_order.head.Get(value->field);
}

bool TOrderTexts::IsNumber(const QString& key) const
{
    // Only the field is looked at, not the section before it.
    const TOrderColumn* column = FindColumn(SplitTableField(key).field);
    return column && column->isNumber;
}

// The subject is left out, because Title shows it already.
QStringList TOrderTexts::GetDetailFields() const { return {"O_OFTIME", "TransportType", "O_COMMENT"}; }

QStringList TOrderTexts::GetTotalFields() const
{
    QStringList fields;
    // A column is listed even if its sum turns out empty; GetMiscValue then gives an empty text.
    for (const TOrderColumn& column : m_columns)
        if (column.field.isAccumulated)
            fields += sumPrefix + column.key;
    return fields;
}

const TOrderColumn* TOrderTexts::FindColumn(const QString& key) const
{
    // The pointer leads into m_columns, so it holds only as long as that vector isn't changed.
    const auto found = std::ranges::find(m_columns, key, &TOrderColumn::key);
    return found == m_columns.end() ? nullptr : &*found;
}
