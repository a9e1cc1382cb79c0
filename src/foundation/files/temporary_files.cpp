/*
 * Gives the program places for short-lived files and finds out whether a place can be written to.
 * Temporary names without a given folder lie in one folder per process, which a static object
 * makes at the first request and guards with a lock. At a later start, a folder whose lock can be
 * had at once counts as left behind and is deleted. The tests for writing really create something
 * and take it away again, except the one for write protection, which only asks for rights.
 */
#include "foundation/files/temporary_files.h"

#include "foundation/files/checked_files.h"
#include "foundation/files/file_lock.h"
#include "foundation/files/paths.h"
#include "foundation/system/errors.h"
#include "foundation/text/hex_text.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"

#include <QFileInfo>
#include <QRandomGenerator>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUuid>
#include <cerrno>
#include <fcntl.h>
#include <optional>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

QString UserCachePath()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/orvane";
}

QString UserCacheDir()
{
    const QString folder = UserCachePath();
    QDir().mkpath(folder);
    // Set on each call, so a folder that was already there with wider rights is closed to others
    // too.
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return folder;
}

// A temporary folder is locked from before it is made until it is gone. One without a lock belongs to a dead
// process.
class TProcessDir
{
public:
    TProcessDir()
    {
        // The second place is made only when the first fails. The reason is read from errno before
        // the message is put together, because later calls may change it.
        if (!MakeIn(QDir::tempPath()) && !MakeIn(UserCacheDir())) {
            const QString reason = qt_error_string(errno);
            throw NqException(TranslateText("!!Es gibt keinen Platz für temporäre Dateien") + ": " + reason);
        }
    }
    // The body runs before the members are destroyed, so the lock is let go only after the folder
    // is gone.
    ~TProcessDir() { QDir(m_path).removeRecursively(); }

    const QString& Path() const { return m_path; }
    // Must stay in step with the names from MakeIn, or leftover folders are not found.
    static QString Mask() { return "orvane-" + QString(32, u'?'); }

private:
    bool MakeIn(const QString& folder)
    {
        m_path = folder + "/orvane-" + NewGuidHex();
        m_lock.emplace(m_path, 1s);
        // Unlike mkpath, mkdir fails when the name exists, so the folder is surely new, and it has
        // its narrow rights from the start.
        return mkdir(QFile::encodeName(m_path).constData(), S_IRWXU) == 0;
    }

    QString m_path;
    std::optional<TFileLock> m_lock;
};

bool CanOpenForWriting(const QString& path)
{
    QFile file(path);
    // NewOnly never touches an existing file. If the file is there, the second open tries it
    // without cutting it to zero length, as WriteOnly alone would.
    if (file.open(QFile::WriteOnly | QFile::NewOnly))
        return file.remove();
    return file.open(QFile::ReadWrite | QFile::ExistingOnly);
}

}  // namespace

QString GetWritableTempDir()
{
    static const TProcessDir folder;
    return folder.Path();
}

void RemoveLeftoverTempDirs()
{
    // Uses the path and not UserCacheDir, so that merely looking does not create the folder.
    for (const QString& place : {QDir::tempPath(), UserCachePath()}) {
        for (const QFileInfo& folder :
             QDir(place).entryInfoList({TProcessDir::Mask()}, QDir::Dirs | QDir::NoSymLinks)) {
            // With no time to wait, a folder that a living process has locked is passed over at
            // once.
            if (folder.ownerId() == geteuid() && TFileLock(folder.filePath(), 0ms).IsLocked())
                QDir(folder.filePath()).removeRecursively();
        }
    }
}

QString GetTempDirectory()
{
    // A variable that is not set gives an empty folder, which the test refuses, so the next one
    // gets its turn.
    for (const char* variable : {"TMP", "TEMP"}) {
        const QString folder = ExcludeTrailingSlash(TrimWide(qEnvironmentVariable(variable)));
        if (CanWriteInDirectory(folder))
            return folder;
    }
    return UserCacheDir();
}

QString MakeRandomFileName(const QString& folder, const QString& extension)
{
    QString path;
    // Four numbers from 0 to 998, padded to three digits: 7, 42, 998 and 0 give "007042998000".
    // The name is not reserved, so another process could still take it before the caller creates
    // the file.
    do {
        path = ToDiskPath(folder) + u'/';
        for (int i = 0; i < 4; ++i)
            path += PadLeft(QString::number(QRandomGenerator::global()->bounded(999)), 3, u'0');
        path += u'.' + extension;
    } while (QFileInfo::exists(path));
    return path;
}

QString MakeTempFileName(const QString& extension)
{
    return MakeRandomFileName(GetWritableTempDir(), extension);
}

QString MakeTempFileNameInSubdir(const QString& extension, const QString& subfolder)
{
    const QString folder = ExcludeTrailingSlash(GetWritableTempDir() + u'/' + ToNativePath(subfolder));
    QDir().mkpath(folder);
    return MakeRandomFileName(folder, extension);
}

QString MakeGuidTempFileName(const QString& extension)
{
    const QString name = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
    return GetWritableTempDir() + u'/' + name + u'.' + extension;
}

TTempFileStream::TTempFileStream(const QString& fileName, bool shareRead)
    : QFile(ToNativePath(fileName)),
      m_shareRead(shareRead)
{
    // NewOnly makes an existing file an error instead of overwriting it.
    if (!open(ReadWrite | NewOnly, ReadOwner | WriteOwner))
        throw NqException(WideFormat("Datei %s kann nicht erstellt werden", {fileName}));
    // The open file lives on without a name, and even a crash leaves nothing.
    if (!shareRead)
        QFile::remove(QFile::fileName());
}

TTempFileStream::~TTempFileStream()
{
    // Without shareRead the name went in the constructor, and by now it may belong to another
    // file.
    if (m_shareRead)
        remove();
}

bool CanWriteInDirectory(const QString& folder)
{
    const QString path = ToDiskPath(ExcludeTrailingSlash(folder));
    if (path.isEmpty() || !QDir().mkpath(path))
        return false;
    // A file without a name leaves nothing when the program is killed. Not every file system knows them.
    const int file = open(QFile::encodeName(path).constData(), O_TMPFILE | O_WRONLY | O_CLOEXEC, S_IRUSR);
    if (file >= 0)
        return close(file) == 0;
    // The subfolder gets a unique name and is deleted with this object, together with what is in
    // it.
    const QTemporaryDir subfolder(path + "/XXXXXX");
    return subfolder.isValid() && CanOpenForWriting(subfolder.filePath("test"));
}

bool CanCreateFile(const QString& fileName)
{
    const QString path = ToDiskPath(fileName);
    if (!path.contains(u'/'))
        return false;
    try {
        const TTargetFile neverCommitted(path);  // writers need room beside the file
        return CanOpenForWriting(path);
    } catch (const NqException&) {
        return false;
    }
}

QString NearestExistingFolder(const QString& path)
{
    QString folder = ToDiskPath(path);
    // Ends at the root at the latest, since that exists. With only "/home/a" there, "/home/a/b/c"
    // gives "/home/a". A relative path comes back without a search.
    while (IsAbsolutePath(folder) && !QFileInfo::exists(folder))
        folder = QFileInfo(folder).path();
    return folder;
}

// Asks for the rights only: others who write this file at the same moment would see a test file, or take it
// away. Files are replaced as a whole, so the folder's rights count too.
bool IsFileWriteProtected(const QString& fileName)
{
    const auto isProtected = [](const QFileInfo& place) {
        return access(QFile::encodeName(place.filePath()).constData(), W_OK) != 0;
    };
    // A folder counts as protected, because no file can be written under its name. For a missing
    // file only the nearest existing folder decides.
    const QFileInfo file(ToDiskPath(fileName));
    return file.isDir() || (file.exists() && isProtected(file)) ||
           isProtected(QFileInfo(NearestExistingFolder(file.absolutePath())));
}
