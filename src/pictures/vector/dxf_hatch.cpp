// DXF: the entity HATCH, an area that is filled or covered with lines. Its groups are first its boundaries,
// each from a group 92 on, and from group 75 on its pattern.
#include "pictures/vector/dxf_shapes.h"
#include "pictures/vector/vector_canvas.h"

#include <QtMath>
#include <cmath>

namespace {

// Polylines and splines are written as elsewhere, but under other codes.
QPainterPath LinesOf(QByteArrayView type, TDxfGroups groups, const QHash<int, int>& codes)
{
    // A copy, since the file's groups are only viewed and other readers need their codes
    // unchanged. Codes that aren't in the table stay as they are.
    std::vector<TDxfGroup> renamed(groups.begin(), groups.end());
    for (TDxfGroup& group : renamed)
        group.code = codes.value(group.code, group.code);
    const TDxfEntity entity = {type, renamed};
    return DxfShapeOf({&entity, 1}).lines;
}

QPainterPath ArcOf(const TDxfEntity& edge, bool isEllipse)
{
    const QPointF centre = edge.Point(10);
    const QPointF first = isEllipse ? edge.Point(11) : QPointF(edge.Number(40), 0);
    const double ratio = isEllipse ? edge.Number(40, 1) : 1;
    // Maps the unit circle to the ellipse: (1, 0) goes to the end of the first axis, (0, 1) to
    // that of the second, at a right angle. An axis (4, 0) with ratio 0.5 makes the second (0, 2).
    const QTransform ellipse(first.x(), first.y(), -first.y() * ratio, first.x() * ratio, centre.x(),
                             centre.y());
    const double sweep = std::fmod(edge.Number(51) - edge.Number(50), 360);
    const int direction = edge.Integer(73, 1) ? 1 : -1;  // in which the angles are counted
    QPainterPath path;
    // A sweep that isn't positive gets a full turn more: from 350 to 10 is -340, so 20. From 0 to
    // 360 fmod leaves 0, which becomes the whole circle.
    AddArc(path, ellipse, direction * qDegreesToRadians(edge.Number(50)),
           direction * qDegreesToRadians(sweep > 1e-6 ? sweep : sweep + 360));
    return path;
}

QPainterPath EdgeOf(TDxfGroups groups)
{
    constexpr int line = 1, arc = 2, ellipse = 3, spline = 4;
    // The type is for DxfShapeOf, which gets this entity only for a line. Kinds that aren't known
    // give an empty path, and BoundaryOf passes over it.
    const TDxfEntity edge = {"LINE", groups};
    switch (const int kind = edge.Integer(72)) {
    case line:
        return DxfShapeOf({&edge, 1}).lines;
    case arc:
    case ellipse:
        return ArcOf(edge, kind == ellipse);
    case spline:
        return LinesOf("SPLINE", groups, {{94, 71}, {42, 41}});
    default:
        return {};
    }
}

QPainterPath BoundaryOf(TDxfGroups groups)
{
    constexpr int isPolyline = 2;
    QPainterPath boundary;
    // The first group is the 92 that began this part, and its value is a set of bits.
    if (groups.front().Integer() & isPolyline) {
        boundary = LinesOf("LWPOLYLINE", groups, {{73, 70}});
    } else {
        for (const TDxfGroups part : DxfPartsOf(groups, 72)) {
            const QPainterPath edge = EdgeOf(part);
            if (edge.isEmpty())
                continue;
            // The file may store an edge in either direction.
            const auto distance = [pen = boundary.currentPosition()](const QPointF& point) {
                return (point - pen).manhattanLength();
            };
            // The end nearer to the pen comes first: with the pen at (10, 0), an edge from (10, 5)
            // to (10, 0) is turned round. The first edge has nothing to join and stays as stored.
            const bool runsBack = distance(edge.currentPosition()) < distance(edge.elementAt(0));
            boundary.connectPath(runsBack && !boundary.isEmpty() ? edge.toReversed() : edge);
        }
    }
    if (!boundary.isEmpty())
        boundary.closeSubpath();
    return boundary;
}

// The lines of one direction of a hatch pattern, as far as they lie in the areas.
QPainterPath PatternLines(const QPainterPath& areas, const TDxfEntity& pattern)
{
    // More would run into each other wherever the picture shows them.
    constexpr double mostLines = 2000, mostCrossings = 1e7;
    // Turns everything so that the pattern's lines lie level. Then a line is just one y, and the
    // offset between lines counts only by its y.
    QTransform level;
    level.rotate(-pattern.Number(53));
    const double start = level.map(QPointF(pattern.Number(43), pattern.Number(44))).y();
    const double distance = std::abs(level.map(QPointF(pattern.Number(45), pattern.Number(46))).y());
    const QRectF bounds = level.map(areas).boundingRect();
    QPainterPath lines;
    const double count = bounds.height() / distance;
    // Written as a negation so that NaN is refused too, as from a height and a distance of 0. A
    // distance of 0 alone makes the count infinite, and the loop below would not end.
    if (!(count < mostLines && count * areas.elementCount() < mostCrossings))
        return lines;
    const QList<QPolygonF> outlines = areas.toSubpathPolygons(level);
    // Begins with the first line of the pattern at or below the top edge in y: start 3, distance
    // 10 and top 25 give 33. So areas with the same pattern origin have lines that match.
    for (double y = start + std::ceil((bounds.top() - start) / distance) * distance; y < bounds.bottom();
         y += distance) {
        QList<double> crossings;
        for (const QPolygonF& outline : outlines) {
            for (qsizetype i = 1; i < outline.size(); ++i) {
                const QPointF from = outline[i - 1], to = outline[i];
                // Counting a point on the line to one side only gives each closed outline an even
                // number of crossings. Level edges never pass, so the division has no zero below
                // it.
                if ((from.y() <= y) != (to.y() <= y))
                    crossings << std::lerp(from.x(), to.x(), (y - from.y()) / (to.y() - from.y()));
            }
        }
        std::ranges::sort(crossings);
        // Between the first and second crossing is inside, between the second and third outside:
        // 0, 3, 7 and 10 give lines from 0 to 3 and from 7 to 10, and an island stays bare.
        for (qsizetype i = 1; i < crossings.size(); i += 2) {
            lines.moveTo(crossings[i - 1], y);
            lines.lineTo(crossings[i], y);
        }
    }
    return level.inverted().map(lines);
}

}  // namespace

TDxfShape DxfHatch(const TDxfEntity& entity)
{
    // Splits the groups at the first 75, so that codes of the pattern aren't taken for those of a
    // boundary.
    const auto pattern = std::ranges::find(entity.groups, 75, &TDxfGroup::code);
    QPainterPath areas;
    for (const TDxfGroups boundary : DxfPartsOf({entity.groups.begin(), pattern}, 92))
        areas.addPath(BoundaryOf(boundary));
    if (entity.Integer(70))
        return {.areas = areas};
    TDxfShape shape;
    // Each group 53 starts one direction of lines; crossed patterns have several, laid over each
    // other.
    for (const TDxfGroups lines : DxfPartsOf({pattern, entity.groups.end()}, 53))
        shape.lines.addPath(PatternLines(areas, {"", lines}));
    return shape;
}
