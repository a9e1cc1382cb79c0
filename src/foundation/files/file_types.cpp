/*
 * Tells the kind of a file from its extension alone; the contents are not looked at. The
 * predicates end in IsExtensionInList, directly or through one another, and only there is the
 * given extension brought into the form of the tables. A new kind therefore needs just a table, in
 * upper case and without dots.
 */
#include "foundation/files/file_types.h"

#include "foundation/files/paths.h"
#include "foundation/text/text.h"

#include <algorithm>

bool IsExtensionInList(const QString& extension, std::initializer_list<QStringView> table)
{
    // Only one leading dot goes: ".jpg" becomes "JPG" and is found, while "..jpg" becomes ".JPG"
    // and matches no entry.
    const QString name = WideUpperCase(extension.startsWith(u'.') ? extension.mid(1) : extension);
    return std::find(table.begin(), table.end(), name) != table.end();
}

bool IsMovieExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"AIF",  u"AIFC", u"AIFF", u"ASF",  u"ASX", u"AU",  u"AVI",  u"IVF",
                                         u"M1V",  u"MOV",  u"MP2",  u"MP2V", u"MPA", u"MPE", u"MPEG", u"MPG",
                                         u"MPV2", u"SND",  u"QT",   u"WM",   u"WMV", u"WVX"});
}

bool IsAudioExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"M3U", u"MID", u"MIDI", u"MP3", u"RMI", u"WAV", u"WAX", u"WMA"});
}

bool IsMediaExtension(const QString& extension)
{
    // The two lists have no entry in common, so the order of the tests does not matter.
    return IsAudioExtension(extension) || IsMovieExtension(extension);
}

bool IsExecutableExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"BAT", u"EXE", u"COM"});
}

bool IsImageExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"JPG", u"PNG", u"BMP", u"WMF", u"TIF", u"TIFF"});
}

bool IsSvgExtension(const QString& extension) { return IsExtensionInList(extension, {u"SVG", u"SVGZ"}); }

bool IsXvlExtension(const QString& extension) { return IsExtensionInList(extension, {u"XV3", u"XV2"}); }

bool IsJtExtension(const QString& extension) { return IsExtensionInList(extension, {u"JT"}); }

bool IsGearExtension(const QString& extension)
{
    return IsSvgExtension(extension) || IsXvlExtension(extension) || IsJtExtension(extension);
}

bool IsExcelExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"XLS", u"XLSX", u"XLSM", u"XLSB"});
}

bool CanShowDocumentEmbedded(const QString& fileName)
{
    // Takes a file name, not an extension. A name without a dot gives an empty text, which is not
    // in the table, so the answer is false.
    return IsExtensionInList(ExtractExtNoDot(fileName),
                             {u"PDF", u"SVG", u"SVGZ", u"JPG", u"JPEG", u"PNG", u"BMP", u"GIF", u"TIF",
                              u"TIFF", u"TXT", u"HTM", u"HTML"});
}
