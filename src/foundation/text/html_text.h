// HTML texts. What cells, hints and flyers show is plain, or a small HTML document: it begins with "<html>"
// and contains "</html>". Every other text is plain and passes through these functions unchanged.
#pragma once

#include <QString>
#include <QStringList>

bool IsHtmlText(const QString& text);
QString WrapInHtml(const QString& text, bool wrap = true);
QString StripHtmlWrapper(const QString& text);

// A plain text as HTML, without the wrapper. Blanks stay apart as no-break ones, and a line end, be it
// CR LF or LF, becomes "<br>" unless it ends the text.
QString EncodeHtmlText(const QString& text, bool keepBlanks = true, bool keepLineBreaks = true);
QString HtmlToPlainText(const QString& html);
// A cell's HTML as one line, to sort, search and copy cells. A boolean value's picture counts as "1" or "0".
QString HtmlToCellText(const QString& text);

// An image tag names its pictures by references with ";" between them. A reference is the key of an icon, or
// a table, a field and a value with "," between them.
bool HasImageTag(const QString& text);
QString ExtractHtmlImageSource(const QString& text, int index = -1);  // -1: all references of the first tag
QString ExtractAllHtmlImageSources(const QString& texts);             // of several documents in a row

QString AlignHtmlText(const QString& text, Qt::Alignment alignment);
QString ColorHtmlText(const QString& text, const QString& color);  // "#rrggbb"

// A name for files on every disk: "_" and two hexadecimal digits stand for each byte that is special.
QString EscapeFileNameUtf8(const QString& text);

// TDataBaseText: texts by index; one that was never set is empty.
class TDataBaseText
{
public:
    int Count() const { return int(m_texts.size()); }
    QString GetText(int index) const { return m_texts.value(index); }
    void SetText(int index, const QString& text);
    void Assign(const QStringList& texts) { m_texts = texts; }

private:
    QStringList m_texts;
};
