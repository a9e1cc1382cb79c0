// TDocumentFolder: what a document may read and link to, which is the files below one folder.
#pragma once

#include <QUrl>
#include <optional>

class TDocumentFolder
{
public:
    TDocumentFolder(const QString& fileName, const QString& folder, const QString& password);

    const QString& FileName() const { return m_fileName; }  // of the document
    const QString& Password() const { return m_password; }

    QString TargetOf(const QUrl& link) const;  // empty unless it is a place below the folder
    QString FileOf(const QUrl& link) const;    // also empty unless a file is there
    std::optional<QByteArray> ReadLinkedFile(const QUrl& link) const;  // for a browser

private:
    QString m_fileName;
    QString m_folder;
    QString m_password;
};
