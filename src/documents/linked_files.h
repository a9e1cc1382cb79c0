// TNqFileParser: finds the files that a document links to, so that they can be copied with it.
#pragma once

#include <QSet>
#include <QStringList>
#include <functional>

bool IsIndexableFileExtension(const QString& extension);  // HTML, RTF, DOC and XML

enum class TCopyCipher : quint8
{
    None,
    Encipher,
    Decipher
};

class TNqFileParser
{
public:
    QStringList Links;    // with their full paths, each once
    QStringList Missing;  // those that CopyLinkedFiles hasn't found

    // With a password, the document and what it links to are enciphered. The pages and style sheets that it
    // links to are read too. One that can't be read has no links.
    void Parse(const QString& fileName, const QString& password = {});

    // Copies those that lie below the source folder to the same place below the target folder. Where both
    // folders end alike, as ".../manual/de" does, links may lead up as far as that.
    using TCopy = std::function<void(const QString& source, const QString& target)>;
    void CopyLinkedFiles(const QString& sourceFolder, const QString& targetFolder, const TCopy& copy);

private:
    void ReadMarkup(const QString& text, const QString& folder);
    void ReadFields(const QByteArray& bytes, const QString& folder);
    void AddLink(const QString& address, const QString& folder, bool mustExist);

    QStringList m_unread;
    QSet<QString> m_seen;  // addresses: the pages of a manual may all link to each other
};

// Replaces the target. An NqException when that fails, or when the source is damaged.
void CopyWithCipher(const QString& source, const QString& target, TCopyCipher cipher,
                    const QString& password);
