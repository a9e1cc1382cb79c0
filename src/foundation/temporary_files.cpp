/*
 * Provides places and names for temporary files and tests whether paths can be written. One folder
 * per process is made at first use and serves the name functions; it goes away with its static
 * object at a normal exit. Those functions only return a path and leave creating the file to the
 * caller, while TTempFileStream creates and removes its file itself. CanWriteInDirectory and
 * CanCreateFile really write, whereas IsFileWriteProtected only asks.
 */
#include "foundation/temporary_files.h"

#include "foundation/errors.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "foundation/translation.h"

#include <QFileInfo>
#include <QRandomGenerator>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUuid>
#include <unistd.h>

namespace {

// The permissions are set on each call, so a folder that existed before is closed to other users
// too.
QString UserCacheDir()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/orvane";
    QDir().mkpath(folder);
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return folder;
}

QTemporaryDir MakeProcessDir()
{
    QTemporaryDir folder(QDir::tempPath() + "/orvane-XXXXXX");
    if (!folder.isValid())
        folder = QTemporaryDir(UserCacheDir() + "/XXXXXX");
    if (!folder.isValid())
        throw NqException(TranslateText("!!Es gibt keinen Platz für temporäre Dateien") + ": " +
                          folder.errorString());
    return folder;
}

// NewOnly succeeds only for a missing file, which is removed again. An existing file is opened
// without truncation, so its content stays.
bool CanOpenForWriting(const QString& path)
{
    QFile file(path);
    if (file.open(QFile::WriteOnly | QFile::NewOnly))
        return file.remove();
    return file.open(QFile::ReadWrite | QFile::ExistingOnly);
}

}  // namespace

QString GetWritableTempDir()
{
    // If making the folder throws, the static stays uninitialised and the next call tries again.
    static const QTemporaryDir folder = MakeProcessDir();
    return folder.path();
}

QString GetTempDirectory()
{
    for (const char* variable : {"TMP", "TEMP"}) {
        const QString folder = ExcludeTrailingSlash(TrimWide(qEnvironmentVariable(variable)));
        if (CanWriteInDirectory(folder))
            return folder;
    }
    return UserCacheDir();
}

// Four groups of three digits form the name: 7, 45, 998 and 120 give "007045998120". A name that
// exists already is drawn anew, but nothing reserves the one returned.
QString MakeRandomFileName(const QString& folder, const QString& extension)
{
    QString path;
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
    if (!open(ReadWrite | NewOnly, ReadOwner | WriteOwner))
        throw NqException(WideFormat("Datei %s kann nicht erstellt werden", {fileName}));
    // The open file lives on without a name, and even a crash leaves nothing.
    if (!shareRead)
        QFile::remove(QFile::fileName());
}

// Without sharing, the name went away in the constructor, and by now it may belong to another
// file.
TTempFileStream::~TTempFileStream()
{
    if (m_shareRead)
        remove();
}

// Missing folders are created and stay, even when the test then fails. The test subfolder removes
// itself.
bool CanWriteInDirectory(const QString& folder)
{
    const QString path = ToDiskPath(ExcludeTrailingSlash(folder));
    if (path.isEmpty() || !QDir().mkpath(path))
        return false;
    const QTemporaryDir subfolder(path + "/XXXXXX");
    return subfolder.isValid() && CanOpenForWriting(subfolder.filePath("test"));
}

bool CanCreateFile(const QString& fileName)
{
    const QString path = ToDiskPath(fileName);
    const QString folder = ExtractPathUpToDelimiter(path, "/");
    return !folder.isEmpty() && QDir().mkpath(folder) && CanOpenForWriting(path);
}

// Only asks: a test file would be seen, or taken away, by others who write this file at the same moment.
// Files are replaced as a whole, so the folder counts too.
bool IsFileWriteProtected(const QString& fileName)
{
    const auto isProtected = [](const QFileInfo& place) {
        return access(QFile::encodeName(place.filePath()).constData(), W_OK) != 0;
    };
    QFileInfo place(QDir(), ToDiskPath(fileName));
    if (place.isDir() || (place.exists() && isProtected(place)))
        return true;
    // Starts at the parent and climbs to the nearest place that exists: for "/a/b/c.txt" with only
    // "/a" present, the answer depends on "/a".
    do
        place.setFile(place.path());
    while (!place.exists());
    return isProtected(place);
}
