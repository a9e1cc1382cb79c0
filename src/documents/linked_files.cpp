/*
 * Finds the files that a document refers to, directly or through its pages and style sheets, and
 * hands them over for copying. Parse works off the queue m_unread: ReadMarkup or ReadFields picks
 * out addresses, and AddLink makes paths of them, collects these in Links and queues the pages and
 * sheets among them. CopyLinkedFiles uses Links and so comes after Parse. CopyWithCipher stands
 * apart and copies one file, enciphered, deciphered or as it is.
 */
#include "documents/linked_files.h"

#include "documents/document_files.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/system/crypt.h"
#include "foundation/system/errors.h"
#include "foundation/text/encodings.h"
#include "foundation/text/text.h"

#include <QRegularExpression>
#include <QStringDecoder>
#include <QUrl>

namespace {

QString TextOf(const QByteArray& bytes)
{
    // The first bytes may tell the encoding, as a byte order mark does. Otherwise the text is
    // tried as UTF-8, and bytes that are invalid there, such as a lone 0xe9, mean Windows-1252.
    if (const auto encoding = QStringConverter::encodingForData(bytes))
        return QStringDecoder(*encoding)(bytes);
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(bytes);
    return utf8.hasError() ? Cp1252ToWide(bytes) : text;
}

// "C:" is a drive, and "http:" is elsewhere.
bool LeadsElsewhere(const QString& address)
{
    static const QRegularExpression scheme("^(?!file:)[a-z][a-z0-9+.-]+:",
                                           QRegularExpression::CaseInsensitiveOption);
    return address.isEmpty() || address.startsWith(u'#') || address.startsWith("//") ||
           address.contains(scheme);
}

QString PathOf(const QString& written, const QString& folder)
{
    const QString address = WithUtf8Escapes(written);
    // QUrl undoes the percent signs of a "file:" address itself. Other addresses are decoded
    // below, so that "my%20page.htm" becomes "my page.htm".
    if (address.startsWith("file:", Qt::CaseInsensitive))
        return QDir::cleanPath(QUrl(address).toLocalFile());
    const QString path = QUrl::fromPercentEncoding(address.toUtf8());
    return QDir::cleanPath(IsAbsolutePath(path) ? ToNativePath(path) : folder + u'/' + ToNativePath(path));
}

// Whether a file of this exact name or of one that has "#" or "?" in it is meant, the disk tells.
QString WithoutAnchor(const QString& address, const QString& folder)
{
    // The whole address is tried first, so an existing "C#.htm" keeps its name, while "a.htm#top"
    // becomes "a.htm". An address that is only a query becomes empty, and AddLink drops it.
    if (SafeFileExists(PathOf(address, folder)))
        return address;
    static const QRegularExpression anchor("[#?].*$");
    return QString(address).remove(anchor);
}

}  // namespace

bool IsIndexableFileExtension(const QString& extension)
{
    return IsExtensionInList(extension, {u"HTML", u"HTM", u"RTF", u"DOC", u"XML"});
}

void CopyWithCipher(const QString& source, const QString& target, TCopyCipher cipher, const QString& password)
{
    // Without a password the file is copied as it is, whatever cipher was asked for.
    if (cipher == TCopyCipher::None || password.isEmpty()) {
        CopyFileIfChanged(source, target);
        return;
    }
    TSourceFile input(source);
    TTargetFile output(target);
    if (cipher == TCopyCipher::Encipher)
        EncryptStreamWithPassword(input, output, password);
    else if (!DecryptStreamWithPassword(input, output, password))
        throw NqException(DocumentDamagedText(source));
    // Reached only when all went well: a wrong password throws before it.
    output.Commit();
}

void TNqFileParser::Parse(const QString& fileName, const QString& password)
{
    // Only the queue starts anew. Links and m_seen stay, so the links of several documents add up
    // in one parser.
    m_unread = {QDir::cleanPath(ToDiskPath(fileName))};
    while (!m_unread.isEmpty()) {
        const QString path = m_unread.takeFirst();
        const QString folder = QFileInfo(path).path();
        try {
            const QByteArray bytes = ReadDocumentBytes(path, password);
            // Only the document itself can be of these kinds, as AddLink queues nothing but CSS
            // and HTML.
            if (IsExtensionInList(QFileInfo(path).suffix(), {u"RTF", u"DOC"}))
                ReadFields(bytes, folder);
            else
                ReadMarkup(TextOf(bytes), folder);
        } catch (const NqException&) {  // then it has no links
            continue;
        }
    }
}

void TNqFileParser::ReadMarkup(const QString& text, const QString& folder)
{
    static const QRegularExpression attribute(
        R"re(([\w:-]+)\s*=\s*(?:"([^"<]*)"|'([^'<]*)'|([^\s"'<>]+)))re");
    static const QRegularExpression styleUrl(
        R"re(url\(\s*["']?([^"')]+)["']?\s*\)|@import\s+["']([^"']+)["'])re",
        QRegularExpression::CaseInsensitiveOption);
    static const QStringList addresses = {"src", "background", "data", "poster", "href", "xlink:href"};
    for (const QRegularExpressionMatch& match : attribute.globalMatch(text)) {
        const QString name = match.captured(1).toLower();
        // At most one of the three groups holds text, depending on the quotes, so their sum is the
        // value.
        QString value = match.captured(2) + match.captured(3) + match.captured(4);
        // An attribute that isn't known to hold an address is tried if there is a dot in its
        // value, but then the file must exist. So "1.0" as a version doesn't end up among the
        // missing files.
        value.replace("&amp;", "&");
        // Documents in XML name their pictures in attributes of their own.
        if (name == "srcset")  // "small.png 300w, large.png 900w"
            for (const QString& picture : value.split(u','))
                AddLink(picture.simplified().section(u' ', 0, 0), folder, false);
        else if (const bool isAddress = addresses.contains(name); isAddress || value.contains(u'.'))
            AddLink(value, folder, !isAddress);
    }
    // Style sheets, and styles within a page, name files without an attribute of their own, so the
    // whole text is searched once more.
    for (const QRegularExpressionMatch& match : styleUrl.globalMatch(text))
        AddLink((match.captured(1) + match.captured(2)).trimmed(), folder, false);
}

// A DOC holds its fields as bytes or as UTF-16, which without its zeros are the same bytes. An RTF escapes
// letters and backslashes, and the fields in it backslashes once more.
void TNqFileParser::ReadFields(const QByteArray& bytes, const QString& folder)
{
    static const QRegularExpression field(
        R"re((?:HYPERLINK|INCLUDEPICTURE)\s+(?:"([^"]+)"|([^\s"\\{}][^\s"{}]*)))re");
    static const QRegularExpression escape(R"re(\\'([0-9a-fA-F]{2}))re");
    static const QRegularExpression backslashes(R"re(\\+)re");
    const QString text = Cp1252ToWide(QByteArray(bytes).replace('\0', ""));
    for (const QRegularExpressionMatch& match : field.globalMatch(text)) {
        QString address = match.captured(1) + match.captured(2);
        // Each escape becomes one letter, "\'e4" an "ä". This has to be done before the
        // backslashes are turned into slashes, as the escapes begin with one.
        for (QRegularExpressionMatch letter = escape.match(address); letter.hasMatch();
             letter = escape.match(address))
            address.replace(letter.capturedStart(), letter.capturedLength(),
                            Cp1252ToWide(QByteArray::fromHex(letter.captured(1).toLatin1())));
        // A run of backslashes, however often it was doubled, becomes a single slash.
        AddLink(address.replace(backslashes, "/"), folder, false);
    }
}

void TNqFileParser::AddLink(const QString& address, const QString& folder, bool mustExist)
{
    // The same address means another file in another folder, so both are remembered together.
    const QString place = folder + u'/' + address;
    if (m_seen.contains(place))
        return;
    // A mere guess isn't remembered. If the same address comes later from a real link, it must
    // still count, even when the file is missing.
    if (!mustExist)
        m_seen += place;
    const QString file = LeadsElsewhere(address) ? QString() : WithoutAnchor(address, folder);
    if (file.isEmpty())
        return;
    const QString path = ToDiskPath(PathOf(file, folder));
    if (Links.contains(path) || QFileInfo(path).isDir() || (mustExist && !SafeFileExists(path)))
        return;
    // A path enters Links once and so is queued at most once from here. This ends the search when
    // pages link to each other in a circle.
    Links += path;
    const QString extension = QFileInfo(path).suffix();
    if (IsExtensionInList(extension, {u"CSS", u"HTM", u"HTML"}))
        m_unread += path;
}

void TNqFileParser::CopyLinkedFiles(const QString& sourceFolder, const QString& targetFolder,
                                    const TCopy& copy)
{
    QString source = QDir::cleanPath(ToDiskPath(sourceFolder));
    QString target = QDir::cleanPath(ToDiskPath(targetFolder));
    // Equal folders at the end are cut off, so that files beside the document's folder are reached
    // too. "D:/a/doc" and "E:/b/doc" become "D:/a" and "E:/b", and "D:/a/img/x.png" then goes to
    // "E:/b/img/x.png". The count of slashes stops this before a drive is left alone.
    while (source != target && source.count(u'/') > 1 && target.count(u'/') > 1 &&
           source.section(u'/', -1) == target.section(u'/', -1)) {
        source = source.section(u'/', 0, -2);
        target = target.section(u'/', 0, -2);
    }
    for (const QString& link : Links) {
        const QString place = target + link.mid(source.size());
        // Missing files are noted wherever they should lie. Existing ones are copied only from
        // inside the source to inside the target. The slash behind the source keeps "D:/ab" from
        // passing as a part of "D:/a".
        if (!SafeFileExists(link))
            Missing += link;
        else if (link.startsWith(source + u'/') && IsInside(source, link) && IsInside(target, place))
            copy(link, place);
    }
}
