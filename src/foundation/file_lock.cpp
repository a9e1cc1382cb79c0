#include "foundation/file_lock.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QThread>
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

}  // namespace

TFileLock::TFileLock(const QString& fileName, std::chrono::milliseconds patience)
    : m_lockFile(QFile::encodeName(fileName + ".lock"))
{
    QDir().mkpath(QFileInfo(fileName).path());  // as the writer would
    for (const QDeadlineTimer deadline(patience);; QThread::msleep(5)) {
        const int handle = open(m_lockFile.constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
        if (handle < 0)
            return;
        if (flock(handle, LOCK_EX | LOCK_NB) == 0 && IsStillThere(handle, m_lockFile)) {
            m_handle = handle;
            return;
        }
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
