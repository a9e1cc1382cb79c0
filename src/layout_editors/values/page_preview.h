// The page, or the band, in which the position of an object counts.
#pragma once

#include <QPainter>
#include <QPoint>
#include <QSize>

class TPrintConfigBaseObject;
struct TPrintPosition;

// What a preview paints of a page, in 0.1 mm
struct TPreviewPage
{
    QSize size = {2100, 2970};
    QPoint backMargins = {};
    QPoint frontMargins = {};
};

TPreviewPage
FindPreviewPage(const TPrintConfigBaseObject* node);  // an upright A4 for a node that lies on none

// Paints the page with its margins in red, and the object. Lines that belong to back pages are dotted.
void PaintPagePreview(QPainter& painter, const QSize& area, const TPreviewPage& page,
                      const TPrintPosition& position);
