/*
 * Writes an order list as XML and reads it back. One function builds the contents for both the
 * file and its mark, so the mark of an order can be compared with that of a file that was read.
 * Writing and reading use the same tables of head and address fields, and an entry added there
 * works in both directions. Reading checks the size, the XML, the root and then each item, and
 * gives back the whole order or throws.
 */
#include "orders/order_file.h"

#include "configuration/built_in_tables.h"
#include "configuration/xml_document.h"
#include "foundation/files/checked_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/dates.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QCryptographicHash>
#include <QRegularExpression>

namespace {

// ReadOrderFile refuses a file with another root, so files written before a change of this name
// could no longer be read.
const QString rootName = "Order";
const QString begunElement = "Created";
const QString timeAttribute = "time";
// Earlier programs would show a column for another field.
const std::array<std::pair<QString, QString>, 2> attributesOfPrices = {
    {{priceCountryKey, "priceCountry"}, {listCurrencyKey, "priceListCurrency"}}};
// 16 MiB. It limits both the size check and the reading itself.
constexpr qint64 mostBytes = 16 << 20;
constexpr qsizetype mostLines = 20000;  // their numbers have five digits

// The time at which the list was begun is missing here because it needs two places, see AddBegun.
QList<std::pair<QString, QString>> HeadElements()
{
    return {{"Date", BEST_H::B_DATUM},
            {"Subject", BEST_H::B_BETREFF},
            {"Kind", BEST_H::B_ART},
            {"Shipping", BEST_H::B_VERSAND},
            {"Remark", BEST_H::B_BEMERK}};
}

// An empty text leaves no element, and TextOf turns a missing element into an empty text again.
void AddText(TXmlNode& parent, const QString& name, const QString& text)
{
    if (!text.isEmpty())
        parent.AddChild(name).SetText(text);
}

// Other programs may have put it on a line of its own.
QString ValueOf(const TXmlNode& element)
{
    // Matches only if nothing but blanks stands before the first line break. "\n  4711\n" becomes
    // "4711", while "  4711" keeps its blanks, which may belong to the value.
    static const QRegularExpression lineBefore("\\A[^\\S\\n]*+\\n");
    const QString text = element.TextContent();
    return text.contains(lineBefore) ? text.trimmed() : text;
}

QString TextOf(const TXmlNode& parent, const QString& name)
{
    const TXmlNode* child = parent.FindChild(name);
    return child ? ValueOf(*child) : QString();
}

// Other programs expect the day alone. The time tells lists of one day apart.
void AddBegun(TXmlNode& head, const QString& begun)
{
    // A text that is no valid time is written whole, without the attribute, so that nothing of it
    // gets lost.
    if (!DateTimeFromCompactIso(begun).isValid())
        return AddText(head, begunElement, begun);
    TXmlNode& element = head.AddChild(begunElement);
    element.SetText(begun.section(u'T', 0, 0));
    element.SetAttribute(timeAttribute, begun.section(u'T', 1));
}

QString BegunIn(const TXmlNode& head)
{
    const TXmlNode* element = head.FindChild(begunElement);
    if (!element)
        return {};
    const QString day = ValueOf(*element);
    // Puts together what AddBegun has split at the T. If the two parts don't make a valid time,
    // the element's text is kept alone.
    const QString begun = day + u'T' + element->GetAttribute(timeAttribute);
    return DateTimeFromCompactIso(begun).isValid() ? begun : day;
}

void AddLine(TXmlNode& root, const TOrderLine& line)
{
    TXmlNode& item = root.AddChild("Item");
    item.SetAttribute("assembly", line.position.assembly.number);
    item.SetAttribute("version", line.position.assembly.version);
    item.SetAttribute("position", line.position.runningNumber);
    for (const auto& [key, attribute] : attributesOfPrices)
        if (const QString value = line.values.Get(key); !value.isEmpty())
            item.SetAttribute(attribute, value);
    for (const QString& key : line.values.Names()) {
        // These two were written as attributes above.
        if (key == priceCountryKey || key == listCurrencyKey)
            continue;
        TXmlNode& field = item.AddChild("Field");
        field.SetAttribute("name", key);
        field.SetText(line.values.Get(key));
    }
}

std::optional<TOrderLine> LineOf(const TXmlNode& item)
{
    // Lets through the keys that GetOrderFieldKeys makes, such as "MAT.X", "MAT.X.V" and
    // "MAT.X@en". With any other name the line is given up, and ReadOrderFile then refuses the
    // file.
    static const QRegularExpression fieldKey("\\A\\w+\\.\\w+(\\.V)?(@\\w*)?\\z");
    TOrderLine line = {.position = {{item.GetAttribute("assembly"), item.GetAttribute("version")},
                                    item.GetAttribute("position")}};
    for (const TXmlNode& field : item.children)
        if (field.name == u"Field") {
            const QString key = field.GetAttribute("name");
            if (!key.contains(fieldKey))
                return std::nullopt;
            line.values.Set(key, ValueOf(field));
        }
    // Runs after the fields, so for these two keys the attribute counts and not a Field of the
    // same name.
    for (const auto& [key, attribute] : attributesOfPrices)
        line.values.Set(key, item.GetAttribute(attribute));
    // Undoes the swap in WithExportedValues: with EUR in the field and CHF in the attribute, the
    // line gets CHF back as the currency of its prices.
    if (const QString currency = line.values.Get(listCurrencyKey); !currency.isEmpty()) {
        line.values.Set(currencyKey, currency);
        line.values.Set(listCurrencyKey, {});
    }
    return line;
}

TArvBestAdress AddressOf(const TXmlNode& node, TAddressKind kind)
{
    TArvBestAdress address = {kind};
    for (const TAddressField& field : AddressFields())
        address.*field.value = TextOf(node, field.name);
    return address;
}

}  // namespace

// The mark is a hash of these bytes, so any change to names, order or layout gives the same order
// another mark.
static QByteArray ContentsOfFile(const TOrderList& order)
{
    TXmlDocument document;
    document.root = TXmlNode(rootName);
    TXmlNode& head = document.root.AddChild("Head");
    AddBegun(head, order.head.Get(BEST_H::B_BDATUM));
    for (const auto& [name, field] : HeadElements())
        AddText(head, name, order.head.Get(field));
    // Each kind gets its element, even if the address is empty and only the type is written.
    for (const TAddressKind kind : addressKinds) {
        const TArvBestAdress address = order.Address(kind);
        TXmlNode& node = document.root.AddChild("Address");
        node.SetAttribute("type", GetBestAdressTypeName(kind));
        for (const TAddressField& field : AddressFields())
            AddText(node, field.name, address.*field.value);
    }
    for (const TOrderLine& line : order.lines)
        AddLine(document.root, line);
    return document.Save();
}

static QString MarkOf(const QByteArray& contents)
{
    // The 32 bytes of the hash make 44 characters in Base64 and would make 64 in hex.
    const QByteArray hash = QCryptographicHash::hash(contents, QCryptographicHash::Sha256);
    return QString::fromLatin1(hash.toBase64());  // in hex, the field would cut it
}

// Gives the mark that ReadOrderFile would find in a file with this order, without writing one.
QString MarkOfOrderFile(const TOrderList& order) { return MarkOf(ContentsOfFile(order)); }

void WriteOrderFile(const TOrderList& order, const QString& fileName)
{
    TTargetFile file(fileName);
    file.Write(ContentsOfFile(order));
    // Not reached if building or writing the contents throws.
    file.Commit();
}

TOrderList ReadOrderFile(const QString& fileName)
{
    QString error;
    TSourceFile file(fileName);
    if (file.size() > mostBytes)
        throw NqException(TranslateText("!!Datei ist zu lang:") + u' ' + fileName);
    // The limit holds here too, in case the file has grown since its size was checked.
    const QByteArray contents = file.read(mostBytes);
    const auto document = TXmlDocument::Parse(contents, error);
    if (!document && !QString::fromUtf8(contents).trimmed().startsWith(u'<'))  // such as the text of a mail
        error =
            TranslateText("!!Nur XML-Dateien lassen sich importieren. Bitten Sie den Absender um die Datei, "
                          "die \"Exportieren\" schreibt, oder um eine E-Mail mit der Bestellung als "
                          "XML-Datei.");
    // Takes error by reference, so a reason found later, such as a wrong quantity, still gets into
    // the message.
    const auto refusal = [&] {
        const QString headline = TranslateText("!!Diese Datei enthält keine lesbare Bestellliste.");
        return NqException(QStringList{headline, fileName, error}.join(u'\n').trimmed());
    };
    if (!document || document->root.name != rootName)
        throw refusal();

    TOrderList order;
    // Taken from the bytes as they came, before the order is changed below.
    order.head.Set(ImportField(), MarkOf(contents));
    for (const TXmlNode& node : document->root.children) {
        if (node.name == u"Head") {
            order.head.Set(BEST_H::B_BDATUM, BegunIn(node));
            for (const auto& [name, field] : HeadElements())
                order.head.Set(field, TextOf(node, name));
        } else if (node.name == u"Address") {
            // An address whose type is none of the known kinds is passed over.
            for (const TAddressKind kind : addressKinds)
                if (node.GetAttribute("type") == GetBestAdressTypeName(kind))
                    order.SetAddress(AddressOf(node, kind));
        } else if (node.name == u"Item") {
            const std::optional<TOrderLine> line = LineOf(node);
            const bool hasQuantity = line && IsQuantity(line->Quantity());
            // Counts from one: after two good items, the message names position 3.
            if (line && !hasQuantity)
                error = WideFormat(TranslateText("!!Position %s hat keine gültige Menge: \"%s\""),
                                   {QString::number(order.lines.size() + 1), line->values.Get(quantityKey)});
            // Also refuses the item after the 20000th, and one with a malformed field name.
            if (!hasQuantity || order.lines.size() == mostLines)
                throw refusal();
            order.lines += *line;
        }
    }
    order.WriteDateAsHere();
    // Kept apart from the subject itself, which may be changed later.
    order.head.Set(ImportedSubjectField(), order.head.Get(BEST_H::B_BETREFF));
    // Needs the addresses from the loop above. A sender element without contents counts as none.
    order.head.Set(ImportedSenderField(), order.Address(TAddressKind::Sender).IsEmpty() ? "0" : "1");
    return order;
}
