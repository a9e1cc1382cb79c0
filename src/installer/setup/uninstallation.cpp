#include "installer/setup/uninstallation.h"

#include "foundation/files/file_search.h"
#include "foundation/files/file_tools.h"
#include "foundation/files/paths.h"
#include "foundation/system/message_pump.h"
#include "foundation/system/registry_store.h"
#include "foundation/text/text.h"
#include "installer/setup/install_log.h"
#include "installer/setup/shortcuts.h"

#include <QFileInfo>

namespace {

const QString logName = "Uninstall.log";
const QString section = "Deinstall\\";

void RemoveFile(const QString& path)
{
    const QFileInfo file(path);
    if (file.isFile() || file.isSymLink())
        QFile::remove(path);
}

}  // namespace

TUninstallation::TUninstallation(const QString& programFolder) : m_folder(programFolder)
{
    const QString fileName = ToDiskPath(m_folder + u'/' + logName);
    if (!IsInstallLog(fileName))
        return;
    m_log = std::make_unique<TArvConfigXML>(fileName);
    m_name = ExtractFileNameWithoutExt(m_log->ReadString(section + "AppLink"), true);
}

TUninstallation::~TUninstallation() = default;

void TUninstallation::RemoveFiles()
{
    for (const QString& path : ReadInstallLogList(*m_log, logFiles)) {
        RemoveFile(ToDiskPath(path));
        if (path.endsWith(".nqk", Qt::CaseInsensitive))  // a project's last state, kept when it was changed
            RemoveFile(ToDiskPath(path.chopped(3) + "~nqk"));
        LetMessagesThrough();
    }
}

void TUninstallation::RemoveShortcuts()
{
    const bool isForAll = m_log->ReadAttribute(section + "AppGroup", "User") == "1";
    const TSpecialFolder menu = isForAll ? TSpecialFolder::CommonPrograms : TSpecialFolder::Programs;
    const QString group = LinkGroupFolder(m_log->ReadString(section + "AppGroup"), menu);
    for (const QString& key : QStringList{"AppLink", "HandbuchLink", "UninstallLink"})
        RemoveShortcut(key, group);
    QDir().rmdir(group);  // unless somebody has put something there
    for (const QString& key : QStringList{"DesktopLink", "DesktopLinkHandbuch"})
        RemoveShortcut(key, GetSpecialFolderPath(TSpecialFolder::Desktop));
}

// Only the name counts, when the folder has moved since.
void TUninstallation::RemoveShortcut(const QString& key, const QString& folder) const
{
    const QString stored = m_log->ReadString(section + key);
    if (stored.isEmpty())
        return;
    const QString path = ToNativePath(stored);
    RemoveFile(path.contains(folder) ? path : folder + u'/' + QFileInfo(path).fileName());
}

void TUninstallation::RemoveRegistryEntry()
{
    const QString name =
        TrimWide(m_log->ReadString(section + "RegKey")).split(u'\\', Qt::SkipEmptyParts).join(u'\\');
    if (name.isEmpty() || WideCompareText(name, u"Uninstall") == 0)  // that would be the list itself
        return;
    for (const QString& value : QStringList{"UnInstallString", "DisplayName"})
        RemoveRegistryValue(TRegistryRoot::LocalMachine, UninstallEntryPath(name), value);
}

void TUninstallation::RemoveFolders()
{
    m_log.reset();
    for (const QString& name : QStringList{logName, "Arv.NqK", "Arv.~NqK"})
        RemoveFile(ToDiskPath(m_folder + u'/' + name));
    DeleteDirectoryTree(m_folder, false, true);
    QDir().rmdir(m_folder);  // the uninstaller has removed itself with the other files
}

QStringList TUninstallation::Leftovers() const
{
    QStringList files = CollectFiles(m_folder, {}, TSearchMode::FullPathsInTree);
    files.removeAll(QCoreApplication::applicationFilePath());
    return files;
}
