// Blanks between the spans of an SVG text, such as that in "1 <tspan>1/2</tspan>": librsvg cuts them at the
// edges of each span.
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveBlanksBetweenSpans(const QByteArray& xml);
void KeepBlanksBetweenSpans(TSvgTree& tree);
