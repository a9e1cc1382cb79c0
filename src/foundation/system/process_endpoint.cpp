#include "foundation/system/process_endpoint.h"

#include "foundation/files/paths.h"
#include "foundation/system/failure_log.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QFile>
#include <QLocalSocket>
#include <QPointer>
#include <QStandardPaths>
#include <sys/socket.h>
#include <unistd.h>

// A conversation: the listener greets, the sender sends its message, the listener accepts it. A listener that
// hangs does not greet, and so gets nothing that it could carry out too late. One that answers questions
// sends a number at the end.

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

bool Offer(QLocalSocket& listener, const QString& socketPath, const QByteArray& message,
           const QDeadlineTimer& deadline)
{
    listener.abort();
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
    // The listener accepts no connection from here on. It may have accepted one a moment ago.
    shutdown(int(listener.socketDescriptor()), SHUT_RD);
    return AwaitByte(listener, deadline);
}

TDelivery OfferToOldest(QLocalSocket& listener, const QString& name, const QByteArray& message,
                        const QDeadlineTimer& deadline)
{
    const QString folder = SocketFolder();
    if (folder.isEmpty())
        return TDelivery::NobodyListens;
    for (const QString& socket : ListFolder(folder, SocketPrefix(name) + u'*', QDir::System)) {
        if (Offer(listener, folder + u'/' + socket, message, deadline))
            return TDelivery::Accepted;
        if (deadline.hasExpired())
            return TDelivery::NoAnswer;
    }
    return TDelivery::NobodyListens;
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
        LogFailure(folder + ": " + m_server.errorString());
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
    const auto carryOut = [this, message, asker = QPointer(&sender)] {
        if (OnQuestion) {
            const qint32 answer = OnQuestion(message);
            if (asker)
                send(int(asker->socketDescriptor()), &answer, sizeof answer, MSG_NOSIGNAL);
        }
        emit MessageReceived(message);
    };
    QMetaObject::invokeMethod(this, carryOut, Qt::QueuedConnection);
}

TDelivery SendToOldestListener(const QString& name, const QByteArray& message,
                               std::chrono::milliseconds timeout)
{
    QLocalSocket listener;
    return OfferToOldest(listener, name, message, QDeadlineTimer(timeout));
}

std::optional<qint32> AskOldestListener(const QString& name, const QByteArray& message,
                                        std::chrono::milliseconds timeout)
{
    const QDeadlineTimer deadline(timeout);
    QLocalSocket listener;
    if (OfferToOldest(listener, name, message, deadline) != TDelivery::Accepted)
        return std::nullopt;
    qint32 answer = 0;
    while (listener.bytesAvailable() < qint64(sizeof answer))
        if (!listener.waitForReadyRead(int(deadline.remainingTime())))
            return std::nullopt;
    listener.read(reinterpret_cast<char*>(&answer), sizeof answer);
    return answer;
}
