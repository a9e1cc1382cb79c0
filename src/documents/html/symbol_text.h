// Text in fonts that show signs in the place of letters: an "m" in Symbol is a "μ". Few computers have them.
#pragma once

class QTextDocument;

void ReplaceSymbolFonts(QTextDocument& document);  // by the signs themselves
