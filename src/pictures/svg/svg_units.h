// Lengths and angles of an SVG drawing in the units of web pages, such as "1.5rem".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveWebUnits(const QByteArray& xml);
// librsvg, and whoever measures the texts, then needs to know only pixels, "em" and degrees.
void WriteWebUnits(TSvgTree& tree);
