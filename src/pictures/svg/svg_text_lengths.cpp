/*
 * Turns the "textLength" of a text into letter spacing at the end of its style, then drops the
 * attribute. Texts with stretched letters or a "textPath" child are left as they are. Styles are
 * cached while the loop runs, so the measures are forgotten at its end.
 */
#include "pictures/svg/svg_text_lengths.h"

#include "pictures/svg/svg_tree.h"

namespace {

void FitText(TXmlNode& text, double length, TSvgTree& tree)
{
    const QList<TSvgLetter> letters = tree.LettersOf(text);
    const auto isPlaced = [](const TSvgLetter& letter) { return letter.isPlaced; };
    if (length <= 0 || letters.size() < 2 || std::any_of(letters.begin() + 1, letters.end(), isPlaced))
        return;
    const TSvgTextStyle& style = tree.StyleOf(text);
    // No later letter is placed, so the line runs along one axis. The spacing behind the last
    // letter doesn't count.
    const double usual = (letters.last().origin - letters.first().origin).manhattanLength() +
                         letters.last().advance - style.letterSpacing;
    // Five letters that take 40 but should take 48 get 2 more in each of their 4 gaps.
    const double spacing = style.letterSpacing + (length - usual) / double(letters.size() - 1);
    text.SetAttribute("style", text.GetAttribute("style") +
                                   ";letter-spacing:" + QString::number(spacing, 'f', 6) + "px");
}

}  // namespace

bool MayNameTextLengths(const QByteArray& xml) { return xml.contains("textLength"); }

void FitTextsToLengths(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants()) {
        const std::optional<QString> length = element->FindAttribute("textLength");
        const bool stretchesLetters = element->GetAttribute("lengthAdjust") == "spacingAndGlyphs";
        if (element->name != "text" || !length || stretchesLetters ||  // librsvg misplaces stretched ones
            element->FindChild("textPath"))
            continue;
        FitText(*element,
                ReadSvgLength(*length, tree.StyleOf(*element).fontSize, tree.WholeFor(*element).width()),
                tree);
        element->attributes.removeIf(
            [](const TAttribute& attribute) { return attribute.name == "textLength"; });
    }
    tree.ForgetMeasures();
}
