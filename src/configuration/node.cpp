/*
 * Keeps a settings file as a tree of elements in memory. Parse builds the tree from bytes and Save
 * writes it back, with escapes and line breaks chosen so that the layout does not end up in the
 * values. In between, keys are split at the backslash and followed from the root, one child per
 * segment. New keys are checked before anything is created, so that a saved file can be read
 * again. Elements with many children look them up through an index that adding and removing must
 * keep in step.
 */
#include "configuration/node.h"

#include "configuration/xml_reader.h"
#include "foundation/system/errors.h"

#include <algorithm>

namespace {

constexpr qsizetype longestName = 1000;  // the parser takes some more
constexpr size_t manyChildren = 16;      // from here on an index is quicker than a look at each

void AppendEscaped(QString& output, const QString& text, bool isAttribute)
{
    for (const QChar character : text) {
        switch (character.unicode()) {
        case u'"':
            output += QStringView(u"&quot;");
            break;
        case u'&':
            output += QStringView(u"&amp;");
            break;
        case u'\'':
            output += QStringView(u"&apos;");
            break;
        case u'<':
            output += QStringView(u"&lt;");
            break;
        case u'>':
            output += QStringView(u"&gt;");
            break;
        // A parser turns a plain CR LF into LF, and a plain tab in an attribute into a blank.
        // Written as character references they come back unchanged.
        case u'\n':
            output += QStringView(u"&#x0A;");
            break;
        case u'\r':
            output += QStringView(u"&#x0D;");
            break;
        case u'\t':
            if (isAttribute)
                output += QStringView(u"&#x09;");
            else
                output += character;
            break;
        case 0xFFFE:
        case 0xFFFF:  // no reader takes them
            break;
        default:
            // XML 1.0 does not allow the other control characters, not even escaped, so a blank
            // takes their place.
            output += character < u' ' ? QChar(u' ') : character;
        }
    }
}

// Names go out unescaped and so must be valid XML names already. The element's own text directly
// follows its start tag; the line breaks around children are plain ones, which NormalizeLineBreaks
// can tell from escaped ones when reading.
void AppendElement(QString& output, const TNqKNodeElement& node)
{
    output += QStringView(u"\r\n<");
    output += node.Name();
    for (const TAttribute& attribute : node.attributes) {
        output += u' ';
        output += attribute.name;
        output += QStringView(u"=\"");
        AppendEscaped(output, attribute.value, true);
        output += u'"';
    }
    output += u'>';
    AppendEscaped(output, node.text, false);
    for (const auto& child : node.Children())
        AppendElement(output, *child);
    if (!node.Children().empty())
        output += QStringView(u"\r\n");
    output += QStringView(u"</");
    output += node.Name();
    output += u'>';
}

// Calls the function with each segment of the key until it returns false.
template <typename TFunction>
void ForEachSegment(const QString& key, TFunction function)
{
    // An empty key gives no call at all, which is how it comes to mean the root. "A\B\" gives "A"
    // and "B", as a backslash at the end adds nothing, but two in a row give an empty segment.
    for (qsizetype start = 0; start < key.size();) {
        const qsizetype end = key.indexOf(u'\\', start);
        if (!function(key.mid(start, end < 0 ? -1 : end - start)) || end < 0)
            return;
        start = end + 1;
    }
}

[[noreturn]] void RefuseKey(const QString& key, const QString& what)
{
    // The callers' words go between "darf" and "enthalten", so they have to be an object with its
    // article.
    throw NqException("TArvConfigXML: Key darf " + what + " enthalten: " + key);
}

// XML knows fewer letters than Unicode does.
bool IsNameCharacter(QChar character)
{
    if (character.unicode() < 128)
        return character.isLetterOrNumber() || QStringView(u"_-.").contains(character);
    // Beyond ASCII the parser itself decides, by reading a tiny element with this character in its
    // name. The underscore in front makes sure that it is judged as a later character, not as the
    // first.
    return character.isLetterOrNumber() &&
           TXmlTreeReader(QString("<_" + character + "/>").toUtf8()).readNextStartElement();
}

void CheckName(const QString& name, const QString& key)
{
    const auto refuse = [&](const QString& what) { RefuseKey(key, what); };
    if (name.isEmpty())
        throw NqException("Leere Tagnamen sind nicht zulässig");
    if (name.size() > longestName)
        refuse("keinen so langen Namen");
    for (const QChar character : name) {
        if (character == u' ')
            refuse("keine Leerzeichen");
        if (!IsNameCharacter(character))
            refuse("kein " + character + " Zeichen");
    }
    // The first character is held to stricter rules: digits, "-", "." and letters beyond ASCII are
    // allowed only after it.
    const QChar first = name[0];
    if (!(first >= u'A' && first <= u'Z') && !(first >= u'a' && first <= u'z') && first != u'_')
        refuse("kein " + first + " Zeichen");
}

}  // namespace

TNqKNodeElement* TNqKNodeElement::FindChild(const QString& name) const
{
    if (m_children.size() < manyChildren) {
        const auto found = std::find_if(m_children.begin(), m_children.end(),
                                        [&](const auto& child) { return child->m_name == name; });
        return found == m_children.end() ? nullptr : found->get();
    }
    // An empty index means that none has been made yet. Filling it changes the element even though
    // the method is const. Of several children with one name the first goes in, as in the search
    // above.
    if (m_index.isEmpty()) {
        for (const auto& child : m_children)
            if (!m_index.contains(child->m_name))
                m_index.insert(child->m_name, child.get());
    }
    return m_index.value(name);
}

TNqKNodeElement& TNqKNodeElement::AddChild(const QString& name)
{
    m_children.push_back(std::make_unique<TNqKNodeElement>(name));
    // An index that exists must learn of the new child, or FindChild would miss it. The pointers
    // in it survive a growing vector, because each child is allocated on its own.
    if (!m_index.isEmpty() && !m_index.contains(name))
        m_index.insert(name, m_children.back().get());
    return *m_children.back();
}

void TNqKNodeElement::RemoveChild(const QString& name)
{
    const auto found = std::find_if(m_children.begin(), m_children.end(),
                                    [&](const auto& child) { return child->m_name == name; });
    if (found == m_children.end())
        return;
    // Equal sizes mean that no name occurs twice, so dropping one entry is enough. With 20
    // children and 19 names, a second child of this name may have to be found from now on, so the
    // index is cleared and made anew by a later search.
    const bool allNamesDiffer = size_t(m_index.size()) == m_children.size();
    m_children.erase(found);
    if (allNamesDiffer)
        m_index.remove(name);
    else
        m_index.clear();
}

const TAttribute* TNqKNodeElement::FindAttribute(const QString& name) const
{
    const auto found = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const TAttribute& attribute) { return attribute.name == name; });
    return found == attributes.end() ? nullptr : &*found;
}

// A present attribute is changed in place and keeps its position. The name is not checked here;
// CheckAttribute does that.
void TNqKNodeElement::SetAttribute(const QString& name, const QString& value)
{
    for (TAttribute& attribute : attributes) {
        if (attribute.name == name) {
            attribute.value = value;
            return;
        }
    }
    attributes += {name, value};
}

std::optional<TNqKConnector> TNqKConnector::Parse(const QByteArray& bytes, QString& error)
{
    TNqKConnector tree;
    // The path from the root to the element being read. Its pointers stay valid while siblings are
    // added, since the elements themselves do not move.
    std::vector<TNqKNodeElement*> open;
    TXmlTreeReader reader(bytes);
    while (!reader.atEnd()) {
        switch (reader.ReadNode()) {
        case QXmlStreamReader::StartElement: {
            const QString name = reader.qualifiedName().toString();
            if (open.empty())
                tree.m_root->SetName(name);
            TNqKNodeElement& node = open.empty() ? *tree.m_root : open.back()->AddChild(name);
            for (const QXmlStreamAttribute& attribute : reader.attributes())
                node.attributes += {attribute.qualifiedName().toString(), attribute.value().toString()};
            open.push_back(&node);
            break;
        }
        case QXmlStreamReader::Characters:
            // Whitespace between elements is layout and CDATA is not taken over. Text that
            // children interrupt arrives in several pieces, which are joined here.
            if (!reader.isWhitespace() && !reader.isCDATA())
                open.back()->text += reader.text();
            break;
        case QXmlStreamReader::EndElement:
            // Only at the end tag is the text complete, so line breaks are put right here and not
            // for each piece.
            open.back()->text = NormalizeLineBreaks(open.back()->text);
            open.pop_back();
            break;
        default:
            break;
        }
    }
    if (!reader.hasError())
        return tree;
    error = reader.ErrorWithPlace();
    return std::nullopt;
}

QByteArray TNqKConnector::Save() const
{
    QString output = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
    AppendElement(output, *m_root);
    return output.toUtf8();
}

TNqKNodeElement* TNqKConnector::FindNode(const QString& key) const
{
    TNqKNodeElement* node = m_root.get();
    ForEachSegment(key, [&](const QString& segment) { return (node = node->FindChild(segment)) != nullptr; });
    return node;
}

TNqKNodeElement& TNqKConnector::FindOrCreateNode(const QString& key)
{
    // A key that is there already is not checked, so elements from a file stay reachable even if
    // CheckName would refuse their names.
    if (TNqKNodeElement* node = FindNode(key))
        return *node;
    // Checking the whole key first means that a bad last segment leaves no half-made path behind.
    CheckKey(key);
    TNqKNodeElement* node = m_root.get();
    ForEachSegment(key, [&](const QString& segment) {
        TNqKNodeElement* child = node->FindChild(segment);
        node = child ? child : &node->AddChild(segment);
        return true;
    });
    return *node;
}

void TNqKConnector::DeleteNode(const QString& key)
{
    // Without the backslash at the end, "A\B\" splits into parent "A" and child "B"; "A" alone has
    // the root as its parent.
    const QString path = key.endsWith(u'\\') ? key.chopped(1) : key;
    const qsizetype slash = path.lastIndexOf(u'\\');
    if (TNqKNodeElement* parent = FindNode(path.left(std::max<qsizetype>(slash, 0))))
        parent->RemoveChild(path.mid(slash + 1));
}

bool TNqKConnector::PathHasAttributeValue(const QString& key, const QString& name, const QString& value) const
{
    const auto has = [&](const TNqKNodeElement& node) {
        const TAttribute* attribute = node.FindAttribute(name);
        return attribute && attribute->value == value;
    };
    const TNqKNodeElement* node = m_root.get();
    bool found = has(*node);
    ForEachSegment(key, [&](const QString& segment) {
        // If the root has the value already, the first segment ends the walk. Otherwise it stops
        // at the first match or at the first element that is missing.
        node = found ? nullptr : node->FindChild(segment);
        found = found || (node && has(*node));
        return node && !found;
    });
    return found;
}

void CheckKey(const QString& key)
{
    size_t level = 1;  // that of the root
    ForEachSegment(key, [&](const QString& segment) {
        CheckName(segment, key);
        // A key of 999 segments reaches level 1000 and passes; one more segment ends the walk and
        // is refused below.
        return ++level <= deepestLevel;
    });
    if (level > deepestLevel)
        RefuseKey(key, "nicht so viele Ebenen");
}

void CheckAttribute(const QList<TAttribute>& present, const QString& name)
{
    CheckName(name, name);
    // A full element still accepts a name that it has, because setting it adds no attribute.
    if (present.size() >= mostXmlAttributes &&
        std::ranges::find(present, name, &TAttribute::name) == present.end())
        throw NqException("TArvConfigXML: Ein Key kann nicht mehr Attribute haben: " + name);
}

QString NormalizeLineBreaks(QString text)
{
    // A bare LF at either end comes from the layout, while a real break was saved with its CR.
    // "a", CR LF, LF before a child thus loses only the last LF.
    while (text.endsWith(u'\n') && !text.endsWith("\r\n"))
        text.chop(1);
    while (text.startsWith(u'\n'))
        text.remove(0, 1);
    // Taking out each CR first keeps an existing CR LF from becoming CR CR LF. A text without LF
    // keeps its CRs.
    if (text.contains(u'\n'))
        text.remove(u'\r').replace("\n", "\r\n");
    return text;
}
