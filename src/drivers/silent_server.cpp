#include "drivers/silent_server.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QNetworkProxy>
#include <QPointer>
#include <QTcpSocket>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

constexpr auto interval = 4s;        // more than a slow line needs
constexpr auto longestPause = 20s;   // of the event loop
constexpr auto firstPatience = 30s;  // for the greeting of a server that has accepted the connection

class TSilentServer : public QObject
{
public:
    TSilentServer(const QString& host, int port);

    // Without an event loop nobody would hear the answer.
    bool IsWatched() const { return !m_watchEnds.hasExpired(); }

private:
    void Try();

    QString m_host;
    quint16 m_port;
    QTcpSocket m_socket;
    QTimer m_timer;
    QDeadlineTimer m_watchEnds;
    QDeadlineTimer m_greetingIsLate;
    std::chrono::seconds m_patience = firstPatience;
};

TSilentServer::TSilentServer(const QString& host, int port)
    : QObject(QCoreApplication::instance()),
      m_host(host),
      m_port(quint16(port))
{
    m_socket.setProxy(QNetworkProxy::NoProxy);
    connect(&m_socket, &QTcpSocket::connected, this,
            [this] { m_greetingIsLate.setRemainingTime(m_patience); });
    connect(&m_socket, &QTcpSocket::readyRead, this, &QObject::deleteLater);
    m_timer.callOnTimeout(this, &TSilentServer::Try);
    m_timer.start(interval);
    Try();
}

// A server shuts those out who leave a hundred connections before the login, so one that was accepted gets
// more time than the one before it.
void TSilentServer::Try()
{
    m_watchEnds.setRemainingTime(longestPause);
    if (m_socket.state() == QAbstractSocket::ConnectedState) {
        if (!m_greetingIsLate.hasExpired())
            return;
        m_patience *= 2;
    }
    m_socket.abort();
    m_socket.connectToHost(m_host, m_port);
}

QPointer<TSilentServer>& SilentServer(const QSqlDatabase& connection)
{
    static QHash<std::pair<QString, int>, QPointer<TSilentServer>> servers;
    return servers[{connection.hostName(), connection.port()}];
}

}  // namespace

void NoteSilence(const QSqlDatabase& connection, bool isSilent)
{
    if (connection.hostName().isEmpty() || IsServerSilent(connection) == isSilent)  // ODBC tells no host
        return;
    QPointer<TSilentServer>& server = SilentServer(connection);
    delete server;
    if (isSilent)
        server = new TSilentServer(connection.hostName(), connection.port());
}

bool IsServerSilent(const QSqlDatabase& connection)
{
    const TSilentServer* server = SilentServer(connection);
    return server && server->IsWatched();
}
