#include "installer/setup/dead_links.h"

#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "installer/setup/install_log.h"
#include "installer/setup/program_names.h"
#include "installer/setup/shortcuts.h"

#include <QDateTime>
#include <QFileInfo>
#include <QStandardPaths>

namespace {

QStringList ListLinks()
{
    QStringList links = ListFiles(GetSpecialFolderPath(TSpecialFolder::Desktop), "*.desktop");
    // The administrator, who has installed for all, may know fewer folders than this user's desktop.
    for (const QString& menu : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation))
        links += CollectFiles(menu, "*.desktop", TSearchMode::FullPathsInTree);
    return links;
}

// A share or disk that is away leaves an empty folder, too, but one that hasn't changed since.
bool IsEmptiedSince(const QDateTime& time, const QString& folder)
{
    return QFileInfo(folder).lastModified() > time && CanWriteInDirectory(folder) &&
           QDir(folder).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
}

// The user's own files may be left in its folder, or be there again.
bool IsDeleted(const QString& installation, const QDateTime& timeOfLink)
{
    const QString uninstaller = installation + u'/' + OwnProgramName("NqUninstall.exe");
    return !SafeFileExists(uninstaller) && !SafeFileExists(ToDiskPath(installation + "/Arv.nqk")) &&
           (IsEmptiedSince(timeOfLink, NearestExistingFolder(uninstaller)) || !MayBeAway(uninstaller));
}

// Each installation has an entry for its uninstaller. By that, its others are known in any language.
QString InstallationOfLink(const QString& link)
{
    const bool startsUninstaller = CommandOfLink(link).contains(u'/' + OwnProgramName("NqUninstall.exe"));
    return startsUninstaller ? WorkingFolderOfLink(link) : QString();
}

}  // namespace

QStringList ListInstallationsInMenus()
{
    QStringList folders;
    for (const QString& link : ListLinks())
        folders += InstallationOfLink(link);
    folders.removeAll(QString());
    folders.removeDuplicates();
    return folders;
}

void RemoveDeadLinks(const QString& newInstallation)
{
    const QStringList links = ListLinks();
    QStringList deleted;
    if (!newInstallation.isEmpty())
        deleted += newInstallation;
    for (const QString& link : links)
        if (const QString folder = InstallationOfLink(link);
            !folder.isEmpty() && IsDeleted(folder, QFileInfo(link).lastModified()))
            deleted += folder;
    for (const QString& link : links) {
        const QString folder = WorkingFolderOfLink(link);
        if (std::ranges::any_of(deleted, [&](const QString& gone) {  // another one may lie in a folder there
                return (folder + u'/').startsWith(gone + u'/') && !IsOtherInstallation(folder, gone);
            }))
            QFile::remove(link);
    }
    RemoveUninstallEntriesOf(deleted);
}
