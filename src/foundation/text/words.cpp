/*
 * Cuts a text into upper-case words in one pass. Separators are dropped, while an ideograph closes
 * the word before it and stays its last character.
 */
#include "foundation/text/words.h"

#include "foundation/text/patterns.h"
#include "foundation/text/text.h"

bool IsWordSeparator(QChar character)
{
    return character <= u' ' || character == u'\u00A0' || CharInRange(character, u'\u2000', u'\u200B');
}

bool IsCjkIdeograph(QChar character)
{
    return CharInRange(character, u'\u3400', u'\u4DB5') || CharInRange(character, u'\u4E00', u'\u9FFF') ||
           CharInRange(character, u'\uF900', u'\uFAFF');
}

QStringList SplitIntoWords(const QString& text)
{
    QStringList words;
    qsizetype start = 0;
    const auto endWord = [&](qsizetype end) {
        // Several separators in a row leave nothing between them, and that is no word.
        if (end > start)
            words += WideUpperCase(text.mid(start, end - start));
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool isIdeograph = IsCjkIdeograph(text[i]);
        if (!isIdeograph && !IsWordSeparator(text[i]))
            continue;
        // "ab漢c" gives "AB漢" and "C".
        endWord(isIdeograph ? i + 1 : i);
        start = i + 1;
    }
    endWord(text.size());
    return words;
}
