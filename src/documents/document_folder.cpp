#include "documents/document_folder.h"

#include "documents/document_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/system/failure_log.h"
#include "pictures/picture_codecs.h"

#include <QBuffer>

// Chromium knows no TIFF.
static QByteArray ForBrowser(const QByteArray& file)
{
    if (FindPictureFormat(file) != TPictureFormat::Tiff)
        return file;
    QBuffer png;
    ReadPicture(file).image.save(&png, "PNG");
    return png.data();
}

TDocumentFolder::TDocumentFolder(const QString& fileName, const QString& folder, const QString& password)
    : m_fileName(ToDiskPath(fileName)),
      m_folder(folder),
      m_password(password)
{}

QString TDocumentFolder::TargetOf(const QUrl& link) const
{
    const QUrl plain(link.toString(QUrl::FullyEncoded).replace("%5C", "/"));
    const QUrl target = QUrl::fromLocalFile(m_fileName).resolved(plain);
    const QString file = target.isLocalFile() ? ToDiskPath(target.toLocalFile()) : QString();
    return !file.isEmpty() && IsInside(m_folder, file) ? file : QString();
}

QString TDocumentFolder::FileOf(const QUrl& link) const
{
    const QString file = TargetOf(link);
    return SafeFileExists(file) ? file : QString();
}

std::optional<QByteArray> TDocumentFolder::ReadLinkedFile(const QUrl& link) const
{
    try {
        const QString file = FileOf(link);
        return file.isEmpty() ? std::nullopt : std::optional(ForBrowser(ReadDocumentBytes(file, m_password)));
    } catch (const NqException& error) {
        LogFailure(error);
        return std::nullopt;
    }
}
