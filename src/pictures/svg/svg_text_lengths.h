// Texts of an SVG drawing that are as long as its program has measured them, whatever the font: "textLength".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayNameTextLengths(const QByteArray& xml);
// librsvg, and whoever measures the texts, then needs to know only "letter-spacing".
void FitTextsToLengths(TSvgTree& tree);
