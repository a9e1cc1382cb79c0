#include "foundation/files/missing_data.h"

#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"

#include <cerrno>
#include <sys/stat.h>

// A share or disk that is away leaves a link that leads nowhere, a folder that can't be entered, an empty
// one, or nothing at all where only the system makes and removes folders.
bool MayBeAway(const QString& path)
{
    const QString place = ToDiskPath(path);
    const QString rest = NearestExistingFolder(place);
    if (rest == place)
        return false;
    const QString missing = place.mid(rest.size()).section(u'/', 0, 0, QString::SectionSkipEmpty);
    struct stat status = {};
    if (lstat(QFile::encodeName(rest + u'/' + missing).constData(), &status) == 0 || errno != ENOENT)
        return true;
    return !CanWriteInDirectory(rest) ||
           QDir(rest).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
}
