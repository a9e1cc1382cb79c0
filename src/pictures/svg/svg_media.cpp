/*
 * Reduces the CSS of a drawing to what holds on a light screen. WriteMediaRules unwraps or drops
 * "@media" blocks in "style" elements and puts the first colour in place of "light-dark" pairs,
 * there and in attributes.
 */
#include "pictures/svg/svg_media.h"

#include "pictures/svg/svg_tree.h"

namespace {

constexpr char colourPair[] = "light-dark(";

bool IsForScreens(const QString& media)
{
    static const QRegularExpression screen(
        R"(^(?:(?:only )?(?:screen|all)|not print|(?:screen and )?\(prefers-color-scheme: ?light\))$)");
    // One fitting entry of the list is enough: "print, screen" counts.
    return std::ranges::any_of(media.split(u','),
                               [](const QString& one) { return one.simplified().contains(screen); });
}

QString WithRulesForScreens(const QString& css)
{
    static const QRegularExpression block(R"(@media([^{};]*+)(\{(?:[^{}]++|(?2))*+\}))");
    return ReplaceMatches(css, block, [](const QRegularExpressionMatch& match) {
        // Without its braces the block's content stays in place, which keeps the order of the
        // rules.
        return IsForScreens(match.captured(1)) ? match.captured(2).sliced(1).chopped(1) : QString();
    });
}

QString WithLightColours(const QString& text)
{
    // Commas within brackets do not end the first colour: "light-dark(rgb(1,2,3), black)" gives
    // "rgb(1,2,3)".
    static const QRegularExpression pair(
        R"(light-dark\(((?:[^(),]|(\((?:[^()]++|(?2))*+\)))*+),(?:[^()]|(?2))*+\))");
    return text.contains(colourPair) ? QString(text).replace(pair, "\\1") : text;
}

}  // namespace

bool MayHaveMediaRules(const QByteArray& xml) { return xml.contains("@media") || xml.contains(colourPair); }

void WriteMediaRules(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants()) {
        for (TAttribute& attribute : element->attributes)
            attribute.value = WithLightColours(attribute.value);
        if (element->name == "style")
            for (TXmlNode& css : element->children)
                css.text = WithLightColours(WithRulesForScreens(css.text));
    }
    // Measures taken earlier rest on the old rules.
    tree.ForgetMeasures();
}
