/*
 * Walks one folder, or the tree below it, and collects the files that fit a mask. CollectFiles and
 * SearchFiles each set up a TFileSearch and call Run once, as its results pile up in m_found and
 * are not cleared; the other functions go through CollectFiles. SearchFolder handles a folder
 * completely before it calls itself for the subfolders, which gives the order of the results.
 */
#include "foundation/files/file_search.h"

#include "foundation/files/folder_names.h"
#include "foundation/files/paths.h"
#include "foundation/system/message_pump.h"

#include <QSet>
#include <filesystem>

namespace {

// Excluded paths and the paths that are found must both go through this key, or their spellings
// would not meet in the sets.
QString PathKey(const QString& path) { return SpellingKey(ExcludeTrailingSlash(ToNativePath(path))); }

QSet<QString> PathKeys(const QStringList& paths)
{
    QSet<QString> keys;
    for (const QString& path : paths)
        keys += PathKey(path);
    return keys;
}

class TFileSearch
{
public:
    TFileSearch(const QString& folder, const QString& mask, TSearchMode mode)
        : m_root((folder.isEmpty() ? QDir::currentPath() : ExcludeTrailingSlash(ToDiskPath(folder))) + u'/'),
          m_maskFolder(ExtractPathUpToDelimiter(ToNativePath(mask), "/")),
          m_mask(mask.mid(m_maskFolder.size())),
          m_inTree(mode == TSearchMode::FullPathsInTree || mode == TSearchMode::RelativePathsInTree),
          m_fullPaths(mode == TSearchMode::FullPathsInTree || mode == TSearchMode::FullPathsInFolder)
    {}

    QSet<QString> excludedFolders;
    QSet<QString> excludedFiles;
    bool pumpsMessages = false;
    bool notesWhatIsMissing = false;  // reads each folder twice

    TFoundFiles Run()
    {
        SearchFolder(m_root);
        return m_found;
    }

private:
    void SearchFolder(const QString& folder)
    {
        // Tested before anything is read, so an excluded folder is not reported as unreadable
        // either, and its subfolders are never reached.
        if (excludedFolders.contains(PathKey(folder)))
            return;
        if (notesWhatIsMissing)
            NoteWhatIsMissing(folder);
        AddFiles(ToDiskPath(folder + m_maskFolder));
        if (pumpsMessages)
            LetMessagesThrough();
        if (!m_inTree)
            return;
        for (const QString& name : ListFolder(folder, {}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks))
            SearchFolder(folder + name + u'/');
    }

    // Qt lists an unreadable folder as an empty one, one with a read error only up to there, and no name that
    // isn't UTF-8.
    void NoteWhatIsMissing(const QString& folder)
    {
        // With an error code the iterator does not throw. The same variable takes a failure to
        // open and one while reading on, so a folder that breaks off half-way is reported as well.
        std::error_code error;
        std::filesystem::directory_iterator entry(QFile::encodeName(folder).toStdString(), error);
        for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
            if (const std::string name = entry->path().filename(); !QUtf8StringView(name).isValidUtf8())
                m_found.damagedNames += folder + QString::fromStdString(name);
        if (error && error != std::errc::no_such_file_or_directory && error != std::errc::not_a_directory)
            m_found.unreadableFolders += ExcludeTrailingSlash(folder);
    }

    void AddFiles(const QString& folder)
    {
        const QString programDir = GetProgramDir() + u'/';
        // In a program folder "/opt/app/", the file "/opt/app/data/x.txt" is compared as
        // "data/x.txt", even if the search began in "data".
        const QString& excludedRoot = folder.startsWith(programDir) ? programDir : m_root;
        for (const QString& name : ListFolder(folder, m_mask, QDir::Files | QDir::Hidden)) {
            const QString path = folder + name;
            if (excludedFiles.contains(PathKey(path.mid(excludedRoot.size()))))
                continue;
            m_found.files += m_fullPaths ? path : path.mid(m_root.size());
            const qint64 size = QFileInfo(path).size();
            m_found.totalSize += size;
            if (size == 0)
                m_found.emptyFiles += path;
        }
    }

    QString m_root;
    // Must stay declared before m_mask, whose initialiser needs its length.
    QString m_maskFolder;
    QString m_mask;
    bool m_inTree;
    bool m_fullPaths;
    TFoundFiles m_found;
};

}  // namespace

QStringList CollectFiles(const QString& folder, const QString& mask, TSearchMode mode, bool pumpMessages)
{
    TFileSearch search(folder, mask, mode);
    search.pumpsMessages = pumpMessages;
    return search.Run().files;
}

QStringList ListFiles(const QString& folder, const QString& mask)
{
    return CollectFiles(folder, mask, TSearchMode::FullPathsInFolder);
}

TFoundFiles SearchFiles(const QString& folder, const QString& mask, TSearchMode mode,
                        const QStringList& excludedFolders, const QStringList& excludedFiles,
                        bool pumpMessages)
{
    TFileSearch search(folder, mask, mode);
    search.excludedFolders = PathKeys(excludedFolders);
    search.excludedFiles = PathKeys(excludedFiles);
    search.pumpsMessages = pumpMessages;
    search.notesWhatIsMissing = true;
    return search.Run();
}

QString FirstMatchingFileByMode(const QString& folder, const QString& mask, TSearchMode mode)
{
    // On an empty list, value gives an empty string where an index would be out of range.
    return CollectFiles(folder, mask, mode).value(0);
}

QString FirstMatchingFile(const QString& folder, const QString& mask)
{
    return FirstMatchingFileByMode(folder, mask, TSearchMode::FullPathsInFolder);
}
