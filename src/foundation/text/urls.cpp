/*
 * Escapes and decodes URLs byte by byte and brings them to a common form to compare them. The
 * comparison of files goes through the same escaping as the public methods, while that of
 * documents cuts the anchor and evens out the slashes.
 */
#include "foundation/text/urls.h"

#include "foundation/text/encodings.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"

namespace {

// "file:///C:/x" and "C:/x" are one file, and so are "file:///home/x" and "/home/x".
QString FileOfUrl(const QString& url)
{
    // Existing escapes stay, so "a%20b" and "a b" both give "A%20B". Upper case also makes "%c3"
    // and "%C3" equal.
    const QString file = UrlEncodeKeepPercent(WideToUtf8(url)).toUpper();
    if (file.startsWith("FILE:///"))
        return file.mid(8);
    return file.startsWith(u'/') ? file.mid(1) : file;
}

// Without "#" the index is -1, for which left() gives the whole text.
QString TargetOfUrl(const QString& url) { return BackslashesToSlashes(url.left(url.indexOf(u'#'))); }

}  // namespace

bool IsHttpUrl(const QString& text)
{
    return text.startsWith("http:", Qt::CaseInsensitive) || text.startsWith("https:", Qt::CaseInsensitive);
}

QString UrlEncode(QByteArrayView bytes)
{
    // Qt would leave "-" and "~" as they are, so they are named as characters to escape.
    return QString::fromLatin1(bytes.toByteArray().toPercentEncoding("/:\\", "-~"));
}

QString UrlEncodeChar(char byte) { return UrlEncode({&byte, 1}); }

QString UrlEncodeKeepPercent(QByteArrayView bytes) { return ReplaceAll(UrlEncode(bytes), "%25", "%"); }

QString UrlEncodeCharKeepPercent(char byte) { return UrlEncodeKeepPercent({&byte, 1}); }

std::optional<QString> UrlDecode(const QString& text, bool isUtf8)
{
    QByteArray decoded;  // in UTF-8
    qsizetype position = 0;
    for (;;) {
        const qsizetype escape = text.indexOf(u'%', position);
        decoded += WideToUtf8(QStringView(text).mid(position, escape < 0 ? -1 : escape - position));
        // In "ab%4" the escape at 2 lacks its second digit, so the result is "ab".
        if (escape < 0 || escape + 2 >= text.size())
            return Utf8ToWide(decoded);
        const std::optional<char> byte = HexPairToByte(text[escape + 1], text[escape + 2]);
        if (!byte)
            return std::nullopt;
        // A UTF-8 character may need several escapes, such as "%C3%BC" for "ü", so its bytes are
        // only collected here and decoded together at the end. A Windows-1252 byte is a whole
        // character and is converted at once.
        decoded += isUtf8 ? QByteArray(1, *byte) : WideToUtf8(Cp1252ToWide({&*byte, 1}));
        position = escape + 3;
    }
}

bool SameFileUrl(const QString& first, const QString& second)
{
    return FileOfUrl(first) == FileOfUrl(second);
}

bool SameDocumentTarget(const QString& first, const QString& second)
{
    const QString firstTarget = TargetOfUrl(first);
    const QString secondTarget = TargetOfUrl(second);
    return firstTarget.contains(secondTarget) || secondTarget.contains(firstTarget);
}
