// The logins that the program keeps for database servers.
#pragma once

#include "configuration/config.h"
#include "foundation/user_prompts.h"

// For a login without asking; none unless the user has switched it on for this type of database.
std::optional<TLogin> ReadLoginInfo(const TArvConfig& config, const QString& databaseType);

// The user whose name the login dialog offers. Nothing depends on it, so failures are ignored.
QString ReadLastLoginName();
void WriteLastLoginName(const QString& name);
