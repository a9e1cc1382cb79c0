// Small routines of the installer: texts for its labels, folders, split files, language names.
#pragma once

#include <QStringList>
#include <functional>
#include <sys/types.h>

class TArvConfig;
class TArvDataBaseDescription;
class TInstCfgList;
class TNqLPluginManager;
struct TInstallTarget;

// False also when the user may not write to the menu of all users: then he installs for himself.
bool IsForAllUsers(const TInstCfgList& parameters);

// True when this project, which is opened, leads to a database on a server.
bool IsOnServer(const QString& projectFile, TArvConfig& project);
bool IsOnServer(const QString& projectFile);

// TSharedFiles: while it lives, everybody may read the new files of an installation for all users, or outside
// the user's home, whatever his umask is.
class TSharedFiles
{
public:
    explicit TSharedFiles(const TInstCfgList& parameters);
    ~TSharedFiles();
    TSharedFiles(const TSharedFiles&) = delete;

private:
    mode_t m_mask;
};

QString ShortenPath(const QString& path);                            // to about 50 characters
QString NthField(const QString& text, int number, QChar separator);  // from 1; empty when there are fewer

enum class TDeletion
{
    Done,
    NoFolder,
    NothingMatched
};
// Files of the folder, and of those subfolders whose names match too.
TDeletion DeleteMatchingFiles(const QString& folder, const QString& mask);

// Removes the folders below this one that held one of the files and are empty now.
void RemoveEmptyFolders(const QStringList& files, const QString& folder, const QStringList& kept = {});

enum class TFolderList
{
    FullPathsInTree,
    RelativePathsInTree,
    RelativePathsInFolder,
    FullPathsInFolder
};
// Paths in upper case. Each folder comes before its own subfolders.
QStringList ListFolders(const QString& folder, TFolderList mode);

// The path itself: on this system, names have no short form.
QString ShortFileName(const QString& path);
QString ShortPathName(const QString& path);

// Puts a split file together: F.001, F.002 and so on. The parts are deleted when the whole target is written.
// A missing part among them, and whatever else fails, is an NqException.
void JoinVolumes(const QString& firstVolume, const TInstallTarget& target,
                 const std::function<void(int position, int count)>& progress = {});

// Names of the described tables that the folder has, or lacks, as table XML.
QStringList ListTablesWithXml(const TArvDataBaseDescription& description, const QString& folder,
                              bool listsMissing);

// The name that the loaded language library gives, a "!!" text. Empty when there is no such library.
QString LanguageNameForCode(const TNqLPluginManager& languages, const QString& code);
QString LanguageCodeForName(const TNqLPluginManager& languages, const QString& name);
