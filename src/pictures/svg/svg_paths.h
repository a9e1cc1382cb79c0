// Curves of an SVG drawing, for the texts that run along them.
#pragma once

#include <QPainterPath>
#include <optional>

QPainterPath ReadSvgPath(const QString& data);  // the attribute "d" of a "path"

// TSvgTextPath: finds the letters' places on a curve.
class TSvgTextPath
{
public:
    struct TPlace
    {
        QPointF point;
        double turn;  // in degrees
    };

    explicit TSvgTextPath(const QPainterPath& path);
    double Length() const { return m_length; }
    std::optional<TPlace> At(double distance) const;  // from the start; none beyond the ends

private:
    QList<QLineF> m_lines;
    QList<double> m_starts;  // of the lines, from that of the path
    double m_length = 0;
};
