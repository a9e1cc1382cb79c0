/*
 * Turns the links of a document into files and lets through only those below its folder. TargetOf
 * resolves a link to a path, FileOf looks for that place in one folder after the other, and
 * ReadLinkedFile reads what was found and converts it for the browser. Linked makes the target a
 * document in its turn, with the same folders, password and language.
 */
#include "documents/document_folder.h"

#include "documents/document_files.h"
#include "documents/page_address.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "foundation/text/encodings.h"
#include "pictures/picture_codecs.h"

#include <QBuffer>
#include <QDir>

// Chromium knows no TIFF, and not the language of a page.
static QByteArray ForBrowser(const QString& fileName, const QByteArray& file, const QString& language)
{
    if (IsPageFile(fileName) && !IsEncodingNamed(file))
        return WideToUtf8(UnmarkedTextToWide(file, language));
    // The bytes decide here, not the extension, so a TIFF under another name is converted too.
    if (FindPictureFormat(file) != TPictureFormat::Tiff)
        return file;
    QBuffer png;
    ReadPicture(file).image.save(&png, "PNG");
    return png.data();
}

TDocumentFolder::TDocumentFolder(const QString& fileName, const QStringList& folders, const QString& password,
                                 const QString& language)
    : m_fileName(ToDiskPath(fileName)),
      m_folder(QFileInfo(m_fileName).path()),
      m_password(password),
      m_language(language)
{
    for (const QString& folder : folders)
        if (!folder.isEmpty())
            m_folders += ToDiskPath(folder);
    const auto own = std::ranges::find_if(
        m_folders, [this](const QString& folder) { return IsInside(folder, m_fileName); });
    // A document outside all the folders drops them, so its links are looked up beside and below
    // it only.
    if (own == m_folders.end())
        m_folders = {m_folder};
    else
        m_folder = *own;
}

TDocumentFolder TDocumentFolder::Linked(const QUrl& link) const
{
    // Hands on m_folders, not the folder of the linked file. If D:/a is the folder, a link to
    // sub/y.htm gives a document whose folder is still D:/a, and its own link to ../z.htm works.
    TDocumentFolder document(FileOf(link), m_folders, m_password, m_language);
    document.m_query = link.query(QUrl::FullyEncoded);
    return document;
}

QString TDocumentFolder::TargetOf(const QUrl& link) const
{
    // Escapes are put right before the path is decoded, and backslashes become slashes so that
    // resolved() sees the parts of the path.
    const QUrl plain(WithUtf8Escapes(link.toString(QUrl::FullyEncoded)).replace("%5C", "/"));
    const QUrl target = QUrl::fromLocalFile(m_fileName).resolved(plain);
    const QString file = target.isLocalFile() ? ToDiskPath(target.toLocalFile()) : QString();
    // Tested on the resolved path, since only that shows where a link with .. ends.
    return !file.isEmpty() && IsInside(m_folder, file) ? file : QString();
}

QString TDocumentFolder::FileOf(const QUrl& link) const
{
    const QString target = TargetOf(link);
    if (target.isEmpty())
        return {};
    // With m_folder D:/cat, the target D:/cat/img/a.png gives img/a.png, which is then tried below
    // each folder. The order of m_folders decides, even if the document itself lies in a later
    // one.
    const QString place = QDir(m_folder).relativeFilePath(target);
    for (const QString& folder : m_folders)
        if (const QString file = ToDiskPath(folder + u'/' + place);
            SafeFileExists(file) && IsInside(folder, file))
            return file;
    return {};
}

std::optional<QByteArray> TDocumentFolder::ReadLinkedFile(const QUrl& link) const
{
    try {
        const QString file = FileOf(link);
        if (file.isEmpty())
            return std::nullopt;
        return ForBrowser(file, ReadDocumentBytes(file, m_password), m_language);
    } catch (const NqException& error) {
        // A file that can't be read is logged and then looks to the caller like one that isn't
        // there. An empty file is different: it gives an empty array, not nullopt.
        LogFailure(error);
        return std::nullopt;
    }
}
