/*
 * Redirects stored paths from former home folders to the present one. NoteHome collects the homes
 * as value names under one registry key, and InPresentHome looks for one of them at the start of a
 * path.
 */
#include "foundation/files/moved_home.h"

#include "foundation/system/registry.h"

#include <QFileInfo>

static const QString homesKey = "SOFTWARE\\Tellmar\\Viewer\\Homes";

// Programs know their own folder by this path.
static QString PresentHome() { return QFileInfo(QDir::homePath()).canonicalFilePath(); }

void NoteHome()
{
    const QString home = PresentHome();
    if (!home.isEmpty() && !RegistryValueExistsWide(TRegistryRoot::CurrentUser, homesKey, home))
        WriteRegistryValue(TRegistryRoot::CurrentUser, homesKey, home, 1u);
}

QString InPresentHome(const QString& path)
{
    const QString home = PresentHome();
    if (home.isEmpty() || path.startsWith(home + u'/'))
        return path;
    for (const QString& former : ListRegistryValues(TRegistryRoot::CurrentUser, homesKey))
        if (path.startsWith(former + u'/')) {
            // With "/home/a" noted and "/mnt/a" present, "/home/a/x" becomes "/mnt/a/x", even when
            // neither exists. The slash in the test keeps "/home/ab" apart.
            const QString present = home + path.mid(former.size());
            const bool isOnlyInFormer = !QFileInfo::exists(present) && QFileInfo::exists(path);
            return isOnlyInFormer ? path : present;
        }
    return path;
}

QStringList InPresentHome(QStringList paths)
{
    for (QString& path : paths)
        path = InPresentHome(path);
    return paths;
}
