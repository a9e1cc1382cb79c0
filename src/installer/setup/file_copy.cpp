/*
 * Writes each new file under a temporary name in its target folder and renames it over the old one
 * at the end, so a failed or stopped copy leaves the old file in place. CopyInstalledFile opens
 * the source, fills a TInstalledFile through WriteAllOf, hands it the date and the right to be
 * executed, and calls Commit, which applies both and therefore has to come last. Write errors pass
 * through ThrowNotWritten, which picks the exception type from errno.
 */
#include "installer/setup/file_copy.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/cut_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr size_t blockSize = 4 * 1024 * 1024;

std::optional<struct stat> StatusOf(const QString& path)
{
    struct stat status = {};
    return stat(QFile::encodeName(path).constData(), &status) == 0 ? std::optional(status) : std::nullopt;
}

struct stat StatusOf(const QFile& file)
{
    struct stat status = {};
    fstat(file.handle(), &status);
    return status;
}

// Only root has to do this, and a folder that belongs to root passes nothing on. lchown changes a
// link itself, not the file that it leads to.
void GiveToOwnerOfFolder(const QString& path)
{
    if (geteuid() != 0)
        return;
    if (const auto folder = StatusOf(QFileInfo(path).path()); folder && folder->st_uid != 0)
        std::ignore = lchown(QFile::encodeName(path).constData(), folder->st_uid, folder->st_gid);
}

}  // namespace

EUnreadableFile::EUnreadableFile(const QString& path, const QString& reason)
    : NqException(WideFormat(TranslateText("!!Datei %s kann nicht gelesen werden"), {path}) + ": " + reason),
      path(path)
{}

void ThrowNotWritten(const QString& path, int error)
{
    const QString text = WideFormat(TranslateText("!!Datei %s kann nicht geschrieben werden"), {path}) +
                         ": " + qt_error_string(error);
    // The last one is a limit of the disk or of the user.
    if (error == ENOSPC || error == EDQUOT || error == EFBIG)
        throw EDiskFull(text);
    if (error == EACCES || error == EPERM || error == EROFS)
        throw EAccessDenied(text);
    throw NqException(text);
}

// Works from the top down, since each new folder takes its owner from the one above: for /a/b/c
// with only /a present, b gets the owner of a, then c that of b. A file in the way makes mkdir
// fail.
bool MakeInstalledFolder(const QString& path)
{
    if (QFileInfo(path).isDir())
        return true;
    const QString parent = QFileInfo(path).path();
    if (!MakeInstalledFolder(parent))
        return false;
    if (!QDir().mkdir(path))
        return false;
    ShareNew(path);
    GiveToOwnerOfFolder(path);
    return true;
}

TInstalledFile::TInstalledFile(const TInstallTarget& target)
    : m_fileName(target.path),
      m_beforeChange(target.beforeChange),
      m_onCutOff(target.onCutOff)
{
    // Root could replace it, but a write-protected file is meant to stay.
    const auto old = StatusOf(m_fileName);
    if (old && !(old->st_mode & S_IWUSR))
        Fail(EACCES);
    // The same folder keeps the later rename on one disk: /opt/cat/a.pdf is first written as
    // /opt/cat/~Orvane.neu. As the name is shared, only one TInstalledFile per folder may be open
    // at a time.
    m_file.setFileName(m_fileName.left(m_fileName.lastIndexOf(u'/') + 1) + newFileName);
    Open();
}

TInstalledFile::~TInstalledFile()
{
    if (m_file.isOpen())
        m_file.remove();
}

// Tries without making the folder first: most files come into one that exists already.
void TInstalledFile::Open()
{
    const QString folder = QFileInfo(m_fileName).path();
    const auto open = [&] { return m_file.open(QFile::WriteOnly | QFile::NewOnly | QFile::Unbuffered); };
    // NewOnly refuses a name that exists, so a failure may mean a missing folder or a leftover
    // file; both are dealt with before the second try. If the folder can't be made, that try fails
    // too and supplies the errno.
    if (!open()) {
        MakeInstalledFolder(folder);
        QFile::remove(m_file.fileName());  // perhaps a link
        if (!open())
            Fail(errno);
    }
    ShareNew(m_file.fileName());
    GiveToOwnerOfFolder(m_file.fileName());
}

void TInstalledFile::Write(QByteArrayView bytes)
{
    while (!bytes.isEmpty()) {
        const qint64 written = m_file.write(bytes.data(), bytes.size());
        if (written <= 0)
            Fail(errno);
        bytes = bytes.sliced(written);
    }
}

bool TInstalledFile::WriteAllOf(QFile& source, const TCopyProgress& progress)
{
    const qint64 size = source.size();
    qint64 done = 0;
    // The system copies without a way through our memory, where both file systems can do that.
    for (ssize_t copied = 1; copied > 0 && done < size; done += copied) {
        // Null offsets make this use and advance the positions of both handles, so if it gives up
        // halfway, the loop below carries on exactly at done.
        copied = copy_file_range(source.handle(), nullptr, m_file.handle(), nullptr, blockSize, 0);
        if (copied < 0)
            break;
        if (progress && !progress(done + copied, size))
            return false;
    }
    QByteArray block(blockSize, Qt::Uninitialized);
    while (done < size) {
        const ssize_t count = read(source.handle(), block.data(), blockSize);
        if (count < 0)
            throw EUnreadableFile(source.fileName(), qt_error_string(errno));
        if (count == 0)
            break;
        for (ssize_t written = 0; written < count;) {
            const ssize_t part = write(m_file.handle(), block.constData() + written, size_t(count - written));
            if (part < 0 && errno != EINTR)
                Fail(errno);
            written += std::max<ssize_t>(part, 0);
        }
        done += count;
        if (progress && !progress(done, size))
            return false;
    }
    if (done < size)  // it has become shorter
        throw EUnreadableFile(source.fileName(), qt_error_string(EIO));
    return true;
}

// Most files of the next edition are those of the last one, with their dates. They needn't be read again.
bool TInstalledFile::IsChange() const
{
    // Equal size and date settle it without reading. If no date was set, the bytes are compared;
    // they can be read by name already because m_file is unbuffered.
    const QFileInfo old(m_fileName);
    const bool looksTheSame = old.size() == m_file.size() && old.lastModified() == m_date;
    return old.exists() && !looksTheSame && !HaveSameBytes(m_fileName, m_file.fileName());
}

// The new file has just been written, so its end is still in memory.
bool TInstalledFile::KeepsWholeDocument() const
{
    // m_onCutOff is called only when the new document is cut off, and its true isn't enough: after
    // the call the old file must exist and be whole itself.
    return m_onCutOff && IsCutOffDocument(m_file.fileName(), m_fileName) && m_onCutOff() &&
           QFileInfo::exists(m_fileName) && !IsCutOffDocument(m_fileName, m_fileName);
}

void TInstalledFile::Commit()
{
    if (KeepsWholeDocument()) {
        m_file.remove();
        return;
    }
    if (m_beforeChange && IsChange())
        m_beforeChange();
    if (m_isExecutable) {
        const mode_t mode = StatusOf(m_file).st_mode;
        // Whoever may read may then also execute: 0644 gives 0444 >> 2 = 0111 and so 0755, while
        // 0640 becomes 0750.
        fchmod(m_file.handle(), mode | (mode & (S_IRUSR | S_IRGRP | S_IROTH)) >> 2);
    }
    if (m_date.isValid())
        m_file.setFileTime(m_date, QFile::FileModificationTime);
    // The file stays open until the rename has succeeded, because Fail and the destructor remove
    // only an open one. After close, the destructor leaves the installed file alone.
    if (const int error = RenameOver(m_file.fileName(), m_fileName))
        Fail(error);
    m_file.close();
}

void TInstalledFile::Fail(int error)
{
    // Removed here because the destructor doesn't run when the constructor throws.
    if (m_file.isOpen())
        m_file.remove();
    ThrowNotWritten(m_fileName, error);
}

bool CopyInstalledFile(const QString& source, const TInstallTarget& target, const TCopyProgress& progress)
{
    QFile from(ToDiskPath(source));
    if (!from.open(QFile::ReadOnly | QFile::Unbuffered))
        throw EUnreadableFile(from.fileName(), from.errorString());
    const struct stat status = StatusOf(from);
    const auto old = StatusOf(target.path);
    // Device and inode are compared instead of paths, so a target that is a link to the source
    // counts as the same file too.
    if (old && old->st_dev == status.st_dev && old->st_ino == status.st_ino)
        return true;
    TInstalledFile to(target);
    if (!to.WriteAllOf(from, progress))
        return false;
    to.SetDate(from.fileTime(QFile::FileModificationTime));
    // A medium that came by way of a memory stick has lost the rights.
    const bool isExecutable = status.st_mode & (S_IXUSR | S_IXGRP | S_IXOTH);
    to.SetExecutable(isExecutable || (from.seek(0) && BeginsLikeProgram(from.read(4))));
    to.Commit();
    return true;
}

bool BeginsLikeProgram(QByteArrayView content)
{
    // The literal is in two parts because E is a hexadecimal digit, which \x7F would otherwise
    // take in.
    return content.startsWith("\x7F"
                              "ELF") ||
           content.startsWith("#!");
}

void SyncToDisk(const QString& fileName)
{
    // The folder comes after the file, since it holds the name. A path that can't be opened is
    // skipped without an error.
    for (const QString& path : {fileName, QFileInfo(fileName).path()}) {
        const int handle = open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC);
        if (handle >= 0) {
            fsync(handle);
            close(handle);
        }
    }
}
