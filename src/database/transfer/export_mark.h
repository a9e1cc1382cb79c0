// TExportMark: remembers that tables lie in a folder in the clear. They go with the next start of a program
// when the one that exported them was killed.
#pragma once

#include "configuration/database_description.h"
#include "foundation/files/file_lock.h"

#include <optional>

class TExportMark
{
public:
    TExportMark(const TArvDataBaseDescription& description, const QString& exportFolder);
    ~TExportMark();  // from now on the folder is the user's
    TExportMark(const TExportMark&) = delete;

private:
    QString m_fileName;
    std::optional<TFileLock> m_lock;
};

// When a program starts. Folders that are empty then go too.
void DeleteForgottenExports();
