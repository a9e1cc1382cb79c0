// Servers whose line has gone silent. Each question to one would block the window until its time is up.
#pragma once

#include <QSqlDatabase>

// For the server of a connection. While it is silent, a connection that nobody waits for tries to reach it.
void NoteSilence(const QSqlDatabase& connection, bool isSilent);
bool IsServerSilent(const QSqlDatabase& connection);  // it was noted, and hasn't answered since
