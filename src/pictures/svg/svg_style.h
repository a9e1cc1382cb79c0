// Styles of SVG elements, as far as they decide where a text stands. Painting is librsvg's business.
#pragma once

#include "pictures/svg/svg_variables.h"

#include <QHash>
#include <QRegularExpression>
#include <QStringList>
#include <functional>

class TXmlNode;

// In the text of a "style" attribute. The value keeps its blanks; it is empty when the name is missing.
QString ReadStyleProperty(const QString& style, const QString& name);
QString WriteStyleProperty(const QString& style, const QString& name, const QString& value);
QString ReplaceMatches(const QString& text, const QRegularExpression& pattern,
                       const std::function<QString(const QRegularExpressionMatch& match)>& replacement);
// The share of the free room that lies before what is aligned.
double ReadAlignment(const QString& value);

// What an element hands down to its children, but for the last.
struct TSvgTextStyle
{
    QString families = "Times New Roman";
    double fontSize = 16;
    bool isBold = false;
    bool isItalic = false;
    double letterSpacing = 0;
    double anchor = 0;  // the share of a line that its reader has passed at its position
    bool isRightToLeft = false;
    bool isVertical = false;  // counts only at the "text" element
    double rise = 0;          // above the base line
    QString dominantBaseline = {};
    bool keepsBlanks = false;
    bool isDisplayed = true;
    TSvgVariables variables = {};

    bool RunsLeft() const { return isRightToLeft && !isVertical; }
    // The share of a line to the left of its position, or above it.
    double ShareBefore() const { return RunsLeft() ? 1 - anchor : anchor; }

    // Only for HTML labels.
    QString colour = "black";
    QString ground = "none";  // the colour behind the text
    double alignment = 0;     // as ReadAlignment gives it
    double lineHeight = 1.2;  // in font sizes
    bool wraps = true;

    // Only for lines that keep their width.
    QString strokeWidth = "1";
    QString dashes = "none";

    // Of the element alone.
    QStringList rules = {};  // the declarations of style sheets; the strongest last
    QString vectorEffect = {};
    QString baseline = {};  // the one that lies at its position
    QString transform = {};
    QString transformOrigin = {};
    QString transformBox = {};
};

// TSvgStyleSheet: the rules of "style" elements that choose by name, class, id and ancestors.
class TSvgStyleSheet
{
public:
    using TParentOf = std::function<const TXmlNode*(const TXmlNode& node)>;

    void AddRules(const QString& css);
    TSvgTextStyle Apply(const TXmlNode& element, TSvgTextStyle inherited, const TParentOf& parentOf) const;

private:
    struct TRule
    {
        QList<QStringList> steps;  // from the outside in, each like {"text", ".callout"}
        qsizetype weight = 0;
        QString declarations;
    };

    QList<qsizetype> RulesFor(const TXmlNode& element) const;  // that may match; the strongest last
    static bool Matches(const TRule& rule, const TXmlNode& element, const TParentOf& parentOf);

    QList<TRule> m_rules;                           // the strongest last
    QHash<QString, QList<qsizetype>> m_rulesByEnd;  // by the last part of what they choose
};
