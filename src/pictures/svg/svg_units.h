// Lengths and angles of an SVG drawing as web pages have them, such as "1.5rem" and "calc(2 * 10px)".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveWebUnits(const QByteArray& xml);
// librsvg, and whoever measures the texts, then needs to know only pixels, "em" and degrees.
void WriteWebUnits(TSvgTree& tree);
