#include "pictures/svg/svg_style.h"

#include "configuration/xml_document.h"
#include "foundation/containers/string_lists.h"
#include "foundation/text/numbers.h"
#include "foundation/text/text.h"
#include "pictures/svg/svg_geometry.h"

namespace {

using TProperties = QHash<QString, QString>;

QString NameOf(const QString& item)
{
    return item.contains(u':') ? TrimWide(item.section(u':', 0, 0)) : item;
}

void Declare(TProperties& properties, const QString& declarations)
{
    static const QRegularExpression font(R"(^(.*?)([\d.]++[a-z%]++)(?:/\S++)?\s++(.+))");
    for (const QString& item : declarations.split(u';', Qt::SkipEmptyParts)) {
        const QString value = item.section(u':', 1).remove("!important").trimmed();
        if (NameOf(item) != "font") {
            properties[NameOf(item)] = value;
        } else if (const QRegularExpressionMatch parts = font.match(value); parts.hasMatch()) {
            properties["font-weight"] = properties["font-style"] = parts.captured(1) + "normal";
            properties["font-size"] = parts.captured(2);
            properties["font-family"] = parts.captured(3);
        }
    }
}

double ReadFontSize(const QString& value, double inherited)
{
    static const QStringList steps = {"xx-small", "x-small", "small",   "medium",
                                      "large",    "x-large", "xx-large"};
    if (steps.contains(value))
        return 16 * std::pow(1.2, steps.indexOf(value) - 3);
    if (value == "larger" || value == "smaller")
        return value == "larger" ? inherited * 1.2 : inherited / 1.2;
    return ReadSvgNumbers(value).isEmpty() ? inherited : ReadSvgLength(value, inherited, inherited);
}

void SetProperty(TSvgTextStyle& style, const QString& name, const QString& value)
{
    if (value.isEmpty() || value == "inherit")
        return;
    const auto length = [&] { return ReadSvgLength(value, style.fontSize, style.fontSize); };
    if (name == "font-family")
        style.families = value;
    else if (name == "font-weight")
        style.isBold = value.contains("bold") || ReadSvgNumbers(value).value(0) >= 600;
    else if (name == "font-style")
        style.isItalic = value.contains("italic") || value.contains("oblique");
    else if (name == "letter-spacing")
        style.letterSpacing = length();
    else if (name == "text-anchor")
        style.anchor = ReadAlignment(value);
    else if (name == "direction")
        style.isRightToLeft = value == "rtl";
    else if (name == "writing-mode")
        style.isVertical = value.startsWith("tb") || value.startsWith("vertical");
    else if (name == "baseline-shift")
        style.rise += value == "super" ? 0.4 * style.fontSize
                      : value == "sub" ? -0.2 * style.fontSize
                                       : length();
    else if (name == "dominant-baseline")
        style.dominantBaseline = value;
    else if (name == "stroke-width")
        style.strokeWidth = value;
    else if (name == "stroke-dasharray")
        style.dashes = value;
    else if (name == "xml:space")
        style.keepsBlanks = value == "preserve";
    else if (name == "display" && value == "none")
        style.isDisplayed = false;
    else if (name == "color")
        style.colour = value;
    else if (name == "background-color")
        style.ground = value;
    else if (name == "text-align")
        style.alignment = ReadAlignment(value);
    else if (name == "line-height")
        style.lineHeight = TryTextToFloatWithDot(value).value_or(1.2);
    else if (name == "white-space")
        style.wraps = value != "nowrap" && value != "pre";
}

QStringList ClassesOf(const TXmlNode& element)
{
    return element.FindAttribute("class").value_or("").simplified().split(u' ');
}

bool IsRoot(const TXmlNode& element, const TSvgStyleSheet::TParentOf& parentOf)
{
    const TXmlNode* document = parentOf(element);
    return document && !parentOf(*document);
}

bool Fits(const QStringList& step, const TXmlNode& element, const TSvgStyleSheet::TParentOf& parentOf)
{
    return std::ranges::all_of(step, [&](const QString& part) {
        if (part == ":root")
            return IsRoot(element, parentOf);
        if (part.startsWith(u'.'))
            return ClassesOf(element).contains(part.mid(1));
        return part.startsWith(u'#') ? element.FindAttribute("id") == part.mid(1)
                                     : part == "*" || part == element.name;
    });
}

}  // namespace

QString ReadStyleProperty(const QString& style, const QString& name)
{
    for (const QString& item : SplitString(style, ";"))
        if (item.contains(u':') && NameOf(item) == name)
            return TrimWide(item).section(u':', 1);
    return {};
}

QString WriteStyleProperty(const QString& style, const QString& name, const QString& value)
{
    QStringList items = SplitString(style, ";");
    const auto found = std::ranges::find(items, name, NameOf);
    (found == items.end() ? items.emplace_back() : *found) = name + u':' + value;
    return items.join(u';');
}

QString ReplaceMatches(const QString& text, const QRegularExpression& pattern,
                       const std::function<QString(const QRegularExpressionMatch& match)>& replacement)
{
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(text)) {
        result += QStringView(text).sliced(end, match.capturedStart() - end);
        result += replacement(match);
        end = match.capturedEnd();
    }
    return result.append(QStringView(text).sliced(end));
}

double ReadAlignment(const QString& value)
{
    static const QRegularExpression middle("middle|center");
    static const QRegularExpression end("end|right");
    return value.contains(middle) ? 0.5 : value.contains(end) ? 1 : 0;
}

void TSvgStyleSheet::AddRules(const QString& css)
{
    static const QRegularExpression comment(R"(/\*.*?(\*/|$))",
                                            QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression concernsTexts(
        "font|letter-spacing|text-anchor|direction|writing-mode|baseline|display|transform|"
        "color|text-align|line-height|white-space|stroke-|vector-effect|marker");
    static const QRegularExpression beforePart("(?=[.#:])");
    const bool usesVariables = css.contains("--");  // then all rules matter
    for (const QString& block : QString(css).remove(comment).split(u'}')) {
        const QString declarations = block.section(u'{', 1);
        if (!usesVariables && !declarations.contains(concernsTexts))
            continue;
        for (QString selector : block.section(u'{', 0, 0).split(u',')) {
            TRule rule = {.steps = {}, .declarations = declarations};
            for (const QString& step :
                 selector.replace(u'>', u' ').simplified().split(u' ', Qt::SkipEmptyParts))
                rule.steps += step.split(beforePart, Qt::SkipEmptyParts);
            rule.weight = 10'000 * selector.count(u'#') +
                          100 * (selector.count(u'.') + selector.count(u':')) + rule.steps.size();
            if (!rule.steps.isEmpty())
                m_rules += rule;
        }
    }
    std::ranges::stable_sort(m_rules, {}, &TRule::weight);
    m_rulesByEnd.clear();
    for (qsizetype i = 0; i < m_rules.size(); ++i)
        m_rulesByEnd[m_rules[i].steps.last().last()] += i;
}

QList<qsizetype> TSvgStyleSheet::RulesFor(const TXmlNode& element) const
{
    QStringList ends = {"*", ":root", element.name, u'#' + element.GetAttribute("id")};
    for (const QString& name : ClassesOf(element))
        ends += u'.' + name;
    QList<qsizetype> rules;
    for (const QString& end : std::as_const(ends))
        rules += m_rulesByEnd.value(end);
    std::ranges::sort(rules);
    return rules;
}

bool TSvgStyleSheet::Matches(const TRule& rule, const TXmlNode& element, const TParentOf& parentOf)
{
    auto step = rule.steps.rbegin();
    if (!Fits(*step++, element, parentOf))
        return false;
    for (const TXmlNode* above = parentOf(element); above && step != rule.steps.rend();
         above = parentOf(*above))
        if (Fits(*step, *above, parentOf))
            ++step;
    return step == rule.steps.rend();
}

TSvgTextStyle TSvgStyleSheet::Apply(const TXmlNode& element, TSvgTextStyle inherited,
                                    const TParentOf& parentOf) const
{
    TProperties properties;
    for (const TAttribute& attribute : element.attributes)
        properties[attribute.name] = attribute.value.trimmed();
    inherited.rules.clear();
    for (const qsizetype i : RulesFor(element))
        if (Matches(m_rules[i], element, parentOf))
            inherited.rules += m_rules[i].declarations;
    for (const QString& declarations : std::as_const(inherited.rules))
        Declare(properties, declarations);
    Declare(properties, properties.value("style"));

    DeclareVariables(inherited.variables, properties);
    inherited.fontSize =
        ReadFontSize(properties.value("font-size"), inherited.fontSize);  // others refer to it
    for (const auto& [name, value] : properties.asKeyValueRange())
        SetProperty(inherited, name, value);
    inherited.vectorEffect = properties.value("vector-effect");
    static const QStringList asAround = {"", "auto", "baseline"};
    const QString aligned = properties.value("alignment-baseline");
    inherited.baseline = asAround.contains(aligned) ? inherited.dominantBaseline : aligned;
    // librsvg lets the attribute win, and wants commas in the others.
    static const QRegularExpression blankForComma("\\d\\s+[-+.\\d]");
    const QString styled = properties.value("transform");
    inherited.transform =
        element.FindAttribute("transform").value_or(styled.contains(blankForComma) ? QString() : styled);
    inherited.transformOrigin = properties.value("transform-origin", "0 0").simplified();
    inherited.transformBox = properties.value("transform-box", "view-box");
    return inherited;
}
