// TDocumentImport: copies the documents of an unpacked update, with all files that belong to them. An
// NqException tells that one can't be copied, or that its name isn't allowed.
#pragma once

#include <QStringList>
#include <functional>

class TNewDocuments;

class TDocumentImport
{
public:
    using TTell = std::function<void(const QString& message)>;
    // With a password, the update's files are enciphered.
    TDocumentImport(TNewDocuments& documents, const QString& updateFolder, const QString& password,
                    const TTell& tell);

    void CopyNamed(const QString& name);  // by a row of DOKU
    // Call this last: who corrects one page or picture of a manual sends only that.
    void CopyOthers() const;
    const QStringList& Missing() const { return m_missing; }  // what was told of documents that aren't there

private:
    void Copy(const QString& name, const QString& source, const QString& target) const;
    void CopySideFile(const QString& name, const QString& source, const QString& target) const;
    bool BelongsToDocument(const QString& file) const;

    TNewDocuments& m_documents;
    const QString m_updateFolder;
    const QString m_password;
    const TTell m_tell;
    QStringList m_missing;
    QStringList m_folders;  // those below the update's that have documents
};
