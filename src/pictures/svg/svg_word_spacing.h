// Wider or narrower blanks in the texts of an SVG drawing: "word-spacing".
#pragma once

#include <QByteArray>

class TSvgTree;

bool MaySpaceWords(const QByteArray& xml);
void WriteWordSpacing(TSvgTree& tree);  // as steps from letter to letter, since librsvg doesn't know it
