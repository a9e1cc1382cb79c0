// THotspotPainter: the look of hotspots, the same on every kind of flat drawing.
#pragma once

#include "imaging/gear_types.h"

#include <QPalette>

class QPainterPath;

// Boxes are the hotspots' rectangles in the view. Tints are mixed with the drawing, so that its own number
// stays readable.
class THotspotPainter
{
public:
    // The size is that of the whole drawing in the view: it tells callouts from hotspots that cover a part.
    THotspotPainter(const TGearOptions& options, const QSizeF& drawingSize);

    QRectF Extent(const QRectF& box) const;  // of all that is painted for it
    QRectF Target(const QRectF& box) const;  // where it is hit: large enough for a gloved finger
    void Paint(QPainter& painter, const TGearLink& link, const QRectF& box, bool isUnderMouse,
               const QColor& accent, bool onDarkPaper) const;

private:
    QRectF TintBox(const QRectF& box, double smallest) const;
    QPainterPath Shape(const QRectF& box, TLinkStyle style, double smallest, double grownBy) const;

    const TGearOptions& m_options;
    double m_largestCallout;
};
