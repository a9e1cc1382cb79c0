// How long a connection to MySQL waits for its server.
#pragma once

#include <QSqlDatabase>

// The client library gives up after MYSQL_OPT_READ_TIMEOUT, whether the server is gone or still at work. With
// this, it soon asks the server over a second connection, and goes on waiting while the statement runs there,
// or may still be on its way: a tunnel passes a photo on slowly. When the second connection stays silent,
// too, NoteSilence hears of it. Every opening needs it anew. A client library that can't do it keeps its
// limit.
void WaitWhileStatementRuns(const QSqlDatabase& connection);

// Whether the last wait ended because the server, which is there, didn't work for this connection: a firewall
// forgets those that were idle for long.
bool WasForgotten(const QSqlDatabase& connection);
