/*
 * Turns one entity at a time into paths: lines to be stroked and areas to be filled. DxfShapeOf is
 * the way in. It builds some types directly in the coordinates of the drawing, and sends the
 * others through ShapeInPlane, whose result it maps with the plane from DxfPlaneOf. Both kinds of
 * polyline become lists of TVertex, which WideLine splits into lines of one width and tapering
 * areas. Nothing is kept between calls, and a type that isn't known here gives empty paths.
 */
#include "pictures/vector/dxf_shapes.h"

#include "pictures/vector/vector_canvas.h"

#include <QVector3D>
#include <QtMath>
#include <cmath>
#include <numbers>
#include <span>

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;
constexpr int closedFlag = 1;

// A corner along with the piece that starts there. The last vertex of an open line starts none, so
// its bulge and widths go unused.
struct TVertex
{
    QPointF place;
    // The piece from this vertex to the next one
    double bulge = 0;  // the tangent of a quarter of its arc
    double startWidth = 0;
    double endWidth = 0;
};

// A quarter turn counter-clockwise with y up, of the same length: (1, 0) becomes (0, 1).
QPointF Across(const QPointF& direction) { return {-direction.y(), direction.x()}; }

// Maps the unit circle onto the ellipse: (1, 0) goes to centre + first and (0, 1) to centre +
// second. The two radii needn't be at right angles, as when a circle is seen tilted.
QTransform Ellipse(const QPointF& centre, const QPointF& first, const QPointF& second)
{
    return {first.x(), first.y(), second.x(), second.y(), centre.x(), centre.y()};
}

QPainterPath Polyline(const QList<QPointF>& points, bool isClosed = false)
{
    QPainterPath path;
    path.addPolygon(points);
    if (isClosed)
        path.closeSubpath();
    return path;
}

// Counter-clockwise; all around when the ends meet.
QPainterPath Arc(const QTransform& ellipse, double start, double end)
{
    // The remainder has the sign of the difference. From 270 to 90 degrees it is -180, which a
    // full turn makes 180. Equal angles, as in a CIRCLE without any, give 0 and so the whole turn.
    const double sweep = std::fmod(end - start, fullTurn);
    QPainterPath path;
    AddArc(path, ellipse, start, sweep > 1e-6 ? sweep : sweep + fullTurn);
    return path;
}

void AddPiece(QPainterPath& path, const TVertex& vertex, const QPointF& to)
{
    const QPointF& from = vertex.place;
    const double bulge = vertex.bulge;
    // A straight piece has no centre, and 1 / bulge would be without bounds. The path must already
    // stand at the vertex.
    if (std::abs(bulge) < 1e-6) {
        path.lineTo(to);
        return;
    }
    // From (0, 0) to (2, 0) with a bulge of 1, the centre is (1, 0) and the sweep 4 * atan(1),
    // half a turn, which runs below the chord. A negative bulge puts the centre on the other side
    // and turns clockwise.
    const QPointF centre = (from + to) / 2 + Across(to - from) * (1 / bulge - bulge) / 4;
    AddArc(path, Ellipse(centre, from - centre, Across(from - centre)), 0, 4 * std::atan(bulge));
}

// Many an arrowhead is drawn so.
QPainterPath TaperingPiece(const TVertex& vertex, const QPointF& to)
{
    QPainterPath middle(vertex.place);
    AddPiece(middle, vertex, to);
    // A straight piece needs just its two ends, an arc is cut into 16 steps.
    const int steps = vertex.bulge == 0 ? 1 : 16;
    QList<QPointF> outline;
    for (int i = 0; i <= steps; ++i) {
        const double share = double(i) / steps;
        // Both angleAtPercent and fromPolar count angles as if y ran down, so together they give
        // the true direction.
        const QPointF ahead = QLineF::fromPolar(1, middle.angleAtPercent(share)).p2();
        const QPointF side = Across(ahead) * std::lerp(vertex.startWidth, vertex.endWidth, share) / 2;
        // Inserting in the middle keeps the outline in order: one side runs forward and the other
        // back. After two steps it holds left 0, left 1, right 1, right 0.
        outline.insert(i, middle.pointAtPercent(share) + side);
        outline.insert(i + 1, middle.pointAtPercent(share) - side);
    }
    return Polyline(outline, true);
}

// Programs repeat a vertex where a line was edited or closed. The piece between the two has no direction, and
// its width isn't seen.
QList<TVertex> WithoutRepetitions(const QList<TVertex>& vertices, bool isClosed)
{
    QList<TVertex> result;
    for (qsizetype i = 0; i < vertices.size(); ++i) {
        // The end of an open line starts no piece and must stay even if it lies on the first
        // vertex. In a closed line, the last vertex is compared with the first, so a repeated
        // start is dropped.
        const bool isEnd = !isClosed && i + 1 == vertices.size();
        if (isEnd || vertices[i].place != vertices[(i + 1) % vertices.size()].place)
            result << vertices[i];
    }
    return result;
}

// Pieces of the smallest width are lines, others areas.
TDxfShape WideLine(const QList<TVertex>& allVertices, bool isClosed)
{
    const QList<TVertex> vertices = WithoutRepetitions(allVertices, isClosed);
    // A closed line has as many pieces as vertices, an open one has one less, and no vertices give
    // none.
    const auto pieces =
        std::span(vertices).first(size_t(std::max<qsizetype>(vertices.size() - !isClosed, 0)));
    // Stays infinite if there are no pieces, and the line width is then 0.
    double width = qInf();
    for (const TVertex& vertex : pieces)
        width = std::min({width, vertex.startWidth, vertex.endWidth});
    TDxfShape shape = {.lineWidth = std::isfinite(width) ? width : 0};
    bool goesOn = false;
    for (size_t i = 0; i < pieces.size(); ++i) {
        const TVertex& vertex = pieces[i];
        const QPointF& to = vertices[qsizetype(i + 1) % vertices.size()].place;
        // With a plain piece of width 0 and an arrowhead from 3 to 0, the smallest width is 0: the
        // first is a line, the second an area.
        const bool isLine = vertex.startWidth == width && vertex.endWidth == width;
        // Neighbouring lines share one subpath, so that the pen joins them at the corner. After an
        // area, the path has to be moved to the new start.
        if (isLine && !goesOn)
            shape.lines.moveTo(vertex.place);
        if (isLine)
            AddPiece(shape.lines, vertex, to);
        else
            shape.areas.addPath(TaperingPiece(vertex, to));
        goesOn = isLine;
    }
    return shape;
}

TDxfShape LightPolyline(const TDxfEntity& entity)
{
    const double width = entity.Number(43);
    QList<TVertex> vertices;
    // The order of the groups matters: a 10 begins a vertex, and the values up to the next 10
    // belong to it. Those before the first 10 are passed over.
    for (const TDxfGroup& group : entity.groups) {
        if (group.code == 10)
            vertices << TVertex{{group.Number(), 0}, 0, width, width};
        else if (vertices.isEmpty())
            continue;
        else if (group.code == 20)
            vertices.last().place.setY(group.Number());
        else if (group.code == 40)
            vertices.last().startWidth = group.Number();
        else if (group.code == 41)
            vertices.last().endWidth = group.Number();
        else if (group.code == 42)
            vertices.last().bulge = group.Number();
    }
    return WideLine(vertices, entity.Integer(70) & closedFlag);
}

// A face names its corners by their numbers, from 1; the edge from a negative one is not seen.
void AddFace(QPainterPath& path, const TDxfEntity& face, const QList<TVertex>& corners)
{
    QList<qint64> numbers = {face.Integer(71), face.Integer(72), face.Integer(73), face.Integer(74)};
    // Drops unused places and numbers beyond the corners read so far, so the indexing below stays
    // in range.
    numbers.removeIf([&](qint64 number) { return number == 0 || std::abs(number) > corners.size(); });
    for (qsizetype i = 0; i < numbers.size(); ++i) {
        // For 1, -2, 3 the edges from 1 to 2 and from 3 back to 1 are drawn, and that from 2 to 3
        // is not.
        if (numbers[i] > 0) {
            path.moveTo(corners[numbers[i] - 1].place);
            path.lineTo(corners[std::abs(numbers[(i + 1) % numbers.size()]) - 1].place);
        }
    }
}

TDxfShape HeavyPolyline(const TDxfEntity& head, TDxfEntities rest)
{
    constexpr int ofFaces = 64, frameOfSpline = 16;
    QList<TVertex> vertices;
    QPainterPath faces;
    for (const TDxfEntity& vertex : rest) {
        if (vertex.type != "VERTEX")
            break;
        // A vertex with a 71 is a face that names earlier vertices, so those must have been
        // collected before it.
        if (vertex.Find(71))
            AddFace(faces, vertex, vertices);
        else if (!(vertex.Integer(70) & frameOfSpline))
            vertices << TVertex{vertex.Point(10), vertex.Number(42), vertex.Number(40, head.Number(40)),
                                vertex.Number(41, head.Number(41))};
    }
    if (head.Integer(70) & ofFaces)
        return {.lines = faces};
    return WideLine(vertices, head.Integer(70) & closedFlag);
}

QPainterPath Spline(const TDxfEntity& entity)
{
    constexpr int highestDegree = 11;
    const QList<QPointF> controls = entity.Points(10);
    const QList<double> knots = entity.Numbers(40);
    const QList<double> weights = entity.Numbers(41);
    const qsizetype degree = entity.Integer(71, 3);
    // The algorithm below relies on these bounds: its arrays hold highestDegree + 1 entries, and
    // the knots must match the control points in number. Otherwise a curve is laid through the fit
    // points, or through the control points if there are none.
    if (degree < 1 || degree > highestDegree || controls.size() <= degree ||
        knots.size() != controls.size() + degree + 1)
        return CurveThrough(entity.Find(11) ? entity.Points(11) : controls, entity.Integer(70) & closedFlag);

    // De Boor's algorithm, on the weighted points and on their weights.
    const auto pointAt = [&](qsizetype span, double t) {
        std::array<QPointF, highestDegree + 1> points;
        std::array<double, highestDegree + 1> sums = {};
        for (qsizetype j = 0; j <= degree; ++j) {
            // Missing weights count as 1, which makes the curve an ordinary spline.
            sums[j] = weights.value(span - degree + j, 1);
            points[j] = controls[span - degree + j] * sums[j];
        }
        for (qsizetype round = 1; round <= degree; ++round) {
            // Runs downwards, because points[j - 1] must still have its value from the round
            // before.
            for (qsizetype j = degree; j >= round; --j) {
                const double first = knots[span - degree + j];
                const double share = (t - first) / (knots[span + 1 + j - round] - first);
                points[j] = points[j - 1] * (1 - share) + points[j] * share;
                sums[j] = std::lerp(sums[j - 1], sums[j], share);
            }
        }
        return points[degree] * (1 / sums[degree]);
    };
    // Limits the points of a long spline: 100 control points get 32 steps for each span, 2000 get
    // 10.
    const qsizetype steps = std::clamp<qsizetype>(20'000 / controls.size(), 1, 32);
    QList<QPointF> points;
    for (qsizetype span = degree; span < controls.size(); ++span) {
        // Later spans start at step 1, as their step 0 is the end of the span before. Spans of no
        // length are skipped; they would divide by 0.
        for (qsizetype step = !points.isEmpty(); step <= steps && knots[span] < knots[span + 1]; ++step)
            points << pointAt(span, std::lerp(knots[span], knots[span + 1], double(step) / double(steps)));
    }
    return Polyline(points);
}

// The third and the fourth corner stand crosswise.
QPainterPath Solid(const TDxfEntity& entity)
{
    // Without a fourth corner the third is used twice, which leaves a triangle.
    return Polyline(
        {entity.Point(10), entity.Point(11), entity.Point(entity.Find(13) ? 13 : 12), entity.Point(12)},
        true);
}

QPainterPath FaceEdges(const TDxfEntity& entity)
{
    const auto corner = [&](int i) { return entity.Point(entity.Find(10 + i % 4) ? 10 + i % 4 : 12); };
    QPainterPath path;
    for (int edge = 0; edge < 4; ++edge) {
        // Each of the lowest four bits hides an edge: 5 hides the first and the third.
        if (!(entity.Integer(70) >> edge & 1))
            path.addPolygon(QList{corner(edge), corner(edge + 1)});
    }
    return path;
}

// An MLINE. At each vertex, its lines have their distances along the mitre.
QPainterPath ParallelLines(const TDxfEntity& entity)
{
    constexpr int closed = 2;
    QList<QPolygonF> lines;
    // A group 11 starts a vertex, and in it a 74 starts the values of one line. The vertex (0, 0)
    // with the mitre (0, 1) and the distance 5 adds (0, 5) to that line.
    for (const TDxfGroups part : DxfPartsOf(entity.groups, 11)) {
        const TDxfEntity vertex = {"", part};
        const std::vector<TDxfGroups> distances = DxfPartsOf(part, 74);
        lines.resize(std::max<qsizetype>(lines.size(), std::ssize(distances)));
        for (size_t i = 0; i < distances.size(); ++i)
            lines[qsizetype(i)] << vertex.Point(11) +
                                       vertex.Point(13) * TDxfEntity{"", distances[i]}.Number(41);
    }
    QPainterPath path;
    for (const QPolygonF& line : std::as_const(lines))
        path.addPath(Polyline(line, entity.Integer(71) & closed));
    return path;
}

// A WIPEOUT: paper that covers what is below it. Its corners are shares of its frame, and y runs down.
QPainterPath Cover(const TDxfEntity& entity)
{
    QList<QPointF> corners = entity.Points(14);
    // Two corners are opposite ones of a rectangle. The polygon made of it repeats its first point
    // at the end, so only four are taken.
    if (corners.size() == 2)
        corners = QPolygonF(QRectF(corners[0], corners[1])).first(4);
    // The corner (-0.5, -0.5) lands at the origin plus the whole upward side, and (0.5, 0.5) at
    // the origin plus the whole side along x.
    for (QPointF& corner : corners)
        corner =
            entity.Point(10) + entity.Point(11) * (corner.x() + 0.5) + entity.Point(12) * (0.5 - corner.y());
    return Polyline(corners, true);
}

TDxfShape ShapeInPlane(const TDxfEntity& entity, TDxfEntities rest)
{
    const QByteArrayView type = entity.type;
    if (type == "CIRCLE" || type == "ARC") {
        const double radius = entity.Number(40);
        return {Arc(Ellipse(entity.Point(10), {radius, 0}, {0, radius}), qDegreesToRadians(entity.Number(50)),
                    qDegreesToRadians(entity.Number(51)))};
    }
    if (type == "LWPOLYLINE")
        return LightPolyline(entity);
    if (type == "POLYLINE")
        return HeavyPolyline(entity, rest);
    if (type == "SOLID" || type == "TRACE")
        return {.areas = Solid(entity)};
    if (type == "HATCH")
        return DxfHatch(entity);
    if (type == "TEXT" || (type == "ATTRIB" && !(entity.Integer(70) & 1)))
        return {.areas = DxfTextOutline(entity)};
    return {};
}

}  // namespace

QTransform DxfPlaneOf(const TDxfEntity& entity)
{
    // The clamp keeps the squares of the parts well within the range of a float.
    const auto part = [&](int code, double usual) {
        return float(std::clamp(entity.Number(code, usual), -1e9, 1e9));
    };
    const QVector3D normal = QVector3D(part(210, 0), part(220, 0), part(230, 1)).normalized();
    if (normal.isNull())
        return {};
    // Near the z axis, the cross product with z would be too short to give a steady direction, so
    // y is used. For the normal (0, 0, -1), x becomes (-1, 0) and y stays (0, 1): the plane is
    // mirrored.
    const bool isUpright = std::abs(normal.x()) < 1.0 / 64 && std::abs(normal.y()) < 1.0 / 64;
    const QVector3D x =
        QVector3D::crossProduct(isUpright ? QVector3D(0, 1, 0) : QVector3D(0, 0, 1), normal).normalized();
    // Seen from above, height along a tilted normal shifts the shape sideways; along an upright
    // one it does nothing.
    const double elevation = entity.Number(38, entity.Number(30));
    return Ellipse(normal.toPointF() * elevation, x.toPointF(),
                   QVector3D::crossProduct(normal, x).toPointF());
}

TDxfShape DxfShapeOf(TDxfEntities entities)
{
    const TDxfEntity& entity = entities.front();
    const QByteArrayView type = entity.type;
    if (type == "LINE")
        return {Polyline({entity.Point(10), entity.Point(11)})};
    if (type == "LEADER")
        return {Polyline(entity.Points(10))};
    if (type == "SPLINE")
        return {Spline(entity)};
    if (type == "MLINE")
        return {ParallelLines(entity)};
    if (type == "3DFACE")
        return {FaceEdges(entity)};
    if (type == "WIPEOUT")
        return {.areas = Cover(entity)};
    if (type == "MTEXT")
        return {.areas = DxfParagraphOutline(DxfParagraphOf(entity))};
    if (type == "ELLIPSE") {
        const QPointF major = entity.Point(11);
        const double upward = entity.Number(230, 1);
        const double rise = entity.Number(31);
        // The cross product of the normal and the major axis, as seen from above. For an upright
        // normal, the axis (4, 0) and the ratio 0.5, the minor axis is (0, 2). The angles are in
        // radians already, unlike those of an ARC.
        const QPointF minor = Across(major) * upward - Across(entity.Point(210)) * rise;
        return {Arc(Ellipse(entity.Point(10), major, minor * entity.Number(40, 1)), entity.Number(41),
                    entity.Number(42))};
    }
    const TDxfShape shape = ShapeInPlane(entity, entities.subspan(1));
    const QTransform plane = DxfPlaneOf(entity);
    // The plane moves the paths but leaves the line width as it is.
    return {plane.map(shape.lines), plane.map(shape.areas), shape.lineWidth};
}
