// Showing HTML from memory. Bytes that don't name an encoding that Qt knows are Windows-1252.
#pragma once

#include "foundation/text/encodings.h"
#include "foundation/text/html_text.h"
#include "interface/style/html_limits.h"

#include <QIODevice>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTextBrowser>

inline QString DecodeHtml(const QByteArray& html)
{
    // The name may stand in quotes or bare; the capture keeps only the name.
    static const QRegularExpression charset(R"(charset\s*=\s*["']?([\w:.-]+))",
                                            QRegularExpression::CaseInsensitiveOption);
    // Latin-1 turns each byte into one character, so the search can't fail on the encoding it is
    // looking for.
    const QString name = charset.match(QString::fromLatin1(html.left(1024))).captured(1).toLower();
    if (html.startsWith("\xEF\xBB\xBF") || name == "utf-8")
        return Utf8ToWide(html);
    QStringDecoder decoder(name.toLatin1().constData());
    // Text in which "charset" could be read byte by byte can't be UTF-16, so such a claim is
    // ignored: "utf-16" ends as Windows-1252, "iso-8859-2" gets its own decoder.
    const bool isOther =
        decoder.isValid() && name != "iso-8859-1" && name != "windows-1252" && !name.startsWith("utf");
    return isOther ? QString(decoder(html)) : Cp1252ToWide(html);
}

inline void LoadHtmlFromText(QTextBrowser& browser, const QByteArray& html)
{
    const QString text = DecodeHtml(html);
    if (CanLayOutHtml(text))
        browser.setHtml(text);
    else
        browser.setPlainText(HtmlToPlainText(text));
}

inline void LoadHtmlFromStream(QTextBrowser& browser, QIODevice& stream)
{
    // The stream may have been read before; the page is shown from its start.
    stream.seek(0);
    LoadHtmlFromText(browser, stream.readAll());
}
