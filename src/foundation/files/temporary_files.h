// Temporary files and folders, and whether a place can be written to.
#pragma once

#include <QFile>

// The folder of this process alone, made on first use and removed with all it holds when the program ends.
QString GetWritableTempDir();
// When a program starts: those folders of this user's processes that were killed. They may hold deciphered
// documents.
void RemoveLeftoverTempDirs();
// The folder that TMP or TEMP names, else one of this user: for what must outlive the program.
QString GetTempDirectory();

// Names of files that do not exist yet. Nothing is created.
QString MakeRandomFileName(const QString& folder, const QString& extension);
QString MakeTempFileName(const QString& extension);
QString MakeTempFileNameInSubdir(const QString& extension, const QString& subfolder);
QString MakeGuidTempFileName(const QString& extension);

// TTempFileStream: a new file, open for reading and writing, that goes with the object. Only with shareRead
// can others open it by its name. An NqException when a file of that name exists or cannot be made.
class TTempFileStream : public QFile
{
public:
    TTempFileStream(const QString& fileName, bool shareRead);
    ~TTempFileStream() override;

private:
    bool m_shareRead;
};

QString NearestExistingFolder(const QString& path);  // the path itself, or the first one above it
bool CanWriteInDirectory(const QString& folder);     // makes a missing folder
bool CanCreateFile(const QString& fileName);  // makes a missing folder; an existing file stays as it is
bool IsFileWriteProtected(const QString& fileName);
