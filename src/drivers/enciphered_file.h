// TEncipheredFile: a database file under a password. SQLite reaches it through a file system of our own (a
// VFS), which enciphers its pages, their copies in the journal, and temporary files. docs/formats.md
// tells the format.
#pragma once

#include <QString>
#include <memory>

// A file without a password is an ordinary one.
class TEncipheredFile
{
public:
    // None when the password is not that of the file. A file that is missing or empty is made with this one.
    // Ask before SQLite reads the file: it would throw away a journal that it can't read.
    static std::unique_ptr<TEncipheredFile> Unlock(const QString& path, const QString& password);
    ~TEncipheredFile();
    TEncipheredFile(const TEncipheredFile&) = delete;

    // The name under which SQLite opens or attaches the file while this object lives. It holds no secret.
    QString Address() const;
    // The name of an ordinary file that this one will be attached to: SQLite then enciphers temporary files.
    QString AddressOfHost(const QString& path) const;

private:
    TEncipheredFile(const QString& path, const QByteArray& key);

    QString m_path;
    qint64 m_keyNumber = 0;  // 0: it has no password
};
