// Texts in fonts that have signs in the place of letters: they get the signs themselves.
#pragma once

#include <QByteArray>

class TSvgTree;

bool MayHaveSignFonts(const QByteArray& xml);
void WriteSigns(TSvgTree& tree);
