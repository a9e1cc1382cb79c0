#include "drivers/folder_use.h"

#include <QFile>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// The lock is on the folder: closing a second handle of the file itself would end SQLite's locks.
TFolderUse::TFolderUse(const QString& folder, TKind kind)
    : m_handle(open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    int result = 0;
    do
        result = flock(m_handle, kind == Shared ? LOCK_SH : LOCK_EX | LOCK_NB);
    while (result != 0 && errno == EINTR);
    m_isRefused = result != 0 && errno == EWOULDBLOCK;
}

TFolderUse::~TFolderUse()
{
    if (m_handle >= 0)
        close(m_handle);
}
