#include "foundation/process_endpoint.h"

#include "foundation/paths.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QFile>
#include <QLocalSocket>
#include <QStandardPaths>
#include <sys/socket.h>
#include <unistd.h>

// A conversation: the listener greets, the sender sends its message, the listener accepts it. A listener that
// hangs does not greet, and so gets nothing that it could carry out too late.

namespace {

constexpr qint64 largestMessage = 8 * 1024 * 1024;  // more than a command line can hold
constexpr char greeting = 'G';
constexpr char acceptance = 'A';

// Checked to be the user's own and closed to others; empty when there is none.
QString SocketFolder() { return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation); }

QString SocketPrefix(const QString& name) { return "orvane-" + name + u'-'; }

bool IsOfSameUser(const QLocalSocket& peer)
{
    ucred credentials = {};
    socklen_t size = sizeof credentials;
    return getsockopt(int(peer.socketDescriptor()), SOL_SOCKET, SO_PEERCRED, &credentials, &size) == 0 &&
           credentials.uid == geteuid();
}

// False when the other side has gone, or has stopped waiting.
bool SendByte(const QLocalSocket& peer, char byte)
{
    return send(int(peer.socketDescriptor()), &byte, 1, MSG_NOSIGNAL) == 1;
}

bool AwaitByte(QLocalSocket& peer, const QDeadlineTimer& deadline)
{
    return peer.waitForReadyRead(int(deadline.remainingTime())) && peer.getChar(nullptr);
}

bool Offer(const QString& socketPath, const QByteArray& message, const QDeadlineTimer& deadline)
{
    QLocalSocket listener;
    listener.connectToServer(socketPath);
    if (!listener.waitForConnected(int(deadline.remainingTime()))) {
        if (listener.error() == QLocalSocket::ConnectionRefusedError)
            QFile::remove(socketPath);  // its process was killed
        return false;
    }
    if (!IsOfSameUser(listener) || !AwaitByte(listener, deadline))
        return false;

    QDataStream stream(&listener);
    stream << message;
    if (AwaitByte(listener, deadline))
        return true;
    // From here on the listener cannot accept any more. It may have done so a moment ago.
    shutdown(int(listener.socketDescriptor()), SHUT_RD);
    return AwaitByte(listener, deadline);
}

}  // namespace

TProcessListener::TProcessListener(const QString& name)
{
    connect(&m_server, &QLocalServer::newConnection, this, &TProcessListener::GreetSenders);
    const QString folder = SocketFolder();
    if (folder.isEmpty())
        return;
    // The names sort by the time since the machine started. With this option a socket gets its name only when
    // it listens already, so nobody takes it for one that was left behind.
    const qint64 now = std::chrono::steady_clock::now().time_since_epoch().count();
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    if (!m_server.listen(folder + u'/' + SocketPrefix(name) + QString::number(now).rightJustified(20, u'0')))
        qWarning("%ls: %ls", qUtf16Printable(folder), qUtf16Printable(m_server.errorString()));
}

void TProcessListener::GreetSenders()
{
    while (QLocalSocket* sender = m_server.nextPendingConnection()) {
        if (!IsOfSameUser(*sender) || !SendByte(*sender, greeting)) {
            delete sender;
            continue;
        }
        sender->setReadBufferSize(largestMessage);
        connect(sender, &QLocalSocket::disconnected, sender, &QObject::deleteLater);
        connect(sender, &QLocalSocket::readyRead, this, [this, sender] { Read(*sender); });
    }
}

void TProcessListener::Read(QLocalSocket& sender)
{
    QDataStream stream(&sender);
    stream.startTransaction();
    QByteArray message;
    stream >> message;
    if (!stream.commitTransaction() || !SendByte(sender, acceptance))
        return;
    // Later, because whoever carries out the message may open a dialog.
    QMetaObject::invokeMethod(
        this, [this, message] { emit MessageReceived(message); }, Qt::QueuedConnection);
}

TDelivery SendToOldestListener(const QString& name, const QByteArray& message,
                               std::chrono::milliseconds timeout)
{
    const QDeadlineTimer deadline(timeout);
    const QString folder = SocketFolder();
    if (folder.isEmpty())
        return TDelivery::NobodyListens;
    for (const QString& socket : ListFolder(folder, SocketPrefix(name) + u'*', QDir::System)) {
        if (Offer(folder + u'/' + socket, message, deadline))
            return TDelivery::Accepted;
        if (deadline.hasExpired())
            return TDelivery::NoAnswer;
    }
    return TDelivery::NobodyListens;
}
