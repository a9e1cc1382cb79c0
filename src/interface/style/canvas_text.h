// Measuring and drawing plain texts. Lines end with CR LF, CR or LF.
#pragma once

#include <QFontMetrics>

class QPainter;

// 0 x 0 for an empty text. A line end at the end of the text adds no line.
QSize WideTextExtent(const QFontMetrics& metrics, const QString& text);
QSize WideMultiLineTextExtent(const QFontMetrics& metrics, const QString& text);

inline QString EllipsizeText(const QFontMetrics& metrics, const QString& text, int width)
{
    return metrics.elidedText(text, Qt::ElideRight, width);
}
QString EllipsizeLines(const QFontMetrics& metrics, const QString& text, int width);  // each line by itself

// Flags are Qt::AlignmentFlag and Qt::TextFlag. The result is the height of the text.
int WideDrawText(QPainter& painter, const QString& text, const QRect& rectangle, int flags);
void WideTextOut(QPainter& painter, int left, int top, const QString& text);
