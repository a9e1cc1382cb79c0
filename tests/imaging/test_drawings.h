// A small drawing, and a mouse, for the tests of the drawing views.
#pragma once

#include "pictures/hotspots.h"

#include <QApplication>
#include <QBuffer>
#include <QPainter>
#include <QWheelEvent>
#include <QWidget>

inline const QRect calloutRect(400, 300, 40, 40);

// 2000 × 1000, white, with a black spot in the middle of the callout and a bar of the colour.
inline QImage MakeDrawing(const QColor& bar = Qt::black)
{
    QImage image(2000, 1000, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.fillRect(calloutRect.adjusted(12, 12, -12, -12), Qt::black);
    painter.fillRect(1200, 600, 400, 200, bar);
    return image;
}

inline QByteArray ToPng(const QImage& image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

inline TGearLink MakeLink(const QString& key, const QRect& rect = calloutRect, const QString& hint = {})
{
    return {.rect = rect, .key = key, .hint = hint, .linkColor = Qt::yellow, .linkStyle = lsFull};
}

inline void MoveMouse(QWidget& widget, QPointF to, Qt::MouseButtons buttons = {})
{
    QMouseEvent event(QEvent::MouseMove, to, widget.mapToGlobal(to), Qt::NoButton, buttons, {});
    QApplication::sendEvent(&widget, &event);
}

inline void TurnWheel(QWidget& widget, QPointF at, double notches)
{
    QWheelEvent event(at, widget.mapToGlobal(at), {}, {0, qRound(120 * notches)}, {}, {}, Qt::NoScrollPhase,
                      false);
    QApplication::sendEvent(&widget, &event);
}
