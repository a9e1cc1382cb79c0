/*
 * Takes apart the markup of mixed strings. ScanMixedStringLine is the parser, and extracting text
 * and listing pictures differ only in the callbacks they hand it. PartMixedString needs positions
 * instead, so it collects the places where a cut is allowed, searches them for the last that fits
 * and goes back from there to a gap.
 */
#include "pictures/mixed_string_text.h"

#include "foundation/containers/string_lists.h"

QString EscapeMixedStringText(const QString& text) { return QString(text).replace(u'#', "##"); }

QString ExtractMixedStringText(const QString& text)
{
    QStringList lines = text.split("\r\n");
    // The line is emptied and refilled by the callback, while its old text lives on as the
    // argument of the call.
    for (QString& line : lines)
        ScanMixedStringLine(
            std::exchange(line, {}), [&](QChar character) { line += character; }, [](auto&) {});
    return lines.join("\r\n");
}

QStringList ListMixedStringPictures(const QString& text)
{
    QStringList names;
    for (const QString& line : SplitLines(text))
        ScanMixedStringLine(
            line, [](QChar) {}, [&](const QString& name) { names += name; });
    return names;
}

std::pair<QString, QString> PartMixedString(const QString& text,
                                            const std::function<bool(const QString& start)>& fits)
{
    if (fits(text))
        return {text, {}};
    // Whatever is one character or picture on the paper stays whole, and so does a line's end.
    QList<qsizetype> ends = {0};
    // Each pass takes one unit and notes where it ends: "a##b" gives 0, 1, 3 and 4.
    for (qsizetype at = 0; at < text.size(); ends += at) {
        const QChar first = text[at++];
        const QChar next = at < text.size() ? text[at] : QChar();
        if ((first == u'\r' && next == u'\n') || (first.isHighSurrogate() && next.isLowSurrogate()))
            ++at;
        else if (first == u'#')
            while (at < text.size() && text[at] != u'\r' && text[at] != u'\n' && text[at++] != u'#') {
            }
    }
    // Halving relies on a longer start not fitting where a shorter one failed. The empty start is
    // taken to fit without being asked.
    qsizetype fitting = 0;
    for (qsizetype tooMany = ends.size() - 1; tooMany - fitting > 1;) {
        const qsizetype middle = (fitting + tooMany) / 2;
        (fits(text.left(ends[middle])) ? fitting : tooMany) = middle;
    }

    const auto gapAt = [&](qsizetype index) {
        const QStringView next = QStringView(text).sliced(ends[index]);
        return next.startsWith(u"\r\n") ? 2 : next.startsWith(u' ') ? 1 : 0;
    };
    // The gap may lie right behind what fits. For "ab cd" with room for four characters the search
    // goes back from 4 to 2, and the blank belongs to neither part.
    qsizetype end = fitting;
    while (end > 0 && gapAt(end) == 0)
        --end;
    // The first part is empty when not even one unit fits, so a caller that repeats this must
    // watch for no progress.
    if (end == 0)
        return {text.left(ends[fitting]), text.sliced(ends[fitting])};
    return {text.left(ends[end]), text.sliced(ends[end] + gapAt(end))};
}

void ScanMixedStringLine(const QString& line, const std::function<void(QChar)>& onCharacter,
                         const std::function<void(const QString& name)>& onPicture)
{
    for (qsizetype i = 0; i < line.size(); ++i) {
        if (line[i] != u'#') {
            onCharacter(line[i]);
            continue;
        }
        const qsizetype end = line.indexOf(u'#', i + 1);
        if (end < 0)
            return;
        if (end == i + 1)
            onCharacter(u'#');
        else
            onPicture(line.sliced(i + 1, end - i - 1));
        // The loop's own step then passes the closing sign.
        i = end;
    }
}
