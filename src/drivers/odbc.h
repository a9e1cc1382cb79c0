// The ODBC drivers that are installed, and the texts with which they connect.
#pragma once

#include "foundation/system/user_prompts.h"

inline const QString odbcOptions = "SQL_ATTR_LOGIN_TIMEOUT=30;SQL_ATTR_ODBC_VERSION=SQL_OV_ODBC3";  // for Qt

// By the name that it is installed under; empty when there is none.
QString FindSqlServerDriver();
QString FindOracleDriver();

// These hold the password: they belong in no message and no log. Without a login, the user's account is used.
QString SqlServerConnectionText(const QString& server, const QString& database,
                                const std::optional<TLogin>& login);
QString OracleConnectionText(const QString& service, const TLogin& login);
