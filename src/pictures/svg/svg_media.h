// What an SVG drawing says for some devices only: "@media screen { … }", and for light and for dark windows:
// "light-dark(white, black)".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveMediaRules(const QByteArray& xml);
// librsvg, and whoever measures the texts, then finds what is for light screens among the rest.
void WriteMediaRules(TSvgTree& tree);
