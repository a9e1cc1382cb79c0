// The installations that menus know, and entries that lead nowhere, because somebody has deleted an
// installation without its uninstaller.
#pragma once

#include <QStringList>

// Their folders, from the menus of this user and of all users, and from his desktop.
QStringList ListInstallationsInMenus();

// From the same places, as far as he may change them, and from the list of installed programs. What has led
// to the folder of a new installation, where none was, is dead as well.
void RemoveDeadLinks(const QString& newInstallation = {});
