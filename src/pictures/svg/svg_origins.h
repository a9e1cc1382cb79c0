// The places around which an SVG drawing turns and scales its elements: "transform-origin", "transform-box".
#pragma once

#include <QByteArray>

class TSvgTree;

bool NamesOrigins(const QByteArray& xml);
// librsvg, and whoever else reads the tree, then needs to know only the transforms.
void WriteOriginsIntoTransforms(TSvgTree& tree);
