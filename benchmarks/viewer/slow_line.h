// TSlowLine: a relay on loopback that makes a server distant. It holds back what passes, in each direction,
// and notes how often a client waited for an answer.
#pragma once

#include <QMutex>
#include <QStringList>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>
#include <QTimer>

// Listens on a free loopback port and pairs each client with a socket to the real server. The
// sockets live in m_thread, whose event loop passes their data on after m_eachWay, while other
// threads ask for Port() and Turns(). A turn is noted when a client sends something that needs an
// answer after the server has spoken. The destructor stops the thread before the members go that
// its functions use.
class TSlowLine
{
public:
    TSlowLine(int serverPort, std::chrono::milliseconds eachWay)
        : m_serverPort(serverPort),
          m_eachWay(eachWay)
    {
        // Without a parent, as Qt can't move an object that has one to another thread.
        auto* listener = new QTcpServer;
        listener->listen(QHostAddress::LocalHost);
        // Read before the thread starts and not changed later, so Port() needs no lock.
        m_port = listener->serverPort();
        // With the listener as context, Connect runs in the listener's thread, and so the sockets
        // belong there.
        QObject::connect(listener, &QTcpServer::newConnection, listener, [this, listener] {
            while (QTcpSocket* client = listener->nextPendingConnection())
                Connect(*client);
        });
        // Deleted as the thread finishes, and with it the client sockets, which are its children.
        QObject::connect(&m_thread, &QThread::finished, listener, &QObject::deleteLater);
        listener->moveToThread(&m_thread);
        m_thread.start();
    }
    ~TSlowLine()
    {
        m_thread.quit();
        m_thread.wait();
    }
    Q_DISABLE_COPY_MOVE(TSlowLine)

    int Port() const { return m_port; }

    // What was sent, a text for each turn. The SQL can be read.
    QStringList Turns() const
    {
        const QMutexLocker lock(&m_mutex);
        return m_turns;
    }

private:
    void Connect(QTcpSocket& client)
    {
        // A child of the client's socket, so that both are deleted together.
        auto* server = new QTcpSocket(&client);
        // Small packets go out at once, so that only the chosen delay is added.
        client.setSocketOption(QAbstractSocket::LowDelayOption, 1);
        server->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        // Shared, because both functions below need it after Connect has returned.
        auto wasAnswered = std::make_shared<bool>(false);
        Note("connect");
        QObject::connect(&client, &QTcpSocket::readyRead, server, [=, this, &client] {
            const QByteArray data = client.readAll();
            // The exchange resets the flag, so several packets sent before the next answer make
            // one turn. Four bytes of header and the command are cut off, which leaves the SQL.
            if (IsAwaitingAnswer(data) && std::exchange(*wasAnswered, false))
                Note(QString::fromUtf8(data.mid(5)));
            PassOn(data, *server);
        });
        QObject::connect(server, &QTcpSocket::readyRead, &client, [=, this, &client] {
            *wasAnswered = true;
            PassOn(server->readAll(), client);
        });
        QObject::connect(server, &QTcpSocket::disconnected, &client, &QTcpSocket::disconnectFromHost);
        QObject::connect(&client, &QTcpSocket::disconnected, &client, &QObject::deleteLater);
        server->connectToHost(QHostAddress::LocalHost, quint16(m_serverPort));
        server->waitForConnected();
    }

    // MySQL's protocol: three bytes of length, a number, and the command. Two of them end something.
    static bool IsAwaitingAnswer(const QByteArray& data)
    {
        constexpr char quit = 0x01;
        constexpr char closeStatement = 0x19;
        // A closing command can share a block with the next one. Closing a statement has length 5,
        // so with its header it takes 9 bytes; a longer block holds more, which does await an
        // answer.
        return data.size() < 5 || (data[4] != quit && data[4] != closeStatement) ||
               data.size() > 4 + quint8(data[0]);
    }

    void PassOn(const QByteArray& data, QTcpSocket& target) const
    {
        // The data is copied into the function, and the target as context cancels it if the socket
        // is deleted meanwhile. Each block has its own timer, so blocks wait side by side and not
        // one after another.
        QTimer::singleShot(m_eachWay, Qt::PreciseTimer, &target, [data, &target] { target.write(data); });
    }

    void Note(const QString& turn)
    {
        // Notes come from m_thread while another thread may be reading Turns().
        const QMutexLocker lock(&m_mutex);
        m_turns += turn;
    }

    const int m_serverPort;
    const std::chrono::milliseconds m_eachWay;
    int m_port = 0;
    QThread m_thread;
    mutable QMutex m_mutex;
    QStringList m_turns;
};
