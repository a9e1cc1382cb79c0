// The ODBC drivers that are installed, and the texts with which they connect.
#pragma once

#include "foundation/system/user_prompts.h"

// Connection options for TOdbcDriver. FreeTDS waits as long again for the end of a cancelled statement.
inline const QString odbcOptions = "Timeout=30";

// The name under which the ODBC driver is installed; empty when there is none.
QString FindSqlServerDriver();
QString FindOracleDriver();

// The data sources: names under which databases are set up on this machine. Sorted, each once.
QStringList LoadAliases();

// Connection texts hold the password: never show or log them. Without a login, the user's account is used.
QString SqlServerConnectionText(const QString& server, const QString& database,
                                const std::optional<TLogin>& login);
QString OracleConnectionText(const QString& service, const TLogin& login);
QString DataSourceConnectionText(const QString& dataSource, const TLogin& login);
QString WithLogin(const QString& connectionText, const TLogin& login);  // one that the text has itself counts
