/*
 * Paints a vector drawing into one image within limits of memory and time, and gives its readers
 * helpers for sizes, arcs, curves, fonts and line breaks. Stroke, Fill and DrawImage ask Admit
 * before they paint: it checks the deadline, leaves out empty or far shapes, refuses huge ones and
 * notes whether anything has touched the picture. The deadline starts in the constructor. Finish
 * ends the painter and moves the image out, so it has to be the last call.
 */
#include "pictures/vector/vector_canvas.h"

#include "pictures/raster/raster.h"
#include "pictures/sign_fonts.h"
#include "pictures/vector/vector_readers.h"

#include <QGuiApplication>
#include <cmath>
#include <numbers>

namespace {

// Limits for one call of the painter, which can't be interrupted. Its time grows faster than the outline.
constexpr double longestOutline = 2e7;
constexpr double longestSmoothOutline = 4e5;
constexpr double longestStroke = 2e4;
constexpr int mostStrokePoints = 500;

// Never less than the true length: steps count as Manhattan distances, and curves are measured
// along their control points. A line from (0, 0) to (3, 4) counts 7, not 5. Jumps to a new subpath
// count nothing.
double LengthOf(const QPainterPath& path)
{
    double length = 0;
    for (int i = 1; i < path.elementCount(); ++i) {
        if (!path.elementAt(i).isMoveTo())
            length += (QPointF(path.elementAt(i)) - path.elementAt(i - 1)).manhattanLength();
    }
    return length;
}

bool IsWithinReach(const QPainterPath& path)
{
    constexpr double reach = 1e6;
    for (int i = 0; i < path.elementCount(); ++i) {
        // Negated so that NaN, which fails every comparison with <, is out of reach as well.
        if (!(std::abs(path.elementAt(i).x) < reach && std::abs(path.elementAt(i).y) < reach))
            return false;
    }
    return true;
}

}  // namespace

QSize VectorPictureSize(const QSizeF& extent)
{
    if (!std::isnormal(extent.width()) || !std::isnormal(extent.height()) || extent.isEmpty())
        RefuseDrawing();
    int longSide = vectorLongSide;
    // Reckons with a square of 4 bytes a pixel, whatever the shape. A side of 4000 needs
    // 64,000,000 bytes, so a limit of 20,000,000 halves it once, to 2000, which needs 16,000,000.
    while (qint64(longSide) * longSide * 4 > PictureMemoryLimit())
        longSide /= 2;
    const double longExtent = std::max(extent.width(), extent.height());
    const auto side = [&](double length) { return std::max(1, qRound(length / longExtent * longSide)); };
    return {side(extent.width()), side(extent.height())};
}

QSize ResolutionOf(const QImage& image, double widthInMillimetres)
{
    const int dots =
        widthInMillimetres > 0 ? DpiToDotsPerMetre(image.width() * 25.4 / widthInMillimetres) : 0;
    return {dots, dots};
}

void AddArc(QPainterPath& path, const QTransform& ellipse, double start, double sweep)
{
    const auto point = [&](double angle, double alongTangent) {
        return ellipse.map(QPointF(std::cos(angle) - alongTangent * std::sin(angle),
                                   std::sin(angle) + alongTangent * std::cos(angle)));
    };
    // Not isEmpty(), which is also true for a path with nothing but a start point: the line from
    // that point would be lost.
    if (path.elementCount() == 0)
        path.moveTo(point(start, 0));
    else
        path.lineTo(point(start, 0));
    // A quarter turn takes 2 pieces and a full turn 8, which is 45° for each cubic, with handles
    // of about 0.265 of the radius. A negative sweep makes step and handle negative, so the arc
    // runs the other way.
    const int pieces = std::abs(sweep) <= std::numbers::pi / 2 ? 2 : 8;
    const double step = sweep / pieces;
    const double handle = 4.0 / 3 * std::tan(step / 4);
    for (int piece = 0; piece < pieces; ++piece) {
        const double angle = start + piece * step;
        path.cubicTo(point(angle, handle), point(angle + step, -handle), point(angle + step, 0));
    }
}

QPainterPath BoxPath(const QRectF& box)
{
    QPainterPath path;
    path.addRect(box);
    return path;
}

QPainterPath CurvePath(const QList<QPointF>& points)
{
    // An empty list starts at (0, 0). Points after the last full group of three are ignored: of 6
    // points, the first 4 make one curve.
    QPainterPath path(points.value(0));
    for (qsizetype i = 3; i < points.size(); i += 3)
        path.cubicTo(points[i - 2], points[i - 1], points[i]);
    return path;
}

QPainterPath CurveThrough(const QList<QPointF>& points, bool isClosed, double tension)
{
    if (points.isEmpty())
        return {};
    const qsizetype count = points.size();
    // Beyond the ends, a closed curve wraps around and an open one repeats its end point. The
    // index can be -1, hence the added count before the remainder.
    const auto at = [&](qsizetype i) {
        return points[isClosed ? (i + count) % count : std::clamp<qsizetype>(i, 0, count - 1)];
    };
    QPainterPath path(points.first());
    // Four points make 3 curves when open and 4 when closed. The handles at a point are parallel
    // to the chord between its neighbours, so curves meet without a kink; with tension 0.5 and
    // neighbours 60 apart they are 10 long.
    for (qsizetype i = 0; i < count - !isClosed; ++i)
        path.cubicTo(at(i) + (at(i + 1) - at(i - 1)) * tension / 3,
                     at(i + 1) - (at(i + 2) - at(i)) * tension / 3, at(i + 1));
    return path;
}

QFont OutlineFont(const QString& family)
{
    if (!qobject_cast<QGuiApplication*>(QCoreApplication::instance()))
        RefuseDrawing();
    QFont font(family.isEmpty() || IsSignFont(family) ? QString("Noto Sans") : family);
    font.setPixelSize(outlineFontSize);
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

QPainterPath TextOutline(const QFont& font, const QString& text)
{
    constexpr int longestLine = 2000;
    QPainterPath outline;
    outline.setFillRule(Qt::WindingFill);
    outline.addText(0, 0, font, text.left(longestLine));
    return outline;
}

QStringList WrapLines(const QStringList& paragraphs, double width,
                      const std::function<double(const QString& text)>& widthOf)
{
    QStringList lines;
    for (const QString& paragraph : paragraphs) {
        QString line;
        for (const QString& word : paragraph.split(u' ')) {
            // The line ends with a space, which chopped(1) removes once the line is finished. An
            // empty line takes any word, even one wider than the width. With room for 5
            // characters, "aa bb cc" becomes "aa bb" and "cc".
            if (!line.isEmpty() && widthOf(line + word) > width)
                lines << std::exchange(line, {}).chopped(1);
            line += word + u' ';
        }
        lines << line.chopped(1);
    }
    return lines;
}

TVectorCanvas::TVectorCanvas(const QSizeF& extent) : m_deadline(PictureTimeLimit())
{
    const QSize size = VectorPictureSize(extent);
    m_image = AllocateImage(size.width(), size.height(), QImage::Format_RGB32);
    m_image.fill(Qt::white);
    if (m_image.isNull() || !m_painter.begin(&m_image))
        RefuseDrawing();
    m_painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
}

void TVectorCanvas::CheckTime() const
{
    if (m_deadline.hasExpired())
        RefuseDrawing();
}

QRegion TVectorCanvas::ToRegion(const QPainterPath& path) const
{
    // For a path too far away the region is the whole picture, so a clip made of it cuts nothing
    // off.
    if (!IsWithinReach(path))
        return Rect();
    // Up to 100,000 pixels of outline the region follows the shape. Beyond that its bounding
    // rectangle is used, which also covers what lies around the shape.
    if (path.elementCount() <= 5000 && LengthOf(path) <= longestSmoothOutline / 4)
        return QRegion(path.toFillPolygon().toPolygon(), path.fillRule()) & Rect();
    return path.controlPointRect().toAlignedRect() & Rect();
}

void TVectorCanvas::SetClip(const QRegion& region) { m_painter.setClipRegion(region); }

bool TVectorCanvas::IsDark(const QRectF& box) const
{
    constexpr int darkest = 110;
    const QList<QPointF> places = {box.topLeft(), box.topRight(), box.bottomLeft(), box.bottomRight(),
                                   box.center()};
    return std::ranges::all_of(places, [&](const QPointF& place) {
        return m_image.valid(place.toPoint()) && qGray(m_image.pixel(place.toPoint())) < darkest;
    });
}

void TVectorCanvas::SetMix(QPainter::CompositionMode mode, bool isSmooth)
{
    m_isSmooth = isSmooth;
    m_painter.setCompositionMode(mode);
    m_painter.setRenderHint(QPainter::Antialiasing, isSmooth);
}

void TVectorCanvas::Stroke(const QPainterPath& path, QPen pen)
{
    if (pen.style() == Qt::NoPen || !Admit(path))
        return;
    const double widest = std::max(m_image.width(), m_image.height());
    pen.setWidthF(pen.widthF() > thinnestPen ? std::min(pen.widthF(), widest) : thinnestPen);
    for (const QPolygonF& line : path.toSubpathPolygons()) {
        // Pieces share their end points, so the line has no gaps. Each segment counts with the
        // pen's width added: at width 3 and 97 pixels a segment, a piece ends after 200 segments,
        // at 20,000. A piece has at least one segment, so the loop moves on.
        for (qsizetype first = 0, last = 0; first + 1 < line.size(); first = last) {
            for (double length = 0;
                 last + 1 < line.size() && last - first < mostStrokePoints && length < longestStroke; ++last)
                length += (line[last + 1] - line[last]).manhattanLength() + pen.widthF();
            QPainterPath piece;
            piece.addPolygon(line.mid(first, last - first + 1));
            m_painter.strokePath(piece, pen);
            CheckTime();
        }
    }
}

void TVectorCanvas::Fill(const QPainterPath& path, const QBrush& brush)
{
    if (brush.style() == Qt::NoBrush || !Admit(path))
        return;
    // Smooth edges are given up for very long outlines, to keep this one call short. Afterwards
    // the setting from SetMix is put back for the next shape.
    m_painter.setRenderHint(QPainter::Antialiasing, m_isSmooth && LengthOf(path) <= longestSmoothOutline);
    m_painter.fillPath(path, brush);
    m_painter.setRenderHint(QPainter::Antialiasing, m_isSmooth);
}

void TVectorCanvas::DrawImage(const QImage& image, const QTransform& place, QPainter::CompositionMode mode)
{
    QPainterPath frame;
    frame.addRect(image.rect());
    frame = place.map(frame);
    if (image.isNull() || !Admit(frame))
        return;
    // The painter would leave out rows of a picture that shrinks much.
    const QSize shown = frame.controlPointRect().toAlignedRect().size().expandedTo({1, 1});
    const bool shrinks =
        !place.isRotating() && shown.width() < image.width() && shown.height() < image.height();
    m_painter.save();
    m_painter.setRenderHint(QPainter::Antialiasing, false);  // pictures come in bands, which must meet
    m_painter.setCompositionMode(mode);
    m_painter.setTransform(place);
    const auto reduced = [&] {
        return image.hasAlphaChannel() ? image.scaled(shown, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                                       : RenderImagePart(ToPlainImage(image), image.rect(), shown);
    };
    // The reduced image is drawn into the rectangle of the full one, so that the same transform
    // fits both.
    m_painter.drawImage(QRectF(image.rect()), shrinks ? reduced() : image);
    m_painter.restore();
}

QImage TVectorCanvas::Finish()
{
    m_painter.end();
    if (m_isBlank)
        RefuseDrawing();
    return std::move(m_image);
}

bool TVectorCanvas::Admit(const QPainterPath& path)
{
    CheckTime();
    // Far shapes are left out before lengths are compared, so that one stray point doesn't refuse
    // the whole drawing.
    if (path.isEmpty() || !IsWithinReach(path))
        return false;
    if (path.elementCount() > mostPathElements || LengthOf(path) > longestOutline)
        RefuseDrawing();
    // One shape that reaches the picture clears the mark for good. The margin of 1 gives level and
    // upright lines an area, since a rectangle without height intersects nothing.
    m_isBlank = m_isBlank && !path.controlPointRect().adjusted(-1, -1, 1, 1).intersects(Rect());
    return true;
}
