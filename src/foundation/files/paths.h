// The way to the disk. Paths are stored (in settings, rows and archives) with "\", and their letter case was
// never exact; in memory they are native. Every function here takes both forms and returns native paths.
#pragma once

#include <QDir>
#include <QString>
#include <QStringList>

// An absolute path of this machine is stored with two leading backslashes, so that it stays apart from a
// relative one: "/opt/x" is "\\opt\x".
QString ToNativePath(const QString& path);
QString ToStoredPath(const QString& path);

bool IsAbsolutePath(const QString& path);  // "/x", "\\x" and "C:x"

// The path as the disk spells it, as far as it exists in some letter case; the rest as it is given. The file
// functions of this library open files by it.
QString ToDiskPath(const QString& path);
QString FindFileIgnoringCase(const QString& path);  // the same for a path that exists; else empty

// True when the path, with its links and "..", lies below the folder. It need not exist.
bool IsInside(const QString& folder, const QString& path);

// Names in the folder, sorted without regard to case. "name.*" also matches "name"; an empty mask every name.
// Names that hold a "\" are left out: as part of a path they would mean other files.
QStringList ListFolder(const QString& folder, const QString& mask, QDir::Filters filters = QDir::Files);

QString GetProgramDir();  // of the running program, without trailing slash

QString ExcludeTrailingSlash(const QString& path, bool expandVariables = false);
QString AddTrailingBackslash(const QString& path);  // for stored paths and configuration keys
QString ExtractFileNameWithoutExt(const QString& path, bool withoutFolder);
QString ExtractExtNoDot(const QString& path, const QString& defaultExtension = {});
QString ExtractPathUpToDelimiter(const QString& path, const QString& delimiters);
// The base with each leading "..\" of the relative path taken back; empty when that leaves the base's root.
QString ResolveRelativePath(const QString& baseFolder, const QString& relativePath);
QString ExpandEnvVars(const QString& text);  // %NAME%, without regard to case
QStringList GetEnvironmentList();            // NAME=value

QString ReplaceInvalidFileNameChars(const QString& name);
bool IsSafeFileName(const QString& name);
