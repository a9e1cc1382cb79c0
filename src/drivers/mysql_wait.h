// How long a connection to MySQL waits for its server.
#pragma once

#include <QSqlDatabase>

// The client library gives up after MYSQL_OPT_READ_TIMEOUT, whether the server is gone or still at work. With
// this, it then asks the server over a second connection, and goes on waiting while the statement runs there.
// Every opening needs it anew. A client library that can't do it keeps its limit.
void WaitWhileStatementRuns(const QSqlDatabase& connection);
