#include "drivers/folder_use.h"

#include "foundation/system/user_prompts.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

using namespace std::chrono_literals;

// The lock is on the folder: closing a second handle of the file itself would end SQLite's locks.
TFolderUse::TFolderUse(const QString& folder, TKind kind)
    : m_handle(open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    const QDeadlineTimer patience(3s);
    std::unique_ptr<TProgressPrompt> progress;
    m_isRefused = !TryToLock(kind);
    while (m_isRefused && kind == Shared && !(progress && progress->IsCancelled())) {
        if (!progress && patience.hasExpired()) {
            progress = TUserPrompts::Current().StartProgress("!!Der Katalog wird gerade installiert", true);
            progress->SetMessage("!!Er öffnet sich, sobald das fertig ist.");
        }
        QThread::msleep(50);
        m_isRefused = !TryToLock(kind);
    }
}

bool TFolderUse::TryToLock(TKind kind) const
{
    int result = 0;
    do
        result = flock(m_handle, (kind == Shared ? LOCK_SH : LOCK_EX) | LOCK_NB);
    while (result != 0 && errno == EINTR);
    return result == 0 || errno != EWOULDBLOCK;
}

TFolderUse::~TFolderUse()
{
    if (m_handle >= 0)
        close(m_handle);
}
