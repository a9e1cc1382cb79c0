// Lists of servers, databases and services, to choose from when a database server is set up.
#pragma once

#include "foundation/system/server_search.h"
#include "foundation/system/user_prompts.h"

// The SQL Servers that answer in time: sorted, each once. It never fails.
QStringList LoadAvailableServers(const TServerSearch& search = {});

// The databases of a SQL Server, sorted. Without a user's name, the own account logs in. NqException when the
// server can't be asked.
QStringList LoadAvailableDatabases(const QString& server, const TLogin& login);

// The services that the Oracle client knows from its "tnsnames.ora": sorted, each once.
QStringList ListNetServiceNames();
