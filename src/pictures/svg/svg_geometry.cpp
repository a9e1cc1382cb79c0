/*
 * Reads the numbers, lengths and transforms that SVG attributes hold as text, and writes numbers
 * and transforms back. The readers share one pattern for a number; ReadSvgTransform cuts its text
 * into steps, gets their numbers from ReadSvgNumbers and has MakeStep turn them into matrices. Bad
 * text raises no error: a list ends early, a length becomes 0 and an unknown step changes nothing.
 * In a product of QTransforms the left factor acts first, which decides the order of the factors
 * here.
 */
#include "pictures/svg/svg_geometry.h"

#include <QRegularExpression>
#include <QtMath>

namespace {

// Skips blanks and commas, then captures one number. No separator is needed where a sign or a
// second point begins the next one: "800-5e1" holds 800 and -50.
const QString numberPattern = R"([\s,]*+([-+]?(?:\d++\.?\d*+|\.\d++)(?:[eE][-+]?\d++)?))";

QTransform MakeStep(const QString& name, const QList<double>& numbers)
{
    const double first = numbers.value(0);
    if (name == "matrix" && numbers.size() == 6)
        return {first, numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    if (name == "translate" || name == "translateX")
        return QTransform::fromTranslate(first, numbers.value(1));
    if (name == "translateY")
        return QTransform::fromTranslate(0, first);
    if (name == "scale")
        return QTransform::fromScale(first, numbers.value(1, first));
    if (name == "scaleX" || name == "scaleY")
        return QTransform::fromScale(name == "scaleX" ? first : 1, name == "scaleY" ? first : 1);
    if (name == "rotate") {
        // Each call on a QTransform acts before the earlier ones: a point moves by minus the
        // pivot, turns, and moves back. Without a pivot both moves are 0.
        const QPointF pivot(numbers.value(1), numbers.value(2));
        return QTransform().translate(pivot.x(), pivot.y()).rotate(first).translate(-pivot.x(), -pivot.y());
    }
    // Unknown names and a "matrix" without six numbers also end here; both slopes are then 0,
    // which gives the identity.
    const double slope = std::tan(qDegreesToRadians(first));
    return {1, name == "skewY" ? slope : 0, name == "skewX" ? slope : 0, 1, 0, 0};
}

}  // namespace

TSvgBounds TransformBounds(const TSvgBounds& bounds, const TSvgMatrix& matrix)
{
    return QTransform(matrix.GetA(), -matrix.GetC(), -matrix.GetB(), matrix.GetD(), matrix.GetE(),
                      matrix.GetF())
        .mapRect(bounds.normalized());
}

QList<double> ReadSvgNumbers(const QString& text)
{
    // "\\G" ties each match to the end of the one before, so "1 2 x 3" gives 1 and 2 and does not
    // skip to the 3.
    static const QRegularExpression number("\\G" + numberPattern);
    QList<double> numbers;
    for (const QRegularExpressionMatch& match : number.globalMatch(text)) {
        bool isFinite = false;
        const double value = match.capturedView(1).toDouble(&isFinite);
        // A number that overflows, such as 1e999, ends the list; those before it stay.
        if (!isFinite)
            break;
        numbers += value;
    }
    return numbers;
}

double ReadSvgLength(const QString& text, double fontSize, double whole)
{
    static const QRegularExpression length(u'^' + numberPattern + "([a-z%]*)");
    const std::pair<QStringView, double> units[] = {
        {u"pt", 96 / 72.0}, {u"pc", 16},          {u"mm", 96 / 25.4},    {u"cm", 96 / 2.54},
        {u"in", 96},        {u"em", fontSize},    {u"ex", fontSize / 2}, {u"%", whole / 100},
        {u"rem", 16},       {u"vw", whole / 100}, {u"vh", whole / 100},
    };
    const QRegularExpressionMatch match = length.match(text);
    const double value = match.capturedView(1).toDouble();
    // "12pt" gives 16. "px", no unit and unknown units leave the number as it is. In "2em" no
    // digit follows the e, so it belongs to the unit and not to an exponent.
    for (const auto& [unit, factor] : units)
        if (unit == match.capturedView(2))
            return value * factor;
    return value;
}

QList<double> ReadSvgLengths(const QString& text, double fontSize, double whole)
{
    static const QRegularExpression separator("[\\s,]+");
    QList<double> lengths;
    for (const QString& length : text.split(separator, Qt::SkipEmptyParts))
        lengths += ReadSvgLength(length, fontSize, whole);
    return lengths;
}

QString WriteSvgNumbers(const QList<double>& numbers)
{
    QStringList texts;
    for (const double number : numbers)
        texts += QString::number(number, 'g', 9);
    return texts.join(u' ');
}

QTransform ReadSvgTransform(const QString& text)
{
    static const QRegularExpression unit("(?<=\\d)(px|deg|g?rad)");
    QTransform transform;
    for (const QString& step : text.split(u')')) {
        QList<double> numbers = ReadSvgNumbers(step.section(u'(', 1).remove(unit));
        // "grad" contains "rad" and so must be tested first.
        const double degrees = step.contains("grad")  ? 0.9
                               : step.contains("rad") ? qRadiansToDegrees(1.0)
                                                      : 1;
        for (double& number : numbers)
            number *= degrees;
        // The later step goes to the left and acts first, as SVG wants it: "translate(10)
        // scale(2)" takes x = 3 to 6 and then to 16. The empty rest after the last bracket has no
        // numbers and is passed over.
        if (!numbers.isEmpty())
            transform = MakeStep(step.section(u'(', 0, 0).remove(u',').trimmed(), numbers) * transform;
    }
    return transform;
}

QString WriteSvgTransform(const QTransform& transform)
{
    return "matrix(" +
           WriteSvgNumbers({transform.m11(), transform.m12(), transform.m21(), transform.m22(),
                            transform.dx(), transform.dy()}) +
           u')';
}

QTransform FitViewBox(const QRectF& viewBox, const QRectF& viewport, const QString& aspectRatio)
{
    QSizeF size = viewport.size();
    if (!aspectRatio.contains("none")) {
        const bool fills = aspectRatio.contains("slice");
        size = viewBox.size().scaled(size, fills ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
    }
    const auto share = [&](const QString& axis) {
        return aspectRatio.contains(axis + "Min") ? 0 : aspectRatio.contains(axis + "Max") ? 1 : 0.5;
    };
    // Negative with "slice", where the drawing is larger than the viewport. A view box of 100 x 50
    // in 200 x 200 becomes 200 x 100, which leaves a height of 100, and the middle place moves it
    // down by 50. The view box needs a width and a height other than 0, as both are divisors
    // below.
    const QSizeF room = viewport.size() - size;
    return QTransform()
        .translate(viewport.left() + room.width() * share("x"), viewport.top() + room.height() * share("Y"))
        .scale(size.width() / viewBox.width(), size.height() / viewBox.height())
        .translate(-viewBox.left(), -viewBox.top());
}
