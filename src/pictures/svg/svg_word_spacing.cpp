/*
 * Writes the word spacing of a text as a "dx" list with a number for each character, after a quick
 * search of the raw XML for values other than zero, "normal" and "inherit".
 */
#include "pictures/svg/svg_word_spacing.h"

#include "pictures/svg/svg_tree.h"

namespace {

// Empty when none is needed.
QString StepsIn(const TXmlNode& text, TSvgTree& tree)
{
    QStringList steps;
    double step = 0;
    bool isSpaced = false;
    for (const TSvgLetter& letter : tree.LettersOf(text)) {
        isSpaced |= step != 0;
        steps += QString::number(step, 'g', 6);
        // The list counts characters, so a letter with a combining accent needs a second number,
        // while a surrogate pair is one character.
        for (const QChar mark : letter.text.sliced(1))
            if (!mark.isLowSurrogate())
                steps += "0";
        // Takes effect at the next letter: "a b" with a spacing of 5 gives "0 0 5". A blank at the
        // very end moves nothing and doesn't set isSpaced.
        step = letter.text == " " ? tree.StyleOf(*letter.holder).wordSpacing : 0;
    }
    return isSpaced ? steps.join(u' ') : QString();
}

}  // namespace

bool MaySpaceWords(const QByteArray& xml)
{
    // Some programs write the usual value at every text.
    static const QRegularExpression changed(R"(^word-spacing["'\s:=]++(?!0(?:px)?["'\s;}]|normal|inherit))");
    for (qsizetype begin = xml.indexOf("word-spacing"); begin >= 0;
         begin = xml.indexOf("word-spacing", begin + 1))
        if (changed.match(QString::fromLatin1(xml.mid(begin, 40))).hasMatch())
            return true;
    return false;
}

void WriteWordSpacing(TSvgTree& tree)
{
    for (TXmlNode* element : tree.Top().Descendants()) {
        if (element->name != "text" || element->FindAttribute("dx") || element->FindAttribute("textLength"))
            continue;
        if (const QString steps = StepsIn(*element, tree); !steps.isEmpty())
            element->SetAttribute("dx", steps);
    }
    tree.ForgetMeasures();
}
