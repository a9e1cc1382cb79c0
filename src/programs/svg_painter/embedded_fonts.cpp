#include "programs/svg_painter/embedded_fonts.h"

#include <algorithm>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <glib.h>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

namespace {

// What follows the name, up to one of the ends.
std::string ValueOf(std::string_view rule, std::string_view name, std::string_view ends)
{
    const size_t found = rule.find(name);
    if (found == rule.npos)
        return {};
    rule.remove_prefix(found + name.size());
    rule.remove_prefix(std::min(rule.find_first_not_of(": \t\r\n'\""), rule.size()));
    return std::string(rule.substr(0, rule.find_first_of(ends)));
}

// Gives the name of a file that lasts as long as this process, or nothing. Pango reads no compressed fonts,
// but FreeType unpacks what it opens.
std::string SaveFont(FT_Library library, std::string base64)
{
    gsize size = 0;
    const guchar* bytes = g_base64_decode_inplace(base64.data(), &size);
    FT_Face face = nullptr;
    if (FT_New_Memory_Face(library, bytes, FT_Long(size), 0, &face) != 0)
        return {};
    const int file = memfd_create("font", MFD_CLOEXEC);
    const auto fontSize = ssize_t(face->stream->size);
    const bool isSaved = write(file, face->stream->base, fontSize) == fontSize;
    FT_Done_Face(face);
    return isSaved ? "/proc/self/fd/" + std::to_string(file) : std::string();
}

// The drawing names the font as it likes, and does not mean an installed one of that name.
void AddFont(FcConfig* config, const std::string& file, const std::string& family)
{
    char* rules = g_markup_printf_escaped(
        R"(<fontconfig>
             <selectfont><rejectfont><pattern>
               <patelt name="family"><string>%s</string></patelt>
             </pattern></rejectfont></selectfont>
             <match target="scan">
               <test name="file"><string>%s</string></test>
               <edit name="family" mode="assign"><string>%s</string></edit>
             </match>
           </fontconfig>)",
        family.c_str(), file.c_str(), family.c_str());
    FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(rules), false);
    g_free(rules);
    FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(file.c_str()));
}

}  // namespace

void UseEmbeddedFonts(std::string_view xml)
{
    constexpr std::string_view start = "@font-face";
    size_t begin = xml.find(start);
    FT_Library library = nullptr;
    if (begin == xml.npos || FT_Init_FreeType(&library) != 0)
        return;
    FcConfig* config = FcInitLoadConfig();
    for (; begin != xml.npos; begin = xml.find(start, begin + 1)) {
        const std::string_view rule = xml.substr(begin, xml.find('}', begin) - begin);
        const std::string family = ValueOf(rule, "font-family", ";'\"");
        const std::string file = SaveFont(library, ValueOf(rule, "base64,", ")'\""));
        if (!family.empty() && !file.empty())
            AddFont(config, file, family);
    }
    FT_Done_FreeType(library);
    FcConfigBuildFonts(config);
    FcConfigSetCurrent(config);
}
