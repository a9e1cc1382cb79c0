// Fonts that have signs in the place of letters. Few computers have them, and in other fonts the signs stand
// at places of their own.
#pragma once

#include <QString>

bool IsSignFont(const QString& families);  // as a style sheet lists them: the first counts
// The same text for other fonts. Letters that stand for no sign that we know stay.
QString WithSignsOfFont(QString text, const QString& families);
