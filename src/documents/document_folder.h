// TDocumentFolder: what a document may read and link to, which is the files below its folder. A catalogue and
// its update have one each, with the same places: what the first of them lacks is looked for in the next.
#pragma once

#include <QUrl>
#include <optional>

class TDocumentFolder
{
public:
    // A document that lies in none of the folders has that where it lies.
    // The language tells how texts that don't say it are encoded.
    TDocumentFolder(const QString& fileName, const QStringList& folders, const QString& password,
                    const QString& language = {});

    // The file that the link leads to, as a document of its own
    TDocumentFolder Linked(const QUrl& link) const;
    bool operator==(const TDocumentFolder&) const = default;

    const QString& FileName() const { return m_fileName; }  // of the document
    const QString& Query() const { return m_query; }  // of the link or form that led to it, for its scripts
    const QString& Password() const { return m_password; }
    const QString& Language() const { return m_language; }

    QString TargetOf(const QUrl& link) const;  // empty unless it is a place below the folder
    QString FileOf(const QUrl& link) const;    // also empty unless a file is there, or in another folder
    std::optional<QByteArray> ReadLinkedFile(const QUrl& link) const;  // for a browser

private:
    QString m_fileName;
    QString m_query;
    QString m_folder;  // its own
    QStringList m_folders;
    QString m_password;
    QString m_language;
};
