#include "pictures/mixed_string_text.h"

#include "foundation/containers/string_lists.h"

QString EscapeMixedStringText(const QString& text) { return QString(text).replace(u'#', "##"); }

QString ExtractMixedStringText(const QString& text)
{
    QStringList lines = text.split("\r\n");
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
        i = end;
    }
}
