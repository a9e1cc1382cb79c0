// TSvgTree: the nodes of an SVG drawing and where they lie. Others reach it through svg_elements.h.
//
// Implemented in a file a duty: svg_tree.cpp, svg_tree_geometry.cpp.
#pragma once

#include "configuration/xml_document.h"
#include "pictures/svg/svg_geometry.h"
#include "pictures/svg/svg_style.h"

#include <QFontMetricsF>
#include <QHash>
#include <QPainterPath>
#include <map>
#include <memory>

class TEventListener;

// One letter of a text, with the marks on it.
struct TSvgLetter
{
    const TXmlNode* holder;  // the innermost element around it
    QString text;
    bool isPlaced;   // else it just follows the one before
    QPointF origin;  // on the base line
    double turn;     // around the origin, in degrees
    double advance;
    QRectF box;  // around the ink, as if it were not turned
};

// A node lives as long as the tree, also when it has been taken out.
class TSvgTree
{
public:
    struct TListening
    {
        QString type;
        std::shared_ptr<TEventListener> listener;
        bool useCapture;
        bool operator==(const TListening&) const = default;
    };

    explicit TSvgTree(TXmlNode root);
    Q_DISABLE_COPY_MOVE(TSvgTree)

    TXmlNode& Top() { return m_top; }  // the document; the root is its child
    TXmlNode* Parent(const TXmlNode& node) const { return m_places.value(&node).parent; }
    TXmlNode* PreviousSibling(const TXmlNode& node) const;
    TXmlNode* NextSibling(const TXmlNode& node) const;

    TXmlNode& Create(TXmlNode node);
    // Without a parent it is taken out; without a node to stand before, it comes last.
    void Move(TXmlNode& node, TXmlNode* parent, const TXmlNode* before);
    void ForgetMeasures();  // after every change
    void NoteNodes();       // after nodes came and went in another way

    // As the last child, with all that it holds. It must not change the others.
    TXmlNode& Add(TXmlNode node, TXmlNode& parent);
    // Until the next NoteNodes, the element has the place and the styles that it has in this "use", if any.
    // Rules of style sheets still match where it stands.
    void ShowIn(TXmlNode& element, const TXmlNode* use);
    const TXmlNode* Around(const TXmlNode& node) const;  // that "use", or the parent

    std::optional<QSizeF> OwnSize() const;     // when the drawing names one
    QSizeF WholeFor(const TXmlNode& element);  // what percentages in the element refer to
    QList<QRectF> BoxesOf(const QList<const TXmlNode*>& elements);  // as BoxOf, but at once
    const TSvgTextStyle& StyleOf(const TXmlNode& node);
    QTransform ToViewport(const TXmlNode& element);
    // In the element's own units.
    QRectF BoxOf(const TXmlNode& element);
    QRectF AreaOf(const TXmlNode& element);         // as "x", "y", "width" and "height" say
    double BaselineHeightOf(const TXmlNode& text);  // of the one in its style, above that of the letters
    double WidthOf(const QString& text, const TSvgTextStyle& style);
    QList<TSvgLetter> LettersOf(const TXmlNode& text);  // also when it is not displayed
    QList<QRectF> CharacterBoxes(const TXmlNode& element);

    QSizeF viewportSize = {100, 100};
    double currentScale = 1;
    QPointF currentTranslate;
    QList<TListening> listeners;

private:
    struct TPlace
    {
        TXmlNode* parent = nullptr;
        std::list<TXmlNode>::iterator position = {};
    };
    struct TLayout;

    void NotePlaces(TXmlNode& parent);
    TXmlNode CopyForMeasuring(const TXmlNode& element);
    double LengthOf(const TXmlNode& element, const QString& attribute, double whole);
    QList<double> LengthsOf(const TXmlNode& element, const QString& attribute, double whole);
    const QFontMetricsF& MetricsOf(const TSvgTextStyle& style);
    QPainterPath PathOf(const TXmlNode& textPath);
    void LayOut(const TXmlNode& element, TLayout& layout);
    void LayOutOnPath(const TXmlNode& textPath, TLayout& layout);
    TLayout LayOutText(const TXmlNode& text);

    TXmlNode m_top = TXmlNode("#document");
    std::list<TXmlNode> m_loose;
    QHash<const TXmlNode*, TPlace> m_places;
    QHash<const TXmlNode*, const TXmlNode*> m_uses;  // by the elements that they show

    std::optional<TSvgStyleSheet> m_styleSheet;
    std::map<const TXmlNode*, TSvgTextStyle> m_styles;
    QHash<const TXmlNode*, QList<QRectF>> m_characterBoxes;
    std::map<std::tuple<QString, bool, bool>, QFontMetricsF> m_metrics;
};
