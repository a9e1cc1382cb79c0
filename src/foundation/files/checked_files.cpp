#include "foundation/files/checked_files.h"

#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <array>
#include <cerrno>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace {

constexpr qint64 blockSize = 64 * 1024;

NqException ErrorOf(const QString& text, const QFileDevice& file)
{
    return NqException(WideFormat(TranslateText(text), {file.fileName()}) + ": " + file.errorString());
}

}  // namespace

void KeepOwners(int newFile, const QString& oldFile)
{
    const QByteArray path = QFile::encodeName(oldFile);
    struct stat old = {};
    if (stat(path.constData(), &old) != 0)
        return;
    if (fchown(newFile, old.st_uid, old.st_gid) != 0)
        std::ignore = fchown(newFile, uid_t(-1), old.st_gid);
    constexpr const char* accessList = "system.posix_acl_access";
    std::array<char, 4096> entries = {};
    const ssize_t size = getxattr(path.constData(), accessList, entries.data(), entries.size());
    if (size > 0)
        fsetxattr(newFile, accessList, entries.data(), size_t(size), 0);
}

// What its group and others may do there. None where everybody keeps his own files, as in the folder for
// temporary ones.
static mode_t SharedRightsIn(const QString& folder)
{
    struct stat status = {};
    if (stat(QFile::encodeName(folder).constData(), &status) != 0 || status.st_mode & S_ISVTX)
        return 0;
    if (status.st_mode & S_IWOTH)
        return status.st_mode & (S_IRWXG | S_IRWXO);
    constexpr mode_t ofGroup = S_ISGID | S_IWGRP;  // what is made there belongs to the same group
    return (status.st_mode & ofGroup) == ofGroup ? status.st_mode & S_IRWXG : 0;
}

void ShareNew(const QString& path)
{
    const QByteArray name = QFile::encodeName(path);
    const mode_t rights = SharedRightsIn(QFileInfo(path).path());
    struct stat status = {};
    if (rights == 0 || stat(name.constData(), &status) != 0)
        return;
    constexpr mode_t execute = S_IXGRP | S_IXOTH;  // of folders: to open them
    const mode_t added = S_ISDIR(status.st_mode) ? rights : rights & ~execute;
    chmod(name.constData(), (status.st_mode & ALLPERMS) | added);
}

TSourceFile::TSourceFile(const QString& fileName) : QFile(ToDiskPath(fileName))
{
    if (!open(ReadOnly | Unbuffered))
        throw ErrorOf("!!Datei %s kann nicht gelesen werden", *this);
}

bool TSourceFile::ReadBlock(QByteArray& block)
{
    block.resize(blockSize);
    const qint64 size = read(block.data(), blockSize);
    if (size < 0)
        throw ErrorOf("!!Datei %s kann nicht gelesen werden", *this);
    block.resize(size);
    return size > 0;
}

QByteArray TSourceFile::readAll()
{
    QByteArray bytes;
    bytes.reserve(size());
    for (QByteArray block; ReadBlock(block);)
        bytes += block;
    return bytes;
}

TTargetFile::TTargetFile(const QString& fileName) : QSaveFile(ToDiskPath(fileName))
{
    QDir().mkpath(QFileInfo(QSaveFile::fileName()).path());
    if (!open(WriteOnly))
        Fail();
    KeepOwners(handle(), QSaveFile::fileName());  // Qt hands on the rights alone
}

void TTargetFile::Write(QByteArrayView bytes)
{
    if (write(bytes.data(), bytes.size()) != bytes.size())
        Fail();
}

// A disk that becomes full takes a part, and that is no error yet. Qt's PDF writer then leaves out the rest.
qint64 TTargetFile::writeData(const char* data, qint64 length)
{
    qint64 done = 0;
    while (done < length) {
        const qint64 written = QSaveFile::writeData(data + done, length - done);
        if (written <= 0) {
            flush();                    // a write that stopped half-way tells its reason at the next attempt
            m_failure = errorString();  // Qt forgets it
            return -1;
        }
        done += written;
    }
    return done;
}

// Qt's commit overlooks a disk that takes only a part of the last block, or that says so only when it is
// synchronised.
void TTargetFile::Commit()
{
    if (!flush())
        Fail();
    if (fsync(handle()) != 0) {
        setErrorString(qt_error_string(errno));
        Fail();
    }
    const bool isNew = !QFileInfo::exists(QSaveFile::fileName());
    if (!commit())
        Fail();
    if (isNew)
        ShareNew(QSaveFile::fileName());
}

void TTargetFile::Fail()
{
    if (isOpen())
        flush();  // a write that stopped half-way tells its reason at the next attempt
    if (!m_failure.isEmpty())
        setErrorString(m_failure);
    const NqException error = ErrorOf("!!Datei %s kann nicht geschrieben werden", *this);
    cancelWriting();
    throw error;
}
