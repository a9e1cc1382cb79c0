// What a user has once he has started catalogues. Without it, he is as new as on a new computer.
#pragma once

#include "configuration/settings_folders.h"
#include "foundation/files/special_folders.h"
#include "foundation/system/registry_store.h"

#include <QDir>

inline void ForgetSettingsFolders()
{
    for (const QString& installation : ListRegistryValues(TRegistryRoot::CurrentUser, settingsFoldersKey))
        RemoveRegistryValue(TRegistryRoot::CurrentUser, settingsFoldersKey, installation);
}

inline void BeginAsNewUser()
{
    QDir(GetPersonalFolder()).removeRecursively();
    ForgetSettingsFolders();
}
