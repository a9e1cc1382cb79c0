#include "installer/setup/dead_links.h"

#include "foundation/files/file_search.h"
#include "foundation/files/missing_data.h"
#include "foundation/files/paths.h"
#include "foundation/files/temporary_files.h"
#include "installer/setup/program_names.h"
#include "installer/setup/shortcuts.h"

#include <QDateTime>
#include <QFileInfo>

namespace {

QStringList ListLinks()
{
    QStringList links = ListFiles(GetSpecialFolderPath(TSpecialFolder::Desktop), "*.desktop");
    for (const TSpecialFolder menu : {TSpecialFolder::Programs, TSpecialFolder::CommonPrograms})
        links += CollectFiles(GetSpecialFolderPath(menu), "*.desktop", TSearchMode::FullPathsInTree);
    links.removeIf([](const QString& link) { return !QFileInfo(link).isReadable(); });
    return links;
}

// A share or disk that is away leaves an empty folder, too, but one that hasn't changed since.
bool IsEmptiedSince(const QDateTime& time, const QString& folder)
{
    return QFileInfo(folder).lastModified() > time && CanWriteInDirectory(folder) &&
           QDir(folder).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
}

bool IsDeleted(const QString& installation, const QDateTime& timeOfLink)
{
    return !QFileInfo::exists(installation) &&
           (IsEmptiedSince(timeOfLink, QFileInfo(installation).path()) || !MayBeAway(installation));
}

}  // namespace

// Each installation has an entry for its uninstaller. By that, its others are known in any language.
void RemoveDeadLinks()
{
    const QString uninstaller = u'/' + OwnProgramName("NqUninstall.exe");
    const QStringList links = ListLinks();
    QStringList deleted;
    for (const QString& link : links)
        if (const QString folder = WorkingFolderOfLink(link);
            !folder.isEmpty() && CommandOfLink(link).contains(uninstaller) &&
            IsDeleted(folder, QFileInfo(link).lastModified()))
            deleted += folder + u'/';
    for (const QString& link : links) {
        const QString folder = WorkingFolderOfLink(link) + u'/';
        if (std::ranges::any_of(deleted, [&](const QString& gone) { return folder.startsWith(gone); }))
            QFile::remove(link);
    }
}
