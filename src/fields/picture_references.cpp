/*
 * Writes and reads the texts that stand for a picture: comma-separated tokens, HTML elements,
 * hexadecimal print marks and the file names of an export. Each form replaces the characters that
 * would break it, and where a reader exists it must undo just what the writer did. AsText pairs
 * with SplitImageSource, and both HTML functions share one escape table.
 */
#include "fields/picture_references.h"

#include "foundation/containers/string_lists.h"
#include "foundation/files/file_tools.h"
#include "foundation/text/encodings.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"

namespace {

const std::pair<QString, QString> escapes[] = {{"\"", "%22"}, {"<", "%3C"}, {">", "%3E"}};

}  // namespace

// In a token like "1,5" these would begin another part, or another picture.
QString TImageSource::AsText() const
{
    // Only the value is escaped, so the table and the field must not contain a comma.
    return table + u',' + field + u',' + QString(value).replace(u',', "%2C").replace(u';', "%3B");
}

std::optional<TImageSource> SplitImageSource(const QString& source)
{
    const QStringList parts = SplitString(source, ",");
    if (parts.size() != 2 && parts.size() != 3)
        return std::nullopt;
    // With two parts the value is empty. "T,F,1%2C5" gives the value "1,5".
    return TImageSource{parts[0], parts[1], parts.value(2).replace("%2C", ",").replace("%3B", ";")};
}

QString MakeImageElement(const QString& source)
{
    QString escaped = source;
    for (const auto& [character, escape] : escapes)
        escaped.replace(character, escape);
    return "<img src=\"" + escaped + "\" transparent=\"solid\" border=\"0\">";
}

QString UnescapeImageSource(const QString& source)
{
    QString plain = source;
    for (const auto& [character, escape] : escapes)
        plain.replace(escape, character);
    return plain;
}

// A source that Windows-1252 cannot hold would name another picture; it goes as UTF-8, with its mark.
QString MakePrintImageRef(const QString& source)
{
    const QByteArray bytes =
        IsCp1252Text(source) ? WideToCp1252(source) : QByteArray("\xEF\xBB\xBF") + WideToUtf8(source);
    return u'#' + StrToHex(bytes) + u'#';
}

QString HexToWide(const QString& digits)
{
    QByteArray bytes = HexToStr(digits);
    // The mark alone decides the encoding; digits without it are read as Windows-1252.
    return StripUtf8Bom(bytes) ? Utf8ToWide(bytes) : Cp1252ToWide(bytes);
}

QString TExportFiles::Add(const QString& name, const QString& source)
{
    // Separators go first, then double dots: "../x" becomes ".._2Fx" and then "_2E._2Fx", which
    // can't lead out of the folder.
    const QString fileName =
        QString(name).replace(u'\\', "_5C").replace(u'/', "_2F").replace(u':', "_3A").replace("..", "_2E.");
    needed += {fileName, source};
    QString path = BackslashesToSlashes(folder);  // the separator that every browser knows
    if (!path.isEmpty() && !path.endsWith(u'/'))
        path += u'/';
    return MakeImageElement(path + fileName);
}
