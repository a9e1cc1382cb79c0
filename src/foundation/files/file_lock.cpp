#include "foundation/files/file_lock.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QThread>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The one before us removes the lock file when it is done, and somebody else may have made a new one.
bool IsStillThere(int handle, const QByteArray& lockFile)
{
    struct stat opened = {};
    struct stat present = {};
    return fstat(handle, &opened) == 0 && stat(lockFile.constData(), &present) == 0 &&
           opened.st_ino == present.st_ino && opened.st_dev == present.st_dev;
}

// The lock file may be another user's, and may outlive that user's process: everybody must be able to open
// it. -1 with EEXIST when it is worth another try.
int OpenLockFile(const QByteArray& lockFile)
{
    int handle = open(lockFile.constData(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (handle >= 0)
        fchmod(handle, 0666);  // whatever this user's files usually allow
    if (handle >= 0 || errno != EEXIST)
        return handle;
    for (const int access : {O_RDWR, O_RDONLY})  // only network file systems insist on the first
        if (handle < 0)
            handle = open(lockFile.constData(), access | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    errno = EEXIST;
    return handle;
}

}  // namespace

TFileLock::TFileLock(const QString& fileName, std::chrono::milliseconds patience)
    : m_lockFile(QFile::encodeName(fileName + ".lock"))
{
    QDir().mkpath(QFileInfo(fileName).path());  // as the writer would
    for (const QDeadlineTimer deadline(patience);; QThread::msleep(5)) {
        const int handle = OpenLockFile(m_lockFile);
        if (handle < 0 && errno != EEXIST)
            return;
        if (handle >= 0 && flock(handle, LOCK_EX | LOCK_NB) == 0 && IsStillThere(handle, m_lockFile)) {
            m_handle = handle;
            return;
        }
        if (handle >= 0)
            close(handle);
        if (deadline.hasExpired())
            return;
    }
}

TFileLock::~TFileLock()
{
    if (!IsLocked())
        return;
    unlink(m_lockFile.constData());
    close(m_handle);
}
