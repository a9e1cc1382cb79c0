/*
 * Copies the installer from its medium into a new temporary folder and deletes that folder again
 * at the end. The copied configuration is marked as a copy and names the medium. That mark keeps
 * the copy from being copied again, and RemoveTemporaryCopy deletes nothing without it. Copies
 * left behind earlier are cleared before a new one is made.
 */
#include "installer/setup/temporary_copy.h"

#include "configuration/config.h"
#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/temporary_files.h"
#include "foundation/system/errors.h"
#include "foundation/text/text.h"
#include "foundation/text/translation.h"
#include "installer/setup/file_copy.h"
#include "installer/setup/install_configuration.h"
#include "installer/setup/installer_keys.h"

#include <QDateTime>
#include <QFileInfo>
#include <QScopeGuard>
#include <QTemporaryDir>

namespace {

// Creating, clearing and removing all go by this prefix, so they must share it.
const QString folderName = "INSTTMP";

// The archive stays on its discs.
bool BelongsToArchive(const QString& path)
{
    // Discs may show their names in either case.
    const QString name = WideUpperCase(QFileInfo(path).fileName());
    return name == "QBY.001" || name == "QBY.ZFC";
}

// Those of installers that were killed. No installation takes a day.
void RemoveForgottenCopies(const QString& place)
{
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
    // Symbolic links are left out, so that nothing is deleted at the place they lead to.
    for (const QString& name : ListFolder(place, folderName + "-*", QDir::Dirs | QDir::NoSymLinks))
        if (const QFileInfo folder(place + u'/' + name); folder.lastModified() < yesterday)
            DeleteDirectoryTree(folder.filePath(), true);
}

void NameMedium(const QString& configuration, const QString& mediumFolder)
{
    TArvConfig copy;
    // The exception makes MakeTemporaryCopy remove the folder with all that was copied.
    if (!copy.OpenProjectFile(configuration))
        throw NqException(TranslateText("!!Fehler in Datei:") + u' ' + configuration);
    TUpdateGuard batch(copy);
    copy.Write(keys::IsTemporaryCopy, true);
    // The archive isn't copied, so the copy needs the way back to the medium.
    copy.Write(keys::StartRootPath, mediumFolder);
    batch.Commit();
}

}  // namespace

bool NeedsTemporaryCopy(const TArvConfig& config)
{
    return IsCdSet(config) && !config.Read(keys::IsTemporaryCopy);
}

TTemporaryCopy MakeTemporaryCopy(const QString& mediumFolder, const TArvConfig& config)
{
    RemoveForgottenCopies(GetTempDirectory());
    // Qt replaces the X's with random letters, so several installers can run side by side.
    QTemporaryDir folder(GetTempDirectory() + u'/' + folderName + "-XXXXXX");
    folder.setAutoRemove(false);  // it outlives this process
    if (!folder.isValid())
        throw NqException(TranslateText("!!Verzeichnis konnte nicht angelegt werden") + "\n\n" +
                          folder.errorString());
    // Whatever throws from here on, the folder is removed again.
    auto removeHalfACopy = qScopeGuard([&] { folder.remove(); });

    QStringList files = ListFiles(mediumFolder, {});
    const QString original = config.GetProjectFileName();
    // A configuration from another folder isn't in the list, but the copy can't do without it.
    if (!files.contains(original))  // the user has named another one
        files += original;
    for (const QString& file : files)
        if (!BelongsToArchive(file))
            CopyInstalledFile(file, folder.filePath(QFileInfo(file).fileName()));
    const QString configuration = folder.filePath(QFileInfo(original).fileName());
    NameMedium(configuration, mediumFolder);
    // Only now, after the last step that can throw, may the folder stay.
    removeHalfACopy.dismiss();
    return {folder.path(), configuration};
}

void RemoveTemporaryCopy(const QString& programFolder, const TArvConfig& config)
{
    // A whole tree is deleted, so the mark alone isn't enough: the folder must also lie in the
    // temporary directory and have a name that begins with "INSTTMP-".
    if (config.Read(keys::IsTemporaryCopy) && IsInside(GetTempDirectory(), programFolder) &&
        QFileInfo(programFolder).fileName().startsWith(folderName + u'-'))
        DeleteDirectoryTree(programFolder, true);
}
