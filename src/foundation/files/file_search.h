// Listings of files and searches through folders. Masks may begin with a subfolder. Files come sorted by
// name, those of a folder before those of its subfolders. Links to folders are not followed.
#pragma once

#include <QStringList>

enum class TSearchMode
{
    FullPathsInTree,
    RelativePathsInTree,  // relative to the searched folder
    RelativePathsInFolder,
    FullPathsInFolder
};

struct TFoundFiles
{
    QStringList files;
    qint64 totalSize = 0;           // in bytes
    QStringList emptyFiles;         // full paths of those among the files that have no content
    QStringList unreadableFolders;  // full paths; what they hold may be missing among the files
    // Full paths of files and folders whose names aren't UTF-8, whatever the mask; they are missing, too
    QStringList damagedNames;
};

// An empty folder is the current one. A missing folder holds nothing.
QStringList CollectFiles(const QString& folder, const QString& mask, TSearchMode mode,
                         bool pumpMessages = false);
QStringList ListFiles(const QString& folder, const QString& mask);  // full paths, without subfolders

// Leaves out the excluded folders (full paths) with their subfolders, and the excluded files (relative to the
// program's folder, or to the searched one when that lies elsewhere), both in any spelling.
TFoundFiles SearchFiles(const QString& folder, const QString& mask, TSearchMode mode,
                        const QStringList& excludedFolders = {}, const QStringList& excludedFiles = {},
                        bool pumpMessages = false);

// The first file of a search, empty when there is none.
QString FirstMatchingFileByMode(const QString& folder, const QString& mask, TSearchMode mode);
QString FirstMatchingFile(const QString& folder, const QString& mask);  // in the folder itself
