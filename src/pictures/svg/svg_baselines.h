// Texts of an SVG drawing that hang from their position or are centred on it: "dominant-baseline" and
// "alignment-baseline".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayMoveBaselines(const QByteArray& xml);
// librsvg, and whoever measures the texts, then needs to know only "baseline-shift".
void WriteBaselineShifts(TSvgTree& tree);
