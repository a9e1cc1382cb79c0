#include "pictures/svg/svg_paths.h"

#include "pictures/svg/svg_geometry.h"

#include <QRegularExpression>
#include <QtMath>

namespace {

double LengthOf(const QPointF& step) { return std::hypot(step.x(), step.y()); }

// The numbers are the radii, how far the ellipse is turned, and whether the arc is the larger one and runs
// clockwise.
void AddArc(QPainterPath& path, const QList<double>& numbers, const QPointF& end)
{
    const QPointF start = path.currentPosition();
    if (numbers[0] == 0 || numbers[1] == 0 || start == end)
        return path.lineTo(end);
    const bool isClockwise = numbers[4] != 0;
    QTransform fromCircle = QTransform::fromScale(std::abs(numbers[0]), std::abs(numbers[1])) *
                            QTransform().rotate(numbers[2]);  // from one with the radius 1
    if (const double distance = LengthOf(fromCircle.inverted().map(end - start)); distance > 2)
        fromCircle = QTransform::fromScale(distance / 2, distance / 2) * fromCircle;
    const QPointF step = fromCircle.inverted().map(end - start);
    const double height = std::sqrt(std::max(0., 1 / QPointF::dotProduct(step, step) - 0.25));
    const bool isLeft = (numbers[3] != 0) == isClockwise;
    const QPointF centre = step / 2 + QPointF(-step.y(), step.x()) * (isLeft ? -height : height);
    const auto angleOf = [](const QPointF& radius) { return QLineF({}, radius).angle(); };
    const double first = angleOf(-centre);
    double sweep = angleOf(step - centre) - first;
    if (isClockwise != (sweep < 0))
        sweep += isClockwise ? -360 : 360;
    const QRectF circle(centre - QPointF(1, 1), QSizeF(2, 2));
    QPainterPath arc;
    arc.arcMoveTo(circle, first);
    arc.arcTo(circle, first, sweep);
    path.connectPath(fromCircle.map(arc).translated(start));
}

}  // namespace

QPainterPath ReadSvgPath(const QString& data)
{
    static const QRegularExpression step("([a-df-zA-DF-Z])([^a-df-zA-DF-Z]*)");
    static const QHash<QChar, int> counts = {{u'm', 2}, {u'l', 2}, {u'h', 1}, {u'v', 1}, {u'c', 6},
                                             {u's', 4}, {u'q', 4}, {u't', 2}, {u'a', 7}};
    QPainterPath path;
    QPointF control;  // of the last curve; the next may go on smoothly
    for (const QRegularExpressionMatch& match : step.globalMatch(data)) {
        const QChar letter = match.capturedView(1).front();
        QChar kind = letter.toLower();
        if (kind == u'z')
            path.closeSubpath();
        const int count = counts.value(kind);
        QList<double> numbers = ReadSvgNumbers(match.captured(2));
        for (; count > 0 && numbers.size() >= count; numbers.remove(0, count)) {
            const QPointF pen = path.currentPosition();
            const QPointF start = letter.isLower() ? pen : QPointF();
            const auto point = [&](int index) {
                return start + QPointF(numbers[index], numbers.value(index + 1));
            };
            const QPointF end = kind == u'h'   ? QPointF(point(0).x(), pen.y())
                                : kind == u'v' ? QPointF(pen.x(), start.y() + numbers[0])
                                               : point(count - 2);
            const QPointF mirrored = 2 * pen - control;
            control = kind == u'c'                   ? point(2)
                      : kind == u's' || kind == u'q' ? point(0)
                      : kind == u't'                 ? mirrored
                                                     : end;
            if (kind == u'c' || kind == u's')
                path.cubicTo(kind == u'c' ? point(0) : mirrored, control, end);
            else if (kind == u'q' || kind == u't')
                path.quadTo(control, end);
            else if (kind == u'a')
                AddArc(path, numbers, end);
            else if (kind == u'm')
                path.moveTo(end);
            else
                path.lineTo(end);
            if (kind == u'm')
                kind = u'l';  // as are further points behind an "m"
        }
    }
    return path;
}

TSvgTextPath::TSvgTextPath(const QPainterPath& path)
{
    constexpr int mostElements = 10'000;  // for the sake of time
    const QRectF box = path.controlPointRect();
    const double size = std::max(box.width(), box.height());
    if (path.elementCount() > mostElements || !(size > 1e-9 && size < 1e9))
        return;
    const double scale = 1e5 / size;  // for lines so short that nobody sees the corners between them
    for (const QPolygonF& polygon : path.toSubpathPolygons(QTransform::fromScale(scale, scale)))
        for (qsizetype i = 1; i < polygon.size(); ++i) {
            if (polygon[i] == polygon[i - 1])
                continue;
            m_starts += m_length;
            m_lines += QLineF(polygon[i - 1] / scale, polygon[i] / scale);
            m_length += m_lines.last().length();
        }
}

std::optional<TSvgTextPath::TPlace> TSvgTextPath::At(double distance) const
{
    if (m_lines.isEmpty() || !(distance >= 0 && distance <= m_length))
        return std::nullopt;
    const qsizetype index = std::ranges::upper_bound(m_starts, distance) - m_starts.begin() - 1;
    const QLineF& line = m_lines[index];
    return TPlace{line.pointAt((distance - m_starts[index]) / line.length()), -line.angle()};
}
