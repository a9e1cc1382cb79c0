/*
 * Places a drawing in a view by a zoom and an offset, and converts points between the two. The
 * zoom is relative to the fitted scale, so it holds when the view is resized. Moves are confined
 * to a range that follows from size and zoom, so these are set before a point is brought to its
 * place.
 */
#include "imaging/viewport.h"

#include <algorithm>
#include <cmath>

namespace {

// The lowest and the highest offset along one axis.
std::pair<double, double> RangeOf(double view, double drawing, double room, double covered)
{
    // With view 100, drawing 300, room 0 and covered 15 the offset runs from -215 to 0, so the far
    // edge can come out from under the bar. The half pixel keeps rounding from making a fitted
    // drawing count as larger.
    const double lowest = view - drawing - std::max(room, drawing > view + 0.5 ? covered : 0);
    const double centred = (view - drawing) / 2;
    return lowest < room ? std::pair(lowest, room) : std::pair(centred, centred);
}

QPointF Confined(const QPointF& point, const QRectF& range)
{
    return {std::clamp(point.x(), range.left(), range.right()),
            std::clamp(point.y(), range.top(), range.bottom())};
}

// The slider follows e^x from -3 to 3.
const double sliderLow = std::exp(-3.0);
const double sliderSpan = std::exp(3.0) - sliderLow;

}  // namespace

void TViewport::SetDrawing(const QRectF& bounds)
{
    m_bounds = bounds;
    CenterOn(bounds.center());
}

void TViewport::Resize(const QSizeF& size)
{
    // Taken before the size changes, as ToImage depends on it.
    const QPointF middle = ToImage(View().center());
    m_size = size.expandedTo({1, 1});
    Bring(middle, View().center());
}

double TViewport::FitScale() const
{
    return IsEmpty() ? 1 : std::min(m_size.width() / m_bounds.width(), m_size.height() / m_bounds.height());
}

QRectF TViewport::OffsetRange() const { return OffsetRange((m_size - m_bounds.size() * FitScale()) / 2); }

QRectF TViewport::OffsetRange(const QSizeF& room) const
{
    const QSizeF drawing = Placed().size();
    const auto [left, right] = RangeOf(m_size.width(), drawing.width(), room.width(), m_covered);
    const auto [top, bottom] = RangeOf(m_size.height(), drawing.height(), room.height(), m_covered);
    return {QPointF(left, top), QPointF(right, bottom)};
}

QPointF TViewport::ToView(const QPointF& point) const
{
    return IsEmpty() ? point : (point - m_bounds.topLeft()) * Scale() + m_offset;
}

QPointF TViewport::ToImage(const QPointF& point) const
{
    return IsEmpty() ? point : (point - m_offset) / Scale() + m_bounds.topLeft();
}

void TViewport::ZoomAt(double zoom, const QPointF& inView)
{
    // Must be read at the old zoom.
    const QPointF inImage = ToImage(inView);
    m_zoom = zoom;
    Bring(inImage, inView);
}

void TViewport::MoveTo(const QPointF& offset) { m_offset = Confined(offset, OffsetRange()); }

void TViewport::Bring(const QPointF& inImage, const QPointF& inView)
{
    MoveTo(inView - (inImage - m_bounds.topLeft()) * Scale());
}

void TViewport::CenterOn(const QPointF& inImage)
{
    Bring(inImage, View().center());
    // The second limit takes away the spare room: with view 100, drawing 300 and room 20, centring
    // on the left edge gives 50, then 20, then 0.
    m_offset = Confined(m_offset, OffsetRange({0, 0}));
}

int SliderPositionToZoom(int minimum, int maximum, int position)
{
    if (position >= maximum)
        return maximum;
    if (position <= minimum)
        return 100;
    const double way = double(position - minimum) / (maximum - minimum);
    // Halfway, with a maximum of 4000, e^0 gives about 0.047 of 3900, so zoom 284.
    return int(100 + (maximum - 100) * (std::exp(6 * way - 3) - sliderLow) / sliderSpan);
}

int ZoomToSliderPosition(int minimum, int maximum, int zoom)
{
    if (zoom >= maximum || zoom <= minimum)
        return zoom;
    if (zoom <= 100)
        return minimum;
    // The inverse of the curve above. Both cut off fractions, so with 100 to 4000, position 2050
    // gives 284, which gives 2046.
    const double way = (std::log(sliderLow + sliderSpan * (zoom - 100) / (maximum - 100)) + 3) / 6;
    return int((maximum - minimum) * way + minimum);
}
