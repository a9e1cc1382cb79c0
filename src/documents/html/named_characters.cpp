/*
 * Replaces named characters such as "&uuml;" by numbered ones. The table of names is built from
 * one long string at the first use and kept. Names that it doesn't know stay as they are.
 */
#include "documents/html/named_characters.h"

#include "documents/html/named_characters_data.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

namespace {

struct TNames
{
    QHash<QString, QString> numbers;
    QSet<QString> withoutSemicolon;
};

const TNames& Names()
{
    static const TNames names = [] {
        TNames all;
        QString numbers;
        for (QString word : namedCharacters.split(u' ')) {
            // Signs come first and the names for them follow, up to the next signs. A letter
            // beyond "z", such as "ü", is a sign, too. The words must be parted by single spaces,
            // as front() needs a character.
            if (!word.front().isLetter() || word.front() > u'z') {
                numbers.clear();
                // They stay references, so that an escaped "<" doesn't become the start of a tag.
                for (const uint code : word.toUcs4())
                    numbers += "&#" + QString::number(code) + u';';
                continue;
            }
            if (word.endsWith(u'*')) {
                word.chop(1);
                all.withoutSemicolon += word;
            }
            all.numbers[word] = numbers;
        }
        return all;
    }();
    return names;
}

// "M&uumlller" has an "ü", whose name is "uuml".
QString WithoutSemicolon(const QString& word)
{
    // Longest first, so that a short name doesn't win over a longer one that begins with it.
    for (qsizetype size = word.size(); size > 1; --size)
        if (const QString name = word.first(size); Names().withoutSemicolon.contains(name))
            return Names().numbers[name] + word.sliced(size);
    return u'&' + word;
}

}  // namespace

QString WithNumberedCharacters(const QString& html)
{
    // Group 1 is a number, which gets its semicolon if it has none: "&#65 b" becomes "&#65; b".
    static const QRegularExpression character(
        "&(?:(#(?:\\d++|[xX][\\da-fA-F]++))|([a-zA-Z][a-zA-Z\\d]*+));?");
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& found : character.globalMatch(html)) {
        result += html.sliced(end, found.capturedStart() - end);
        end = found.capturedEnd();
        const QString name = found.captured(2);
        const bool isWhole = found.captured().endsWith(u';');
        if (found.hasCaptured(1))
            result += u'&' + found.captured(1) + u';';
        else if (isWhole && Names().numbers.contains(name))
            result += Names().numbers[name];
        else
            result += WithoutSemicolon(name) + (isWhole ? ";" : QString());
    }
    return result + html.sliced(end);
}
