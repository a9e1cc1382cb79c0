// Where the user's settings of each installation were last. A desktop whose language changes renames the
// documents folder, and an installer may have recorded another one.
#pragma once

#include <QStringList>

// In the registry. A value is named by the folder of the installation.
inline const QString settingsFoldersKey = "SOFTWARE\\Tellmar\\Viewer\\SettingsFolders";

// Empty before the user has started the catalogue. A folder in his home is found again when that has moved.
QString ReadSettingsFolder(const QString& installation);
void NoteSettingsFolder(const QString& installation, const QString& folder);
QStringList ListSettingsFolders();  // of all installations
