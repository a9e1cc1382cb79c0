// Reading and writing whole files. What fails is an NqException that names the file and the reason.
#pragma once

#include <QDateTime>
#include <QFile>
#include <QSaveFile>

// Gives an open file to those who have the one that it will replace: a colleague who saves a shared file
// would lock the others out. Only root may keep the owner; the group is kept by each of its members, and the
// list of further users and groups by the owner.
void KeepOwners(int newFile, const QString& oldFile);

// For a file or folder that has just been made. Where a group or everybody shares the folder around it, they
// may do as much with it as with that folder, whatever the umask is.
void ShareNew(const QString& path);

// TSourceFile: a file that is open for reading.
class TSourceFile : public QFile
{
public:
    explicit TSourceFile(const QString& fileName);

    bool ReadBlock(QByteArray& block);  // false at the end of the file
    QByteArray readAll();               // Qt's takes what comes before a read error for the whole
    QDateTime FileDate() const { return fileTime(FileModificationTime); }
};

// TTargetFile: a new file, written beside the one of its name, which it replaces in Commit. Without Commit
// the old one stays. Missing folders are made.
class TTargetFile : public QSaveFile
{
public:
    explicit TTargetFile(const QString& fileName);

    void Write(QByteArrayView bytes);
    // False when the file system refuses it.
    bool SetFileDate(const QDateTime& date) { return flush() && setFileTime(date, FileModificationTime); }
    void Commit();

protected:
    qint64 writeData(const char* data, qint64 length) override;

private:
    [[noreturn]] void Fail();

    QString m_failure;
};
