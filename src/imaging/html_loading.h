// Showing HTML from memory. Bytes that don't name their encoding are Windows-1252.
#pragma once

#include "foundation/text/encodings.h"

#include <QIODevice>
#include <QTextBrowser>

inline QString DecodeHtml(const QByteArray& html)
{
    const bool namesUtf8 = html.startsWith("\xEF\xBB\xBF") || html.left(1024).toLower().contains("utf-8");
    return namesUtf8 ? Utf8ToWide(html) : Cp1252ToWide(html);
}

inline void LoadHtmlFromText(QTextBrowser& browser, const QByteArray& html)
{
    browser.setHtml(DecodeHtml(html));
}

inline void LoadHtmlFromStream(QTextBrowser& browser, QIODevice& stream)
{
    stream.seek(0);
    LoadHtmlFromText(browser, stream.readAll());
}
