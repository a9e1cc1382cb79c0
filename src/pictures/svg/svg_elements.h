// The objects of an SVG drawing: its document, elements and texts, to be read, changed and measured.
#pragma once

#include "pictures/svg/svg_geometry.h"

#include <functional>
#include <memory>
#include <optional>

class TEventListener;
class TSvgDocument;
class TSvgTree;
class TXmlNode;
struct TAttr;
struct TEvent;

double SvgTextToFloat(const QString& text);  // with "." or ","; 0 when it is no number
QString SvgFloatToText(double value);        // with "." and two decimals

// TSvgElement: any node, also a text or the document. It is a handle: copies mean the same node, and keep
// the drawing alive. One thread at a time uses the objects of a drawing.
class TSvgElement
{
public:
    using TFound = std::optional<TSvgElement>;

    bool IsSame(const TSvgElement& other) const { return m_node == other.m_node; }
    template <typename TKind>
    std::optional<TKind> As() const  // none when the node is of another kind
    {
        return TKind::IsKind(GetNodeName()) ? std::optional(TKind{*this}) : std::nullopt;
    }

    QString GetNodeName() const;  // also "#document", "#text", "#cdata-section", "#comment"
    int GetNodeType() const;      // 1 for an element; for those four 9, 3, 4, 8
    QString GetNodeValue() const;
    void SetNodeValue(const QString& value);  // elements have none
    TSvgDocument GetOwnerDocument() const;
    TFound GetParentNode() const;
    TFound GetFirstChild() const;
    TFound GetPreviousSibling() const;
    TFound GetNextSibling() const;
    QList<TSvgElement> GetElementsByTagName(const QString& name) const;  // below it; "*" for all

    // Changes to the children return the child. A child of another drawing or parent is a std::logic_error.
    TSvgElement InsertBefore(const TSvgElement& newChild, const TSvgElement& refChild);
    TSvgElement AppendChild(const TSvgElement& newChild);
    TSvgElement RemoveChild(const TSvgElement& oldChild);

    // What is missing reads as empty.
    QList<TAttr> GetAttributes() const;
    QString GetAttribute(const QString& name) const;
    void SetAttribute(const QString& name, const QString& value);
    QString GetStyleProperty(const QString& name) const;
    void SetStyleProperty(const QString& name, const QString& value);
    QString GetInheritedAttribute(const QString& name) const;
    QString GetInheritedStyleProperty(const QString& name) const;
    bool IsDisplayed() const;  // not switched off, and not in "defs" or the like

    double GetX() const { return GetNumber("x"); }
    double GetY() const { return GetNumber("y"); }
    double GetWidth() const { return GetNumber("width"); }
    double GetHeight() const { return GetNumber("height"); }
    void SetX(double value) { SetNumber("x", value); }
    void SetY(double value) { SetNumber("y", value); }
    void SetWidth(double value) { SetNumber("width", value); }
    void SetHeight(double value) { SetNumber("height", value); }

    TSvgMatrix GetCTM() const;  // from its own units to pixels of the drawing, as TSvgPicture counts them

protected:
    TSvgElement(std::shared_ptr<TSvgTree> tree, TXmlNode& node) : m_tree(std::move(tree)), m_node(&node) {}

    TFound Wrap(TXmlNode* node) const;
    double GetNumber(const QString& name) const { return SvgTextToFloat(GetAttribute(name)); }
    void SetNumber(const QString& name, double value) { SetAttribute(name, SvgFloatToText(value)); }

    std::shared_ptr<TSvgTree> m_tree;
    TXmlNode* m_node;
};

struct TAttr
{
    QString GetName() const { return name; }
    QString GetValue() const { return owner.GetAttribute(name); }
    void SetValue(const QString& value) { owner.SetAttribute(name, value); }
    TSvgElement GetOwnerElement() const { return owner; }
    bool GetSpecified() const { return true; }  // defaults are not listed

    TSvgElement owner;
    QString name;
};

struct TSvgLocatable : TSvgElement
{
    static bool IsKind(const QString& name);

    TSvgRect GetBBox() const;  // in its own units
};

struct TSvgEllipseElement : TSvgElement
{
    static bool IsKind(const QString& name) { return name == "ellipse"; }

    double GetCX() const { return GetNumber("cx"); }
    double GetCY() const { return GetNumber("cy"); }
    double GetRX() const { return GetNumber("rx"); }
    double GetRY() const { return GetNumber("ry"); }
    void SetCX(double value) { SetNumber("cx", value); }
    void SetCY(double value) { SetNumber("cy", value); }
    void SetRX(double value) { SetNumber("rx", value); }
    void SetRY(double value) { SetNumber("ry", value); }
};

// Boxes lie around the ink, in the element's own units; a blank has none. What is not painted has no
// characters.
struct TSvgTextContentElement : TSvgElement
{
    static bool IsKind(const QString& name)
    {
        return name == "text" || name == "tspan" || name == "textPath";
    }

    // Its own, and that of the "tspan" elements directly in it. Links belong to the words around them;
    // without any, they are texts of their own.
    QString GetText() const;
    void SetText(const QString& text);
    int GetNumberOfChars() const;
    TSvgRect GetExtentOfChar(int index) const;             // std::out_of_range for a wrong index
    TSvgBounds GetCharsBounds(int first, int last) const;  // all zero when none of them has a box
    TSvgBounds GetTextBounds() const { return GetCharsBounds(0, INT_MAX); }
};

// The root. It holds how the drawing is zoomed and moved in its view, and the listeners for its events.
struct TSvgSvgElement : TSvgElement
{
    static bool IsKind(const QString& name) { return name == "svg"; }

    TFound GetElementById(const QString& id) const;
    // Calls it for whatever shows texts by "use", once for each place; meanwhile, it is displayed and
    // measured there. Ends with false as soon as the visitor does.
    bool VisitPlacedTexts(const std::function<bool(const TSvgElement& shown)>& visit) const;
    double GetCurrentScale() const;
    void SetCurrentScale(double scale);  // a change sends "SVGZoom"
    TSvgPoint GetCurrentTranslate() const;
    void SetCurrentTranslate(const QPointF& translation);  // a change sends "SVGScroll"

    void AddEventListener(const QString& type, std::shared_ptr<TEventListener> listener, bool useCapture);
    void RemoveEventListener(const QString& type, std::shared_ptr<TEventListener> listener, bool useCapture);
    void DispatchEvent(const TEvent& event) const;
};

class TSvgDocument : public TSvgElement
{
public:
    // The document, or nothing and what is wrong. The bytes are plain, gzip or zlib.
    static std::optional<TSvgDocument> Parse(const QByteArray& bytes, QString& error);
    QByteArray Save() const;    // a TSvgPicture of these bytes shows what was changed
    void PrepareForPainting();  // writes texts as librsvg can paint them, in units that nobody else wants

    void SetViewportSize(const QSizeF& size);  // TSvgPicture::Size; transforms and percentages need it
    std::optional<TSvgSvgElement> GetRootElement() const;
    TSvgElement CreateElement(const QString& tagName);
    TSvgElement CreateTextNode(const QString& data);

private:
    friend class TSvgElement;
    explicit TSvgDocument(const std::shared_ptr<TSvgTree>& tree);
};
