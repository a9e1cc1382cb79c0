// The logins that the program keeps for database servers.
#pragma once

#include "configuration/config.h"
#include "foundation/system/user_prompts.h"

// For a login without asking; none unless the user has switched it on for this type of database.
std::optional<TLogin> ReadLoginInfo(const TArvConfig& config, const QString& databaseType);
void WriteLoginInfo(TArvConfig& config, const QString& databaseType, const std::optional<TLogin>& login);

// The user whose name the login dialog offers. Nothing depends on it, so failures are ignored.
QString ReadLastLoginName();
void WriteLastLoginName(const QString& name);

// Ask for a login until the check, if there is one, has nothing against it. None: the user has cancelled.
using TLoginCheck = std::function<QString(const TLogin&)>;
std::optional<TLogin> LoginDialogAlias(const QString& typeCaption, const QString& alias,
                                       const TLogin& suggested, const TLoginCheck& check = {});
std::optional<TLogin> LoginDialogServer(const QString& typeCaption, const QString& server,
                                        const QString& database, const TLogin& suggested,
                                        const TLoginCheck& check = {});
