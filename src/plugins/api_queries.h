// The database that the API library works with, and the queries that are open there.
#pragma once

#include "database/catalogue_database.h"

// That of the main window, if there is one. None in a thread that a plug-in has made.
TArvDbs* ApiDatabase();

// A query is known by a number until it is closed, or until the database is. A wrong number is an
// NqException.
int32_t KeepQuery(TArvDbs& dbs, TArvDbsQuery query);
TArvDbsQuery& FindQuery(TArvDbs& dbs, int32_t number);
void CloseQuery(TArvDbs& dbs, int32_t number);
void CloseApiQueries();
