// The servers that answer a question to the whole network.
#pragma once

#include <QHostAddress>
#include <QStringList>

struct TServerSearch
{
    QHostAddress address = QHostAddress::Broadcast;
    quint16 port = 1434;  // where SQL Servers tell their names
    int milliseconds = 1000;
};

constexpr quint32 sqlServers = 4;  // the only kind that can be asked

// Fills the list with a name for each instance, as they answer. The result is 0, or 6118 when none was found.
int LoadAvailableServerlist(quint32 kinds, QStringList& servers, const TServerSearch& search = {});
