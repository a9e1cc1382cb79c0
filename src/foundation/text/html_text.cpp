/*
 * Builds small HTML documents from plain texts, reads them back and finds the pictures they name.
 * IsHtmlText decides in most functions whether there is anything to do. EncodeHtmlText writes
 * special characters as decimal numbers, "&#60;", and HtmlToPlainText reads that form back.
 * Changes to a document take the wrapper off, add their tag and put the wrapper on again, so that
 * the text still begins with "<html>".
 */
#include "foundation/text/html_text.h"

#include "foundation/containers/string_lists.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

namespace {

const QString opening = "<html>";
const QString closing = "</html>";
const QString imageTag = "<img src=\"";
const QString booleanMark = "BOOL_";

QString RemoveTags(const QString& html)
{
    QString text;
    for (qsizetype position = 0;;) {
        const qsizetype start = html.indexOf(u'<', position);
        const qsizetype end = start < 0 ? -1 : html.indexOf(u'>', start);
        // A "<" that no ">" follows is no tag; the rest stays as text.
        if (end < 0)
            return text + html.mid(position);
        text += QStringView(html).mid(position, start - position);
        position = end + 1;
    }
}

// Goes on behind each character: what it forms with the text after it was never one.
QString DecodeCharacters(const QString& html)
{
    QString text;
    qsizetype position = 0;
    for (;;) {
        const qsizetype start = html.indexOf("&#", position);
        const qsizetype end = start < 0 ? -1 : html.indexOf(u';', start);
        bool isNumber = false;
        const uint code = end < 0 ? 0 : QStringView(html).mid(start + 2, end - start - 2).toUInt(&isNumber);
        // The number must be a code point that Unicode has before it is turned into a character.
        if (!isNumber || code > QChar::LastValidCodePoint)
            return text + html.mid(position);
        text += QStringView(html).mid(position, start - position);
        text += QChar::fromUcs4(code);
        position = end + 1;
    }
}

}  // namespace

bool IsHtmlText(const QString& text) { return text.startsWith(opening) && text.contains(closing); }

QString WrapInHtml(const QString& text, bool wrap) { return wrap ? opening + text + closing : text; }

QString StripHtmlWrapper(const QString& text)
{
    // Takes out every wrapper in the text, so several documents in a row become one.
    return IsHtmlText(text) ? ReplaceAll(ReplaceAll(text, opening, ""), closing, "") : text;
}

QString EncodeHtmlText(const QString& text, bool keepBlanks, bool keepLineBreaks)
{
    // CR LF becomes one character, to count as one line end. Whole code points are needed because
    // a character beyond U+FFFF must be written as one number: U+1F600 as "&#128512;", not as two
    // halves.
    const QList<uint> characters = ReplaceAll(text, "\r\n", "\n").toUcs4();
    QString html;
    for (qsizetype i = 0; i < characters.size(); ++i) {
        const uint character = characters[i];
        // A line end that closes the text matches none of the branches and is dropped. An inner
        // one that isn't kept as "<br>" becomes a no-break space if blanks are kept, or else
        // vanishes too.
        const bool isInnerLineBreak = character == u'\n' && i + 1 < characters.size();
        if (isInnerLineBreak && keepLineBreaks)
            html += "<br>";
        else if ((isInnerLineBreak || character == u' ') && keepBlanks)
            html += "&#160;";
        else if (character >= 128 || QStringView(u"\"&<>").contains(QChar(character)))
            html += "&#" + QString::number(character) + u';';
        else if (character != u'\r' && character != u'\n')
            html += QChar(character);
    }
    return html;
}

QString HtmlToPlainText(const QString& html)
{
    // The order matters. "<br>" must be replaced before the tags are removed, or the lines would
    // run together, and characters are decoded last: "&#60;b&#62;" is the text "<b>" and would
    // otherwise be removed as a tag.
    return DecodeCharacters(RemoveTags(ReplaceAll(html, "<br>", "\r\n"))).replace(QChar::Nbsp, u' ');
}

QString HtmlToCellText(const QString& text)
{
    if (!IsHtmlText(text))
        return text;
    QStringList labels;
    // A reference of three parts whose value contains the mark is a boolean's picture:
    // "T,F,BOOL_1" adds "1". Other pictures leave nothing in the cell's text.
    for (const QString& reference : SplitString(ExtractAllHtmlImageSources(text), ";")) {
        const QStringList parts = SplitString(reference, ",");
        if (parts.size() == 3 && parts[2].contains(booleanMark))
            labels += ReplaceAll(parts[2], booleanMark, "");
    }
    return labels.join(u';') + ReplaceAll(HtmlToPlainText(text), "\r\n", " ");
}

bool HasImageTag(const QString& text) { return text.contains(imageTag); }

QString ExtractHtmlImageSource(const QString& text, int index)
{
    const qsizetype tag = IsHtmlText(text) ? text.indexOf(imageTag) : -1;
    const qsizetype start = tag + imageTag.size();
    // With no tag found, start is meaningless and isn't used.
    const qsizetype end = tag < 0 ? -1 : text.indexOf(u'"', start);
    if (end < 0)
        return {};
    const QString references = text.mid(start, end - start);
    // An index behind the last reference gives the empty text.
    return index < 0 ? references : SplitString(references, ";").value(index);
}

QString ExtractAllHtmlImageSources(const QString& texts)
{
    QStringList sources;
    // Takes one document after the other off the front. IsHtmlText makes sure that there is a
    // closing tag, so the rest gets shorter each time; it ends at the first text that is no
    // document.
    for (QString rest = texts; IsHtmlText(rest);) {
        const qsizetype end = rest.indexOf(closing) + closing.size();
        const QString source = ExtractHtmlImageSource(rest.left(end));
        if (!source.isEmpty())
            sources += source;
        rest.remove(0, end);
    }
    return sources.join(u';');
}

QString AlignHtmlText(const QString& text, Qt::Alignment alignment)
{
    if (!IsHtmlText(text))
        return text;
    // Left wins over right, and anything without either flag is centred.
    const char* side = alignment & Qt::AlignLeft ? "left" : alignment & Qt::AlignRight ? "right" : "center";
    return WrapInHtml(WideFormat("<p align=\"%s\">%s</p>", {side, StripHtmlWrapper(text)}));
}

QString ColorHtmlText(const QString& text, const QString& color)
{
    if (!IsHtmlText(text))
        return text;
    return WrapInHtml(WideFormat("<font color=\"%s\">%s</font>", {color, StripHtmlWrapper(text)}));
}

QString EscapeFileNameUtf8(const QString& text)
{
    const QByteArray bytes = WideToUtf8(text);
    // The argument of toPercentEncoding lists what to leave alone. Backslashes stay, so a whole
    // path can be passed; a colon stays only as the second byte.
    const QByteArray escaped = bytes.left(1).toPercentEncoding("\\") +
                               bytes.mid(1, 1).toPercentEncoding(":\\") +  // the colon of a drive stays
                               bytes.mid(2).toPercentEncoding("\\");
    // Underscores are doubled before the percent signs become underscores, so that "__" always
    // means a real one: "C:\a_b c" becomes "C:\a__b_20c".
    return QString::fromLatin1(escaped).replace(u'_', "__").replace(u'%', u'_');
}

void TDataBaseText::SetText(int index, const QString& text)
{
    // Growing the list fills the gap with empty texts. The index must not be negative.
    if (index >= Count())
        m_texts.resize(index + 1);
    m_texts[index] = text;
}
