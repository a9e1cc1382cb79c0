// Rules of an SVG drawing that count only for some devices: "@media screen { … }".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveMediaRules(const QByteArray& xml);
// librsvg, and whoever measures the texts, then finds those for screens among the others.
void WriteMediaRules(TSvgTree& tree);
