/*
 * Measures, shortens and draws plain text with Qt's font metrics and painter. The functions for
 * several lines first bring all line ends to LF, so that measuring and drawing break a text at the
 * same places.
 */
#include "interface/style/canvas_text.h"

#include <QPainter>

namespace {

// Qt takes a CR for a blank.
QString WithPlainLineEnds(QString text) { return text.replace("\r\n", "\n").replace(u'\r', u'\n'); }

}  // namespace

QSize WideTextExtent(const QFontMetrics& metrics, const QString& text)
{
    return text.isEmpty() ? QSize(0, 0) : metrics.size(Qt::TextSingleLine, text);
}

QSize WideMultiLineTextExtent(const QFontMetrics& metrics, const QString& text)
{
    QString lines = WithPlainLineEnds(text);
    // One line end at most is taken off: "a\r\n\r\n" is measured as "a\n".
    if (lines.endsWith(u'\n'))
        lines.chop(1);
    return text.isEmpty() ? QSize(0, 0) : metrics.size(0, lines);
}

QString EllipsizeLines(const QFontMetrics& metrics, const QString& text, int width)
{
    QStringList lines = WithPlainLineEnds(text).split(u'\n');
    for (QString& line : lines)
        line = EllipsizeText(metrics, line, width);
    // The lines are joined with CR LF, whichever line ends the text had.
    return lines.join("\r\n");
}

int WideDrawText(QPainter& painter, const QString& text, const QRect& rectangle, int flags)
{
    QRect drawn;
    painter.drawText(rectangle, flags, WithPlainLineEnds(text), &drawn);
    return drawn.height();
}

void WideTextOut(QPainter& painter, int left, int top, const QString& text)
{
    // Qt places this text by its baseline; adding the ascent makes top the upper edge.
    painter.drawText(left, top + painter.fontMetrics().ascent(), text);
}
