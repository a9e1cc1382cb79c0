/*
 * Reads a stored database login from the configuration, and keeps the last login name in the
 * registry of the current user.
 */
#include "database/stored_login.h"

#include "configuration/config_keys.h"
#include "foundation/errors.h"
#include "foundation/registry.h"

static const QString lastLoginName = "LastLoginName";

std::optional<TLogin> ReadLoginInfo(const TArvConfig& config, const QString& databaseType)
{
    const QString key = "DATABASE\\" + databaseType + "\\LoginInfo\\";
    // User and Password are read only when Auto is set. Otherwise the caller gets no login, even
    // if both are stored.
    if (!config.ReadBool(key + "Auto"))
        return std::nullopt;
    return TLogin{config.ReadString(key + "User"), config.ReadEncryptedString(key + "Password")};
}

QString ReadLastLoginName()
{
    return ReadRegistryStringDefault(TRegistryRoot::CurrentUser, keys::ProgramRegistryPath, lastLoginName,
                                     {});
}

void WriteLastLoginName(const QString& name)
{
    try {
        WriteRegistryWideString(TRegistryRoot::CurrentUser, keys::ProgramRegistryPath, lastLoginName, name);
    } catch (const NqException&) {
        // The user types it again.
    }
}
