#include "configuration/xml_document.h"

#include "configuration/xml_reader.h"
#include "foundation/text/text.h"

#include <algorithm>
#include <span>

namespace {

struct TReference
{
    char16_t character;
    QStringView text;
};

constexpr TReference references[] = {
    {u'&', u"&amp;"},  {u'<', u"&lt;"},    {u'>', u"&gt;"},    {u'\r', u"&#x0D;"},
    {u'"', u"&quot;"}, {u'\'', u"&apos;"}, {u'\n', u"&#x0A;"}, {u'\t', u"&#x09;"},
};
constexpr std::span referencesInTexts = std::span(references).first<4>();

// Characters that no XML file may hold are left out.
void AppendEncoded(QString& output, const QString& text, std::span<const TReference> used)
{
    for (const QChar character : text) {
        const auto found = std::ranges::find(used, character.unicode(), &TReference::character);
        if (found != used.end())
            output += found->text;
        else if ((character >= u' ' && character < QChar(0xFFFE)) || character == u'\n' || character == u'\t')
            output += character;
    }
}

void AppendNode(QString& output, const TXmlNode& node)
{
    switch (node.kind) {
    case TXmlNode::Text:
        AppendEncoded(output, node.text, referencesInTexts);
        return;
    case TXmlNode::CData:
        output += "<![CDATA[" + node.text + "]]>";
        return;
    case TXmlNode::Markup:
        output += node.text;
        return;
    case TXmlNode::Element:
        break;
    }
    output += u'<' + node.name;
    for (const TAttribute& attribute : node.attributes) {
        output += u' ' + attribute.name + "=\"";
        AppendEncoded(output, attribute.value, references);
        output += u'"';
    }
    if (node.children.empty()) {
        output += "/>";
        return;
    }
    output += u'>';
    for (const TXmlNode& child : node.children)
        AppendNode(output, child);
    output += "</" + node.name + u'>';
}

TXmlNode ReadNode(const QXmlStreamReader& reader)
{
    const QString text = reader.text().toString();
    switch (reader.tokenType()) {
    case QXmlStreamReader::Characters:
        return {reader.isCDATA() ? TXmlNode::CData : TXmlNode::Text, text};
    case QXmlStreamReader::Comment:
        return {TXmlNode::Markup, "<!--" + text + "-->"};
    case QXmlStreamReader::ProcessingInstruction:
        return {TXmlNode::Markup, "<?" + reader.processingInstructionTarget().toString() + u' ' +
                                      reader.processingInstructionData().toString() + "?>"};
    case QXmlStreamReader::EntityReference:  // declared in another file
        return {TXmlNode::Markup, u'&' + reader.name().toString() + u';'};
    default: {
        // A document type. What it declares has been put in by now.
        const qsizetype declarations = text.indexOf(u'[');
        return {TXmlNode::Markup,
                declarations < 0 ? TrimWide(text) : TrimWide(text.left(declarations)) + u'>'};
    }
    }
}

}  // namespace

const TXmlNode* TXmlNode::FindChild(const QString& childName) const
{
    const auto found = std::ranges::find_if(
        children, [&](const TXmlNode& child) { return child.kind == Element && child.name == childName; });
    return found == children.end() ? nullptr : &*found;
}

TXmlNode* TXmlNode::FindChild(const QString& childName)
{
    return const_cast<TXmlNode*>(std::as_const(*this).FindChild(childName));
}

TXmlNode& TXmlNode::AddChild(const QString& childName)
{
    if (children.empty())
        children.emplace_back(Text, "\n");
    TXmlNode& child = children.emplace_back(childName);
    children.emplace_back(Text, "\n");
    return child;
}

void TXmlNode::RemoveChild(const QString& childName)
{
    const TXmlNode* child = FindChild(childName);
    const auto isChild = [&](const TXmlNode& node) { return &node == child; };
    const auto position = std::ranges::find_if(children, isChild);
    if (position == children.end())
        return;
    if (position != children.begin() && std::prev(position)->text == "\n")
        children.erase(std::prev(position));
    children.erase(position);
}

std::vector<TXmlNode*> TXmlNode::Descendants()
{
    std::vector<TXmlNode*> elements;
    for (TXmlNode& child : children) {
        if (child.kind != Element)
            continue;
        elements.push_back(&child);
        const std::vector<TXmlNode*> below = child.Descendants();
        elements.insert(elements.end(), below.begin(), below.end());
    }
    return elements;
}

QString TXmlNode::GetAttribute(const QString& attributeName) const
{
    return FindAttribute(attributeName).value_or(QString());
}

std::optional<QString> TXmlNode::FindAttribute(const QString& attributeName) const
{
    const auto found = std::ranges::find(attributes, attributeName, &TAttribute::name);
    return found == attributes.end() ? std::nullopt : std::optional(found->value);
}

void TXmlNode::SetAttribute(const QString& attributeName, const QString& value)
{
    const auto found = std::ranges::find(attributes, attributeName, &TAttribute::name);
    if (found == attributes.end())
        attributes += {attributeName, value};
    else
        found->value = value;
}

QString TXmlNode::TextContent() const
{
    QString content = kind == Markup ? QString() : text;
    for (const TXmlNode& child : children)
        content += child.TextContent();
    return content;
}

void TXmlNode::SetText(const QString& newText)
{
    for (TXmlNode& child : children)
        if (child.kind == Text && !TrimWide(child.text).isEmpty())
            child.text.clear();
    if (children.empty() || children.front().kind != Text)
        children.emplace_front(Text, newText);
    else
        children.front().text = newText;
}

TXmlDocument::TXmlDocument() : root("TELLMAR")
{
    root.SetAttribute("Version", "1.1");
    root.children.emplace_back(TXmlNode::Text, "\n");
}

std::optional<TXmlDocument> TXmlDocument::Parse(const QByteArray& bytes, QString& error)
{
    TXmlDocument document;
    document.root = TXmlNode();
    std::vector<TXmlNode*> open;
    std::list<TXmlNode>* outside = &document.before;
    TXmlTreeReader reader(bytes);
    while (!reader.atEnd()) {
        switch (reader.ReadNode()) {
        case QXmlStreamReader::StartElement: {
            TXmlNode& node = open.empty() ? document.root : open.back()->children.emplace_back();
            node.name = reader.qualifiedName().toString();
            for (const QXmlStreamAttribute& attribute : reader.attributes())
                node.attributes += {attribute.qualifiedName().toString(), attribute.value().toString()};
            open.push_back(&node);
            outside = &document.after;
            break;
        }
        case QXmlStreamReader::EndElement:
            open.pop_back();
            break;
        case QXmlStreamReader::StartDocument:
        case QXmlStreamReader::EndDocument:
        case QXmlStreamReader::Invalid:
            break;
        case QXmlStreamReader::DTD:
            if (!reader.dtdSystemId().isEmpty())  // that file may declare them: they stay as they are written
                reader.setEntityResolver(nullptr);
            [[fallthrough]];
        default:
            (open.empty() ? *outside : open.back()->children).push_back(ReadNode(reader));
        }
    }
    if (!reader.hasError())
        return document;
    error = reader.ErrorWithPlace();
    return std::nullopt;
}

QByteArray TXmlDocument::Save() const
{
    QString output = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
    const auto appendLine = [&](const TXmlNode& node) {
        AppendNode(output, node);
        output += u'\n';
    };
    std::ranges::for_each(before, appendLine);
    appendLine(root);
    std::ranges::for_each(after, appendLine);
    return output.toUtf8().replace("\n", "\r\n");
}

QString GetNodeText(const TXmlNode& node)
{
    QString text = node.text;
    for (const TXmlNode& child : node.children)
        if (child.kind == TXmlNode::Text)
            text = TrimWide(text) + child.text;
    if (text.endsWith(u'\n') && !text.endsWith("\r\n"))
        text.chop(1);
    return text;
}

QString EncodeXmlText(const QString& text)
{
    QString encoded;
    AppendEncoded(encoded, text, references);
    return encoded;
}

QString DecodeXmlText(const QString& text)
{
    QString decoded;
    for (qsizetype i = 0; i < text.size();) {
        const auto found = std::ranges::find_if(references, [&](const TReference& reference) {
            return QStringView(text).mid(i).startsWith(reference.text);
        });
        const bool isReference = found != std::end(references);
        decoded += isReference ? QChar(found->character) : text[i];
        i += isReference ? found->text.size() : 1;
    }
    return decoded;
}
