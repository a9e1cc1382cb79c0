// The fonts that an SVG drawing brings along, in its "@font-face" rules. librsvg passes over these, and asks
// fontconfig for every font.
#pragma once

#include <string_view>

// Only for the first drawing of a process, as Pango keeps the fonts that it finds then.
void UseEmbeddedFonts(std::string_view xml);
