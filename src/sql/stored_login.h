// The logins that the program keeps for database servers.
#pragma once

#include "configuration/config.h"
#include "foundation/system/user_prompts.h"

// The stored login for this type of database; none unless the user has switched on logging in with it.
std::optional<TLogin> ReadLoginInfo(const TArvConfig& config, const QString& databaseType);
void WriteLoginInfo(TArvConfig& config, const QString& databaseType, const std::optional<TLogin>& login);
// After a login that worked: the stored user may have a new password by now. Another user isn't stored, who
// may be an administrator: everybody who opens the catalogue logs in as the stored one.
void StoreNewPassword(TArvConfig& config, const TLogin& used);

// The user whose name the login dialog offers. Nothing depends on it, so failures are ignored.
QString ReadLastLoginName();
void WriteLastLoginName(const QString& name);

struct TLoginCheck
{
    std::function<QString(const TLogin& tried)> tryLogin = {};  // says why it is refused, or nothing
    QString refusal = {};                                       // of the suggested login, if it was tried
};

// The login dialog comes again until the check, if there is one, accepts the login. None: it was cancelled.
std::optional<TLogin> LoginDialogAlias(const QString& typeCaption, const QString& alias,
                                       const TLogin& suggested, const TLoginCheck& check = {});
std::optional<TLogin> LoginDialogServer(const QString& typeCaption, const QString& server,
                                        const QString& database, const TLogin& suggested,
                                        const TLoginCheck& check = {});
