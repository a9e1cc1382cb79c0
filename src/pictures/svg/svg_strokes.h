// Lines of an SVG drawing that keep their width however they are scaled: "vector-effect".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayKeepStrokeWidths(const QByteArray& xml);
void WriteStrokeWidths(TSvgTree& tree);  // in the units of each element, for librsvg
