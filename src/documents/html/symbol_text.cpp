/*
 * Replaces letters in the fonts Symbol and Wingdings by the Unicode signs that they show, and
 * removes the private characters of other fonts. The document is first only read, and each changed
 * fragment is noted with its new text and format. The edits follow from the last to the first, so
 * that a change in length can't shift the places still to be edited.
 */
#include "documents/html/symbol_text.h"

#include <QHash>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextCursor>

namespace {

using TSigns = QHash<QChar, QChar>;

// The characters of a row belong to consecutive codes, so one left out would shift all behind it.
// In the row from 0x60, "m" (0x6d) is the fourteenth and gives "µ". Codes without a sign of their
// own, such as "#", stand for themselves.
void AddSigns(TSigns& signs, char16_t first, const QString& row)
{
    for (const QChar sign : row)
        signs[QChar(first++)] = sign;
}

const TSigns& SymbolSigns()
{
    static const TSigns signs = [] {
        TSigns all;
        AddSigns(all, 0x22, "∀#∃%&∋()∗+,−./");
        AddSigns(all, 0x40, "≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_");
        AddSigns(all, 0x60, "‾αβχδεφγηιϕκλµνοπθρστυϖωξψζ{|}∼");
        AddSigns(all, 0xa1, "ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵");
        AddSigns(all, 0xc0, "ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓");
        AddSigns(all, 0xe0, "◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪");
        AddSigns(all, 0xf1, "〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭");
        return all;
    }();
    return signs;
}

// The bullets, arrows and check marks
const TSigns& WingdingsSigns()
{
    static const TSigns signs = {
        {u'(', u'☎'}, {u'F', u'☞'}, {u'l', u'●'}, {u'm', u'❍'}, {u'n', u'■'}, {u'o', u'□'}, {u'q', u'❑'},
        {u'r', u'❒'}, {u's', u'⬧'}, {u't', u'⧫'}, {u'u', u'◆'}, {u'v', u'❖'}, {u'w', u'⬥'}, {u'§', u'▪'},
        {u'¨', u'◻'}, {u'Ø', u'➢'}, {u'ß', u'←'}, {u'à', u'→'}, {u'á', u'↑'}, {u'â', u'↓'}, {u'è', u'➔'},
        {u'ð', u'⇨'}, {u'û', u'✗'}, {u'ü', u'✓'}, {u'ý', u'☒'}, {u'þ', u'☑'}};
    return signs;
}

const TSigns* SignsOf(const QTextCharFormat& format)
{
    // Only the first family counts. Text without one gives an empty name and so no table.
    const QString family = format.fontFamilies().toStringList().value(0).toLower();
    return family == "symbol" ? &SymbolSigns() : family == "wingdings" ? &WingdingsSigns() : nullptr;
}

QString WithSigns(QString text, const TSigns& signs)
{
    for (QChar& character : text) {
        // Some documents store these letters moved up by 0xf000: U+F06D is "m" again. A letter
        // that the table lacks, such as a digit in Symbol, stays as it is.
        const bool isPrivate = character.unicode() >= 0xf000 && character.unicode() <= 0xf0ff;
        const QChar letter = isPrivate ? QChar(character.unicode() - 0xf000) : character;
        character = signs.value(letter, letter);
    }
    return text;
}

}  // namespace

void ReplaceSymbolFonts(QTextDocument& document)
{
    static const QRegularExpression signOfIconFont("[\\x{e000}-\\x{f8ff}]");  // which isn't there
    struct TPiece
    {
        int start;
        int end;
        QString text;
        QTextCharFormat format;
    };
    QList<TPiece> pieces;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next())
        for (QTextBlock::iterator piece = block.begin(); !piece.atEnd(); ++piece) {
            const QTextFragment fragment = piece.fragment();
            QTextCharFormat format = fragment.charFormat();
            // A picture is a character in the text too, and new text in its place would lose it.
            if (format.isImageFormat())
                continue;
            QString text = fragment.text();
            const TSigns* signs = SignsOf(format);
            if (signs) {
                text = WithSigns(text, *signs);
                // The signs are ordinary Unicode now and need a font that has them.
                format.clearProperty(QTextFormat::FontFamilies);
            }
            // This must follow WithSigns, which brings the range from 0xf000 to 0xf0ff back to
            // letters. Before it, those would be deleted.
            text.remove(signOfIconFont);
            if (signs || text != fragment.text())
                pieces.prepend({fragment.position(), fragment.position() + fragment.length(), text, format});
        }
    QTextCursor cursor(&document);
    for (const auto& [start, end, text, format] : std::as_const(pieces)) {
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        cursor.insertText(text, format);
    }
}
