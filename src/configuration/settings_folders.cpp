/*
 * Remembers in the registry the settings folder of each installation, relative to the user's home
 * where it lies inside, and turns it into a full path on reading.
 */
#include "configuration/settings_folders.h"

#include "foundation/system/registry.h"

#include <QDir>

QString ReadSettingsFolder(const QString& installation)
{
    const QString folder =
        ReadRegistryStringDefault(TRegistryRoot::CurrentUser, settingsFoldersKey, installation, {});
    // An absolute path passes through filePath unchanged, so both stored forms work. An empty
    // entry stays empty, or it would become the home itself.
    return folder.isEmpty() ? folder : QDir::cleanPath(QDir::home().filePath(folder));
}

void NoteSettingsFolder(const QString& installation, const QString& folder)
{
    const QString place = QDir::home().relativeFilePath(folder);
    WriteRegistryValue(TRegistryRoot::CurrentUser, settingsFoldersKey, installation,
                       place.startsWith("../") ? folder : place);
}

QStringList ListSettingsFolders()
{
    QStringList folders;
    for (const QString& installation : ListRegistryValues(TRegistryRoot::CurrentUser, settingsFoldersKey))
        folders += ReadSettingsFolder(installation);
    return folders;
}
