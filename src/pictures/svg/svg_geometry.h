// Places and transforms in an SVG drawing.
#pragma once

#include <QRectF>
#include <QTransform>

// TSvgPoint, TSvgRect and TSvgMatrix are Qt's values under the names of the SVG objects.
struct TSvgPoint : QPointF
{
    double GetX() const { return x(); }
    double GetY() const { return y(); }
    void SetX(double value) { setX(value); }
    void SetY(double value) { setY(value); }
};

struct TSvgRect : QRectF
{
    double GetX() const { return x(); }
    double GetY() const { return y(); }
    double GetWidth() const { return width(); }
    double GetHeight() const { return height(); }
    void SetX(double value) { moveLeft(value); }
    void SetY(double value) { moveTop(value); }
    void SetWidth(double value) { setWidth(value); }
    void SetHeight(double value) { setHeight(value); }
};

struct TSvgMatrix : QTransform
{
    double GetA() const { return m11(); }
    double GetB() const { return m12(); }
    double GetC() const { return m21(); }
    double GetD() const { return m22(); }
    double GetE() const { return dx(); }
    double GetF() const { return dy(); }
    TSvgMatrix Multiply(const TSvgMatrix& other) const { return {other * *this}; }  // the other acts first
};

using TSvgBounds = QRectF;

// Right for moves, scalings and turns. A skew goes the other way than in the drawing; mapRect is exact.
TSvgBounds TransformBounds(const TSvgBounds& bounds, const TSvgMatrix& matrix);

// The numbers of a list such as "0,0 800-5e1", up to the first thing that is none.
QList<double> ReadSvgNumbers(const QString& text);
// In user units; of a list, the first. A percentage is taken of the whole. 0 for what is no length.
double ReadSvgLength(const QString& text, double fontSize, double whole);
QList<double> ReadSvgLengths(const QString& text, double fontSize, double whole);
QString WriteSvgNumbers(const QList<double>& numbers);
QTransform ReadSvgTransform(const QString& text);  // also with the units that styles have
QString WriteSvgTransform(const QTransform& transform);
// Brings the view box into the viewport, as the attribute "preserveAspectRatio" says.
QTransform FitViewBox(const QRectF& viewBox, const QRectF& viewport, const QString& aspectRatio);
