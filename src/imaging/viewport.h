// TViewport: where a flat drawing lies in its view, and how large it is there.
#pragma once

#include <QRectF>

// At zoom 100 the drawing is fitted into the view. Beyond that it moves freely, but never leaves more room
// beside it than it does when it is fitted: so the point under the mouse stays there while it is enlarged.
class TViewport
{
public:
    void SetDrawing(const QRectF& bounds);  // in its own units; its middle comes into the middle
    void Resize(const QSizeF& size);        // zoom and middle stay
    // What scroll bars cover at the right and below, when the drawing is larger than the view.
    void SetCovered(double pixels) { m_covered = pixels; }

    bool IsEmpty() const { return m_bounds.isEmpty(); }
    const QRectF& Bounds() const { return m_bounds; }
    QRectF View() const { return {{0, 0}, m_size}; }
    double Zoom() const { return m_zoom; }
    double FitScale() const;
    double Scale() const { return FitScale() * m_zoom / 100; }  // pixels for a unit of the drawing
    QRectF Placed() const { return {m_offset, m_bounds.size() * Scale()}; }  // the whole drawing, in the view
    QRectF OffsetRange() const;  // where the top left corner of Placed may lie

    // Without a drawing these change nothing.
    QPointF ToView(const QPointF& point) const;
    QPointF ToImage(const QPointF& point) const;
    QRectF ToView(const QRectF& rect) const { return {ToView(rect.topLeft()), ToView(rect.bottomRight())}; }
    QRectF ToImage(const QRectF& rect) const
    {
        return {ToImage(rect.topLeft()), ToImage(rect.bottomRight())};
    }
    QRectF VisiblePart() const { return ToImage(View()) & m_bounds; }

    // All of them as far as the range allows.
    void ZoomAt(double zoom, const QPointF& inView);  // what lies at the point stays there
    void MoveTo(const QPointF& offset);
    void Bring(const QPointF& inImage, const QPointF& inView);
    void CenterOn(const QPointF& inImage);  // and shows no more of the room beside the drawing than it must

private:
    QRectF OffsetRange(const QSizeF& room) const;

    QRectF m_bounds;
    QSizeF m_size = {1, 1};
    double m_zoom = 100;
    double m_covered = 0;
    QPointF m_offset;
};

// The zoom slider: from 100 at its minimum to its maximum, which is also the largest zoom, in steps that feel
// alike.
int SliderPositionToZoom(int minimum, int maximum, int position);
int ZoomToSliderPosition(int minimum, int maximum, int zoom);  // the zoom itself at and beyond the ends
