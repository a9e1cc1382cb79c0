/*
 * Gives the installer mostly independent helpers for folders, split files, projects and language
 * names. The state they touch beyond the disk is the umask, which belongs to the whole process and
 * which TSharedFiles holds changed until it is destroyed. Listing and deleting go down into
 * subfolders but not through symbolic links, so they don't wander out of the tree. JoinVolumes
 * checks the row of parts before it writes, and deletes them only after the target is committed.
 */
#include "installer/setup/setup_tools.h"

#include "configuration/config.h"
#include "configuration/database_description.h"
#include "database/transfer/table_files.h"
#include "foundation/files/checked_files.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/files/special_folders.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/system/message_pump.h"
#include "foundation/text/language_libraries.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_parameters.h"
#include "sql/driver_registry.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>
#include <algorithm>
#include <sys/stat.h>

namespace {

void AddFolders(const QString& folder, bool inTree, QStringList& found)
{
    const QStringList names = ListFolder(folder, {}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks);
    // All folders of one level come first, then what is below each: A, B, A/X, B/Y.
    for (const QString& name : names)
        found += folder + u'/' + name;
    for (const QString& name : inTree ? names : QStringList())
        AddFolders(folder + u'/' + name, true, found);
}

QString VolumeNumber(int number) { return PadLeft(QString::number(number), 3, u'0'); }

// The volumes F.001, F.002 and so on. An NqException when one is missing in between.
QStringList ListVolumes(const QString& firstVolume)
{
    const QFileInfo first(ToDiskPath(firstVolume));
    const QString start = first.path() + u'/' + first.completeBaseName() + u'.';
    QStringList volumes;
    int count = 0;
    for (const QString& name : ListFolder(first.path(), first.completeBaseName() + ".*")) {
        bool isNumber = false;
        ExtractExtNoDot(name).toInt(&isNumber);
        // Only extensions that are numbers count, so F.txt is passed over. With F.001 and F.003
        // the count is 2, and the loop below throws because F.002 is missing.
        count += isNumber;
    }
    for (int number = 1; number <= count; ++number) {
        const QString volume = ToDiskPath(start + VolumeNumber(number));
        if (!SafeFileExists(volume))
            throw NqException(WideFormat(TranslateText("!!Datei %s nicht gefunden !"), {volume}));
        volumes += volume;
    }
    return volumes;
}

}  // namespace

bool IsForAllUsers(const TInstCfgList& parameters)
{
    // The wish alone isn't enough: the common menu must be writable too.
    return parameters.IsOn(params::AllUsers) &&
           CanWriteInDirectory(GetSpecialFolderPath(TSpecialFolder::CommonPrograms));
}

bool IsOnServer(const QString& projectFile, TArvConfig& project)
{
    if (!SafeFileExists(projectFile) || !project.OpenProjectFile(projectFile))
        return false;
    const TDriverType* type = FindDriver(project.GetDatabaseType());
    // A database type without a known driver counts as not on a server.
    return type && !type->isLocal;
}

bool IsOnServer(const QString& projectFile)
{
    TArvConfig project;
    return IsOnServer(projectFile, project);
}

// umask sets the new mask and returns the old one, which is kept for the destructor. For an
// installation for all users, 022 stays: others may read but not write.
TSharedFiles::TSharedFiles(const TInstCfgList& parameters) : m_mask(umask(S_IWGRP | S_IWOTH))
{
    if (!IsForAllUsers(parameters)) {
        const bool isInHome = IsInside(QDir::homePath(), parameters.InstallFolder());
        // In the user's home his own mask is put back. Elsewhere only its write bits remain: 077
        // becomes 022, so that others can read, and 002 stays 002, so that his group may still
        // write.
        umask(isInHome ? m_mask : m_mask & (S_IWGRP | S_IWOTH));
    }
}

// Restores the mask found at construction, so nested objects must end in reverse order.
TSharedFiles::~TSharedFiles() { umask(m_mask); }

QString ShortenPath(const QString& path)
{
    // The longest result has 48 characters: 20 from each end and 8 between them.
    return path.size() <= 50 ? path : TrimWide(path.left(20)) + " ...... " + TrimWide(path.right(20));
}

QString NthField(const QString& text, int number, QChar separator)
{
    // A number below 1 counts as 1. For "a;b", 2 gives "b" and 3 gives an empty text.
    return text.split(separator).value(std::max(number, 1) - 1);
}

TDeletion DeleteMatchingFiles(const QString& folder, const QString& mask)
{
    const QString path = ToDiskPath(ExcludeTrailingSlash(folder));
    if (!QFileInfo(path).isDir())
        return TDeletion::NoFolder;
    const QStringList files = ListFolder(path, mask, QDir::Files | QDir::Hidden | QDir::System);
    const QStringList folders = ListFolder(path, mask, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks);
    // The subfolders are emptied of matching files but stay themselves. Done means that a name
    // matched, not that each removal succeeded.
    for (const QString& name : files) {
        QFile::remove(path + u'/' + name);
        // Handlers of waiting messages may run here, between two deletions.
        LetMessagesThrough();
    }
    for (const QString& name : folders)
        DeleteMatchingFiles(path + u'/' + name, mask);
    return files.isEmpty() && folders.isEmpty() ? TDeletion::NothingMatched : TDeletion::Done;
}

void RemoveEmptyFolders(const QStringList& files, const QString& folder, const QStringList& kept)
{
    QSet<QString> folders;
    // Climbs from each file towards the folder and stops at a path already noted, whose parents
    // are noted too. The slash keeps out the folder itself and neighbours such as "/a/bc" beside
    // "/a/b".
    for (const QString& file : files)
        for (QString path = QFileInfo(file).path(); path.startsWith(folder + u'/') && !folders.contains(path);
             path = QFileInfo(path).path())
            folders += path;
    QStringList innerFirst(folders.begin(), folders.end());
    // A subfolder's path is longer than its parent's, so "DATA/x" goes before "DATA", which may be
    // empty only then. rmdir refuses folders that still hold something.
    std::ranges::sort(innerFirst, std::greater(), &QString::size);
    for (const QString& path : std::as_const(innerFirst))
        if (!kept.contains(path.mid(folder.size() + 1)))
            QDir().rmdir(path);
}

QStringList ListFolders(const QString& folder, TFolderList mode)
{
    const QString base = folder.isEmpty() ? QDir::currentPath() : ToDiskPath(ExcludeTrailingSlash(folder));
    QStringList found;
    AddFolders(base, mode == TFolderList::FullPathsInTree || mode == TFolderList::RelativePathsInTree, found);
    const bool isRelative =
        mode == TFolderList::RelativePathsInTree || mode == TFolderList::RelativePathsInFolder;
    // Only now in upper case: while walking, the real spelling is needed to open the folders.
    // Relative paths lose the base and its slash.
    for (QString& path : found)
        path = WideUpperCase(isRelative ? path.mid(base.size() + 1) : path);
    return found;
}

QString ShortFileName(const QString& path)
{
    const QString native = ToNativePath(path);
    // A path that ends with a slash names a folder, so there is no file name.
    return native.endsWith(u'/') ? QString() : QFileInfo(ToDiskPath(native)).fileName();
}

QString ShortPathName(const QString& path) { return ToDiskPath(path); }

void JoinVolumes(const QString& firstVolume, const TInstallTarget& target,
                 const std::function<void(int position, int count)>& progress)
{
    const QStringList volumes = ListVolumes(firstVolume);
    TInstalledFile file(target);
    for (int i = 0; i < volumes.size(); ++i) {
        TSourceFile volume(volumes[i]);
        file.WriteAllOf(volume, [](qint64, qint64) {
            LetMessagesThrough();
            return true;
        });
        if (progress)
            progress(i + 1, int(volumes.size()));
    }
    file.Commit();
    // Reached only after the commit: if anything throws before, all parts are still there for
    // another try.
    for (const QString& volume : volumes)
        QFile::remove(volume);
}

QStringList ListTablesWithXml(const TArvDataBaseDescription& description, const QString& folder,
                              bool listsMissing)
{
    QStringList names;
    // The comparison turns the test round: with listsMissing set, a table is named when its file
    // does not exist.
    for (const TArvDataBaseTable& table : description.tables)
        if (SafeFileExists(TableIndexFile(ExcludeTrailingSlash(folder), table.Name())) != listsMissing)
            names += table.Name();
    return names;
}

QString LanguageNameForCode(const TNqLPluginManager& languages, const QString& code)
{
    const TNqLPlugin* library = languages.FindPlugin(code);
    return library ? library->Language().fullName : QString();
}

QString LanguageCodeForName(const TNqLPluginManager& languages, const QString& name)
{
    // There is no index by name, so each code is tried, and the first whose library gives this
    // name wins.
    for (const QString& code : languages.GetLanguageCodes())
        if (LanguageNameForCode(languages, code) == name)
            return code;
    return {};
}
