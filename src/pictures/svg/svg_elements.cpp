/*
 * Gives callers a view of an SVG tree in the manner of the DOM. Handles share the tree and point
 * to one of its nodes. Styles, boxes and characters are asked of the tree, which has to forget its
 * measures when a node changes. Parse unpacks and parses a drawing and rewrites parts of it in the
 * tree; PrepareForPainting adds further changes before Save. Scale, translation and listeners also
 * lie in the tree, so handles of the same drawing share them.
 */
#include "pictures/svg/svg_elements.h"

#include "foundation/text/numbers.h"
#include "pictures/svg/svg_baselines.h"
#include "pictures/svg/svg_blanks.h"
#include "pictures/svg/svg_events.h"
#include "pictures/svg/svg_files.h"
#include "pictures/svg/svg_labels.h"
#include "pictures/svg/svg_media.h"
#include "pictures/svg/svg_origins.h"
#include "pictures/svg/svg_signs.h"
#include "pictures/svg/svg_strokes.h"
#include "pictures/svg/svg_text_lengths.h"
#include "pictures/svg/svg_text_sizes.h"
#include "pictures/svg/svg_tree.h"
#include "pictures/svg/svg_units.h"
#include "pictures/svg/svg_uses.h"
#include "pictures/svg/svg_variables.h"
#include "pictures/svg/svg_words.h"

namespace {

// Walks up from the element itself and returns the first value that isn't empty. An empty
// attribute counts like a missing one.
QString LookUpwards(const TSvgElement& element, QString (TSvgElement::*read)(const QString&) const,
                    const QString& name)
{
    QString value;
    for (TSvgElement::TFound node = element; node && value.isEmpty(); node = node->GetParentNode())
        value = (*node.*read)(name);
    return value;
}

bool IsSwitchedOff(const TSvgElement& element)
{
    return element.GetStyleProperty("display").trimmed() == "none";
}

// Spans within spans are left out, but for those in links.
QString WordsOf(const TSvgElement& element, bool entersSpans, bool entersLinks)
{
    QString words;
    for (TSvgElement::TFound child = element.GetFirstChild(); child; child = child->GetNextSibling()) {
        words += child->GetNodeValue();
        const bool isLink = child->GetNodeName() == "a";
        const bool isEntered = isLink ? entersLinks : entersSpans && child->GetNodeName() == "tspan";
        // Spans are entered one level deep, while links pass the setting on. With both flags set,
        // a span that has "a", an inner span "b" and a link "c" gives "ac".
        if (isEntered && !IsSwitchedOff(*child))
            words += WordsOf(*child, entersSpans && isLink, entersLinks);
    }
    return words;
}

// The first child takes the text, and the others go.
void KeepOnly(TSvgElement element, const QString& text, bool entersSpan)
{
    TSvgElement::TFound first = element.GetFirstChild();
    // The first span stays with its attributes, so the new text keeps its look. The false stops
    // the descent at spans inside it.
    if (first && entersSpan && first->GetNodeName() == "tspan") {
        if (!IsSwitchedOff(*first))
            KeepOnly(*first, text, false);
    } else {
        const TSvgElement node = element.GetOwnerDocument().CreateTextNode(text);
        // The new node goes to the front, and the loop below removes all behind it, the old first
        // child among them.
        first = first ? element.InsertBefore(node, *first) : element.AppendChild(node);
    }
    while (const TSvgElement::TFound next = first->GetNextSibling())
        element.RemoveChild(*next);
}

}  // namespace

double SvgTextToFloat(const QString& text) { return TextToFloatWithDot(text); }

// QString::number writes a dot in every locale, as SVG needs it: 1.256 becomes "1.26".
QString SvgFloatToText(double value) { return QString::number(value, 'f', 2); }

TSvgElement::TFound TSvgElement::Wrap(TXmlNode* node) const
{
    return node ? TFound(TSvgElement(m_tree, *node)) : std::nullopt;
}

QString TSvgElement::GetNodeName() const
{
    // Indexed by the kind of the node, so the order has to follow that of the kinds in TXmlNode,
    // as in GetNodeType.
    static const QString names[] = {{}, "#text", "#cdata-section", "#comment"};
    return m_node->kind == TXmlNode::Element ? m_node->name : names[m_node->kind];
}

int TSvgElement::GetNodeType() const
{
    constexpr int types[] = {1, 3, 4, 8};
    // The top node stands for the document, which has the number 9 in the DOM, whatever its kind.
    return m_node == &m_tree->Top() ? 9 : types[m_node->kind];
}

QString TSvgElement::GetNodeValue() const
{
    return m_node->kind == TXmlNode::Markup ? QString() : m_node->text;
}

void TSvgElement::SetNodeValue(const QString& value)
{
    if (m_node->kind == TXmlNode::Text || m_node->kind == TXmlNode::CData)
        m_node->text = value;
    m_tree->ForgetMeasures();
}

TSvgDocument TSvgElement::GetOwnerDocument() const { return TSvgDocument(m_tree); }

TSvgElement::TFound TSvgElement::GetParentNode() const { return Wrap(m_tree->Parent(*m_node)); }

TSvgElement::TFound TSvgElement::GetFirstChild() const
{
    return Wrap(m_node->children.empty() ? nullptr : &m_node->children.front());
}

TSvgElement::TFound TSvgElement::GetPreviousSibling() const { return Wrap(m_tree->PreviousSibling(*m_node)); }

TSvgElement::TFound TSvgElement::GetNextSibling() const { return Wrap(m_tree->NextSibling(*m_node)); }

QList<TSvgElement> TSvgElement::GetElementsByTagName(const QString& name) const
{
    // The handles are collected in advance, so callers may move or remove nodes while they go
    // through the list.
    QList<TSvgElement> elements;
    for (TXmlNode* element : m_node->Descendants())
        if (element->name == name || name == u'*')
            elements += *Wrap(element);
    return elements;
}

TSvgElement TSvgElement::InsertBefore(const TSvgElement& newChild, const TSvgElement& refChild)
{
    m_tree->Move(*newChild.m_node, m_node, refChild.m_node);
    return newChild;
}

TSvgElement TSvgElement::AppendChild(const TSvgElement& newChild)
{
    m_tree->Move(*newChild.m_node, m_node, nullptr);
    return newChild;
}

TSvgElement TSvgElement::RemoveChild(const TSvgElement& oldChild)
{
    if (m_tree->Parent(*oldChild.m_node) != m_node)
        throw std::logic_error("The SVG node has another parent.");
    m_tree->Move(*oldChild.m_node, nullptr, nullptr);
    return oldChild;
}

QList<TAttr> TSvgElement::GetAttributes() const
{
    QList<TAttr> attributes;
    for (const TAttribute& attribute : m_node->attributes)
        attributes += TAttr{*this, attribute.name};
    return attributes;
}

QString TSvgElement::GetAttribute(const QString& name) const { return m_node->GetAttribute(name); }

void TSvgElement::SetAttribute(const QString& name, const QString& value)
{
    m_node->SetAttribute(name, value);
    // Any attribute may change sizes or styles. Code that writes to nodes directly has to do this
    // itself.
    m_tree->ForgetMeasures();
}

QString TSvgElement::GetStyleProperty(const QString& name) const
{
    return ReadStyleProperty(GetAttribute("style"), name);
}

void TSvgElement::SetStyleProperty(const QString& name, const QString& value)
{
    SetAttribute("style", WriteStyleProperty(GetAttribute("style"), name, value));
}

QString TSvgElement::GetInheritedAttribute(const QString& name) const
{
    return LookUpwards(*this, &TSvgElement::GetAttribute, name);
}

QString TSvgElement::GetInheritedStyleProperty(const QString& name) const
{
    return LookUpwards(*this, &TSvgElement::GetStyleProperty, name);
}

bool TSvgElement::IsDisplayed() const { return m_tree->StyleOf(*m_node).isDisplayed; }

TSvgMatrix TSvgElement::GetCTM() const { return {m_tree->ToViewport(*m_node)}; }

bool TSvgLocatable::IsKind(const QString& name)
{
    return name == "g" || name == "rect" || name == "ellipse" || name == "text";
}

TSvgRect TSvgLocatable::GetBBox() const { return {m_tree->BoxOf(*m_node)}; }

QString TSvgTextContentElement::GetText() const
{
    // Words in links count only beside others: "Go " followed by a link "on" gives "Go on", but a
    // text that is only a link gives no words.
    const QString unlinked = WordsOf(*this, true, false);
    return unlinked.trimmed().isEmpty() ? unlinked : WordsOf(*this, true, true);
}

void TSvgTextContentElement::SetText(const QString& text) { KeepOnly(*this, text, true); }

int TSvgTextContentElement::GetNumberOfChars() const { return int(m_tree->CharacterBoxes(*m_node).size()); }

TSvgRect TSvgTextContentElement::GetExtentOfChar(int index) const
{
    if (index < 0 || index >= GetNumberOfChars())
        throw std::out_of_range("The SVG text has no such character.");
    return {m_tree->CharacterBoxes(*m_node).at(index)};
}

TSvgBounds TSvgTextContentElement::GetCharsBounds(int first, int last) const
{
    const QList<QRectF> boxes = m_tree->CharacterBoxes(*m_node);
    TSvgBounds bounds;
    // Clips the range instead of throwing, with the last index included: -1 to 9 in a text of
    // three characters covers 0 to 2. Empty boxes add nothing.
    for (int index = std::max(first, 0); index <= last && index < boxes.size(); ++index)
        if (!boxes[index].isEmpty())
            bounds |= boxes[index];
    return bounds;
}

TSvgElement::TFound TSvgSvgElement::GetElementById(const QString& id) const
{
    // An element without an id doesn't match even an empty one, since a missing attribute differs
    // from an empty one.
    for (TXmlNode* element : m_node->Descendants())
        if (element->FindAttribute("id") == id)
            return Wrap(element);
    return std::nullopt;
}

bool TSvgSvgElement::VisitPlacedTexts(const std::function<bool(const TSvgElement& shown)>& visit) const
{
    QList<const TXmlNode*> texts;
    for (const TXmlNode* element : m_node->Descendants())
        if (element->name == "text")
            texts += element;
    return VisitPlaced(*m_tree, texts, [&](TXmlNode& shown) { return visit(*Wrap(&shown)); });
}

double TSvgSvgElement::GetCurrentScale() const { return m_tree->currentScale; }

void TSvgSvgElement::SetCurrentScale(double scale)
{
    // The new scale is stored before the event, so listeners read it. Setting the same value sends
    // nothing, which keeps a listener that sets it again from going round in circles.
    if (std::exchange(m_tree->currentScale, scale) != scale)
        DispatchEvent(TUIEvent("SVGZoom", *this));
}

TSvgPoint TSvgSvgElement::GetCurrentTranslate() const { return {m_tree->currentTranslate}; }

void TSvgSvgElement::SetCurrentTranslate(const QPointF& translation)
{
    if (std::exchange(m_tree->currentTranslate, translation) != translation)
        DispatchEvent(TUIEvent("SVGScroll", *this));
}

void TSvgSvgElement::AddEventListener(const QString& type, std::shared_ptr<TEventListener> listener,
                                      bool useCapture)
{
    const TSvgTree::TListening listening = {type, std::move(listener), useCapture};
    // Capturing listeners go to the front, the latest first: a capturing A, then a capturing B,
    // then a plain C are called as B, A, C. An equal entry isn't added twice.
    if (!m_tree->listeners.contains(listening))
        m_tree->listeners.insert(useCapture ? 0 : m_tree->listeners.size(), listening);
}

void TSvgSvgElement::RemoveEventListener(const QString& type, std::shared_ptr<TEventListener> listener,
                                         bool useCapture)
{
    m_tree->listeners.removeOne(TSvgTree::TListening{type, std::move(listener), useCapture});
}

void TSvgSvgElement::DispatchEvent(const TEvent& event) const
{
    // A handler may remove listeners, or let go of the drawing and of this handle.
    const std::shared_ptr<TSvgTree> tree = m_tree;
    // Goes through a copy, as Invoke may change the list. The second look skips listeners removed
    // meanwhile, and those added wait for the next event.
    for (const TSvgTree::TListening& listening : QList(tree->listeners))
        if (listening.type == event.GetType() && tree->listeners.contains(listening))
            listening.listener->Invoke(event);
}

TSvgDocument::TSvgDocument(const std::shared_ptr<TSvgTree>& tree) : TSvgElement(tree, tree->Top()) {}

std::optional<TSvgDocument> TSvgDocument::Parse(const QByteArray& bytes, QString& error)
{
    // Bytes that can't be unpacked go on as an empty text, so that the parser reports the error.
    const QByteArray plain = UnpackSvg(bytes).value_or(QByteArray());
    std::optional<TXmlDocument> xml = TXmlDocument::Parse(plain, error);
    if (!xml)
        return std::nullopt;
    // Some programs write "svg:text" for "text".
    if (const QString name = xml->root.name; name.endsWith(":svg")) {
        // For "svg:svg" the prefix is "svg", and only names with it are changed. The root then
        // needs the same namespace as its xmlns, or the bare names would not belong to SVG.
        const QString prefix = name.section(u':', 0, 0);
        for (TXmlNode* element : xml->root.Descendants())
            if (element->name.startsWith(prefix + u':'))
                element->name.remove(0, prefix.size() + 1);
        xml->root.name = "svg";
        xml->root.SetAttribute("xmlns", xml->root.GetAttribute("xmlns:" + prefix));
    }
    const auto tree = std::make_shared<TSvgTree>(std::move(xml->root));
    // The tests search the unpacked text, but the steps change the tree. Keep their order, as each
    // sees what those before have written: signs, for example, have replaced letters before texts
    // are fitted to their lengths.
    if (MayHaveMediaRules(plain))
        WriteMediaRules(*tree);
    if (MayUseVariables(plain))
        WriteVariables(*tree);
    if (MayHaveWebUnits(plain))
        WriteWebUnits(*tree);
    // Has no test beforehand, but tells whether it changed anything. New nodes have to be noted
    // before the next steps work on the tree.
    if (ReplaceHtmlLabels(tree->Top(), *tree))
        tree->NoteNodes();
    if (NamesOrigins(plain))
        WriteOriginsIntoTransforms(*tree);
    if (MayHaveSignFonts(plain))
        WriteSigns(*tree);
    if (MayMoveBaselines(plain))
        WriteBaselineShifts(*tree);
    if (MayKeepStrokeWidths(plain))
        WriteStrokeWidths(*tree);
    if (MayNameTextLengths(plain))
        FitTextsToLengths(*tree);
    SeparateWords(*tree);
    return TSvgDocument(tree);
}

QByteArray TSvgDocument::Save() const
{
    TXmlDocument xml;
    // The first child of the top node is saved as the root element. Without one, an empty "svg" is
    // written.
    xml.root = m_node->children.empty() ? TXmlNode("svg") : m_node->children.front();
    return xml.Save();
}

void TSvgDocument::PrepareForPainting()
{
    KeepBlanksBetweenSpans(*m_tree);
    SeparateWordsOnPaths(*m_tree);
    WriteUsualTextSizes(*m_tree);
}

void TSvgDocument::SetViewportSize(const QSizeF& size)
{
    m_tree->viewportSize = size;
    m_tree->ForgetMeasures();
}

std::optional<TSvgSvgElement> TSvgDocument::GetRootElement() const
{
    const TFound root = GetFirstChild();
    return root ? root->As<TSvgSvgElement>() : std::nullopt;
}

TSvgElement TSvgDocument::CreateElement(const QString& tagName)
{
    // The tree keeps the new node, which has no place in the drawing until InsertBefore or
    // AppendChild gives it one.
    return *Wrap(&m_tree->Create(TXmlNode(tagName)));
}

TSvgElement TSvgDocument::CreateTextNode(const QString& data)
{
    return *Wrap(&m_tree->Create({TXmlNode::Text, data}));
}
