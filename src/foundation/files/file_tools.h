// Tests and small operations on files. Those that write throw an NqException when they fail.
#pragma once

#include <QString>
#include <optional>

class QIODevice;

bool SafeFileExists(const QString& fileName);        // a file, not a folder
bool FileExistsNoWildcard(const QString& fileName);  // false for a name with "*" or "?"
qint64 GetFileSize64(const QString& fileName);       // -1 for a missing file or a folder
bool IsXmlStream(QIODevice& stream);                 // reads five bytes
bool IsXmlFile(const QString& fileName);             // an NqException when it cannot be read
bool StripUtf8Bom(QByteArray& bytes);                // true when there was one

bool IsDriveReady(const QString& path);        // the medium of the path can be read
bool IsOnFixedDrive(const QString& fileName);  // neither network nor removable medium

bool HaveSameBytes(const QString& fileName, const QString& otherFile);  // false when one cannot be read
// The version of one of our programs or libraries; of this program without a name. Empty when it has none.
QString GetFileVersion(const QString& fileName);

// True when it copied: the target was missing or had another date, size or first 100 bytes.
bool CopyFileIfChanged(const QString& source, const QString& target);
// Copies the file into the folder and gives the copy's path. Another file of its name stays there, and the
// copy gets a number.
QString CopyBesideOthers(const QString& fileName, const QString& folder);
// Gives the file the target's name in one step. A file that had it is gone; who may read and write it stays.
// Returns 0 or the value of errno. To another disk the file is copied; when that fails, it is an NqException.
int RenameOver(const QString& fileName, const QString& target);
void WriteTextToFile(const QString& fileName, QByteArrayView text);
void WriteWideTextToFile(const QString& fileName, const QString& text);  // UTF-16 without byte-order mark

bool ForceDeleteFile(const QString& fileName, bool clearReadOnly);  // a read-only file only with the flag
bool DeleteFileAndForget(QString& fileName);                        // clears the name when the file is gone
// Deletes what the folder holds and, when wanted, the folder. With keepFiles only folders without files go.
// Links are deleted, never followed. False when something remains that should be gone.
bool DeleteDirectoryTree(const QString& folder, bool removeFolder, bool keepFiles = false);

// -1, 0 or 1, part by part between the dots: 1.10 is above 1.9. Parts that only one text has do not count.
int CompareVersionText(const QString& a, const QString& b);
int CompareVersionPart(const QString& a, const QString& b);  // as numbers when both are
