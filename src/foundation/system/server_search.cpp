/*
 * Asks for SQL Server instances with a one-byte UDP datagram and gathers the replies until the
 * time is up. LoadAvailableServerlist owns the socket and the deadline, and ServersInAnswer turns
 * one datagram into names. Names are appended as they arrive, neither sorted nor checked for
 * duplicates.
 */
#include "foundation/system/server_search.h"

#include "foundation/text/encodings.h"

#include <QDeadlineTimer>
#include <QNetworkDatagram>
#include <QRegularExpression>
#include <QUdpSocket>

namespace {

constexpr int noServersFound = 6118;

// A 5, two bytes of length, and "ServerName;A;InstanceName;B;…;;" for each instance.
QStringList ServersInAnswer(const QByteArray& answer)
{
    static const QRegularExpression instance("ServerName;([^;]+);InstanceName;([^;]+);");
    QStringList servers;
    // An answer with "PC1" and the instance "MSSQLSERVER" yields "PC1"; with "TEST" it yields
    // "PC1\TEST".
    if (answer.startsWith('\5'))
        for (const QRegularExpressionMatch& match : instance.globalMatch(Cp1252ToWide(answer.mid(3))))
            servers += match.captured(1) +
                       (match.captured(2) == "MSSQLSERVER" ? QString() : u'\\' + match.captured(2));
    return servers;
}

}  // namespace

int LoadAvailableServerlist(quint32 kinds, QStringList& servers, const TServerSearch& search)
{
    servers.clear();
    QUdpSocket socket;
    if (!(kinds & sqlServers) || !socket.bind(QHostAddress::AnyIPv4) ||
        socket.writeDatagram("\2", search.address, search.port) < 0)
        return noServersFound;
    for (const QDeadlineTimer end(search.milliseconds); !end.hasExpired();) {
        // Each wait gets only the time that is left, so a run of answers does not prolong the
        // search.
        if (!socket.hasPendingDatagrams() && !socket.waitForReadyRead(int(end.remainingTime())))
            break;
        servers += ServersInAnswer(socket.receiveDatagram().data());
    }
    return servers.isEmpty() ? noServersFound : 0;
}
