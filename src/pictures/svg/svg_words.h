// Texts whose letters have places of their own, as in pages converted from PDF. librsvg knows only the first
// number of "x", "y", "dx" and "dy", and no "rotate". So a span begins wherever a letter does not just follow
// the one before, and words that stand apart become texts of their own, for each may be a callout. So do the
// lines of a text: below the number of a callout may stand "(2x)" or "LH".
#pragma once

#include <QString>

class TSvgTree;

inline const QString wholeLabel = "data-whole-label";  // attribute of the first line: what all of them read

bool MayPlaceLetters(const QByteArray& xml);
void SeparateWords(TSvgTree& tree);

// Texts that run along a path, which librsvg doesn't paint. Only for painting: a callout there may have
// letters that are turned apart, and stays one text.
bool MayHaveTextPaths(const QByteArray& xml);
void SeparateWordsOnPaths(TSvgTree& tree);
