/*
 * Holds a lock on a folder while the object lives: shared for programs that use its files,
 * exclusive for one that needs it alone. The constructor takes it or leaves m_isRefused set, and
 * OtherUsers finds the holders of the same folder in the system's list.
 */
#include "drivers/folder_use.h"

#include "foundation/system/user_name.h"
#include "foundation/system/user_prompts.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QThread>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

using namespace std::chrono_literals;

// The lock is on the folder: closing a second handle of the file itself would end SQLite's locks.
TFolderUse::TFolderUse(const QString& folder, TKind kind)
    : m_handle(open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    const QDeadlineTimer patience(500ms);
    std::unique_ptr<TProgressPrompt> progress;
    m_isRefused = !TryToLock(kind);
    while (m_isRefused && kind == Shared && !(progress && progress->IsCancelled())) {
        // A wait of less than half a second shows no window.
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
    // Only a lock held by somebody else counts as refused. Any other error, such as a folder that
    // couldn't be opened, passes as success.
    return result == 0 || errno != EWOULDBLOCK;
}

// The system lists all locks: "1: FLOCK  ADVISORY  READ 4711 08:02:131 0 EOF", with the process and the
// place.
std::set<QString> TFolderUse::OtherUsers() const
{
    struct stat folder = {};
    QFile locks("/proc/locks");
    if (fstat(m_handle, &folder) != 0 || !locks.open(QFile::ReadOnly))
        return {};
    // Device numbers are hexadecimal, the inode decimal: device 8:2 with inode 131 gives
    // "08:02:131".
    const QString place = QString::asprintf("%02x:%02x:%lu", major(folder.st_dev), minor(folder.st_dev),
                                            static_cast<unsigned long>(folder.st_ino));
    std::set<QString> users;
    for (const QString& line : QString::fromLatin1(locks.readAll()).split(u'\n')) {
        const QStringList lock = line.simplified().split(u' ');
        // value() gives an empty text for missing words, so the empty last line is skipped and
        // lock[4] exists below.
        if (lock.value(1) != "FLOCK" || lock.value(5) != place)
            continue;
        const QFileInfo process("/proc/" + lock[4]);
        if (process.exists() && process.ownerId() != GetIdOfUser())
            users.insert(process.owner());
    }
    // An owner without a name comes as an empty text.
    users.erase(QString());
    return users;
}

TFolderUse::~TFolderUse()
{
    if (m_handle >= 0)
        close(m_handle);
}
