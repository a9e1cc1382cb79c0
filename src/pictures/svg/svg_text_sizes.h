// Texts of an SVG drawing whose letters are very low or high in its units, such as inches or hundredths of a
// millimetre.
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveUnusualTextSizes(const QByteArray& xml);
// Gives them a size that librsvg can paint, and a transform that brings them back to their own.
void WriteUsualTextSizes(TSvgTree& tree);
