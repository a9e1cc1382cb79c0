/*
 * Looks a level up in the parts list description of the configuration.
 */
#include "fields/level_icons.h"

#include "configuration/config.h"
#include "foundation/files/file_tools.h"

QString GetLevelIconFile(const TArvConfig& config, const QString& level)
{
    const auto description = config.GetStuecklistenDescription();
    const TEbenenDaten* described = description->GetLevel(level);
    // The file is looked for at each call, so an icon that is deleted later gives an empty name.
    return described && !described->icon.isEmpty() && SafeFileExists(described->icon) ? described->icon
                                                                                      : QString();
}

bool IsLevelIconTransparent(const TArvConfig& config, const QString& level)
{
    const auto description = config.GetStuecklistenDescription();
    const TEbenenDaten* described = description->GetLevel(level);
    // A level that isn't described counts as transparent.
    return !described || described->isIconTransparent;
}
