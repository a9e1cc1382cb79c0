// Copying the files of an installation.
#pragma once

#include "foundation/system/errors.h"

#include <QDateTime>
#include <QFile>
#include <functional>

// A file that is to be copied can't be read.
class EUnreadableFile : public NqException
{
public:
    EUnreadableFile(const QString& path, const QString& reason);

    QString path;
};

// Called while a file is copied; false stops the copy.
using TCopyProgress = std::function<bool(qint64 done, qint64 size)>;

class EDiskFull : public NqException
{
public:
    using NqException::NqException;
};

class EAccessDenied : public NqException
{
public:
    using NqException::NqException;
};

[[noreturn]] void ThrowNotWritten(const QString& path, int error);  // a value of errno

// All files of a folder are first written under this one name, so the next installation overwrites what a
// killed one has left.
inline const QString newFileName = "~Orvane.neu";

// Makes missing folders, as mkpath does. In the installation of a user, what root adds belongs to that user.
bool MakeInstalledFolder(const QString& path);

// Where a new file comes: a path as the disk spells it (ToDiskPath), because each file is looked up once.
struct TInstallTarget
{
    TInstallTarget(const QString& path, const std::function<void()>& beforeChange = {})
        : path(path),
          beforeChange(beforeChange)
    {}

    QString path;
    std::function<void()> beforeChange;  // called before an older file with another content goes
    // Called for a document that has come only in part. True: it replaces no whole one.
    std::function<bool()> onCutOff = {};
};

// TInstalledFile: a new file, written beside the one of its name, which it replaces in Commit. Without Commit
// the old one stays. Missing folders are made; a write-protected file is not replaced. Twenty thousand files
// have to be quick, so the disk isn't waited for after each: whoever needs that calls SyncToDisk.
class TInstalledFile
{
public:
    explicit TInstalledFile(const TInstallTarget& target);  // NqException, as for all that follows
    ~TInstalledFile();
    TInstalledFile(const TInstalledFile&) = delete;

    void Write(QByteArrayView bytes);
    // False when the progress stopped it.
    bool WriteAllOf(QFile& source, const TCopyProgress& progress);
    void SetDate(const QDateTime& date) { m_date = date; }
    void SetExecutable(bool isExecutable) { m_isExecutable = isExecutable; }
    void Commit();

private:
    void Open();
    bool IsChange() const;
    bool KeepsWholeDocument() const;
    [[noreturn]] void Fail(int error);

    QString m_fileName;
    std::function<void()> m_beforeChange;
    std::function<bool()> m_onCutOff;
    QFile m_file;
    QDateTime m_date;
    bool m_isExecutable = false;
};

// Keeps the file's time and its right to be executed, which programs always get. A file that is copied onto
// itself stays as it is. False when the progress stopped it: the target is as it was.
bool CopyInstalledFile(const QString& source, const TInstallTarget& target,
                       const TCopyProgress& progress = {});
bool BeginsLikeProgram(QByteArrayView content);  // on some media, every file may be executed
void SyncToDisk(const QString& fileName);        // waits until the disk has the file and its name
