// TVectorCanvas: the picture that a DXF, WMF or EMF drawing becomes, and what their readers share.
#pragma once

#include "pictures/picture_codecs.h"
#include "pictures/vector/refused_drawing.h"

#include <QDeadlineTimer>
#include <QFontMetricsF>
#include <QPainter>
#include <QPainterPath>

// The picture's long side is vectorLongSide, halved as often as a PictureMemoryLimit below 64 MB needs it.
QSize VectorPictureSize(const QSizeF& extent);  // refuses an extent without area
QSize ResolutionOf(const QImage& image, double widthInMillimetres);

// Goes on with a line to the arc's start, or starts there. The arc is one of the unit circle, from the x axis
// towards the y axis in radians, and the transform makes the ellipse of that circle.
void AddArc(QPainterPath& path, const QTransform& ellipse, double start, double sweep);
QPainterPath BoxPath(const QRectF& box);
QPainterPath CurvePath(const QList<QPointF>& points);  // Bézier curves: a start, and three points for each
QPainterPath CurveThrough(const QList<QPointF>& points, bool isClosed, double tension = 0.5);

// Texts are painted as outlines, which scale and turn without surprises. These are of this size.
constexpr int outlineFontSize = 200;
QFont OutlineFont(const QString& family);  // refuses the drawing in a program that has no fonts
QPainterPath TextOutline(const QFont& font, const QString& text);
QStringList WrapLines(const QStringList& paragraphs, double width,
                      const std::function<double(const QString& text)>& widthOf);

// Coordinates are pixels, and may be any numbers: what lies absurdly far away is left out, and the drawing is
// refused when one shape is beyond all reason or all of them take longer than PictureTimeLimit.
class TVectorCanvas
{
public:
    static constexpr int mostPathElements = 200'000;
    static constexpr double thinnestPen = 3;

    explicit TVectorCanvas(const QSizeF& extent);  // white

    QRect Rect() const { return m_image.rect(); }
    void CheckTime() const;
    QRegion ToRegion(const QPainterPath& path) const;
    void SetClip(const QRegion& region);
    bool IsDark(const QRectF& box) const;  // what has been painted at its corners and in its middle

    // How shapes mix with what lies below. Bitwise operations know no smooth edges.
    void SetMix(QPainter::CompositionMode mode, bool isSmooth);
    void Stroke(const QPainterPath& path, QPen pen);  // never thinner than can be seen
    void Fill(const QPainterPath& path, const QBrush& brush);
    void DrawImage(const QImage& image, const QTransform& place, QPainter::CompositionMode mode);

    QImage Finish();  // refuses a drawing of which nothing shows

private:
    bool Admit(const QPainterPath& path);

    QImage m_image;
    QPainter m_painter;
    QDeadlineTimer m_deadline;
    bool m_isBlank = true;
    bool m_isSmooth = true;
};
